using System.Runtime.CompilerServices;
using Engine.Maths;

namespace Framework.World;

/// <summary>
/// A test that rates an entity as a target, with its data. The function takes this struct, the entity that looks for a target, the
/// candidate, access to their components, and random numbers. It returns a score, or -1 for an unsuitable target.
/// </summary>
public unsafe struct EntityTargetEvaluator
{
    public const int Size = 32;
    public const int FixedFunctionPointerSize = 8;

    public delegate*<EntityTargetEvaluator*, EntityNode*, EntityNode*, EntityAccessor*, XorShift*, int> Evaluator;
    private fixed byte _data[Size - FixedFunctionPointerSize];

    /// <summary>Creates a test from its data and the address of a static function.</summary>
    public static EntityTargetEvaluator Create<T>(nint function, T data) where T : unmanaged
    {
        if (sizeof(T) > Size - FixedFunctionPointerSize)
            throw new ArgumentException($"{typeof(T).Name} is too large for an evaluator: {sizeof(T)} bytes");
        var evaluator = default(EntityTargetEvaluator);
        *(nint*)&evaluator = function;
        Unsafe.WriteUnaligned(evaluator._data, data);
        return evaluator;
    }

    public readonly T Read<T>() where T : unmanaged => Unsafe.ReadUnaligned<T>(in _data[0]);
}

/// <summary>
/// Rates entities as targets by up to five tests. Each test decides only between entities that the ones before rate equal.
/// </summary>
public unsafe struct BlobEvaluators
{
    public const int MaxCount = 5;
    public const int Head = 8;
    public const int Size = Head + MaxCount * EntityTargetEvaluator.Size;

    /// <summary>The highest score of a single test.</summary>
    public const int Best = int.MaxValue;
    public const int Rejected = -1;

    public readonly int Count;
    private Slots _slots;

    public BlobEvaluators(params ReadOnlySpan<EntityTargetEvaluator> evaluators)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(evaluators.Length, MaxCount, nameof(evaluators));
        Count = evaluators.Length;
        evaluators.CopyTo(_slots);
    }

    /// <summary>The score of a candidate. Higher is better, and -1 is an unsuitable target. Without tests all scores are equal.</summary>
    public readonly long Evaluate(EntityNode* master, EntityNode* candidate, EntityAccessor* accessor, XorShift* random)
    {
        fixed (EntityTargetEvaluator* slots = &_slots[0])
        {
            if (Count == 0)
                return 0;
            var first = slots->Evaluator(slots, master, candidate, accessor, random);
            if (Count == 1)
                return first;
            if (Count == 2)
            {
                var second = slots[1].Evaluator(slots + 1, master, candidate, accessor, random);
                return first < 0 || second < 0 ? Rejected : ((long)first << 32) + second;
            }

            var bits = 62 / Count;
            var score = 0L;
            for (var i = 0; i < Count; i++)
            {
                var one = i == 0 ? first : slots[i].Evaluator(slots + i, master, candidate, accessor, random);
                if (one < 0)
                    return Rejected;
                score |= (long)Remap(one, 1 << bits) << (bits * (Count - 1 - i));
            }
            return score;
        }
    }

    /// <summary>Scales a score to the range up to max.</summary>
    public static int Remap(int value, int max) => (int)((long)max * value / Best);

    [InlineArray(MaxCount)]
    private struct Slots
    {
        private EntityTargetEvaluator _00;
    }
}

/// <summary>Unused raw bytes.</summary>
public unsafe struct BlobMemory32
{
    private fixed byte _00[32];

    public byte* AsPointer() => (byte*)Unsafe.AsPointer(ref _00[0]);
}

/// <inheritdoc cref="BlobMemory32"/>
public unsafe struct BlobMemory64
{
    private fixed byte _00[64];

    public byte* AsPointer() => (byte*)Unsafe.AsPointer(ref _00[0]);
}
