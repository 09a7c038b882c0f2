using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>Whether a path lies in the world as authored, or relative to the entity that has it.</summary>
public enum VertexPathType { StaticGlobal, StaticLocal, DynamicLocal }

/// <summary>A path that an entity offers to others.</summary>
public struct VertexPathComponent : IEntityBufferElement
{
    public VertexPathType Type;
    public NativeVertexPath Value;

    /// <summary>Whether the path is disposed with the entity. Other paths belong to their configs.</summary>
    public readonly bool IsOwned => Type != VertexPathType.StaticGlobal;
}

/// <summary>The path that an entity follows, and its progress. Saves hold the struct byte by byte.</summary>
public struct VertexPathRefComponent : IEntityComponent
{
    /// <summary>
    /// A corner counts as reached when the way to it, projected on the path and multiplied by the length of that part, is shorter. In
    /// square units.
    /// </summary>
    private const float Reached = 0.1f;
    private const float SamePlace = 0.0001f;

    /// <summary>The accepted distance from a corner for entities that find their own ways.</summary>
    private const float CornerExtent = 0.5f;

    /// <summary>The entity that has the path.</summary>
    public EntityAbbr RefEntity;

    /// <summary>The index among the entity's paths; below 0 for any of them.</summary>
    public int RefIndex;

    /// <summary>The path, which shares its corners with the entity's. It is invalid in saves.</summary>
    public NativeVertexPath Ref;
    public VertexPathIterator Iterator;

    /// <summary>The distance from the end where the entity began.</summary>
    public float Moved;

    /// <summary>The distance to the end of the path.</summary>
    public float Remain;

    /// <summary>
    /// Finds the next corner, starting at the nearest point on the path, and updates the progress. False at the end of the path.
    /// </summary>
    /// <param name="position">The entity's position.</param>
    /// <param name="direction">1 for forwards, -1 for backwards.</param>
    /// <param name="loopable">Whether the entity goes on from the last corner to the first.</param>
    /// <param name="corner">The position of the corner.</param>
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
        // The number of steps is limited: in a loop of zero length, every corner counts as reached.
        for (var i = 0; i <= Ref.NumPoints && !Iterator.IsEnd; i++)
        {
            var (previous, next) = (Ref.Vertices.Get(Iterator.PreviousIndex), Ref.Vertices.Get(Iterator.NextIndex));
            var (from, to) = direction > 0 ? (previous, next) : (next, previous);
            var (offset, way) = (to.Position - position, to.Position - from.Position);
            if (offset.X * way.X + offset.Z * way.Z < Reached)
            {
                Iterator = Ref.Next(Iterator, direction, loopable);
                continue;
            }
            Iterator.Progress = Mathematics.Dot(position - from.Position, way) / Mathematics.Dot(way, way);
            var moved = Ref.Distance * Mathematics.Lerp(from.Time, to.Time, Iterator.Progress);
            (Moved, Remain) = direction > 0 ? (moved, Ref.Distance - moved) : (Ref.Distance - moved, moved);
            corner = to.Position;
            return true;
        }
        Moved = Ref.Distance;
        Remain = 0;
        return false;
    }

    /// <summary>
    /// Sends an entity that finds its own way to the next corner once it has reached the last one. False at the end of the path.
    /// </summary>
    /// <param name="position">The entity's position.</param>
    /// <param name="direction">1 for forwards, -1 for backwards.</param>
    /// <param name="speed">The speed in units per second, also for an entity that is under way.</param>
    /// <param name="walk">The way that the entity finds.</param>
    /// <param name="task">The id of the walk to the corner, or 0 before the first one.</param>
    public bool WalkOn(float3 position, int direction, float speed, ref PathFindingComponent walk, ref int task)
    {
        if (Iterator.IsEnd)
            return false;
        if (!Iterator.IsNull)
        {
            // A resting entity keeps the way that was found.
            if (walk.IsMoving(task))
            {
                walk.SetSpeed(speed);
                return true;
            }
            // It stops shortly before the corner, which FindCorner alone would give again.
            if (walk.IsMovingFinished(task))
                Iterator = Ref.Next(Iterator, direction, Ref.ClosedLoop);
        }
        if (!FindCorner(position, direction, Ref.ClosedLoop, out var corner))
            return false;
        task = walk.FindPath(new(corner, CornerExtent), speed, new(float.NaN));
        return true;
    }
}

[Flags]
public enum VertexPathPatrolOptions { Loopable = 1 }

/// <summary>Makes an entity walk along its path, once or in a loop.</summary>
public struct VertexPathPatrol : IEntityComponent
{
    public VertexPathPatrolOptions Options;

    /// <summary>The speed along the path. Below 0 the entity walks backwards.</summary>
    public float Speed;

    public readonly bool HasOptions(VertexPathPatrolOptions options) => (Options & options) != 0;
}
