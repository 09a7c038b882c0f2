namespace Engine.Maths;

public enum EaseWay
{
    None,
    Ease,
    AnimationCurve,
}

/// <summary>An authored mapping of a part of a time, from 0 to 1, to the part of the way that is done by then.</summary>
public struct TimeEase
{
    public EaseWay Way;
    public EaseAlgorithm Algorithm;

    /// <summary>The parameter of the algorithms that have one.</summary>
    public float EaseValue;

    public AnimationCurve? AnimaCurve;

    public readonly float Convert(float time) => Way switch
    {
        EaseWay.Ease => EaserMath.tweenTo(time, Algorithm, EaseValue),
        EaseWay.AnimationCurve => AnimaCurve?.Evaluate(time) ?? time,
        _ => time,
    };
}
