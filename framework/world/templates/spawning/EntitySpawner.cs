using Engine.Entities;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// Collects the requests for new entities, from any job. Only the entity system creates entities, in its next tick. Copies share the same
/// memory.
/// </summary>
public struct EntitySpawner : IEntityComponent
{
    /// <summary>
    /// The start of the instance ids, above all authored ones. Every world counts from here, so that the same start always gives the same
    /// ids. None of them equals an id from <see cref="InstanceIDHelper"/>.
    /// </summary>
    internal const int FirstInstance = 10001;

    /// <summary>The number of requests in a tick for each unit of the capacity.</summary>
    private const int Requests = 128;

    public EntitySnapsStream Snaps;

    /// <summary>The source of instance ids for new entities.</summary>
    public UniqueIdentityGetter TaskIdentityGetter;

    public ComponentSerializerManager Serializer;

    public EntitySpawner(int capacity, AllocatorKind allocator, ComponentSerializerManager serializers, UniqueIdentityGetter ids)
    {
        Snaps = new(capacity * Requests, allocator);
        Serializer = serializers;
        TaskIdentityGetter = ids;
    }

    /// <summary>
    /// Starts a request for a new entity. The caller writes its special components and must then call <see
    /// cref="EntitySpawnerSpawnHelper.Finish"/>.
    /// </summary>
    /// <param name="id">The id of the entity's config.</param>
    /// <param name="parent">The parent; null for none.</param>
    /// <param name="group">The group; null for none.</param>
    public readonly EntitySpawnerSpawnHelper Spawn(int id, EntitySerialized parent = default, EntitySerialized group = default) =>
        Spawn(id, TaskIdentityGetter.Get(), parent, group);

    /// <summary>The same with an instance id that the caller has drawn from <see cref="TaskIdentityGetter"/>.</summary>
    public readonly EntitySpawnerSpawnHelper Spawn(int id, int instance, EntitySerialized parent, EntitySerialized group)
    {
        var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Temporary, Serializer);
        try { writer.Spawn(id, instance, parent, group); }
        catch
        {
            writer.Dispose();
            throw;
        }
        return new(this, writer);
    }

    /// <summary>
    /// Adds a request and returns its offset. If there is no room left in this tick, the request is logged and lost, and the result is -1.
    /// </summary>
    public readonly int AddSnap(EntitySnap snap, EntitySnapType type)
    {
        snap.Type = type;
        try { return Snaps.AddSnap(snap); }
        catch (OutOfMemoryException exception)
        {
            Log.Error($"An entity of the kind {snap.Id} isn't spawned. {exception.Message}");
            return -1;
        }
    }

    /// <summary>Removes all requests. Only the entity system may do so, while no job spawns.</summary>
    public readonly void Clear() => Snaps.Clear();

    public void Dispose() => Snaps.Dispose();
}

/// <summary>A request for a new entity that is being written.</summary>
public readonly struct EntitySpawnerSpawnHelper(EntitySpawner spawner, EntitySnapWriter writer)
{
    public readonly EntitySpawner Spawner = spawner;
    public readonly EntitySnapWriter Writer = writer;

    /// <summary>The instance id of the new entity, which stays available after the request was finished.</summary>
    public int InstanceId { get; } = writer.Snap.InstanceId;

    public void Finish()
    {
        Spawner.AddSnap(Writer.Snap, EntitySnapType.Create);
        Writer.Dispose();
    }
}
