namespace Engine.Memory;

/// <summary>
/// Slots for records that live for a while and are reached by handle. With safety on it never grows or moves, and any number of
/// threads may take, release and read at once; without, it doubles when it runs out and belongs to one thread and one instance.
/// The block holds capacity, stride, end index, free count, the elements, their versions, and a stack of free slots.
/// </summary>
public unsafe struct UnmanagedPool<T> where T : unmanaged
{
    public const int MaxCapacity = VersionedIndex.IndexMask + 1;

    private const int HeaderBytes = 4 * sizeof(int);
    private const int Attempts = 65536;
    /// <summary>Stands in an entry of the stack while a thread that has moved the free count is still to take or store the slot.</summary>
    private const int Moving = -1;

    private byte* _root;
    private int* _capacity;
    private int* _stride;
    private int* _endIndex;
    private int* _reuseCounter;
    private T* _dataArray;
    private int* _reuseArray;
    private int* _versionArray;
    private readonly bool _safety;

    public UnmanagedPool(int capacity, bool safety)
    {
        if (sizeof(T) % sizeof(int) != 0)
            throw new NotSupportedException($"{typeof(T)} isn't made of whole 32-bit words: the versions behind the elements need them.");
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(capacity);
        ArgumentOutOfRangeException.ThrowIfGreaterThan(capacity, MaxCapacity);
        _safety = safety;
        _allocateMemory(capacity, default);
    }

    public readonly T* this[VersionedIndex index]
    {
        get
        {
            _CheckIndexVersion(index);
            return _dataArray + index.Index;
        }
    }

    public readonly int Capacity => *_capacity;

    /// <summary>The element in a slot, for those who look at all; null while nobody has taken it.</summary>
    public readonly T* Find(int slot) => (Volatile.Read(ref _versionArray[slot]) & 1) != 0 ? _dataArray + slot : null;

    /// <summary>Takes a slot with a zeroed element.</summary>
    public VersionedIndex Add() => Add(default);

    public VersionedIndex Add(T value)
    {
        var index = _Create();
        _dataArray[index.Index] = value;
        return index;
    }

    public readonly void RemoveAt(VersionedIndex index) => _RemoveAt(index.Index, _CheckIndexVersion(index));

    public void Dispose()
    {
        if (_root == null)
            throw new Exception("buffer is null");
        NativeMemory.Free(_root, AllocatorKind.Persistent);
        this = default;
    }

    /// <summary>Points this pool to a new block, and moves in what the old one holds, all of whose slots are in use.</summary>
    private void _allocateMemory(int capacity, UnmanagedPool<T> old)
    {
        var taken = old._root == null ? 0 : *old._capacity;
        _root = (byte*)NativeMemory.AllocateZeroed(HeaderBytes + capacity * (sizeof(T) + 2L * sizeof(int)), 4, AllocatorKind.Persistent);
        _capacity = (int*)_root;
        _stride = _capacity + 1;
        _endIndex = _capacity + 2;
        _reuseCounter = _capacity + 3;
        _dataArray = (T*)(_root + HeaderBytes);
        _versionArray = (int*)(_dataArray + capacity);
        _reuseArray = _versionArray + capacity;

        *_capacity = capacity;
        *_stride = sizeof(T);
        *_endIndex = taken - 1;
        *_reuseCounter = capacity - taken;
        for (var i = 0; i < capacity; i++)
            _reuseArray[i] = i < capacity - taken ? capacity - 1 - i : Moving;

        if (taken == 0)
            return;
        NativeMemory.Copy(old._dataArray, _dataArray, (long)taken * sizeof(T));
        NativeMemory.Copy(old._versionArray, _versionArray, (long)taken * sizeof(int));
        NativeMemory.Free(old._root, AllocatorKind.Persistent);
    }

    private VersionedIndex _Create()
    {
        int position;
        while (!TryLowerFreeCount(out position))
        {
            if (_safety || *_capacity > MaxCapacity / 2)
                throw new OutOfMemoryException($"All {*_capacity} places for a {typeof(T).Name} are taken.");
            _allocateMemory(*_capacity * 2, this);
        }

        var slot = TakeEntry(position);
        var version = Interlocked.Increment(ref _versionArray[slot]);
        if ((version & 1) == 0)
            throw new Exception($"Add to {slot} but version ERROR {version}");

        int end;
        while ((end = Volatile.Read(ref *_endIndex)) < slot)
            Interlocked.CompareExchange(ref *_endIndex, slot, end);
        return new VersionedIndex(slot, version);
    }

    /// <summary>The version must still be the one that the handle was checked against, or another thread has released the slot.</summary>
    private readonly void _RemoveAt(int slot, int version)
    {
        if (Interlocked.CompareExchange(ref _versionArray[slot], version + 1, version) != version)
            throw new Exception($"Removing {slot} which is Not Exist");
        Interlocked.CompareExchange(ref *_endIndex, slot - 1, slot);
        _dataArray[slot] = default;
        StoreEntry(Interlocked.Increment(ref *_reuseCounter) - 1, slot);
    }

    private readonly int _CheckIndexVersion(VersionedIndex index)
    {
        var end = Volatile.Read(ref *_endIndex);
        if (index.Index > end)
            throw new IndexOutOfRangeException($"index={index.Index} End = {end}");
        var version = Volatile.Read(ref _versionArray[index.Index]);
        if ((version & VersionedIndex.VersionMask) != index.Version || !index.NotNull)
            throw new Exception($"Index {index} is out of date");
        return version;
    }

    /// <summary>Fails when no slot is free. The count never falls below zero, where a release would store before the stack.</summary>
    private readonly bool TryLowerFreeCount(out int position)
    {
        while (true)
        {
            var free = Volatile.Read(ref *_reuseCounter);
            position = free - 1;
            if (free == 0)
                return false;
            if (Interlocked.CompareExchange(ref *_reuseCounter, position, free) == free)
                return true;
        }
    }

    private readonly int TakeEntry(int position)
    {
        for (var attempt = 0; attempt < Attempts; attempt++)
        {
            var slot = Interlocked.Exchange(ref _reuseArray[position], Moving);
            if (slot != Moving)
                return slot;
            Wait(attempt);
        }
        Interlocked.Increment(ref *_reuseCounter);
        throw new Exception("ThreadError: UnmanagedPool Create Item Failed");
    }

    private readonly void StoreEntry(int position, int slot)
    {
        for (var attempt = 0; attempt < Attempts; attempt++)
        {
            if (Interlocked.CompareExchange(ref _reuseArray[position], slot, Moving) == Moving)
                return;
            Wait(attempt);
        }
        Interlocked.Decrement(ref *_reuseCounter);
        throw new Exception("ThreadError: UnmanagedPool Recycle Item Failed");
    }

    /// <summary>The other thread is one instruction away, unless the system has put it aside: then it needs the processor.</summary>
    private static void Wait(int attempt)
    {
        var turn = attempt & 63;
        if (turn == 63)
            Thread.Sleep(1);
        else
            Thread.SpinWait(turn);
    }
}
