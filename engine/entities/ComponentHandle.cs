namespace Engine.Entities;

/// <summary>
/// Reaches a type that is known by its number only. A handle is made once, and refreshed for every update that writes through it:
/// chunks keep the version of their last writer.
/// </summary>
public struct DynamicHandle
{
    public readonly int TypeIndex;
    public readonly bool IsReadOnly;
    internal uint Version;

    internal DynamicHandle(ComponentType type, uint version)
    {
        TypeIndex = type.TypeIndex;
        IsReadOnly = type.Access == ComponentAccess.ReadOnly;
        Version = version;
    }

    public void Refresh(in SystemState state) => Version = state.World.Version;
}

/// <summary>Reaches a component of the entities in a chunk.</summary>
public struct ComponentHandle<T> where T : unmanaged, IEntityComponent
{
    internal DynamicHandle Untyped;

    public void Refresh(in SystemState state) => Untyped.Refresh(state);
}

/// <summary>Reaches a buffer of the entities in a chunk.</summary>
public struct BufferHandle<T> where T : unmanaged, IEntityBufferElement
{
    internal DynamicHandle Untyped;

    public void Refresh(in SystemState state) => Untyped.Refresh(state);
}

/// <summary>Reaches the entities themselves.</summary>
public readonly struct EntityHandle;
