/*
 * Filters a signal sample by sample with a second-order section, whose kind is chosen by the
 * factory methods. These work out the coefficients for Units.Rate, and the constructor scales
 * them. Each object also remembers the last two inputs and outputs, so one object serves one
 * channel, fed in order.
 */
namespace Tools.Sounds;

/// <summary>Fixed equaliser section (RBJ cookbook).</summary>
public sealed class Equaliser
{
    private double b0;
    private double b1;
    private double b2;
    private double a1;
    private double a2;
    private double x1;
    private double x2;
    private double y1;
    private double y2;

    private Equaliser(double b0, double b1, double b2, double a0, double a1, double a2)
    {
        // Divided by a0 once here, so that Pass needs no division.
        this.b0 = b0 / a0;
        this.b1 = b1 / a0;
        this.b2 = b2 / a0;
        this.a1 = a1 / a0;
        this.a2 = a2 / a0;
    }

    public double Pass(double x)
    {
        // The old values have to be used before they are shifted below.
        var y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = x1;
        x1 = x;
        y2 = y1;
        y1 = y;
        return y;
    }

    /// <summary>
    /// The memory is copied along with the coefficients; from then on both run apart.
    /// </summary>
    public Equaliser Copy() => (Equaliser)MemberwiseClone();

    /// <summary>
    /// For coefficients that are already divided by a0, which therefore counts as 1.
    /// </summary>
    public static Equaliser Raw(double b0, double b1, double b2, double a1, double a2) => new(b0, b1, b2, 1, a1, a2);

    private static (double c, double al) W(double f, double q)
    {
        var w = Math.Tau * f / Units.Rate;
        return (Math.Cos(w), Math.Sin(w) / (2 * q));
    }

    public static Equaliser LowPass(double f, double q = .7071)
    {
        var (c, al) = W(f, q);
        return new((1 - c) / 2, 1 - c, (1 - c) / 2, 1 + al, -2 * c, 1 - al);
    }

    public static Equaliser HighPass(double f, double q = .7071)
    {
        var (c, al) = W(f, q);
        return new((1 + c) / 2, -(1 + c), (1 + c) / 2, 1 + al, -2 * c, 1 - al);
    }

    public static Equaliser Peak(double f, double q, double db)
    {
        var (c, al) = W(f, q);
        // The gain at f is A squared, hence 40 and not 20: 6 dB gives A = 1.41 and a gain of 2. At
        // 0 dB both halves are equal and the sound passes unchanged.
        var A = Math.Pow(10, db / 40);
        return new(1 + al * A, -2 * c, 1 - al * A, 1 + al / A, -2 * c, 1 - al / A);
    }

    public static Equaliser LowShelf(double f, double db)
    {
        var (c, al) = W(f, .7071);
        var A = Math.Pow(10, db / 40);
        // The full gain of A squared is reached at the lowest tones; high ones keep a gain of 1.
        var s = 2 * Math.Sqrt(A) * al;
        return new(
            A * ((A + 1) - (A - 1) * c + s),
            2 * A * ((A - 1) - (A + 1) * c),
            A * ((A + 1) - (A - 1) * c - s),
            (A + 1) + (A - 1) * c + s,
            -2 * ((A - 1) + (A + 1) * c),
            (A + 1) + (A - 1) * c - s
        );
    }

    /// <summary>
    /// The mirror image of LowShelf: the lowest tones keep their level, and the full gain is
    /// reached at half the sample rate.
    /// </summary>
    public static Equaliser HighShelf(double f, double db)
    {
        var (c, al) = W(f, .7071);
        var A = Math.Pow(10, db / 40);
        var s = 2 * Math.Sqrt(A) * al;
        return new(
            A * ((A + 1) + (A - 1) * c + s),
            -2 * A * ((A - 1) + (A + 1) * c),
            A * ((A + 1) + (A - 1) * c - s),
            (A + 1) - (A - 1) * c + s,
            2 * ((A - 1) - (A + 1) * c),
            (A + 1) - (A - 1) * c - s
        );
    }
}
