/*
 * Turns an entity's index and version into the chunk and row that hold it, through one unmanaged
 * array. Add takes an index, Move has to follow each change of place, and Remove raises the
 * version so that old copies of the entity stop matching. Free indices form a queue linked through
 * the rows of their own places.
 */
using System.Runtime.CompilerServices;
using Engine.Memory;

namespace Engine.Entities;

/// <summary>Knows where every entity lies. A freed index is given out again before new ones, the longest free first.</summary>
internal unsafe struct EntityTable
{
    private const int None = -1;

    private Place* _places;
    /// <summary>
    /// Indices below this have been given out at least once.
    /// </summary>
    private int _used;
    private int _firstFree;
    private int _lastFree;

    public EntityTable(int capacity)
    {
        _places = NativeMemory.AllocateZeroed<Place>(capacity, AllocatorKind.Persistent);
        Capacity = capacity;
        _firstFree = _lastFree = None;
    }

    public int Capacity { get; private set; }

    public Entity Add(Chunk* chunk, int row)
    {
        var index = _firstFree;
        if (index != None)
        {
            // After removing 3 and then 5, the row of 3 is 5: this Add returns 3, the next returns
            // 5 and empties the queue.
            _firstFree = _places[index].Row;
            if (_firstFree == None)
                _lastFree = None;
        }
        else
        {
            if (_used == Capacity)
                Grow();
            index = _used++;
            _places[index].Version = 1;
        }
        _places[index].Chunk = chunk;
        _places[index].Row = row;
        return new(index, _places[index].Version);
    }

    public void Move(Entity entity, Chunk* chunk, int row)
    {
        _places[entity.Index].Chunk = chunk;
        _places[entity.Index].Row = row;
    }

    /// <summary>
    /// The entity must be alive, since its version isn't compared here.
    /// </summary>
    public void Remove(Entity entity)
    {
        var freed = _places + entity.Index;
        // Wraps to 1, so version 0 never matches a used index.
        freed->Version = entity.Version == Entity.LastVersion ? 1 : entity.Version + 1;
        freed->Chunk = null;
        freed->Row = None;
        if (_firstFree == None)
            _firstFree = entity.Index;
        else
            _places[_lastFree].Row = entity.Index;
        _lastFree = entity.Index;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public readonly bool TryFind(Entity entity, out Chunk* chunk, out int row)
    {
        // As unsigned, a negative index becomes huge and fails too.
        if ((uint)entity.Index < (uint)_used)
        {
            var place = _places + entity.Index;
            chunk = place->Chunk;
            row = place->Row;
            // A freed place already has its next entity's version, so only the null chunk tells
            // that it's free.
            return place->Version == entity.Version && chunk != null;
        }
        chunk = null;
        row = 0;
        return false;
    }

    public readonly void Free() => NativeMemory.Free(_places, AllocatorKind.Persistent);

    private void Grow()
    {
        var grown = NativeMemory.AllocateZeroed<Place>(Capacity * 2, AllocatorKind.Persistent);
        NativeMemory.Copy(_places, grown, (long)_used * sizeof(Place));
        NativeMemory.Free(_places, AllocatorKind.Persistent);
        _places = grown;
        Capacity *= 2;
    }

    /// <summary>The place of an entity. For a free index, which has no chunk, the row is the next free one.</summary>
    private struct Place
    {
        public Chunk* Chunk;
        public int Row;
        public int Version;
    }
}
