using Engine.Jobs;
using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

public unsafe delegate int EntityTargetEvaluatorInvoke(
    EntityTargetEvaluator* evaluator, EntityNode* master, EntityNode* target, EntityAccessor* accessor, XorShift* random);

/// <summary>A compiled test of how good a target an entity is: a plain value of at most 24 bytes with its settings.</summary>
public interface ITargetEvaluator
{
    /// <summary>From 0 to <see cref="BlobEvaluators.Best"/>, or <see cref="BlobEvaluators.Rejected"/> for no target at all.</summary>
    int Execute(in TargetEvaluation evaluation);
}

/// <summary>Who looks for a target, who may be one, and what a test can reach.</summary>
public readonly unsafe ref struct TargetEvaluation(EntityNode* master, EntityNode* target, EntityAccessor* accessor, XorShift* random)
{
    public readonly EntityNode* Master = master;
    public readonly EntityNode* Target = target;
    public readonly EntityAccessor* Accessor = accessor;

    /// <summary>All tests of a candidate draw from the same numbers, which follow from the frame and the two entities.</summary>
    public readonly XorShift* Random = random;

    public float DistanceSq => Accessor->GetDistanceSq(Target, Master);
}

/// <summary>
/// An authored test of how good a target an entity is. To write another one: a struct with the settings and its test, and a class of this
/// kind with the authored fields and their defaults, which copies them into the struct.
/// </summary>
public abstract unsafe class EntityTargetEvaluatorWrapper<T> : IEntityTargetEvaluatorWrapper where T : unmanaged, ITargetEvaluator
{
    private static readonly nint Function = StaticFunction.GetPointer((EntityTargetEvaluatorInvoke)Invoke);

    public EntityTargetEvaluator CreateEvaluator()
    {
        var data = default(T);
        InitializeData(ref data);
        return EntityTargetEvaluator.Create(Function, data);
    }

    protected abstract void InitializeData(ref T data);

    private static int Invoke(
        EntityTargetEvaluator* evaluator, EntityNode* master, EntityNode* target, EntityAccessor* accessor, XorShift* random) =>
        evaluator->Read<T>().Execute(new(master, target, accessor, random));
}

/// <summary>How values and places in lists become scores.</summary>
public static class TargetScore
{
    /// <summary>The whole range, as a floating-point number; the highest score is one less.</summary>
    public const float Range = 1u << 31;

    /// <summary>The higher a value lies within its range, the better.</summary>
    public static int Rate(float value, float min, float max, EvaluatorByValueRangeOptions options)
    {
        if (!(value >= min && value <= max))
        {
            if (options.Has(EvaluatorByValueRangeOptions.InvalidOutOfRange))
                return BlobEvaluators.Rejected;
            value = Mathematics.Clamp(value, min, max);
        }
        // In a range without length all are equal.
        return Turn(max > min ? Mathematics.ToInt((value - min) / (max - min) * Range) : 0, options);
    }

    /// <summary>The earlier an entry of a list, the better who matches it.</summary>
    /// <param name="place">That of the first match, or the length of the list.</param>
    /// <param name="count">The length of the list.</param>
    /// <param name="options">Whether the last entries are better, and who matches none is no target.</param>
    public static int Rank(int place, int count, EvaluatorByValueRangeOptions options)
    {
        if (count == 0)
            return 0;
        if (place == count && options.Has(EvaluatorByValueRangeOptions.InvalidOutOfRange))
            return BlobEvaluators.Rejected;
        var below = place * (BlobEvaluators.Best / count);
        return options.Has(EvaluatorByValueRangeOptions.MinFirst) ? below : BlobEvaluators.Best - below;
    }

    /// <summary>Whoever fails a condition is the worst target, or none.</summary>
    public static int Judge(bool holds, bool mustHold) =>
        holds ? BlobEvaluators.Best : mustHold ? BlobEvaluators.Rejected : 0;

    public static int Turn(int score, EvaluatorByValueRangeOptions options) =>
        options.Has(EvaluatorByValueRangeOptions.MinFirst) ? BlobEvaluators.Best - score : score;
}
