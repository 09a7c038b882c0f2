using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

// Units choose their targets among those whom somebody sees, those who have hurt them, or both. None of them takes aim by that.

/// <summary>Who will do for a target, which of them is the best, and where that one is written.</summary>
public unsafe struct TargetChoice
{
    public EntityFilterCombination Filter;
    public BlobEvaluators Evaluator;
    public BlackboardIndexEntity Write;

    /// <summary>Writes the best candidate. Of equals that is the first, and those who have hurt the master come before others.</summary>
    /// <param name="call">The call of the action.</param>
    /// <param name="master">For whom the target is chosen.</param>
    /// <param name="hostile">Those who have hurt somebody.</param>
    /// <param name="seen">Those whom somebody sees.</param>
    public readonly NativeActionNodeReturn Choose(
        in NativeActionCall call, EntityNode* master, DynamicReader<HostilityRecord> hostile, DynamicReader<ActorSensorTarget> seen)
    {
        var search = new TargetSearch(master, call.Context->Nodes, &call.Context->Accessor, call.Time.Frame);
        foreach (ref var record in hostile.AsSpan())
            search.Consider(record.Entity, Filter, Evaluator);
        foreach (ref var target in seen.AsSpan())
            search.Consider(target.Entity, Filter, Evaluator);
        if (search.Best == null)
            return NativeActionNodeReturn.Failed;
        call.Set<EntityAbbr>(Write, search.Best);
        return NativeActionNodeReturn.Succeed;
    }
}

/// <summary>A choice of targets as authors write it.</summary>
public abstract class SelectTargetNode<T> : NativeBehaviorNode<T>, IAssetCollector where T : unmanaged, INativeAction
{
    /// <summary>Who chooses.</summary>
    public VariableEntitySelector Master = VariableEntitySelector.ConstantMaster;

    /// <summary>Without one everybody will do.</summary>
    public EntityFilterCombinationAssetReference? Filter;

    /// <summary>Without one the first is the best.</summary>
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

/// <summary>Chooses among those whom somebody sees.</summary>
public unsafe struct SelectTargetBySensorAction : INativeAction
{
    public Variable<EntitySelector> Master;
    public Variable<EntitySelector> Vision;
    public TargetChoice Choice;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        Choice.Choose(call, call.GetEntity(Master), default, call.Accessor.GetSeen(call.GetEntity(Vision)));
}

public class SelectTargetBySensorNode : SelectTargetNode<SelectTargetBySensorAction>
{
    /// <summary>Who sees them.</summary>
    public VariableEntitySelector Vision = VariableEntitySelector.ConstantMaster;

    protected override void InitializeNativeData(ref SelectTargetBySensorAction data, in NativeActionCreateEssential essential) =>
        data = new() { Master = Master, Vision = Vision, Choice = Choice };
}

/// <summary>Chooses among those who have hurt the master.</summary>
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

public class SelectTargetFromHostilityNode : SelectTargetNode<SelectTargetFromHostilityAction>
{
    protected override void InitializeNativeData(ref SelectTargetFromHostilityAction data, in NativeActionCreateEssential essential) =>
        data = new() { Master = Master, Choice = Choice };
}

/// <summary>Chooses among those who have hurt the master and those whom it sees.</summary>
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

public class SelectTargetFromSensorAndHostilityNode : SelectTargetNode<SelectTargetFromSensorAndHostilityAction>
{
    protected override void InitializeNativeData(
        ref SelectTargetFromSensorAndHostilityAction data, in NativeActionCreateEssential essential) =>
        data = new() { Master = Master, Choice = Choice };
}
