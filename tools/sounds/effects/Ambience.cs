namespace Tools.Sounds;

public static class Ambience
{
    public const double Quality = 2;

    public static readonly Dictionary<string, Func<Wave>> All =
        new() { ["amb_title"] = Title, ["amb_city"] = City, ["amb_combat"] = Combat };


    private const double Target = -26;

    /// <summary>A slow curve between 0 and 1 that returns to where it began: some waves of whole length.</summary>
    private static Func<int, double> Drift(int n, Dice r, int lo, int hi, double sharp = 1)
    {
        var w = Enumerable.Range(lo, hi - lo + 1).Select(k => (k, a: r.Range(.5, 1) / Math.Sqrt(k), p: r.Next())).ToArray();
        var s = Math.Sqrt(w.Sum(x => x.a * x.a) / 2) * 2.2;
        return i => Math.Pow(Math.Clamp(.5 + .5 * w.Sum(x => x.a * Math.Sin(Math.Tau * (x.k * (double)i / n + x.p))) / s, 0, 1), sharp);
    }

    private static void Add(Wave to, Wave b, double db)
    {
        var e = 1e-9;
        for (var i = 0; i < b.Length; i++)
            e += b.Left[i] * b.Left[i] + b.Right[i] * b.Right[i];
        var g = Units.Gain(db) / Math.Sqrt(e / 2 / b.Length);
        for (var i = 0; i < b.Length; i++)
        {
            to.Left[i] += (float)(b.Left[i] * g);
            to.Right[i] += (float)(b.Right[i] * g);
        }
    }

    /// <summary>Puts a single sound on the circle; what runs over the end goes on at the start.</summary>
    private static void Put(Wave b, double sec, float[] x, double db, double pan)
    {
        var a = (int)(sec * Units.Rate);
        var pk = x.Max(Math.Abs) + 1e-9;
        var l = Units.Gain(db) / pk * Math.Cos((pan + 1) * Math.PI / 4);
        var r = Units.Gain(db) / pk * Math.Sin((pan + 1) * Math.PI / 4);
        for (var i = 0; i < x.Length; i++)
        {
            var j = (a + i) % b.Length;
            b.Left[j] += (float)(x[i] * l);
            b.Right[j] += (float)(x[i] * r);
        }
    }

    /// <summary>Wind: gusts open the sound as they make it louder. The sides blow a little apart.</summary>
    private static Wave Wind(int n, Dice r, double hz, double open, double q, int lo = 1, int hi = 7)
    {
        var b = new Wave(n);
        for (var i = 0; i < n; i++)
        {
            var m = r.Signed();
            b.Left[i] = (float)(m * .5 + r.Signed());
            b.Right[i] = (float)(m * .5 + r.Signed());
        }
        var g = Drift(n, r, lo, hi, 1.3);
        var h = Drift(n, r, lo, hi, 1.3);
        StateFilter a = default;
        StateFilter c = default;
        StateFilter a2 = default;
        StateFilter c2 = default;
        var x = 0.0;
        var y = 0.0;
        Studio.Each(b, true, (i, l, s) =>
        {
            if ((i & 63) == 0)
            {
                x = .75 * g(i) + .25 * h(i);
                y = .75 * g(i) + .25 * h((i + n / 3) % n);
                a.Set(hz * (1 + open * x), q);
                c.Set(hz * (1 + open * y), q);
                a2.Set(hz * 2.2 * (1 + open * x), .7);
                c2.Set(hz * 2.2 * (1 + open * y), .7);
            }
            return (a2.LowPass(a.BandPass(l)) * (.45 + .55 * x), c2.LowPass(c.BandPass(s)) * (.45 + .55 * y));
        });
        Smooth(b);
        return b;
    }

    /// <summary>The steps of the gusts' curve, taken every 64 samples, must not be heard.</summary>
    private static void Smooth(Wave b) => Studio.Eq(b, true, Equaliser.LowPass(9000), Equaliser.HighPass(45));

    /// <summary>Water: drops and bubbles, each a short rising tone; thick = how many in a second.</summary>
    private static Wave Water(int n, Dice r, double thick, double lo, double hi)
    {
        var b = new Wave(n);
        var sec = n / (double)Units.Rate;
        var near = Drift(n, r, 1, 5);
        for (var k = 0; k < thick * sec; k++)
        {
            var f = lo * Math.Pow(hi / lo, r.Next());
            var d = r.Range(.012, .05) * Math.Sqrt(lo * 2 / f);
            var up = r.Range(.1, .5);
            var p = 0.0;
            var t = r.Next() * sec;
            var m = (int)(d * 6 * Units.Rate);
            var x = new float[m];
            for (var i = 0; i < m; i++)
            {
                var u = i / (d * Units.Rate);
                p += f * (1 + up * Math.Min(u, 3) / 3) / Units.Rate;
                x[i] = (float)(Math.Sin(Math.Tau * p) * Math.Exp(-u) * Units.Smooth(i / 60.0) * Math.Min(1, (m - i) / 200.0));
            }
            Put(b, t, x, -24 * Math.Sqrt(r.Next()) + 8 * near((int)(t * Units.Rate)) - 20 * Math.Log10(f / lo) * .5, r.Signed() * .8);
        }
        return b;
    }

    /// <summary>A tone of whole cycles with its upper ones, breathing slowly.</summary>
    private static Wave Hum(int n, Dice r, double hz, params double[] parts)
    {
        var b = new Wave(n);
        var sec = n / (double)Units.Rate;
        for (var k = 0; k < parts.Length; k++)
            for (var s = -1; s <= 1; s += 2)
            {
                var c = Math.Round(hz * (k + 1) * sec + s * (1 + k));
                var p = r.Next();
                var pan = s * .5;
                var g = Drift(n, r, 1, 4);
                var v = 0.0;
                for (var i = 0; i < n; i++)
                {
                    if ((i & 63) == 0)
                        v = .35 + .65 * g(i);
                    var x = Math.Sin(Math.Tau * (c * i / n + p)) * parts[k] * v;
                    b.Left[i] += (float)(x * (1 - pan));
                    b.Right[i] += (float)(x * (1 + pan));
                }
            }
        return b;
    }

    private static Wave Far(Wave b, double sec, double top) => new Reverb(sec, sec * .4, 1.3, 30).Run(b, true, 70, top);

    /// <summary>Evening over the terraces: wind that comes and goes, water against the quay, a works far below.</summary>
    private static Wave Title()
    {
        var n = (int)(19.2 * Units.Rate);
        var r = new Dice(401);
        var b = new Wave(n);
        Add(b, Wind(n, r, 300, 1.6, .7), -26);
        Add(b, Wind(n, r, 950, .9, 1.4, 2, 9), -40);
        var sea = Wind(n, r, 420, .8, .5, 4, 5);
        Add(b, sea, -36);
        Add(b, Water(n, r, 7, 300, 900), -45);
        var w = new Wave(n);
        var p = new Patch(402);
        foreach (var (t, hz) in new[] { (2.1, 118.0), (7.4, 105.0), (11.2, 124.0), (16.3, 110.0) })
            Put(w, t, p.Thud(hz * 1.6, hz, .4, 1.3), 0, p.Dice.Signed() * .4);
        Add(b, Far(w, 3.4, 900), -44);
        return b;
    }

    /// <summary>The city at work: wind between the halls, a channel, presses and motors behind several walls.</summary>
    private static Wave City()
    {
        var n = (int)(18.6 * Units.Rate);
        var r = new Dice(411);
        var b = new Wave(n);
        var sec = n / (double)Units.Rate;
        Add(b, Wind(n, r, 260, 1.2, .7), -28);
        Add(b, Water(n, r, 55, 420, 1900), -38);
        Add(b, Hum(n, r, 73.4, .5, .6, .35, .2), -42);
        var w = new Wave(n);
        var p = new Patch(412);
        var t = 0.0;
        for (var k = 0; k < 11; k++)
        {
            Put(w, t, p.Thud(190, 92, .3, 1.5), -2 + p.Dice.Signed() * 2, -.4);
            Put(w, t + .02, p.Plate(p.Vary(300, .1), .25, 1300), -9, -.4);
            t += sec / 11 + p.Dice.Signed() * .12;
        } // a press, not quite in time
        for (var k = 0; k < 6; k++)
        {
            var a = p.Dice.Next() * sec;
            Put(w, a, p.Motor(p.Vary(98, .2), p.Dice.Range(1, 2.2), 1.3, .006, 700), -9, .5);
            Put(w, a + .6, p.Air(900, 500, p.Dice.Range(.6, 1.1), .2, .8), -12, .2);
        }
        for (var k = 0; k < 9; k++)
            Put(w, p.Dice.Next() * sec, p.Plate(p.Vary(620, .3), .3, 1800), -14 - 5 * p.Dice.Next(), p.Dice.Signed());
        Add(b, Far(w, 2.4, 1500), -35);
        return b;
    }

    /// <summary>Before the walls: a colder wind with sand in it, and the current of the bastion (B, as the music).</summary>
    private static Wave Combat()
    {
        var n = (int)(17.4 * Units.Rate);
        var r = new Dice(421);
        var b = new Wave(n);
        Add(b, Wind(n, r, 360, 1.9, 1.1), -27);
        Add(b, Wind(n, r, 190, .6, .6, 1, 4), -30);
        Add(b, Wind(n, r, 2600, .5, .8, 3, 11), -47);
        Add(b, Hum(n, r, 61.74, .35, 1, .6, .5, .12, .25), -36);
        return b;
    }

    /// <summary>
    /// Coding errs a little at both ends of a file, which a loop would tick with. So the circle is cut at many still places, and the cut
    /// that the decoded file hides best is kept.
    /// </summary>
    private static Wave Cut(Wave b, string name)
    {
        double At(int i)
        {
            i = ((i % b.Length) + b.Length) % b.Length;
            return b.Left[i] * b.Left[i] + b.Right[i] * b.Right[i];
        }
        Wave Turn(int k) => new([.. b.Left[k..], .. b.Left[..k]], [.. b.Right[k..], .. b.Right[..k]]);
        const int Tries = 48;
        var cuts = new int[Tries];
        var run = 0.0;
        var was = -1;
        var bv = 0.0;
        for (var i = -300; i < 300; i++)
            run += At(i);
        for (var i = 0; i < b.Length; i++)
        {
            var q = (int)((long)i * Tries / b.Length);
            var v = run / 600 + 12 * At(i) + 12 * At(i - 1);
            if (q != was || v < bv)
            {
                bv = v;
                cuts[q] = i;
                was = q;
            }
            run += At(i + 300) - At(i - 300);
        }
        var seam = new double[Tries];
        Parallel.For(0, Tries, new ParallelOptions { MaxDegreeOfParallelism = 4 }, q =>
        {
            var x = SoundFile.Decode(SoundFile.Encode(Turn(cuts[q]), Quality, name));
            var n = x.Length;
            for (var i = -12; i < 12; i++)
                seam[q] = Math.Max(seam[q], Math.Abs(x[(n + i) % n] - 2 * x[(n + i - 2) % n] + x[(n + i - 4) % n]));
        });
        return Turn(cuts[Array.IndexOf(seam, seam.Min())]);
    }

    /// <summary>Makes an ambience, which goes round without a seam.</summary>
    public static Wave Make(string name)
    {
        var wave = All[name]();
        Studio.Eq(wave, true, Equaliser.HighPass(40));
        wave.Amplify(Target - Meter.Lufs(wave));
        return Cut(wave, name);
    }
}
