namespace Engine.Entities;

/// <summary>
/// What a job sees of a chunk. A type that the chunk's archetype lacks gives an empty array. A read-only handle says that nobody
/// depends on the change; the memory behind it is the real one.
/// </summary>
public readonly unsafe struct ChunkView
{
    public readonly Chunk* Record;

    internal ChunkView(Chunk* record) => Record = record;

    public int Count => Record->Count;

    /// <summary>The index of the value that all entities of the chunk share, 0 for none.</summary>
    public int SharedValue => Record->Archetype->SharedValue;

    public bool Has(DynamicHandle handle) => Record->Archetype->Has(handle.TypeIndex);

    public bool Has<T>(ComponentHandle<T> handle) where T : unmanaged, IEntityComponent => Has(handle.Untyped);

    public ReadOnlySpan<Entity> Get(EntityHandle _) => new(Chunk.Entities(Record), Record->Count);

    public Span<T> Get<T>(ComponentHandle<T> handle) where T : unmanaged, IEntityComponent
    {
        var array = Find(handle.Untyped, out _);
        return array == null ? default : new(array, Record->Count);
    }

    public ChunkBuffers<T> Get<T>(BufferHandle<T> handle) where T : unmanaged, IEntityBufferElement
    {
        var array = Find(handle.Untyped, out var place);
        return array == null ? default : new(array, Record, place);
    }

    /// <summary>The bytes of a component of all entities, one after another.</summary>
    public Span<byte> GetBytes(DynamicHandle handle)
    {
        var array = Find(handle, out var place);
        return array == null ? default : new(array, Record->Count * Record->Archetype->SizeOfs[place]);
    }

    public DynamicBuffer GetBuffer(DynamicHandle handle, int row)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual((uint)row, (uint)Record->Count);
        var array = Find(handle, out var place);
        if (array == null || !ComponentRegistry.IsBuffer(handle.TypeIndex))
            throw new InvalidOperationException($"The chunk has no buffer of {ComponentRegistry.TypeOf(handle.TypeIndex)}.");
        var header = (BufferHeader*)(array + row * Record->Archetype->SizeOfs[place]);
        return new(header, ComponentRegistry.SizeOf(handle.TypeIndex));
    }

    private byte* Find(DynamicHandle handle, out int place)
    {
        place = Record->Archetype->PlaceOf(handle.TypeIndex);
        if (place == Archetype.Absent)
            return null;
        // Through the empty handle a job would write over the entities.
        if (place == 0)
            throw new InvalidOperationException("The handle was never made.");
        if (!handle.IsReadOnly)
            Record->ChangeVersion = handle.Version;
        return Chunk.At(Record, place, 0);
    }
}

/// <summary>The buffers of all entities in a chunk.</summary>
public readonly unsafe struct ChunkBuffers<T> where T : unmanaged, IEntityBufferElement
{
    private readonly byte* _first;
    private readonly int _size;
    private readonly int _inlineCapacity;

    internal ChunkBuffers(byte* first, Chunk* chunk, int place)
    {
        _first = first;
        _size = chunk->Archetype->SizeOfs[place];
        _inlineCapacity = chunk->Archetype->BufferCapacities[place];
        Count = chunk->Count;
    }

    public int Count { get; }

    public DynamicBuffer<T> this[int row]
    {
        get
        {
            if ((uint)row >= (uint)Count)
                throw new IndexOutOfRangeException();
            return new((BufferHeader*)(_first + row * _size), _inlineCapacity);
        }
    }
}
