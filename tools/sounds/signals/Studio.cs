/*
 * Changes sound in place: equalising, chorus, echo, compression and limiting. Most effects hand
 * Each a function that takes a pair of samples and returns a new one, and keep delay lines,
 * filters and gains in captured variables, so the calls must come in sample order. Mono runs over
 * a bare array instead, and Limit makes passes of its own because it needs samples ahead of the
 * current one.
 */
namespace Tools.Sounds;

/// <summary>
/// Effects work on a whole buffer. In a loop they run round it twice and keep the second lap, so that every tail at the end is already
/// sounding at the start.
/// </summary>
public static class Studio
{
    public static void Each(Wave b, bool loop, Func<int, double, double, (double, double)> f)
    {
        // The first lap drops its results and leaves the buffer alone; it only brings the state
        // held by f to where the end of the loop leaves it.
        if (loop)
            for (var i = 0; i < b.Length; i++)
                f(i, b.Left[i], b.Right[i]);
        for (var i = 0; i < b.Length; i++)
        {
            // Both samples are read before either is stored. In a mono wave the two arrays are
            // one, so the right result remains.
            var (l, r) = f(i, b.Left[i], b.Right[i]);
            b.Left[i] = (float)l;
            b.Right[i] = (float)r;
        }
    }

    public static void Eq(Wave b, bool loop, params Equaliser[] eq)
    {
        foreach (var q in eq)
        {
            var l = q.Copy();
            var r = q.Copy();
            Each(b, loop, (_, x, y) => (l.Pass(x), r.Pass(y)));
        }
    }

    public static void Mono(float[] x, params Equaliser[] eq)
    {
        foreach (var q in eq)
        {
            var c = q.Copy();
            for (var i = 0; i < x.Length; i++)
                x[i] = (float)c.Pass(x[i]);
        }
    }

    /// <summary>Three slow moving short delays a side: width without detuning the middle.</summary>
    public static void Chorus(Wave b, bool loop, double mix = .45, double depthMs = 2.2)
    {
        // A power of two, so that & (M - 1) wraps indices, negative ones included. The longest
        // default delay, 19 + 1.7 + 2.2 ms, is about 1010 samples and fits.
        var M = 4096;
        var w = 0;
        var dl = new double[M];
        var dr = new double[M];
        var T = b.Length / (double)Units.Rate;
        // In a buffer of 10 seconds .23 Hz makes 2.3 cycles, rounded to 2, so the sweep meets
        // itself at the seam. The result is in radians per sample.
        double Cyc(double hz) => Math.Max(1, Math.Round(hz * T)) / b.Length * Math.Tau; // whole cycles in a loop
        double[] f = [Cyc(.23), Cyc(.37), Cyc(.61)];
        double[] bas = [9, 13.5, 19];
        Each(b, loop, (i, x, y) =>
        {
            w = (w + 1) & (M - 1);
            dl[w] = x;
            dr[w] = y;
            var l = 0.0;
            var r = 0.0;
            for (var k = 0; k < 3; k++)
            {
                var s = Math.Sin(f[k] * i + k * 2.1);
                var c = Math.Cos(f[k] * i + k * 1.3);
                l += Tap(dl, w, M, (bas[k] + depthMs * s) * .001 * Units.Rate);
                r += Tap(dr, w, M, (bas[k] + 1.7 + depthMs * c) * .001 * Units.Rate);
            }
            return (x * (1 - mix * .4) + l * mix * .5, y * (1 - mix * .4) + r * mix * .5);
        });
    }

    private static double Tap(double[] d, int w, int M, double delay)
    {
        var i = (int)delay;
        var f = delay - i;
        // A delay of 300.25 mixes .75 of the sample 300 back with .25 of the one 301 back, so a
        // moving delay glides instead of stepping.
        return d[(w - i) & (M - 1)] * (1 - f) + d[(w - i - 1) & (M - 1)] * f;
    }

    /// <summary>Echo that walks from side to side and loses its top on the way.</summary>
    public static void PingPong(Wave b, bool loop, double sec, double fb, double mix, double lp = 3200, double hp = 300)
    {
        var D = (int)(sec * Units.Rate);
        var w = 0;
        var l = new double[D];
        var r = new double[D];
        var f1 = Equaliser.LowPass(lp);
        var f2 = Equaliser.LowPass(lp);
        var h1 = Equaliser.HighPass(hp);
        var h2 = Equaliser.HighPass(hp);
        Each(b, loop, (_, x, y) =>
        {
            // Slot w still holds what was stored D samples ago. Input enters the left line only:
            // its echo comes left after D samples, crosses to the right line after 2D scaled by
            // fb, and returns left after 3D scaled by fb squared.
            var a = l[w];
            var c = r[w];
            l[w] = h1.Pass(f1.Pass((x + y) * .5 + c * fb));
            r[w] = h2.Pass(f2.Pass(a * fb * 1.0));
            w = (w + 1) % D;
            return (x + a * mix, y + c * mix / Math.Max(fb, .3));
        });
    }

    /// <summary>Gentle stereo-linked compressor with a soft knee.</summary>
    public static void Glue(Wave b, bool loop, double thrDb, double ratio, double attMs, double relMs, double knee = 8)
    {
        var e = 0.0;
        var g = 0.0;
        var ca = Math.Exp(-1 / (attMs * .001 * Units.Rate));
        var cr = Math.Exp(-1 / (relMs * .001 * Units.Rate));
        var cw = Math.Exp(-1 / (.010 * Units.Rate));
        var side = Equaliser.HighPass(90);
        var side2 = Equaliser.HighPass(90);
        Each(b, loop, (_, x, y) =>
        {
            var sx = side.Pass(x);
            var sy = side2.Pass(y);
            e = cw * e + (1 - cw) * (sx * sx + sy * sy) * .5;
            var over = 10 * Math.Log10(e + 1e-12) - thrDb;
            double want;
            if (over < -knee / 2)
                want = 0;
            else if (over > knee / 2)
                want = over * (1 / ratio - 1);
            else
            {
                // With knee 8 and ratio 2, over = 0 gives -.5 dB and over = 4 gives -2 dB, just
                // where the straight line starts, so the curves join.
                var t = over + knee / 2;
                want = (1 / ratio - 1) * t * t / (2 * knee);
            }
            g = want < g ? ca * g + (1 - ca) * want : cr * g + (1 - cr) * want;
            var m = Units.Gain(g);
            return (x * m, y * m);
        });
    }

    /// <summary>Look-ahead limiter on the true (four times oversampled) peak.</summary>
    public static void Limit(Wave b, bool loop, double ceilDb)
    {
        var n = b.Length;
        var W = 96;
        var c = Units.Gain(ceilDb);
        var need = new double[n];
        for (var i = 0; i < n; i++)
        {
            var p = Math.Max(Meter.TruePeakAt(b.Left, i, loop), b.Mono ? 0 : Meter.TruePeakAt(b.Right, i, loop));
            need[i] = p > c ? c / p : 1;
        }
        if (need.Min() >= 1)
            return;
        int Ix(int i) => loop ? ((i % n) + n) % n : Math.Clamp(i, 0, n - 1);
        var m = new double[n];
        var dq = new LinkedList<int>();
        for (var i = -W; i < n + W; i++)
        {
            // Keeps a sliding minimum: need rises from the front of the queue to its back, so the
            // front is the smallest within W samples either side of o.
            while (dq.Count > 0 && need[Ix(dq.Last!.Value)] >= need[Ix(i)])
                dq.RemoveLast();
            dq.AddLast(i);
            while (dq.First!.Value < i - 2 * W)
                dq.RemoveFirst();
            var o = i - W;
            if (o >= 0 && o < n)
                m[o] = need[Ix(dq.First!.Value)];
        }
        var rel = 1 - Math.Exp(-1 / (.12 * Units.Rate));
        var g = 1.0;
        for (var lap = 0; lap < (loop ? 2 : 1); lap++)
            for (var i = 0; i < n; i++)
            {
                // Gain drops at once and recovers slowly. As g never exceeds m, the values
                // averaged below around a peak are all at or under what that peak needs, so
                // smoothing can't let it through.
                g = Math.Min(m[i], g + (1 - g) * rel);
                if (lap == (loop ? 1 : 0))
                    need[i] = g;
            }
        var acc = 0.0;
        for (var i = -W; i <= W; i++)
            acc += need[Ix(i)];
        for (var i = 0; i < n; i++)
        {
            var s = acc / (2 * W + 1);
            m[i] = s;
            acc += need[Ix(i + W + 1)] - need[Ix(i - W)];
        }
        for (var i = 0; i < n; i++)
        {
            b.Left[i] = (float)(b.Left[i] * m[i]);
            if (!b.Mono)
                b.Right[i] = (float)(b.Right[i] * m[i]);
        }
    }
}
