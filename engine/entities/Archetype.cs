using System.Runtime.InteropServices;
using Engine.Memory;
using NativeMemory = Engine.Memory.NativeMemory;

namespace Engine.Entities;

/// <summary>A set of component types, and in a world the entities that have exactly these.</summary>
public readonly unsafe record struct EntityArchetype
{
    private readonly nint _record;
    /// <summary>The number of the world that it belongs to.</summary>
    internal readonly int World;

    internal EntityArchetype(Archetype* record, int world)
    {
        _record = (nint)record;
        World = world;
    }

    public Archetype* Record => (Archetype*)_record;

    /// <summary>The numbers of the types, in the order in which the chunks hold them. The first is the entity's own.</summary>
    public ReadOnlySpan<int> Types => Record->AllTypes;
}

/// <summary>
/// How the chunks of an archetype are laid out: the array of type i begins at its offset in the data area and has its size for every
/// entity. Others read it through the offsets of the public fields, so they are fixed. The rest is filled with our own.
/// All chunks but the last are full.
/// </summary>
[StructLayout(LayoutKind.Explicit)]
public unsafe struct Archetype
{
    public const int Absent = 255;
    internal const int MaxTypes = 254;
    /// <summary>
    /// A processor takes a read for one of a write that it still holds back when both addresses end in nearly the same 12 bits, and
    /// waits. Arrays that begin 64 or 128 bytes apart, whole pages aside, would make it do so in every step of a loop over both.
    /// </summary>
    private const int ArrayAlignment = 256;

    [FieldOffset(136)] public int* Types;
    [FieldOffset(200)] public int TypesCount;
    [FieldOffset(232)] public int* Offsets;
    [FieldOffset(240)] public ushort* SizeOfs;
    [FieldOffset(248)] public int* BufferCapacities;

    // A walk over a query looks at these of every archetype, most of which are empty.
    [FieldOffset(0)] internal Chunk** Chunks;
    [FieldOffset(8)] internal int ChunkCount;
    [FieldOffset(12)] private int _chunkRoom;
    [FieldOffset(32)] internal Chunk* LastChunk;
    [FieldOffset(40)] internal int ChunkCapacity;
    /// <summary>The index of the value that all entities share, or 0.</summary>
    [FieldOffset(44)] internal int SharedValue;
    /// <summary>The place of each type in the lists above, by the number of the type.</summary>
    [FieldOffset(48)] internal byte* Places;
    [FieldOffset(56)] internal int PlacesCount;
    /// <summary>The indexes at which the buffers, the managed components and the types without any room begin.</summary>
    [FieldOffset(60)] internal int FirstBuffer;
    [FieldOffset(64)] internal int FirstManaged;
    [FieldOffset(68)] internal int FirstEmpty;
    /// <summary>The first in the chain of archetypes to which entities go that gain or lose a type.</summary>
    [FieldOffset(72)] internal Neighbour* Neighbours;
    /// <summary>How a row moves within the archetype.</summary>
    [FieldOffset(80)] internal RowMove Move;

    internal readonly ReadOnlySpan<int> AllTypes => new(Types, TypesCount);

    internal readonly int EntityCount => LastChunk == null ? 0 : (ChunkCount - 1) * ChunkCapacity + LastChunk->Count;

    /// <summary>The index of a type in the lists, or <see cref="Absent"/>.</summary>
    public readonly int PlaceOf(int typeIndex) => (uint)typeIndex < (uint)PlacesCount ? Places[typeIndex] : Absent;

    internal readonly bool Has(int typeIndex) => PlaceOf(typeIndex) != Absent;

    /// <summary>Makes the record for types that stand in the order of <see cref="Order"/>.</summary>
    internal static Archetype* Create(ReadOnlySpan<int> types, int sharedValue)
    {
        if (types.Length > MaxTypes)
            throw new InvalidOperationException($"An archetype can't have {types.Length} types; {MaxTypes} are the most.");
        if (types.Length > 1 && ComponentRegistry.Info(types[^2]).Kind == ComponentKind.Shared)
            throw new InvalidOperationException("An archetype can't have two shared types: a chunk has room for one value.");
        var archetype = (Archetype*)NativeMemory.AllocateZeroed(sizeof(Archetype), 64, AllocatorKind.Persistent);
        archetype->SharedValue = sharedValue;
        archetype->TypesCount = types.Length;
        archetype->Types = NativeMemory.AllocateZeroed<int>(types.Length, AllocatorKind.Persistent);
        archetype->Offsets = NativeMemory.AllocateZeroed<int>(types.Length, AllocatorKind.Persistent);
        archetype->SizeOfs = NativeMemory.AllocateZeroed<ushort>(types.Length, AllocatorKind.Persistent);
        archetype->BufferCapacities = NativeMemory.AllocateZeroed<int>(types.Length, AllocatorKind.Persistent);
        archetype->PlacesCount = ComponentRegistry.Count;
        archetype->Places = NativeMemory.AllocateZeroed<byte>(archetype->PlacesCount, AllocatorKind.Persistent);
        new Span<byte>(archetype->Places, archetype->PlacesCount).Fill(Absent);

        for (var i = 0; i < types.Length; i++)
        {
            var info = ComponentRegistry.Info(types[i]);
            archetype->Types[i] = types[i];
            archetype->SizeOfs[i] = (ushort)info.Size;
            archetype->BufferCapacities[i] = info.InlineCapacity;
            archetype->Places[types[i]] = (byte)i;
            archetype->FirstBuffer += info.Kind < ComponentKind.Buffer ? 1 : 0;
            archetype->FirstManaged += info.Kind < ComponentKind.Managed ? 1 : 0;
            archetype->FirstEmpty += info.Kind < ComponentKind.Tag ? 1 : 0;
        }
        try { LayOut(archetype); }
        catch
        {
            Free(archetype);
            throw;
        }
        archetype->Move = new(archetype, archetype);
        return archetype;
    }

    internal static void Free(Archetype* archetype)
    {
        NativeMemory.Free(archetype->Types, AllocatorKind.Persistent);
        NativeMemory.Free(archetype->Offsets, AllocatorKind.Persistent);
        NativeMemory.Free(archetype->SizeOfs, AllocatorKind.Persistent);
        NativeMemory.Free(archetype->BufferCapacities, AllocatorKind.Persistent);
        NativeMemory.Free(archetype->Places, AllocatorKind.Persistent);
        NativeMemory.Free(archetype->Chunks, AllocatorKind.Persistent);
        archetype->Move.Free();
        while (archetype->Neighbours != null)
        {
            var neighbour = archetype->Neighbours;
            archetype->Neighbours = neighbour->Next;
            neighbour->Move.Free();
            NativeMemory.Free(neighbour, AllocatorKind.Persistent);
        }
        NativeMemory.Free(archetype, AllocatorKind.Persistent);
    }

    internal void Append(Chunk* chunk)
    {
        if (ChunkCount == _chunkRoom)
        {
            _chunkRoom = Math.Max(4, _chunkRoom * 2);
            var grown = (Chunk**)NativeMemory.AllocateZeroed<nint>(_chunkRoom, AllocatorKind.Persistent);
            NativeMemory.Copy(Chunks, grown, ChunkCount * sizeof(nint));
            NativeMemory.Free(Chunks, AllocatorKind.Persistent);
            Chunks = grown;
        }
        Chunks[ChunkCount++] = LastChunk = chunk;
    }

    /// <summary>The entity first, then by kind, then by number.</summary>
    internal static int Order(int a, int b)
    {
        var kinds = ComponentRegistry.Info(a).Kind.CompareTo(ComponentRegistry.Info(b).Kind);
        return kinds != 0 ? kinds : a.CompareTo(b);
    }

    private static void LayOut(Archetype* archetype)
    {
        var rowBytes = 0;
        for (var i = 0; i < archetype->TypesCount; i++)
            rowBytes += archetype->SizeOfs[i];
        var capacity = (Chunk.Bytes - Chunk.DataOffset) / rowBytes;
        while (capacity > 0 && !Fits(archetype, capacity))
            capacity--;
        if (capacity == 0)
            throw new InvalidOperationException($"An entity of {rowBytes} bytes doesn't fit into a chunk.");
        archetype->ChunkCapacity = capacity;
    }

    private static bool Fits(Archetype* archetype, int capacity)
    {
        var offset = 0;
        for (var i = 0; i < archetype->TypesCount; i++)
        {
            archetype->Offsets[i] = offset;
            // C# reads and writes a byte for a struct without fields. All tags have this array, so that it hurts nobody.
            var size = Math.Max((int)archetype->SizeOfs[i], 1);
            if (i < archetype->FirstEmpty || i == archetype->TypesCount - 1)
                offset = (offset + size * capacity + ArrayAlignment - 1) & -ArrayAlignment;
        }
        return offset <= Chunk.Bytes - Chunk.DataOffset;
    }

    internal struct Neighbour
    {
        public Neighbour* Next;
        public Archetype* Archetype;
        public int TypeIndex;
        /// <summary>The type's index in the archetype that has it.</summary>
        public int Place;
        public bool Adds;
        public RowMove Move;
    }
}
