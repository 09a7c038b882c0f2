using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Succeeds if what is left of a skill's cool-down compares with a number of frames as it should.</summary>
public struct CoolDownCompare : INativeAction
{
    public Variable<EntitySelector> Entity;
    public NumberCompareType Compare;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        NumberHelper.Compare(call.GetComponent<RoutineLauncher>(Entity).CoolingDown, Compare, call.Get(Value))
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;
}

public class SkillLauncherCoolDownCompareAction : NativeInstantWrapper<CoolDownCompare>
{
    public VariableEntitySelector Entity = TrackTargetType.Launcher;
    public NumberCompareType Compare = NumberCompareType.Equal;

    /// <summary>Frames.</summary>
    public VariableInfo<int> Value = 0;

    protected override void SetNativeData(ref CoolDownCompare data, in NativeActionCreateEssential essential)
    {
        data.Entity = Entity;
        data.Compare = Compare;
        data.Value = Value;
    }
}
