/*
 * Collects coloured triangles for one mesh of light. Each shape ends in Triangle, which converts
 * plan places to world places and stores three positions with three colours. Shapes fade because
 * their outer corners are black. Beam, Flash and Pool also need the eye, in plan coordinates like
 * their other arguments. Call MakeMesh last, since it takes only what has been added by then.
 */
using Engine.Drawing;
using Engine.Maths;

namespace Game.Places;

/// <summary>Sheets of added light that fade towards their edges: trails, beams, rings and flashes. Places are as on the plan.</summary>
public sealed class LightSheets(float3 eye)
{
    private readonly List<float3> _positions = [];
    private readonly List<float4> _colours = [];

    public void Triangle(float3 a, float3 b, float3 c, float4 atA, float4 atB, float4 atC)
    {
        _positions.AddRange([Paint.ToWorld(a), Paint.ToWorld(b), Paint.ToWorld(c)]);
        _colours.AddRange([atA with { W = 1 }, atB with { W = 1 }, atC with { W = 1 }]);
    }

    public void Beam(float3 a, float3 b, float width, float4 atA, float4 atB)
    {
        // The side is at right angles to both the beam and the line of sight, which turns the
        // sheet towards the eye. A beam without length, or one pointing straight at the eye, has
        // no such direction.
        var side = Mathematics.Normalise(Mathematics.Cross(b - a, eye - (a + b) / 2)) * (width / 2);
        foreach (var edge in (ReadOnlySpan<float3>)[side, -side])
        {
            Triangle(a, b, b + edge, atA, atB, default);
            Triangle(a, b + edge, a + edge, atA, default, default);
        }
    }

    public void Flash(float3 at, float size, float4 colour, int spikes = 0, float turn = 0)
    {
        const int sides = 16;
        const float narrow = 0.13f;
        var ahead = Mathematics.Normalise(eye - at);
        var right = Mathematics.Normalise(Mathematics.Cross(float3.UnitY, ahead));
        var up = Mathematics.Cross(ahead, right);
        for (var i = 0; i < sides; i++)
            Triangle(at + ahead * 0.4f, Round(i * MathF.Tau / sides, size), Round((i + 1) * MathF.Tau / sides, size), colour, default, default);
        for (var i = 0; i < spikes; i++)
        {
            var angle = turn + i * MathF.Tau / spikes;
            // The remainder varies the lengths without a random number: the first four spikes
            // reach 1.2, 1.69, 1.48 and 1.27 times the size.
            var length = size * (1.2f + 0.7f * (i * 37 % 10 / 10f));
            Triangle(Round(angle - narrow, size * 0.25f), Round(angle + narrow, size * 0.25f), Round(angle, length), colour * 0.9f, colour * 0.9f, default);
        }

        float3 Round(float angle, float radius) => at + ahead * 0.4f + (right * MathF.Cos(angle) + up * MathF.Sin(angle)) * radius;
    }

    public void Ring(float3 at, float radius, float width, float4 colour)
    {
        const int sides = 40;
        for (var i = 0; i < sides; i++)
        {
            // The light fades further inwards than outwards: radius 2 and width 0.5 give edges at
            // 1.5 and 2.2.
            foreach (var edge in (ReadOnlySpan<float>)[radius - width, radius + width * 0.4f])
            {
                Triangle(Round(i, radius), Round(i + 1, radius), Round(i + 1, edge), colour, colour, default);
                Triangle(Round(i, radius), Round(i + 1, edge), Round(i, edge), colour, default, default);
            }
        }

        float3 Round(int i, float r) => at + new float3(MathF.Cos(i * MathF.Tau / sides) * r, 0, MathF.Sin(i * MathF.Tau / sides) * r);
    }

    public void Bolt(float3 a, float3 b, float width, float4 colour, int seed)
    {
        const int bends = 7;
        var random = new Random(seed);
        var from = a;
        for (var i = 1; i <= bends; i++)
        {
            var to = Mathematics.Lerp(a, b, i / (float)bends);
            // Inner bends move by up to 0.35 along each axis. The last one doesn't, so the bolt
            // ends exactly at b.
            if (i < bends)
                to += new float3(Next(), Next(), Next()) * 0.7f;
            Beam(from, to, width, colour, colour);
            Beam(from, to, width * 0.35f, colour * 1.5f, colour * 1.5f);
            if (i is 3 or 5)
                Beam(to, to + new float3(Next(), -random.NextSingle() * 0.6f, Next()) * 1.4f, width * 0.6f, colour * 0.7f, default);
            from = to;
        }

        float Next() => random.NextSingle() - 0.5f;
    }

    /// <summary>The light of a lamp on a surface, in the colours of what it falls on.</summary>
    public void Pool(float3 lamp, float radius, float4 colour, float3 a, float3 b, float3 c, int divisions = 3)
    {
        var (atA, atB, atC) = (Lit(a), Lit(b), Lit(c));
        // Colours blend evenly across a triangle, which can't show a curved falloff, so each
        // division splits it into four: 3 divisions make 64 pieces. The count must not start below
        // 0, or this end is never reached. Pieces with three unlit corners are left out, so they
        // should be small against the radius.
        if (divisions == 0)
        {
            if (atA + atB + atC != default)
                Triangle(Before(a), Before(b), Before(c), atA, atB, atC);
            return;
        }
        var (ab, bc, ca) = ((a + b) / 2, (b + c) / 2, (c + a) / 2);
        Pool(lamp, radius, colour, a, ab, ca, divisions - 1);
        Pool(lamp, radius, colour, ab, b, bc, divisions - 1);
        Pool(lamp, radius, colour, ca, bc, c, divisions - 1);
        Pool(lamp, radius, colour, ab, bc, ca, divisions - 1);

        float4 Lit(float3 place)
        {
            // Only the level distance counts, not the lamp's height. At half the radius the light
            // is 0.75 squared, about 0.56.
            var part = MathF.Max(0, 1 - new float2(place.X - lamp.X, place.Z - lamp.Z).LengthSquared() / (radius * radius));
            return colour * (part * part);
        }

        // It covers the same, and nothing that it lies on covers it.
        float3 Before(float3 place) => place + Mathematics.Normalise(eye - place) * 0.012f;
    }

    /// <summary>
    /// There is no index list: each three entries in a row are one triangle, and both lists must
    /// stay equally long.
    /// </summary>
    public Mesh MakeMesh() => new() { Name = "Light", Positions = _positions.ToArray(), Colours = _colours.ToArray() };
}
