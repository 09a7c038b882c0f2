/*
 * Builds percussion in two ways: Drum sums seven decaying sines with a noise burst inside its own
 * loop, while the steel and stone sounds hand a table of modes to Modal and then add a strike with
 * Thump. Both paths apply the velocity gain late and return a one-channel Wave. Lengths follow the
 * decay settings, not the note's duration. Plate is read only when Metal runs, so it need not be
 * initialised before the instrument fields.
 */
namespace Tools.Sounds;

// This part holds drums, steel and stone.
public static partial class Play
{
    /// <summary>Skin over a stone barrel. Midi sets the pitch, velocity the force and brightness.</summary>
    public static Instrument Drum(double t60, double bend, double slap, double slapHz, double drive = 1.2) =>
        (e, r) =>
        {
            var f0 = e.Hz;
            var n = (int)(t60 * 1.1 * Units.Rate);
            var x = new float[n];
            double[] ra = [1, 1.593, 2.136, 2.296, 2.653, 2.918, 3.6];
            double[] am = [1, .5, .28, .2, .16, .1, .07];
            var ph = new double[7];
            var g = new double[7];
            var d = new double[7];
            var soft = 260 + 1400 * e.Vel;
            for (var k = 0; k < 7; k++)
            {
                // Rolls off partials above a corner that rises with velocity, 1660 Hz at full
                // force; a partial right at the corner is halved.
                g[k] = am[k] / (1 + Math.Pow(f0 * ra[k] / soft, 1.5));
                d[k] = Units.Decay(t60 / (1 + 1.3 * k));
                // The fundamental starts at zero phase, and the others are offset by up to .15 of
                // a cycle so that strikes differ.
                ph[k] = k == 0 ? 0 : r.Next() * .15;
            }
            StateFilter nb = default;
            StateFilter lp = default;
            nb.Set(slapHz, .7);
            lp.Set(slapHz * 4, .6);
            var sg = slap * (.4 + e.Vel);
            var sd = Units.Decay(.06 + .05 * e.Vel);
            var a = Math.Pow(e.Vel, 1.4);
            for (var i = 0; i < n; i++)
            {
                // The pitch starts high and settles with a 22 ms time constant. StoneDrum at full
                // velocity begins at 1.28 times its pitch.
                var b = 1 + bend * e.Vel * Math.Exp(-i / (.022 * Units.Rate));
                var s = 0.0;
                for (var k = 0; k < 7; k++)
                {
                    // Phase is accumulated in cycles, so the falling pitch bends the wave without
                    // breaking it.
                    ph[k] += f0 * ra[k] * b / Units.Rate;
                    s += Math.Sin(Math.Tau * ph[k]) * g[k];
                    g[k] *= d[k];
                }
                s += lp.LowPass(nb.BandPass(r.Signed())) * sg;
                sg *= sd;
                // Dividing by drive keeps quiet signals at unit gain and limits peaks to 1/drive,
                // about .59 for BigDrum.
                s = Math.Tanh(s * drive) / drive;
                x[i] = (float)(s * a * Math.Min(1, i / 40.0) * Math.Min(1, (n - i) / 900.0));
            }
            return new Wave(x);
        };

    public static readonly Instrument StoneDrum = Drum(1.1, .28, .5, 900);

    public static readonly Instrument BigDrum = Drum(1.9, .35, .7, 650, 1.7);

    public static readonly Instrument Piston = Drum(.42, .55, .35, 500, 1.4);

    public static readonly Instrument Tom = Drum(.6, .18, .45, 1100);

    private static readonly double[] Plate = [1, 1.47, 1.98, 2.56, 2.94, 3.61, 4.23, 4.97, 5.83, 6.71, 7.9, 9.3];

    /// <summary>Struck steel: an uneven plate; tilt sets how much of the top it keeps.</summary>
    public static float[] Metal(double f0, double t60, double tilt, double soft, Dice r, int count = 12)
    {
        var m = new Mode[count];
        // Past the twelfth mode the table repeats 2.1 times higher, so k = 13 gives 1.47 * 2.1,
        // about 3.09, before the random detune of up to 1.2%. Higher modes are weaker and shorter.
        for (var k = 0; k < count; k++)
            m[k] = new(
                Plate[k % 12] * (k >= 12 ? 2.1 : 1) * (1 + r.Signed() * .012),
                Math.Pow(k + 1, -tilt) * r.Range(.6, 1.1),
                t60 / (1 + .28 * k)
            );
        return Modal(f0, t60, m, r, soft, .5, 2.2, .4);
    }

    public static readonly Instrument Anvil = (e, r) =>
    {
        var x = Metal(e.Hz, 1.1, .55, 2500 + 3500 * e.Vel, r);
        // The strike goes in before the gain loop, so velocity scales it along with the ring.
        Thump(x, r, 1800, 1, 18, .5);
        var a = Math.Pow(e.Vel, 1.4);
        for (var i = 0; i < x.Length; i++)
            x[i] = (float)(x[i] * a);
        return new Wave(x);
    };

    /// <summary>Clock escapement: a very short steel tick with a wooden shadow.</summary>
    public static readonly Instrument Tick = (e, r) =>
    {
        var f = e.Hz;
        // Softness is fixed here, so velocity changes only the level. The .42 mode lies below the
        // note itself.
        var x = Modal(f, .09, [new(1, 1, .05), new(1.62, .5, .035), new(2.71, .35, .022), new(.42, .55, .035)], r, 5000, .25, 8, .2);
        Thump(x, r, Math.Min(f * 2, 8000), 1.5, 6, .5);
        var a = Math.Pow(e.Vel, 1.3);
        for (var i = 0; i < x.Length; i++)
            x[i] = (float)(x[i] * a);
        return new Wave(x);
    };

    /// <summary>Two pebbles of cut stone.</summary>
    public static readonly Instrument Stone = (e, r) =>
    {
        var f = e.Hz;
        var x = Modal(f, .16, [new(1, 1, .075), new(1.71, .55, .05), new(2.63, .4, .035), new(3.9, .2, .02)], r, 3200, .5, 6, .2);
        Thump(x, r, f * 1.3, .9, 16, .6);
        var a = Math.Pow(e.Vel, 1.3);
        for (var i = 0; i < x.Length; i++)
            x[i] = (float)(x[i] * a);
        return new Wave(x);
    };
}
