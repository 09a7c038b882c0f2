namespace Engine.Memory;

/// <summary>
/// A queue that jobs fill and the main thread empties once they have completed. Any number of threads may add at once, or fetch at
/// once, but not both. Copies share one block: capacity, write counter, read counter, mask, elements.
/// </summary>
public unsafe struct UnmanagedRingBuffer<T> where T : unmanaged
{
    private const int CapacityIndex = 0;
    private const int WriteIndex = 1;
    private const int ReadIndex = 2;
    private const int MaskIndex = 3;
    private const int DataIndex = 4;

    public readonly int ELE_SIZE;
    /// <summary>The kind with which the block was allocated. A copy with <see cref="AllocatorKind.None"/> refuses to free it.</summary>
    public AllocatorKind Allocator;
    private int* _header;
    private T* _array;

    /// <summary>
    /// The capacity becomes the power of two below the one asked for, or that itself. Near two millions and above, numbers just below a
    /// power of two are rounded up to it.
    /// </summary>
    public UnmanagedRingBuffer(int capacity, AllocatorKind allocator)
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(capacity);
        var exponent = (int)(float)(Math.Log((float)capacity) / Math.Log(2));
        capacity = 1 << exponent;
        ELE_SIZE = sizeof(T);
        Allocator = allocator;
        _header = (int*)NativeMemory.Allocate((long)capacity * sizeof(T) + DataIndex * sizeof(int), 4, allocator);
        _header[CapacityIndex] = capacity;
        _header[WriteIndex] = 0;
        _header[ReadIndex] = 0;
        _header[MaskIndex] = capacity - 1;
        _array = (T*)(_header + DataIndex);
    }

    public readonly int Capacity => _header[CapacityIndex];

    public readonly int Mask => _header[MaskIndex];

    public readonly bool IsNull => _header == null;

    // The counters run on for ever and wrap around: only their difference says how many elements wait.

    public readonly void Add(T value)
    {
        if (!TryAdd(value))
            throw new OutOfMemoryException();
    }

    /// <summary>False where there is no room.</summary>
    public readonly bool TryAdd(T value)
    {
        while (true)
        {
            var position = Volatile.Read(ref _header[WriteIndex]);
            if (position - _header[ReadIndex] >= Capacity)
                return false;
            if (Interlocked.CompareExchange(ref _header[WriteIndex], position + 1, position) != position)
                continue;
            _array[position & Mask] = value;
            return true;
        }
    }

    /// <summary>Takes the oldest element, if there is one.</summary>
    public readonly bool Fetch(out T value)
    {
        value = default;
        while (true)
        {
            var position = Volatile.Read(ref _header[ReadIndex]);
            if (_header[WriteIndex] - position <= 0)
                return false;
            if (Interlocked.CompareExchange(ref _header[ReadIndex], position + 1, position) != position)
                continue;
            value = _array[position & Mask];
            return true;
        }
    }

    public void Dispose()
    {
        if (_header == null)
            throw new Exception("buffer is null");
        if (Allocator == AllocatorKind.None)
            throw new Exception("Allocator Error");
        NativeMemory.Free(_header, Allocator);
        _header = null;
        _array = null;
    }
}
