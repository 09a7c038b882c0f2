namespace Engine.Memory;

/// <summary>
/// A growing list for one thread. Copies are the same list: what one adds all of them have, also when that has moved the elements.
/// Addresses of elements last until it grows.
/// </summary>
public unsafe struct UnmanagedList<T> where T : unmanaged
{
    private const int SmallestGrowth = 4;

    public readonly int ELE_SIZE;
    private readonly AllocatorKind _allocator;
    private readonly Counter* counter;

    public UnmanagedList(int capacity, AllocatorKind allocator)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        ELE_SIZE = sizeof(T);
        _allocator = allocator;
        var elements = (T*)NativeMemory.AllocateZeroed((long)capacity * sizeof(T), 4, allocator);
        counter = (Counter*)NativeMemory.Allocate(sizeof(Counter), 8, allocator);
        *counter = new() { Capacity = capacity, Array = elements };
    }

    public static implicit operator T*(UnmanagedList<T> list) => list.Array;

    public readonly T* Array => counter->Array;

    public readonly bool IsNull => counter == null;

    /// <summary>Setting it, to 0 up to the capacity, neither clears nor makes room.</summary>
    public readonly int Count { get => counter->Count; set => counter->Count = value; }

    private readonly int Capacity => counter->Capacity;

    public readonly T* this[int index]
    {
        get
        {
            if ((uint)index >= (uint)Count)
                throw new OutOfMemoryException();
            return Array + index;
        }
    }

    public readonly T Get(int index) => *this[index];

    public readonly void Add(T value) => Add(&value);

    public readonly void Add(T* value)
    {
        var added = *value; // It may lie in this list, which moves when it grows.
        if (Count >= Capacity)
            _Expand(checked(Capacity * 2));
        Array[Count] = added;
        Count++;
    }

    /// <summary>Counts further elements in without writing them: what was written behind the last one becomes part of the list.</summary>
    public readonly void AddCount(int count)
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
        NativeMemory.Copy(Array + index + 1, Array + index, (long)(Count - 1 - index) * sizeof(T));
        _WipeLast();
    }

    public readonly void Clear()
    {
        NativeMemory.Clear(Array, (long)Capacity * sizeof(T));
        Count = 0;
    }

    public readonly UnmanagedView<T> AsArray() => new(Array, Count, _allocator);

    public void Dispose()
    {
        if (counter == null)
            throw new Exception("buffer is null");
        NativeMemory.Free(Array, _allocator);
        NativeMemory.Free(counter, _allocator);
        this = default;
    }

    private readonly void _Expand(int capacity)
    {
        capacity = Math.Max(capacity, SmallestGrowth);
        var grown = (T*)NativeMemory.Allocate((long)capacity * sizeof(T), 4, _allocator);
        NativeMemory.Copy(Array, grown, (long)Count * sizeof(T));
        // Records written in place leave some of their bytes as they find them.
        NativeMemory.Clear(grown + Count, (long)(capacity - Count) * sizeof(T));
        NativeMemory.Free(Array, _allocator);
        counter->Array = grown;
        counter->Capacity = capacity;
    }

    private readonly void _CheckIndex(int index)
    {
        if ((uint)index >= (uint)Count)
            throw new IndexOutOfRangeException();
    }

    private readonly void _WipeLast()
    {
        Count--;
        Array[Count] = default;
    }

    private struct Counter
    {
        public int Count;
        public int Capacity;
        public T* Array;
    }
}
