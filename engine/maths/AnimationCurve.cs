using Engine.Content;

namespace Engine.Maths;

/// <summary>A point of a curve, with the slopes in which the curve arrives and leaves.</summary>
public record struct CurveKey(float Time, float Value, float InTangent = 0, float OutTangent = 0)
{
    public float Time = Time;
    public float Value = Value;
    public float InTangent = InTangent;
    public float OutTangent = OutTangent;
}

/// <summary>A smooth line through authored points. Before the first and after the last it stays level.</summary>
[Authored]
public sealed class AnimationCurve
{
    /// <summary>The keys in the order of their times.</summary>
    public CurveKey[] Keys = [];

    public float Evaluate(float time)
    {
        if (Keys.Length == 0)
            return 0;
        var next = 0;
        while (next < Keys.Length && Keys[next].Time <= time)
            next++;
        if (next == 0)
            return Keys[0].Value;
        if (next == Keys.Length)
            return Keys[^1].Value;

        var (from, to) = (Keys[next - 1], Keys[next]);
        var length = to.Time - from.Time;
        var t = (time - from.Time) / length;
        var rest = 1 - t;
        return rest * rest * ((1 + 2 * t) * from.Value + t * length * from.OutTangent)
            + t * t * ((3 - 2 * t) * to.Value - rest * length * to.InTangent);
    }
}
