using Engine.Memory;

namespace Framework.World;

[Flags]
public enum GroupFormationOptions
{
    /// <summary>Who leaves leaves a gap; otherwise those behind move up.</summary>
    KeepNullSeat = 1,
    /// <summary>A higher priority sits further in front.</summary>
    Ordered = 2,
}

/// <summary>Nothing has been defined for it yet.</summary>
public enum GroupFormationSeatStatus;

/// <summary>What a formation knows of itself. Its seats follow in the same block.</summary>
public struct GroupFormationHeader
{
    public int Capacity;

    /// <summary>The seats that are taken.</summary>
    public int Count;

    /// <summary>One past the last seat that is taken.</summary>
    public int Max;

    /// <summary>Grows when the seats get new places.</summary>
    public int Version;
    public GroupFormationOptions Options;

    /// <summary>The direction, and the speed as w.</summary>
    public float4 Velocity;
    public float3 Position;
    public Quaternion Rotation;

    public readonly bool HasOptions(GroupFormationOptions options) => (Options & options) != 0;
}

/// <summary>A place in a formation and who holds it.</summary>
public struct GroupFormationSeat
{
    public float3 Position;
    public EntityAbbr Occupier;
    public Quaternion Rotation;
    public GroupFormationSeatStatus Status;
    public int Priority;
    public float Radius;

    /// <summary>The formation's version when the seat got its place; 0 before it has one.</summary>
    public int Version;

    public readonly bool IsPlaced => Version != 0;
}

/// <summary>The seats of a group that moves together. Copies are the same formation; the group that made it disposes it.</summary>
public unsafe struct GroupFormation : IDisposable
{
    private GroupFormationHeader* _header;

    public GroupFormation(int capacity, GroupFormationOptions options)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        var bytes = sizeof(GroupFormationHeader) + (long)capacity * sizeof(GroupFormationSeat);
        _header = (GroupFormationHeader*)NativeMemory.AllocateZeroed(bytes, 8, AllocatorKind.Persistent);
        _header->Capacity = capacity;
        _header->Version = 1;
        _header->Options = options;
    }

    public readonly bool IsNull => _header == null;

    public readonly bool IsFull => Count >= _header->Capacity;

    public readonly int Max => _header->Max;

    public readonly int Count => _header->Count;

    public readonly int Version => _header->Version;

    public readonly ref float4 Velocity => ref _header->Velocity;

    public readonly ref float3 Position => ref _header->Position;

    public readonly ref Quaternion Rotation => ref _header->Rotation;

    public readonly GroupFormationSeat* Array => (GroupFormationSeat*)(_header + 1);

    public readonly GroupFormationSeat this[int index]
    {
        get
        {
            if (IsNull)
                throw new NullReferenceException();
            return (uint)index < (uint)Max ? Array[index] : throw new IndexOutOfRangeException($"{index} out of {Max}");
        }
    }

    public void Dispose()
    {
        NativeMemory.Free(_header, AllocatorKind.Persistent);
        _header = null;
    }

    public readonly void IncreaseVersion() => _header->Version++;

    /// <summary>The seat of this member, or -1.</summary>
    public readonly int Find(EntityAbbr entity)
    {
        for (var i = 0; i < Max; i++)
        {
            if (Array[i].Occupier == entity)
                return i;
        }
        return -1;
    }

    /// <summary>The seat that somebody of this priority would get, or -1. It may be somebody's of a lower one.</summary>
    public readonly int GetFree(int priority)
    {
        if (IsFull)
            throw new InvalidOperationException($"Formation Is Full {Count} > {_header->Capacity} Max = {Max}");
        if (Max == Count && !_header->HasOptions(GroupFormationOptions.Ordered))
            return Count;
        for (var i = 0; i <= Max && i < _header->Capacity; i++)
        {
            if (Array[i].Occupier.IsNull || Array[i].Priority < priority)
                return i;
        }
        return -1;
    }

    /// <summary>Seats a member and returns its seat, or -1 when there is none for it.</summary>
    public readonly int Request(EntityAbbr entity, float radius, int priority)
    {
        var index = IsFull ? -1 : GetFree(priority);
        if (index < 0)
            return -1;
        if (_header->HasOptions(GroupFormationOptions.Ordered))
            MakeRoom(index);
        Insert(index, entity, radius, priority);
        return index;
    }

    /// <summary>Seats a member in this very seat, which must be empty.</summary>
    public readonly void FixedAdd(EntityAbbr entity, int index, int priority)
    {
        CheckSeat(index);
        if (Array[index].Occupier.NotNull)
            throw new InvalidOperationException(
                $"Formation At{index} is already {Array[index].Occupier} Exist but {entity} want to occupy");
        Insert(index, entity, 1, priority);
    }

    /// <summary>Takes a member's seat back. The index is where it was last known to sit.</summary>
    public readonly void Restore(int index, EntityAbbr entity)
    {
        CheckSeat(index);
        if (Array[index].Occupier != entity)
            index = Find(entity);
        if (index < 0)
            throw new InvalidOperationException($"Can't Restore {entity} At index {index}");

        _header->Count--;
        if (_header->HasOptions(GroupFormationOptions.KeepNullSeat))
        {
            Array[index] = default;
            while (Max > 0 && Array[Max - 1].Occupier.IsNull)
                _header->Max--;
            return;
        }
        NativeMemory.Copy(Array + index + 1, Array + index, (long)(Max - 1 - index) * sizeof(GroupFormationSeat));
        _header->Max--;
        Array[Max] = default;
    }

    public readonly void Clear()
    {
        NativeMemory.Clear(Array, (long)_header->Capacity * sizeof(GroupFormationSeat));
        _header->Count = 0;
        _header->Max = 0;
    }

    /// <summary>
    /// Finds a member's seat and corrects the index by which it knows it, for the seats of others move. False, and -1, for one that has
    /// lost its seat to somebody else.
    /// </summary>
    public readonly bool Verify(ref int index, EntityAbbr entity, out GroupFormationSeat seat)
    {
        CheckSeat(index);
        if (Array[index].Occupier != entity)
            index = Find(entity);
        seat = index >= 0 ? Array[index] : default;
        return index >= 0;
    }

    /// <summary>Moves those from here on back by one, up to the next gap.</summary>
    private readonly void MakeRoom(int index)
    {
        var gap = index;
        while (gap < Max && Array[gap].Occupier.NotNull)
            gap++;
        NativeMemory.Copy(Array + index, Array + index + 1, (long)(gap - index) * sizeof(GroupFormationSeat));
        Array[index] = default;
        _header->Max = Math.Max(Max, gap + 1);
    }

    /// <summary>Whoever still sits there loses the seat. The new one gets its place with the next placement.</summary>
    private readonly void Insert(int index, EntityAbbr entity, float radius, int priority)
    {
        if (Array[index].Occupier.IsNull)
            _header->Count++;
        Array[index] = new() { Occupier = entity, Rotation = Quaternion.Identity, Priority = priority, Radius = radius };
        _header->Max = Math.Max(Max, index + 1);
    }

    private readonly void CheckSeat(int index)
    {
        if ((uint)index >= (uint)_header->Capacity)
            throw new IndexOutOfRangeException($"{index}/{_header->Capacity}");
    }
}
