using System.Runtime.CompilerServices;

namespace Engine.Memory;

/// <summary>How long a native block lives, and who frees it. The numbers are stored in native records.</summary>
public enum AllocatorKind
{
    Invalid,
    /// <summary>The container only looks at the block; somebody else frees it.</summary>
    None,
    /// <summary>Freed within the frame. What a job allocates so is taken back when its batch ends, freed or not.</summary>
    Temporary,
    /// <summary>Freed when the job that uses it has completed.</summary>
    TemporaryJob,
    Persistent,
}

/// <summary>The one source of native memory. It counts the live blocks of each kind, so that a leak shows.</summary>
public static unsafe class NativeMemory
{
    private const int Kinds = (int)AllocatorKind.Persistent + 1;

    private static readonly int[] LiveBlocks = new int[Kinds];

    /// <summary>The number of blocks that were allocated with this kind and not yet freed.</summary>
    public static int CountLive(AllocatorKind kind) => Volatile.Read(ref LiveBlocks[(int)kind]);

    /// <summary>Allocates a block whose bytes are undefined. The alignment is a power of two.</summary>
    public static void* Allocate(long bytes, int alignment, AllocatorKind kind)
    {
        Check(kind);
        ArgumentOutOfRangeException.ThrowIfNegative(bytes);
        if (kind == AllocatorKind.Temporary && BatchMemory.Allocate(bytes, alignment) is var ofBatch && ofBatch != null)
            return ofBatch;
        var block = System.Runtime.InteropServices.NativeMemory.AlignedAlloc((nuint)Math.Max(bytes, 1), (nuint)alignment);
        Interlocked.Increment(ref LiveBlocks[(int)kind]);
        return block;
    }

    public static void* AllocateZeroed(long bytes, int alignment, AllocatorKind kind)
    {
        var block = Allocate(bytes, alignment, kind);
        Clear(block, bytes);
        return block;
    }

    public static T* AllocateZeroed<T>(int count, AllocatorKind kind) where T : unmanaged =>
        (T*)AllocateZeroed((long)count * sizeof(T), 8, kind);

    /// <summary>Frees a block with the kind that it was allocated with. Null is ignored.</summary>
    public static void Free(void* block, AllocatorKind kind)
    {
        if (block == null)
            return;
        Check(kind);
        if (kind == AllocatorKind.Temporary && BatchMemory.Owns(block))
            return;
        if (Interlocked.Decrement(ref LiveBlocks[(int)kind]) < 0)
        {
            Interlocked.Increment(ref LiveBlocks[(int)kind]);
            throw new InvalidOperationException($"No block of kind {kind} is live: it was freed before or allocated with another kind.");
        }
        System.Runtime.InteropServices.NativeMemory.AlignedFree(block);
    }

    public static void Clear(void* block, long bytes) => System.Runtime.InteropServices.NativeMemory.Clear(block, (nuint)bytes);

    /// <summary>Copies bytes; the two places may overlap.</summary>
    public static void Copy(void* from, void* to, long bytes) => Buffer.MemoryCopy(from, to, bytes, bytes);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static void Check(AllocatorKind kind)
    {
        if (kind is < AllocatorKind.Temporary or > AllocatorKind.Persistent)
            throw new ArgumentException($"Memory can't be allocated or freed with the kind {kind}.", nameof(kind));
    }
}
