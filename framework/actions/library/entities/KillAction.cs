/*
 * Schedules an entity's death through its lived component, with a delay counted in ticks. The
 * wrapper takes seconds and converts them when it fills the native data. A missing entity throws.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Makes an entity die after some time at the latest.</summary>
public unsafe struct KillAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public int Delta;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        if (entity == null)
            throw new NullReferenceException($"Kill target but {Entity} is null");
        call.Accessor.GetLived(entity)->Kill(Delta);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillKillAction : NativeInstantWrapper<KillAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>The longest time until the death in seconds.</summary>
    public float Delta;

    /// <summary>
    /// Needed because Delta is a float in seconds here and an int in ticks in the struct. At 0.05
    /// seconds per tick, 1.5 seconds become 30.
    /// </summary>
    protected override void SetNativeData(ref KillAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Delta = essential.Tick.Convert2Frame(Delta) };
}
