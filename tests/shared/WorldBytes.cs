using System.Security.Cryptography;
using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Tests.Shared;

/// <summary>Sums up a world in one hash of all that saves would keep of its entities, so that two runs can be compared.</summary>
public static unsafe class WorldBytes
{
    public static string Hash(CombatWorld world)
    {
        var entities = world.EntityManager.GetQuery(new QueryDescription().All<EntityInstanceId>());
        var job = new ReadJob
        {
            Ids = world.EntityManager.GetComponentHandle<EntityId>(isReadOnly: true),
            Instances = world.EntityManager.GetComponentHandle<EntityInstanceId>(isReadOnly: true),
            Components = new(world.World.State, world.Values->Serializers),
            Serializers = world.Values->Serializers,
            Known = new(world.EntityManager.EntityCapacity),
            Snaps = [],
        };
        entities.RunBatches(job);
        job.IsWriting = true;
        entities.RunBatches(job);
        job.Known.Dispose();
        return Convert.ToHexString(SHA256.HashData([.. job.Snaps.Values.SelectMany(snap => snap)]));
    }

    private struct ReadJob : IBatchJob
    {
        public ComponentHandle<EntityId> Ids;
        public ComponentHandle<EntityInstanceId> Instances;
        public DynamicTypeList Components;
        public ComponentSerializerManager Serializers;
        public EntityInstanceQuery Known;
        public SortedDictionary<int, byte[]> Snaps;

        /// <summary>Whether the job writes the entities. Before that, it only collects their instance ids.</summary>
        public bool IsWriting;

        public readonly void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            for (var row = 0; row < entities.Length; row++)
            {
                var instance = batch.Get(Instances)[row].Value;
                if (IsWriting)
                    Snaps.Add(instance, Write(batch, row, instance));
                else
                    Known.Set(entities[row], instance);
            }
        }

        private readonly byte[] Write(ChunkView batch, int row, int instance)
        {
            using var writer = new EntitySnapWriter(1 << 14, AllocatorKind.Temporary, Serializers);
            // Kinds that are authored inside others have another number below 0 each time that they are loaded.
            writer.Snap.SetData(EntitySnapType.Create, Math.Max(batch.Get(Ids)[row].Value, 0), instance);
            for (var i = 0; i < Serializers.Count; i++)
            {
                if (!batch.Has(Components[i]))
                    continue;
                var serializer = Serializers.GetSerializerByIndex(i);
                try
                {
                    if (ComponentRegistry.IsBuffer(serializer.Type.TypeIndex))
                    {
                        var list = batch.GetBuffer(Components[i], row);
                        writer.Snap.Append(serializer, Known, BufferHeader.GetElementPointer(list.Header), list.Length);
                        continue;
                    }
                    fixed (byte* components = batch.GetBytes(Components[i]))
                        writer.Snap.Append(serializer, Known, components + row * serializer.TypeSize, 0);
                }
                catch (InvalidOperationException)
                {
                    // The component refers to an entity that no longer exists.
                }
            }
            return new ReadOnlySpan<byte>(writer.Snap.Pointer, writer.Snap.Bytes).ToArray();
        }
    }
}
