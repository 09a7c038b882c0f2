using Engine.Drawing;
using Engine.Maths;

namespace Game.Places;

/// <summary>Collects surfaces with plain colours into a mesh.</summary>
public sealed class Paint
{
    private readonly List<float3> _positions = [], _normals = [];
    private readonly List<float4> _colours = [];
    private readonly List<float2> _uv = [], _glow = [];
    private readonly List<int> _indices = [];

    /// <summary>
    /// Adds a flat surface that is visible from a direction. Without antialiasing, surfaces that are narrower than a pixel would look
    /// dotted, unless they blend with the lighting of the ground around them. The normal can differ from the surface's own, and the last
    /// value says how open it is to the sky.
    /// </summary>
    public void Face(
        ReadOnlySpan<float3> corners, float3 from, float4 colour, float glow = 0, float blends = 0, float3? normal = null, float open = 1)
    {
        var across = Mathematics.Cross(corners[1] - corners[0], corners[2] - corners[0]);
        if (Mathematics.Length(across) < 1e-7f)
            across = Mathematics.Cross(corners[2] - corners[0], corners[^1] - corners[0]);
        var isTurned = Mathematics.Dot(across, from) < 0;
        across = Mathematics.Normalise(isTurned ? -across : across);
        var first = _positions.Count;
        foreach (var corner in corners)
            Add(corner, normal ?? across, colour with { W = open }, GroundPicture.Plain, new(glow, blends));
        for (var i = 2; i < corners.Length; i++)
            _indices.AddRange(isTurned ? [first, first + i, first + i - 1] : [first, first + i - 1, first + i]);
    }

    /// <summary>
    /// Adds a stone of a ground's tile with a size of 2 x 2. Its corners are parts of that size, clockwise from above. The colours of the
    /// tile's corners are blended; they are given first left, then right, each from near to far.
    /// </summary>
    public void Stone(float3 middle, float2[] corners, ReadOnlySpan<float4> colours, float tone, float2 picture)
    {
        // Stones overlap a little. Some have more corners than their neighbours, which would leave visible gaps.
        const float overlap = 0.0025f;
        // Where they do, the lighter one is seen, in whatever order they are drawn.
        const float rise = 0.02f, highest = 1.1f;
        middle.Y += rise * (tone - highest);
        var first = _positions.Count;
        var centre = corners.Aggregate(float2.Zero, (sum, corner) => sum + corner / corners.Length);
        foreach (var corner in corners)
        {
            var wider = corner + new float2(MathF.Sign(corner.X - centre.X), MathF.Sign(corner.Y - centre.Y)) * overlap;
            var left = float4.Lerp(colours[0], colours[1], corner.Y);
            var right = float4.Lerp(colours[2], colours[3], corner.Y);
            Add(middle + new float3(wider.X * 2 - 1, 0, wider.Y * 2 - 1), float3.UnitY,
                (float4.Lerp(left, right, corner.X) * tone) with { W = 1 }, picture + corner * GroundPicture.TileSize, default);
        }
        for (var i = 2; i < corners.Length; i++)
            _indices.AddRange([first, first + i - 1, first + i]);
    }

    /// <summary>
    /// Adds a box that stands on a point. Its invisible underside is left out. In one direction less than a pixel of its side may be seen.
    /// </summary>
    public void Box(float3 place, float3 size, float4 colour, float glow = 0, float3 thin = default)
    {
        var middle = place + new float3(0, size.Y / 2, 0);
        foreach (var side in (ReadOnlySpan<float3>)[new(0, 1, 0), new(1, 0, 0), new(-1, 0, 0), new(0, 0, 1), new(0, 0, -1)])
        {
            var right = new float3(side.Y, side.Z, side.X);
            var up = Mathematics.Cross(side, right);
            Face([Corner(-1, -1), Corner(-1, 1), Corner(1, 1), Corner(1, -1)], side, colour, glow, blends: side == thin ? 1 : 0);

            float3 Corner(int u, int v) => middle + (side + right * u + up * v) * size / 2;
        }
    }

    /// <summary>
    /// Adds a flat stone of a tile's size with worn edges. Stones touch, and their edges are lit like themselves: gaps and shades that are
    /// thinner than a pixel would look dotted.
    /// </summary>
    public void Slab(float3 place, float height, float4 colour, float open = 1)
    {
        const float outer = 1, inner = outer - 0.05f;
        var rim = height - 0.04f;
        var edge = WornEdge(colour) * 0.92f;
        Face([At(-inner, height, -inner), At(-inner, height, inner), At(inner, height, inner), At(inner, height, -inner)],
            float3.UnitY, colour, open: open);
        for (var side = 0; side < 4; side++)
        {
            var outwards = Turned(0, 0, 1) - place;
            Face([Turned(-inner, height, inner), Turned(-outer, rim, outer), Turned(outer, rim, outer), Turned(inner, height, inner)],
                outwards + float3.UnitY, edge, blends: 1);
            Face([Turned(-outer, rim, outer), Turned(-outer, 0, outer), Turned(outer, 0, outer), Turned(outer, rim, outer)],
                outwards, colour, blends: 0.7f);

            float3 Turned(float u, float y, float v) => side switch
            {
                0 => At(u, y, -v),
                1 => At(v, y, u),
                2 => At(-u, y, v),
                _ => At(-v, y, -u),
            };
        }

        float3 At(float u, float y, float v) => place + new float3(u, y, v);
    }

    /// <summary>Adds a blade of grass, which is lit like the ground below it. It has only the side that faces the camera.</summary>
    public void Blade(float3 foot, float3 side, float3 tip, float4 colour, float3 eye) =>
        Face([foot - side, foot + side, tip], eye - foot, colour, normal: float3.UnitY);

    /// <summary>Adds tufts of three blades, which are denser where the noise is higher.</summary>
    public void Tufts(int count, float range, Func<float3, bool> grows, float4 dark, float4 light, float3 eye)
    {
        var random = new Random(5);
        for (var i = 0; i < count; i++)
        {
            float x = (random.NextSingle() * 2 - 1) * range, z = (random.NextSingle() * 2 - 1) * range;
            if (Noise.Clouds(x * 0.22f + 8, z * 0.22f) < 0.53f + 0.1f * random.NextSingle() || !grows(new(x, 0, -z)))
                continue;
            var colour = float4.Lerp(dark, light, random.NextSingle());
            for (var blade = 0; blade < 3; blade++)
            {
                var turn = random.NextSingle() * MathF.Tau;
                var height = 0.18f + 0.22f * random.NextSingle();
                var foot = new float3(x + MathF.Cos(turn * 3) * 0.08f, 0, -z - MathF.Sin(turn * 3) * 0.08f);
                var side = new float3(MathF.Cos(turn), 0, MathF.Sin(turn)) * 0.055f;
                Blade(foot, side, foot + new float3(MathF.Sin(turn * 3) * 0.12f, height, MathF.Cos(turn * 5) * 0.12f), colour, eye);
            }
        }
    }

    /// <summary>Adds the light of lamps to all flat surfaces near them.</summary>
    public void Shine(IReadOnlyCollection<GroundLamp> lamps)
    {
        // The light changes too quickly for the corners of a tile, so triangles are divided. Those larger than a tile don't need it.
        const float finest = 0.9f, largest = 3;
        var indices = _indices.ToArray();
        var first = _positions.Count;
        _indices.Clear();
        for (var i = 0; i < indices.Length; i += 3)
        {
            var a = indices[i];
            var b = indices[i + 1];
            var c = indices[i + 2];
            var middle = (_positions[a] + _positions[b] + _positions[c]) / 3;
            var longest = MathF.Max(
                (_positions[a] - _positions[b]).Length(),
                MathF.Max((_positions[b] - _positions[c]).Length(), (_positions[c] - _positions[a]).Length()));
            if (_normals[a].Y > 0.9f && _glow[a].X == 0 && longest < largest && lamps.Any(lamp => lamp.Reaches(middle, longest / 2)))
                Divide(a, b, c, Math.Max(1, (int)MathF.Ceiling(longest / finest)));
            else
                _indices.AddRange([a, b, c]);
        }
        for (var i = first; i < _positions.Count; i++)
            _glow[i] = _glow[i] with { X = -lamps.Sum(lamp => lamp.LightAt(_positions[i])) };
    }

    public Mesh MakeMesh(string name)
    {
        var mesh = new Mesh
        {
            Name = name,
            Positions = _positions.ToArray(),
            Normals = _normals.ToArray(),
            Colours = _colours.ToArray(),
            Uv = _uv.ToArray(),
            Uv2 = _glow.ToArray(),
        };
        mesh.SetIndices(_indices.ToArray());
        return mesh;
    }

    /// <summary>Replaces a triangle by smaller ones, with a number of them along each side.</summary>
    private void Divide(int a, int b, int c, int count)
    {
        var first = _positions.Count;
        for (var row = 0; row <= count; row++)
        {
            for (var column = 0; column <= row; column++)
            {
                var toB = (row - column) / (float)count;
                var toC = column / (float)count;
                var part = 1 - toB - toC;
                Add(
                    _positions[a] * part + _positions[b] * toB + _positions[c] * toC, _normals[a],
                    _colours[a] * part + _colours[b] * toB + _colours[c] * toC,
                    _uv[a] * part + _uv[b] * toB + _uv[c] * toC, _glow[a]);
                if (row == 0 || column == row)
                    continue;
                // The index of a row's first corner is the number of corners in the rows before it.
                var above = first + row * (row - 1) / 2 + column;
                var here = first + row * (row + 1) / 2 + column;
                _indices.AddRange([above, here, here + 1]);
                if (column > 0)
                    _indices.AddRange([above - 1, here, above]);
            }
        }
    }

    private void Add(float3 position, float3 normal, float4 colour, float2 uv, float2 glow)
    {
        _positions.Add(position);
        _normals.Add(normal);
        _colours.Add(colour);
        _uv.Add(uv);
        _glow.Add(glow);
    }

    /// <summary>The lighter colour of worn edges.</summary>
    private static float4 WornEdge(float4 colour) => colour * 1.28f + new float4(0.012f);
}

/// <summary>Collects beams and spots of light in the air, which fade towards their edges.</summary>
public sealed class LightPaint
{
    private readonly List<float3> _positions = [];
    private readonly List<float4> _colours = [];
    private readonly List<float2> _uv = [];

    public void Beam(float3 from, float3 to, float width, float4 atFrom, float4 atTo, float3 eye)
    {
        var side = Mathematics.Normalise(Mathematics.Cross(to - from, eye - (from + to) / 2)) * (width / 2);
        Square(from - side, from + side, to + side, to - side, atFrom, atTo, new(0, 0.5f), new(1, 0.5f));
    }

    public void Halo(float3 at, float radius, float4 colour, float3 eye)
    {
        var ahead = Mathematics.Normalise(eye - at);
        var right = Mathematics.Normalise(Mathematics.Cross(float3.UnitY, ahead)) * radius;
        var up = Mathematics.Normalise(Mathematics.Cross(ahead, right)) * radius;
        Square(at - right - up, at + right - up, at + right + up, at - right + up, colour, colour, default, float2.One);
    }

    public Mesh MakeMesh(string name) =>
        new() { Name = name, Positions = _positions.ToArray(), Colours = _colours.ToArray(), Uv = _uv.ToArray() };

    private void Square(float3 a, float3 b, float3 c, float3 d, float4 lower, float4 upper, float2 low, float2 high)
    {
        _positions.AddRange([a, b, c, c, d, a]);
        float4 first = lower with { W = 1 }, second = upper with { W = 1 };
        _colours.AddRange([first, first, second, second, second, first]);
        _uv.AddRange([low, new(high.X, low.Y), high, high, new(low.X, high.Y), low]);
    }
}

/// <summary>A lamp that lights the ground around it.</summary>
public readonly record struct GroundLamp(float3 Place, float Reach, float Strength)
{
    /// <summary>The largest difference in height between the lamp's foot and the lit ground.</summary>
    private const float Height = 0.9f;

    public bool Reaches(float3 place, float near) => (place - Place).Length() < Reach + near;

    public float LightAt(float3 place)
    {
        var part = MathF.Max(0, 1 - new float2(place.X - Place.X, place.Z - Place.Z).LengthSquared() / (Reach * Reach));
        return MathF.Abs(place.Y - Place.Y) < Height ? Strength * part * part : 0;
    }
}
