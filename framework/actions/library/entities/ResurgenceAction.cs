/*
 * Brings a dead entity back through its lived component, provided enough of its death timer is
 * left. A missing entity throws, while one in the wrong state only gives Failed and stays
 * unchanged.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Resurrects a dead entity. Fails if the entity isn't dead, or is about to be disposed.</summary>
public unsafe struct ResurgenceAction : INativeAction
{
    private const int FewestTicks = 2;

    public Variable<EntitySelector> Entity;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        if (entity == null)
            throw new NullReferenceException($"resurgence entity {Entity} is null");
        var lived = call.Accessor.GetLived(entity);
        // A dead entity with a Timer of 1 is refused, and one with 2 is accepted.
        if (lived->State != EntityLiveState.Dead || lived->Timer < FewestTicks)
            return NativeActionNodeReturn.Failed;
        lived->Resurgence();
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillResurgenceAction : NativeInstantWrapper<ResurgenceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
}
