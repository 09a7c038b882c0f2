using Engine.Memory;

namespace Framework.Base;

/// <summary>Keeps values in slots and gives out handles that tell whether their slot is still the same one's.</summary>
public class ManagedPool<T>
{
    private readonly Stack<int> _usable;
    private T?[] _buffer;

    /// <summary>Counts each taking and each freeing of a slot: odd while it is taken.</summary>
    private int[] _versions;

    public ManagedPool(int capacity)
    {
        Capacity = capacity;
        _buffer = new T?[capacity];
        _versions = new int[capacity];
        _usable = new(capacity);
        FreeFrom(0);
    }

    public int Capacity { get; private set; }

    /// <summary>The highest slot that may be taken.</summary>
    public int EndIndex { get; private set; } = -1;

    public int End => EndIndex + 1;

    public T this[VersionedIndex handle]
    {
        get
        {
            Check(handle);
            return _buffer[handle.Index]!;
        }
    }

    public VersionedIndex Write(T value)
    {
        if (!_usable.TryPop(out var index))
        {
            Grow();
            index = _usable.Pop();
        }
        _buffer[index] = value;
        EndIndex = Math.Max(EndIndex, index);
        return new(index, ++_versions[index]);
    }

    public void RemoveAt(VersionedIndex handle)
    {
        Check(handle);
        var index = handle.Index;
        _usable.Push(index);
        _buffer[index] = default;
        _versions[index]++;
        if (index != EndIndex)
            return;
        while (EndIndex >= 0 && !IsTaken(EndIndex))
            EndIndex--;
    }

    /// <summary>Whether a slot is taken, and what is in it. A walk over all asks for the indexes below <see cref="End"/>.</summary>
    public bool TryIterate(int index, out VersionedIndex handle, out T? value)
    {
        if ((uint)index >= (uint)Capacity)
            throw new IndexOutOfRangeException();
        var taken = IsTaken(index);
        handle = new(index, taken ? _versions[index] : 0);
        value = _buffer[index];
        return taken;
    }

    public void Clear()
    {
        Array.Clear(_buffer);
        Array.Clear(_versions);
        _usable.Clear();
        FreeFrom(0);
    }

    private bool IsTaken(int index) => (_versions[index] & 1) != 0;

    private void Check(VersionedIndex handle)
    {
        if (handle.Index > EndIndex)
            throw new OutOfMemoryException();
        // A free slot has an even version, which a handle made up of nothing could match.
        if (!handle.NotNull || (_versions[handle.Index] & VersionedIndex.VersionMask) != handle.Version)
            throw new Exception("Version doesn't match");
    }

    private void Grow()
    {
        var first = Capacity;
        Capacity *= 2;
        Array.Resize(ref _buffer, Capacity);
        Array.Resize(ref _versions, Capacity);
        FreeFrom(first);
    }

    /// <summary>Puts all slots from this one on into the free list, so that the lowest is taken first.</summary>
    private void FreeFrom(int first)
    {
        for (var i = Capacity - 1; i >= first; i--)
            _usable.Push(i);
    }
}
