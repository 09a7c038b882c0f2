/*
 * Draws a level circle with a line renderer on a game object of its own. The constructor sets up
 * its look, Place computes its points, and Visible switches only the drawing. Place has to be
 * called again whenever the centre or the reach changes, and nothing may be called after Destroy.
 */
using Engine.Drawing;
using Engine.Objects;

namespace Game.Modes;

/// <summary>The circle on the ground around all that somebody reaches.</summary>
public sealed class ReachLine
{
    /// <summary>The height above the ground, and the width, in units.</summary>
    private const float Height = 0.14f, Width = 0.12f;

    /// <summary>
    /// The last point repeats the first to close the circle, so 97 points give 96 pieces of 3.75
    /// degrees.
    /// </summary>
    private const int Points = 97;

    private readonly LineRenderer _line;

    public ReachLine(string name, float4 colour)
    {
        _line = new GameObject(name).AddComponent<LineRenderer>();
        _line.SharedMaterial = GroundPaint.Make(name, colour);
        _line.ShadowCasting = ShadowCasting.Off;
        _line.PointCount = Points;
        _line.StartWidth = Width;
        _line.EndWidth = Width;
    }

    public bool Visible { set => _line.Enabled = value; }

    public void Place(float3 middle, float reach)
    {
        for (var i = 0; i < Points; i++)
        {
            // Point 24 lies at a quarter turn, where the sine is 1: it is placed at the full reach
            // along x.
            var (sine, cosine) = MathF.SinCos(MathF.Tau * i / (Points - 1));
            _line[i] = middle + new float3(sine * reach, Height, cosine * reach);
        }
    }

    public void Destroy()
    {
        // The material is reached through the line, so it goes first.
        Lifetime.Destroy(_line.SharedMaterial);
        Lifetime.Destroy(_line.GameObject);
    }
}
