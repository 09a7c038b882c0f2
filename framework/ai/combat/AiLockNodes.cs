using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

// Two units that aim at each other are locked. No other unit can lock either of them, so that fighters spread over their enemies.

/// <summary>Locks a target that is near enough and has no target itself. If several units try in the same tick, one succeeds.</summary>
public unsafe struct SetAiLockAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<EntitySelector> Target;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var mine = call.Accessor.GetTarget(entity);
        var settings = call.Accessor.GetAiSettings(entity);
        if (!settings.CanLock)
            return NativeActionNodeReturn.Failed;
        var target = call.GetEntity(Target, EntityRequireLevel.Nullable);
        if (target == null || !CanReach(call.Accessor, entity, target, settings.LockingRadius))
        {
            mine->Value = default;
            return NativeActionNodeReturn.Failed;
        }

        EntityAbbr me = entity;
        var its = (uint*)call.Accessor.GetTarget(target);
        var owner = Interlocked.CompareExchange(ref *its, me.Value, EntityAbbr.Null.Value);
        if (owner != EntityAbbr.Null.Value && owner != me.Value)
            return NativeActionNodeReturn.Failed;
        mine->Value = target;
        call.Set<EntityAbbr>(Write, target);
        return NativeActionNodeReturn.Succeed;
    }

    private static bool CanReach(EntityAccessor accessor, EntityNode* entity, EntityNode* target, float radius)
    {
        var reach = accessor.GetWidth(entity) + accessor.GetWidth(target) + radius;
        return accessor.GetAiSettings(target).CanBeLock && accessor.GetDistanceSq(entity, target) <= reach * reach;
    }
}

public partial class SetAiLockNode : NativeBehaviorNode<SetAiLockAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector Target = VariableEntitySelector.Blackboard(RoutineScope.Track, 0);
    public BlackboardIndexEntityAbbr Write;
}

/// <summary>Writes the target that a unit has locked. If the target now aims at somebody else, the unit's own target is cleared.</summary>
public unsafe struct IsAiLockAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => Find(call, Entity, Write, isLocker: true);

    internal static NativeActionNodeReturn Find(
        in NativeActionCall call, in Variable<EntitySelector> selector, BlackboardAccessor write, bool isLocker)
    {
        var entity = call.GetEntity(selector);
        var target = call.Accessor.GetTarget(entity);
        var settings = call.Accessor.GetAiSettings(entity);
        if (target->Value.IsNull || !(isLocker ? settings.CanLock : settings.CanBeLock))
            return NativeActionNodeReturn.Failed;
        // A target that aims at somebody else may be a building, which has no settings.
        if (call.Context->Nodes.TryGet(target->Value, out var other, EntityRequireLevel.MustAlive) &&
            call.Accessor.GetTarget(other)->Value == (EntityAbbr)entity)
        {
            var its = call.Accessor.GetAiSettings(other);
            var me = new EntityTargetPar(entity, target->Value);
            var it = new EntityTargetPar(other, entity);
            if (isLocker ? settings.IsLocking(its, me, it) : settings.IsLocked(its, me, it))
            {
                call.Set(write, target->Value);
                return NativeActionNodeReturn.Succeed;
            }
        }
        target->Value = default;
        return NativeActionNodeReturn.Failed;
    }
}

public partial class IsLockingNode : NativeBehaviorNode<IsAiLockAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public BlackboardIndexEntityAbbr Write;
}

/// <summary>Writes the unit that has locked this one. If that unit now aims at somebody else, this one's target is cleared.</summary>
public struct IsAiLockedAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => IsAiLockAction.Find(call, Entity, Write, isLocker: false);
}

public partial class IsLockedNode : NativeBehaviorNode<IsAiLockedAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public BlackboardIndexEntityAbbr Write;
}

/// <summary>Writes the radius within which a unit can lock others.</summary>
public unsafe struct GetEntityAiLockAction : INativeAction
{
    public Variable<EntitySelector> AiLock;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, call.Accessor.GetAiSettings(call.GetEntity(AiLock)).LockingRadius);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class GetEntityAiLockActionNode : NativeBehaviorNode<GetEntityAiLockAction>
{
    public VariableEntitySelector AiLock = VariableEntitySelector.ConstantMaster;
    public BlackboardIndexFloat Write;
}

/// <summary>Writes the radius of a unit's sight.</summary>
public unsafe struct GetEntityVisionAction : INativeAction
{
    public Variable<EntitySelector> Vision;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, call.Accessor.Get<ActorSensor>(call.GetEntity(Vision), FastAccessorIndex.EntitySensor)->Radius);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class GetEntityVisionActionNode : NativeBehaviorNode<GetEntityVisionAction>
{
    public VariableEntitySelector Vision = VariableEntitySelector.ConstantMaster;
    public BlackboardIndexFloat Write;
}
