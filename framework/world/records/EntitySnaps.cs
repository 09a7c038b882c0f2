using Engine.Memory;

namespace Framework.World;

/// <summary>What the bytes of an entity are for.</summary>
public enum EntitySnapType
{
    /// <summary>A new entity is asked for.</summary>
    Create,
    Restore,
    /// <summary>The entity is to go.</summary>
    Dispose,
    /// <summary>The entity is a world's singleton.</summary>
    WorldSingleton,
    Error,
}

/// <summary>An entity as bytes: a head, then its components one after another. It owns nothing: copies look at the same bytes.</summary>
public readonly unsafe partial struct EntitySnap(byte* pointer)
{
    public readonly byte* Pointer = pointer;
}

/// <summary>A component as bytes, within those of its entity.</summary>
public readonly unsafe partial struct ComponentSnap(byte* pointer)
{
    public readonly byte* Pointer = pointer;
}

/// <summary>The bytes of many entities in one block. Copies are the same stream, which is disposed once.</summary>
public unsafe partial struct EntitySnapsStream
{
    public byte* Pointer;
    public AllocatorKind Allocator;
}
