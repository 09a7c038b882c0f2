using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// Writes the snapshot from which a world is started: first the singleton, then the other entities. Every builder counts instance ids from
/// the same start, so that the same world always gets the same ids.
/// </summary>
/// <example><code>
/// using var builder = new SnapshotBuilder();
/// var player = builder.NextInstance();
/// builder.BeginWorld(map, player);
/// builder.Add();
/// builder.Writer.Spawn(team, player, default, default, new(EntityCamp.CampA));
/// builder.Writer.Write(new Translation());
/// builder.Add();
/// return builder.Finish();
/// </code></example>
public sealed unsafe class SnapshotBuilder : IDisposable
{
    /// <summary>The number of entities, and of the usual bytes of one, for which there is room at first.</summary>
    private const int FirstCapacity = 32;

    // These ids never equal those that the world will give: both are counted in the same large steps, from starts that differ by 1.
    private UniqueIdentityGetter _ids = new(EntitySpawner.FirstInstance + 1);
    private EntitySnapsStream _snaps = new(FirstCapacity, AllocatorKind.Temporary);

    /// <summary>The writer for one entity at a time, which <see cref="Add"/> then appends.</summary>
    public EntitySnapWriter Writer { get; } =
        new(EntitySnapWriter.LargestSize, AllocatorKind.Temporary, SharedComponentSerializerManager.Instance);

    public int NextInstance() => _ids.Get();

    /// <summary>Starts the singleton.</summary>
    /// <param name="map">The id of the map's config.</param>
    /// <param name="mainPlayer">The instance id of the entity that the player controls.</param>
    public void BeginWorld(int map, int mainPlayer)
    {
        Writer.Spawn(map, NextInstance(), default, default);
        Writer.AppendRaw(Writer.GetSerializerIndex<MainPlayerComponent>(), sizeof(int), &mainPlayer, 0);
    }

    public void Add(EntitySnapType type = EntitySnapType.Create)
    {
        var snap = Writer.Snap;
        snap.Type = type;
        // A stored entity brings its own id, which must not be given again.
        _ids.Pass(snap.InstanceId);
        while (!_snaps.HasRoom(1, snap.Bytes))
            Grow();
        _snaps.AddSnap(snap);
    }

    public Snapshot Finish() => new(_snaps, AllocatorKind.Persistent);

    public void Dispose()
    {
        Writer.Dispose();
        _ids.Dispose();
        _snaps.Dispose();
    }

    private void Grow()
    {
        var larger = new EntitySnapsStream(_snaps.Capacity * 2, AllocatorKind.Temporary);
        larger.CopyFrom(_snaps);
        _snaps.Dispose();
        _snaps = larger;
    }
}
