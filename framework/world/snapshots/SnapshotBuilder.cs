using Engine.Memory;

namespace Framework.World;

/// <summary>
/// Writes the snapshot from which a world is started: first the singleton, then the other entities. Every builder counts instance ids from
/// the same start, so that the same world always gets the same ids.
/// </summary>
/// <example><code>
/// using var builder = new SnapshotBuilder(4);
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
    private EntitySpawner _spawner;

    /// <param name="capacity">The capacity in units of 128 entities.</param>
    /// <param name="entityBytes">The size of the largest entity.</param>
    public SnapshotBuilder(int capacity, int entityBytes = EntitySnapWriter.IdealSize)
    {
        Writer = new(entityBytes, AllocatorKind.Temporary, SharedComponentSerializerManager.Instance);
        // The ids never equal those that the world will give: both are counted in the same large steps, from starts that differ by 1.
        _spawner = new(capacity, AllocatorKind.Temporary, Writer.Serializer, new(EntitySpawner.FirstInstance + 1));
    }

    /// <summary>The writer for one entity at a time, which <see cref="Add"/> then appends.</summary>
    public EntitySnapWriter Writer { get; }

    public int NextInstance() => _spawner.TaskIdentityGetter.Get();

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
        // A stored entity brings its own id, which must not be given again.
        _spawner.TaskIdentityGetter.Pass(Writer.Snap.InstanceId);
        _spawner.AddSnap(Writer.Snap, type);
    }

    public Snapshot Finish() => new(_spawner.Snaps, AllocatorKind.Persistent);

    public void Dispose()
    {
        Writer.Dispose();
        _spawner.TaskIdentityGetter.Dispose();
        _spawner.Dispose();
    }
}
