/*
 * Models plucked strings with a delay line one period long whose output is filtered and fed back.
 * String shapes one period of excitation, solves the loop filter for two decay times and runs the
 * loop. Pluck scales the settings by pitch and velocity, calls String, then applies body
 * equalisation, damping and gain to the same buffer in that order. The fields are Pluck presets.
 */
namespace Tools.Sounds;

// This part holds strings that are plucked.
public static partial class Play
{
    /// <summary>Karplus-Strong string in tune: loop loss solved for a low and a high decay, fractional delay by allpass.</summary>
    public static float[] String(double f0, double sec, double tLow, double tHigh, double pos, double soft, double bend, Dice r)
    {
        // The loop passes f0 times a second, so this gain per pass gives a 60 dB fall in tLow
        // seconds: 220 Hz and 4.2 s make 924 passes and about .9925.
        var g0 = Math.Pow(10, -3 / (f0 * tLow));
        var gh = Math.Pow(10, -3 / (f0 * tHigh));
        var w = Math.Tau * Math.Max(4000, f0 * 4) / Units.Rate;
        var lo = 0.0;
        var hi = .95;
        // Bisects for the one-pole coefficient whose gain at w, times g0, equals gh. Gain there
        // falls as m grows, so too much gain raises the lower bound.
        for (var it = 0; it < 40; it++)
        {
            var m = (lo + hi) / 2;
            if (g0 * (1 - m) / Math.Sqrt(1 - 2 * m * Math.Cos(w) + m * m) > gh)
                lo = m;
            else
                hi = m;
        }
        var a = (lo + hi) / 2;
        var w0 = Math.Tau * f0 / Units.Rate;
        // The loop filter's own delay at f0, in samples. It is taken off the delay length below;
        // otherwise the string would sound flat.
        var dF = Math.Atan2(a * Math.Sin(w0), 1 - a * Math.Cos(w0)) / w0;
        var P = Units.Rate / f0;
        var n = (int)(sec * Units.Rate) + 2;
        var X = (int)Math.Ceiling(P);
        var ex = new double[X];
        StateFilter lp = default;
        lp.Set(soft, .6);
        for (var i = 0; i < 200; i++)
            lp.LowPass(0);
        for (var i = 0; i < X; i++)
        {
            var p = i / P;
            // A triangle peaking at the pluck point; pos must lie strictly between 0 and 1, since
            // both pos and 1 - pos are divisors.
            var tri = p < pos ? p / pos : (1 - p) / (1 - pos);
            ex[i] = (tri - .5) * .9 + r.Signed() * .55;
        }
        // The first lap only settles the filter, and the second stores its output, so the filtered
        // period joins up with its own start.
        for (var lap = 0; lap < 2; lap++)
            for (var i = 0; i < X; i++)
            {
                var y = lp.LowPass(ex[i]);
                if (lap == 1)
                    ex[i] = y;
            }
        var cb = Math.Max(1, (int)(pos * P));
        var e2 = new double[X];
        var mean = 0.0;
        var pw = 0.0;
        // Subtracting a copy delayed by the pluck position weakens harmonics that have a node
        // there: every fourth one if pos were .25.
        for (var i = 0; i < X; i++)
            e2[i] = ex[i] - .85 * ex[(i - cb + X) % X];
        foreach (var v in e2)
            mean += v / X;
        var tp = .1 * X + 5;
        for (var i = 0; i < X; i++)
        {
            e2[i] = (e2[i] - mean) * Units.Smooth(Math.Min(i + .5, X - .5 - i) / tp);
            pw += e2[i] * e2[i] / X;
        } // starts and ends at rest: no tick
        // Brings the excitation to an RMS of .35 whatever soft and pos did to it; the tiny term
        // prevents division by zero.
        var nm = .35 / Math.Sqrt(pw + 1e-9);
        var D = (int)P + 8;
        var wp = 0;
        var d = new double[D];
        var z = 0.0;
        var ax = 0.0;
        var ay = 0.0;
        var x = new float[n];
        for (var i = 0; i < n; i++)
        {
            var per = P;
            if (bend > 0)
                per = P / Units.Cents(bend * Math.Exp(-i / (.07 * Units.Rate)));
            var need = per - dF;
            // The .3 margin keeps fr between .3 and 1.3, where the allpass coefficient stays
            // small. A need of 199.1 gives L = 198 and fr = 1.1, not 199 and .1.
            var L = (int)(need - .3);
            var fr = need - L;
            var C = (1 - fr) / (1 + fr);
            var s = d[(wp - L + D) % D];
            var ap = C * s + ax - C * ay;
            ax = s;
            ay = ap;
            z = g0 * (1 - a) * ap + a * z;
            // Excitation enters only during the first X samples; after that the loop feeds itself.
            var v = z + (i < X ? e2[i] * nm : 0);
            d[wp] = v;
            wp = (wp + 1) % D;
            x[i] = (float)v;
        }
        return x;
    }

    public static Instrument Pluck(double tLow, double tHigh, double pos, double soft, double rel, params Equaliser[] body) =>
        (e, r) =>
        {
            var f = e.Hz;
            // Higher strings ring for less time: at 880 Hz the low decay is halved, while the high
            // one drops only to .71.
            var T = tLow * Math.Pow(220 / f, .5);
            var sec = Math.Min(T, e.Sec + rel);
            var x = String(
                f,
                sec,
                T,
                tHigh * Math.Pow(220 / f, .25),
                pos * r.Range(.9, 1.1),
                soft * (.45 + .9 * e.Vel) * Math.Pow(f / 220, .3),
                5 * e.Vel,
                r
            );
            Studio.Mono(x, body);
            // Damping follows the equalisers so that their ringing is released with the string.
            Damp(x, e.Sec, rel);
            var a = Math.Pow(e.Vel, 1.3);
            for (var i = 0; i < x.Length; i++)
                x[i] = (float)(x[i] * a * Math.Min(1, i / 25.0));
            return new Wave(x);
        };

    public static readonly Instrument Zither = Pluck(
        4.2,
        .42,
        .14,
        3600,
        .5,
        Equaliser.HighPass(90),
        Equaliser.Peak(230, 1.5, 3),
        Equaliser.Peak(620, 1.5, 2),
        Equaliser.HighShelf(6500, -3)
    );

    public static readonly Instrument Harp = Pluck(
        4.5, .42, .28, 3400, .9, Equaliser.HighPass(70), Equaliser.Peak(180, 1.2, 2), Equaliser.HighShelf(6000, -3));

    public static readonly Instrument RoundBass = Pluck(
        3.2,
        .10,
        .28,
        700,
        .16,
        Equaliser.LowShelf(120, 3),
        Equaliser.Peak(650, 1, 2),
        Equaliser.LowPass(2600)
    );
}
