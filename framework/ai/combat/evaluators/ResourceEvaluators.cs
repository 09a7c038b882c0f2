using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

public struct EntityTargetEvaluatorByResources : ITargetEvaluator
{
    public EntityResourceType Resource;
    public int Min;
    public int Max;
    public EvaluatorByValueRangeOptions Options;

    /// <summary>In whole numbers: large amounts don't fit into floating-point ones.</summary>
    public readonly unsafe int Execute(in TargetEvaluation evaluation)
    {
        var amount = (*evaluation.Accessor->GetResources(evaluation.Target))[Resource];
        if (amount < Min || amount > Max)
        {
            if (Options.Has(EvaluatorByValueRangeOptions.InvalidOutOfRange))
                return BlobEvaluators.Rejected;
            amount = Math.Min(Math.Max(amount, Min), Max);
        }
        var score = Max > Min ? (int)(((long)amount - Min) * BlobEvaluators.Best / ((long)Max - Min)) : 0;
        return TargetScore.Turn(score, Options);
    }
}

public struct EntityTargetResourcesRatioEvaluatorData : ITargetEvaluator
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public float Max;
    public EvaluatorByValueRangeOptions Options;

    /// <summary>Nobody is out of range here.</summary>
    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var score = Mathematics.Clamp(Find(evaluation, Resource, Ratio), 0, Max) / Max * TargetScore.Range;
        return Mathematics.ToInt(Options.Has(EvaluatorByValueRangeOptions.MinFirst) ? TargetScore.Range - score : score);
    }

    /// <summary>How much of a resource the candidate has for one of its numbers.</summary>
    public static unsafe float Find(in TargetEvaluation evaluation, EntityResourceType resource, EntityNumberTypes number) =>
        (*evaluation.Accessor->GetResources(evaluation.Target))[resource] / evaluation.Accessor->GetNumber(evaluation.Target)->Value[number];
}

public struct EntityTargetResourcesRatioConditionEvaluatorData : ITargetEvaluator
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public NumberCompareType Compare;
    public float Value;
    public EvaluatorByValueRangeOptions Options;

    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var ratio = EntityTargetResourcesRatioEvaluatorData.Find(evaluation, Resource, Ratio);
        var holds = NumberHelper.Compare(ratio, Compare, Value);
        if (!holds && Options.Has(EvaluatorByValueRangeOptions.InvalidOutOfRange))
            return BlobEvaluators.Rejected;
        return TargetScore.Turn(holds ? BlobEvaluators.Best : 0, Options);
    }
}

/// <summary>Prefers those that have much of a resource, or little.</summary>
public class EntityTargetResourcesEvaluator : EntityTargetEvaluatorWrapper<EntityTargetEvaluatorByResources>
{
    public EntityResourceType Resource;
    public int Min;
    public int Max = 1000000;
    public EvaluatorByValueRangeOptions Options;

    protected override void InitializeData(ref EntityTargetEvaluatorByResources data) =>
        data = new() { Resource = Resource, Min = Min, Max = Max, Options = Options };
}

/// <summary>Prefers those that have much of a resource for one of their numbers, or little, such as those that are hurt most.</summary>
public class EntityTargetResourcesRatioEvaluator : EntityTargetEvaluatorWrapper<EntityTargetResourcesRatioEvaluatorData>
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public float Max = 1;
    public EvaluatorByValueRangeOptions Options;

    protected override void InitializeData(ref EntityTargetResourcesRatioEvaluatorData data) =>
        data = new() { Resource = Resource, Ratio = Ratio, Max = Max, Options = Options };
}

/// <summary>Prefers those whose part of a resource compares in this way.</summary>
public class EntityTargetResourcesRatioConditionEvaluator : EntityTargetEvaluatorWrapper<EntityTargetResourcesRatioConditionEvaluatorData>
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public NumberCompareType Compare = NumberCompareType.Greater;
    public float Value = 0.5f;
    public EvaluatorByValueRangeOptions Options;

    protected override void InitializeData(ref EntityTargetResourcesRatioConditionEvaluatorData data) =>
        data = new() { Resource = Resource, Ratio = Ratio, Compare = Compare, Value = Value, Options = Options };
}
