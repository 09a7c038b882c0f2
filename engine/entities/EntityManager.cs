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
    private EntityTable _table = new(1024);
    private UnmanagedList<nint> _archetypes = new(64, AllocatorKind.Persistent);
    private Chunk* _unusedChunks;

    internal EntityManager(EntityWorld world) => _world = world;

    /// <summary>Above every index in use.</summary>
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
        return new(FindArchetype(indexes, 0));
    }

    /// <summary>Makes an entity whose components are zero and whose buffers are empty.</summary>
    public Entity Create(EntityArchetype archetype)
    {
        BeginChange();
        var record = archetype.Record;
        var chunk = MakeRoom(record);
        var row = chunk->Count++;
        for (var place = 1; place < record->FirstEmpty; place++)
            Clear(chunk, place, row, 1);
        return Chunk.Entities(chunk)[row] = _table.Add(chunk, row);
    }

    public void Destroy(Entity entity)
    {
        BeginChange();
        Find(entity, out var chunk, out var row);
        ReleaseAll(chunk, row, 1);
        _table.Remove(entity);
        RemoveRow(chunk, row);
    }

    public void Destroy(EntityQuery query)
    {
        BeginChange();
        for (var i = 0; i < query.ArchetypeCount; i++)
        {
            ref var archetype = ref query.ArchetypeAt(i);
            for (var c = 0; c < archetype.Chunks.Count; c++)
            {
                var chunk = archetype.ChunkAt(c).Record;
                ReleaseAll(chunk, 0, chunk->Count);
                for (var row = 0; row < chunk->Count; row++)
                    _table.Remove(Chunk.Entities(chunk)[row]);
            }
            RemoveAllChunks(ref archetype);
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
            for (var c = 0; c < archetype->Chunks.Count; c++)
            {
                var chunk = archetype->ChunkAt(c).Record;
                ReleaseAll(chunk, 0, chunk->Count);
            }
            RemoveAllChunks(ref *archetype);
            Archetype.Free(archetype);
        }
        while (_unusedChunks != null)
        {
            var chunk = _unusedChunks;
            _unusedChunks = chunk->NextUnused;
            NativeMemory.Free(chunk, AllocatorKind.Persistent);
        }
        _archetypes.Dispose();
        // Whoever still holds an entity of this world, a screen perhaps, must not reach into the next one.
        _table.Free();
        _table = default;
        FreeQueries();
    }

    /// <summary>Jobs that run at once, on this thread: the chunks that they walk through must stay as they are.</summary>
    internal static int RunningJobs { get; set; }

    private void BeginChange()
    {
        ObjectDisposedException.ThrowIf(_archetypes.IsNull, _world);
        JobSystem.CompleteAll();
        if (RunningJobs != 0)
            ThrowInsideJob();
    }

    [DoesNotReturn]
    private static void ThrowInsideJob() =>
        throw new InvalidOperationException("A job can't create, destroy or change entities: note them, and do that after it.");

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
        var place = chunk->Archetype->PlaceOf(typeIndex);
        if (place != Archetype.Absent == adds)
            return;
        if (RunningJobs != 0)
            ThrowInsideJob();
        ref var neighbour = ref FindNeighbour(chunk->Archetype, typeIndex);
        if (!adds)
            Release(chunk, row, 1, place);
        MoveRow(entity, chunk, row, neighbour.Archetype, neighbour.Copy);
        var added = neighbour.Archetype->LastChunk;
        if (adds)
            Clear(added, neighbour.Place, added->Count - 1, 1);
    }

    private void Change(EntityQuery query, int typeIndex, bool adds)
    {
        BeginChange();
        // The change may make an archetype that fits the query too. Its entities have changed already.
        var count = query.ArchetypeCount;
        for (var i = 0; i < count; i++)
        {
            ref var archetype = ref query.ArchetypeAt(i);
            var place = archetype.PlaceOf(typeIndex);
            if (archetype.LastChunk == null || place != Archetype.Absent == adds)
                continue;
            ref var neighbour = ref FindNeighbour((Archetype*)Unsafe.AsPointer(ref archetype), typeIndex);
            for (var c = 0; c < archetype.Chunks.Count; c++)
            {
                var chunk = archetype.ChunkAt(c).Record;
                if (!adds)
                    Release(chunk, 0, chunk->Count, place);
                MoveAllRows(chunk, neighbour, adds);
            }
            RemoveAllChunks(ref archetype);
        }
    }

    private void MoveRow(Entity entity, Chunk* from, int row, Archetype* to, in RowCopy copy)
    {
        var chunk = MakeRoom(to);
        var target = chunk->Count++;
        copy.Copy(from, row, chunk, target);
        _table.Move(entity, chunk, target);
        RemoveRow(from, row);
    }

    /// <summary>Leaves the old chunk for the caller to remove.</summary>
    private void MoveAllRows(Chunk* from, in Archetype.Neighbour neighbour, bool adds)
    {
        for (var row = 0; row < from->Count;)
        {
            var chunk = MakeRoom(neighbour.Archetype);
            var first = chunk->Count;
            var moved = Math.Min(from->Count - row, chunk->Capacity - first);
            chunk->Count += moved;
            neighbour.Copy.Copy(from, row, chunk, first, moved);
            if (adds)
                Clear(chunk, neighbour.Place, first, moved);
            for (var i = first; i < chunk->Count; i++)
                _table.Move(Chunk.Entities(chunk)[i], chunk, i);
            row += moved;
        }
    }

    /// <summary>Zeroes a component of new rows; a buffer becomes empty.</summary>
    private static void Clear(Chunk* chunk, int place, int row, int count)
    {
        var archetype = chunk->Archetype;
        if (place >= archetype->FirstEmpty)
            return;
        int size = archetype->SizeOfs[place];
        var value = Chunk.At(chunk, place, row);
        Unsafe.InitBlockUnaligned(value, 0, (uint)(count * size));
        if (place < archetype->FirstBuffer || place >= archetype->FirstManaged)
            return;
        for (var i = 0; i < count; i++)
            BufferHeader.Initialize((BufferHeader*)(value + i * size), archetype->BufferCapacities[place]);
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
        *chunk = new() { Archetype = archetype, Capacity = archetype->ChunkCapacity, ListIndex = archetype->Chunks.Count };
        archetype->Chunks.Add((nint)chunk);
        return archetype->LastChunk = chunk;
    }

    /// <summary>Moves the archetype's last row into the place of this one, so that only the last chunk has room.</summary>
    private void RemoveRow(Chunk* chunk, int row)
    {
        var archetype = chunk->Archetype;
        var last = archetype->LastChunk;
        var lastRow = last->Count - 1;
        if (last != chunk || lastRow != row)
        {
            archetype->Copy.Copy(last, lastRow, chunk, row, 1);
            _table.Move(Chunk.Entities(chunk)[row], chunk, row);
        }
        last->Count = lastRow;
        if (lastRow == 0)
            RemoveLastChunk(archetype);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private void RemoveLastChunk(Archetype* archetype)
    {
        Keep(archetype->LastChunk);
        archetype->Chunks.Count--;
        archetype->LastChunk = archetype->Chunks.Count == 0 ? null : archetype->ChunkAt(archetype->Chunks.Count - 1).Record;
    }

    private void RemoveAllChunks(ref Archetype archetype)
    {
        for (var i = 0; i < archetype.Chunks.Count; i++)
            Keep(archetype.ChunkAt(i).Record);
        archetype.Chunks.Count = 0;
        archetype.LastChunk = null;
    }

    private void Keep(Chunk* chunk)
    {
        chunk->NextUnused = _unusedChunks;
        _unusedChunks = chunk;
    }

    private ref Archetype.Neighbour FindNeighbour(Archetype* archetype, int typeIndex)
    {
        ref var neighbours = ref archetype->Neighbours;
        for (var i = 0; i < neighbours.Count; i++)
        {
            if (neighbours.Array[i].TypeIndex == typeIndex)
                return ref neighbours.Array[i];
        }
        var types = new List<int>(new EntityArchetype(archetype).Types.ToArray());
        var sharedValue = archetype->SharedValue;
        if (!types.Remove(typeIndex))
            types.Add(typeIndex);
        else if (ComponentRegistry.Info(typeIndex).Kind == ComponentKind.Shared)
            sharedValue = 0;
        var found = FindArchetype(types, sharedValue);
        neighbours.Add(new Archetype.Neighbour(typeIndex, found, found->PlaceOf(typeIndex), new(archetype, found)));
        return ref neighbours.Array[neighbours.Count - 1];
    }

    private Archetype* FindArchetype(List<int> types, int sharedValue)
    {
        ObjectDisposedException.ThrowIf(_archetypes.IsNull, _world);
        types.Sort(Archetype.Order);
        var ordered = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(types);
        for (var i = 0; i < _archetypes.Count; i++)
        {
            var archetype = (Archetype*)_archetypes.Array[i];
            if (archetype->SharedValue == sharedValue && ordered.SequenceEqual(new EntityArchetype(archetype).Types))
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
