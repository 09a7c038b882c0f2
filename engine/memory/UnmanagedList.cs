namespace Engine.Memory;

/// <summary>
/// A growing list for one thread. Copies share count and capacity, but a growth moves the elements of the grown instance only:
/// pass a list that may grow by reference.
/// </summary>
public unsafe struct UnmanagedList<T> where T : unmanaged
{
    private const int SmallestGrowth = 4;

    public readonly int ELE_SIZE;
    private T* array;
    private readonly int* counter;
    private readonly AllocatorKind _allocator;

    public UnmanagedList(int capacity, AllocatorKind allocator)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        ELE_SIZE = sizeof(T);
        _allocator = allocator;
        array = (T*)NativeMemory.AllocateZeroed((long)capacity * sizeof(T), 4, allocator);
        counter = (int*)NativeMemory.AllocateZeroed(2 * sizeof(int), 4, allocator);
        Capacity = capacity;
    }

    public static implicit operator T*(UnmanagedList<T> list) => list.array;

    public readonly T* Array => array;

    public readonly bool IsNull => array == null;

    /// <summary>Setting it, to 0 up to the capacity, neither clears nor makes room.</summary>
    public readonly int Count { get => counter[0]; set => counter[0] = value; }

    private readonly int Capacity { get => counter[1]; set => counter[1] = value; }

    public readonly T* this[int index]
    {
        get
        {
            if ((uint)index >= (uint)Count)
                throw new OutOfMemoryException();
            return array + index;
        }
    }

    public readonly T Get(int index) => *this[index];

    public void Add(T value) => Add(&value);

    public void Add(T* value)
    {
        var added = *value; // It may lie in this list, which moves when it grows.
        if (Count >= Capacity)
            _Expand(checked(Capacity * 2));
        array[Count] = added;
        Count++;
    }

    /// <summary>Counts further elements in without writing them: what was written behind the last one becomes part of the list.</summary>
    public void AddCount(int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(count);
        var needed = checked(Count + count);
        while (Capacity < needed)
            _Expand(checked(Capacity * 2));
        Count = needed;
    }

    /// <summary>Removes an element and keeps the order of the others.</summary>
    public readonly void RemoveAt(int index)
    {
        _CheckIndex(index);
        NativeMemory.Copy(array + index + 1, array + index, (long)(Count - 1 - index) * sizeof(T));
        _WipeLast();
    }

    public readonly void Clear()
    {
        NativeMemory.Clear(array, (long)Capacity * sizeof(T));
        Count = 0;
    }

    public readonly UnmanagedView<T> AsArray() => new(array, Count, _allocator);

    public void Dispose()
    {
        if (array == null)
            throw new Exception("buffer is null");
        NativeMemory.Free(array, _allocator);
        NativeMemory.Free(counter, _allocator);
        this = default;
    }

    private void _Expand(int capacity)
    {
        capacity = Math.Max(capacity, SmallestGrowth);
        var grown = (T*)NativeMemory.Allocate((long)capacity * sizeof(T), 4, _allocator);
        NativeMemory.Copy(array, grown, (long)Count * sizeof(T));
        // Records written in place leave some of their bytes as they find them.
        NativeMemory.Clear(grown + Count, (long)(capacity - Count) * sizeof(T));
        NativeMemory.Free(array, _allocator);
        array = grown;
        Capacity = capacity;
    }

    private readonly void _CheckIndex(int index)
    {
        if ((uint)index >= (uint)Count)
            throw new IndexOutOfRangeException();
    }

    private readonly void _WipeLast()
    {
        Count--;
        array[Count] = default;
    }
}
