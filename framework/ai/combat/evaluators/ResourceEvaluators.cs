using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

public struct EntityTargetEvaluatorByResources : ITargetEvaluator
{
    public EntityResourceType Resource;
    public int Min;
    public int Max;
    public EvaluatorByValueRangeOptions Options;

    /// <summary>Calculates with integers, since floats are too imprecise for large amounts.</summary>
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

    /// <summary>Rates the ratio. No value is out of range here.</summary>
    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var score = Mathematics.Clamp(Find(evaluation, Resource, Ratio), 0, Max) / Max * TargetScore.Range;
        return Mathematics.ToInt(Options.Has(EvaluatorByValueRangeOptions.MinFirst) ? TargetScore.Range - score : score);
    }

    /// <summary>The ratio of a target's resource to one of its numbers.</summary>
    public static unsafe float Find(in TargetEvaluation evaluation, EntityResourceType resource, EntityNumberTypes number) =>
        (*evaluation.Accessor->GetResources(evaluation.Target))[resource]
            / evaluation.Accessor->GetNumber(evaluation.Target)->Value[number];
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

/// <summary>Prefers targets with much or little of a resource.</summary>
public partial class EntityTargetResourcesEvaluator : EntityTargetEvaluatorWrapper<EntityTargetEvaluatorByResources>
{
    public EntityResourceType Resource;
    public int Min;
    public int Max = 1000000;
    public EvaluatorByValueRangeOptions Options;
}

/// <summary>Prefers targets with a high or low ratio of a resource to one of their numbers, such as those with the least health.</summary>
public partial class EntityTargetResourcesRatioEvaluator : EntityTargetEvaluatorWrapper<EntityTargetResourcesRatioEvaluatorData>
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public float Max = 1;
    public EvaluatorByValueRangeOptions Options;
}

/// <summary>Prefers targets whose ratio of a resource to one of their numbers passes a comparison.</summary>
public partial class EntityTargetResourcesRatioConditionEvaluator
    : EntityTargetEvaluatorWrapper<EntityTargetResourcesRatioConditionEvaluatorData>
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public NumberCompareType Compare = NumberCompareType.Greater;
    public float Value = 0.5f;
    public EvaluatorByValueRangeOptions Options;
}
