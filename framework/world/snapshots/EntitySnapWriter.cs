using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// Writes one entity at a time into its own memory block, from which the entity is then copied. Copies share the block, which must be
/// disposed once. Throws if the block is too small.
/// </summary>
public readonly unsafe struct EntitySnapWriter : IDisposable
{
    public const int IdealSize = 1024;

    /// <summary>Room for any entity, even with a full list of its largest elements.</summary>
    public const int LargestSize = 1 << 16;

    public readonly ComponentSerializerManager Serializer;

    /// <summary>The entity that is being written.</summary>
    public readonly EntitySnap Snap;
    private readonly AllocatorKind _allocator;
    private readonly int _room;

    public EntitySnapWriter(int bytes, AllocatorKind allocator, ComponentSerializerManager serializers)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(bytes, EntitySnap.SnapHead);
        Serializer = serializers;
        Snap = new((byte*)NativeMemory.Allocate(bytes, 8, allocator));
        _allocator = allocator;
        _room = bytes;
        Reset();
    }

    /// <summary>Creates a writer for temporary use, which needs no world.</summary>
    public static EntitySnapWriter FastTemp() => new(IdealSize, AllocatorKind.Temporary, SharedComponentSerializerManager.Instance);

    public void Reset() => Snap.Reset();

    public void Dispose() => NativeMemory.Free(Snap.Pointer, _allocator);

    /// <summary>Starts a request for a new entity.</summary>
    /// <param name="id">The id of the entity's config.</param>
    /// <param name="instance">The instance id of the entity.</param>
    /// <param name="parent">The parent; null for none.</param>
    /// <param name="group">The group; null for none.</param>
    public void Spawn(int id, int instance, EntitySerialized parent, EntitySerialized group)
    {
        Reset();
        if (instance == 0)
            throw new ArgumentException($"{id}' InstanceId Can't be zero");
        CheckId(id);
        if (parent.IsInstanceId && parent.InstanceId == 0)
            throw new ArgumentException("parent Error");
        Snap.SetData(EntitySnapType.Create, id, instance);
        AppendReference(ComponentSerializerConstant.EntityParent, parent);
        AppendReference(ComponentSerializerConstant.EntityGroup, group);
    }

    /// <inheritdoc cref="Spawn(int, int, EntitySerialized, EntitySerialized)"/>
    public void Spawn(int id, int instance, EntitySerialized parent, EntitySerialized group, EntityClassify classify,
        EntitySerialized target = default)
    {
        Spawn(id, instance, parent, group);
        AppendRaw(ComponentSerializerConstant.Classify, sizeof(EntityClassify), &classify, 0);
        AppendReference(ComponentSerializerConstant.EntityTarget, target);
    }

    /// <summary>Sets the type and the ids, and keeps the components.</summary>
    public void SpawnEmptySnap(EntitySnapType type, int id, int instance)
    {
        CheckId(id);
        Snap.SetData(type, id, instance);
    }

    /// <summary>Takes over the type and the ids of another entity, and appends its components.</summary>
    /// <param name="exist">The other entity.</param>
    /// <param name="excludes">The indexes of serialisers whose components are skipped.</param>
    public void SpawnBySnap(EntitySnap exist, ReadOnlySpan<int> excludes = default)
    {
        Snap.SetDataBy(exist);
        for (var iterator = exist.First(); !iterator.IsNull; iterator = exist.Next(iterator))
        {
            var component = exist.Get(iterator);
            if (!excludes.Contains(component.Type))
                AppendRaw(component.Type, component.BodyBytes, component.Data, component.ElementCount);
        }
    }

    /// <summary>
    /// Writes an entity as it lives in a world. A component that refers to somebody without an instance id is left out: the restored entity
    /// finds another one.
    /// </summary>
    public void WriteLiving(CombatWorld world, EntityNode* node, EntityInstanceQuery instances)
    {
        Reset();
        Snap.SetData(EntitySnapType.Create, node->Id, node->Instance);
        var chunk = world.Values->Accessor.Chunks.GetArray[node->Accessor.Chunk].Chunk;
        for (var i = 0; i < Serializer.Count; i++)
        {
            var serializer = Serializer.GetSerializerByIndex(i);
            var place = chunk->Archetype->PlaceOf(serializer.Type.TypeIndex);
            if (place == Archetype.Absent)
                continue;
            var component = Chunk.At(chunk, place, node->Accessor.Index);
            var count = 0;
            if (ComponentRegistry.IsBuffer(serializer.Type.TypeIndex))
            {
                count = ((BufferHeader*)component)->Length;
                component = BufferHeader.GetElementPointer((BufferHeader*)component);
            }
            if (!serializer.HasStranger(component, instances))
                Append(serializer, instances, component, count);
        }
    }

    /// <inheritdoc cref="EntitySnap.DeSerialize"/>
    public void SpawnPersistent(string text) => Snap.DeSerialize(text, _room, Serializer);

    public int GetSerializerIndex<T>() => Serializer.GetSerializerIndex<T>();

    public ComponentSnap AppendRaw(int serializerIndex, int bodyBytes, void* data, int elementCount)
    {
        CheckRoom(bodyBytes);
        return Snap.AppendRaw(serializerIndex, bodyBytes, data, elementCount);
    }

    public void Write<T>(T data) where T : unmanaged => Append(Find<T, T>(data), default, &data, 0);

    public void WriteBuffer<T>(T* data, int count) where T : unmanaged => Append(Find<T, Type>(typeof(T)), default, data, count);

    /// <summary>Writes a buffer. An empty one is skipped.</summary>
    public void WriteList<T>(ReadOnlySpan<T> list) where T : unmanaged
    {
        fixed (T* first = list)
        {
            if (first != null)
                WriteBuffer(first, list.Length);
        }
    }

    /// <summary>Writes a component byte by byte. References to entities in it must be <see cref="EntitySerialized"/>.</summary>
    public void WriteRaw<T>(T data) where T : unmanaged => AppendRaw(Find<T, T>(data).Index, sizeof(T), &data, 0);

    /// <inheritdoc cref="EntitySnap.Append(ComponentSerializer, EntityInstanceQuery, void*, int)"/>
    private void Append(ComponentSerializer serializer, EntityInstanceQuery instances, void* data, int count)
    {
        CheckRoom(serializer.TypeSize * Math.Max(count, 1));
        Snap.Append(serializer, instances, data, count);
    }

    private ComponentSerializer Find<T, TNamed>(TNamed named)
    {
        var index = GetSerializerIndex<T>();
        return index >= 0 ? Serializer.GetSerializerByIndex(index) : throw new ArgumentException($"Can't Write data{named} to snap");
    }

    private void AppendReference(int serializerIndex, EntitySerialized entity)
    {
        if (!entity.IsNull)
            AppendRaw(serializerIndex, sizeof(EntitySerialized), &entity, 0);
    }

    private void CheckRoom(int bodyBytes)
    {
        if (bodyBytes > _room - Snap.Bytes - ComponentSnap.HeadSize)
            throw new OutOfMemoryException($"No room for {bodyBytes} bytes more: the entity has {Snap.Bytes} of {_room}.");
    }

    private static void CheckId(int id)
    {
        if (id is 0 or -1)
            throw new ArgumentException($"Spawn Entity but id == {id}");
    }
}
