using System.Text.Json;
using System.Text.Json.Serialization;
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

    private static readonly JsonSerializerOptions Options = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true,
    };

    /// <summary>An error names the model, the part and the shape.</summary>
    public static ModelData Parse(string name, string json, Palette palette, ModelDetail detail = ModelDetail.Full)
    {
        FileRecord file;
        try { file = JsonSerializer.Deserialize<FileRecord>(json, Options)!; }
        catch (JsonException error) { throw new FormatException($"The model '{name}' can't be read: {error.Message}", error); }

        var parts = new List<ModelPart>();
        foreach (var record in file.Parts)
        {
            var parent = record.Parent is null ? -1 : parts.FindIndex(part => part.Name == record.Parent);
            if (record.Parent is not null && parent < 0)
                throw new FormatException(
                    $"The model '{name}', part '{record.Name}': its parent '{record.Parent}' has to stand before it.");
            var turn = Mathematics.FromEuler(Vector(record.Rotate, 0));
            var part = new ModelPart(record.Name, parent, Mirror(Vector(record.At, 0)) * file.Scale,
                new(turn.X, -turn.Y, -turn.Z, turn.W), float3.One);
            for (var i = 0; i < record.Shapes?.Length; i++)
            {
                try
                {
                    AddCopies(part, IsWorn(record.Shapes[i], detail) ? record.Shapes[i] : record.Shapes[i] with { Chamfer = 0 },
                        file.Scale, palette, detail);
                }
                catch (Exception error) when (error is FormatException or IndexOutOfRangeException)
                {
                    throw new FormatException($"The model '{name}', part '{record.Name}', shape {i + 1}: {error.Message}.", error);
                }
            }
            parts.Add(part);
        }
        return Occlusion.Bake(new(name, parts), detail == ModelDetail.Full ? Occlusion.MostRounds : 0);
    }

    /// <summary>The edges of small things can't be told from their faces in quick pictures.</summary>
    private static bool IsWorn(ShapeRecord shape, ModelDetail detail) => detail switch
    {
        ModelDetail.Full => true,
        ModelDetail.Hard => (shape.Box ?? shape.Prism ?? shape.Cone ?? shape.Wedge)?.Min() > SmallestWorn,
        _ => false,
    };

    private static void AddCopies(ModelPart part, ShapeRecord shape, float scale, Palette palette, ModelDetail detail)
    {
        if (shape.Sides > MostSides)
            throw new FormatException($"it has {shape.Sides} sides; {MostSides} are the most");
        var solid = MakeSolid(shape, isWornBelow: detail == ModelDetail.Full);
        if (shape.Rough > 0)
            solid.Roughen(shape.Rough, shape.Color.Length * 31, Vector(shape.At, 0) is var at ? at.X * 977 + at.Z * 613 + 5000 : 0);
        if (solid.Volume < -1e-6f)
            throw new FormatException("it is inside out");

        var (face, edge) = (palette.Find(shape.Color, false), palette.Find(shape.Color, shape.Glow == 0));
        var place = float4x4.Transformation(Vector(shape.At, 0), Mathematics.FromEuler(Vector(shape.Rotate, 0)), Vector(shape.Scale, 1));
        var (rows, step) = shape.Row is null ? (1, default) : ((int)shape.Row[0], new float3(shape.Row.AsSpan(1)));
        if ((double)rows * shape.Ring * Math.Max(solid.Triangles.Count, 1) > MostTriangles)
            throw new FormatException($"it has too many copies: {rows} in a row, {shape.Ring} in a ring");
        for (var row = 0; row < rows; row++)
        {
            foreach (var side in Mirrors(shape.Mirror))
            {
                for (var turn = 0; turn < shape.Ring; turn++)
                {
                    var round = Mathematics.AxisAngle(new(0, 1, 0), turn * MathF.Tau / shape.Ring);
                    var copy = float4x4.Transformation(default, round, side)
                        * float4x4.Transformation(step * row, Quaternion.Identity, float3.One) * place;
                    foreach (var (a, b, c, isEdge) in solid.Triangles)
                        Add(part, Mirror(copy.Point(a)) * scale, Mirror(copy.Point(b)) * scale,
                            Mirror(copy.Point(c)) * scale, isEdge ? edge : face, shape.Glow, IsMirrored(copy));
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

    private static Solid MakeSolid(ShapeRecord shape, bool isWornBelow)
    {
        var primitives = (ReadOnlySpan<object?>)[shape.Box, shape.Prism, shape.Cone, shape.Wedge, shape.Lathe, shape.Extrude];
        var count = 0;
        foreach (var primitive in primitives)
            count += primitive is null ? 0 : 1;
        if (count != 1)
            throw new FormatException($"it needs one primitive and has {count}");
        return shape switch
        {
            { Box: [var width, var height, var depth] } =>
                Solid.Box(new(width, height, depth),
                    shape.Top is { Length: > 0 } top ? new(top[0], top[^1]) : float2.One, shape.Chamfer, isWornBelow),
            { Prism: [var radius, var height] } => Solid.Cone(radius, radius, height, shape.Sides, shape.Chamfer, isWornBelow),
            { Cone: [var below, var above, var height] } => Solid.Cone(below, above, height, shape.Sides, shape.Chamfer, isWornBelow),
            { Wedge: [var width, var height, var depth] } =>
                Solid.Wedge(width, height, depth, shape.Top is [var flat, ..] ? flat : 0, shape.Chamfer),
            { Lathe: { } profile } => Solid.Lathe(profile, shape.Sides),
            { Extrude: { } outline } =>
                Solid.Extrude([.. outline.Select(point => new float2(point[0], point[1]))], shape.Depth, shape.Chamfer),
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

    private static float3 Vector(float[]? numbers, float otherwise) => numbers is null ? new(otherwise) : new(numbers);

    private static float3 Mirror(float3 p) => new(-p.X, p.Y, p.Z);

    private static bool IsMirrored(in float4x4 m)
    {
        var (x, y, z) = (m.Direction(new(1, 0, 0)), m.Direction(new(0, 1, 0)), m.Direction(new(0, 0, 1)));
        return Mathematics.Dot(x, Mathematics.Cross(y, z)) < 0;
    }

    private sealed record FileRecord(string About, int[] Tiles, PartRecord[] Parts, float Scale = 1)
    {
        [JsonPropertyName("$guid")]
        public string? Guid { get; init; }
        [JsonPropertyName("$address")]
        public string? Address { get; init; }
        /// <summary>The address of the clips that move it.</summary>
        public string? Clips { get; init; }
    }

    /// <summary>A part as authors write it. One without shapes is only a place.</summary>
    private sealed record PartRecord(
        string Name, ShapeRecord[]? Shapes = null, string? Parent = null, float[]? At = null, float[]? Rotate = null);

    /// <summary>
    /// A shape as authors write it. One of the first six fields says what it is: all but the last two of these kinds stand on their place
    /// and grow upwards.
    /// </summary>
    private sealed record ShapeRecord
    {
        /// <summary>Width, height and depth.</summary>
        public float[]? Box { get; init; }
        /// <summary>The radius of the corners, and the height.</summary>
        public float[]? Prism { get; init; }
        /// <summary>The radius below and above, and the height.</summary>
        public float[]? Cone { get; init; }
        /// <summary>Width, height at the back, and depth; it slopes to the front.</summary>
        public float[]? Wedge { get; init; }
        /// <summary>Radius and height of each point, from the bottom up the outside; ending where it began, it is a ring.</summary>
        public float[][]? Lathe { get; init; }
        /// <summary>The x and y of each corner.</summary>
        public float[][]? Extrude { get; init; }
        /// <summary>The number of sides of round shapes.</summary>
        public int Sides { get; init; } = 8;
        /// <summary>The depth of an extruded shape, half to each side.</summary>
        public float Depth { get; init; } = 0.2f;
        /// <summary>The size of a box's top against its bottom, in x and z; of a wedge, how deep its top is flat.</summary>
        public float[]? Top { get; init; }
        public float[]? At { get; init; }
        /// <summary>In degrees about x, y and z.</summary>
        public float[]? Rotate { get; init; }
        public float[]? Scale { get; init; }
        /// <summary>A name in palette.json.</summary>
        public required string Color { get; init; }
        /// <summary>How much of its colour it gives off.</summary>
        public float Glow { get; init; }
        /// <summary>How wide its edges are worn.</summary>
        public float Chamfer { get; init; } = 0.05f;
        /// <summary>By how much corners are shifted, for rock and leaves.</summary>
        public float Rough { get; init; }
        /// <summary>Copies it across the middle of the part: "x", "z" or "xz".</summary>
        public string? Mirror { get; init; }
        /// <summary>How many copies stand round the middle of the part.</summary>
        public int Ring { get; init; } = 1;
        /// <summary>How many copies stand in a row, and the way from each to the next.</summary>
        public float[]? Row { get; init; }
    }
}
