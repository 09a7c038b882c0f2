namespace Tools.Sounds;

/// <summary>A sheet on which one effect is laid out in layers.</summary>
public sealed class Patch
{
    public readonly Dice Dice;
    public float Room = -17;
    public float RoomSec = .45f;
    public float Top = 11000;
    public float Low = 55;
    public double Loud = double.NaN;
    public double Most = .42; // how far the attack may be pressed over the body; less for what swells or sustains
    private float[] x = new float[Units.Rate * 6];

    public Patch(int seed)
    {
        Dice = new Dice(seed);
    }

    /// <summary>Puts a layer at a time (seconds) and level (dB, relative to its own peak of 1).</summary>
    public Patch At(double sec, double db, float[] s)
    {
        var pk = 1e-9f;
        foreach (var v in s)
            pk = Math.Max(pk, Math.Abs(v));
        var g = Units.Gain(db) / pk;
        var o = (int)(sec * Units.Rate);
        for (var i = 0; i < s.Length && o + i < x.Length; i++)
            x[o + i] += (float)(s[i] * g);
        return this;
    }

    public double Vary(double v, double share) => v * (1 + Dice.Signed() * share);

    /// <summary>An untuned plate: short and dry when t60 is small, a struck girder when long.</summary>
    public float[] Plate(double hz, double t60, double soft = 4500, double tilt = .7) => Play.Metal(hz, t60, tilt, soft, Dice, 10);

    /// <summary>A tuned steel tongue, the "voice" of good news. Midi pitch.</summary>
    public float[] Chime(double midi, double t60, double soft = 4500, double body = 1)
    {
        var f = Units.Hz(midi);
        var m = new Mode[]
        {
            new(1, .75, t60 * .28),
            new(1.0007, .5, t60),
            new(2.003, .42 * body, t60 * .7),
            new(3.01, .2 * body, t60 * .45),
            new(4.2, .08, t60 * .3),
            new(5.43, .12, t60 * .22),
            new(8.9, .06, t60 * .12),
        };
        var x = Play.Modal(f, t60, m, Dice, soft * 1.5, 1.1, 1.1, .35);
        Play.Thump(x, Dice, Math.Min(3800, f * 5), 1, 7, .16 * soft / 4500);
        return x;
    }

    /// <summary>A small switch or latch: two close clicks of hard parts.</summary>
    public float[] Latch(double hz, double gapMs = 9, double soft = 4200)
    {
        var a = Play.Modal(hz, .09, [new(1, 1, .045), new(1.58, .6, .03), new(2.44, .4, .02), new(.37, .7, .04)], Dice, soft, .5, 9, .2);
        var b = Play.Modal(hz * 1.22, .07, [new(1, 1, .03), new(1.7, .5, .02), new(.4, .5, .03)], Dice, soft, .4, 9, .2);
        var g = (int)(gapMs * .001 * Units.Rate);
        var o = new float[a.Length + g];
        for (var i = 0; i < a.Length; i++)
            o[i] += a[i] * .55f;
        for (var i = 0; i < b.Length && i + g < o.Length; i++)
            o[i + g] += b[i];
        return o;
    }

    public float[] Rock(double hz, double t60 = .08, double soft = 2600)
    {
        var a = Play.Modal(
            hz,
            t60 * 1.6,
            [new(1, 1, t60), new(1.68, .6, t60 * .7), new(2.41, .45, t60 * .5), new(3.67, .25, t60 * .3)],
            Dice,
            soft,
            .7,
            7,
            .25
        );
        StateFilter f = default;
        f.Set(hz * 1.5, .8);
        var g = .5;
        var d = Units.Decay(t60 * .35);
        for (var i = 0; i < a.Length; i++)
        {
            a[i] += (float)(f.BandPass(Dice.Signed()) * g * Math.Min(1, i / 25.0));
            g *= d;
        }
        return a;
    }

    /// <summary>Low weight: a falling membrane-like thump with some upper partials so that small speakers tell it.</summary>
    public float[] Thud(double from, double to, double t60, double drive = 1.6, double fall = .03)
    {
        var n = (int)(t60 * 1.1 * Units.Rate);
        var o = new float[n];
        var p = 0.0;
        var g = 1.0;
        var d = Units.Decay(t60);
        for (var i = 0; i < n; i++)
        {
            var f = to + (from - to) * Math.Exp(-i / (fall * Units.Rate));
            p += f / Units.Rate;
            var s = Math.Sin(Math.Tau * p) + .35 * Math.Sin(Math.Tau * 2.02 * p + .4) * g + .18 * Math.Sin(Math.Tau * 3.07 * p) * g;
            o[i] = (float)(Math.Tanh(s * drive * g) * Math.Min(1, i / 50.0) * Math.Min(1, (n - i) / 600.0));
            g *= d;
        }
        return o;
    }

    /// <summary>Many small stones coming to rest.</summary>
    public float[] Rubble(double sec, int count, double lo, double hi)
    {
        var o = new float[(int)((sec + .2) * Units.Rate)];
        for (var k = 0; k < count; k++)
        {
            var t = Math.Pow(Dice.Next(), 1.6) * sec;
            var s = Rock(lo * Math.Pow(hi / lo, Dice.Next()), Dice.Range(.02, .06));
            var g = Dice.Range(.2, 1) * Math.Pow(1 - t / (sec * 1.15), 1.4);
            var a = (int)(t * Units.Rate);
            for (var i = 0; i < s.Length && a + i < o.Length; i++)
                o[a + i] += (float)(s[i] * g);
        }
        return o;
    }

    private static readonly double[] Dec = MakeDec();

    private static double[] MakeDec()
    {
        var T = 96;
        var h = new double[T];
        var s = 0.0;
        for (var i = 0; i < T; i++)
        {
            var d = i - (T - 1) / 2.0;
            var fc = 16500.0 / (4 * Units.Rate);
            h[i] =
                Math.Sin(Math.Tau * fc * d)
                / (Math.PI * d)
                * (.42 - .5 * Math.Cos(Math.Tau * (i + .5) / T) + .08 * Math.Cos(2 * Math.Tau * (i + .5) / T));
            s += h[i];
        }
        for (var i = 0; i < T; i++)
            h[i] /= s;
        return h;
    }

    private static float[] Over(double sec, Func<double, double> f)
    {
        var n = (int)(sec * Units.Rate);
        var m = n * 4;
        var b = new double[m + 96];
        for (var i = 0; i < m; i++)
            b[i + 48] = f(i / (4.0 * Units.Rate));
        var o = new float[n];
        for (var i = 0; i < n; i++)
        {
            var s = 0.0;
            for (var k = 0; k < 96; k++)
                s += b[i * 4 + k] * Dec[k];
            o[i] = (float)s;
        }
        return o;
    }

    /// <summary>A charged tone gliding from one pitch to another; index = roughness, jitter = unrest.</summary>
    public float[] Volt(
        double f0,
        double f1,
        double sec,
        double index = 2,
        double jitter = .02,
        double att = .004,
        double curve = 3,
        double ratio = 1.5,
        double hold = 0
    )
    {
        var p = 0.0;
        var q = 0.0;
        var j = 0.0;
        var dt = 1 / (4.0 * Units.Rate);
        var r = Dice;
        return Over(sec, t =>
        {
            var u = t / sec;
            var f = f0 * Math.Pow(f1 / f0, 1 - Math.Exp(-curve * u));
            j += (r.Signed() - j * .002) * .012;
            f *= 1 + jitter * j;
            p += f * dt;
            q += f * ratio * dt;
            var env = Units.Smooth(t / att) * (u < hold ? 1 : Math.Pow(1 - (u - hold) / (1 - hold), 1.8));
            return Math.Sin(Math.Tau * p + index * (.35 + .65 * env) * Math.Sin(Math.Tau * q)) * env;
        });
    }

    /// <summary>Sparks: irregular discharges, each a burst of noise gated by the mains-like hum.</summary>
    public float[] Arc(double sec, double hum, double hz, double q = .9, double att = .002, double density = 1)
    {
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        StateFilter a = default;
        StateFilter b = default;
        a.Set(hz, q);
        b.Set(hz * 2.1, q);
        var p = 0.0;
        var e = 0.0;
        var lvl = 0.0;
        var hold = 0.0;
        for (var i = 0; i < n; i++)
        {
            var u = i / (double)n;
            p += hum * (1 + .08 * Dice.Signed()) / Units.Rate;
            if (p >= 1)
            {
                p -= 1;
                e = Dice.Range(.35, 1);
            }
            e *= .9965;
            if (hold-- <= 0)
            {
                hold = Dice.Range(.004, .03) * Units.Rate;
                lvl = Dice.Next() < .75 * density ? Dice.Range(.4, 1) : .12;
            }
            var s = Dice.Signed() * e * lvl;
            o[i] = (float)((a.BandPass(s) + .35 * b.BandPass(s)) * Units.Smooth(i / (att * Units.Rate)) * Math.Pow(1 - u, 1.3));
        }
        return o;
    }

    /// <summary>An electric motor under load: gear whine that speeds up and slows down.</summary>
    public float[] Motor(double hz, double sec, double rise = 1.25, double wob = .01, double soft = 1600)
    {
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        Saw a = default;
        Saw b = default;
        StateFilter f = default;
        var ph = Dice.Next();
        for (var i = 0; i < n; i++)
        {
            var u = i / (double)n;
            var k = Math.Sin(Math.PI * Math.Min(1, Math.Min(u, 1 - u) * 5) / 2);
            var h = hz * (1 + (rise - 1) * k) * (1 + wob * Math.Sin(Math.Tau * (11 * i / (double)Units.Rate + ph)));
            if ((i & 15) == 0)
                f.Set(soft * (.5 + .7 * k), .9);
            var s = a.Next(h) * .6 + b.Pulse(h * 3.02, .3) * .25 + Dice.Signed() * .12;
            o[i] = (float)(f.LowPass(s) * Math.Pow(k, 1.3) * Math.Min(1, (n - i) / 500.0));
        }
        return o;
    }

    public float[] Air(double f0, double f1, double sec, double peak = .35, double q = .9, double hp = 120)
    {
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        StateFilter f = default;
        StateFilter h = default;
        h.Set(hp, .7);
        for (var i = 0; i < n; i++)
        {
            var u = i / (double)n;
            if ((i & 15) == 0)
                f.Set(f0 * Math.Pow(f1 / f0, u), q);
            var e =
                u < peak ? Math.Pow(Math.Sin(Math.PI / 2 * u / peak), 2) : Math.Pow(Math.Cos(Math.PI / 2 * (u - peak) / (1 - peak)), 2.2);
            o[i] = (float)(h.HighPass(f.BandPass(Dice.Signed())) * e);
        }
        return o;
    }

    /// <summary>Burning gas: a fluttering roar that moves from f0 to f1, with pops of slag in it.</summary>
    public float[] Flame(double sec, double f0, double f1, double peak = .12, double flutter = .45, double pops = 40)
    {
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        StateFilter a = default;
        StateFilter b = default;
        StateFilter c = default;
        c.Set(2300, 1.2);
        var j = 0.0;
        var k = 1 - Math.Exp(-Math.Tau * 16 / Units.Rate);
        var e = 0.0;
        for (var i = 0; i < n; i++)
        {
            var u = i / (double)n;
            if ((i & 15) == 0)
            {
                var f = f0 * Math.Pow(f1 / f0, u);
                a.Set(f, .7);
                b.Set(f * .3, .8);
            }
            j += (Dice.Signed() - j) * k;
            if (Dice.Next() < pops / Units.Rate)
                e = Dice.Range(.4, 1.3);
            e *= .992;
            var nz = Dice.Signed();
            var env =
                u < peak ? Math.Pow(Math.Sin(Math.PI / 2 * u / peak), 2) : Math.Pow(Math.Cos(Math.PI / 2 * (u - peak) / (1 - peak)), 1.7);
            var gusts = (a.BandPass(nz) + 1.3 * b.LowPass(nz)) * Math.Clamp(1 + flutter * j * 48, .15, 2.2) * env;
            o[i] = (float)(gusts + c.BandPass(nz) * e * Math.Sqrt(env) * .8);
        }
        return o;
    }

    /// <summary>Thunder rolling away: bursts of air, each lower and farther than the last.</summary>
    public float[] Thunder(double sec, double f0, double f1, int rolls = 6)
    {
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        StateFilter a = default;
        StateFilter b = default;
        var at = Enumerable.Range(0, rolls).Select(k => k == 0 ? 0 : sec * .62 * (k + Dice.Signed() * .35) / rolls).ToArray();
        var g = at.Select((_, k) => Math.Pow(.74, k) * (k == 0 ? 1 : Dice.Range(.6, 1.1))).ToArray();
        for (var i = 0; i < n; i++)
        {
            var t = i / (double)Units.Rate;
            var u = t / sec;
            var e = 0.0;
            if ((i & 15) == 0)
            {
                var f = f0 * Math.Pow(f1 / f0, Math.Sqrt(u));
                a.Set(f, .6);
                b.Set(f * .9, .6);
            }
            for (var k = 0; k < rolls; k++)
            {
                var d = t - at[k];
                if (d > 0)
                    e += g[k] * Units.Smooth(d / (k == 0 ? .002 : .035)) * Math.Exp(-d / (.09 + .035 * k));
            }
            o[i] = (float)(b.LowPass(a.LowPass(Dice.Signed())) * e * Units.Smooth((1 - u) * 4));
        }
        return o;
    }

    /// <summary>Steel under strain: a long beam that sticks and slips, rate0 to rate1 times a second.</summary>
    public float[] Groan(double sec, double rate0, double rate1, double hz, double bend = .12, double q = 16)
    {
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        double[] ra = [1, 1.47, 1.98, 2.94, 4.23];
        double[] am = [1, .8, .6, .35, .2];
        var f = new StateFilter[5];
        var p = 0.0;
        var e = 0.0;
        var j = 0.0;
        for (var i = 0; i < n; i++)
        {
            var u = i / (double)n;
            j += (Dice.Signed() - j) * .0006;
            if ((i & 15) == 0)
            {
                var h = hz * (1 + bend * Math.Sin(Math.PI * u) + j * 1.5);
                for (var k = 0; k < 5; k++)
                    f[k].Set(h * ra[k], q);
            }
            p += rate0 * Math.Pow(rate1 / rate0, u) * (1 + j * 9) / Units.Rate;
            if (p >= 1)
            {
                p -= 1;
                e = Dice.Range(.6, 1);
            }
            e *= .985;
            var x = e * (.6 + .4 * Dice.Signed());
            var s = 0.0;
            for (var k = 0; k < 5; k++)
                s += f[k].BandPass(x) * am[k];
            o[i] = (float)(Math.Tanh(s * 5) * Units.Smooth(u / .12) * Math.Pow(1 - u, .7));
        }
        return o;
    }

    /// <summary>A cast bell. Its third is faint, so that it agrees with every piece.</summary>
    public float[] Toll(double midi, double t60, double soft = 3000)
    {
        Mode[] m =
        [
            new(.5, .4, t60),
            new(1, .7, t60 * .6),
            new(1.0022, .4, t60 * .62),
            new(1.25, .16, t60 * .3),
            new(1.5, .22, t60 * .3),
            new(2, .8, t60 * .36),
            new(2.51, .26, t60 * .2),
            new(3.01, .28, t60 * .17),
            new(4.12, .2, t60 * .1),
            new(5.4, .13, t60 * .07),
            new(6.8, .08, t60 * .05),
        ];
        var x = Play.Modal(Units.Hz(midi), t60, m, Dice, soft, 1, .8, .35);
        Play.Thump(x, Dice, 1500, .9, 12, .35);
        return x;
    }

    /// <summary>
    /// One syllable of a machine: a reed through a mouth that opens from "oo" (0) to "ah" (1). Size below 1 is a bigger head.
    /// </summary>
    public float[] Say(double midi, double sec, double open0, double open1, double size = 1, double grain = .08)
    {
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        Saw a = default;
        Saw b = default;
        StateFilter x = default;
        StateFilter y = default;
        StateFilter z = default;
        StateFilter l = default;
        l.Set(3600 * size, .6);
        var hz = Units.Hz(midi);
        var amp = 0.0;
        for (var i = 0; i < n; i++)
        {
            var t = i / (double)Units.Rate;
            var u = t / sec;
            if ((i & 15) == 0)
            {
                var m = Units.Lerp(open0, open1, Units.Smooth(u * 1.6));
                x.Set((300 + 430 * m) * size, 3.2);
                y.Set((780 + 620 * m) * size, 4);
                z.Set(2500 * size, 4);
            }
            var h = hz * Units.Cents(-130 * Math.Exp(-t / .014) - 35 * u * u);
            var s = .7 * a.Next(h) + .5 * b.Pulse(h * 1.002, .22) + grain * Dice.Signed();
            amp = Units.Smooth(t / .007) * Math.Pow(1 - u, .9);
            o[i] = (float)(l.LowPass(x.BandPass(s) + .6 * y.BandPass(s) + .25 * z.BandPass(s) + .12 * s) * amp);
        }
        return o;
    }

    /// <summary>A single player of an instrument of the music.</summary>
    public float[] Note(Instrument who, double midi, double sec, double vel = .6)
    {
        return who(new Tone(sec, midi, vel), Dice).Left;
    }

    /// <summary>Adds the shared small room, trims, balances body against attack until the loudness fits, sets the peak.</summary>
    public float[] Finish(double target, double peakDb = -3)
    {
        if (!double.IsNaN(Loud))
            target = Loud;
        var pk = x.Max(Math.Abs);
        for (var i = 0; i < x.Length; i++)
            x[i] /= pk;
        if (Room > -60)
        {
            var w = new Reverb(RoomSec, RoomSec * .55, .42, 4).Run(new Wave(x, x), false, 200, 6000);
            var g = (float)Units.Gain(Room) * 2.2f;
            for (var i = 0; i < x.Length; i++)
                x[i] += w.Left[i] * g;
        }
        Studio.Mono(x, Equaliser.HighPass(Low, .7), Equaliser.LowPass(Top, .6));
        pk = x.Max(Math.Abs);
        var a = Array.FindIndex(x, v => Math.Abs(v) > pk * .004);
        var b = Array.FindLastIndex(x, v => Math.Abs(v) > pk * .0022);
        a = Math.Max(0, a - 22);
        b = Math.Min(x.Length - 1, b + 400);
        var y = x[a..b];
        var n = y.Length;
        var fi = 24;
        var fo = Math.Min(n / 4, (int)(.025 * Units.Rate));
        for (var i = 0; i < fi; i++)
            y[i] *= i / (float)fi;
        for (var i = 0; i < fo; i++)
            y[n - 1 - i] *= (float)Units.Smooth(i / (double)fo);
        // envelope for the balance of attack and body
        var env = new double[n];
        var e = 0.0;
        var up = Math.Exp(-1 / (.0015 * Units.Rate));
        var dn = Math.Exp(-1 / (.035 * Units.Rate));
        var em = 0.0;
        for (var i = 0; i < n; i++)
        {
            double v = Math.Abs(y[i]);
            e = v > e ? up * e + (1 - up) * v : dn * e + (1 - dn) * v;
            env[i] = e;
            em = Math.Max(em, e);
        }
        float[] Level(float[] z, double db)
        {
            var t = 0.0;
            for (var i = 0; i < n; i++)
                t = Math.Max(t, Meter.TruePeakAt(z, i, false));
            var g = Units.Gain(db) / t;
            for (var i = 0; i < n; i++)
                z[i] *= (float)g;
            return z;
        }
        // p > 0: attack over body; p < 0: the attack is pressed softly into the body, as tape would
        float[] Shape(double p)
        {
            var z = new float[n];
            if (p >= 0)
            {
                for (var i = 0; i < n; i++)
                    z[i] = (float)(y[i] * Math.Pow(Math.Max(env[i] / em, .05), p));
                return Level(z, peakDb);
            }
            var t = 0.0;
            var k = .02 - p * 10;
            foreach (var v in y)
                t = Math.Max(t, Math.Abs(v));
            for (var i = 0; i < n; i++)
                z[i] = (float)(Math.Tanh(y[i] / t * k) / k);
            return Level(z, peakDb);
        }
        var lo = -.35;
        var hi = Most;
        for (var it = 0; it < 12; it++)
        {
            var p = (lo + hi) / 2;
            if (Meter.Peak(Shape(p), .1) > target)
                lo = p;
            else
                hi = p;
        }
        var o = Shape((lo + hi) / 2);
        var over = Meter.Peak(o, .1) - target;
        if (over > .3)
            Level(o, peakDb - Math.Min(over, 4));
        return o;
    }
}
