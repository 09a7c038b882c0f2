using Engine.Content;
using Engine.Drawing.Models;
using Engine.Maths;

namespace Game.Places;

/// <summary>Paints an island in steps: a quay with lamps around it, and terraces with lit windows in their walls.</summary>
public sealed class IslandGround : GroundPart
{
    public float2 Middle;

    /// <summary>The terraces, beginning with the quay.</summary>
    public Terrace[] Terraces = [];

    /// <summary>The streets between terraces: the distance from the centre, and the height at both ends.</summary>
    public float3[] Stairs = [];

    public float4 Stone, Rim, Paving;

    public override void Paint(Ground into)
    {
        for (var i = 0; i < Terraces.Length; i++)
            PaintTerrace(into, Terraces[i], isQuay: i == 0);
        foreach (var stair in Stairs)
            PaintStair(into.Raised, stair.X, stair.Y, stair.Z);
    }

    private void PaintTerrace(Ground into, Terrace terrace, bool isQuay)
    {
        var walls = into.Raised;
        // Sunlight only grazes the quay, where shadows would be smeared. The shadow of the rim is painted instead.
        var sides = isQuay ? into.Plain : into.Raised;
        var low = terrace.Low;
        var high = terrace.High;
        var window = Palette.Shared["window"];
        for (var i = 0; i < terrace.Corners; i++)
        {
            Wall(sides, 0.8f, low, 0, high - 0.5f, Stone);
            Wall(sides, 0.3f, high - 0.5f, 0.3f, high + 0.3f, Rim);
            if (isQuay)
                Wall(sides, 0.1f, high - 0.65f, 0.1f, high - 0.5f, Stone * 0.25f);
            walls.Face([At(i, 0.3f, high + 0.3f), At(i + 1, 0.3f, high + 0.3f), At(i + 1, -0.4f, high + 0.3f), At(i, -0.4f, high + 0.3f)],
                float3.UnitY, Rim);
            walls.Face([new(Middle.X, high, Middle.Y), At(i, 0, high), At(i + 1, 0, high)], float3.UnitY, Paving);
            // There is a pier at each corner.
            var foot = At(i, 0.2f, low);
            var edge = At(i, -0.3f, high);
            into.Plain.Box(new((foot.X + edge.X) / 2, low, (foot.Z + edge.Z) / 2), new(1.1f, high - low + 0.7f, 1.3f), Stone * 1.1f);
            if (isQuay && foot.Z <= Middle.Y)
                PutLamp(into, foot, edge, high, window);
            for (var k = 1; k < 5 && !isQuay && foot.Z < Middle.Y; k++)
            {
                if (Noise.At(i * 7.3f + k * 3.1f, terrace.Width) < 0.45f)
                    continue;
                var place = Mathematics.Lerp(At(i, 0.5f, (low + high) / 2), At(i + 1, 0.5f, (low + high) / 2), k / 5f);
                walls.Box(place, new(0.34f, 0.5f, 0.34f), window, 0.8f);
            }

            void Wall(Paint paint, float below, float from, float above, float to, float4 colour)
            {
                float3[] corners = [At(i, below, from), At(i + 1, below, from), At(i + 1, above, to), At(i, above, to)];
                paint.Face(corners, corners[0] - new float3(Middle.X, corners[0].Y, Middle.Y), colour);
            }
        }

        // The noise makes the outline uneven.
        float3 At(int i, float outwards, float y)
        {
            var angle = (i % terrace.Corners + terrace.Turn) * MathF.Tau / terrace.Corners;
            var size = 1 + 0.16f * (Noise.At(i % terrace.Corners * 0.9f, terrace.Width) - 0.5f);
            return new(
                Middle.X + MathF.Sin(angle) * (terrace.Width * size + outwards),
                y,
                Middle.Y - MathF.Cos(angle) * (terrace.Depth * size + outwards));
        }
    }

    /// <summary>Paints a lamp on the edge, and its reflection on the water in front.</summary>
    private void PutLamp(Ground into, float3 foot, float3 edge, float high, float4 light)
    {
        into.Raised.Box(edge with { Y = high + 1.2f }, new(0.3f), light, 1.6f);
        into.Raised.Box(edge with { Y = high + 0.6f }, new(0.1f, 0.6f, 0.1f), Stone * 0.4f);
        var towards = Mathematics.Normalise(into.Eye - foot) * new float3(1, 0, 1);
        foot.Y = 0.05f;
        into.Beams.Beam(foot + towards * 1.5f, foot + towards * 12, 0.9f, light * 0.35f, default, into.Eye);
    }

    /// <summary>Paints a flight of stairs with a line of energy on each side.</summary>
    private void PaintStair(Paint walls, float away, float low, float high)
    {
        var length = (high - low) * 1.5f;
        var top = Middle.Y - away * 0.985f;
        var steps = (int)((high - low) / 0.34f);
        for (var i = 0; i < steps; i++)
        {
            var z = top - length * (1 - (i + 0.5f) / steps);
            var rise = (high - low) * (i + 1) / steps;
            Step(0, 4.2f, rise + 0.5f, Rim * (i % 2 == 0 ? 1 : 0.9f));
            Step(-2.4f, 0.6f, rise + 0.8f, Stone * 1.1f);
            Step(2.4f, 0.6f, rise + 0.8f, Stone * 1.1f);

            void Step(float beside, float width, float height, float4 colour) =>
                walls.Box(new(Middle.X + beside, low - 0.5f, z), new(width, height, length / steps + 0.02f), colour);
        }
        var energy = Palette.Shared["energy"];
        foreach (var side in (ReadOnlySpan<int>)[-1, 1])
        {
            var x0 = Middle.X + side * 2.4f - 0.16f;
            var x1 = Middle.X + side * 2.4f + 0.16f;
            var foot = low + 0.74f;
            var head = high + 0.74f;
            walls.Face([new(x0, foot, top - length), new(x1, foot, top - length), new(x1, head, top), new(x0, head, top)],
                float3.UnitY, energy, 0.9f);
            walls.Box(new(Middle.X + side * 2.2f, high + 0.02f, top + 3.5f), new(0.16f, 0.08f, 7), energy, 0.8f);
        }
    }
}

/// <summary>A terrace of an island.</summary>
[Authored]
public sealed class Terrace
{
    /// <summary>The distance from the centre to the edge.</summary>
    public float Width, Depth;

    /// <summary>The height of the foot, and that of the ground.</summary>
    public float Low, High;

    public int Corners = 8;

    /// <summary>The rotation, as a part of the angle between two corners.</summary>
    public float Turn;
}
