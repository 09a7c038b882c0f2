/*
 * Measures how loud a sound is heard and how high its peaks reach between samples. Lufs and Peak
 * first weight the signal with the two filters from K and then average its energy, over gated
 * blocks for whole pieces or in the loudest window for short effects. TruePeakAt works on the
 * unweighted samples, with tables made once.
 */
namespace Tools.Sounds;

public static class Meter
{
    /// <summary>
    /// Makes new filters for each call, since they carry memory that must not pass from one channel
    /// to the next.
    /// </summary>
    private static (Equaliser, Equaliser) K()
    {
        var f = 1681.974450955533;
        var G = 3.999843853973347;
        var Q = .7071752369554196;
        var k = Math.Tan(Math.PI * f / Units.Rate);
        var vh = Math.Pow(10, G / 20);
        var vb = Math.Pow(vh, .4996667741545416);
        var a0 = 1 + k / Q + k * k;
        var s = Equaliser.Raw(
            (vh + vb * k / Q + k * k) / a0,
            2 * (k * k - vh) / a0,
            (vh - vb * k / Q + k * k) / a0,
            2 * (k * k - 1) / a0,
            (1 - k / Q + k * k) / a0
        );
        // The variables are used again for the second filter, so the first one has to be built
        // before this.
        f = 38.13547087602444;
        Q = .5003270373238773;
        k = Math.Tan(Math.PI * f / Units.Rate);
        a0 = 1 + k / Q + k * k;
        return (s, Equaliser.Raw(1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / Q + k * k) / a0));
    }

    private static float[] Weighted(float[] x)
    {
        var (a, b) = K();
        var y = new float[x.Length];
        for (var i = 0; i < x.Length; i++)
            y[i] = (float)b.Pass(a.Pass(x[i]));
        return y;
    }

    /// <summary>Integrated loudness with both gates. A mono buffer counts as one channel.</summary>
    public static double Lufs(Wave b)
    {
        var l = Weighted(b.Left);
        var r = b.Mono ? null : Weighted(b.Right);
        // Blocks of .4 seconds start every .1 seconds. A sound shorter than one block yields none
        // and is reported as -99.
        var blk = (int)(.4 * Units.Rate);
        var hop = blk / 4;
        var p = new List<double>();
        for (var s = 0; s + blk <= b.Length; s += hop)
        {
            var e = 0.0;
            // Channels are added, not averaged: the same signal on both reads 3 dB more than a
            // mono one.
            for (var i = s; i < s + blk; i++)
                e += l[i] * l[i] + (r == null ? 0 : r[i] * r[i]);
            p.Add(e / blk);
        }
        double Lk(double e) => -.691 + 10 * Math.Log10(e + 1e-15);
        // The first gate drops near silence, the second whatever lies more than 10 dB below the
        // average of the rest. Energies are averaged, not decibels.
        var a = p.Where(e => Lk(e) > -70).ToList();
        if (a.Count == 0)
            return -99;
        var g = Lk(a.Average()) - 10;
        a = a.Where(e => Lk(e) > g).ToList();
        return Lk(a.Average());
    }

    /// <summary>Loudness of a short effect: the loudest window of the given length.</summary>
    public static double Peak(float[] x, double win = .1)
    {
        var y = Weighted(x);
        var w = (int)(win * Units.Rate);
        var e = 0.0;
        var best = 0.0;
        // A running sum: each sample enters once and leaves w steps later.
        for (var i = 0; i < y.Length + w; i++)
        {
            if (i < y.Length)
                e += (double)y[i] * y[i];
            if (i >= w && i - w < y.Length)
                e -= (double)y[i - w] * y[i - w];
            if (e > best)
                best = e;
        }
        // Divided by the whole window even if the sound is shorter, so a steady tone that fills
        // half of it reads 3 dB less.
        return -.691 + 10 * Math.Log10(best / w + 1e-15);
    }

    /// <summary>
    /// Weights for the points a quarter, a half and three quarters of the way from one sample to
    /// the next.
    /// </summary>
    private static readonly double[][] Poly = MakePoly();

    private static double[][] MakePoly()
    {
        var t = new double[3][];
        for (var p = 1; p <= 3; p++)
        {
            t[p - 1] = new double[12];
            var s = 0.0;
            for (var k = 0; k < 12; k++)
            {
                // Never zero, as p / 4 is no whole number, so the division below holds.
                var d = k - 5 - p / 4.0;
                var w = .5 + .5 * Math.Cos(Math.PI * d / 6.5);
                t[p - 1][k] = Math.Sin(Math.PI * d) / (Math.PI * d) * w;
                s += t[p - 1][k];
            }
            // Scaled to a sum of 1, so that a constant signal keeps its level.
            for (var k = 0; k < 12; k++)
                t[p - 1][k] /= s;
        }
        return t;
    }

    public static double TruePeakAt(float[] x, int i, bool loop)
    {
        double m = Math.Abs(x[i]);
        // Quiet samples return at once, which spares the interpolation for most of a soft signal;
        // a higher point beside them isn't looked for.
        if (m < .25)
            return m;
        var n = x.Length;
        foreach (var t in Poly)
        {
            var s = 0.0;
            for (var k = 0; k < 12; k++)
            {
                // Weight 5 falls on the sample itself and 6 on the next one. Beyond the ends a
                // loop wraps round, and anything else counts as silence.
                var j = i + k - 5;
                if (j < 0 || j >= n)
                {
                    if (!loop)
                        continue;
                    j = (j + n) % n;
                }
                s += t[k] * x[j];
            }
            s = Math.Abs(s);
            if (s > m)
                m = s;
        }
        return m;
    }
}
