/*
 * Builds instruments, functions that turn a Tone and a Dice into a Wave. Ensemble takes a Section
 * of settings and returns a closure that mixes detuned saws with an optional low sine and noise,
 * filters the mix, shapes it by Env and writes two channels; the fields from WarmStrings to
 * GrowlBass are that one method under different settings. Flute is written out by itself from sine
 * harmonics and filtered noise, but shares Env. Both loops renew slow values such as envelope and
 * pitch once in 16 samples, and compute the sound itself at each one. Phases and filters are made
 * anew for each note.
 */
namespace Tools.Sounds;

/// <summary>The players. Every instrument turns one note into sound; none is a bare sine.</summary>
public static partial class Play
{
    /// <summary>
    /// The release starts from the level the attack had reached at dur, so a note shorter than its
    /// attack fades from there without a jump. Half way through the release the factor is .5^1.4,
    /// about .38, and from dur + rel on the result is 0.
    /// </summary>
    private static double Env(double t, double dur, double att, double rel)
    {
        var a = Units.Smooth(Math.Min(t, dur) / att);
        if (t <= dur)
            return a;
        var x = (t - dur) / rel;
        return x >= 1 ? 0 : a * Math.Pow(.5 + .5 * Math.Cos(Math.PI * x), 1.4);
    }

    /// <summary>
    /// The returned function keeps a reference to p, so a Section changed later would change the
    /// notes played after that. The voices take their draws from r in a fixed order before the
    /// sample loop; a draw added or moved shifts the ones behind it and so alters the sound.
    /// </summary>
    public static Instrument Ensemble(Section p) =>
        (e, r) =>
        {
            // Covers the hold and the whole release, so the last samples lie past the point where
            // Env reaches 0.
            var n = (int)((e.Sec + p.Release) * Units.Rate) + 8;
            var V = p.Voices;
            var b = new Wave(n);
            var f0 = e.Hz;
            var o = new Saw[V];
            var cents = new double[V];
            var gl = new double[V];
            var gr = new double[V];
            var vh = new double[V];
            var vp = new double[V];
            var dh = new double[V];
            var dp = new double[V];
            var hz = new double[V];
            for (var v = 0; v < V; v++)
            {
                o[v].Phase = r.Next();
                // Spreads the voices evenly from -1 to 1: four of them lie at -1, -.33, .33 and 1.
                // A single voice needs its own case, since V - 1 would divide by zero.
                var s = V == 1 ? 0 : 2.0 * v / (V - 1) - 1;
                cents[v] = s * p.Detune + r.Gauss() * p.Detune * .2;
                // Even voices go right and odd ones left, further out the more they are detuned.
                // Four voices with Width .5 stand at .5, -.17, .17 and -.5.
                var pan = (v % 2 == 0 ? 1 : -1) * Math.Abs(s) * p.Width;
                // Maps a pan of -1 to 1 onto 0 to a quarter turn. The squares of cosine and sine
                // add up to 1, so a voice keeps its power wherever it stands.
                var a = (pan + 1) * Math.PI / 4;
                // The voice at index V / 2 leads: with three voices and Solo .6 it gets 1.6 and
                // the others .64. Solo 0 leaves them equal.
                var w = v == V / 2 ? 1 + p.Solo : 1 - p.Solo * .6;
                gl[v] = Math.Cos(a) * w;
                gr[v] = Math.Sin(a) * w;
                vh[v] = p.VibratoHz * r.Range(.9, 1.1);
                vp[v] = r.Next();
                dh[v] = r.Range(.13, .6);
                dp[v] = r.Next();
            }
            StateFilter l1 = default;
            StateFilter r1 = default;
            StateFilter nb = default;
            var air = 1.0;
            var ax = 0.0;
            var ay = 0.0;
            nb.Set(Math.Min(f0 * 4, 6000), .8);
            // Formant is read in threes: frequency, q and gain. The division rounds down, so
            // values after the last full three are ignored, and an empty array switches the stage
            // off.
            var F = p.Formant.Length / 3;
            var fl = new StateFilter[F];
            var fr = new StateFilter[F];
            for (var k = 0; k < F; k++)
            {
                fl[k].Set(p.Formant[k * 3], p.Formant[k * 3 + 1]);
                // The right channel resonates 1.2 % higher, 2631 Hz against 2600, so the two sides
                // differ even where their input is alike.
                fr[k].Set(p.Formant[k * 3] * 1.012, p.Formant[k * 3 + 1]);
            }
            // Voices with unrelated phases add in power, so their sum grows with the square root
            // of V; this keeps the level about even whatever the number of voices.
            var norm = 1 / Math.Sqrt(V);
            var amp = Math.Pow(e.Vel, 1.3);
            var env = 0.0;
            var was = 0.0;
            var now = 0.0;
            var sub = r.Next();
            var sd = r.Next();
            for (var i = 0; i < n; i++)
            {
                var t = i / (double)Units.Rate;
                // The first pass, at i = 0, enters here too, which sets l1, r1, air and hz before
                // anything reads them.
                if ((i & 15) == 0)
                {
                    was = now;
                    // Looks 16 samples ahead, to the end of the block, while was keeps the value
                    // of its start. The cutoff below uses this value as well.
                    env = Env(t + 16.0 / Units.Rate, e.Sec, p.Attack, p.Release);
                    // Rises from 1 - Swell to 1 and falls back. The power .75 puts the peak at
                    // about 40 % of the span, before the middle.
                    if (p.Swell > 0)
                        env *= 1 - p.Swell + p.Swell * Math.Sin(Math.PI * Math.Pow(Math.Clamp(t / (e.Sec + p.Release * .5), 0, 1), .75));
                    // Stays at 1 through the attack, then sinks towards 1 - Accent. With Accent .6
                    // and AccentMs 70 the factor is .62 at 70 ms after the attack.
                    if (p.Accent > 0)
                        env *= 1 - p.Accent + p.Accent * Math.Exp(-Math.Max(0, t - p.Attack) / (p.AccentMs * .001));
                    now = env;
                    // Vibrato depth in cents, growing over .7 s once VibratoDelay has passed. The
                    // argument is negative before that, so this relies on Units.Smooth to hold 0
                    // there.
                    var vd = p.Vibrato * Units.Smooth((t - p.VibratoDelay) / .7);
                    // The note starts Scoop cents flat and slides up: a scoop of 22 is down to
                    // about 8 after 35 ms.
                    var sc = -p.Scoop * Math.Exp(-t / .035);
                    for (var v = 0; v < V; v++)
                    {
                        var vibrato = vd * Math.Sin(Math.Tau * (vh[v] * t + vp[v]));
                        hz[v] = f0 * Units.Cents(cents[v] + sc + vibrato + 2.5 * Math.Sin(Math.Tau * (dh[v] * t + dp[v])));
                    }
                    // Velocity .6 is neutral, louder notes are brighter and softer ones darker.
                    // Key sets how far the cutoff follows the pitch: with .5, a note two octaves
                    // above 220 Hz doubles it.
                    var cut = p.Cut * Math.Pow(f0 / 220, p.Key) * (1 - p.EnvCut + p.EnvCut * env) * (1 + p.VelCut * (e.Vel - .6));
                    // Keeps the fundamental below the cutoff. It also catches products below zero:
                    // VelCut 1.8 at velocity 0 gives a factor of 1 - 1.08 = -.08.
                    cut = Math.Max(cut, f0 * 1.1);
                    l1.Set(cut, p.Resonance);
                    r1.Set(cut, p.Resonance);
                    // Coefficient of the one-pole filter behind l1 and r1, with its corner at four
                    // times the cutoff but no higher than 16000 Hz.
                    air = 1 - Math.Exp(-Math.Tau * Math.Min(cut * 4, 16000) / Units.Rate);
                }
                // Moves in a straight line from was to now and arrives at the last sample of the
                // block, so the level has no steps to be heard.
                env = was + (now - was) * ((i & 15) + 1) / 16;
                var x = 0.0;
                var y = 0.0;
                for (var v = 0; v < V; v++)
                {
                    var s = o[v].Next(hz[v]);
                    x += s * gl[v];
                    y += s * gr[v];
                }
                if (p.Sub > 0)
                {
                    sub += f0 * (1 + .0012 * Math.Sin(Math.Tau * (.31 * t + sd))) / Units.Rate;
                    // Keeps the phase between 0 and 1. The overtone runs at exactly twice the
                    // phase, so neither sine jumps at the wrap.
                    sub -= Math.Floor(sub);
                    var s = Math.Sin(Math.Tau * sub) + .25 * Math.Sin(Math.Tau * 2 * sub);
                    // Equal on both sides, so the low tone stays in the centre. The factor 2 meets
                    // norm below: with four voices a Sub of .35 ends up as .35.
                    x += s * p.Sub * 2;
                    y += s * p.Sub * 2;
                }
                // Noise around the pitch, four times as strong at the onset as later, as 1.2 falls
                // to .3. It joins after norm, so its level does not depend on the number of
                // voices.
                var bn = p.Breath > 0 ? nb.BandPass(r.Signed()) * p.Breath * 6 * (.3 + .9 * Math.Exp(-t / .045)) : 0;
                x = (x * norm + bn);
                y = (y * norm + bn * .8);
                x = l1.LowPass(x);
                y = r1.LowPass(y);
                ax += air * (x - ax);
                ay += air * (y - ay);
                x = ax;
                y = ay;
                if (F > 0)
                {
                    var a = 0.0;
                    var c = 0.0;
                    for (var k = 0; k < F; k++)
                    {
                        a += fl[k].BandPass(x) * p.Formant[k * 3 + 2];
                        c += fr[k].BandPass(y) * p.Formant[k * 3 + 2];
                    }
                    // FormantMix 0 keeps the plain sound and 1 leaves only the resonances.
                    x = Units.Lerp(x, a * 2.2, p.FormantMix);
                    y = Units.Lerp(y, c * 2.2, p.FormantMix);
                }
                x *= env * amp;
                y *= env * amp;
                if (p.Drive > 0)
                {
                    // Dividing by Drive leaves quiet sound unchanged and caps loud sound at 1 /
                    // Drive, .77 for a Drive of 1.3. It comes after envelope and velocity, so loud
                    // notes are bent more than soft ones.
                    x = Math.Tanh(x * p.Drive) / p.Drive;
                    y = Math.Tanh(y * p.Drive) / p.Drive;
                }
                b.Left[i] = (float)x;
                b.Right[i] = (float)y;
            }
            return b;
        };

    // Sections used by the pieces.

    public static readonly Instrument WarmStrings = Ensemble(
        new()
        {
            Voices = 7,
            Detune = 9,
            Attack = 1.0,
            Release = 2.2,
            Cut = 1700,
            EnvCut = .45,
            Vibrato = 4,
            Breath = .02,
            Swell = 0.35,
        }
    );

    public static readonly Instrument HighStrings = Ensemble(
        new()
        {
            Voices = 7,
            Detune = 8,
            Attack = .5,
            Release = 1.3,
            Cut = 3300,
            EnvCut = .45,
            Vibrato = 7,
            Breath = .05,
            Swell = 0.3,
        }
    );

    public static readonly Instrument LowStrings = Ensemble(
        new()
        {
            Voices = 4,
            Detune = 6,
            Attack = .5,
            Release = 1.2,
            Cut = 1400,
            EnvCut = .4,
            Vibrato = 4,
            Breath = .03,
            Width = .3,
            Sub = .35,
            Swell = 0.2,
        }
    );

    /// <summary>
    /// Four formants at a mix of .45 colour the saws, and Solo .6 lets the middle voice lead at 1.6
    /// against .64.
    /// </summary>
    public static readonly Instrument Cello = Ensemble(
        new()
        {
            Voices = 3,
            Detune = 4,
            Attack = .16,
            Release = .55,
            Cut = 2600,
            EnvCut = .5,
            Vibrato = 11,
            VibratoHz = 5.4,
            VibratoDelay = .35,
            Breath = .06,
            Width = .35,
            Formant = [240, 2, .9, 480, 3, .75, 1150, 3, .6, 2600, 3, .45],
            FormantMix = .45,
            Swell = 0.35,
            Solo = 0.6,
        }
    );

    /// <summary>
    /// With VelCut 1.6 the cutoff is multiplied by 1.64 at velocity 1 but by .52 at .3, so dynamics
    /// change the colour as much as the level.
    /// </summary>
    public static readonly Instrument Horn = Ensemble(
        new()
        {
            Voices = 3,
            Detune = 4,
            Attack = .11,
            Release = .5,
            Cut = 1300,
            Key = .55,
            EnvCut = .65,
            VelCut = 1.6,
            Vibrato = 5,
            VibratoHz = 4.7,
            VibratoDelay = 0.5,
            Scoop = 22,
            Breath = .03,
            Width = .3,
            Swell = 0.38,
            Formant = [460, 2.2, 1, 820, 3, .6, 1900, 3, .3],
            FormantMix = .3,
            Solo = 0.65,
        }
    );

    public static readonly Instrument LowBrass = Ensemble(
        new()
        {
            Voices = 4,
            Detune = 6,
            Attack = .045,
            Release = .28,
            Cut = 1700,
            Key = .35,
            EnvCut = .65,
            VelCut = 1.8,
            Vibrato = 0,
            Scoop = 35,
            Breath = .03,
            Width = .5,
            Drive = 1.3,
            Accent = .3,
            AccentMs = 260,
            Formant = [380, 2, .9, 700, 3, .6, 1500, 3, .4],
            FormantMix = .2,
        }
    );

    public static readonly Instrument Spiccato = Ensemble(
        new()
        {
            Voices = 5,
            Detune = 7,
            Attack = .010,
            Release = .11,
            Cut = 3000,
            Key = .35,
            EnvCut = .5,
            VelCut = 1.4,
            Vibrato = 0,
            Breath = .2,
            Width = .6,
            Accent = .6,
            AccentMs = 70,
        }
    );

    public static readonly Instrument LowSpiccato = Ensemble(
        new()
        {
            Voices = 5,
            Detune = 8,
            Attack = .009,
            Release = .13,
            Cut = 2200,
            Key = .3,
            EnvCut = .5,
            VelCut = 1.5,
            Vibrato = 0,
            Breath = .18,
            Width = .4,
            Accent = .55,
            AccentMs = 90,
            Sub = .3,
        }
    );

    /// <summary>
    /// With a FormantMix of .92 nearly all that is heard has passed the four resonances; the high
    /// Cut leaves them overtones to work on.
    /// </summary>
    public static readonly Instrument Choir = Ensemble(
        new()
        {
            Voices = 8,
            Detune = 11,
            Attack = .6,
            Release = 1.4,
            Cut = 6000,
            Key = .2,
            EnvCut = .2,
            Vibrato = 14,
            VibratoHz = 5.1,
            VibratoDelay = .3,
            Breath = .05,
            Width = .9,
            Formant = [540, 5, 1, 900, 6, .7, 2600, 8, .5, 3400, 9, .35],
            FormantMix = .92,
            Swell = 0.3,
        }
    );

    public static readonly Instrument PulseBass = Ensemble(
        new()
        {
            Voices = 2,
            Detune = 5,
            Attack = .005,
            Release = .07,
            Cut = 1100,
            Key = .25,
            EnvCut = .6,
            VelCut = 1.6,
            Vibrato = 0,
            Breath = 0,
            Width = .12,
            Accent = .55,
            AccentMs = 110,
            Sub = .55,
            Drive = 1.5,
        }
    );

    /// <summary>
    /// Drive 2.6 caps each side at about .38, so velocity adds more grit than level here.
    /// </summary>
    public static readonly Instrument GrowlBass = Ensemble(
        new()
        {
            Voices = 3,
            Detune = 9,
            Attack = .012,
            Release = .16,
            Cut = 900,
            Key = .2,
            EnvCut = .6,
            VelCut = 1.6,
            Vibrato = 0,
            Breath = 0,
            Width = .15,
            Accent = .35,
            AccentMs = 300,
            Sub = .6,
            Drive = 2.6,
            Resonance = 1.1,
        }
    );

    /// <summary>Blown pipe: a few harmonics that grow with the breath, and the breath itself.</summary>
    public static readonly Instrument Flute = (e, r) =>
    {
        var rel = .3;
        var f0 = e.Hz;
        var n = (int)((e.Sec + rel) * Units.Rate) + 8;
        var x = new float[n];
        var ph = r.Next();
        var vh = r.Range(4.6, 5.2);
        var vp = r.Next();
        var dr = r.Range(.2, .5);
        StateFilter a = default;
        StateFilter c = default;
        StateFilter d = default;
        // Two narrow filters tune the noise to the pitch and its octave, and a wide one adds air
        // above them.
        a.Set(f0, 9);
        c.Set(f0 * 2, 9);
        d.Set(Math.Min(f0 * 3.1, 9000), 1.2);
        var amp = Math.Pow(e.Vel, 1.3);
        var env = 0.0;
        var hz = f0;
        var am = 1.0;
        for (var i = 0; i < n; i++)
        {
            var t = i / (double)Units.Rate;
            if ((i & 15) == 0)
            {
                // Peaks at about 37 % of the note and is back at .66 when the release begins.
                // Unlike in Ensemble, the value is held for 16 samples, not interpolated.
                env = Env(t, e.Sec, .09, rel) * (.66 + .34 * Math.Sin(Math.PI * Math.Pow(Math.Clamp(t / e.Sec, 0, 1), .7)));
                var v = Units.Smooth((t - .22) / .6) * Math.Sin(Math.Tau * (vh * t + vp));
                // Adds up cents: vibrato of 11, an onset 28 flat that is nearly gone after .1 s,
                // and a slow drift of 2.
                hz = f0 * Units.Cents(11 * v - 28 * Math.Exp(-t / .03) + 2 * Math.Sin(Math.Tau * dr * t));
                am = 1 + .17 * v;
            }
            ph += hz / Units.Rate;
            ph -= Math.Floor(ph);
            var w = Math.Tau * ph;
            // Upper harmonics depend on the envelope, the highest on its square, so at half level
            // the fifth has a quarter of its full weight and the tone darkens as it fades.
            var s =
                Math.Sin(w)
                + (.2 + .35 * env * e.Vel) * Math.Sin(2 * w)
                + .22 * env * am * Math.Sin(3 * w)
                + .12 * env * env * am * am * Math.Sin(4 * w)
                + .07 * env * env * Math.Sin(5 * w)
                + .04 * env * env * Math.Sin(6 * w);
            var nz = r.Signed();
            var br = (a.BandPass(nz) * .5 + c.BandPass(nz) * .4 + d.BandPass(nz) * .22) * (.55 + 1.1 * Math.Exp(-t / .05));
            x[i] = (float)((s * am * env + br * .55 * env) * amp * .5);
        }
        return new Wave(x);
    };
}
