using Engine.Memory;

namespace Framework.World;

/// <summary>
/// Writes the snapshot with which a world begins, first the world's own entity, then the others. Each builder counts its ids from the same
/// start, so that the same world always has the same ones.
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

    /// <param name="capacity">It takes 128 times as many entities.</param>
    public SnapshotBuilder(int capacity)
    {
        Writer = EntitySnapWriter.FastTemp();
        // Beside those that the world will give.
        _spawner = new(capacity, AllocatorKind.Temporary, Writer.Serializer, new(EntitySpawner.FirstInstance + 1));
    }

    /// <summary>Writes one entity after another. <see cref="Add"/> takes each over.</summary>
    public EntitySnapWriter Writer { get; }

    public int NextInstance() => _spawner.TaskIdentityGetter.Get();

    /// <summary>Begins the world's own entity.</summary>
    /// <param name="map">The id of the map's config.</param>
    /// <param name="mainPlayer">The instance id of the entity that the player plays as.</param>
    public void BeginWorld(int map, int mainPlayer)
    {
        Writer.Spawn(map, NextInstance(), default, default);
        Writer.AppendRaw(Writer.GetSerializerIndex<MainPlayerComponent>(), sizeof(int), &mainPlayer, 0);
    }

    public void Add(EntitySnapType type = EntitySnapType.Create)
    {
        // One that was stored brings its own id.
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
