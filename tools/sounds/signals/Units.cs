namespace Tools.Sounds;

/// <summary>Samples, decibels, pitches and curves.</summary>
public static class Units
{
    public const int Rate = 44100;

    /// <summary>What samples are multiplied by to make them so many dB louder.</summary>
    public static double Gain(double db) => Math.Pow(10, db / 20);

    public static double Hz(double midi) => 440 * Math.Pow(2, (midi - 69) / 12);

    public static double Cents(double c) => Math.Pow(2, c / 1200);

    public static double Lerp(double a, double b, double t) => a + (b - a) * t;

    public static double Smooth(double t)
    {
        t = Math.Clamp(t, 0, 1);
        return t * t * (3 - 2 * t);
    }

    /// <summary>Per-sample multiplier of a decay that falls 60 dB in t60 seconds.</summary>
    public static double Decay(double t60) => Math.Pow(10, -3 / (Math.Max(t60, 1e-4) * Rate));

    public static int Seed(string s)
    {
        var h = 2166136261;
        foreach (char c in s)
            h = (h ^ c) * 16777619;
        return (int)(h & 0x7fffffff);
    }
}
