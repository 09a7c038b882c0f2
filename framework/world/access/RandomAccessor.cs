using System.Diagnostics.CodeAnalysis;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The places of the most used components in a chunk, by their <see cref="FastAccessorIndex"/>.</summary>
public unsafe struct RandomAccessor
{
    public const int Bytes = 48;
    public const int ELE = 40;
    public const byte NotHasComponent = 255;

    public Chunk* Chunk;
    public fixed byte Indices[ELE];

    /// <summary>The place of a component in the chunk's archetype, by its slot in <see cref="FastAccessorIndex"/>.</summary>
    public int this[int slot]
    {
        readonly get => Indices[slot];
        set => Indices[slot] = (byte)value;
    }

    public void Clear()
    {
        for (var i = 0; i < ELE; i++)
            Indices[i] = NotHasComponent;
    }

    public readonly int GetComponent(FastAccessorIndex slot) => Indices[(int)slot];

    /// <summary>The place of a component in the chunk's archetype, by its type index.</summary>
    public readonly int FindComponent(int typeIndex) => typeIndex == 0 ? NotHasComponent : Chunk->Archetype->PlaceOf(typeIndex);

    /// <summary>
    /// The component in a row of the chunk. A missing one gives null if <paramref name="safety"/> is set, and throws otherwise.
    /// </summary>
    public readonly T* _Get<T>(int entityIndex, int componentIndex, bool safety) where T : unmanaged
    {
        if (componentIndex == NotHasComponent)
        {
            if (!safety)
                ThrowMissing<T>(entityIndex);
            return null;
        }
        var archetype = Chunk->Archetype;
        if (componentIndex >= archetype->TypesCount)
            ThrowOutside(componentIndex, archetype->TypesCount);
        return (T*)(Data + archetype->Offsets[componentIndex]) + entityIndex;
    }

    public readonly DynamicReader<T> _GetBuffer<T>(int index, int component, bool safety) where T : unmanaged, IEntityBufferElement
    {
        if (component == NotHasComponent)
        {
            if (!safety)
                ThrowMissing<T>(index);
            return default;
        }
        return new((BufferHeader*)Engine.Entities.Chunk.At(Chunk, component, index), Chunk->Archetype->BufferCapacities[component]);
    }

    private readonly byte* Data => (byte*)Chunk + Engine.Entities.Chunk.DataOffset;

    [DoesNotReturn]
    private static void ThrowOutside(int component, int count) =>
        throw new IndexOutOfRangeException($"component Index {component} out of typeCount {count}");

    [DoesNotReturn]
    internal readonly void ThrowMissing<T>(int row) where T : unmanaged =>
        throw new InvalidOperationException($"{((Entity*)Data)[row]} doesn't have component {typeof(T).Name}");
}

/// <summary>
/// Adds a record for every chunk to an accessor's empty table, and tells the nodes of the chunk's entities where they are. It has to run
/// after every structural change, over all entities that have an instance id.
/// </summary>
public unsafe struct RandomAccessorJob : IBatchJob
{
    /// <summary>The type indexes that <see cref="FastAccessorIndexInitializer"/> has written.</summary>
    public UnmanagedArray<int> TypeIndices;
    public EntityAccessor Accessor;
    public EntityNodeStorage Nodes;

    public void Execute(ChunkView batch, int index)
    {
        var chunk = AccessorIndex.Null.Chunk;
        try { chunk = (ushort)Accessor.Add(batch.Record, TypeIndices); }
        finally
        {
            // If the table was full, the chunk's entities must not be taken for those of another chunk.
            TellNodes(batch, chunk);
        }
    }

    private readonly void TellNodes(ChunkView batch, ushort chunk)
    {
        var lost = Entity.Null;
        var entities = batch.Get(default(EntityHandle));
        for (var row = 0; row < entities.Length; row++)
        {
            if (Nodes.TryGet(entities[row], out var node, EntityRequireLevel.NotNull))
                node->Accessor = new(chunk, (ushort)row);
            else
                lost = entities[row];
        }
        if (lost != Entity.Null)
            throw new InvalidOperationException($"{lost} has an instance id but no node.");
    }
}
