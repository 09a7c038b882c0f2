using System.Runtime.InteropServices;

namespace Engine.Entities;

/// <summary>
/// A block of entities of one archetype: this header, then the data area with an array for the entities and one for every type.
/// Others read it through its offsets, so they are fixed.
/// </summary>
[StructLayout(LayoutKind.Explicit, Size = DataOffset)]
public unsafe struct Chunk
{
    public const int DataOffset = 64;

    /// <summary>Large, so that a world has few chunks: every one of them costs a job a batch and the component access a record.</summary>
    internal const int Bytes = 64 * 1024;

    [FieldOffset(0)] public Archetype* Archetype;
    [FieldOffset(16)] public int Count;
    [FieldOffset(20)] public int Capacity;
    [FieldOffset(24)] public int ListIndex;
    /// <summary>The version of the last system that took a writable array of the chunk.</summary>
    [FieldOffset(40)] public uint ChangeVersion;
    /// <summary>The next block in the store of unused ones.</summary>
    [FieldOffset(48)] internal Chunk* NextUnused;

    internal static Entity* Entities(Chunk* chunk) => (Entity*)((byte*)chunk + DataOffset);

    /// <summary>Where the value of a row begins in the array of a type, given by its place in the archetype.</summary>
    public static byte* At(Chunk* chunk, int place, int row) =>
        (byte*)chunk + DataOffset + chunk->Archetype->Offsets[place] + row * chunk->Archetype->SizeOfs[place];
}
