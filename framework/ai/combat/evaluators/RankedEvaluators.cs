using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>Up to four filters, the best first.</summary>
public unsafe struct EntityClassifyEvaluator : ITargetEvaluator
{
    private const int Capacity = 4;

    public EvaluatorByValueRangeOptions Options;
    public int Count;
    public fixed uint Filters[Capacity];

    /// <summary>Takes as many as there is room for.</summary>
    public EntityClassifyEvaluator(EvaluatorByValueRangeOptions options, IEnumerable<EntityClassifyFilterList> filters)
    {
        Options = options;
        foreach (var filter in filters.Take(Capacity))
            Filters[Count++] = ClassifyHelper.GetClassifyFilter(filter).Value;
    }

    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var place = 0;
        while (place < Count && !new EntityClassifyFilter(Filters[place]).Have(evaluation.Master->Classify.Camp, evaluation.Target->Classify))
            place++;
        return TargetScore.Rank(place, Count, Options);
    }
}

/// <summary>Up to four masks, the best first. One matches who has no other status.</summary>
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

/// <summary>Whom a candidate attacks itself.</summary>
public enum EntityTargetAttackingTargetType { IsAny, IsNull, IsMySelf, IsClassify }

/// <summary>Up to two kinds of victims, the best first: the type in the low half, the filter in the high one.</summary>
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

/// <summary>Prefers the kinds of entities that stand first.</summary>
public class EntityTargetClassifyEvaluator : EntityTargetEvaluatorWrapper<EntityClassifyEvaluator>
{
    // One that is empty is left out.
    public EntityClassifyFilterList High = [];
    public EntityClassifyFilterList Middle = [];
    public EntityClassifyFilterList Low = [];
    public EvaluatorByValueRangeOptions Options = EvaluatorByValueRangeOptions.InvalidOutOfRange;

    protected override void InitializeData(ref EntityClassifyEvaluator data) =>
        data = new(Options, new[] { High, Middle, Low }.Where(filter => filter.Count > 0));
}

/// <summary>The same for up to four kinds of entities.</summary>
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

/// <summary>Prefers those that have no other statuses than the masks say, the first ones before the next.</summary>
public class EntityTargetStateEvaluator : EntityTargetEvaluatorWrapper<EntityTargetEvaluatorByState>
{
    public ActorStatusMask[] Statuses = [];
    public EvaluatorByValueRangeOptions Options;

    protected override void InitializeData(ref EntityTargetEvaluatorByState data) => data = new(Options, Statuses);
}

/// <summary>Prefers those that attack somebody like that, the first ones before the next.</summary>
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

    /// <summary>It counts for IsClassify only.</summary>
    public EntityClassifyFilterList Filter = [];

    public static implicit operator ulong(EntityTargetAttackingTargetEvaluatorItem item) =>
        (uint)item.Type | (ulong)ClassifyHelper.GetClassifyFilter(item.Filter).Value << EntityTargetAttackingTargetEvaluatorData.FilterShift;
}
