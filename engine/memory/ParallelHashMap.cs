using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine.Memory;

/// <summary>
/// A growing hash map in native memory; with a byte for a value it is a set. Copies are the same map. Any number of threads may look
/// up, add, set and remove at once, whereas walking through it and disposing it are for one thread alone.
/// </summary>
/// <remarks>
/// Writers take turns. A lookup takes no lock: it looks again when a writer was at work meanwhile. So that it never looks into freed
/// memory, the tables that were outgrown stay until the map is disposed; together they are smaller than the current one.
/// </remarks>
public unsafe struct ParallelHashMap<TKey, TValue> where TKey : unmanaged, IEquatable<TKey> where TValue : unmanaged
{
    private Header* _header;

    public ParallelHashMap(int capacity, AllocatorKind allocator)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        var table = Table.Create(Math.Max(capacity, 2), allocator);
        _header = (Header*)NativeMemory.AllocateZeroed(sizeof(Header), 8, allocator);
        _header->Allocator = allocator;
        _header->Table = table;
    }

    public readonly bool IsCreated => _header != null;

    public readonly int Count => _header->Count;

    /// <summary>How many keys fit before the map grows.</summary>
    public readonly int Capacity => _header->Table->Capacity;

    public readonly TValue this[TKey key]
    {
        get => TryGetValue(key, out var value) ? value : throw new KeyNotFoundException($"The map doesn't hold the key {key}.");
        set => Write(key, value, replace: true);
    }

    /// <summary>False when the key is there already: it keeps its value.</summary>
    public readonly bool Add(TKey key, TValue value) => Write(key, value, replace: false);

    public readonly bool Remove(TKey key)
    {
        BeginWrite();
        try
        {
            var found = _header->Table->Remove(key);
            if (found)
                _header->Count--;
            return found;
        }
        finally
        {
            EndWrite();
        }
    }

    public readonly bool ContainsKey(TKey key) => TryGetValue(key, out _);

    /// <summary>A map that was never created holds nothing.</summary>
    public readonly bool TryGetValue(TKey key, out TValue value)
    {
        value = default;
        if (_header == null)
            return false;

        var wait = new SpinWait();
        while (true)
        {
            var sequence = Volatile.Read(ref _header->Sequence);
            if ((sequence & 1) == 0)
            {
                var table = _header->Table;
                var slot = table->Find(key);
                value = slot < 0 ? default : table->Slots[slot].Value;
                Volatile.ReadBarrier();
                if (_header->Sequence == sequence)
                    return slot >= 0;
            }
            wait.SpinOnce(sleep1Threshold: -1);
        }
    }

    public void Dispose()
    {
        if (_header == null)
            return;
        for (Table* table = _header->Table, outgrown; table != null; table = outgrown)
        {
            outgrown = table->Outgrown;
            NativeMemory.Free(table, _header->Allocator);
        }
        NativeMemory.Free(_header, _header->Allocator);
        _header = null;
    }

    public readonly Enumerator GetEnumerator() => new(this);

    private readonly bool Write(TKey key, TValue value, bool replace)
    {
        BeginWrite();
        try
        {
            var table = _header->Table;
            var slot = table->Find(key);
            if (slot >= 0)
            {
                if (replace)
                    table->Slots[slot].Value = value;
                return false;
            }
            if (_header->Count == table->Capacity)
            {
                table = Table.Grow(table, _header->Allocator);
                slot = table->Find(key);
                Volatile.WriteBarrier();
                _header->Table = table;
            }
            table->Slots[~slot] = new Slot { Key = key, Value = value, IsUsed = true };
            _header->Count++;
            return true;
        }
        finally
        {
            EndWrite();
        }
    }

    private readonly void BeginWrite()
    {
        var wait = new SpinWait();
        while (true)
        {
            var sequence = Volatile.Read(ref _header->Sequence);
            if ((sequence & 1) == 0 && Interlocked.CompareExchange(ref _header->Sequence, sequence + 1, sequence) == sequence)
                return;
            wait.SpinOnce(sleep1Threshold: -1);
        }
    }

    private readonly void EndWrite() => Volatile.Write(ref _header->Sequence, _header->Sequence + 1);

    /// <summary>Walks through keys and values in no order that means anything.</summary>
    public struct Enumerator
    {
        private readonly Slot* _end;
        private Slot* _slot;

        internal Enumerator(ParallelHashMap<TKey, TValue> map)
        {
            _slot = map._header->Table->Slots - 1;
            _end = _slot + map._header->Table->Mask + 1;
        }

        public readonly KeyValuePair<TKey, TValue> Current => new(_slot->Key, _slot->Value);

        public bool MoveNext()
        {
            while (_slot < _end)
            {
                if ((++_slot)->IsUsed)
                    return true;
            }
            return false;
        }
    }

    private struct Header
    {
        /// <summary>Odd while a writer is at work.</summary>
        public int Sequence;
        public int Count;
        public AllocatorKind Allocator;
        public Table* Table;
    }

    private struct Slot
    {
        public TKey Key;
        public TValue Value;
        public bool IsUsed;
    }

    /// <summary>The slots follow in the same block: a power of two, at most half of them used. A key takes the first free one.</summary>
    private struct Table
    {
        public Table* Outgrown;
        public Slot* Slots;
        public int Mask;
        private int _shift;

        public readonly int Capacity => (Mask + 1) / 2;

        public static Table* Create(int capacity, AllocatorKind allocator)
        {
            var bits = BitOperations.Log2((uint)capacity - 1) + 2;
            var table = (Table*)NativeMemory.AllocateZeroed(sizeof(Table) + ((long)sizeof(Slot) << bits), 8, allocator);
            table->Slots = (Slot*)(table + 1);
            table->Mask = (1 << bits) - 1;
            table->_shift = 32 - bits;
            return table;
        }

        public static Table* Grow(Table* table, AllocatorKind allocator)
        {
            var grown = Create(table->Capacity * 2, allocator);
            grown->Outgrown = table;
            for (var slot = table->Slots; slot <= table->Slots + table->Mask; slot++)
            {
                if (slot->IsUsed)
                    grown->Slots[~grown->Find(slot->Key)] = *slot;
            }
            return grown;
        }

        /// <summary>The slot of the key, or the complement of the one where it belongs.</summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        public readonly int Find(TKey key)
        {
            var slots = Slots;
            for (var slot = Home(key); ; slot = (slot + 1) & Mask)
            {
                if (!slots[slot].IsUsed)
                    return ~slot;
                if (slots[slot].Key.Equals(key))
                    return slot;
            }
        }

        public readonly bool Remove(TKey key)
        {
            var slots = Slots;
            var hole = Find(key);
            if (hole < 0)
                return false;
            // What was pushed past the hole moves up, so that no search ends too early.
            for (var slot = (hole + 1) & Mask; slots[slot].IsUsed; slot = (slot + 1) & Mask)
            {
                if (((slot - Home(slots[slot].Key)) & Mask) < ((slot - hole) & Mask))
                    continue;
                slots[hole] = slots[slot];
                hole = slot;
            }
            slots[hole] = default;
            return true;
        }

        private readonly int Home(TKey key)
        {
            // The hash code of a long is 0 wherever its halves are equal, as in the tiles on a map's diagonal.
            var hash = typeof(TKey) == typeof(long)
                ? (uint)(*(ulong*)&key * 0x9E3779B97F4A7C15 >> 32)
                : (uint)key.GetHashCode() * 2654435769u;
            return (int)(hash >> _shift);
        }
    }
}
