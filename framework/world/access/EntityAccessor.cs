using System.Diagnostics.CodeAnalysis;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>Gives access to any component of any entity in a world. Copies share the table of chunks.</summary>
public unsafe partial struct EntityAccessor(int capacity) : IEntityComponent
{
    public UnmanagedBuffer<RandomAccessor> Chunks = new(capacity, AllocatorKind.Persistent);

    /// <summary>
    /// The address of each of the most used components of a chunk's first entity, or 0. It saves the way over the chunk's archetype.
    /// </summary>
    private readonly UnmanagedArray<nint> _columns = new(capacity * RandomAccessor.ELE, AllocatorKind.Persistent);

    /// <summary>The frame in which the table was last updated.</summary>
    public int Version = 1;

    /// <summary>
    /// Finds a component that is asked for often by its slot, which must belong to T. A missing component gives null if <paramref
    /// name="safety"/> is set, and throws otherwise. The address is valid until the next structural change of the world.
    /// </summary>
    public readonly T* Get<T>(AccessorIndex index, FastAccessorIndex typeCached, bool safety = false) where T : unmanaged
    {
        var chunk = _Get(index);
        var column = (T*)_columns.GetArray[index.Chunk * RandomAccessor.ELE + (int)typeCached];
        if (column != null)
            return column + index.Index;
        if (!safety)
            chunk->ThrowMissing<T>(index.Index);
        return null;
    }

    /// <summary>Finds a component of any type.</summary>
    public readonly T* Get<T>(AccessorIndex index, ComponentType type, bool safety = false) where T : unmanaged
    {
        var chunk = _Get(index);
        return chunk->_Get<T>(index.Index, chunk->FindComponent(type.TypeIndex), safety);
    }

    /// <inheritdoc cref="Get{T}(AccessorIndex, ComponentType, bool)"/>
    public readonly T* Get<T>(AccessorIndex index, bool safety = false) where T : unmanaged
    {
        var chunk = _Get(index);
        return chunk->_Get<T>(index.Index, chunk->FindComponent(ComponentRegistry.IndexOf<T>()), safety);
    }

    /// <summary>Finds a buffer as <see cref="Get{T}(AccessorIndex, FastAccessorIndex, bool)"/> finds a component.</summary>
    public readonly DynamicReader<T> GetBuffer<T>(AccessorIndex index, FastAccessorIndex typeCached, bool safety = false)
        where T : unmanaged, IEntityBufferElement
    {
        var chunk = _Get(index);
        return chunk->_GetBuffer<T>(index.Index, chunk->GetComponent(typeCached), safety);
    }

    /// <summary>Finds a buffer of any type.</summary>
    public readonly DynamicReader<T> GetBuffer<T>(AccessorIndex index, ComponentType type, bool safety = false)
        where T : unmanaged, IEntityBufferElement
    {
        var chunk = _Get(index);
        return chunk->_GetBuffer<T>(index.Index, chunk->FindComponent(type.TypeIndex), safety);
    }

    /// <inheritdoc cref="GetBuffer{T}(AccessorIndex, ComponentType, bool)"/>
    public readonly DynamicReader<T> GetBuffer<T>(AccessorIndex index, bool safety = false) where T : unmanaged, IEntityBufferElement
    {
        var chunk = _Get(index);
        return chunk->_GetBuffer<T>(index.Index, chunk->FindComponent(ComponentRegistry.IndexOf<T>()), safety);
    }

    /// <summary>Adds a chunk to the table, with the places of the components that are asked for often.</summary>
    internal readonly int Add(Chunk* chunk, UnmanagedArray<int> types)
    {
        var index = Chunks.Add();
        var record = Chunks.GetArray + index;
        record->Chunk = chunk;
        record->Clear();
        for (var slot = 0; slot < RandomAccessor.ELE; slot++)
        {
            if (slot < types.Count)
                (*record)[slot] = record->FindComponent(types.GetArray[slot]);
            var column = record->_Get<byte>(0, (*record)[slot], safety: true);
            _columns.GetArray[index * RandomAccessor.ELE + slot] = (nint)column;
        }
        return index;
    }

    public readonly void Dispose()
    {
        Chunks.Dispose();
        _columns.Dispose();
    }

    private readonly RandomAccessor* _Get(AccessorIndex index)
    {
        if (index.Chunk >= Chunks.Count)
            ThrowUnknown(index);
        return Chunks.GetArray + index.Chunk;
    }

    [DoesNotReturn]
    private readonly void ThrowUnknown(AccessorIndex index) =>
        throw new IndexOutOfRangeException($"{index} but chunks count = {Chunks.Count}");
}
