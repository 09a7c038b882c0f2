/*
 * Turns an elapsed time into a number by way of configurable curves. PiecewiseTimeVariate2 picks
 * one of its two segments by the time, the segment divides the time by its duration, and
 * VariateSegment evaluates the curve at that fraction. The structs hold only settings and Convert
 * changes none of them, so calls may come in any order.
 */
using Engine.Maths;

namespace Framework.World;

/// <summary>The type of a curve. From 1 on, the values are those of the easing curves.</summary>
public enum VariateSegmentType
{
    Linear = EaseAlgorithm.Linear,
    sine_EaseIn = EaseAlgorithm.sine_EaseIn,
    sine_EaseOut = EaseAlgorithm.sine_EaseOut,
    sine_EaseInOut = EaseAlgorithm.sine_EaseInOut,
    Quad_EaseIn = EaseAlgorithm.Quad_EaseIn,
    Quad_EaseOut = EaseAlgorithm.Quad_EaseOut,
    Quad_EaseInOut = EaseAlgorithm.Quad_EaseInOut,
    Cubic_EaseIn = EaseAlgorithm.Cubic_EaseIn,
    Cubic_EaseOut = EaseAlgorithm.Cubic_EaseOut,
    Cubic_EaseInOut = EaseAlgorithm.Cubic_EaseInOut,
    Quart_EaseIn = EaseAlgorithm.Quart_EaseIn,
    Quart_EaseOut = EaseAlgorithm.Quart_EaseOut,
    Quart_EaseInOut = EaseAlgorithm.Quart_EaseInOut,
    Quint_EaseIn = EaseAlgorithm.Quint_EaseIn,
    Quint_EaseOut = EaseAlgorithm.Quint_EaseOut,
    Quint_EaseInOut = EaseAlgorithm.Quint_EaseInOut,
    Expo_EaseIn = EaseAlgorithm.Expo_EaseIn,
    Expo_EaseOut = EaseAlgorithm.Expo_EaseOut,
    Expo_EaseInOut = EaseAlgorithm.Expo_EaseInOut,
    Circ_EaseIn = EaseAlgorithm.Circ_EaseIn,
    Circ_EaseOut = EaseAlgorithm.Circ_EaseOut,
    Circ_EaseInOut = EaseAlgorithm.Circ_EaseInOut,
    Elastic_EaseIn = EaseAlgorithm.Elastic_EaseIn,
    Elastic_EaseOut = EaseAlgorithm.Elastic_EaseOut,
    Elastic_EaseInOut = EaseAlgorithm.Elastic_EaseInOut,
    Back_EaseIn = EaseAlgorithm.Back_EaseIn,
    Back_EaseOut = EaseAlgorithm.Back_EaseOut,
    Back_EaseInOut = EaseAlgorithm.Back_EaseInOut,
    Bounce_EaseIn = EaseAlgorithm.Bounce_EaseIn,
    Bounce_EaseOut = EaseAlgorithm.Bounce_EaseOut,
    Bounce_EaseInOut = EaseAlgorithm.Bounce_EaseInOut,
    EaseIn = EaseAlgorithm.EaseIn,
    EaseOut = EaseAlgorithm.EaseOut,
    EaseInOut = EaseAlgorithm.EaseInOut,
    /// <summary>
    /// Convert hands types below this one, except Linear, to the easing function, so easing curves
    /// must stay below 100. Larger values need an arm of their own there, or Convert throws.
    /// </summary>
    Constant = 100,
    Pow = 110,
    Sqrt = 111,
    Log = 112,
    Sin = 201,
    Cos = 202,
    Tangent = 203,
    CoTangent = 204,
}

/// <summary>A curve over a time from 0 to 1.</summary>
public struct VariateSegment
{
    public VariateSegmentType Type;

    /// <summary>The slope, value or power, or the parameter of the easing curve.</summary>
    public float Parameter;

    /// <summary>The part of the curve that is used.</summary>
    public float2 Range;

    public readonly float Convert(float time01)
    {
        // Time isn't clamped here. With a range from 1 to 3, a time of 0.25 gives 1.5, and Pow
        // with a parameter of 2 then gives 2.25. Linear and Constant ignore the range.
        var x = Range.X + (Range.Y - Range.X) * time01;
        return Type switch
        {
            VariateSegmentType.Linear => Parameter * time01,
            VariateSegmentType.Constant => Parameter,
            VariateSegmentType.Pow => Mathematics.Pow(x, Parameter),
            VariateSegmentType.Sqrt => MathF.Sqrt(x),
            VariateSegmentType.Sin => Mathematics.Sin(x),
            VariateSegmentType.Cos => Mathematics.Cos(x),
            VariateSegmentType.Tangent => (float)Math.Tan(x),
            VariateSegmentType.CoTangent => 1 / (float)Math.Tan(x),
            < VariateSegmentType.Constant => EaserMath.tweenTo(x, (EaseAlgorithm)Type, Parameter),
            _ => throw new NotImplementedException(),
        };
    }
}

/// <summary>A curve over some seconds, which keeps its last value afterwards.</summary>
public struct TimeVariateSegment
{
    public VariateSegment Segment;
    public float Duration;

    /// <summary>
    /// A duration of 0 counts as already over, which avoids dividing by 0. A negative time with a
    /// positive duration gives a negative fraction.
    /// </summary>
    public readonly float Convert(float time) => Segment.Convert(Duration >= time && Duration > 0 ? time / Duration : 1);
}

/// <summary>A number that changes over time along two curves, one after the other.</summary>
public struct PiecewiseTimeVariate2
{
    public TimeVariateSegment S1;
    public TimeVariateSegment S2;

    /// <summary>A value that is always 1.</summary>
    public static PiecewiseTimeVariate2 Constant()
    {
        // Times over 1 second go to S2, so both segments need this curve for the value to stay 1.
        var one = new TimeVariateSegment
        {
            Segment = new() { Type = VariateSegmentType.Constant, Parameter = 1, Range = new(0, 1) },
            Duration = 1,
        };
        return new() { S1 = one, S2 = one };
    }

    /// <summary>
    /// S2 gets the time since the end of S1, and its values aren't shifted to join those of S1.
    /// With durations of 2 and 3, a time of 2 still gives the end of S1, and 3.5 evaluates S2 at
    /// 0.5.
    /// </summary>
    public readonly float Convert(float time) => S1.Duration >= time ? S1.Convert(time) : S2.Convert(time - S1.Duration);
}
