using Engine.Memory;

namespace Framework.World;

[Flags]
public enum GroupFormationOptions
{
    /// <summary>Leaves a gap when a member leaves. Otherwise those behind move up.</summary>
    KeepNullSeat = 1,
    /// <summary>Seats members with a higher priority further in front.</summary>
    Ordered = 2,
}

/// <summary>The status of a seat. No values are defined yet.</summary>
public enum GroupFormationSeatStatus;

/// <summary>The header of a formation. Its seats follow in the same memory block.</summary>
public struct GroupFormationHeader
{
    public int Capacity;

    /// <summary>The number of taken seats.</summary>
    public int Count;

    /// <summary>The index behind the last taken seat.</summary>
    public int Max;

    /// <summary>The version, which grows when the seats get new positions.</summary>
    public int Version;
    public GroupFormationOptions Options;

    /// <summary>The direction of movement, with the speed as w.</summary>
    public float4 Velocity;
    public float3 Position;
    public Quaternion Rotation;

    public readonly bool HasOptions(GroupFormationOptions options) => (Options & options) != 0;
}

/// <summary>A seat of a formation and its occupier.</summary>
public struct GroupFormationSeat
{
    public float3 Position;
    public EntityAbbr Occupier;
    public Quaternion Rotation;
    public GroupFormationSeatStatus Status;
    public int Priority;
    public float Radius;

    /// <summary>The formation's version when the seat got its position; 0 before that.</summary>
    public int Version;

    public readonly bool IsPlaced => Version != 0;
}

/// <summary>The seats of a group that moves together. Copies share the same memory, which the group disposes.</summary>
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

    /// <summary>The index of a member's seat, or -1.</summary>
    public readonly int Find(EntityAbbr entity)
    {
        for (var i = 0; i < Max; i++)
        {
            if (Array[i].Occupier == entity)
                return i;
        }
        return -1;
    }

    /// <summary>
    /// The index of the seat for a new member with this priority, or -1. A member with a lower priority may still hold it.
    /// </summary>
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

    /// <summary>Gives a member a seat and returns its index, or -1 if there is none.</summary>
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

    /// <summary>Gives a member a certain seat, which must be empty.</summary>
    public readonly void FixedAdd(EntityAbbr entity, int index, int priority)
    {
        CheckSeat(index);
        if (Array[index].Occupier.NotNull)
            throw new InvalidOperationException(
                $"Formation At{index} is already {Array[index].Occupier} Exist but {entity} want to occupy");
        Insert(index, entity, 1, priority);
    }

    /// <summary>Frees a member's seat. The index is the last one that the member knew.</summary>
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
    /// Finds a member's seat, and corrects the index by which the member knows it, since seats move. If the member has lost its seat, the
    /// result is false and the index -1.
    /// </summary>
    public readonly bool Verify(ref int index, EntityAbbr entity, out GroupFormationSeat seat)
    {
        CheckSeat(index);
        if (Array[index].Occupier != entity)
            index = Find(entity);
        seat = index >= 0 ? Array[index] : default;
        return index >= 0;
    }

    /// <summary>Moves the members from this seat on back by one, up to the next gap.</summary>
    private readonly void MakeRoom(int index)
    {
        var gap = index;
        while (gap < Max && Array[gap].Occupier.NotNull)
            gap++;
        NativeMemory.Copy(Array + index, Array + index + 1, (long)(gap - index) * sizeof(GroupFormationSeat));
        Array[index] = default;
        _header->Max = Math.Max(Max, gap + 1);
    }

    /// <summary>Puts a member into a seat, whose former occupier loses it. The seat gets its position with the next placement.</summary>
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
