/*
 * Paints a hill as a grid of uneven triangles and plants blades of grass on part of it. HeightAt
 * is the smooth shape that both steps and the lamp rely on; Uneven adds small shifts for the grid
 * only. The hill goes into the raised mesh and the blades into the flat one, and Ground.MakeMeshes
 * later applies the lamp to both.
 */
namespace Game.Places;

/// <summary>Paints a grassy hill above a lake, which rises towards the camera.</summary>
public sealed class HillGround : GroundPart
{
    private const float Step = 1.1f;

    public float4 Moss, DarkGrass, DryGrass;

    /// <summary>The number of attempts to place a tuft of grass.</summary>
    public int Tufts;

    /// <summary>The areas without grass: x, z and the radius.</summary>
    public float3[] Bare = [];

    /// <summary>The position of the lamp that lights the grass.</summary>
    public float2 Lamp;

    public override void Paint(Ground into)
    {
        for (var x = -46f; x < 46; x += Step)
        {
            for (var z = -12f; z > -65; z -= Step)
            {
                var colour = Moss * (0.85f + 0.3f * Noise.Clouds(x * 0.3f, -z * 0.3f));
                // Neighbouring cells work out a shared corner from the same x and z, so the
                // shifted corners still meet without gaps.
                float3 a = Uneven(x, z), b = Uneven(x, z - Step), c = Uneven(x + Step, z - Step), d = Uneven(x + Step, z);
                into.Raised.Face([a, b, c], float3.UnitY, colour);
                into.Raised.Face([a, c, d], float3.UnitY, colour);
            }
        }
        Plant(into);
        into.Lamps.Add(new(new(Lamp.X, HeightAt(Lamp.X, Lamp.Y), Lamp.Y), 3, 1.2f));
    }

    /// <summary>The height of the hill at a point.</summary>
    public static float HeightAt(float x, float z)
    {
        // The rise goes from 0 at the foot to 1 at the top and is then eased at both ends: 0.25
        // becomes about 0.16. It also scales the bumps below, so the foot stays level at -2.
        var rise = Math.Clamp((-z - 14 - 5 * Noise.Clouds(x * 0.03f, 2)) / 38, 0, 1);
        rise = rise * rise * (3 - 2 * rise);
        return -2 + rise * 15.2f + (MathF.Max(0, -x - 14) * 0.1f + Noise.Clouds(x * 0.11f + 4, -z * 0.11f) * 1.5f) * rise;
    }

    private static float3 Uneven(float x, float z)
    {
        x += (Noise.At(x * 1.7f, -z * 2.3f) - 0.5f) * 0.6f;
        z -= (Noise.At(x * 2.9f + 9, -z * 1.3f) - 0.5f) * 0.6f;
        return new(x, HeightAt(x, z) + 0.22f * Noise.At(x * 1.3f, -z * 1.9f), z);
    }

    private void Plant(Ground into)
    {
        var random = new Random(4);
        for (var i = 0; i < Tufts; i++)
        {
            // The chance to keep a tuft depends on its distance from x = 0.5: 6 percent within 2
            // units, about 41 percent at 5 units, and certain from 8 units on.
            float x = -13 + random.NextSingle() * 26, z = -43 - random.NextSingle() * 15, growth = Noise.Clouds(x * 0.3f + 8, -z * 0.3f);
            // The lower centre of the picture stays empty.
            if (growth < 0.42f + 0.2f * random.NextSingle()
                || random.NextSingle() > 0.06f + MathF.Pow(Math.Clamp((MathF.Abs(x - 0.5f) - 2) / 6, 0, 1), 1.5f))
                continue;
            // Scaling z by 0.6 stretches the bare area: a radius of 3 reaches 5 units along z.
            if (Array.Exists(Bare, bare => new float2(x - bare.X, (z - bare.Y) * 0.6f).Length() < bare.Z))
                continue;
            var foot = new float3(x, HeightAt(x, z) + 0.05f, z);
            var colour = float4.Lerp(DarkGrass, DryGrass, random.NextSingle() * 0.7f) * 0.9f;
            for (var blade = 0; blade < 3; blade++)
            {
                var turn = random.NextSingle() * MathF.Tau;
                var height = 0.1f + 0.2f * random.NextSingle() + (growth - 0.42f) * 0.5f;
                var tip = foot + new float3(MathF.Sin(turn * 3) * 0.1f, height, MathF.Cos(turn * 5) * 0.1f);
                var side = new float3(MathF.Cos(turn), 0, MathF.Sin(turn)) * 0.03f;
                into.Flat.Blade(foot, side, tip, colour, into.Eye);
            }
        }
    }
}
