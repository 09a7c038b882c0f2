using Engine.Entities;

namespace Framework.World;

/// <summary>Whether a path lies in the world as it was authored, or around the entity that has it.</summary>
public enum VertexPathType { StaticGlobal, StaticLocal, DynamicLocal }

/// <summary>A path that an entity offers to others.</summary>
public struct VertexPathComponent : IEntityBufferElement
{
    public VertexPathType Type;
    public NativeVertexPath Value;
}

/// <summary>The path that an entity follows and how far it is. It is stored as it is.</summary>
public struct VertexPathRefComponent : IEntityComponent
{
    /// <summary>Who has the path.</summary>
    public EntityAbbr RefEntity;

    /// <summary>Which of its paths; below 0 any.</summary>
    public int RefIndex;

    /// <summary>Shares the corners of that path. In a stored entity it means nothing.</summary>
    public NativeVertexPath Ref;
    public VertexPathIterator Iterator;

    /// <summary>The distance from the end where the entity began.</summary>
    public float Moved;

    /// <summary>The distance to the other end.</summary>
    public float Remain;
}

[Flags]
public enum VertexPathPatrolOptions { Loopable = 1 }

/// <summary>Walks along the path without end or until its end.</summary>
public struct VertexPathPatrol : IEntityComponent
{
    public VertexPathPatrolOptions Options;

    /// <summary>Below 0 it walks backwards.</summary>
    public float Speed;

    public readonly bool HasOptions(VertexPathPatrolOptions options) => (Options & options) != 0;
}
