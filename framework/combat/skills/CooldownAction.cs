using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

public enum SkillCooldownOperation { Set, Plus }

/// <summary>Starts or changes the cool-down of a skill, which can't be launched meanwhile.</summary>
public struct CooldownAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public SkillCooldownOperation Operation;
    public Variable<float> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref var launcher = ref call.GetComponent<RoutineLauncher>(Entity);
        var frames = call.Tick.Convert2Frame(call.Get(Value));
        launcher.CoolingDown = Operation == SkillCooldownOperation.Plus ? launcher.CoolingDown + frames : frames;
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillCooldownAction : NativeInstantWrapper<CooldownAction>
{
    public VariableEntitySelector Entity = TrackTargetType.Launcher;
    public SkillCooldownOperation Operation;

    /// <summary>The time in seconds. With Plus, a negative value shortens the cool-down.</summary>
    public VariableInfo<float> Value = 0;
}
