using RawMemory = System.Runtime.InteropServices.NativeMemory;

namespace Engine.Memory;

/// <summary>
/// Holds what a thread allocates as temporary while it works on a batch of a job. All of it goes when the batch ends, also when that
/// threw; freeing it earlier does nothing.
/// </summary>
internal sealed unsafe class BatchMemory
{
    private const long SmallestBlock = 64 * 1024;
    /// <summary>A larger block isn't kept for the next batch.</summary>
    private const long LargestKept = 4 * 1024 * 1024;

    [ThreadStatic] private static BatchMemory? _ofThisThread;

    private readonly Stack<Block> _full = [];
    private Block _block;
    private byte* _free;
    private int _batches;

    ~BatchMemory() => RawMemory.Free(_block.Start);

    public static BatchMemory OfThisThread => _ofThisThread ??= new();

    /// <summary>Begins a batch, perhaps within another one, and returns what <see cref="End"/> wants.</summary>
    public void* Begin()
    {
        _batches++;
        return _free;
    }

    public void End(void* begin)
    {
        if (--_batches != 0)
        {
            if (_block.Holds(begin))
                _free = (byte*)begin;
            return;
        }
        while (_full.TryPop(out var full))
            RawMemory.Free(full.Start);
        if (_block.Bytes > LargestKept)
        {
            RawMemory.Free(_block.Start);
            _block = default;
        }
        _free = _block.Start;
    }

    /// <summary>Allocates a block that lives as long as the batch; null outside batches.</summary>
    public static void* Allocate(long bytes, int alignment)
    {
        var memory = _ofThisThread;
        return memory == null || memory._batches == 0 ? null : memory.Take(bytes, alignment);
    }

    /// <summary>Whether the block is of a batch, which frees it.</summary>
    public static bool Owns(void* block)
    {
        var memory = _ofThisThread;
        if (memory == null)
            return false;
        if (memory._block.Holds(block))
        {
            return memory._batches != 0
                ? true
                : throw new InvalidOperationException("The block went with the batch of the job that allocated it.");
        }
        foreach (var full in memory._full)
        {
            if (full.Holds(block))
                return true;
        }
        return false;
    }

    private void* Take(long bytes, int alignment)
    {
        bytes = Math.Max(bytes, 1);
        var start = Align(_free, alignment);
        if (start + bytes > _block.Start + _block.Bytes)
        {
            if (_block.Bytes != 0)
                _full.Push(_block);
            var size = Math.Max(Math.Max(SmallestBlock, _block.Bytes * 2), bytes + alignment);
            _block = new((byte*)RawMemory.Alloc((nuint)size), size);
            start = Align(_block.Start, alignment);
        }
        _free = start + bytes;
        return start;
    }

    private static byte* Align(byte* at, int alignment) => (byte*)(((nint)at + alignment - 1) & -alignment);

    private readonly struct Block(byte* start, long bytes)
    {
        public readonly byte* Start = start;
        public readonly long Bytes = bytes;

        public bool Holds(void* at) => at >= Start && at < Start + Bytes;
    }
}
