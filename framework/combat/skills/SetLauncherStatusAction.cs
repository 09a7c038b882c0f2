using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Enables or disables a skill. If the skill has conditions, these override the status in every frame.</summary>
public struct SetLauncherStatusAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public RoutineLauncherStatus Status;
    public bool Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.GetComponent<RoutineLauncher>(Entity).SetStatus(Status, Value);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetLauncherStatusAction : NativeInstantWrapper<SetLauncherStatusAction>
{
    public VariableEntitySelector Entity = TrackTargetType.Launcher;
    public RoutineLauncherStatus Status = RoutineLauncherStatus.Disabled;
    public bool Value;
}
