/*
 * Scores two songs, combat and boss, as notes added to the named parts of a Song. Both builders
 * work in one order: melodies first, then a chord progression that takes those melody parts as
 * arguments, then basses, pads and string figures drawn from the chords, and last a percussion
 * loop that runs bar by bar. They share no state, and each call makes and returns its own Song.
 * The form is repeated by hand in the bar numbers given to At and Cut, in the chord durations and
 * in the conditions of the drum loops, so moving a section means changing them together.
 */
using static Tools.Sounds.Play;

namespace Tools.Sounds;

public static partial class Music
{
    /// <summary>
    /// B minor, 126 bpm, 56 bars: the motif under pressure. Pulse 12, theme 8, climb 8, breath 8, theme 8, broad 8, pulse 4. The middle
    /// band (1 to 4 kHz) is kept low for the effects.
    /// </summary>
    private static Song Combat()
    {
        var s = new Song("combat", 126, 4, 56)
        {
            Room = new(1.5, .7, .8, 10),
            RoomCut = 240,
            GlueRatio = 2,
            MasterEq = [Equaliser.LowShelf(60, -2), Equaliser.Peak(1800, .8, -1.5), Equaliser.HighShelf(3500, 3)],
        };

        var brass = s.Part("brass", LowBrass, -21.5, .1, -9).Leads(8);
        brass.Eq = [Equaliser.HighPass(100)];
        // Each bar has to add up to 4 beats, rests included: the last one here is 1 + 1 + 1.6 +
        // .4. The short closing rest leaves a gap before the next phrase without moving it. m1 and
        // m2 last four bars each, hence the entries at 12 and 16, then 36 and 40.
        const string m1 = "B3:1.5! C#4:.5 F#4:2 | D4:1.5! G4:.5 F#4:2 | B3:1.5! C#4:.5 G4:2 | F#4:1 E4:1 C#4:1.6 r:.4";
        const string m2 = "B3:1! r:.5 C#4:.5 F#4:2 | E4:1! r:.5 G4:.5 B4:2 | B4:.75! G4:.75 E4:.5 G4:2 | F#4:3 r:1";
        brass.Line(s.At(8), "r:2.5 B3:.5 C#4:.5 F#4:.5 | r:4 | r:2.5 D4:.5 G4:.5 F#4:.5", .46);
        brass.Line(s.At(12), m1, .58, .66);
        brass.Line(s.At(16), m2, .62, .7);
        brass.Line(s.At(20), "r:3 B3:.5 D4:.5 | E4:3 r:1 | r:3 D4:.5 F#4:.5 | A4:3 r:1", .5, .58);
        brass.Line(s.At(36), m1, .64, .7);
        brass.Line(s.At(40), m2, .68, .76);
        brass.Line(
            s.At(44),
            "B3:3! C#4:1 | F#4:3.8 r:.2 | D4:3! G4:1 | F#4:3.8 r:.2 | "
                + "E4:1.5! F#4:.5 B4:2 | D5:1.5 B4:.5 A4:2 | G4:1 E4:1 B3:2 | C#4:1 F#4:2.6 r:.4",
            .66,
            .74
        );
        var violins = s.Part("violins", HighStrings, -27, -.15, -9).Leads(9);
        violins.Eq = [Equaliser.HighPass(220), Equaliser.Peak(2600, .8, -3)];
        violins.Line(s.At(20), "B4:4 | C#5:4 | D5:4 | A4:4 | B4:4 | C#5:4 | E5:4 | C#5:2 F#5:1.8 r:.2", .5, .68);
        violins.Line(s.At(44), "F#5:4 | C#5:4 | D5:4 | F#5:4 | G5:4 | F#5:4 | E5:4 | C#5:2 A#4:2", .56, .64);
        var tongue = s.Part("tongue", Tongue, -24, .1, -7).Leads(8);
        tongue.Echo = (1.5, .45, .4);
        tongue.Line(s.At(28), "E4:3 F#4:1 | B4:4 | G4:3 C5:1 | B4:4 | A4:3 B4:1 | E5:4 | C#5:2 B4:1 F#4:1 | E4:3 r:1", .5, .56);

        // The trailing space matters: it keeps the last chord apart from the first one of the
        // string joined on after it.
        const string theme = "Bm:4 Gmaj7:4 Em:4 F#sus4:4   Bm/D:4 Em:4 Cmaj7:4 F#:4 ";
        // Durations alone place the harmony. 16 + 32 beats reach bar 12, where the theme enters,
        // and the whole string comes to 224 beats, or 56 bars; one changed length would slide the
        // later chords away from the bars used below. The three melody parts are arguments, so
        // their lines must be written before this call.
        var ch = Theory.Prog(
            0,
            "Bm:16   Bm:8 G:8 Em:8 F#sus4:8 "
                + theme
                + "G:4 A:4 Bm:4 D/F#:4   G:4 A:4 C:4 F#:4   Em9:8 Cmaj7:8 Am9:8 F#7sus4:8 "
                + theme
                + "Bm:4 F#m/A:4 G:4 D/F#:4   Em:4 D:4 Cmaj7:4 F#:4   Bm:16",
            3,
            52,
            69,
            35,
            false,
            brass,
            violins,
            tongue
        );
        // Leaves out bars 28 to 36, the breath, which gets a thinner pulse of its own further
        // down. It is made a list because both the ostinato and the pulse walk it.
        var driven = s.Cut(ch, 0, 28).Concat(s.Cut(ch, 36, 56)).ToList();

        var ostinato = s.Part("ostinato", LowSpiccato, -24, -.25, -14);
        ostinato.Timing = 4;
        ostinato.VelVar = .07;
        ostinato.Eq = [Equaliser.HighPass(95), Equaliser.Peak(1800, .8, -3)];
        foreach (var c in driven)
            for (double t = 0; t < c.Dur; t += .5)
            {
                // The step is counted from beat 0 of the song and not from the start of the chord,
                // so the pattern keeps its place in the bar: beat 49.5 gives 99 % 8 = 3.
                var k = (int)Math.Round((c.Beat + t) * 2) % 8;
                var m = c.Bass + 12;
                // Lifts a chord tone to the first pitch at or above m. The second + 12 is needed
                // because % keeps the sign in C#: with m = 47 and pc = 2, -45 % 12 is -9, which
                // becomes 3 and gives 50.
                int Up(int i)
                {
                    var pc = Theory.Tones(c.Name).pcs[i];
                    return m + ((pc - m) % 12 + 12) % 12;
                }
                // The slash chords used here (Bm/D, D/F#, F#m/A) have their third in the bass, so
                // the middle note is taken from tone 0 to avoid repeating the bass note.
                var mid = c.Name.Contains('/') ? Up(0) : Up(1);
                var top = c.Name.Contains('/') ? Up(2) : Up(2);
                int[] pat = [m, m, top, m, mid, m, top, mid];
                // Accents on steps 0, 3 and 6 split the eight into 3 + 3 + 2. The first four bars
                // are held back by .8, so an accent there is .544 and not .68.
                ostinato.Add(c.Beat + t, .27, pat[k], (k is 0 or 3 or 6 ? .68 : .46) * (c.Beat < 16 ? .8 : 1));
            }
        var pulse = s.Part("pulse", PulseBass, -23, 0, -26);
        pulse.Timing = 2;
        // Writes one full bar at a time. This fits because the chords in driven last 4, 8 or 16
        // beats; a shorter one would have its later hits sound under the next chord.
        foreach (var c in driven)
            for (double t = 0; t < c.Dur; t += 4)
            {
                pulse.Add(c.Beat + t, .8, c.Bass, .7);
                pulse.Add(c.Beat + t + 1.5, .42, c.Bass, .55);
                pulse.Add(c.Beat + t + 2.5, .42, c.Bass, .55);
                pulse.Add(c.Beat + t + 3, .42, c.Bass, .55);
            }
        // The breath keeps only the downbeat and a soft pickup half a beat before the next bar.
        foreach (var c in s.Cut(ch, 28, 36))
            for (double t = 0; t < c.Dur; t += 4)
            {
                pulse.Add(c.Beat + t, 1.2, c.Bass, .6);
                pulse.Add(c.Beat + t + 3.5, .4, c.Bass, .45);
            }
        var spiccato = s.Part("spiccato", Spiccato, -29, .35, -13);
        spiccato.Timing = 4;
        spiccato.Eq = [Equaliser.HighPass(200), Equaliser.Peak(2000, .8, -3)];
        // Sixteen entries of .25 make exactly one bar. The ring of .18 is shorter than the step,
        // so neighbouring notes stay detached.
        Figure(spiccato, s.Cut(ch, 16, 28).Concat(s.Cut(ch, 36, 52)), .25, "0.12..12..1.2.1.", .5, .18);
        var pad = s.Part("pad", WarmStrings, -28, 0, -9);
        pad.Eq = [Equaliser.HighPass(180), Equaliser.Peak(1500, .7, -3)];
        Pad(pad, s.Cut(ch, 20, 28), .3);
        Pad(pad, s.Cut(ch, 28, 36), .6);
        Pad(pad, s.Cut(ch, 44, 52), .36);
        // Follows the roots of the four 8-beat chords of the breath, E, C, A and F#, with a beat
        // of silence before each change.
        s.Part("current", Current, -34, -.1, -10).Line(s.At(28), "E3:7 r:1 | C3:7 r:1 | A2:7 r:1 | F#3:7", .5);

        var drum = s.Part("drum", StoneDrum, -24, 0, -15).Drum(3);
        var toms = s.Part("toms", Tom, -28, .2, -12).Drum(4);
        var anvil = s.Part("anvil", Anvil, -35, -.3, -9).Drum(4);
        var stones = s.Part("stones", Stone, -33, .3, -13).Drum(3);
        var hat = s.Part("steamhat", Hat, -40, .25, -18).Drum(3);
        hat.Eq = [Equaliser.LowPass(9500)];
        var swell = s.Part("swell", Swell, -36, 0, -8).Drum();
        for (var k = 0; k < 56; k++)
        {
            var t = s.At(k);
            var breath = k is >= 28 and < 36;
            // Bars 0 to 11 and 52 to 55 are neither breath nor full: they go without stones, anvil
            // and the regular tom figure, and take the lighter drum grids.
            var full = k is >= 12 and < 28 or >= 36 and < 52;
            Grid(
                drum,
                t,
                .5,
                k < 4 ? "5"
                    : breath ? (k % 2 == 1 ? "5......4" : "5")
                    : full ? "7..5.6.."
                    : "7..5.4..",
                35
            );
            if (full)
            {
                Grid(stones, t, .25, k % 2 == 1 ? "....6.......6..4" : "....6.......6...", 74);
                Grid(toms, t, .25, "...4....4", 44);
                if (k % 4 == 0)
                    anvil.Add(t, 1, 62, .5);
            }
            // Six falling toms fill the bar from beat 2.5 to 3.75 and lead into the next group of
            // four bars. Force grows from .4 to .65 while pitch drops by 1.5 a hit, from 50 to
            // 42.5. Bar 3 is skipped so the opening stays bare.
            if (k % 4 == 3 && !breath && k > 3)
                for (var i = 0; i < 6; i++)
                    toms.Add(t + 2.5 + i * .25, .4, 50 - i * 1.5, .4 + .05 * i);
            Grid(hat, t, .5, breath ? "3.3.3.3." : "35353535", 60);
        }
        // Each swell lasts 8 beats, two bars, so it ends exactly where a section begins: 12, 28
        // and 36.
        swell.Add(s.At(10), 8, 60, .6);
        swell.Add(s.At(26), 8, 60, .6);
        swell.Add(s.At(34), 8, 60, .8);
        return s;
    }

    /// <summary>
    /// E phrygian, 92 bpm, 44 bars: half the speed, twice the weight. Approach 4, riff 8, riff with choir 8, march 8, memory of the title
    /// 8, riff 8.
    /// </summary>
    private static Song Boss()
    {
        var s = new Song("boss", 92, 4, 44)
        {
            Room = new(2.6, .9, 1.2, 16),
            RoomCut = 190,
            GlueRatio = 2,
            MasterEq = [Equaliser.LowShelf(65, -4), Equaliser.Peak(1800, .8, -1), Equaliser.HighShelf(3000, 4)],
        };

        var brass = s.Part("brass", LowBrass, -20.5, .08, -8).Leads(9);
        const string m1 = "E3:1.5! F3:.5 B3:2 | G3:1.5! C4:.5 B3:2 | E3:1.5! F3:.5 C4:2 | B3:1 G3:1 E3:1.7 r:.3";
        const string m2 = "E3:1.5! F3:.5 B3:2 | A3:1.5! C4:.5 F4:2 | D4:1! C4:1 A3:1 F3:1 | E3:3.6 r:.4";
        brass.Line(s.At(4), m1, .6, .68);
        brass.Line(s.At(8), m2, .64, .7);
        // Bars 12 and 36 both start the same moving progression, so one loop can write the riff
        // for both.
        foreach (int k in new[] { 12, 36 })
        {
            brass.Line(s.At(k), m1, .68, .74);
            // The same notes on the same beats, offset by -12 and a little softer, to thicken the
            // riff.
            brass.Line(s.At(k), m1, .6, .66, -12);
            brass.Line(s.At(k + 4), m2, .7, .78);
            brass.Line(s.At(k + 4), m2, .62, .7, -12);
        }
        brass.Line(
            s.At(20),
            "A3:3! E3:1 | C4:3.6 r:.4 | A3:3! F3:1 | G3:3.6 r:.4 | C4:3! D4:1 | C4:2 A3:1.6 r:.4 | B3:2! F3:2 | D#3:2 F#3:1.8 r:.2",
            .6,
            .74
        );
        var horn = s.Part("horn", Horn, -21.5, -.1, -6).Leads(11); // C major: the city remembers itself
        horn.Line(
            s.At(28),
            "C4:1.5 D4:.5 G4:2 | E4:1.5 A4:.5 G4:2 | C4:1.5 D4:.5 A4:2 | G4:1 E4:1 D4:1.6 r:.4 | "
                + "C4:1.5 D4:.5 G4:2 | E4:1.5 B4:.5 D5:2 | C5:2 A4:1 F4:1 | E4:2 D#4:1.8 r:.2",
            .54,
            .7
        );
        var violins = s.Part("violins", HighStrings, -28, -.1, -8).Leads(9);
        violins.Eq = [Equaliser.HighPass(220), Equaliser.Peak(2600, .8, -3)];
        violins.Line(s.At(20), "E5:4 | F5:4 | F5:4 | E5:4 | E5:4 | F5:4 | F5:4 | F#5:2 D#5:1.8 r:.2", .5, .66);
        violins.Line(s.At(36), "B4:4 | D5:4 | C5:4 | B4:4 | B4:4 | C5:4 | D5:4 | B4:3.8 r:.2", .56, .64);

        const string riff = "Em:4 F/E:4 Em:4 C/E:4   Em:4 F/E:4 Dm/E:4 Em:4 ";
        const string moving = "Em:4 G:4 Am:4 Em:4   Em:4 F:4 Dm:4 Em:4 ";
        // The opening chord takes 16 beats and the five sections after it 32 each, which makes 176
        // beats or 44 bars. As in Combat, the melody parts passed at the end need their lines
        // first.
        var ch = Theory.Prog(
            0,
            "E5:16 "
                + riff
                + moving
                + "Am:4 F:4 Dm:4 Em:4   Am:4 F:4 Dm6:4 B:4   C:4 G/B:4 Am:4 Em/G:4   C:4 G/B:4 F:4 B7sus4:2 B:2 "
                + moving,
            3,
            50,
            67,
            28,
            false,
            brass,
            horn,
            violins
        );
        // The cut also removes the only chords of 2 beats, B7sus4 and B in bar 35, so the loops
        // below that write whole 4-beat bars never run past a chord.
        var heavy = s.Cut(ch, 0, 28).Concat(s.Cut(ch, 36, 44)).ToList();

        var growl = s.Part("growl", GrowlBass, -22, 0, -24);
        growl.Timing = 4;
        growl.Eq = [Equaliser.HighPass(32), Equaliser.Peak(110, 1, 2)];
        foreach (var c in heavy)
            for (double t = 0; t < c.Dur; t += 4)
            {
                var q = c.Beat + t;
                // Keeps the growl below 40 by dropping higher basses an octave: 40 becomes 28,
                // while 39 stays.
                var r = c.Bass >= 40 ? c.Bass - 12 : c.Bass;
                growl.Add(q, 1.3, r, .72);
                growl.Add(q + 1.5, .9, r, .6);
                growl.Add(q + 2.5, .4, r, .55);
                // On chords whose name starts with E, beat 3 leans a semitone up, the F of E
                // phrygian, and falls back half a beat later: 29, then 28. F/E does not count,
                // since its name starts with F.
                growl.Add(q + 3, .45, r + (c.Name[0] == 'E' ? 1 : 0), .6);
                growl.Add(q + 3.5, .4, r, .6);
            }
        Bass(growl, s.Cut(ch, 28, 36), .5);
        var low = s.Part("lowstrings", LowSpiccato, -24, -.2, -13);
        low.Timing = 5;
        // Starting at beat 16 skips the long opening chord, so these strings enter together with
        // the riff in bar 4.
        foreach (var c in heavy.Where(c => c.Beat >= 16))
            for (double t = 0; t < c.Dur; t += .5)
            {
                var k = (int)((c.Beat + t) * 2) % 8;
                var m = c.Bass + 12;
                // Steps 2 and 5 go a fixed fifth above the bass, whatever the chord. Step 7 takes
                // the same semitone lean on E chords as the growl, just before the bar line.
                low.Add(
                    c.Beat + t,
                    .32,
                    k is 2 or 5 ? m + 7
                        : k == 7 && c.Name[0] == 'E' ? m + 1
                        : m,
                    k is 0 or 3 or 6 ? .7 : .48
                );
            }
        var choir = s.Part("choir", Choir, -26, 0, -6);
        // The choir waits for bar 12 and then has a force for each section: softest in the memory,
        // strongest in the last riff.
        Pad(choir, s.Cut(ch, 12, 20), .56);
        Pad(choir, s.Cut(ch, 20, 28), .62);
        Pad(choir, s.Cut(ch, 28, 36), .42);
        Pad(choir, s.Cut(ch, 36, 44), .66);
        var pad = s.Part("pad", WarmStrings, -29, 0, -9);
        pad.Eq = [Equaliser.HighPass(120), Equaliser.Peak(1500, .7, -2)];
        Pad(pad, ch, .5);
        var current = s.Part("current", Current, -35, -.2, -10);
        current.Line(0, "E2:7 r:1 E2:7 r:1", .5);
        // Holds notes common to two chords: G fits both C and G/B, E fits both Am and Em/G. The
        // last bars split into F and B, where no such note is held.
        current.Line(s.At(28), "G2:7 r:1 E2:7 r:1 G2:7 r:1 F2:3.5 r:.5 B2:3.5", .45);

        var drum = s.Part("bigdrum", BigDrum, -22.5, 0, -11).Drum(5);
        var toms = s.Part("toms", Tom, -27, .2, -11).Drum(5);
        var anvil = s.Part("anvil", Anvil, -32, -.25, -7).Drum(4);
        var piston = s.Part("piston", Piston, -29, .1, -14).Drum(4);
        var steam = s.Part("steam", Steam, -37, .3, -8).Drum(8);
        var swell = s.Part("swell", Swell, -35, 0, -7).Drum();
        for (var k = 0; k < 44; k++)
        {
            var t = s.At(k);
            var memory = k is >= 28 and < 36;
            // Bars 0 to 3 and the memory are left with a single downbeat of the big drum, softer
            // in the memory. Everything heavier hangs on this flag.
            var full = k >= 4 && !memory;
            drum.Add(t, 1, 28, memory ? .5 : .74);
            if (full)
            {
                drum.Add(t + 1.5, 1, 28, .5);
                drum.Add(t + 3, 1, 31, .56);
                anvil.Add(t + 2, 1, 57, .56);
                Grid(piston, t, .5, "..5..4..", 36);
            }
            // Six toms step down from 43 to 38 while their force rises from .42 to .67. Bar 3 is
            // included here, so the fill announces the first riff in bar 4.
            if (k % 4 == 3 && !memory)
                for (var i = 0; i < 6; i++)
                    toms.Add(t + 2.5 + i * .25, .5, 43 - i, .42 + .05 * i);
            if (memory && k % 2 == 1)
                toms.Add(t + 3.5, .5, 38, .4);
            if (k % 2 == 1)
                steam.Add(t + 3.4, .6, 60, .5);
        }
        // Two bars long each, so they run out at bars 4, 20 and 36, where the riff, the march and
        // the final riff begin.
        swell.Add(s.At(2), 8, 60, .6);
        swell.Add(s.At(18), 8, 60, .6);
        swell.Add(s.At(34), 8, 60, .9);
        return s;
    }
}
