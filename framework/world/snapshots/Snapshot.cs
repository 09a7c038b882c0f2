using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>A whole world as bytes: first its own entity, then all others. Copies are the same snapshot, which is disposed once.</summary>
public struct Snapshot : IDisposable
{
    /// <summary>Entities that fit into it, for each unit of the capacity.</summary>
    private const int Snaps = 128;

    private EntitySnapsStream _stream;

    public Snapshot(int capacity, AllocatorKind allocator) => _stream = new(capacity * Snaps, allocator);

    /// <summary>A copy in a block of just its size.</summary>
    public Snapshot(EntitySnapsStream stream, AllocatorKind allocator) => _stream = new(stream, allocator);

    public readonly bool IsNull => _stream.IsNull;

    public readonly EntitySnapsStream Array => _stream;

    /// <summary>With the world's own entity.</summary>
    public readonly int TotalCount => IsNull ? 0 : _stream.SnapCount;

    public readonly int EntityCount => Math.Max(TotalCount - 1, 0);

    /// <summary>The world's own entity, which is written first.</summary>
    public readonly EntitySnap World => TotalCount != 0 ? _stream[0] : throw new NullReferenceException("The snapshot is empty.");

    /// <summary>The map: the id of its config.</summary>
    public readonly int Id => World.Id;

    public readonly int InstanceId
    {
        get => World.InstanceId;
        set
        {
            var world = World;
            world.InstanceId = value;
        }
    }

    /// <summary>An entity, not counting the world's own.</summary>
    public readonly EntitySnap this[int index]
    {
        get
        {
            if (IsNull)
                throw new NullReferenceException("There is no snapshot.");
            return (uint)index < (uint)EntityCount ? _stream[index + 1] : throw new IndexOutOfRangeException($"{index}/{EntityCount}");
        }
    }

    /// <summary>To be called first.</summary>
    public readonly void WriteWorld(EntitySnap snap) => _stream.AddSnap(snap);

    public readonly void AddEntity(EntitySnap snap) => _stream.AddSnap(snap);

    /// <summary>The first entity with this instance id, or -1.</summary>
    public readonly int FindEntity(int instance)
    {
        for (var i = 0; i < EntityCount; i++)
        {
            if (this[i].InstanceId == instance)
                return i;
        }
        return -1;
    }

    public void Dispose()
    {
        Log.Info("{0} Dispose", this);
        _stream.Dispose();
    }

    /// <summary>The form in which saves keep it.</summary>
    public override readonly string ToString()
    {
        var snaps = new string[TotalCount];
        for (var i = 0; i < snaps.Length; i++)
            snaps[i] = _stream[i].Serialize();
        return string.Join('|', snaps);
    }
}
