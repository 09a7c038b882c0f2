using Engine.Content;
using Engine.Maths;

namespace Engine.Drawing.Models;

/// <summary>How many triangles a model has: ever fewer.</summary>
public enum ModelDetail
{
    Full,
    /// <summary>Without soft shades, and with bevelled edges only where light falls on them from above.</summary>
    Hard,
    /// <summary>Without soft shades and bevelled edges.</summary>
    Plain,
}

/// <summary>
/// Reads models that are written as a list of simple shapes. Their x axis points left of what looks along z, so that everything is
/// mirrored on the way in.
/// </summary>
public static class TextModel
{
    private const int MostSides = 256;

    /// <summary>The most triangles of one shape with its copies. A slip in a number must not fill the memory.</summary>
    private const int MostTriangles = 100_000;

    /// <summary>The largest distance from the middle of a part, in units. Large faces are looked at in many places.</summary>
    private const float Farthest = 400;

    private const float SmallestWorn = 0.25f;

    public static ModelData Parse(string name, AuthoredValue file, Palette palette, ModelDetail detail = ModelDetail.Full)
    {
        var record = RecordReader.ReadFile<Model>(file);
        var places = file["parts"] ?? throw file.Error("a model has parts");
        var parts = new List<ModelPart>();
        foreach (var (one, place) in record.parts.Zip(places.Items))
        {
            var parent = one.parent is null ? -1 : parts.FindIndex(part => part.Name == one.parent);
            if (one.parent is not null && parent < 0)
                throw place.Error($"{one.name} hangs on {one.parent}, which has to stand before it");
            var turn = Mathematics.FromEuler(one.rotate);
            var part = new ModelPart(one.name, parent, Mirror(one.at) * record.scale,
                new(turn.X, -turn.Y, -turn.Z, turn.W), float3.One);
            for (var i = 0; i < one.shapes.Length; i++)
            {
                var shape = one.shapes[i];
                try { AddCopies(part, IsWorn(shape, detail) ? shape : shape with { chamfer = 0 }, record.scale, palette, detail); }
                catch (Exception error) when (error is FormatException or IndexOutOfRangeException)
                {
                    throw place["shapes"]!.Items[i].Error($"a shape of {one.name} can't be made: {error.Message}", error);
                }
            }
            parts.Add(part);
        }
        return Occlusion.Bake(new(name, parts), detail == ModelDetail.Full ? Occlusion.MostRounds : 0);
    }

    /// <summary>The edges of small things can't be told from their faces in quick pictures.</summary>
    private static bool IsWorn(Shape shape, ModelDetail detail) => detail switch
    {
        ModelDetail.Full => true,
        ModelDetail.Hard => (shape.box ?? shape.prism ?? shape.cone ?? shape.wedge)?.Min() > SmallestWorn,
        _ => false,
    };

    private static void AddCopies(ModelPart part, Shape shape, float scale, Palette palette, ModelDetail detail)
    {
        if (shape.sides > MostSides)
            throw new FormatException($"it has {shape.sides} sides; {MostSides} are the most");
        var solid = MakeSolid(shape, isWornBelow: detail == ModelDetail.Full);
        if (shape.rough > 0)
            solid.Roughen(shape.rough, shape.color.Length * 31, shape.at is var at ? at.X * 977 + at.Z * 613 + 5000 : 0);
        if (solid.Volume < -1e-6f)
            throw new FormatException("it is inside out");

        var (face, edge) = (palette.Find(shape.color, false), palette.Find(shape.color, shape.glow == 0));
        var place = float4x4.Transformation(shape.at, Mathematics.FromEuler(shape.rotate), shape.scale);
        var (rows, step) = shape.row is null ? (1, default) : ((int)shape.row[0], new float3(shape.row.AsSpan(1)));
        if ((double)rows * shape.ring * Math.Max(solid.Triangles.Count, 1) > MostTriangles)
            throw new FormatException($"it has too many copies: {rows} in a row, {shape.ring} in a ring");
        for (var row = 0; row < rows; row++)
        {
            foreach (var side in Mirrors(shape.mirror))
            {
                for (var turn = 0; turn < shape.ring; turn++)
                {
                    var round = Mathematics.AxisAngle(new(0, 1, 0), turn * MathF.Tau / shape.ring);
                    var copy = float4x4.Transformation(default, round, side)
                        * float4x4.Transformation(step * row, Quaternion.Identity, float3.One) * place;
                    foreach (var (a, b, c, isEdge) in solid.Triangles)
                        Add(part, Mirror(copy.Point(a)) * scale, Mirror(copy.Point(b)) * scale,
                            Mirror(copy.Point(c)) * scale, isEdge ? edge : face, shape.glow, IsMirrored(copy));
                }
            }
        }
    }

    private static void Add(ModelPart part, float3 a, float3 b, float3 c, float2 uv, float glow, bool wasMirrored)
    {
        // Counter-clockwise in the file, and the mirror of the way in changes nothing of that as seen: here it has to be clockwise.
        if (!wasMirrored)
            (b, c) = (c, b);
        // Numbers that are too large for a float have become infinite, or none at all.
        if (!(Mathematics.Length(a) <= Farthest))
            throw new FormatException($"it reaches farther than {Farthest} units");
        var normal = Mathematics.Cross(b - a, c - a);
        if (Mathematics.Length(normal) < 1e-7f)
            return;
        normal = Mathematics.Normalise(normal);
        foreach (var corner in (ReadOnlySpan<float3>)[a, b, c])
        {
            part.Indices.Add(part.Positions.Count);
            part.Positions.Add(corner);
            part.Normals.Add(normal);
            part.Uv.Add(uv);
            part.Glow.Add(glow);
            part.Occlusion.Add(1);
        }
    }

    private static Solid MakeSolid(Shape shape, bool isWornBelow)
    {
        var primitives = (ReadOnlySpan<object?>)[shape.box, shape.prism, shape.cone, shape.wedge, shape.lathe, shape.extrude];
        var count = 0;
        foreach (var primitive in primitives)
            count += primitive is null ? 0 : 1;
        if (count != 1)
            throw new FormatException($"it needs one primitive and has {count}");
        return shape switch
        {
            { box: [var width, var height, var depth] } =>
                Solid.Box(new(width, height, depth),
                    shape.top is { Length: > 0 } top ? new(top[0], top[^1]) : float2.One, shape.chamfer, isWornBelow),
            { prism: [var radius, var height] } => Solid.Cone(radius, radius, height, shape.sides, shape.chamfer, isWornBelow),
            { cone: [var below, var above, var height] } => Solid.Cone(below, above, height, shape.sides, shape.chamfer, isWornBelow),
            { wedge: [var width, var height, var depth] } =>
                Solid.Wedge(width, height, depth, shape.top is [var flat, ..] ? flat : 0, shape.chamfer),
            { lathe: { } profile } => Solid.Lathe(profile, shape.sides),
            { extrude: { } outline } =>
                Solid.Extrude([.. outline.Select(point => new float2(point[0], point[1]))], shape.depth, shape.chamfer),
            _ => throw new FormatException("its primitive has the wrong count of numbers"),
        };
    }

    private static float3[] Mirrors(string? mirror) => mirror switch
    {
        null => [float3.One],
        "x" => [float3.One, new(-1, 1, 1)],
        "z" => [float3.One, new(1, 1, -1)],
        "xz" => [float3.One, new(-1, 1, 1), new(1, 1, -1), new(-1, 1, -1)],
        _ => throw new FormatException($"it can't be mirrored by '{mirror}'"),
    };

    private static float3 Mirror(float3 p) => new(-p.X, p.Y, p.Z);

    private static bool IsMirrored(in float4x4 m)
    {
        var (x, y, z) = (m.Direction(new(1, 0, 0)), m.Direction(new(0, 1, 0)), m.Direction(new(0, 0, 1)));
        return Mathematics.Dot(x, Mathematics.Cross(y, z)) < 0;
    }

    /// <summary>A model as authors write it, with the names of its fields.</summary>
    internal sealed class Model
    {
        public int2 tiles;
        public Part[] parts = [];
        public float scale = 1;
        /// <summary>What the model is, for authors.</summary>
        public string about = "";
        /// <summary>The address of the clips that move it.</summary>
        public string? clips;
    }

    /// <summary>One without shapes is only a place.</summary>
    internal sealed class Part
    {
        public string name = "";
        /// <summary>The name of the part on which it hangs.</summary>
        public string? parent;
        public float3 at, rotate;
        public Shape[] shapes = [];
    }

    /// <summary>
    /// One of the first six fields says what it is: all but the last two of these kinds stand on their place and grow upwards.
    /// </summary>
    internal sealed record Shape
    {
        /// <summary>Width, height and depth.</summary>
        public float[]? box;
        /// <summary>The radius of the corners, and the height.</summary>
        public float[]? prism;
        /// <summary>The radius below and above, and the height.</summary>
        public float[]? cone;
        /// <summary>Width, height at the back, and depth; it slopes to the front.</summary>
        public float[]? wedge;
        /// <summary>Radius and height of each point, from the bottom up the outside; ending where it began, it is a ring.</summary>
        public float[][]? lathe;
        /// <summary>The x and y of each corner.</summary>
        public float[][]? extrude;
        /// <summary>The number of sides of round shapes.</summary>
        public int sides = 8;
        /// <summary>The depth of an extruded shape, half to each side.</summary>
        public float depth = 0.2f;
        /// <summary>The size of a box's top against its bottom, in x and z; of a wedge, how deep its top is flat.</summary>
        public float[]? top;
        public float3 at;
        /// <summary>In degrees about x, y and z.</summary>
        public float3 rotate;
        public float3 scale = float3.One;
        /// <summary>A name in palette.json.</summary>
        public string color = "";
        /// <summary>How much of its colour it gives off.</summary>
        public float glow;
        /// <summary>How wide its edges are worn.</summary>
        public float chamfer = 0.05f;
        /// <summary>By how much corners are shifted, for rock and leaves.</summary>
        public float rough;
        /// <summary>Copies it across the middle of the part: "x", "z" or "xz".</summary>
        public string? mirror;
        /// <summary>How many copies stand round the middle of the part.</summary>
        public int ring = 1;
        /// <summary>How many copies stand in a row, and the way from each to the next.</summary>
        public float[]? row;
    }
}
