using Engine.Maths;

namespace Game.Places;

/// <summary>Paints ridges on the horizon, one behind the other.</summary>
public sealed class RidgeGround : GroundPart
{
    private const int Pieces = 80;
    private const float Length = 14;

    /// <summary>The distance and the height of each ridge, and a seed for its shape.</summary>
    public float3[] Ridges = [];

    public float4 Colour;

    public override void Paint(Ground into)
    {
        foreach (var ridge in Ridges)
        {
            for (var i = 0; i < Pieces; i++)
            {
                for (var row = 0; row < 2; row++)
                    into.Flat.Face([At(ridge, i, row), At(ridge, i + 1, row), At(ridge, i + 1, row + 1), At(ridge, i, row + 1)],
                        -float3.UnitZ, Colour);
            }
        }
    }

    private static float3 At(float3 ridge, int i, int row)
    {
        var distance = ridge.X;
        var height = ridge.Y;
        var seed = ridge.Z;
        var x = (i - Pieces / 2) * Length;
        var crest = height * (0.25f + Noise.Clouds(i * 0.21f + seed, seed));
        return row switch
        {
            0 => new(x, -2, distance - 40),
            1 => new(x, crest * 0.5f * (0.7f + 0.6f * Noise.At(i * 1.7f, seed)), distance - 18),
            _ => new(x, crest, distance),
        };
    }
}

/// <summary>A level surface with a shader of its own, and the shader's values by name.</summary>
public sealed class SurfaceGround : GroundPart
{
    public string Shader = "";
    public Dictionary<string, float4> Values = [];
    public float Height;

    /// <summary>The area, from x and z to x and z.</summary>
    public float4 Area;

    public override void Paint(Ground into) =>
        into.Surfaces.Add(new(Shader, [.. Values.Select(value => (value.Key, value.Value))],
            Height, [(new(Area.X, Area.Y), new(Area.Z, Area.W))]));
}

/// <summary>Paints beams of light in the air, such as that of a lighthouse. They fade towards their ends.</summary>
public sealed class BeamGround : GroundPart
{
    public float3 From, To;
    public float Width = 1, Strength = 1;
    public float4 Colour;

    public override void Paint(Ground into) => into.Beams.Beam(From, To, Width, Colour * Strength, default, into.Eye);
}

/// <summary>Paints the low sun on the waves: streaks of light about a line over the water, along which they become fewer.</summary>
public sealed class GlitterGround : GroundPart
{
    private const float Shortest = 0.8f, Longest = 3.6f;

    public float3 From, To;

    /// <summary>How far from the line the streaks lie at its beginning.</summary>
    public float Spread = 1;

    public int Count;
    public float Width = 0.25f, Strength = 1;
    public float4 Colour;

    public override void Paint(Ground into)
    {
        var random = new Random(5);
        var aside = Mathematics.Normalise(Mathematics.Cross(float3.UnitY, To - From));
        for (var i = 0; i < Count; i++)
        {
            var along = MathF.Pow(random.NextSingle(), 1.3f);
            var across = (random.NextSingle() * 2 - 1) * Spread * (1 - 0.6f * along);
            var middle = From + (To - From) * along + aside * across;
            var half = new float3(Mathematics.Lerp(Shortest, Longest, random.NextSingle()) / 2, 0, 0);
            var light = Colour * (Strength * (1 - 0.5f * along));
            into.Beams.Beam(middle, middle - half, Width, light, default, into.Eye);
            into.Beams.Beam(middle, middle + half, Width, light, default, into.Eye);
        }
    }
}

/// <summary>Paints smoke above a distant chimney, which widens and fades in the wind.</summary>
public sealed class PlumeGround : GroundPart
{
    private const int Puffs = 12;

    public float3[] From = [];
    public float4 Colour;
    public float Strength = 0.16f;

    public override void Paint(Ground into)
    {
        foreach (var from in From)
        {
            for (var i = 0; i < Puffs; i++)
                into.Beams.Halo(from + new float3(-i * i * 0.13f - i * 0.5f, i, 0),
                    1.1f + i * 0.42f, Colour * (Strength * (1 - i / (float)Puffs)), into.Eye);
        }
    }
}
