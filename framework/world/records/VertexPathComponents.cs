using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>Whether a path lies in the world as it was authored, or around the entity that has it.</summary>
public enum VertexPathType { StaticGlobal, StaticLocal, DynamicLocal }

/// <summary>A path that an entity offers to others.</summary>
public struct VertexPathComponent : IEntityBufferElement
{
    public VertexPathType Type;
    public NativeVertexPath Value;

    /// <summary>Whether the path goes with the entity. Others belong to their records.</summary>
    public readonly bool IsOwned => Type != VertexPathType.StaticGlobal;
}

/// <summary>The path that an entity follows and how far it is. It is stored as it is.</summary>
public struct VertexPathRefComponent : IEntityComponent
{
    /// <summary>In square units: a corner is reached where the way to it, times the way between the corners, is less.</summary>
    private const float Reached = 0.1f;
    private const float SamePlace = 0.0001f;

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

    /// <summary>
    /// Finds the corner that comes next, from the nearest place on the path on, and notes how far the entity is. False where the way has
    /// ended.
    /// </summary>
    /// <param name="position">Where the entity is.</param>
    /// <param name="direction">1 forwards, -1 backwards.</param>
    /// <param name="loopable">Whether it goes on from the last corner to the first.</param>
    /// <param name="corner">The place of the corner.</param>
    public bool FindCorner(float3 position, int direction, bool loopable, out float3 corner)
    {
        if (Iterator.IsNull)
        {
            Iterator = Ref.CalculateClosestPointOnPathData(position);
            corner = Ref.GetPoint(direction > 0 ? Iterator.NextIndex : Iterator.PreviousIndex);
            if (MathF.Abs(corner.X - position.X) > SamePlace || MathF.Abs(corner.Z - position.Z) > SamePlace)
                return true;
        }
        corner = default;
        // A loop without an extent has no corner to go to.
        for (var i = 0; i <= Ref.NumPoints && !Iterator.IsEnd; i++)
        {
            var (previous, next) = (Ref.Vertices.Get(Iterator.PreviousIndex), Ref.Vertices.Get(Iterator.NextIndex));
            var (from, to) = direction > 0 ? (previous.Position, next.Position) : (next.Position, previous.Position);
            var (offset, way) = (to - position, to - from);
            if (offset.X * way.X + offset.Z * way.Z < Reached)
            {
                Iterator = Ref.Next(Iterator, direction, loopable);
                continue;
            }
            Iterator.Progress = Mathematics.Dot(position - from, way) / Mathematics.Dot(way, way);
            var moved = Ref.Distance * Mathematics.Lerp(previous.Time, next.Time, Iterator.Progress);
            (Moved, Remain) = direction > 0 ? (moved, Ref.Distance - moved) : (Ref.Distance - moved, moved);
            corner = to;
            return true;
        }
        (Moved, Remain) = (Ref.Distance, 0);
        return false;
    }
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
