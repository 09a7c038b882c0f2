using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using Engine.Jobs;
using Engine.Memory;

namespace Engine.Entities;

/// <summary>
/// The entities of a world. Everything that reads or writes components here waits for all jobs first. Structural changes (creating,
/// destroying, adding and removing types) are for the main thread; they end the life of pointers, arrays and buffers into chunks.
/// </summary>
public sealed unsafe partial class EntityManager
{
    private readonly EntityWorld _world;
    /// <summary>The world's number, as long as it lives. Archetypes and queries of other worlds are refused by it.</summary>
    private int _worldNumber;
    private EntityTable _table = new(1024);
    private UnmanagedList<nint> _archetypes = new(64, AllocatorKind.Persistent);
    private Chunk* _unusedChunks;

    internal EntityManager(EntityWorld world)
    {
        _world = world;
        _worldNumber = world.Number;
    }

    /// <summary>One more than the highest index in use, or more.</summary>
    public int EntityCapacity => _table.Capacity;

    public bool Exists(Entity entity) => _table.TryFind(entity, out _, out _);

    /// <summary>Finds or makes the archetype of these types. Repetition and access change nothing.</summary>
    public EntityArchetype CreateArchetype(params ReadOnlySpan<ComponentType> types)
    {
        var indexes = new List<int>(types.Length + 1) { 0 };
        foreach (var type in types)
        {
            if (!indexes.Contains(type.TypeIndex))
                indexes.Add(type.TypeIndex);
        }
        return new(FindArchetype(indexes, 0), _worldNumber);
    }

    /// <summary>Makes an entity whose components are zero and whose buffers are empty.</summary>
    public Entity Create(EntityArchetype archetype)
    {
        BeginChange(archetype.World);
        var record = archetype.Record;
        var chunk = MakeRoom(record);
        var row = chunk->Count++;
        record->Move.Clear(chunk, row);
        for (var place = record->FirstBuffer; place < record->FirstManaged; place++)
            InitializeBuffers(chunk, place, row, 1);
        return Chunk.Entities(chunk)[row] = _table.Add(chunk, row);
    }

    public void Destroy(Entity entity)
    {
        BeginChange();
        Find(entity, out var chunk, out var row);
        ReleaseAll(chunk, row, 1);
        _table.Remove(entity);
        FillGap(chunk, row);
    }

    public void Destroy(EntityQuery query)
    {
        BeginChange(query.World);
        foreach (Archetype* archetype in query.Archetypes.AsArray())
        {
            for (var c = 0; c < archetype->ChunkCount; c++)
            {
                var chunk = archetype->Chunks[c];
                ReleaseAll(chunk, 0, chunk->Count);
                for (var row = 0; row < chunk->Count; row++)
                    _table.Remove(Chunk.Entities(chunk)[row]);
            }
            RemoveAllChunks(archetype);
        }
    }

    /// <summary>Adds the type, zeroed or empty, unless the entity has it.</summary>
    public void Add<T>(Entity entity) => Change(entity, ComponentRegistry.IndexOf<T>(), true);

    public void Add<T>(Entity entity, T value) where T : unmanaged, IEntityComponent
    {
        Add<T>(entity);
        Set(entity, value);
    }

    public void Add<T>(ReadOnlySpan<Entity> entities)
    {
        foreach (var entity in entities)
            Add<T>(entity);
    }

    public void Add<T>(EntityQuery query) => Change(query, ComponentRegistry.IndexOf<T>(), true);

    /// <summary>Removes the type, unless the entity lacks it.</summary>
    public void Remove<T>(Entity entity) => Change(entity, ComponentRegistry.IndexOf<T>(), false);

    public void Remove<T>(ReadOnlySpan<Entity> entities)
    {
        foreach (var entity in entities)
            Remove<T>(entity);
    }

    public void Remove<T>(EntityQuery query) => Change(query, ComponentRegistry.IndexOf<T>(), false);

    public bool Has<T>(Entity entity)
    {
        Find(entity, out var chunk, out _);
        return chunk->Archetype->Has(ComponentRegistry.IndexOf<T>());
    }

    public T Get<T>(Entity entity) where T : unmanaged, IEntityComponent => *(T*)FindValue<T>(entity, out _);

    public void Set<T>(Entity entity, T value) where T : unmanaged, IEntityComponent => *(T*)FindValue<T>(entity, out _) = value;

    public DynamicBuffer<T> GetBuffer<T>(Entity entity) where T : unmanaged, IEntityBufferElement
    {
        var header = (BufferHeader*)FindValue<T>(entity, out var inlineCapacity);
        return new(header, inlineCapacity);
    }

    internal void Dispose()
    {
        for (var i = 0; i < _archetypes.Count; i++)
        {
            var archetype = (Archetype*)_archetypes.Array[i];
            for (var c = 0; c < archetype->ChunkCount; c++)
            {
                var chunk = archetype->Chunks[c];
                ReleaseAll(chunk, 0, chunk->Count);
            }
            RemoveAllChunks(archetype);
            Archetype.Free(archetype);
        }
        while (_unusedChunks != null)
        {
            var chunk = _unusedChunks;
            _unusedChunks = chunk->NextUnused;
            NativeMemory.Free(chunk, AllocatorKind.Persistent);
        }
        _archetypes.Dispose();
        _worldNumber = 0;
        // Whoever still holds an entity of this world, a screen perhaps, must not reach into the next one.
        _table.Free();
        _table = default;
        FreeQueries();
    }

    /// <summary>Jobs that run at once, on this thread: the chunks that they walk through must stay as they are.</summary>
    internal int RunningJobs { get; set; }

    /// <summary>Waits for all jobs, and refuses a change in the midst of one.</summary>
    internal void BeginChange()
    {
        JobSystem.CompleteAll();
        if (RunningJobs != 0)
            ThrowInsideJob();
    }

    /// <summary>Begins a change by an archetype or a query, which must be of this world.</summary>
    private void BeginChange(int worldNumber)
    {
        if (worldNumber != _worldNumber)
            ThrowForeign(worldNumber);
        BeginChange();
    }

    [DoesNotReturn]
    private static void ThrowInsideJob() =>
        throw new InvalidOperationException("A job can't create, destroy or change entities: note them, and do that after it.");

    [DoesNotReturn]
    private void ThrowForeign(int worldNumber)
    {
        ThrowIfEnded();
        var owner = EntityWorld.At(worldNumber);
        throw new ArgumentException($"What belongs to the world \"{owner.Name}\" can't be used in the world \"{_world.Name}\".");
    }

    private void ThrowIfEnded() => ObjectDisposedException.ThrowIf(_worldNumber == 0, _world);

    private void Find(Entity entity, out Chunk* chunk, out int row)
    {
        if (!_table.TryFind(entity, out chunk, out row))
            ThrowMissing(entity);
    }

    [DoesNotReturn]
    private static void ThrowMissing(Entity entity) => throw new ArgumentException($"{entity} doesn't exist.");

    private byte* FindValue<T>(Entity entity, out int inlineCapacity)
    {
        JobSystem.CompleteAll();
        Find(entity, out var chunk, out var row);
        var place = chunk->Archetype->PlaceOf(ComponentRegistry.IndexOf<T>());
        if (place == Archetype.Absent)
            throw new ArgumentException($"{entity} doesn't have component {typeof(T).Name}");
        inlineCapacity = chunk->Archetype->BufferCapacities[place];
        return Chunk.At(chunk, place, row);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private void Change(Entity entity, int typeIndex, bool adds)
    {
        JobSystem.CompleteAll();
        Find(entity, out var chunk, out var row);
        var neighbour = FindNeighbour(chunk->Archetype, typeIndex, adds);
        if (neighbour == null)
            return;
        if (RunningJobs != 0)
            ThrowInsideJob();
        if (!adds)
            Release(chunk, row, 1, neighbour->Place);
        MoveRow(entity, chunk, row, neighbour->Archetype, neighbour->Move);
        if (adds)
            InitializeBuffers(neighbour->Archetype->LastChunk, neighbour->Place, neighbour->Archetype->LastChunk->Count - 1, 1);
    }

    private void Change(EntityQuery query, int typeIndex, bool adds)
    {
        BeginChange(query.World);
        // The change may make an archetype that fits the query too. Its entities have changed already.
        var archetypes = query.Archetypes;
        var count = archetypes.Count;
        for (var i = 0; i < count; i++)
        {
            var archetype = (Archetype*)archetypes.Array[i];
            var neighbour = archetype->LastChunk == null ? null : FindNeighbour(archetype, typeIndex, adds);
            if (neighbour == null)
                continue;
            for (var c = 0; c < archetype->ChunkCount; c++)
            {
                var chunk = archetype->Chunks[c];
                if (!adds)
                    Release(chunk, 0, chunk->Count, neighbour->Place);
                MoveAllRows(chunk, neighbour);
            }
            RemoveAllChunks(archetype);
        }
    }

    private void MoveRow(Entity entity, Chunk* from, int row, Archetype* to, in RowMove move)
    {
        var chunk = MakeRoom(to);
        var last = from->Archetype->LastChunk;
        // If the last row is this one itself, the second line puts the first right.
        _table.Move(Chunk.Entities(last)[last->Count - 1], from, row);
        _table.Move(entity, chunk, chunk->Count);
        move.Move(from, row, last, chunk);
        RemoveLastRow(last);
    }

    /// <summary>Leaves the old chunk for the caller to remove.</summary>
    private void MoveAllRows(Chunk* from, Archetype.Neighbour* neighbour)
    {
        for (var row = 0; row < from->Count;)
        {
            var chunk = MakeRoom(neighbour->Archetype);
            var first = chunk->Count;
            var moved = Math.Min(from->Count - row, chunk->Capacity - first);
            chunk->Count += moved;
            neighbour->Move.Copy(from, row, chunk, first, moved);
            if (neighbour->Adds)
                InitializeBuffers(chunk, neighbour->Place, first, moved);
            for (var i = first; i < chunk->Count; i++)
                _table.Move(Chunk.Entities(chunk)[i], chunk, i);
            row += moved;
        }
    }

    /// <summary>Makes zeroed buffers empty ones. What isn't a buffer is left alone.</summary>
    private static void InitializeBuffers(Chunk* chunk, int place, int row, int count)
    {
        var archetype = chunk->Archetype;
        if (place < archetype->FirstBuffer || place >= archetype->FirstManaged)
            return;
        for (var i = row; i < row + count; i++)
            BufferHeader.Initialize((BufferHeader*)Chunk.At(chunk, place, i), archetype->BufferCapacities[place]);
    }

    private void ReleaseAll(Chunk* chunk, int row, int count)
    {
        for (var place = chunk->Archetype->FirstBuffer; place < chunk->Archetype->FirstEmpty; place++)
            Release(chunk, row, count, place);
    }

    /// <summary>Frees what a buffer or a managed component holds outside its chunk.</summary>
    private void Release(Chunk* chunk, int row, int count, int place)
    {
        var archetype = chunk->Archetype;
        if (place < archetype->FirstBuffer || place >= archetype->FirstEmpty)
            return;
        for (var i = row; i < row + count; i++)
        {
            if (place < archetype->FirstManaged)
                BufferHeader.Destroy((BufferHeader*)Chunk.At(chunk, place, i));
            else
                RemoveManaged(*(int*)Chunk.At(chunk, place, i));
        }
    }

    /// <summary>The last chunk of an archetype, with room for one more row at least.</summary>
    private Chunk* MakeRoom(Archetype* archetype)
    {
        var last = archetype->LastChunk;
        return last != null && last->Count < last->Capacity ? last : AddChunk(archetype);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private Chunk* AddChunk(Archetype* archetype)
    {
        var chunk = _unusedChunks;
        if (chunk != null)
            _unusedChunks = chunk->NextUnused;
        else
            chunk = (Chunk*)NativeMemory.Allocate(Chunk.Bytes, Chunk.DataOffset, AllocatorKind.Persistent);
        *chunk = new() { Archetype = archetype, Capacity = archetype->ChunkCapacity, ListIndex = archetype->ChunkCount };
        archetype->Append(chunk);
        return chunk;
    }

    /// <summary>Moves the archetype's last row into the place of one that has gone, so that only the last chunk has room.</summary>
    private void FillGap(Chunk* chunk, int row)
    {
        var archetype = chunk->Archetype;
        var last = archetype->LastChunk;
        if (last != chunk || last->Count - 1 != row)
        {
            archetype->Move.Fill(chunk, row, last);
            _table.Move(Chunk.Entities(chunk)[row], chunk, row);
        }
        RemoveLastRow(last);
    }

    private void RemoveLastRow(Chunk* last)
    {
        if (--last->Count == 0)
            RemoveLastChunk(last->Archetype);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private void RemoveLastChunk(Archetype* archetype)
    {
        Keep(archetype->LastChunk);
        archetype->ChunkCount--;
        archetype->LastChunk = archetype->ChunkCount == 0 ? null : archetype->Chunks[archetype->ChunkCount - 1];
    }

    private void RemoveAllChunks(Archetype* archetype)
    {
        for (var i = 0; i < archetype->ChunkCount; i++)
            Keep(archetype->Chunks[i]);
        archetype->ChunkCount = 0;
        archetype->LastChunk = null;
    }

    private void Keep(Chunk* chunk)
    {
        chunk->NextUnused = _unusedChunks;
        _unusedChunks = chunk;
    }

    /// <summary>Finds where entities go that gain or lose the type. Null if they have or lack it already.</summary>
    private Archetype.Neighbour* FindNeighbour(Archetype* archetype, int typeIndex, bool adds)
    {
        var neighbour = archetype->Neighbours;
        while (neighbour != null && neighbour->TypeIndex != typeIndex)
            neighbour = neighbour->Next;
        if (neighbour == null && archetype->Has(typeIndex) != adds)
            neighbour = AddNeighbour(archetype, typeIndex, adds);
        return neighbour != null && neighbour->Adds == adds ? neighbour : null;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private Archetype.Neighbour* AddNeighbour(Archetype* archetype, int typeIndex, bool adds)
    {
        var types = new List<int>(archetype->AllTypes.ToArray());
        var sharedValue = archetype->SharedValue;
        if (adds)
            types.Add(typeIndex);
        else
            types.Remove(typeIndex);
        if (ComponentRegistry.Info(typeIndex).Kind == ComponentKind.Shared)
            sharedValue = 0;
        var found = FindArchetype(types, sharedValue);
        var neighbour = NativeMemory.AllocateZeroed<Archetype.Neighbour>(1, AllocatorKind.Persistent);
        *neighbour = new()
        {
            Next = archetype->Neighbours,
            Archetype = found,
            TypeIndex = typeIndex,
            Place = (adds ? found : archetype)->PlaceOf(typeIndex),
            Adds = adds,
            Move = new(archetype, found),
        };
        return archetype->Neighbours = neighbour;
    }

    private Archetype* FindArchetype(List<int> types, int sharedValue)
    {
        ThrowIfEnded();
        types.Sort(Archetype.Order);
        var ordered = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(types);
        for (var i = 0; i < _archetypes.Count; i++)
        {
            var archetype = (Archetype*)_archetypes.Array[i];
            if (archetype->SharedValue == sharedValue && ordered.SequenceEqual(archetype->AllTypes))
                return archetype;
        }
        // Running jobs walk the lists of archetypes that a new one joins.
        JobSystem.CompleteAll();
        var made = Archetype.Create(ordered, sharedValue);
        _archetypes.Add((nint)made);
        JoinQueries(made);
        return made;
    }
}
