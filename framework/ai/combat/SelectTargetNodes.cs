using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

// These nodes choose a target among the entities that a unit sees, or that have hurt it, or both. They only write it; the unit's own
// target stays the same.

/// <summary>The filter and the rating for possible targets, and the place to which the best one is written.</summary>
public unsafe struct TargetChoice
{
    public EntityFilterCombination Filter;
    public BlobEvaluators Evaluator;
    public BlackboardIndexEntity Write;

    /// <summary>Writes the best candidate. Among equal ones the first is chosen, beginning with those that have hurt the master.</summary>
    /// <param name="call">The call of the action.</param>
    /// <param name="master">The entity that the target is chosen for.</param>
    /// <param name="hostile">The entities that have hurt the master.</param>
    /// <param name="seen">The entities that are seen.</param>
    public readonly NativeActionNodeReturn Choose(
        in NativeActionCall call, EntityNode* master, DynamicReader<HostilityRecord> hostile, DynamicReader<ActorSensorTarget> seen)
    {
        var search = new TargetSearch(master, call.Context->Nodes, &call.Context->Accessor, call.Time.Frame);
        foreach (ref var record in hostile.AsSpan())
            search.Consider([record.Entity], Filter, Evaluator);
        search.Consider(ActorSensorTarget.GetEntities(seen.AsSpan()), Filter, Evaluator);
        if (search.Best == null)
            return NativeActionNodeReturn.Failed;
        call.Set<EntityAbbr>(Write, search.Best);
        return NativeActionNodeReturn.Succeed;
    }
}

/// <summary>The authored form of a target choice.</summary>
public abstract class SelectTargetNode<T> : NativeBehaviorNode<T>, IAssetCollector where T : unmanaged, INativeAction
{
    /// <summary>The entity that the target is chosen for.</summary>
    public VariableEntitySelector Master = VariableEntitySelector.ConstantMaster;

    /// <summary>The filter for targets. Without it all entities pass.</summary>
    public EntityFilterCombinationAssetReference? Filter;

    /// <summary>The rating of targets. Without it the first one is chosen.</summary>
    public EntityTargetEvaluatorAssetReference? Evaluator;
    public BlackboardIndexEntity Write;

    protected TargetChoice Choice => new()
    {
        Filter = EntityFilterCombinationAssetHelper.Get(Filter),
        Evaluator = ConfigsManager.Instance.Read<EntityTargetEvaluatorData>(Evaluator.GetAssetIdentity())?.Native ?? default,
        Write = Write,
    };

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter, Evaluator]);
}

/// <summary>Chooses a target among the entities that a unit sees.</summary>
public unsafe struct SelectTargetBySensorAction : INativeAction
{
    public Variable<EntitySelector> Master;
    public Variable<EntitySelector> Vision;
    public TargetChoice Choice;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        Choice.Choose(call, call.GetEntity(Master), default, call.Accessor.GetSeen(call.GetEntity(Vision)));
}

public partial class SelectTargetBySensorNode : SelectTargetNode<SelectTargetBySensorAction>
{
    /// <summary>The entity whose sensor is used.</summary>
    public VariableEntitySelector Vision = VariableEntitySelector.ConstantMaster;
}

/// <summary>Chooses a target among the entities that have hurt the master.</summary>
public unsafe struct SelectTargetFromHostilityAction : INativeAction
{
    public Variable<EntitySelector> Master;
    public TargetChoice Choice;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var master = call.GetEntity(Master);
        return Choice.Choose(call, master, call.Accessor.GetHostile(master), default);
    }
}

public partial class SelectTargetFromHostilityNode : SelectTargetNode<SelectTargetFromHostilityAction>;

/// <summary>Chooses a target among the entities that have hurt the master, and those that it sees.</summary>
public unsafe struct SelectTargetFromSensorAndHostilityAction : INativeAction
{
    public Variable<EntitySelector> Master;
    public TargetChoice Choice;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var master = call.GetEntity(Master);
        return Choice.Choose(call, master, call.Accessor.GetHostile(master), call.Accessor.GetSeen(master));
    }
}

public partial class SelectTargetFromSensorAndHostilityNode : SelectTargetNode<SelectTargetFromSensorAndHostilityAction>;
