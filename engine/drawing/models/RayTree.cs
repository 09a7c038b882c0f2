using Engine.Maths;

namespace Engine.Drawing.Models;

/// <summary>Triangles in nested boxes, so that a ray meets few of them.</summary>
public sealed class RayTree
{
    private const int LeafSize = 4;

    /// <summary>A distance beyond the size of any model or place.</summary>
    private const float Beyond = 1000;

    /// <summary>Units between the places at which a triangle is looked at.</summary>
    private const float Spacing = 1;

    /// <summary>Either some triangles, or two nodes: the one behind it in the list and the one named.</summary>
    private readonly record struct Node(float3 Min, float3 Max, int First, int Count);

    private readonly (float3 A, float3 B, float3 C)[] _triangles;
    private readonly Node[] _nodes;

    public RayTree((float3 A, float3 B, float3 C)[] triangles)
    {
        _triangles = triangles;
        var nodes = new List<Node>();
        if (triangles.Length > 0)
            Build(0, triangles.Length, nodes);
        _nodes = [.. nodes];
    }

    /// <summary>Whether some of a triangle, which may be one of these, is seen from far away in one of the directions.</summary>
    public bool Shows(float3 a, float3 b, float3 c, ReadOnlySpan<float3> directions)
    {
        var middle = (a + b + c) / 3;
        var above = Mathematics.Normalise(Mathematics.Cross(b - a, c - a)) * 0.001f;
        if (Shows(middle + above, directions))
            return true;
        var longest = MathF.Max(Mathematics.Length(b - a), MathF.Max(Mathematics.Length(c - b), Mathematics.Length(a - c)));
        var steps = Math.Max(2, (int)MathF.Ceiling(longest / Spacing));
        for (var i = 0; i <= steps; i++)
        {
            for (var j = 0; j <= steps - i; j++)
            {
                var point = a + (b - a) * (i / (float)steps) + (c - a) * (j / (float)steps);
                // What touches the border would hide it.
                if (Shows(Mathematics.Lerp(point, middle, 0.1f) + above, directions))
                    return true;
            }
        }
        return false;
    }

    private bool Shows(float3 point, ReadOnlySpan<float3> directions)
    {
        foreach (var direction in directions)
        {
            if (Reach(point, direction, Beyond, isAnyEnough: true) >= Beyond)
                return true;
        }
        return false;
    }

    /// <summary>The distance to the nearest triangle, or to any that is met, or the limit.</summary>
    public float Reach(float3 origin, float3 direction, float limit, bool isAnyEnough = false)
    {
        var far = limit;
        if (_nodes.Length == 0)
            return limit;
        var inverse = float3.One / direction;
        Span<int> waiting = stackalloc int[64];
        var count = 0;
        var current = 0;
        while (true)
        {
            ref readonly var node = ref _nodes[current];
            if (IsMet(node, origin, inverse, limit))
            {
                if (node.Count == 0)
                {
                    waiting[count++] = node.First;
                    current++;
                    continue;
                }
                foreach (ref readonly var triangle in _triangles.AsSpan(node.First, node.Count))
                    limit = Meet(triangle.A, triangle.B, triangle.C, origin, direction, limit);
            }
            if (count == 0 || isAnyEnough && limit < far)
                return limit;
            current = waiting[--count];
        }
    }

    private static bool IsMet(in Node node, float3 origin, float3 inverse, float limit)
    {
        float3 near = (node.Min - origin) * inverse, far = (node.Max - origin) * inverse;
        float3 enter = float3.MinNative(near, far), leave = float3.MaxNative(near, far);
        var first = enter.X > enter.Y ? enter.X : enter.Y;
        first = first > enter.Z ? first : enter.Z;
        var last = leave.X < leave.Y ? leave.X : leave.Y;
        last = last < leave.Z ? last : leave.Z;
        return last >= 0 && first <= last && first <= limit;
    }

    /// <summary>The distance to the triangle where it is nearer than the limit.</summary>
    private static float Meet(float3 a, float3 b, float3 c, float3 origin, float3 direction, float limit)
    {
        float3 ab = b - a, ac = c - a;
        var across = Mathematics.Cross(direction, ac);
        var volume = Mathematics.Dot(ab, across);
        if (MathF.Abs(volume) < 1e-10f)
            return limit;
        var scale = 1 / volume;
        var from = origin - a;
        var u = Mathematics.Dot(from, across) * scale;
        if (u is < 0 or > 1)
            return limit;
        var other = Mathematics.Cross(from, ab);
        var v = Mathematics.Dot(direction, other) * scale;
        if (v < 0 || u + v > 1)
            return limit;
        var distance = Mathematics.Dot(ac, other) * scale;
        return distance > 0 && distance < limit ? distance : limit;
    }

    private void Build(int first, int count, List<Node> nodes)
    {
        float3 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (var (a, b, c) in _triangles.AsSpan(first, count))
        {
            min = float3.Min(min, float3.Min(a, float3.Min(b, c)));
            max = float3.Max(max, float3.Max(a, float3.Max(b, c)));
        }
        var place = nodes.Count;
        nodes.Add(new(min, max, first, count));
        if (count <= LeafSize)
            return;
        var size = max - min;
        var axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
        _triangles.AsSpan(first, count).Sort((a, b) => (a.A + a.B + a.C)[axis].CompareTo((b.A + b.B + b.C)[axis]));
        Build(first, count / 2, nodes);
        nodes[place] = new(min, max, nodes.Count, 0);
        Build(first + count / 2, count - count / 2, nodes);
    }
}
