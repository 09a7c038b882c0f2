/*
 * Lets an action tree branch on a skill's cool-down: the wrapper holds the settings and the struct
 * runs the test.
 */
using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Compares the remaining frames of a skill's cool-down with a number.</summary>
public struct CoolDownCompare : INativeAction
{
    public Variable<EntitySelector> Entity;
    public NumberCompareType Compare;
    public Variable<int> Value;

    /// <summary>
    /// The cool-down is the left operand and Value the right one, which matters for ordered
    /// comparisons.
    /// </summary>
    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        NumberHelper.Compare(call.GetComponent<RoutineLauncher>(Entity).CoolingDown, Compare, call.Get(Value))
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;
}

public partial class SkillLauncherCoolDownCompareAction : NativeInstantWrapper<CoolDownCompare>
{
    /// <summary>
    /// With these defaults the test succeeds when the launcher's own count is exactly 0.
    /// </summary>
    public VariableEntitySelector Entity = TrackTargetType.Launcher;
    public NumberCompareType Compare = NumberCompareType.Equal;

    /// <summary>The number of frames.</summary>
    public VariableInfo<int> Value = 0;
}
