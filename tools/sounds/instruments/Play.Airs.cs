/*
 * Synthesises stereo notes sample by sample from filtered noise, clustered sine partials and
 * narrow pulses. Each instrument is a function of a note event and a dice that returns a new Wave.
 * Filters, phases and envelopes are locals, so one note hands nothing to the next except the
 * advanced state of the dice. Noise is a factory whose arguments are captured when its fields are
 * built; the other fields are lambdas in their own right. Swept filters are retuned once per block
 * of 16 or 32 samples, and index 0 passes that test, so they are set before their first sample.
 */
namespace Tools.Sounds;

// This part holds noises and air.
public static partial class Play
{
    /// <summary>
    /// Length comes from att + t60 alone; the note's own duration is not read. The sweep is in
    /// octaves over that whole length: with 1.2, Steam's band climbs from 1500 Hz to about 3446 Hz.
    /// </summary>
    public static Instrument Noise(double hz, double q, double att, double t60, double hp = 20, double sweep = 0) =>
        (e, r) =>
        {
            var n = (int)((att + t60) * Units.Rate);
            var l = new float[n];
            var c = new float[n];
            StateFilter a = default;
            StateFilter b = default;
            StateFilter h1 = default;
            StateFilter h2 = default;
            h1.Set(hp, .7);
            h2.Set(hp, .7);
            var amp = Math.Pow(e.Vel, 1.3);
            for (var i = 0; i < n; i++)
            {
                var t = i / (double)Units.Rate;
                // After the attack the level falls by 60 dB over t60. The Min factor then pulls
                // the last 400 samples down to almost nothing, so the buffer does not end on a
                // step.
                var env = t < att ? Units.Smooth(t / att) : Math.Pow(10, -3 * (t - att) / t60) * Math.Min(1, (n - i) / 400.0);
                if ((i & 15) == 0)
                {
                    var f = hz * Math.Pow(2, sweep * t / (att + t60));
                    a.Set(f, q);
                    b.Set(f * 1.03, q);
                }
                var nz = r.Signed();
                var n2 = r.Signed();
                // Both channels hear both draws with the weights swapped, so they stay related yet
                // differ. The second band, tuned 3% higher, widens them a little more.
                l[i] = (float)(h1.HighPass(a.BandPass(nz + n2 * .6)) * env * amp);
                c[i] = (float)(h2.HighPass(b.BandPass(nz * .6 + n2)) * env * amp);
            }
            return new Wave(l, c);
        };

    public static readonly Instrument Shaker = Noise(6000, 1.1, .018, .07, 3000);

    public static readonly Instrument Hat = Noise(6800, .7, .002, .06, 4200);

    public static readonly Instrument Steam = Noise(1500, .8, .16, .7, 500, 1.2);

    public static readonly Instrument Brush = Noise(3800, .6, .006, .22, 1200);

    /// <summary>Evening wind over the water; comes and goes.</summary>
    public static readonly Instrument Breeze = (e, r) =>
    {
        var n = (int)(e.Sec * Units.Rate);
        var b = new Wave(n);
        StateFilter l = default;
        StateFilter q = default;
        var m = r.Range(1.5, 2.5);
        var o = r.Next();
        for (var i = 0; i < n; i++)
        {
            var u = i / (double)n;
            var env = Math.Pow(Math.Sin(Math.PI * u), 1.5);
            // The gust factor moves between .5 and 1 and runs through 1.5 to 2.5 cycles per note
            // from a random phase.
            var g = env * (.75 + .25 * Math.Sin(Math.Tau * (m * u + o)));
            if ((i & 31) == 0)
            {
                // The band centres follow the same g as the loudness, so a stronger gust is also
                // higher: the left goes from 420 Hz at rest towards 1120 Hz.
                l.Set(420 + 700 * g, .7);
                q.Set(460 + 760 * g, .7);
            }
            var a = r.Signed();
            var c = r.Signed();
            b.Left[i] = (float)(l.BandPass(a + .4 * c) * g * e.Vel);
            b.Right[i] = (float)(q.BandPass(c + .4 * a) * g * e.Vel);
        }
        return b;
    };

    /// <summary>Rising shimmer of struck plates that leads into a new section; lasts as long as the note.</summary>
    public static readonly Instrument Swell = (e, r) =>
    {
        var n = (int)((e.Sec + 1.6) * Units.Rate);
        var b = new Wave(n);
        var amp = Math.Pow(e.Vel, 1.3);
        for (var k = 0; k < 54; k++)
        {
            // Spreads the partials evenly in octaves rather than in hertz, from 330 Hz to about
            // 6500 Hz.
            var f = 330 * Math.Pow(2, r.Next() * 4.3);
            var w = Math.Tau * f / Units.Rate;
            var ph = r.Next() * Math.Tau;
            var pan = r.Next();
            var g = Math.Pow(f / 330, -.65) * .12;
            var tr = r.Range(.6, 5);
            var tp = r.Next() * Math.Tau;
            var c = Math.Cos(w);
            var s = Math.Sin(w);
            var re = Math.Sin(ph);
            var im = Math.Cos(ph);
            // Higher partials enter later, by up to .35 of the note for the topmost.
            var lag = .35 * Math.Log2(f / 330) / 4.3;
            for (var i = 0; i < n; i++)
            {
                var t = i / (double)Units.Rate;
                var u = t / e.Sec;
                // Each partial reaches 1 at u = 1 whatever its lag, and the tail starts from 1, so
                // the join has no jump. Max keeps the base from going negative, which a fractional
                // power would turn into NaN. High partials die sooner: the rate is about 2.1 per
                // second at 330 Hz and 4.6 at 6500 Hz.
                var env =
                    u < 1
                        ? Math.Pow(Math.Max(0, (u - lag) / (1 - lag)), 2.2)
                        : Math.Exp(-(t - e.Sec) * (2 + f / 2500)) * Math.Min(1, (n - i) / 2000.0);
                var v = re * env * g * (1 + .3 * Math.Sin(tr * t * Math.Tau + tp));
                b.Left[i] += (float)(v * amp * Math.Sqrt(1 - pan));
                b.Right[i] += (float)(v * amp * Math.Sqrt(pan));
                // Turns the sine and cosine pair by w, which avoids a Sin call for the carrier.
                // The new sine waits in q because the next line still needs the old one.
                var q = re * c + im * s;
                im = im * c - re * s;
                re = q;
            }
        }
        StateFilter a = default;
        StateFilter d = default;
        for (var i = 0; i < n; i++)
        {
            var t = i / (double)Units.Rate;
            var u = t / e.Sec;
            // The noise layer rises as a cube, so it is heard mostly near the peak: halfway
            // through it stands at only .125.
            var env = u < 1 ? Math.Pow(u, 3) : Math.Exp(-(t - e.Sec) * 4) * Math.Min(1, (n - i) / 2000.0);
            if ((i & 15) == 0)
            {
                a.Set(2500 + 3500 * Math.Min(u, 1), .6);
                d.Set(2600 + 3500 * Math.Min(u, 1), .6);
            }
            b.Left[i] += (float)(a.BandPass(r.Signed()) * env * amp * .22);
            b.Right[i] += (float)(d.BandPass(r.Signed()) * env * amp * .22);
        }
        return b;
    };

    /// <summary>Electric murmur: a comb of sparks at the pitch of the note.</summary>
    public static readonly Instrument Current = (e, r) =>
    {
        var rel = .25;
        var n = (int)((e.Sec + rel) * Units.Rate);
        var b = new Wave(n);
        Saw o = default;
        Saw o2 = default;
        StateFilter f1 = default;
        StateFilter f2 = default;
        var hz = e.Hz;
        var a = Math.Pow(e.Vel, 1.3);
        var jit = 0.0;
        var env = 0.0;
        for (var i = 0; i < n; i++)
        {
            var t = i / (double)Units.Rate;
            if ((i & 15) == 0)
            {
                env = Env(t, e.Sec, .03, rel);
                // A leaky random walk: each update adds a small random step and pulls jit slightly
                // back towards zero, so it wanders without drifting off.
                jit += (r.Signed() - jit * .04) * .08;
                // The bands sit around the fifth and seventh harmonics, and jit moves them in
                // opposite directions. Both filter the same pulse signal, so the stereo image
                // comes from this difference alone.
                f1.Set(hz * 5 * (1 + .6 * jit), 3);
                f2.Set(hz * 7 * (1 - .5 * jit), 3);
            }
            var s = o.Pulse(hz, .08) * .5 + o2.Pulse(hz * 1.003, .11) * .5;
            b.Left[i] = (float)(f1.BandPass(s) * env * a);
            b.Right[i] = (float)(f2.BandPass(s) * env * a);
        }
        return b;
    };
}
