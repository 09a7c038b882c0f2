/*
 * Gives behaviour trees yes-or-no tests about a unit's target, range and sight. Each action struct
 * resolves its entity selectors through the call, makes its test and answers Succeed or Failed at
 * once, never Running, so nothing is carried over between executions. The node class beside it
 * holds the authored settings and their defaults, which become the struct's data. Distances are
 * compared as squares, which avoids a square root. Only the test for a unit's current target also
 * writes a result to the blackboard; the others just answer.
 */
using Engine.Content;
using Engine.Maths;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

// Conditions about a unit and the entities near it.

/// <summary>Succeeds if a target is within a skill's range, measured between the edges of the bodies.</summary>
public unsafe struct InAttackRangeAction : INativeAction
{
    public Variable<EntitySelector> Master;
    public Variable<EntitySelector> Target;
    /// <summary>
    /// The entity that supplies the maximum distance and, for targeted operations, the filter.
    /// </summary>
    public Variable<EntitySelector> Skill;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var master = call.GetEntity(Master);
        // Target and skill may be absent, for example while a blackboard slot is empty; the
        // condition then fails before either is used.
        var target = call.GetEntity(Target, EntityRequireLevel.Nullable);
        var skill = call.GetEntity(Skill, EntityRequireLevel.Nullable);
        if (target == null || skill == null)
            return NativeActionNodeReturn.Failed;
        ref readonly var operation = ref call.Accessor.GetOperational(skill)->Operation;
        // The filter counts only for operations of type Target. The other types are judged by
        // distance alone, so for them a target that the filter would refuse can still be in range.
        if (operation.Type == OperationType.Target && !operation.Targeting.Filter.Pass(master, target))
            return NativeActionNodeReturn.Failed;
        // Half of each width is added because the distance is taken between the entities'
        // positions. With a maximum distance of 5 and widths of 1 and 2, the reach is 5 + 1.5 =
        // 6.5, so the squared distance must be below 42.25. Exactly at the reach the condition
        // fails.
        var reach = operation.MaxDistance + (call.Accessor.GetWidth(master) + call.Accessor.GetWidth(target)) * 0.5f;
        return call.Accessor.GetDistanceSq(master, target) < reach * reach
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;
    }
}

public partial class InAttackRangeNode : NativeBehaviorNode<InAttackRangeAction>
{
    public VariableEntitySelector Master = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector Target = VariableEntitySelector.Blackboard(RoutineScope.Track, 0);
    public VariableEntitySelector Skill = VariableEntitySelector.Blackboard(RoutineScope.Track, 0);
}

/// <summary>Succeeds if an entity sees a target.</summary>
public unsafe struct InVisionAction : INativeAction
{
    public Variable<EntitySelector> Target;
    /// <summary>
    /// The entity whose list of seen entities is searched. It can be another one than the unit that
    /// runs the tree.
    /// </summary>
    public Variable<EntitySelector> Vision;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var vision = call.GetEntity(Vision);
        var target = call.GetEntity(Target, EntityRequireLevel.Nullable);
        // The null test must come first, because the sensor entry to look for is built from the
        // target. The match relies on how sensor entries compare for equality.
        return target != null && call.Accessor.GetSeen(vision).AsSpan().Contains(new(target))
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;
    }
}

public partial class InVisionNode : NativeBehaviorNode<InVisionAction>
{
    public VariableEntitySelector Target = VariableEntitySelector.Blackboard(RoutineScope.Track, 0);
    public VariableEntitySelector Vision = VariableEntitySelector.ConstantMaster;
}

/// <summary>Compares the distance between two entities with a value.</summary>
public unsafe struct DistanceConditionAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<EntitySelector> Target;
    /// <summary>
    /// The distance stands on the left: Less succeeds if the distance is less than Value.
    /// </summary>
    public NumberCompareType Compare;
    public Variable<float> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var target = call.GetEntity(Target);
        // Without both entities the condition fails whatever the comparison is, so a missing
        // target doesn't count as far away.
        if (entity == null || target == null)
            return NativeActionNodeReturn.Failed;
        // Value is squared to match the squared distance: with Less and 10, a target 8 away gives
        // 64 < 100 and succeeds.
        var distance = call.Get(Value);
        return NumberHelper.Compare(call.Accessor.GetDistanceSq(entity, target), Compare, distance * distance)
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;
    }
}

public partial class DistanceConditionNode : NativeBehaviorNode<DistanceConditionAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector Target = VariableEntitySelector.Blackboard(RoutineScope.Track, 0);
    public NumberCompareType Compare = NumberCompareType.Less;
    public VariableInfo<float> Value = 10;
}

/// <summary>
/// Succeeds if an entity passes a filter by its kind or classification. Camps are absolute, not relative to an observer.
/// </summary>
public unsafe struct EntityFilterDetectAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityFilterCombination Filter;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        // No observer is passed, only the entity's own data and a fixed Neutral camp, so the
        // result is the same whichever unit asks.
        return Filter.Pass_Simple(entity->Classify, entity->Id, entity->TypeId, EntityCamp.Neutral)
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;
    }
}

public class EntityFilterDetectNode : NativeBehaviorNode<EntityFilterDetectAction>, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public EntityFilterCombinationAssetReference? Filter;

    /// <summary>
    /// Reports the asset that InitializeNativeData resolves. A further asset field would have to be
    /// added here too.
    /// </summary>
    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    /// <summary>
    /// Written by hand because the authored filter is an asset reference, while the action needs
    /// the resolved combination.
    /// </summary>
    protected override void InitializeNativeData(ref EntityFilterDetectAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Filter = EntityFilterCombinationAssetHelper.Get(Filter) };
}

/// <summary>Writes the target of a unit. If the target is dead or hidden, it writes no entity and fails.</summary>
public unsafe struct HasTargetAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    /// <summary>
    /// Written on success and on failure, so a target from an earlier run doesn't stay in the slot.
    /// </summary>
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var target = call.Accessor.GetTarget(call.GetEntity(Entity))->Value;
        // The order matters: the status may be read only after the lookup has found a living node.
        // A target that has gone thus fails here without its status being touched.
        var isThere = call.Context->Nodes.TryGet(target, out var node, EntityRequireLevel.MustAlive)
            && call.Accessor.GetStatus(node)->HasNone(ActorStatusType.Dead)
            && call.Accessor.GetStatus(node)->HasNone(ActorStatusType.NotDetected);
        // Only the blackboard is cleared; the unit's own target stays as it is.
        call.Set(Write, isThere ? target : default);
        return isThere ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class HasTargetNode : NativeBehaviorNode<HasTargetAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public BlackboardIndexEntityAbbr Write;
}

/// <summary>Succeeds if a unit sees an entity that passes a filter.</summary>
public unsafe struct CheckSensorAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityFilterCombination Filter;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        foreach (ref var seen in call.Accessor.GetSeen(entity).AsSpan())
        {
            // Each entry is looked up again, since a seen entity may no longer be alive. The first
            // match ends the search, and the filter judges it from the unit's point of view. If
            // nothing is seen, the condition fails.
            if (call.Context->Nodes.TryGet(seen.Entity, out var node, EntityRequireLevel.MustAlive) && Filter.Pass(entity, node))
                return NativeActionNodeReturn.Succeed;
        }
        return NativeActionNodeReturn.Failed;
    }
}

public class CheckSensorNode : NativeBehaviorNode<CheckSensorAction>, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    /// <summary>
    /// Without a filter, any living entity in sight is enough.
    /// </summary>
    public EntityFilterCombinationAssetReference? Filter;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override void InitializeNativeData(ref CheckSensorAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Filter = EntityFilterCombinationAssetHelper.Get(Filter) };
}
