/*
 * Rates candidates by their squared distance from the unit, or by the squared way left on their
 * path. The wrapper classes hold the authored fields. When an evaluator is created, InitializeData
 * copies them into the matching struct, and Execute reads its settings only from there. Fixed
 * limits are squared during this copy, so that Execute can compare them with DistanceSq without a
 * square root. Rate grades a value between two limits, while Judge only tells met from failed.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

public struct EntityTargetEvaluatorByDistance : ITargetEvaluator
{
    public float MinSq;
    public float MaxSq;
    public EvaluatorByValueRangeOptions Options;

    /// <summary>
    /// The score grows with the square of the distance: with limits of 0 and 100, a target at 50
    /// gets 2500 / 10000, a quarter of the range, or three quarters with MinFirst.
    /// </summary>
    public readonly int Execute(in TargetEvaluation evaluation) => TargetScore.Rate(evaluation.DistanceSq, MinSq, MaxSq, Options);
}

public struct EntityTargetDistanceCondition : ITargetEvaluator
{
    public float ValueSq;
    public NumberCompareType CompareType;

    /// <summary>Whether a candidate that fails the condition is rejected, instead of only getting the lowest score.</summary>
    public bool FailedExit;

    public readonly int Execute(in TargetEvaluation evaluation) =>
        TargetScore.Judge(NumberHelper.Compare(evaluation.DistanceSq, CompareType, ValueSq), FailedExit);
}

public struct EntityTargetDistanceNumberCondition : ITargetEvaluator
{
    public EntityNumberTypes Value;
    public NumberCompareType CompareType;

    /// <inheritdoc cref="EntityTargetDistanceCondition.FailedExit"/>
    public bool FailedExit;

    public readonly unsafe int Execute(in TargetEvaluation evaluation)
    {
        // With MAX_NONE, or if no numbers are found, the limit becomes 0. The comparison still
        // runs then, against a distance of 0.
        var numbers = Value == EntityNumberTypes.MAX_NONE ? null : evaluation.Accessor->GetNumber(evaluation.Master, safety: true);
        var limit = numbers == null ? 0 : numbers->Value[Value];
        // The limit is squared here and not in the wrapper, since the unit's number is read anew
        // for each candidate.
        return TargetScore.Judge(NumberHelper.Compare(evaluation.DistanceSq, CompareType, limit * limit), FailedExit);
    }
}

public unsafe struct VertexPathPatrolEvaluator : ITargetEvaluator
{
    public float MinSq;
    public float MaxSq;
    public EvaluatorByValueRangeOptions Options;

    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var path = evaluation.Accessor->Get<VertexPathRefComponent>(evaluation.Target, FastAccessorIndex.VertexPathRef, safety: true);
        // A candidate without a path is rejected, whatever the options say. Otherwise the way left
        // is squared to match the squared limits.
        return path == null ? BlobEvaluators.Rejected : TargetScore.Rate(path->Remain * path->Remain, MinSq, MaxSq, Options);
    }
}

/// <summary>Prefers far or near targets.</summary>
public class EntityTargetDistanceEvaluator : EntityTargetEvaluatorWrapper<EntityTargetEvaluatorByDistance>
{
    public float Min;
    public float Max = 100;
    /// <summary>
    /// With this default a target beyond Max is rejected. Without the flag it is rated as if it
    /// stood at the nearer limit.
    /// </summary>
    public EvaluatorByValueRangeOptions Options = EvaluatorByValueRangeOptions.InvalidOutOfRange;

    protected override void InitializeData(ref EntityTargetEvaluatorByDistance data) =>
        data = new() { MinSq = Min * Min, MaxSq = Max * Max, Options = Options };
}

/// <summary>Prefers targets within a distance, or beyond it.</summary>
public class EntityTargetDistanceConditionEvaluator : EntityTargetEvaluatorWrapper<EntityTargetDistanceCondition>
{
    public NumberCompareType CompareType = NumberCompareType.Less;
    public float Value = 10;

    /// <inheritdoc cref="EntityTargetDistanceCondition.FailedExit"/>
    public bool FailedExit;

    protected override void InitializeData(ref EntityTargetDistanceCondition data) =>
        data = new() { ValueSq = Value * Value, CompareType = CompareType, FailedExit = FailedExit };
}

/// <summary>Prefers targets within a distance, or beyond it. The distance is one of the unit's own numbers, such as its range.</summary>
public partial class EntityTargetDistanceNumberConditionEvaluator : EntityTargetEvaluatorWrapper<EntityTargetDistanceNumberCondition>
{
    public NumberCompareType CompareType = NumberCompareType.Less;
    public EntityNumberTypes Value = EntityNumberTypes.Range;

    /// <inheritdoc cref="EntityTargetDistanceCondition.FailedExit"/>
    public bool FailedExit;
}

/// <summary>Prefers targets with a long or a short way left on their path.</summary>
public class VertexPathPatrolEvaluatorWrapper : EntityTargetEvaluatorWrapper<VertexPathPatrolEvaluator>
{
    public float Min;
    public float Max = 1000;
    public EvaluatorByValueRangeOptions Options = EvaluatorByValueRangeOptions.InvalidOutOfRange;

    protected override void InitializeData(ref VertexPathPatrolEvaluator data) =>
        data = new() { MinSq = Min * Min, MaxSq = Max * Max, Options = Options };
}
