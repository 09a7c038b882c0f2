using Engine.Machine;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

public partial struct EntitySpawner
{
    /// <summary>
    /// Above all authored ids. Every world counts from here, so that the same start always gives the same ids, and none of them is one
    /// that <see cref="InstanceIDHelper"/> gives.
    /// </summary>
    internal const int FirstInstance = 10001;

    /// <summary>Requests that fit into a tick, for each unit of the capacity.</summary>
    private const int Requests = 128;

    public EntitySpawner(int capacity, AllocatorKind allocator, ComponentSerializerManager serializers, UniqueIdentityGetter ids)
    {
        Snaps = new(capacity * Requests, allocator);
        Serializer = serializers;
        TaskIdentityGetter = ids;
    }

    /// <summary>Begins a request for a new entity. The caller writes what is special about it and then must finish it.</summary>
    /// <param name="id">The kind: the id of its config.</param>
    /// <param name="instance">Its instance id, from <see cref="TaskIdentityGetter"/>.</param>
    /// <param name="parent">Null for none.</param>
    /// <param name="group">Null for none.</param>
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

    /// <summary>Returns where the request begins. One more than fits into a tick is logged and lost, and gives -1.</summary>
    public readonly int AddSnap(EntitySnap snap, EntitySnapType type)
    {
        snap.Type = type;
        try { return Snaps.AddSnap(snap); }
        catch (OutOfMemoryException exception)
        {
            ConsoleLog.Error($"An entity of the kind {snap.Id} isn't spawned. {exception.Message}");
            return -1;
        }
    }

    /// <summary>For the entity system, when no job spawns.</summary>
    public readonly void Clear() => Snaps.Clear();

    public void Dispose() => Snaps.Dispose();
}

/// <summary>A request for a new entity that is being written.</summary>
public readonly struct EntitySpawnerSpawnHelper(EntitySpawner spawner, EntitySnapWriter writer)
{
    public readonly EntitySpawner Spawner = spawner;
    public readonly EntitySnapWriter Writer = writer;

    /// <summary>It may be asked for when the request is finished, too.</summary>
    public int InstanceId { get; } = writer.Snap.InstanceId;

    public void Finish()
    {
        Spawner.AddSnap(Writer.Snap, EntitySnapType.Create);
        Writer.Dispose();
    }
}
