using Engine.Content;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>
/// How the parts of a model or a screen element move over a time. What it says is added to how each part rests, so that all models
/// whose parts have the same names can share it.
/// </summary>
public sealed class AnimationClip : ScriptableAsset
{
    public float Seconds = 1;

    /// <summary>Whether the clip starts again when it has ended.</summary>
    public bool Loops;

    public AnimationTrack[] Tracks = [];

    /// <summary>Seconds until a blow lands or a shot leaves; below 0 where none does.</summary>
    public float Hit = -1;

    /// <summary>The moments in seconds at which feet touch the ground.</summary>
    public float[] Steps = [];

    /// <summary>How far the ground passes in one round; 0 where feet don't care.</summary>
    public float Stride;
}

/// <summary>What a track moves, and how its three numbers are read.</summary>
public enum AnimatedValue
{
    /// <summary>The way from the place of rest, in the parent's units.</summary>
    Position,

    /// <summary>Degrees about the part's own pivot.</summary>
    Rotation,

    /// <summary>The size as a multiple of that at rest.</summary>
    Scale,

    /// <summary>The opacity of a screen element with all below it: the first number, from 0 to 1.</summary>
    Opacity,
}

[Authored]
public sealed class AnimationTrack
{
    /// <summary>The name of an object anywhere below the animated one, which itself has none.</summary>
    public string Part = "";

    public AnimatedValue Value;

    /// <summary>The curve from each key to the next, but for keys with one of their own.</summary>
    public EaseAlgorithm Ease = EaseAlgorithm.sine_EaseInOut;

    /// <summary>The keys in the order of their times.</summary>
    public AnimationKey[] Keys = [];

    /// <summary>Before its first key and after its last a track stands still.</summary>
    public float3 Evaluate(float time)
    {
        var next = 0;
        while (next < Keys.Length && Keys[next].Time <= time)
            next++;
        if (next == 0)
            return Keys[0].Value;
        var from = Keys[next - 1];
        if (next == Keys.Length)
            return from.Value;
        var to = Keys[next];
        return Mathematics.Lerp(from.Value, to.Value, EaserMath.tweenTo((time - from.Time) / (to.Time - from.Time), to.Ease ?? Ease, 1));
    }
}

public record struct AnimationKey(float Time, float3 Value, EaseAlgorithm? Ease = null)
{
    public float Time = Time;
    public float3 Value = Value;

    /// <summary>The curve that leads to this key, where it isn't that of the track.</summary>
    public EaseAlgorithm? Ease = Ease;
}
