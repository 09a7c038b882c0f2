/*
 * Renders struck instruments as sums of decaying sine waves with short bursts of noise for the
 * blow. Modal adds up the modes of a bar or bell, and Thump then mixes noise into the same buffer;
 * Marimba, Tongue and Bell differ only in the modes, decay times and blows they hand over. These
 * three ring for a time set by pitch alone and ignore the length of the note. Piano sums its own
 * partials in stereo, and does obey the length, through Damp.
 */
namespace Tools.Sounds;

// This part holds bars, bells and strings that are struck.
public static partial class Play
{
    /// <summary>A sum of decaying modes struck by a mallet of given softness; each mode is a close pair, so it lives.</summary>
    public static float[] Modal(
        double f0,
        double sec,
        Mode[] modes,
        Dice r,
        double softHz = 20000,
        double attMs = .8,
        double beat = .5,
        double pairAmp = .35
    )
    {
        var n = (int)(sec * Units.Rate) + 2;
        var x = new double[n];
        foreach (var m in modes)
        {
            var f = f0 * m.Ratio;
            // Leaves out modes too high to render cleanly; they take no draws from r.
            if (f > 17000)
                continue;
            // A softer mallet excites high modes less: a mode at softHz is halved. At 220 Hz and
            // velocity .5 the marimba has softHz 3900, so its mode at 2046 Hz keeps .78.
            var a = m.Amp / (1 + Math.Pow(f / softHz, 2));
            for (var q = 0; q < 2; q++)
            {
                // The twin lies one to two times beat away in Hz, above or below, so the pair
                // swells and fades that many times a second.
                var ff = q == 0 ? f : f + beat * (1 + r.Next()) * (r.Next() < .5 ? -1 : 1);
                var g = q == 0 ? a * (1 - pairAmp) : a * pairAmp;
                if (g < 1e-5)
                    continue;
                var d = Units.Decay(m.T60 * (q == 0 ? 1 : 1.15));
                var w = Math.Tau * ff / Units.Rate;
                var c = Math.Cos(w) * d;
                var s = Math.Sin(w) * d;
                var re = 0.0;
                var im = g;
                {
                    var p = q == 0 ? 0 : r.Range(-.5, .5);
                    // The main wave starts at phase 0, hence from silence; its twin starts up to
                    // half a radian off.
                    re = g * Math.Sin(p);
                    im = g * Math.Cos(p);
                }
                // Ends each mode at 1.5 times its T60, which spares short modes the full length of
                // the buffer.
                var stop = Math.Min(n, (int)(m.T60 * 1.5 * Units.Rate));
                for (var i = 0; i < stop; i++)
                {
                    x[i] += re;
                    // Turns the pair (re, im) by w and shrinks it by d, which yields the next
                    // sample of a decaying sine without calling Math.Sin. The old re is still
                    // needed for im, so the new one waits in t.
                    var t = re * c + im * s;
                    im = im * c - re * s;
                    re = t;
                }
            }
        }
        // At least one sample, so the division below cannot be by zero.
        var at = Math.Max(1, (int)(attMs * .001 * Units.Rate));
        var fo = Math.Min(n, (int)(.015 * Units.Rate));
        var y = new float[n];
        for (var i = 0; i < n; i++)
        {
            var g = i < at ? Units.Smooth(i / (double)at) : 1;
            // Fades the last 15 ms, since a mode may still be sounding where the buffer ends.
            if (i > n - fo)
                g *= (n - i) / (double)fo;
            y[i] = (float)(x[i] * g);
        }
        return y;
    }

    /// <summary>
    /// Adds to x in place and stops at its end. The first 30 samples ramp up to avoid a click, and
    /// the burst is cut at 1.5 times ms.
    /// </summary>
    internal static void Thump(float[] x, Dice r, double hz, double q, double ms, double amp)
    {
        StateFilter f = default;
        f.Set(hz, q);
        var d = Units.Decay(ms * .001);
        var g = amp;
        var n = Math.Min(x.Length, (int)(ms * .0015 * Units.Rate));
        for (var i = 0; i < n; i++)
        {
            x[i] += (float)(f.BandPass(r.Signed()) * g * Math.Min(1, i / 30.0));
            g *= d;
        }
    }

    /// <summary>
    /// Leaves everything before sec as it is, fades over rel seconds along half a cosine, and
    /// writes zeros after that.
    /// </summary>
    private static void Damp(float[] x, double sec, double rel)
    {
        var s = (int)(sec * Units.Rate);
        var n = (int)(rel * Units.Rate);
        for (var i = Math.Max(s, 0); i < x.Length; i++)
        {
            var t = (i - s) / (double)n;
            x[i] *= t >= 1 ? 0 : (float)(.5 + .5 * Math.Cos(Math.PI * t));
        }
    }

    public static readonly Instrument Marimba = (e, r) =>
    {
        var f = e.Hz;
        // Higher bars ring shorter: 1.5 s at 220 Hz, about 1 s at 440.
        var T = 1.5 * Math.Pow(220 / f, .55);
        var a = Math.Pow(e.Vel, 1.4);
        var x = Modal(
            f,
            T,
            [new(1, 1, T), new(2.0, .05, T * .35), new(3.97, .24, T * .22), new(9.3, .10, T * .07), new(13.2, .04, T * .04)],
            r,
            1800 + 4200 * e.Vel,
            1.1,
            .35,
            .22
        );
        Thump(x, r, 320 + f * .5, 1.2, 26, .4);
        Thump(x, r, 2600, .8, 9, .22 + .3 * e.Vel);
        // Velocity scales the blows together with the modes, so this must follow both calls to
        // Thump.
        for (var i = 0; i < x.Length; i++)
            x[i] = (float)(x[i] * a);
        return new Wave(x);
    };

    /// <summary>Steel tongue drum: the voice of the city's metal.</summary>
    public static readonly Instrument Tongue = (e, r) =>
    {
        var f = e.Hz;
        // Modal gets at most 5 s, a limit reached below about 84 Hz. The modes keep their longer
        // T, and the fade in Modal closes the sound.
        var T = 3.4 * Math.Pow(220 / f, .4);
        var a = Math.Pow(e.Vel, 1.4);
        var x = Modal(
            f,
            Math.Min(T, 5),
            [
                new(1, 1, T),
                new(2.004, .42, T * .75),
                new(3.01, .17, T * .5),
                new(4.21, .08, T * .28),
                new(5.43, .11, T * .24),
                new(6.9, .07, T * .16),
                new(9.1, .05, T * .09),
            ],
            r,
            1800 + 4500 * e.Vel,
            1.3,
            .55,
            .4
        );
        Thump(x, r, 500, 1, 22, .25);
        Thump(x, r, 3400, .9, 8, .18 + .25 * e.Vel);
        for (var i = 0; i < x.Length; i++)
            x[i] = (float)(x[i] * a);
        return new Wave(x);
    };

    public static readonly Instrument Bell = (e, r) =>
    {
        var f = e.Hz;
        // The limit of 4 s takes effect below about 372 Hz.
        var T = 2.6 * Math.Pow(880 / f, .5);
        var a = Math.Pow(e.Vel, 1.4);
        var x = Modal(
            f,
            Math.Min(T, 4),
            [
                new(1, 1, T),
                new(2.0, .14, T * .6),
                new(2.756, .16, T * .3),
                new(4.07, .08, T * .3),
                new(5.404, .12, T * .18),
                new(8.93, .06, T * .09),
            ],
            r,
            5000 + 6000 * e.Vel,
            .8,
            .6,
            .4
        );
        Thump(x, r, 6000, .8, 5, .25);
        for (var i = 0; i < x.Length; i++)
            x[i] = (float)(x[i] * a);
        return new Wave(x);
    };

    /// <summary>Felted piano: stiff strings in pairs, hammer position, double decay, a little felt.</summary>
    public static readonly Instrument Piano = (e, r) =>
    {
        var f0 = e.Hz;
        var T = 7.5 * Math.Pow(110 / f0, .55);
        var a = Math.Pow(e.Vel, 1.5);
        var B = .00018 * Math.Pow(f0 / 130, 1.1);
        var soft = (900 + 2600 * e.Vel) * Math.Pow(f0 / 220, .35);
        // Lasts .45 s past the note at most, just longer than the .4 s that Damp needs.
        var sec = Math.Min(Math.Min(T, 7), e.Sec + .45);
        var n = (int)(sec * Units.Rate) + 2;
        var l = new double[n];
        var q = new double[n];
        var det = r.Range(.5, 1.1);
        for (var k = 1; k <= 24; k++)
        {
            // Stiffness pulls the partials sharp: at 130 Hz the tenth is about 15 cents too high.
            // Frequencies rise with k, so the first one above 9000 ends the loop.
            var f = k * f0 * Math.Sqrt(1 + B * k * k);
            if (f > 9000)
                break;
            // The sine is the hammer's place at .121 of the string, which weakens the partials
            // near its nodes: the eighth gets only .1.
            var g = Math.Abs(Math.Sin(Math.PI * k * .121)) / Math.Pow(k, .55) / (1 + Math.Pow(f / soft, 2));
            var tk = T / (1 + .16 * (k - 1) + f / 2600);
            for (var s = 0; s < 2; s++)
            {
                var ff = f * Units.Cents(s == 0 ? -det * .5 : det * .5 + r.Signed() * .2);
                var w = Math.Tau * ff / Units.Rate;
                // Each string starts with 62 % of its level in a part that dies in .3 of the time,
                // and the rest carries the long tail.
                double[] ts = [tk * .3, tk];
                double[] gs = [g * .62, g * .38];
                var c = Math.Cos(w);
                var sn = Math.Sin(w);
                var re = 0.0;
                var im = 1.0;
                var e1 = gs[0];
                var e2 = gs[1];
                var d1 = Units.Decay(ts[0]);
                var d2 = Units.Decay(ts[1]);
                var pl = s == 0 ? .75 : .45;
                var pr = s == 0 ? .45 : .75;
                // The rotation here does not shrink; e1 and e2 hold the two decays apart from it.
                for (var i = 0; i < n; i++)
                {
                    var v = re * (e1 + e2);
                    l[i] += v * pl;
                    q[i] += v * pr;
                    var t = re * c + im * sn;
                    im = im * c - re * sn;
                    re = t;
                    e1 *= d1;
                    e2 *= d2;
                }
            }
        }
        var x = new float[n];
        var y = new float[n];
        var at = 90 + 60 * (1 - e.Vel);
        for (var i = 0; i < n; i++)
        {
            var g = a * Units.Smooth(i / at);
            x[i] = (float)(l[i] * g);
            y[i] = (float)(q[i] * g);
        }
        var th = new float[n];
        // Goes into a buffer of its own so that both sides get the same noise. It is added after
        // the velocity gain and so carries a itself.
        Thump(th, r, 240, .8, 45, .16 * a);
        for (var i = 0; i < n; i++)
        {
            x[i] += th[i];
            y[i] += th[i];
        }
        // Comes last, so the felt noise is damped along with the strings.
        Damp(x, e.Sec, .4);
        Damp(y, e.Sec, .4);
        return new Wave(x, y);
    };
}
