using Engine.Maths;

namespace Engine.Drawing.Models;

/// <summary>
/// A closed body of flat triangles. Its space is that of model files, where x points left of what looks along z; seen from outside a
/// triangle runs counter-clockwise.
/// </summary>
internal sealed class Solid
{
    /// <summary>A chamfer takes at most this part of the smallest measure.</summary>
    private const float LargestChamfer = 0.25f;

    /// <summary>A corner of a profile; the band above it may be a chamfer.</summary>
    private readonly record struct Ring(float Radius, float Height, bool IsEdge = false);

    public readonly record struct Triangle(float3 A, float3 B, float3 C, bool IsEdge);

    public List<Triangle> Triangles { get; } = [];

    public float Volume => Triangles.Sum(t => Mathematics.Dot(t.A, Mathematics.Cross(t.B, t.C))) / 6;

    /// <summary>Makes a box that stands on the ground. The top may be smaller or larger than the bottom.</summary>
    public static Solid Box(float3 size, float2 top, float chamfer, bool isWornBelow = true)
    {
        var solid = new Solid();
        var half = size / 2;
        var cut = MathF.Min(chamfer, MathF.Min(size.X, MathF.Min(size.Y, size.Z)) * LargestChamfer);

        // The corner on these sides as the face across the axis sees it: drawn back along the two others.
        float3 Corner(int axis, float3 sides)
        {
            var corner = sides * half;
            for (var other = 0; other < 3; other++)
            {
                if (other != axis && (isWornBelow || sides.Y > 0))
                    corner[other] -= sides[other] * cut;
            }
            return corner;
        }

        Span<float> signs = [-1, 1];
        for (var axis = 0; axis < 3; axis++)
        {
            int u = (axis + 1) % 3, v = (axis + 2) % 3;
            float3 Sides(float own, float first, float second)
            {
                var sides = float3.Zero;
                sides[axis] = own;
                sides[u] = first;
                sides[v] = second;
                return sides;
            }
            foreach (var side in signs)
            {
                solid.Outward(Corner(axis, Sides(side, -1, -1)), Corner(axis, Sides(side, 1, -1)),
                    Corner(axis, Sides(side, 1, 1)), Corner(axis, Sides(side, -1, 1)), false);
                if (cut <= 0)
                    continue;
                // The edge between this face and the next one round.
                foreach (var next in signs)
                    solid.Outward(Corner(axis, Sides(side, next, -1)), Corner(u, Sides(side, next, -1)),
                        Corner(u, Sides(side, next, 1)), Corner(axis, Sides(side, next, 1)), true);
            }
        }
        if (cut > 0)
        {
            foreach (var x in signs)
            {
                foreach (var y in signs)
                {
                    foreach (var z in signs)
                        solid.Outward(Corner(0, new(x, y, z)), Corner(1, new(x, y, z)), Corner(2, new(x, y, z)));
                }
            }
        }
        solid.Change(p =>
        {
            var up = p.Y / size.Y + 0.5f;
            return new(p.X * (1 + (top.X - 1) * up), p.Y + half.Y, p.Z * (1 + (top.Y - 1) * up));
        });
        return solid;
    }

    public static Solid Cone(float below, float above, float height, int sides, float chamfer, bool isWornBelow = true)
    {
        var cut = MathF.Min(chamfer, MathF.Min(height, MathF.Max(below, above)) * LargestChamfer);
        float RadiusAt(float y) => below + (above - below) * y / height;
        var profile = new List<Ring>();
        if (below > cut && isWornBelow)
            profile.AddRange([new(below - cut, 0, true), new(RadiusAt(cut), cut)]);
        else
            profile.Add(new(below, 0));
        if (above > cut)
            profile.AddRange([new(RadiusAt(height - cut), height - cut, true), new(above - cut, height)]);
        else
            profile.Add(new(above, height));
        return Turned(profile, sides);
    }

    /// <summary>Turns a profile of radii and heights round the y axis.</summary>
    public static Solid Lathe(float[][] profile, int sides) => Turned([.. profile.Select(point => new Ring(point[0], point[1]))], sides);

    private static Solid Turned(List<Ring> profile, int sides)
    {
        var solid = new Solid();
        float3 At(int ring, int side)
        {
            var angle = (side + 0.5f) * MathF.Tau / sides;
            return new(profile[ring].Radius * MathF.Sin(angle), profile[ring].Height, profile[ring].Radius * MathF.Cos(angle));
        }
        for (var ring = 0; ring + 1 < profile.Count; ring++)
        {
            for (var side = 0; side < sides; side++)
            {
                var (a, b, c, d) = (At(ring, side), At(ring, side + 1), At(ring + 1, side + 1), At(ring + 1, side));
                if (profile[ring].Radius > 0)
                    solid.Triangles.Add(new(a, b, c, profile[ring].IsEdge));
                if (profile[ring + 1].Radius > 0)
                    solid.Triangles.Add(new(a, c, d, profile[ring].IsEdge));
            }
        }
        var last = profile.Count - 1;
        if (profile[0].Radius == profile[last].Radius && profile[0].Height == profile[last].Height)
            return solid;
        for (var side = 1; side + 1 < sides; side++)
        {
            if (profile[0].Radius > 0)
                solid.Triangles.Add(new(At(0, 0), At(0, side + 1), At(0, side), false));
            if (profile[last].Radius > 0)
                solid.Triangles.Add(new(At(last, 0), At(last, side), At(last, side + 1), false));
        }
        return solid;
    }

    /// <summary>Makes a wedge that slopes down from the back to the front. The top may be flat at the back.</summary>
    public static Solid Wedge(float width, float height, float depth, float flat, float chamfer)
    {
        float2[] side = flat > 0
            ? [new(-depth / 2, 0), new(depth / 2, 0), new(depth / 2, height), new(depth / 2 - flat, height)]
            : [new(-depth / 2, 0), new(depth / 2, 0), new(depth / 2, height)];
        var solid = Extrude(side, width, chamfer);
        solid.Change(p => new(p.Z, p.Y, -p.X));
        return solid;
    }

    /// <summary>Gives an outline a depth, half of it to each side of z = 0.</summary>
    public static Solid Extrude(float2[] outline, float depth, float chamfer)
    {
        var solid = new Solid();
        var count = outline.Length;
        if (Enumerable.Range(0, count).Sum(i => Cross(outline[i], outline[(i + 1) % count])) < 0)
            Array.Reverse(outline);
        var cut = MathF.Min(chamfer, depth * LargestChamfer);
        var inner = new float2[count];
        for (var i = 0; i < count; i++)
        {
            var before = float2.Normalize(outline[i] - outline[(i + count - 1) % count]);
            var after = float2.Normalize(outline[(i + 1) % count] - outline[i]);
            float2 normal = new(-before.Y, before.X), both = normal + new float2(-after.Y, after.X);
            inner[i] = outline[i] + both * (cut / MathF.Max(0.35f, float2.Dot(both, normal)));
        }
        var z = depth / 2;
        for (var i = 0; i < count; i++)
        {
            var j = (i + 1) % count;
            float3 front = new(outline[i], z - cut), frontNext = new(outline[j], z - cut);
            float3 back = new(outline[i], cut - z), backNext = new(outline[j], cut - z);
            solid.Quad(back, backNext, frontNext, front, false);
            if (cut <= 0)
                continue;
            solid.Quad(front, frontNext, new(inner[j], z), new(inner[i], z), true);
            solid.Quad(new(inner[i], -z), new(inner[j], -z), backNext, back, true);
        }
        foreach (var (a, b, c) in CutEars(inner))
        {
            solid.Triangles.Add(new(new(a, z), new(b, z), new(c, z), false));
            solid.Triangles.Add(new(new(a, -z), new(c, -z), new(b, -z), false));
        }
        return solid;
    }

    /// <summary>Shifts each corner by up to this amount, by a hash of its place: the same shape is always rough in the same way.</summary>
    public void Roughen(float amount, int colourSeed, float placeSeed) => Change(p =>
    {
        int x = (int)MathF.Round(p.X * 500) + colourSeed, y = (int)MathF.Round(p.Y * 500), z = (int)MathF.Round(p.Z * 500);
        var hash = (uint)(x * 73856093 ^ y * 19349663 ^ z * 83492791) + (uint)placeSeed;
        float Next()
        {
            hash = (hash ^ hash >> 16) * 0x7feb352d;
            hash = (hash ^ hash >> 15) * 0x846ca68b;
            hash ^= hash >> 16;
            return hash / 4294967296f * 2 - 1;
        }
        return p + new float3(Next(), Next() * 0.7f, Next()) * amount;
    });

    private void Change(Func<float3, float3> corner)
    {
        for (var i = 0; i < Triangles.Count; i++)
        {
            var (a, b, c, isEdge) = Triangles[i];
            Triangles[i] = new(corner(a), corner(b), corner(c), isEdge);
        }
    }

    private void Quad(float3 a, float3 b, float3 c, float3 d, bool isEdge)
    {
        Triangles.Add(new(a, b, c, isEdge));
        Triangles.Add(new(a, c, d, isEdge));
    }

    /// <summary>Adds a quad of a body round the origin, turned so that it faces away from there.</summary>
    private void Outward(float3 a, float3 b, float3 c, float3 d, bool isEdge)
    {
        // Its diagonals have a direction also where two corners are one.
        if (Mathematics.Dot(Mathematics.Cross(c - a, d - b), a + c) < 0)
            (b, d) = (d, b);
        Quad(a, b, c, d, isEdge);
    }

    private void Outward(float3 a, float3 b, float3 c)
    {
        if (Mathematics.Dot(Mathematics.Cross(b - a, c - a), a + c) < 0)
            (b, c) = (c, b);
        Triangles.Add(new(a, b, c, true));
    }

    private static float Cross(float2 a, float2 b) => a.X * b.Y - a.Y * b.X;

    /// <summary>Fills an outline that runs counter-clockwise with triangles, cutting off one corner after another.</summary>
    private static IEnumerable<(float2, float2, float2)> CutEars(float2[] outline)
    {
        var left = outline.ToList();
        while (left.Count >= 3)
        {
            var ear = 0;
            while (!IsEar(left, ear))
            {
                if (++ear == left.Count)
                    throw new FormatException("the outline crosses itself");
            }
            yield return (left[(ear + left.Count - 1) % left.Count], left[ear], left[(ear + 1) % left.Count]);
            left.RemoveAt(ear);
        }
    }

    private static bool IsEar(List<float2> outline, int corner)
    {
        var (a, b, c) = (outline[(corner + outline.Count - 1) % outline.Count], outline[corner], outline[(corner + 1) % outline.Count]);
        if (outline.Count == 3)
            return true;
        if (Cross(b - a, c - a) <= 1e-9f)
            return false;
        return !outline.Exists(p =>
            p != a && p != b && p != c && Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 && Cross(a - c, p - c) >= 0);
    }
}
