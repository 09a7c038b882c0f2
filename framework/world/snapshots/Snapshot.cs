using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// A whole world as bytes: first its singleton, then all other entities. Copies share the same memory, which must be disposed once.
/// </summary>
public struct Snapshot : IDisposable
{
    /// <summary>The number of entities for each unit of the capacity.</summary>
    private const int Snaps = 128;

    private EntitySnapsStream _stream;

    public Snapshot(int capacity, AllocatorKind allocator) => _stream = new(capacity * Snaps, allocator);

    /// <summary>Creates a copy that is just as large as needed.</summary>
    public Snapshot(EntitySnapsStream stream, AllocatorKind allocator) => _stream = new(stream, allocator);

    public readonly bool IsNull => _stream.IsNull;

    public readonly EntitySnapsStream Array => _stream;

    /// <summary>The number of entities, including the singleton.</summary>
    public readonly int TotalCount => IsNull ? 0 : _stream.SnapCount;

    public readonly int EntityCount => Math.Max(TotalCount - 1, 0);

    /// <summary>The world's singleton, which is written first.</summary>
    public readonly EntitySnap World => TotalCount != 0 ? _stream[0] : throw new NullReferenceException("The snapshot is empty.");

    /// <summary>The id of the map's config.</summary>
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

    /// <summary>An entity by its index, which doesn't count the singleton.</summary>
    public readonly EntitySnap this[int index]
    {
        get
        {
            if (IsNull)
                throw new NullReferenceException("There is no snapshot.");
            return (uint)index < (uint)EntityCount ? _stream[index + 1] : throw new IndexOutOfRangeException($"{index}/{EntityCount}");
        }
    }

    /// <summary>Writes the singleton. This must be the first call.</summary>
    public readonly void WriteWorld(EntitySnap snap) => _stream.AddSnap(snap);

    public readonly void AddEntity(EntitySnap snap) => _stream.AddSnap(snap);

    /// <summary>The index of the first entity with this instance id, or -1.</summary>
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

    /// <summary>The text form that saves contain.</summary>
    public override readonly string ToString()
    {
        var snaps = new string[TotalCount];
        for (var i = 0; i < snaps.Length; i++)
            snaps[i] = _stream[i].Serialize();
        return string.Join('|', snaps);
    }
}
