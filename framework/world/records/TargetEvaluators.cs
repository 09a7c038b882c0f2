using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;

namespace Framework.World;

/// <summary>Where a chunk has the components that are asked for most, by their numbers in that list.</summary>
public unsafe partial struct RandomAccessor
{
    public const int Bytes = 48;
    public const int ELE = 40;
    public const byte NotHasComponent = 255;

    public Chunk* Chunk;
    public fixed byte Indices[ELE];
}

/// <summary>Reaches any component of any entity of a world. Copies share the table of chunks.</summary>
public partial struct EntityAccessor(int capacity) : IEntityComponent
{
    public UnmanagedBuffer<RandomAccessor> Chunks = new(capacity, AllocatorKind.Persistent);

    /// <summary>The frame in which the table was last filled.</summary>
    public int Version = 1;
}

/// <summary>
/// One test of how good a target an entity is, and what it needs to know. Its function takes this slot, the one who looks for a target,
/// the candidate, access to their components, and the random numbers. It gives a score, or -1 for no target at all.
/// </summary>
public unsafe struct EntityTargetEvaluator
{
    public const int Size = 32;
    public const int FixedFunctionPointerSize = 8;

    public delegate*<EntityTargetEvaluator*, EntityNode*, EntityNode*, EntityAccessor*, XorShift*, int> Evaluator;
    private fixed byte _data[Size - FixedFunctionPointerSize];

    /// <summary>The function is a static one's pointer.</summary>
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

/// <summary>Says how good a target an entity is. The first evaluator decides, the next ones only between equals.</summary>
public unsafe struct BlobEvaluators
{
    public const int MaxCount = 5;
    public const int Head = 8;
    public const int Size = Head + MaxCount * EntityTargetEvaluator.Size;

    /// <summary>The highest score of a single evaluator.</summary>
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

    /// <summary>Higher is better, -1 is no target. Without evaluators all are equal.</summary>
    public readonly long Evaluate(EntityNode* master, EntityNode* candidate, EntityAccessor* accessor, XorShift* random)
    {
        fixed (EntityTargetEvaluator* slots = &_slots[0])
        {
            if (Count == 0)
                return 0;
            var first = Run(slots);
            if (Count == 1)
                return first;
            if (Count == 2)
            {
                var second = Run(slots + 1);
                return first < 0 || second < 0 ? Rejected : ((long)first << 32) + second;
            }

            var bits = 62 / Count;
            var score = 0L;
            for (var i = 0; i < Count; i++)
            {
                var one = i == 0 ? first : Run(slots + i);
                if (one < 0)
                    return Rejected;
                score |= (long)Remap(one, 1 << bits) << (bits * (Count - 1 - i));
            }
            return score;
        }

        int Run(EntityTargetEvaluator* slot) => slot->Evaluator(slot, master, candidate, accessor, random);
    }

    /// <summary>A score on a scale that ends at max.</summary>
    public static int Remap(int value, int max) => (int)((long)max * value / Best);

    [InlineArray(MaxCount)]
    private struct Slots
    {
        private EntityTargetEvaluator _00;
    }
}

/// <summary>Raw bytes. Nothing uses them yet.</summary>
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
