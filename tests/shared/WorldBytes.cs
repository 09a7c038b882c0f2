using System.Security.Cryptography;
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Framework.World;

namespace Tests.Shared;

/// <summary>Sums up a world in one hash of all that saves would keep of its entities, so that two runs can be compared.</summary>
public static unsafe class WorldBytes
{
    public static string Hash(CombatWorld world)
    {
        JobSystem.CompleteAll();
        var nodes = world.Values->Nodes;
        var entities = new SortedDictionary<int, Entity>();
        using var instances = new EntityInstanceQuery(world.EntityManager.EntityCapacity);
        foreach (var (instance, entity) in nodes.IdEntities)
        {
            entities.Add(instance, entity);
            instances.Set(entity, instance);
        }

        using var writer = new EntitySnapWriter(EntitySnapWriter.LargestSize, AllocatorKind.Temporary, world.Values->Serializers);
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var entity in entities.Values)
        {
            writer.WriteLiving(world, nodes[entity], instances);
            var snap = writer.Snap;
            // Kinds that are authored inside others have another number below 0 each time that they are loaded.
            snap.Id = Math.Max(snap.Id, 0);
            hash.AppendData(new ReadOnlySpan<byte>(snap.Pointer, snap.Bytes));
        }
        return Convert.ToHexString(hash.GetHashAndReset());
    }
}
