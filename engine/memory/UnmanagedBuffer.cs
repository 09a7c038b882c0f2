using System.Text;
using Engine.Machine;

namespace Engine.Memory;

/// <summary>
/// A buffer of fixed capacity that many threads may append to at once. Copies share one block: count, capacity, elements.
/// Everything but appending is for one thread at a time, after the appending has ended.
/// </summary>
public unsafe struct UnmanagedBuffer<T> where T : unmanaged
{
    public const int CounterIndex = 0;
    public const int CapacityIndex = 1;
    public const int DataIndex = 2;

    public readonly int ELE_SIZE;
    private readonly AllocatorKind _allocator;
    private int* _pointer;

    public UnmanagedBuffer(int capacity, AllocatorKind allocator)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        ELE_SIZE = sizeof(T);
        _allocator = allocator;
        _pointer = (int*)NativeMemory.AllocateZeroed((long)capacity * sizeof(T) + DataIndex * sizeof(int), 8, allocator);
        _pointer[CapacityIndex] = capacity;
    }

    /// <summary>Wraps the block of another buffer, which goes on owning it.</summary>
    public UnmanagedBuffer(void* buffer)
    {
        ELE_SIZE = sizeof(T);
        _allocator = AllocatorKind.None;
        _pointer = (int*)buffer;
    }

    public static implicit operator UnmanagedBuffer<T>(void* buffer) => new(buffer);

    public readonly int Count => _pointer[CounterIndex];

    public readonly int Capacity => _pointer[CapacityIndex];

    /// <summary>The address of the count.</summary>
    public readonly int* Counter => _pointer + CounterIndex;

    public readonly bool IsNull => _pointer == null;

    public readonly T* GetArray => (T*)(_pointer + DataIndex);

    public readonly T* this[int index]
    {
        get
        {
            _CheckRead(index);
            return GetArray + index;
        }
    }

    public readonly T Get(int index) => *this[index];

    /// <summary>Appends a zeroed element and returns its index.</summary>
    public readonly int Add()
    {
        var slot = Reserve(1);
        GetArray[slot] = default;
        return slot;
    }

    public readonly int Add(T value)
    {
        var slot = Reserve(1);
        GetArray[slot] = value;
        return slot;
    }

    public readonly int Add(T* value)
    {
        var slot = Reserve(1);
        GetArray[slot] = *value;
        return slot;
    }

    /// <summary>Appends unless the buffer is full.</summary>
    public readonly bool TryAdd(in T value, out int index)
    {
        index = TryReserve(1, out _);
        if (index < 0)
            return false;
        GetArray[index] = value;
        return true;
    }

    /// <summary>Appends zeroed elements side by side and returns the index of the first.</summary>
    public readonly int AddRange(int count)
    {
        var first = Reserve(count);
        NativeMemory.Clear(GetArray + first, (long)count * sizeof(T));
        return first;
    }

    /// <summary>Appends elements side by side and returns the index of the first, or -1 when there are none.</summary>
    public readonly int AddRange(T* pointer, int count)
    {
        if (count == 0)
            return -1;
        var first = Reserve(count);
        NativeMemory.Copy(pointer, GetArray + first, (long)count * sizeof(T));
        return first;
    }

    /// <summary>Removes an element and keeps the order of the others.</summary>
    public readonly void RemoveAt(int index)
    {
        CheckRemove(index);
        var element = GetArray + index;
        NativeMemory.Copy(element + 1, element, (long)(Count - 1 - index) * sizeof(T));
        DropLast();
    }

    /// <summary>Removes an element and moves the last one into its place.</summary>
    public readonly void FastRemove(int index)
    {
        CheckRemove(index);
        GetArray[index] = GetArray[Count - 1];
        DropLast();
    }

    public readonly void CopyFrom(T* source, int count)
    {
        if ((uint)count > (uint)Capacity)
            throw new OutOfMemoryException();
        NativeMemory.Copy(source, GetArray, (long)count * sizeof(T));
        Interlocked.Exchange(ref *Counter, count);
    }

    public readonly void CopyFrom(UnmanagedBuffer<T> list) => CopyFrom(list.GetArray, list.Count);

    public readonly void Clear()
    {
        NativeMemory.Clear(GetArray, (long)Capacity * sizeof(T));
        Interlocked.Exchange(ref *Counter, 0);
    }

    public readonly UnmanagedView<T> AsArray() => new(GetArray, Count, AllocatorKind.None);

    public readonly Span<T> AsSpan() => new(GetArray, Count);

    public void Dispose()
    {
        if (_pointer == null)
            throw new Exception("buffer is null");
        if (_allocator == AllocatorKind.None)
            throw new Exception("Allocator Error");
        NativeMemory.Free(_pointer, _allocator);
        _pointer = null;
    }

    public override readonly string ToString()
    {
        var text = new StringBuilder($"UnmanagedBuffer({Count}):\r\n");
        foreach (var element in AsArray())
            text.Append(element.ToString()).Append("\r\n");
        return text.ToString();
    }

    private readonly int Reserve(int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(count);
        var first = TryReserve(count, out var last);
        if (first >= 0)
            return first;
        var message = $"Add to Unmanaged Buffer {last} out of Capacity {Capacity}";
        ConsoleLog.Error(message);
        throw new OutOfMemoryException(message);
    }

    /// <summary>
    /// Takes slots side by side, or gives -1. The count never passes the capacity, not even while an append is refused.
    /// </summary>
    private readonly int TryReserve(int count, out long last)
    {
        var first = Volatile.Read(ref *Counter);
        while (true)
        {
            last = (long)first + count - 1;
            if (last >= Capacity)
                return -1;
            var seen = Interlocked.CompareExchange(ref *Counter, first + count, first);
            if (seen == first)
                return first;
            first = seen;
        }
    }

    private readonly void _CheckRead(int index)
    {
        if ((uint)index >= (uint)Count)
            throw new OutOfMemoryException($"Rea Unmanaged Buffer {index} out of Count {Count}");
    }

    private readonly void CheckRemove(int index)
    {
        if ((uint)index >= (uint)Count)
            throw new IndexOutOfRangeException();
    }

    private readonly void DropLast()
    {
        GetArray[Count - 1] = default;
        Interlocked.Decrement(ref *Counter);
    }
}
