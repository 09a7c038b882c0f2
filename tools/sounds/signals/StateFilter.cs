/*
 * Keeps two states, z1 and z2, that Tick advances by one sample to give Low, Band and High
 * together. Set must come before the first sample, since zeroed coefficients leave Low and Band at
 * zero; later calls leave the states alone. Call one pass method per sample, as each of them
 * ticks.
 */
namespace Tools.Sounds;

/// <summary>State-variable filter (topology preserving); cutoff may move at any time.</summary>
public struct StateFilter
{
    private double g;
    private double k;
    private double a1;
    private double a2;
    private double a3;
    private double z1;
    private double z2;
    public double Low;
    public double Band;
    public double High;

    public void Set(double hz, double q)
    {
        g = Math.Tan(Math.PI * Math.Clamp(hz, 10, Units.Rate * 0.47) / Units.Rate);
        k = 1 / q;
        a1 = 1 / (1 + g * (g + k));
        a2 = g * a1;
        a3 = g * a2;
    }

    public double LowPass(double x)
    {
        Tick(x);
        return Low;
    }

    public double BandPass(double x)
    {
        Tick(x);
        // Band peaks at q, so multiplying by k = 1 / q brings the peak to 1.
        return Band * k;
    }

    public double HighPass(double x)
    {
        Tick(x);
        return High;
    }

    private void Tick(double x)
    {
        var v3 = x - z2;
        var v1 = a1 * z1 + a2 * v3;
        var v2 = z2 + a2 * z1 + a3 * v3;
        z1 = 2 * v1 - z1;
        z2 = 2 * v2 - z2;
        Low = v2;
        Band = v1;
        High = x - k * v1 - v2;
    }
}
