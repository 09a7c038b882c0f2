using Engine.Maths;
using Engine.Memory;

namespace Framework.World;

/// <summary>The space a path was drawn in.</summary>
public enum VertexPathSpace { xyz, xy, xz }

/// <summary>What happens beyond the ends of a path.</summary>
public enum PathEndInstruction { Loop, Reverse, Stop }

/// <summary>A corner of a path. Its time is the part of the path's length up to it, from 0 to 1.</summary>
public struct NativePathVertex
{
    public float3 Position;
    public float3 Normal;
    public float Time;

    /// <summary>Creates a corner on level ground.</summary>
    public static implicit operator NativePathVertex(float3 position) => new() { Position = position, Normal = float3.UnitY };

    /// <summary>A point between two corners.</summary>
    public static NativePathPoint Lerp(NativePathVertex a, NativePathVertex b, float time) => new()
    {
        Position = Mathematics.Lerp(a.Position, b.Position, time),
        Normal = Mathematics.Lerp(a.Normal, b.Normal, time),
        Forward = Mathematics.Normalise(b.Position - a.Position),
    };
}

/// <summary>A point on a path and the direction of travel there.</summary>
public struct NativePathPoint
{
    public float3 Position;
    public float3 Normal;
    public float3 Forward;

    public readonly Quaternion Rotation() => Mathematics.LookRotation(Mathematics.Normalise(Forward), Normal);
}

/// <summary>A position on a path: two neighbouring corners, and the progress from one to the other. The default is no position.</summary>
public struct VertexPathIterator(int prev, int next, float progress)
{
    public int PreviousIndex = prev;
    public int NextIndex = next;
    public float Progress = progress;

    public readonly bool IsNull => PreviousIndex == 0 && NextIndex == 0;

    /// <summary>Whether the position is beyond either end of the path.</summary>
    public readonly bool IsEnd => PreviousIndex == NextIndex && PreviousIndex != 0;
}

/// <summary>A path of corners, which jobs may read at the same time. Copies share the memory, which must be disposed once.</summary>
public unsafe struct NativeVertexPath : IDisposable
{
    public readonly VertexPathSpace Space;

    /// <summary>Whether the last corner is connected to the first.</summary>
    public readonly bool ClosedLoop;

    /// <summary>The authored length.</summary>
    public readonly float Distance;

    public UnmanagedArray<NativePathVertex> Vertices;

    public NativeVertexPath(VertexPathSpace space, float distance, bool closedLoop, ReadOnlySpan<NativePathVertex> vertices)
    {
        Space = space;
        Distance = distance;
        ClosedLoop = closedLoop;
        Vertices = new(vertices.Length, AllocatorKind.Persistent);
        vertices.CopyTo(new(Vertices.GetArray, vertices.Length));
    }

    /// <summary>Whether the path has too few corners to walk along.</summary>
    public readonly bool IsNull => Vertices.IsNull || Vertices.Count < 2;

    public readonly int NumPoints => Vertices.Count;

    /// <summary>Whether the position belongs to this path, or is beyond one of its ends.</summary>
    public readonly bool Has(VertexPathIterator iterator) =>
        iterator.IsEnd || (uint)iterator.PreviousIndex < (uint)NumPoints && (uint)iterator.NextIndex < (uint)NumPoints;

    public readonly NativeVertexPath Clone() => new(Space, Distance, ClosedLoop, new(Vertices.GetArray, NumPoints));

    /// <summary>Transforms the corners. The length and the times are kept.</summary>
    public readonly void Transform(float4x4 transVertex, Quaternion transNormal)
    {
        foreach (ref var vertex in new Span<NativePathVertex>(Vertices.GetArray, NumPoints))
        {
            vertex.Position = transVertex.Point(vertex.Position);
            vertex.Normal = Mathematics.Rotate(transNormal, vertex.Normal);
        }
    }

    public void Dispose() => Vertices.Dispose();

    public readonly float3 GetPoint(int index) => Vertices[index]->Position;

    public readonly NativePathPoint GetVertex(VertexPathIterator iterator) => iterator.IsNull
        ? throw new ArgumentException("It is nowhere on the path yet.", nameof(iterator))
        : Lerp(iterator);

    public readonly NativePathPoint GetVertexAtTime(float t, PathEndInstruction end) => Lerp(CalculatePercentOnPathData(t, end));

    public readonly NativePathPoint GetVertexAtDistance(float dst, PathEndInstruction end) => GetVertexAtTime(dst / Distance, end);

    public readonly NativePathPoint GetClosestVertexOnPath(float3 worldPoint) => Lerp(CalculateClosestPointOnPathData(worldPoint));

    /// <summary>The position at a part of the path's length.</summary>
    public readonly VertexPathIterator CalculatePercentOnPathData(float t, PathEndInstruction end)
    {
        t = Bound(t, end);
        var previous = 0;
        var next = NumPoints - 1;
        // The search must not start at an end, where it could stop at a single corner.
        var i = Math.Clamp(Mathematics.ToInt(MathF.Round(t * next)), 1, Math.Max(1, next - 1));
        while (next - previous > 1)
        {
            if (t <= Vertices.GetArray[i].Time)
                next = i;
            else
                previous = i;
            i = (next + previous) / 2;
        }
        var from = Vertices.GetArray[previous].Time;
        var duration = Vertices.GetArray[next].Time - from;
        return new(previous, next, duration == 0 ? 0 : Mathematics.Clamp((t - from) / duration, 0, 1));
    }

    /// <summary>The position that is nearest to a point. Among equal ones the first is taken.</summary>
    public readonly VertexPathIterator CalculateClosestPointOnPathData(float3 worldPoint)
    {
        var nearest = new VertexPathIterator();
        var best = float.MaxValue;
        var segments = ClosedLoop ? NumPoints : NumPoints - 1;
        for (var i = 0; i < segments; i++)
        {
            var next = (i + 1) % NumPoints;
            var from = GetPoint(i);
            var way = GetPoint(next) - from;
            var lengthSq = Mathematics.Dot(way, way);
            var progress = lengthSq == 0 ? 0 : Mathematics.Clamp(Mathematics.Dot(worldPoint - from, way) / lengthSq, 0, 1);
            var offset = from + way * progress - worldPoint;
            var distanceSq = Mathematics.Dot(offset, offset);
            if (distanceSq >= best)
                continue;
            best = distanceSq;
            nearest = new(i, next, progress);
        }
        return nearest;
    }

    /// <summary>The next part of the path, forwards with 1 and backwards with -1.</summary>
    public readonly VertexPathIterator Next(VertexPathIterator iterator, int direction, bool loopable)
    {
        var count = NumPoints;
        if (!loopable && iterator.PreviousIndex + direction < 0)
            return new(-1, -1, 0);
        if (!loopable && iterator.NextIndex + direction >= count)
            return new(count, count, 1);
        var previous = (count + direction + iterator.PreviousIndex) % count;
        var next = (count + direction + iterator.NextIndex) % count;
        return new(previous, next, direction < 1 ? 1 : 0);
    }

    /// <summary>
    /// The point that is reached after a distance, first to the next corner and then along the path, up to the last corner.
    /// </summary>
    public readonly float3 MoveFromCurrent(float3 position, VertexPathIterator iterator, float distance)
    {
        if (iterator.IsNull || iterator.IsEnd)
            return position;
        if (distance <= 0)
            return GetPoint(iterator.NextIndex);
        var from = position;
        for (var next = iterator.NextIndex; ; next++)
        {
            var target = GetPoint(next);
            var length = Mathematics.Length(target - from);
            if (length >= distance)
                return from + (target - from) * distance / length;
            if (next + 1 >= NumPoints)
                return target;
            distance -= length;
            from = target;
        }
    }

    private readonly NativePathPoint Lerp(VertexPathIterator iterator) =>
        NativePathVertex.Lerp(*Vertices[iterator.PreviousIndex], *Vertices[iterator.NextIndex], iterator.Progress);

    private static float Bound(float t, PathEndInstruction end)
    {
        switch (end)
        {
            case PathEndInstruction.Stop:
                return Mathematics.Clamp(t, 0, 1);
            case PathEndInstruction.Reverse:
                var there = t - MathF.Floor(t / 2) * 2;
                return 1 - MathF.Abs(there - 1);
            default:
                return (t < 0 ? t + MathF.Ceiling(-t) : t) % 1;
        }
    }
}
