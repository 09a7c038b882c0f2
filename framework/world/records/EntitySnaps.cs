using Engine.Memory;

namespace Framework.World;

/// <summary>The purpose of an entity's stored bytes.</summary>
public enum EntitySnapType
{
    /// <summary>A request for a new entity.</summary>
    Create,
    Restore,
    /// <summary>A request to dispose the entity.</summary>
    Dispose,
    /// <summary>The singleton of a world.</summary>
    WorldSingleton,
    Error,
}

/// <summary>
/// An entity as bytes: a header, then its components one after another. It doesn't own the memory: copies point to the same bytes.
/// </summary>
public readonly unsafe partial struct EntitySnap(byte* pointer)
{
    public readonly byte* Pointer = pointer;
}

/// <summary>A component as bytes, within the bytes of its entity.</summary>
public readonly unsafe partial struct ComponentSnap(byte* pointer)
{
    public readonly byte* Pointer = pointer;
}

/// <summary>The bytes of many entities in one block. Copies share the same memory, which must be disposed once.</summary>
public unsafe partial struct EntitySnapsStream
{
    public byte* Pointer;
    public AllocatorKind Allocator;
}
