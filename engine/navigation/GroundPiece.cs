using Engine.Maths;

namespace Engine.Navigation;

/// <summary>
/// A flat convex piece of ground, and how one walks on from it. Seen from above, with x to the right and z ahead, its corners run
/// against the clock.
/// </summary>
internal sealed class GroundPiece
{
    /// <summary>Edges that lie this close to each other meet.</summary>
    private const float Gap = 0.01f;

    /// <summary>The highest step between two pieces that an agent takes.</summary>
    private const float HighestStep = 0.4f;

    private readonly float3 _normal;
    private readonly float3 _middle;

    public GroundPiece(float3[] points, int agentType, int area)
    {
        // Points on a straight edge would cut the way to a neighbour in two.
        Corners = [.. points.Where((_, i) => TurnAt(points, i) != 0)];
        AgentType = agentType;
        AreaBit = 1 << area;
        foreach (var corner in Corners)
            _middle += corner / Corners.Length;
        for (var i = 0; i < Corners.Length; i++)
            _normal += Mathematics.Cross(Corners[i] - _middle, Corners[(i + 1) % Corners.Length] - _middle);
        // The cross product of two edges that turn left, seen from above, points down.
        if (_normal.Y > 0)
        {
            Array.Reverse(Corners);
            _normal = -_normal;
        }
        (Lowest, Highest) = FindBox(Corners);
    }

    /// <summary>Makes a piece out of what is left of another one.</summary>
    private GroundPiece(float3[] corners, GroundPiece whole)
    {
        Corners = corners;
        AgentType = whole.AgentType;
        AreaBit = whole.AreaBit;
        _normal = whole._normal;
        _middle = whole._middle;
        (Lowest, Highest) = FindBox(corners);
    }

    /// <summary>The number of this piece. It is never used again, so that locations on removed ground are recognised.</summary>
    public long Number { get; set; }
    public int AgentType { get; }
    public int AreaBit { get; }
    public float3[] Corners { get; }
    public float3 Lowest { get; }
    public float3 Highest { get; }
    public List<Portal> Portals { get; } = [];

    /// <summary>Whether it is a small rest between obstacles, cut off from all other ground.</summary>
    public bool IsPocket { get; set; }

    /// <summary>The area as seen from above.</summary>
    public float Area
    {
        get
        {
            var area = 0f;
            for (var i = 2; i < Corners.Length; i++)
                area += Cross(Corners[i - 1] - Corners[0], Corners[i] - Corners[0]) / 2;
            return area;
        }
    }

    /// <summary>The lowest and the highest coordinates.</summary>
    public static (float3 Lowest, float3 Highest) FindBox(IEnumerable<float3> points)
    {
        var (lowest, highest) = (new float3(float.PositiveInfinity), new float3(float.NegativeInfinity));
        foreach (var point in points)
        {
            lowest = float3.Min(lowest, point);
            highest = float3.Max(highest, point);
        }
        return (lowest, highest);
    }

    /// <summary>The area that two directions span on the ground: above 0 when b lies to the left of a, seen from above.</summary>
    public static float Cross(float3 a, float3 b) => a.X * b.Z - a.Z * b.X;

    /// <summary>The turn at a corner of an outline: above 0 for one to the left, and 0 on a straight edge.</summary>
    public static float TurnAt(float3[] points, int index)
    {
        var before = points[(index + points.Length - 1) % points.Length];
        var point = points[index];
        var next = points[(index + 1) % points.Length];
        return MathF.Round(Cross(point - before, next - point), 3);
    }

    public float HeightAt(float3 point) =>
        _middle.Y - (_normal.X * (point.X - _middle.X) + _normal.Z * (point.Z - _middle.Z)) / _normal.Y;

    /// <summary>How far the point lies outside the box around this piece, along each axis.</summary>
    public float3 DistanceFromBox(float3 point) => float3.Max(float3.Max(Lowest - point, point - Highest), default);

    /// <summary>The place on this piece that is nearest, seen from above.</summary>
    public float3 FindNearest(float3 point)
    {
        var nearest = point;
        var shortest = float.PositiveInfinity;
        var isInside = true;
        for (var i = 0; i < Corners.Length; i++)
        {
            var (a, edge) = (Corners[i], Corners[(i + 1) % Corners.Length] - Corners[i]);
            if (Cross(edge, point - a) >= 0)
                continue;
            isInside = false;
            var part = ((point.X - a.X) * edge.X + (point.Z - a.Z) * edge.Z) / (edge.X * edge.X + edge.Z * edge.Z);
            var onEdge = a + edge * Mathematics.Clamp(part, 0, 1);
            var distance = DistanceSquared(onEdge, point);
            if (distance < shortest)
            {
                nearest = onEdge;
                shortest = distance;
            }
        }
        return isInside ? point with { Y = HeightAt(point) } : nearest;
    }

    /// <summary>The squared distance as seen from above.</summary>
    public static float DistanceSquared(float3 a, float3 b) => (a.X - b.X) * (a.X - b.X) + (a.Z - b.Z) * (a.Z - b.Z);

    public bool IsBeside(GroundPiece other)
    {
        var gap = new float3(Gap, HighestStep, Gap);
        return AgentType == other.AgentType && !IsApart(Lowest - gap, Highest + gap, other.Lowest, other.Highest);
    }

    /// <summary>Opens the way to another piece, and back, where their edges meet.</summary>
    public void Connect(GroundPiece other)
    {
        if (!IsBeside(other))
            return;
        for (var i = 0; i < Corners.Length; i++)
        {
            var a = Corners[i];
            var edge = Corners[(i + 1) % Corners.Length] - a;
            var length = MathF.Sqrt(edge.X * edge.X + edge.Z * edge.Z);
            if (length <= Gap)
                continue;
            for (var j = 0; j < other.Corners.Length; j++)
            {
                var (c, d) = (other.Corners[j], other.Corners[(j + 1) % other.Corners.Length]);
                if (MathF.Abs(Cross(edge, c - a)) > Gap * length || MathF.Abs(Cross(edge, d - a)) > Gap * length)
                    continue;
                // The other one's edge runs the other way.
                var (first, last) = (MathF.Max(0, PartOf(d)), MathF.Min(1, PartOf(c)));
                if ((last - first) * length <= Gap)
                    continue;
                var (right, left) = (a + edge * first, a + edge * last);
                if (MathF.Abs(other.HeightAt((right + left) / 2) - (right.Y + left.Y) / 2) > HighestStep)
                    continue;
                Portals.Add(new(other, left, right));
                other.Portals.Add(new(this, right, left));
                return;
            }

            float PartOf(float3 point) => ((point.X - a.X) * edge.X + (point.Z - a.Z) * edge.Z) / (length * length);
        }
    }

    public bool Touches(Hole hole, float agentRadius, float agentHeight) => !IsApart(
        Lowest - new float3(agentRadius, 0, agentRadius),
        Highest + new float3(agentRadius, agentHeight, agentRadius), hole.Lowest, hole.Highest);

    /// <summary>Adds what a hole leaves of this piece: the piece itself where they don't overlap.</summary>
    public void Subtract(Hole hole, float agentRadius, List<GroundPiece> into)
    {
        var rest = Corners;
        var before = into.Count;
        foreach (var (normal, distance) in hole.Sides)
        {
            var (outside, inside) = Split(rest, normal, distance + agentRadius);
            if (inside == null)
            {
                into.RemoveRange(before, into.Count - before);
                into.Add(this);
                return;
            }
            if (outside != null)
                into.Add(new(outside, this));
            rest = inside;
        }
    }

    private static bool IsApart(float3 lowestA, float3 highestA, float3 lowestB, float3 highestB) =>
        lowestA.X > highestB.X || lowestA.Y > highestB.Y || lowestA.Z > highestB.Z
        || lowestB.X > highestA.X || lowestB.Y > highestA.Y || lowestB.Z > highestA.Z;

    /// <summary>Cuts along a line. A side that is thinner than the gap which edges bridge is left out.</summary>
    private static (float3[]? Outside, float3[]? Inside) Split(float3[] corners, float3 normal, float distance)
    {
        var (outside, inside) = (new List<float3>(corners.Length + 1), new List<float3>(corners.Length + 1));
        var (furthestOut, furthestIn) = (0f, 0f);
        for (var i = 0; i < corners.Length; i++)
        {
            var (a, b) = (corners[i], corners[(i + 1) % corners.Length]);
            var (atA, atB) = (Mathematics.Dot(normal, a) - distance, Mathematics.Dot(normal, b) - distance);
            furthestOut = MathF.Max(furthestOut, atA);
            furthestIn = MathF.Min(furthestIn, atA);
            if (atA >= 0)
                outside.Add(a);
            if (atA <= 0)
                inside.Add(a);
            if (atA * atB >= 0)
                continue;
            var cut = a + (b - a) * (atA / (atA - atB));
            outside.Add(cut);
            inside.Add(cut);
        }
        return (furthestOut > Gap / 2 ? [.. outside] : null, furthestIn < -Gap / 2 ? [.. inside] : null);
    }
}

/// <summary>The part of an edge over which one walks to another piece, as the walker sees its ends.</summary>
internal readonly record struct Portal(GroundPiece To, float3 Left, float3 Right)
{
    /// <summary>The nearest place on the portal, seen from above.</summary>
    public float3 FindNearest(float3 point)
    {
        var edge = Left - Right;
        return Right + edge * Mathematics.Clamp(Mathematics.Dot(point - Right, edge) / Mathematics.Dot(edge, edge), 0, 1);
    }

    /// <summary>The place where a walker crosses the portal who keeps as close as possible to a straight line.</summary>
    public float3 Cross(float3 from, float3 to)
    {
        var edge = Left - Right;
        var (before, behind) = (GroundPiece.Cross(edge, from - Right), GroundPiece.Cross(edge, to - Right));
        // Who has to come back later takes the nearest place.
        if (before * behind >= 0)
            return FindNearest(from);
        return FindNearest(from + (to - from) * (before / (before - behind)));
    }
}

/// <summary>A convex hole in the ground: seen from above, what lies within the distance along every one of these normals.</summary>
internal sealed class Hole
{
    /// <summary>The squared distance below which two points are the same corner.</summary>
    private const float SamePoint = 1e-6f;

    /// <summary>The smallest hole that holds all of these points.</summary>
    public Hole(List<float3> points)
    {
        (Lowest, Highest) = GroundPiece.FindBox(points);

        // From the leftmost point on, each next corner is the one that leaves all others on its left.
        var first = points.MinBy(point => (point.X, point.Z));
        var corner = first;
        while (Sides.Count < points.Count)
        {
            var next = corner;
            foreach (var point in points)
            {
                var turn = GroundPiece.Cross(next - corner, point - corner);
                if (GroundPiece.DistanceSquared(corner, point) > SamePoint
                    && (turn < 0 || turn == 0 && GroundPiece.DistanceSquared(corner, point) > GroundPiece.DistanceSquared(corner, next)))
                    next = point;
            }
            if (next == corner)
                break;
            AddSide(Mathematics.Normalise(new float3(next.Z - corner.Z, 0, corner.X - next.X)), next);
            corner = next;
            if (GroundPiece.DistanceSquared(corner, first) <= SamePoint)
                break;
        }
        // A wall without a thickness has ends too.
        if (Sides.Count < 3)
        {
            AddSide(float3.UnitX, Highest);
            AddSide(float3.UnitZ, Highest);
            AddSide(-float3.UnitX, Lowest);
            AddSide(-float3.UnitZ, Lowest);
        }
        // A quarter turn from side to side: the rest then cuts off small corners only, across which no way has to lead.
        var step = Math.Max(1, Sides.Count / 4);
        Sides = [.. Enumerable.Range(0, Sides.Count).OrderBy(i => i % step).Select(i => Sides[i])];
    }

    public List<(float3 Normal, float Distance)> Sides { get; } = [];
    public float3 Lowest { get; }
    public float3 Highest { get; }

    private void AddSide(float3 normal, float3 point) => Sides.Add((normal, Mathematics.Dot(normal, point)));
}
