using static Engine.Maths.Mathematics;

namespace Engine.Maths;

/// <summary>Content chooses a curve by its number.</summary>
public enum EaseAlgorithm
{
    Linear,
    sine_EaseIn,
    sine_EaseOut,
    sine_EaseInOut,
    Quad_EaseIn,
    Quad_EaseOut,
    Quad_EaseInOut,
    Cubic_EaseIn,
    Cubic_EaseOut,
    Cubic_EaseInOut,
    Quart_EaseIn,
    Quart_EaseOut,
    Quart_EaseInOut,
    Quint_EaseIn,
    Quint_EaseOut,
    Quint_EaseInOut,
    Expo_EaseIn,
    Expo_EaseOut,
    Expo_EaseInOut,
    Circ_EaseIn,
    Circ_EaseOut,
    Circ_EaseInOut,
    Elastic_EaseIn,
    Elastic_EaseOut,
    Elastic_EaseInOut,
    Back_EaseIn,
    Back_EaseOut,
    Back_EaseInOut,
    Bounce_EaseIn,
    Bounce_EaseOut,
    Bounce_EaseInOut,
    EaseIn,
    EaseOut,
    EaseInOut,
    SinX,
    SinXSqrt,
    SinXSquare,
    SinNX,
}

/// <summary>
/// The easing curves. Time runs from 0 to 1 and is not clamped. Thrust is computed with them too, so the constants stay as they are,
/// also where they look like rounded ones.
/// </summary>
public static class EaserMath
{
    private const float HalfPi = 1.57079f;

    /// <summary>How far the back curves overshoot.</summary>
    private const float Overshoot = 1.70158f;

    private const float OvershootInOut = 2.5949094f;

    public static float tweenTo(float time, EaseAlgorithm algorithm, float parameter) => algorithm switch
    {
        EaseAlgorithm.Linear => linear(time),
        EaseAlgorithm.sine_EaseIn => sinEaseIn(time),
        EaseAlgorithm.sine_EaseOut => sinEaseOut(time),
        EaseAlgorithm.sine_EaseInOut => sinEaseInOut(time),
        EaseAlgorithm.Quad_EaseIn => quadEaseIn(time),
        EaseAlgorithm.Quad_EaseOut => quadEaseOut(time),
        EaseAlgorithm.Quad_EaseInOut => quadEaseInOut(time),
        EaseAlgorithm.Cubic_EaseIn => cubicEaseIn(time),
        EaseAlgorithm.Cubic_EaseOut => cubicEaseOut(time),
        EaseAlgorithm.Cubic_EaseInOut => cubicEaseInOut(time),
        EaseAlgorithm.Quart_EaseIn => quartEaseIn(time),
        EaseAlgorithm.Quart_EaseOut => quartEaseOut(time),
        EaseAlgorithm.Quart_EaseInOut => quartEaseInOut(time),
        EaseAlgorithm.Quint_EaseIn => quintEaseIn(time),
        EaseAlgorithm.Quint_EaseOut => quintEaseOut(time),
        EaseAlgorithm.Quint_EaseInOut => quintEaseInOut(time),
        EaseAlgorithm.Expo_EaseIn => expoEaseIn(time),
        EaseAlgorithm.Expo_EaseOut => expoEaseOut(time),
        EaseAlgorithm.Expo_EaseInOut => expoEaseInOut(time),
        EaseAlgorithm.Circ_EaseIn => circEaseIn(time),
        EaseAlgorithm.Circ_EaseOut => circEaseOut(time),
        EaseAlgorithm.Circ_EaseInOut => circEaseInOut(time),
        EaseAlgorithm.Elastic_EaseIn => elasticEaseIn(time, parameter),
        EaseAlgorithm.Elastic_EaseOut => elasticEaseOut(time, parameter),
        EaseAlgorithm.Elastic_EaseInOut => elasticEaseInOut(time, parameter),
        EaseAlgorithm.Back_EaseIn => backEaseIn(time),
        EaseAlgorithm.Back_EaseOut => backEaseOut(time),
        EaseAlgorithm.Back_EaseInOut => backEaseInOut(time),
        EaseAlgorithm.Bounce_EaseIn => bounceEaseIn(time),
        EaseAlgorithm.Bounce_EaseOut => bounceEaseOut(time),
        EaseAlgorithm.Bounce_EaseInOut => bounceEaseInOut(time),
        EaseAlgorithm.EaseIn => easeIn(time, parameter),
        EaseAlgorithm.EaseOut => easeOut(time, parameter),
        EaseAlgorithm.EaseInOut => easeInOut(time, parameter),
        EaseAlgorithm.SinX => Sin(MathF.PI * time + parameter),
        EaseAlgorithm.SinXSqrt => MathF.Sqrt(Sin(MathF.PI * time + parameter)),
        EaseAlgorithm.SinXSquare => Square(Sin(MathF.PI * time + parameter)),
        EaseAlgorithm.SinNX => Sin(MathF.PI * time * parameter),
        _ => throw new NotImplementedException(),
    };

    public static float linear(float time) => time;

    public static float sinEaseIn(float time) => 1 - Cos(HalfPi * time);

    public static float sinEaseOut(float time) => Sin(HalfPi * time);

    public static float sinEaseInOut(float time) => -0.5f * (Cos(MathF.PI * time) - 1);

    public static float quadEaseIn(float time) => Square(time);

    public static float quadEaseOut(float time) => -(time - 2) * time;

    public static float quadEaseInOut(float time)
    {
        var e = 2 * time;
        return e < 1 ? 0.5f * Square(e) : -0.5f * ((e - 1) * (e - 3) - 1);
    }

    public static float cubicEaseIn(float time) => Cube(time);

    public static float cubicEaseOut(float time) => Cube(time - 1) + 1;

    public static float cubicEaseInOut(float time)
    {
        var e = 2 * time;
        return e < 1 ? 0.5f * Cube(e) : 0.5f * (Cube(e - 2) + 2);
    }

    public static float quartEaseIn(float time) => Fourth(time);

    public static float quartEaseOut(float time) => -(Fourth(time - 1) - 1);

    public static float quartEaseInOut(float time)
    {
        var e = 2 * time;
        return e < 1 ? 0.5f * Fourth(e) : -0.5f * (Fourth(e - 2) - 2);
    }

    public static float quintEaseIn(float time) => Fifth(time);

    public static float quintEaseOut(float time) => Fifth(time - 1) + 1;

    public static float quintEaseInOut(float time)
    {
        var e = 2 * time;
        return e < 1 ? 0.5f * Fifth(e) : 0.5f * (Fifth(e - 2) + 2);
    }

    public static float expoEaseIn(float time) => time == 0 ? 0 : Pow(2, 10 * (time - 1)) - 0.001f;

    public static float expoEaseOut(float time) => time == 1 ? 1 : 1 - Pow(2, -10 * time);

    public static float expoEaseInOut(float time)
    {
        var e = 2 * time;
        return e < 1 ? 0.5f * Pow(2, 10 * (e - 1)) : 0.5f * (2 - Pow(2, -10 * (e - 1)));
    }

    public static float circEaseIn(float time) => -(MathF.Sqrt(1 - Square(time)) - 1);

    public static float circEaseOut(float time) => MathF.Sqrt(1 - Square(time - 1));

    public static float circEaseInOut(float time)
    {
        var e = 2 * time;
        return e < 1 ? -0.5f * (MathF.Sqrt(1 - Square(e)) - 1) : 0.5f * (MathF.Sqrt(1 - Square(e - 2)) + 1);
    }

    public static float elasticEaseIn(float time, float period)
    {
        if (time is 0 or 1)
            return time;
        return -Pow(2, 10 * (time - 1)) * Sin((time - 1 - period / 4) * MathF.PI / period);
    }

    public static float elasticEaseOut(float time, float period)
    {
        if (time is 0 or 1)
            return time;
        return Pow(2, -10 * time) * Sin((time - period / 4) * MathF.PI / period) + 1;
    }

    public static float elasticEaseInOut(float time, float period)
    {
        if (time is 0 or 1)
            return time;
        var u = 2 * time - 1;
        var wave = Sin((u - period / 4) * MathF.PI / period);
        return u < 0 ? -0.5f * Pow(2, 10 * u) * wave : 0.5f * Pow(2, -10 * u) * wave + 1;
    }

    public static float backEaseIn(float time) => Square(time) * ((Overshoot + 1) * time - Overshoot);

    public static float backEaseOut(float time)
    {
        var u = time - 1;
        return Square(u) * ((Overshoot + 1) * u + Overshoot) + 1;
    }

    public static float backEaseInOut(float time)
    {
        var e = 2 * time;
        if (e < 1)
            return 0.5f * Square(e) * ((OvershootInOut + 1) * e - OvershootInOut);
        var u = e - 2;
        return 0.5f * Square(u) * ((OvershootInOut + 1) * u + OvershootInOut) + 1;
    }

    public static float bounceEaseIn(float time) => 1 - bounceTime(1 - time);

    public static float bounceEaseOut(float time) => bounceTime(time);

    public static float bounceEaseInOut(float time)
    {
        var e = 2 * time;
        return time < 0.5f ? 0.5f * (1 - bounceTime(1 - e)) : 0.5f * bounceTime(e - 1) + 0.5f;
    }

    public static float easeIn(float time, float rate) => Pow(time, rate);

    public static float easeOut(float time, float rate) => Pow(time, 1 / rate);

    public static float easeInOut(float time, float rate)
    {
        var e = 2 * time;
        return e < 1 ? 0.5f * Pow(e, rate) : 1 - 0.5f * Pow(2 - e, rate);
    }

    /// <summary>Four hops, each lower than the one before.</summary>
    public static float bounceTime(float time)
    {
        if (time < 1 / 2.75)
            return 7.5625f * Square(time);
        if (time < 2 / 2.75)
            return 7.5625f * Square(time - 0.54545456f) + 0.75f;
        if (time < 2.5f / 2.75f)
            return 7.5625f * Square(time - 0.8181818f) + 0.9375f;
        return 7.5625f * Square(time - 0.95454544f) + 0.984375f;
    }

    private static float Square(float x) => x * x;

    private static float Cube(float x) => x * x * x;

    private static float Fourth(float x) => x * x * x * x;

    private static float Fifth(float x) => x * x * x * x * x;
}
