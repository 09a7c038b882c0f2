using Engine.Memory;

namespace Framework.World;

// The layout of the block: the number of entities, the used bytes, the capacity for entities and the capacity in bytes, with 4 bytes each;
// then the offset of each entity, and the entities.
/// <summary>The bytes of many entities in one block. Copies share the same memory, which must be disposed once.</summary>
public unsafe struct EntitySnapsStream
{
    public const int Head = 16;
    public const int AverageSnapBytes = 128;

    public byte* Pointer;
    public AllocatorKind Allocator;

    public EntitySnapsStream(int capacity, AllocatorKind allocator) : this(capacity, (long)capacity * AverageSnapBytes, allocator) { }

    /// <summary>Creates a copy that is just as large as needed.</summary>
    public EntitySnapsStream(EntitySnapsStream stream, AllocatorKind allocator) : this(stream.SnapCount, stream.DataBytes, allocator) =>
        CopyFrom(stream);

    private EntitySnapsStream(int capacity, long room, AllocatorKind allocator)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        Allocator = allocator;
        Pointer = (byte*)NativeMemory.Allocate(Head + (long)capacity * sizeof(int) + room, 8, allocator);
        Clear();
        Capacity = capacity;
        Room = checked((int)room);
    }

    public readonly bool IsNull => Pointer == null;

    public readonly ref int SnapCount => ref Header(0);

    public readonly ref int DataBytes => ref Header(1);

    public readonly ref int Capacity => ref Header(2);

    public readonly int* Indices => (int*)(Pointer + Head);

    public readonly byte* Data => (byte*)(Indices + Capacity);

    private readonly ref int Room => ref Header(3);

    public readonly EntitySnap this[int index] => (uint)index < (uint)SnapCount
        ? GetByOffset(Indices[index])
        : throw new IndexOutOfRangeException($"{index} Out of {SnapCount}");

    public readonly int GetOffset(int index) => (uint)index < (uint)SnapCount ? Indices[index] : throw new IndexOutOfRangeException();

    public readonly EntitySnap GetByOffset(int offset) =>
        (uint)offset <= (uint)DataBytes ? new(Data + offset) : throw new OutOfMemoryException();

    /// <summary>Appends a copy of an entity and returns its offset. Several jobs may do so at once.</summary>
    public readonly int AddSnap(EntitySnap snap)
    {
        // Both counters are changed in one step, so that they always match.
        ref var counters = ref *(long*)Pointer;
        while (true)
        {
            var seen = Volatile.Read(ref counters);
            var index = (int)seen;
            var offset = (int)(seen >> 32);
            if (index >= Capacity || snap.Bytes > Room - offset)
                throw new OutOfMemoryException($"No room for {snap.Bytes} bytes: {index}/{Capacity} entities, {offset}/{Room} bytes.");
            if (Interlocked.CompareExchange(ref counters, seen + 1 + ((long)snap.Bytes << 32), seen) != seen)
                continue;
            Indices[index] = offset;
            NativeMemory.Copy(snap.Pointer, Data + offset, snap.Bytes);
            return offset;
        }
    }

    /// <summary>Whether this many more entities of this size fit in.</summary>
    public readonly bool HasRoom(int snaps, int bytes) => snaps <= Capacity - SnapCount && (long)snaps * bytes <= Room - DataBytes;

    public readonly void CopyFrom(EntitySnapsStream stream)
    {
        if (Capacity < stream.SnapCount)
            throw new ArgumentException($"{Capacity} < {stream.SnapCount}");
        if (Room < stream.DataBytes)
            throw new ArgumentException($"{Room} < {stream.DataBytes} bytes");
        NativeMemory.Copy(stream.Indices, Indices, (long)stream.SnapCount * sizeof(int));
        NativeMemory.Copy(stream.Data, Data, stream.DataBytes);
        SnapCount = stream.SnapCount;
        DataBytes = stream.DataBytes;
    }

    public readonly void Clear() => *(long*)Pointer = 0;

    public void Dispose()
    {
        NativeMemory.Free(Pointer, Allocator);
        Pointer = null;
    }

    private readonly ref int Header(int word) => ref ((int*)Pointer)[word];
}
