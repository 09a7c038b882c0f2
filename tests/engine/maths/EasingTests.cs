/*
 * Checks the curves that turn a time into a progress: the formulas behind EaserMath.tweenTo, the
 * authored curve of TimeEase and the repeating or clamped courses of TimeVibrate. Each case gives
 * the inputs and the value expected, so a changed formula shows up as a failing row. The edges are
 * covered as well: unknown enum values, a missing curve, times outside the keys and a period of
 * zero.
 */
using Engine.Maths;

namespace Engine.Tests.Maths;

public class EasingTests
{
    /// <summary>Worked out by hand from the formulas, so that a slip in one of the curves shows.</summary>
    [Theory]
    [InlineData(EaseAlgorithm.Linear, 0.3f, 0, 0.3f)]
    [InlineData(EaseAlgorithm.sine_EaseIn, 0.3f, 0, 0.108993f)]
    [InlineData(EaseAlgorithm.sine_EaseIn, 1, 0, 0.9999937f)]
    [InlineData(EaseAlgorithm.sine_EaseOut, 0.3f, 0, 0.453989f)]
    [InlineData(EaseAlgorithm.sine_EaseInOut, 0.3f, 0, 0.206107f)]
    [InlineData(EaseAlgorithm.Quad_EaseIn, 0.3f, 0, 0.09f)]
    [InlineData(EaseAlgorithm.Quad_EaseOut, 0.3f, 0, 0.51f)]
    [InlineData(EaseAlgorithm.Quad_EaseInOut, 0.25f, 0, 0.125f)]
    [InlineData(EaseAlgorithm.Quad_EaseInOut, 0.75f, 0, 0.875f)]
    [InlineData(EaseAlgorithm.Cubic_EaseIn, 0.3f, 0, 0.027f)]
    [InlineData(EaseAlgorithm.Cubic_EaseOut, 0.3f, 0, 0.657f)]
    [InlineData(EaseAlgorithm.Cubic_EaseInOut, 0.25f, 0, 0.0625f)]
    [InlineData(EaseAlgorithm.Cubic_EaseInOut, 0.75f, 0, 0.9375f)]
    [InlineData(EaseAlgorithm.Quart_EaseIn, 0.3f, 0, 0.0081f)]
    [InlineData(EaseAlgorithm.Quart_EaseOut, 0.3f, 0, 0.7599f)]
    [InlineData(EaseAlgorithm.Quart_EaseInOut, 0.25f, 0, 0.03125f)]
    [InlineData(EaseAlgorithm.Quart_EaseInOut, 0.75f, 0, 0.96875f)]
    [InlineData(EaseAlgorithm.Quint_EaseIn, 0.3f, 0, 0.00243f)]
    [InlineData(EaseAlgorithm.Quint_EaseOut, 0.3f, 0, 0.83193f)]
    [InlineData(EaseAlgorithm.Quint_EaseInOut, 0.25f, 0, 0.015625f)]
    [InlineData(EaseAlgorithm.Quint_EaseInOut, 0.75f, 0, 0.984375f)]
    [InlineData(EaseAlgorithm.Expo_EaseIn, 0.5f, 0, 0.03025f)]
    [InlineData(EaseAlgorithm.Expo_EaseIn, 1, 0, 0.999f)]
    [InlineData(EaseAlgorithm.Expo_EaseOut, 0.5f, 0, 0.96875f)]
    [InlineData(EaseAlgorithm.Expo_EaseInOut, 0, 0, 0.00048828f)]
    [InlineData(EaseAlgorithm.Expo_EaseInOut, 0.75f, 0, 0.984375f)]
    [InlineData(EaseAlgorithm.Circ_EaseIn, 0.6f, 0, 0.2f)]
    [InlineData(EaseAlgorithm.Circ_EaseOut, 0.4f, 0, 0.8f)]
    [InlineData(EaseAlgorithm.Circ_EaseInOut, 0.3f, 0, 0.1f)]
    [InlineData(EaseAlgorithm.Circ_EaseInOut, 0.7f, 0, 0.9f)]
    [InlineData(EaseAlgorithm.Elastic_EaseIn, 0.9f, 0.4f, 0.5f)]
    [InlineData(EaseAlgorithm.Elastic_EaseOut, 0.3f, 0.4f, 1.125f)]
    [InlineData(EaseAlgorithm.Elastic_EaseOut, 0.0001f, 0.3f, 0.29412f)]
    [InlineData(EaseAlgorithm.Elastic_EaseInOut, 0.45f, 0.4f, 0.25f)]
    [InlineData(EaseAlgorithm.Elastic_EaseInOut, 0.65f, 0.4f, 1.0625f)]
    [InlineData(EaseAlgorithm.Back_EaseIn, 0.5f, 0, -0.0876975f)]
    [InlineData(EaseAlgorithm.Back_EaseOut, 0.5f, 0, 1.0876975f)]
    [InlineData(EaseAlgorithm.Back_EaseInOut, 0.25f, 0, -0.0996818f)]
    [InlineData(EaseAlgorithm.Back_EaseInOut, 0.75f, 0, 1.0996818f)]
    [InlineData(EaseAlgorithm.Bounce_EaseOut, 0.2f, 0, 0.3025f)]
    [InlineData(EaseAlgorithm.Bounce_EaseOut, 0.6f, 0, 0.7725f)]
    [InlineData(EaseAlgorithm.Bounce_EaseOut, 0.8f, 0, 0.94f)]
    [InlineData(EaseAlgorithm.Bounce_EaseOut, 0.95f, 0, 0.984531f)]
    [InlineData(EaseAlgorithm.Bounce_EaseIn, 0.8f, 0, 0.6975f)]
    [InlineData(EaseAlgorithm.Bounce_EaseInOut, 0.4f, 0, 0.34875f)]
    [InlineData(EaseAlgorithm.Bounce_EaseInOut, 0.6f, 0, 0.65125f)]
    [InlineData(EaseAlgorithm.EaseIn, 0.25f, 0.5f, 0.5f)]
    [InlineData(EaseAlgorithm.EaseOut, 0.25f, 2, 0.5f)]
    [InlineData(EaseAlgorithm.EaseInOut, 0.25f, 3, 0.0625f)]
    [InlineData(EaseAlgorithm.EaseInOut, 0.75f, 3, 0.9375f)]
    [InlineData(EaseAlgorithm.SinX, 0.25f, 0.7853982f, 1)]
    [InlineData(EaseAlgorithm.SinXSqrt, 0.1666667f, 0, 0.7071068f)]
    [InlineData(EaseAlgorithm.SinXSquare, 0.1666667f, 0, 0.25f)]
    [InlineData(EaseAlgorithm.SinNX, 0.1f, 5, 1)]
    public void A_curve_has_this_value(EaseAlgorithm algorithm, float time, float parameter, float expected)
    {
        // The parameter means something different by curve: for EaseIn it is the exponent
        // (0.25^0.5 = 0.5), for EaseOut its inverse (0.25^(1/2) = 0.5), for SinX a phase added to
        // the angle, for SinNX a factor of it. Bounce_EaseIn is Bounce_EaseOut mirrored: at 0.8 it
        // is 1 - 0.3025 = 0.6975. Not all curves meet 0 and 1 at their ends: Expo_EaseIn is
        // 2^(10(t - 1)) - 0.001, which gives 0.999 at 1, and Expo_EaseInOut starts at 2^-11.
        Assert.Equal(expected, EaserMath.tweenTo(time, algorithm, parameter), 2e-5f);
    }

    [Fact]
    public void There_is_no_further_curve()
    {
        // The cast makes a value without a curve. It has to be refused rather than answered with
        // some default, so this number must move up if a curve is given 38.
        Assert.Throws<NotImplementedException>(() => EaserMath.tweenTo(0, (EaseAlgorithm)38, 0));
    }

    [Fact]
    public void An_authored_curve_runs_smoothly_through_its_points()
    {
        // With no curve assigned yet, Convert hands the time back unchanged instead of failing.
        var ease = new TimeEase { Way = EaseWay.AnimationCurve };
        Assert.Equal(0.3f, ease.Convert(0.3f));

        // Before the first key and after the last one the end values hold: 1 at -1 and 6 at 9. At
        // 0.5 the slopes on both sides of the segment are equal and cancel out, leaving 1.5, the
        // middle of 1 and 2; at 2 it is 4, the middle of 2 and 6.
        ease.AnimaCurve = new() { Keys = [new(0, 1, 0, 1), new(1, 2, 1, 0), new(3, 6)] };
        Assert.Equal([1, 1, 1.5f, 2, 4, 6, 6], new[] { -1, 0, 0.5f, 1, 2, 3, 9 }.Select(ease.Convert));
    }

    [Theory]
    [InlineData(VibrateType.Sin, 1, 0, 0.5f, 1)]
    [InlineData(VibrateType.Cos, 1, 0, 1, 0)]
    [InlineData(VibrateType.PingPong, 2, 0, 0.5f, 0.25f)]
    [InlineData(VibrateType.PingPong, 2, 0, 2.5f, 0.75f)]
    [InlineData(VibrateType.PingPong, 2, 1, 2.5f, 0.25f)]
    [InlineData(VibrateType.Loop, 2, 0, 3, 0.5f)]
    [InlineData(VibrateType.Loop, 2, -4, 3, -0.5f)]
    [InlineData(VibrateType.Constant, 0, 0, 3, 1)]
    [InlineData(VibrateType.SinInOut, 4, 0, 1, 0.1464466f)]
    [InlineData(VibrateType.LinerInOut, 4, 0, 5, 1)]
    [InlineData(VibrateType.LinerInOut, 4, -2, 1, 0)]
    [InlineData(VibrateType.LinerInOut, 0, 0, -1, 1)]
    [InlineData((VibrateType)7, 1, 0, 0.5f, 0)]
    public void A_vibration_has_this_value(VibrateType type, float period, float offset, float elapsed, float expected)
    {
        // The offset is added to the elapsed time before the division by the period. PingPong with
        // period 2 at 2.5 is 1.25 periods in and on its way back, so 0.75; with offset 1 it is at
        // 1.75, so 0.25. Loop keeps the sign of a negative time: (3 - 4) / 2 = -0.5. LinerInOut
        // stays within 0 and 1 and gives 1 for a period of zero. An unknown type gives 0, whereas
        // an unknown curve throws.
        Assert.Equal(expected, new TimeVibrate { Type = type, Period = period, Offset = offset }.Evaluate(elapsed), 1e-6f);
    }
}
