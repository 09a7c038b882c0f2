namespace Engine.Memory;

/// <summary>Up to thirteen small indices inside a component, to which parallel jobs may append at once.</summary>
public unsafe struct SafetyIndices
{
    public const int Capacity = 13;

    public int Count;
    private fixed ushort _indices[Capacity];

    public readonly int this[int index]
    {
        get
        {
            if ((uint)index >= (uint)Count)
                throw new IndexOutOfRangeException();
            return _indices[index];
        }
    }

    /// <summary>Keeps the low 16 bits of the index; false when there is no room.</summary>
    public bool Add(int index)
    {
        while (true)
        {
            var position = Volatile.Read(ref Count);
            if (position >= Capacity)
                return false;
            if (Interlocked.CompareExchange(ref Count, position + 1, position) != position)
                continue;
            _indices[position] = (ushort)index;
            return true;
        }
    }

    public void Clear() => Count = 0;
}
