namespace Engine.Maths;

public enum VibrateType
{
    Sin,
    Cos,
    PingPong,
    Loop,
    Constant,
    SinInOut,
    LinerInOut,
}

/// <summary>An authored value from 0 to 1 that swings with the time, or rises once.</summary>
public struct TimeVibrate
{
    public VibrateType Type;

    /// <summary>Seconds. A full wave of the sine and the cosine takes two periods.</summary>
    public float Period;

    /// <summary>Seconds that are added to the elapsed time.</summary>
    public float Offset;

    public readonly float Evaluate(float elapse)
    {
        var x = Offset + elapse;
        switch (Type)
        {
            case VibrateType.Constant:
                return 1;
            case VibrateType.Sin:
                return 0.5f + 0.5f * Mathematics.Sin(MathF.PI * x / Period);
            case VibrateType.Cos:
                return 0.5f + 0.5f * Mathematics.Cos(MathF.PI * x / Period);
            case VibrateType.PingPong:
            case VibrateType.Loop:
                var periods = x / Period;
                var whole = Mathematics.ToInt(periods);
                var inside = periods - whole;
                return Type == VibrateType.PingPong && (whole & 1) != 0 ? 1 - inside : inside;
            case VibrateType.SinInOut:
                return EaserMath.sinEaseInOut(Rise(x));
            case VibrateType.LinerInOut:
                return Rise(x);
            default:
                return 0;
        }
    }

    private readonly float Rise(float x)
    {
        if (Period <= 0.001f)
            return 1;
        var part = x / Period;
        return part <= 1 ? Math.Max(part, 0) : 1;
    }
}
