using Engine.Drawing;
using Engine.Maths;

namespace Game.Places;

/// <summary>
/// Collects triangles of plain colours. Places are as a plan of the scene has them: x to the right, z towards the camera, corners
/// counter-clockwise from the front.
/// </summary>
public sealed class Paint
{
    private readonly List<float3> _positions = [], _normals = [];
    private readonly List<float4> _colours = [];
    private readonly List<float2> _glow = [];
    private readonly List<int> _indices = [];

    public static float3 ToWorld(float3 plan) => new(plan.X, plan.Y, -plan.Z);

    /// <summary>A normal can be given to what is lit otherwise than it stands, such as grass.</summary>
    public void Triangle(float3 a, float3 b, float3 c, float4 colour, float glow = 0, float3? normal = null) => Polygon([a, b, c], colour, glow, normal);

    /// <summary>What is narrower than a pixel is a dotted line where edges can't be smoothed, unless it is lit as the ground round it: 1 is quite so.</summary>
    public void Quad(float3 a, float3 b, float3 c, float3 d, float4 colour, float glow = 0, float blends = 0) => Polygon([a, b, c, d], colour, glow, null, blends);

    private void Polygon(ReadOnlySpan<float3> corners, float4 colour, float glow, float3? normal, float blends = 0)
    {
        var across = Mathematics.Cross(corners[2] - corners[0], corners[1] - corners[0]);
        if (Mathematics.Length(across) < 1e-7f)
            across = Mathematics.Cross(corners[^1] - corners[0], corners[2] - corners[0]);
        var first = _positions.Count;
        foreach (var corner in corners)
        {
            _positions.Add(ToWorld(corner));
            _normals.Add(normal ?? Mathematics.Normalise(new float3(-across.X, -across.Y, across.Z)));
            _colours.Add(colour with { W = 1 });
            _glow.Add(new(glow, blends));
        }
        for (var i = 2; i < corners.Length; i++)
            _indices.AddRange([first, first + i, first + i - 1]);
    }

    /// <summary>Without its underside, which nobody sees.</summary>
    public void Box(float x, float z, float width, float depth, float y, float height, float4 colour, float glow = 0)
    {
        float3 Corner(int a, int b, int c) => new(x + (a - 0.5f) * width, y + b * height, z + (c - 0.5f) * depth);
        Quad(Corner(0, 1, 0), Corner(0, 1, 1), Corner(1, 1, 1), Corner(1, 1, 0), colour, glow);
        Quad(Corner(0, 0, 1), Corner(1, 0, 1), Corner(1, 1, 1), Corner(0, 1, 1), colour, glow);
        Quad(Corner(1, 0, 0), Corner(0, 0, 0), Corner(0, 1, 0), Corner(1, 1, 0), colour, glow);
        Quad(Corner(1, 0, 1), Corner(1, 0, 0), Corner(1, 1, 0), Corner(1, 1, 1), colour, glow);
        Quad(Corner(0, 0, 0), Corner(0, 0, 1), Corner(0, 1, 1), Corner(0, 1, 0), colour, glow);
    }

    /// <summary>A flat stone with worn edges.</summary>
    public void Slab(float x, float z, float size, float height, float4 colour, float floor = 0)
    {
        const float worn = 0.05f;
        var (outer, inner, edge) = (size / 2, size / 2 - worn, WornEdge(colour) * 0.92f);
        Quad(At(-inner, height, -inner), At(-inner, height, inner), At(inner, height, inner), At(inner, height, -inner), colour);
        for (var side = 0; side < 4; side++)
        {
            Quad(Turned(-inner, height, inner), Turned(-outer, height - 0.04f, outer), Turned(outer, height - 0.04f, outer), Turned(inner, height, inner), edge, blends: side / 2);
            Quad(Turned(-outer, height - 0.04f, outer), Turned(-outer, 0, outer), Turned(outer, 0, outer), Turned(outer, height - 0.04f, outer), colour, blends: 0.7f);

            float3 Turned(float u, float y, float v) => side switch
            {
                0 => At(u, y, v),
                1 => At(v, y, -u),
                2 => At(-u, y, -v),
                _ => At(-v, y, u),
            };
        }

        float3 At(float u, float y, float v) => new(x + u, y + floor, z + v);
    }

    /// <summary>Tufts of three blades, thicker where the noise says so. They are lit as the ground that they stand on.</summary>
    public void Tufts(int count, float range, Func<float, float, bool> grows, float4 dark, float4 light, int seed, float3 viewer)
    {
        var random = new Random(seed);
        for (var i = 0; i < count; i++)
        {
            float x = (random.NextSingle() * 2 - 1) * range, z = (random.NextSingle() * 2 - 1) * range;
            if (Noise.Clouds(x * 0.22f + 8, z * 0.22f) < 0.53f + 0.1f * random.NextSingle() || !grows(x, z))
                continue;
            var colour = float4.Lerp(dark, light, random.NextSingle());
            for (var blade = 0; blade < 3; blade++)
            {
                var turn = random.NextSingle() * MathF.Tau;
                var height = 0.18f + 0.22f * random.NextSingle();
                var foot = new float3(x + MathF.Cos(turn * 3) * 0.08f, 0, z + MathF.Sin(turn * 3) * 0.08f);
                var side = new float3(MathF.Cos(turn), 0, MathF.Sin(turn)) * 0.055f;
                Blade(foot, side, foot + new float3(MathF.Sin(turn * 3) * 0.12f, height, MathF.Cos(turn * 5) * 0.12f), colour, viewer);
            }
        }
    }

    public void Blade(float3 foot, float3 side, float3 tip, float4 colour, float3 viewer)
    {
        // It has one side only: the one that is seen.
        if (Mathematics.Dot(Mathematics.Cross(side, tip - foot), viewer - foot) < 0)
            side = -side;
        Triangle(foot - side, foot + side, tip, colour, normal: float3.UnitY);
    }

    public Mesh MakeMesh(string name)
    {
        var mesh = new Mesh { Name = name, Positions = _positions.ToArray(), Normals = _normals.ToArray(), Colours = _colours.ToArray(), Uv2 = _glow.ToArray() };
        mesh.SetIndices(_indices.ToArray());
        return mesh;
    }

    /// <summary>The lighter tone of worn edges that catch the light.</summary>
    private static float4 WornEdge(float4 colour) => colour * 1.28f + new float4(0.012f);
}

/// <summary>Soft noise over the plan, between 0 and 1.</summary>
public static class Noise
{
    public static float At(float x, float z)
    {
        int ix = (int)MathF.Floor(x), iz = (int)MathF.Floor(z);
        float fx = x - ix, fz = z - iz;
        fx = fx * fx * (3 - 2 * fx);
        fz = fz * fz * (3 - 2 * fz);
        return Mathematics.Lerp(
            Mathematics.Lerp(Corner(ix, iz), Corner(ix + 1, iz), fx), Mathematics.Lerp(Corner(ix, iz + 1), Corner(ix + 1, iz + 1), fx), fz);
    }

    public static float Clouds(float x, float z) => At(x, z) * 0.55f + At(x * 2.1f + 7, z * 2.1f) * 0.3f + At(x * 4.3f, z * 4.3f + 3) * 0.15f;

    private static float Corner(int x, int z)
    {
        var hash = (uint)(x * 374761393 + z * 668265263);
        hash = (hash ^ hash >> 13) * 1274126177;
        return ((hash ^ hash >> 16) & 0xFFFF) / 65535f;
    }
}
