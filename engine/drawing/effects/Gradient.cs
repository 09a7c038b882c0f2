using Engine.Content;

namespace Engine.Drawing;

public record struct GradientKey(float Time, float4 Colour)
{
    public float Time = Time;
    public float4 Colour = Colour;
}

/// <summary>Colours that run into each other from time 0 to 1. Without a key it is white.</summary>
[Authored]
public sealed class Gradient
{
    /// <summary>The keys in the order of their times.</summary>
    public GradientKey[] Keys = [];

    public float4 Evaluate(float time)
    {
        if (Keys.Length == 0)
            return Colour.White;
        var next = 0;
        while (next < Keys.Length && Keys[next].Time <= time)
            next++;
        if (next == 0)
            return Keys[0].Colour;
        if (next == Keys.Length)
            return Keys[^1].Colour;
        var (from, to) = (Keys[next - 1], Keys[next]);
        return float4.Lerp(from.Colour, to.Colour, (time - from.Time) / (to.Time - from.Time));
    }
}
