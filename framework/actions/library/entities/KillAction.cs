using Framework.World;

namespace Framework.Actions;

/// <summary>Leaves an entity so many more ticks to live at most.</summary>
public struct KillAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public int Delta;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.GetComponent<EntityLived>(Entity).Kill(Delta);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillKillAction : NativeInstantWrapper<KillAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>Seconds.</summary>
    public float Delta;

    protected override void SetNativeData(ref KillAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Delta = essential.Tick.Convert2Frame(Delta) };
}
