using Engine.Jobs;
using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

public unsafe delegate int EntityTargetEvaluatorInvoke(
    EntityTargetEvaluator* evaluator, EntityNode* master, EntityNode* target, EntityAccessor* accessor, XorShift* random);

/// <summary>A compiled test that rates a target: a struct of at most 24 bytes with its settings.</summary>
public interface ITargetEvaluator
{
    /// <summary>
    /// The score from 0 to <see cref="BlobEvaluators.Best"/>, or <see cref="BlobEvaluators.Rejected"/> for an unsuitable target.
    /// </summary>
    int Execute(in TargetEvaluation evaluation);
}

/// <summary>The unit that needs a target, the candidate, and what a test can access.</summary>
public readonly unsafe ref struct TargetEvaluation(EntityNode* master, EntityNode* target, EntityAccessor* accessor, XorShift* random)
{
    public readonly EntityNode* Master = master;
    public readonly EntityNode* Target = target;
    public readonly EntityAccessor* Accessor = accessor;

    /// <summary>The random generator that all tests of a candidate share. It depends on the frame and the two entities.</summary>
    public readonly XorShift* Random = random;

    public float DistanceSq => Accessor->GetDistanceSq(Target, Master);
}

/// <summary>
/// An authored test that rates a target. A new one needs a struct with the settings and the test, and a partial class derived from this
/// one, which has the authored fields with their defaults.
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

    /// <summary>Copies the authored fields into the struct. The build writes it for partial classes (<c>tools/actions</c>).</summary>
    protected abstract void InitializeData(ref T data);

    private static int Invoke(
        EntityTargetEvaluator* evaluator, EntityNode* master, EntityNode* target, EntityAccessor* accessor, XorShift* random) =>
        evaluator->Read<T>().Execute(new(master, target, accessor, random));
}

/// <summary>Converts values and indexes to scores.</summary>
public static class TargetScore
{
    /// <summary>The number of scores as a float. The highest score is one less.</summary>
    public const float Range = 1u << 31;

    /// <summary>The score of a value within a range. Higher values are better, unless the options say otherwise.</summary>
    public static int Rate(float value, float min, float max, EvaluatorByValueRangeOptions options)
    {
        if (!(value >= min && value <= max))
        {
            if (options.Has(EvaluatorByValueRangeOptions.InvalidOutOfRange))
                return BlobEvaluators.Rejected;
            value = Mathematics.Clamp(value, min, max);
        }
        // In an empty range all values are equal. The highest value would be one too much, and is cut by the conversion.
        return Turn(max > min ? (int)((value - min) / (max - min) * Range) : 0, options);
    }

    /// <summary>The score of a match by its index in a list. Earlier entries are better, unless the options say otherwise.</summary>
    /// <param name="place">The index of the first match, or the length of the list.</param>
    /// <param name="count">The length of the list.</param>
    /// <param name="options">Whether later entries are better, and whether candidates without a match are rejected.</param>
    public static int Rank(int place, int count, EvaluatorByValueRangeOptions options)
    {
        if (count == 0)
            return 0;
        if (place == count && options.Has(EvaluatorByValueRangeOptions.InvalidOutOfRange))
            return BlobEvaluators.Rejected;
        var below = place * (BlobEvaluators.Best / count);
        return options.Has(EvaluatorByValueRangeOptions.MinFirst) ? below : BlobEvaluators.Best - below;
    }

    /// <summary>The highest score if a condition is met, and otherwise the lowest or a rejection.</summary>
    public static int Judge(bool holds, bool mustHold) =>
        holds ? BlobEvaluators.Best : mustHold ? BlobEvaluators.Rejected : 0;

    public static int Turn(int score, EvaluatorByValueRangeOptions options) =>
        options.Has(EvaluatorByValueRangeOptions.MinFirst) ? BlobEvaluators.Best - score : score;
}
