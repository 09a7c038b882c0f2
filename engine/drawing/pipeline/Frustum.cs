using Engine.Maths;

namespace Engine.Drawing;

/// <summary>The space that a view sees, as planes that look inwards.</summary>
internal readonly struct Frustum
{
    private readonly float4 _left, _right, _bottom, _top, _near, _far;

    public Frustum(in float4x4 viewProjection)
    {
        var rows = viewProjection.Transposed();
        _left = Unit(rows.c3 + rows.c0);
        _right = Unit(rows.c3 - rows.c0);
        _bottom = Unit(rows.c3 + rows.c1);
        _top = Unit(rows.c3 - rows.c1);
        _near = Unit(rows.c3 + rows.c2);
        _far = Unit(rows.c3 - rows.c2);
    }

    /// <summary>How far a point lies behind the near plane.</summary>
    public float DistanceOf(float3 point) => Side(_near, point);

    /// <summary>Whether a box that was carried to the world may be seen, and how far its middle is.</summary>
    public bool Sees((float3 Min, float3 Max) box, in float4x4 toWorld, out float distance)
    {
        var half = (box.Max - box.Min) * 0.5f;
        var middle = toWorld.Point(box.Min + half);
        distance = DistanceOf(middle);
        var x = toWorld.Direction(new(half.X, 0, 0));
        var y = toWorld.Direction(new(0, half.Y, 0));
        var z = toWorld.Direction(new(0, 0, half.Z));
        return IsInside(_left, middle, x, y, z) && IsInside(_right, middle, x, y, z) && IsInside(_bottom, middle, x, y, z)
            && IsInside(_top, middle, x, y, z) && IsInside(_near, middle, x, y, z) && IsInside(_far, middle, x, y, z);
    }

    private static bool IsInside(float4 plane, float3 middle, float3 x, float3 y, float3 z)
    {
        var normal = new float3(plane.X, plane.Y, plane.Z);
        var reach = MathF.Abs(Mathematics.Dot(normal, x)) + MathF.Abs(Mathematics.Dot(normal, y)) + MathF.Abs(Mathematics.Dot(normal, z));
        return Side(plane, middle) >= -reach;
    }

    private static float Side(float4 plane, float3 point) => plane.X * point.X + plane.Y * point.Y + plane.Z * point.Z + plane.W;

    private static float4 Unit(float4 plane) => plane * (1 / MathF.Sqrt(plane.X * plane.X + plane.Y * plane.Y + plane.Z * plane.Z));
}
