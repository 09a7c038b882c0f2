using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>Rates a target by the first of up to four filters that it passes.</summary>
public unsafe struct EntityClassifyEvaluator : ITargetEvaluator
{
    private const int Capacity = 4;

    public EvaluatorByValueRangeOptions Options;
    public int Count;
    public fixed uint Filters[Capacity];

    /// <summary>Stores the filters. Those beyond the capacity are ignored.</summary>
    public EntityClassifyEvaluator(EvaluatorByValueRangeOptions options, IEnumerable<EntityClassifyFilterList> filters)
    {
        Options = options;
        foreach (var filter in filters.Take(Capacity))
            Filters[Count++] = ClassifyHelper.GetClassifyFilter(filter).Value;
    }

    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var place = 0;
        var camp = evaluation.Master->Classify.Camp;
        while (place < Count && !new EntityClassifyFilter(Filters[place]).Have(camp, evaluation.Target->Classify))
            place++;
        return TargetScore.Rank(place, Count, Options);
    }
}

/// <summary>
/// Rates a target by the first of up to four status masks that it matches. It matches if it has no status outside the mask.
/// </summary>
public unsafe struct EntityTargetEvaluatorByState : ITargetEvaluator
{
    private const int Capacity = 4;

    public EvaluatorByValueRangeOptions Options;
    public int Count;
    public fixed uint Masks[Capacity];

    /// <inheritdoc cref="EntityClassifyEvaluator(EvaluatorByValueRangeOptions, IEnumerable{EntityClassifyFilterList})"/>
    public EntityTargetEvaluatorByState(EvaluatorByValueRangeOptions options, IEnumerable<ActorStatusMask> masks)
    {
        Options = options;
        foreach (var mask in masks.Take(Capacity))
            Masks[Count++] = (uint)mask;
    }

    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var status = evaluation.Accessor->GetStatus(evaluation.Target)->GetMask();
        var place = 0;
        while (place < Count && (status & ~Masks[place]) != 0)
            place++;
        return TargetScore.Rank(place, Count, Options);
    }
}

/// <summary>The victim that a candidate is attacking.</summary>
public enum EntityTargetAttackingTargetType { IsAny, IsNull, IsMySelf, IsClassify }

/// <summary>
/// Rates a target by its own victim, with up to two descriptions of victims. The low half of each holds the type, the high half the
/// filter.
/// </summary>
public unsafe struct EntityTargetAttackingTargetEvaluatorData : ITargetEvaluator
{
    public const int FilterShift = 32;
    private const int Capacity = 2;

    public EvaluatorByValueRangeOptions Options;
    public int Count;
    public fixed ulong Items[Capacity];

    /// <inheritdoc cref="EntityClassifyEvaluator(EvaluatorByValueRangeOptions, IEnumerable{EntityClassifyFilterList})"/>
    public EntityTargetAttackingTargetEvaluatorData(
        EvaluatorByValueRangeOptions options, IEnumerable<EntityTargetAttackingTargetEvaluatorItem> items)
    {
        Options = options;
        foreach (var item in items.Take(Capacity))
            Items[Count++] = item;
    }

    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var victim = evaluation.Accessor->GetTarget(evaluation.Target)->Value.By(evaluation.Target, safety: true);
        var place = 0;
        while (place < Count && !Matches(Items[place], evaluation.Master, victim))
            place++;
        return TargetScore.Rank(place, Count, Options);
    }

    private static bool Matches(ulong item, EntityNode* master, EntityNode* victim) => (EntityTargetAttackingTargetType)(uint)item switch
    {
        EntityTargetAttackingTargetType.IsAny => true,
        EntityTargetAttackingTargetType.IsNull => victim == null,
        EntityTargetAttackingTargetType.IsMySelf => victim == master,
        _ => victim != null && new EntityClassifyFilter((uint)(item >> FilterShift)).Have(master->Classify.Camp, victim->Classify),
    };
}

/// <summary>Prefers targets by their classification, in the order of three filters.</summary>
public class EntityTargetClassifyEvaluator : EntityTargetEvaluatorWrapper<EntityClassifyEvaluator>
{
    // Empty filters are ignored.
    public EntityClassifyFilterList High = [];
    public EntityClassifyFilterList Middle = [];
    public EntityClassifyFilterList Low = [];
    public EvaluatorByValueRangeOptions Options = EvaluatorByValueRangeOptions.InvalidOutOfRange;

    protected override void InitializeData(ref EntityClassifyEvaluator data) =>
        data = new(Options, new[] { High, Middle, Low }.Where(filter => filter.Count > 0));
}

/// <summary>Prefers targets by their classification, in the order of up to four filters.</summary>
public class EntityClassifyEvaluatorWrapper : EntityTargetEvaluatorWrapper<EntityClassifyEvaluator>
{
    public Item[] Classifies = [];
    public EvaluatorByValueRangeOptions Options = EvaluatorByValueRangeOptions.InvalidOutOfRange;

    protected override void InitializeData(ref EntityClassifyEvaluator data) =>
        data = new(Options, Classifies.Select(item => item.Filter));

    [Authored]
    public class Item
    {
        public EntityClassifyFilterList Filter = [];
    }
}

/// <summary>
/// Prefers targets by their statuses, in the order of up to four masks. A target matches if it has no status outside the mask.
/// </summary>
public class EntityTargetStateEvaluator : EntityTargetEvaluatorWrapper<EntityTargetEvaluatorByState>
{
    public ActorStatusMask[] Statuses = [];
    public EvaluatorByValueRangeOptions Options;

    protected override void InitializeData(ref EntityTargetEvaluatorByState data) => data = new(Options, Statuses);
}

/// <summary>Prefers targets by the victim that they are attacking, in the order of the list.</summary>
public class EntityTargetAttackingTargetEvaluator : EntityTargetEvaluatorWrapper<EntityTargetAttackingTargetEvaluatorData>
{
    public EntityTargetAttackingTargetEvaluatorItem[] Array = [];
    public EvaluatorByValueRangeOptions Options = EvaluatorByValueRangeOptions.InvalidOutOfRange;

    protected override void InitializeData(ref EntityTargetAttackingTargetEvaluatorData data) => data = new(Options, Array);
}

[Authored]
public class EntityTargetAttackingTargetEvaluatorItem
{
    public EntityTargetAttackingTargetType Type;

    /// <summary>The filter for the victim, which is used only with IsClassify.</summary>
    public EntityClassifyFilterList Filter = [];

    public static implicit operator ulong(EntityTargetAttackingTargetEvaluatorItem item) =>
        (uint)item.Type | (ulong)ClassifyHelper.GetClassifyFilter(item.Filter).Value
            << EntityTargetAttackingTargetEvaluatorData.FilterShift;
}
