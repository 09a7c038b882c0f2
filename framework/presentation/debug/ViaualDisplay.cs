using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Maths;

namespace Framework.Presentation;

/// <summary>A batch of debug lines, which is drawn when it is disposed. Only one is open at a time.</summary>
public readonly struct ViaualDisplay : IDisposable
{
    /// <summary>The part of an arrow's length that its head takes.</summary>
    private const float Head = 0.1f;

    /// <summary>Normals that are shorter aren't drawn.</summary>
    private const float ShortestNormal = 0.01f;

    private static readonly Mesh Lines = new() { Name = "Debug lines" };
    private static readonly CommandList Commands = new("Debug lines");
    private static readonly List<float3> Ends = [], OtherEnds = [];
    private static readonly List<float2> Sides = [];
    private static readonly List<int> Indices = [];

    private readonly Material _material;

    public ViaualDisplay(VisualDebugDisplay display, Material material, float4 colour)
    {
        Display = display;
        _material = material;
        _material.SetColour(VisualDebug.s_Color, colour);
    }

    public VisualDebugDisplay Display { get; }

    /// <summary>Changes the colour of the lines that follow.</summary>
    public void SetColor(float4 colour)
    {
        Dispose();
        _material.SetColour(VisualDebug.s_Color, colour);
    }

    public void Dispose()
    {
        if (Ends.Count > 0 && VisualDebug.Frame is { } frame)
        {
            Lines.Clear();
            Lines.Positions = CollectionsMarshal.AsSpan(Ends);
            Lines.Normals = CollectionsMarshal.AsSpan(OtherEnds);
            Lines.Uv = CollectionsMarshal.AsSpan(Sides);
            Lines.SetIndices(CollectionsMarshal.AsSpan(Indices));
            Commands.Clear();
            Commands.DrawMesh(Lines, float4x4.Identity, _material);
            frame.Submit(Commands);
        }
        Ends.Clear();
        OtherEnds.Clear();
        Sides.Clear();
        Indices.Clear();
    }

    public void Line(float3 posA, float3 posB)
    {
        if ((Display & VisualDebugDisplay.GL) == 0)
            return;
        var first = Ends.Count;
        Ends.AddRange([posA, posA, posB, posB]);
        OtherEnds.AddRange([posB, posB, posA, posA]);
        // Seen from the other end, left is right.
        Sides.AddRange([new(-1, 0), new(1, 0), new(1, 0), new(-1, 0)]);
        Indices.AddRange([first, first + 1, first + 2, first + 2, first + 1, first + 3]);
    }

    public static float3 AnyPerpendicular(float3 dir)
    {
        var n = dir / Mathematics.Length(dir);
        var t = Mathematics.Normalise(n + new float3(1.21f, 0, 3.38f));
        return Mathematics.Normalise(n * Mathematics.Dot(n, t) - t);
    }

    public void Arrow(float3 from, float3 to)
    {
        Line(from, to);
        var way = to - from;
        var length = Mathematics.Length(way);
        if (length == 0)
            return;
        var neck = from + way * (1 - Head);
        var beside = AnyPerpendicular(way) * (Head * length);
        Line(neck + beside, to);
        Line(neck - beside, to);
    }

    /// <summary>Draws an arc round an axis.</summary>
    /// <param name="position">The middle of the circle.</param>
    /// <param name="axis">The direction round which it runs.</param>
    /// <param name="facedir">The direction from the middle of the circle to that of the arc.</param>
    /// <param name="radius">The radius.</param>
    /// <param name="angle">The whole angle in radians.</param>
    public void Circle(float3 position, float3 axis, float3 facedir, float radius, float angle)
    {
        var steps = (int)(angle * 2);
        for (var side = -1; side <= 1; side += 2)
        {
            var last = position + facedir * radius;
            for (var i = 1; i <= steps; i++)
            {
                var next = position + Mathematics.Rotate(Mathematics.AxisAngle(axis, side * angle / steps / 2 * i), facedir) * radius;
                Line(last, next);
                last = next;
            }
        }
    }

    /// <param name="position">The middle, and in w the radius.</param>
    public void Sphere(float4 position)
    {
        var middle = new float3(position.X, position.Y, position.Z);
        Circle(middle, float3.UnitZ, float3.UnitY, position.W, MathF.Tau);
        Circle(middle, float3.UnitY, float3.UnitX, position.W, MathF.Tau);
        Circle(middle, float3.UnitX, float3.UnitY, position.W, MathF.Tau);
    }

    /// <summary>Draws a rectangle round its middle, with its normal if it has one.</summary>
    public void Plane(float3 position, float3 right, float3 up, float2 size, float3 normal)
    {
        DrawNormal(position, normal);
        var (x, y) = (right * (size.X / 2), up * (size.Y / 2));
        Line(position - x - y, position - x + y);
        Line(position - x + y, position + x + y);
        Line(position + x + y, position + x - y);
        Line(position + x - y, position - x - y);
    }

    public void Cube(float3 position, float3 size, Quaternion rotation) => Cube(
        position, size, Mathematics.Rotate(rotation, float3.UnitX), Mathematics.Rotate(rotation, float3.UnitZ),
        Mathematics.Rotate(rotation, float3.UnitY), bNormal: false);

    /// <param name="position">The middle.</param>
    /// <param name="size">Along right, up and forward.</param>
    /// <param name="right">The direction of x.</param>
    /// <param name="forward">The direction of z.</param>
    /// <param name="up">The direction of y.</param>
    /// <param name="bNormal">Whether an arrow shows the outside of each face.</param>
    public void Cube(float3 position, float3 size, float3 right, float3 forward, float3 up, bool bNormal)
    {
        var (x, y, z) = (right * (size.X / 2), up * (size.Y / 2), forward * (size.Z / 2));
        Plane(position - y, right, forward, new(size.X, size.Z), bNormal ? -up : default);
        Plane(position + y, right, forward, new(size.X, size.Z), bNormal ? up : default);
        foreach (var corner in (ReadOnlySpan<float3>)[-x - z, -x + z, x + z, x - z])
            Line(position - y + corner, position + y + corner);
        if (!bNormal)
            return;
        Arrow(position + x, position + x + right);
        Arrow(position - x, position - x - right);
        Arrow(position + z, position + z + forward);
        Arrow(position - z, position - z - forward);
    }

    public void Triangle(float3 pos0, float3 pos1, float3 pos2, float3 normal)
    {
        DrawNormal((pos0 + pos1 + pos2) / 3, normal);
        Line(pos0, pos1);
        Line(pos1, pos2);
        Line(pos2, pos0);
    }

    /// <summary>Draws a cylinder, or a slice of one with the lines from its middle to its edge.</summary>
    /// <param name="bottom">The middle of its bottom.</param>
    /// <param name="rotation">The rotation.</param>
    /// <param name="r">The radius.</param>
    /// <param name="h">The height.</param>
    /// <param name="offsetAngle">The degrees by which the middle of the slice is turned away from the front.</param>
    /// <param name="range">The whole angle of the slice in radians.</param>
    public void Cylinder(float3 bottom, Quaternion rotation, float r, float h, float offsetAngle, float range)
    {
        var up = Mathematics.Rotate(rotation, new(0, h, 0));
        var steps = Math.Max(1, (int)(range * 2));
        for (var side = -1; side <= 1; side += 2)
        {
            var last = bottom;
            for (var i = 0; i <= steps; i++)
            {
                var angle = offsetAngle * Mathematics.DegreesToRadians + side * range / steps / 2 * i;
                var next = bottom + Mathematics.Rotate(rotation, new(Mathematics.Sin(angle), 0, Mathematics.Cos(angle))) * r;
                if (i > 0 || side > 0)
                {
                    Line(last, next);
                    Line(last + up, next + up);
                }
                if (i % 2 == 0)
                    Line(next, next + up);
                last = next;
            }
        }
    }

    private void DrawNormal(float3 position, float3 normal)
    {
        if (Mathematics.Length(normal) > ShortestNormal)
            Arrow(position, position + normal);
    }
}
