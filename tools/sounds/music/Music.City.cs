/*
 * Writes two pieces as Song objects, note by note, without rendering them. Both methods work in
 * the same order: melodies first, then the chords, which Theory.Prog voices around the melody
 * notes it finds, and then the parts that read the finished chord list, from figures and pads to
 * bass and lights. Drums are laid out by a loop over the bars. Positions and lengths count in
 * beats from the start, and s.At turns a bar into its beat.
 */
using static Tools.Sounds.Play;

namespace Tools.Sounds;

public static partial class Music
{
    /// <summary>
    /// G major, 96 bpm, 48 bars: a workshop that never hurries. Machines 8, tune 8, square 8, bridge 8, tune in canon 8, closing time 8.
    /// </summary>
    private static Song City()
    {
        // Four beats to the bar and 48 bars make 192 beats, the total the chord texts below must
        // fill.
        var s = new Song("city", 96, 4, 48)
        {
            Room = new(1.9, .9, .85, 14),
            RoomCut = 220,
            MasterEq = [Equaliser.Peak(300, .8, -2), Equaliser.HighShelf(2000, 2.5)],
        };

        // The tunes have to be complete before the chords are made: Prog reads the notes of the
        // parts it is given at that moment, and notes added later would not shape the voicings.
        var zither = s.Part("zither", Zither, -22.5, .15, -10).Leads(8);
        zither.Echo = (.75, .3, .2);
        zither.Line(s.At(4), "r:2 B4:.5 E5:1.5 | r:4 | r:2 A4:.5 D5:1.5", .4, .42, 0, 1.3);
        zither.Line(s.At(8), "G4:1.5 A4:.5 D5:2~ | B4:1.5 E5:.5 D5:2 | G4:1.5 A4:.5 E5:2~ | D5:1 B4:1 A4:2", .56, .62, 0, 1.1);
        zither.Line(s.At(14), "r:1 C5:.5 B4:.5 E5:1 D5:1 | A4:3 r:1", .5, .46, 0, 1.1);
        zither.Line(s.At(32), "G4:1.5 A4:.5 D5:2 | B4:1.5 E5:.5 D5:2~ | G4:1.5 A4:.5 E5:2 | D5:1~ A4:1 F#4:2", .55, .6, 0, 1.1);
        zither.Line(s.At(36), "G4:1.5 A4:.5 D5:2 | B4:1.5 E5:.5 G5:2 | E5:1 D5:1 B4:1 A4:1 | G4:3 r:1", .6, .52, 0, 1.1);
        // The lengths add up to 16 beats, bars 41 to 44. The rest of 8 spans two bars, so the bar
        // signs here do not mark each bar.
        zither.Line(s.At(41), "r:2 D5:.5 G5:1.5 | r:8 | r:2 A4:.5 D5:1.5", .4, .32, 0, 1.3);

        var tongue = s.Part("tongue", Tongue, -23.5, -.1, -8).Leads(8);
        tongue.Line(s.At(16), "r:2 G4:1 E4:1 | F#4:3 r:1 | r:2 D4:1 F#4:1 | B4:3 r:1", .5, .55);
        tongue.Line(s.At(20), "r:2 C5:1 B4:1 | A4:2 F#4:2 | G4:1.5 B4:.5 E5:2 | D5:3 r:1", .52, .58);
        // Follows the zither's tune of bar 32 six beats later and an octave lower: G, A, D, B, E,
        // D.
        tongue.Line(s.At(33), "r:2 G3:1.5 A3:.5 | D4:2 B3:1.5 E4:.5 | D4:3 r:1", .4);
        tongue.Line(s.At(37), "r:2 G3:1.5 A3:.5 | E4:2 D4:1 C4:1 | D4:4", .4);

        var cello = s.Part("cello", Cello, -23.5, -.15, -7).Leads(14); // the motif at half speed, in E dorian
        // Each group between bar signs holds 8 beats, so the four of them fill the eight bars of
        // the bridge. The last note gives up .4 to a rest and keeps the sum.
        cello.Line(s.At(24), "E4:3 F#4:1 B4:4 | G4:3 C#5:1 B4:4 | E4:3 D4:1 G4:4 | A4:3 F#4:1 E4:3.6 r:.4", .46, .56);

        // Each call voices its chords afresh: the first one has no chord before it, and the bass
        // starts its search from bassLo + 5. Leading of voices therefore works within a section
        // and not across its border. The sections must join without a gap, eight bars or 32 beats
        // each.
        List<Chord> ch =
        [
            .. Theory.Prog(0, "Gadd9:8 Em9:8 Cmaj9:8 D9sus4:8", 4, 55, 72, 36, true, zither),
            .. Theory.Prog(s.At(8), "Gadd9:4 Cmaj9:4 Em9:4 D9sus4:4   G/B:4 Cmaj9:4 Am9:4 D9sus4:4", 4, 55, 74, 36, true, zither),
            .. Theory.Prog(s.At(16), "Cmaj9:4 D/C:4 Bm7:4 Em9:4   Am9:4 Bm7:4 Cmaj9:4 D9sus4:4", 4, 57, 77, 36, true, tongue),
            .. Theory.Prog(s.At(24), "Em9:8 A7:8 Cmaj9:8 D9sus4:8", 4, 52, 71, 36, true, cello),
            .. Theory.Prog(s.At(32), "Gadd9:4 Cmaj9:4 Em9:4 D/F#:4   G/B:4 Cmaj9:4 Am9:4 D9sus4:4", 4, 57, 78, 36, true, zither, tongue),
            .. Theory.Prog(s.At(40), "Cmaj9:8 G/B:8 Am9:8 D9sus4:8", 4, 55, 74, 36, true, zither),
        ];

        // Two marimbas lock into each other like wheels.
        var m1 = s.Part("marimba", Marimba, -23, -.35, -13);
        m1.Timing = 5;
        m1.VelVar = .1;
        // Sixteen steps of .25 beat fill one bar. Pattern a sounds at steps 0, 3, 6, 8, 11 and 14,
        // which leaves gaps for the second marimba.
        const string a = "0..2..1.3..2..1.";
        const string b = "0.2.1..3.2..1.2.";
        const string calm = "0...2...3.....1.";
        Figure(m1, s.Cut(ch, 0, 16), .25, a, .54, .8);
        Figure(m1, s.Cut(ch, 16, 24), .25, b, .52, .8);
        Figure(m1, s.Cut(ch, 24, 32), .25, calm, .42, .8);
        Figure(m1, s.Cut(ch, 32, 40), .25, b, .56, .8);
        // Beat 160 is bar 40, and 32 beats later the piece ends, so the factor sinks from 1 to .8
        // over the last section.
        Figure(m1, s.Cut(ch, 40, 48), .25, a, .46, .8, t => 1 - .2 * (t - 160) / 32);
        var m2 = s.Part("marimba2", Marimba, -27, .42, -13);
        m2.Timing = 5;
        m2.VelVar = .1;
        // Sounds at steps 2, 5, 10 and 13, where pattern a is silent. The other pattern, with 1,
        // 5, 10, 13 and 15, fits between the notes of b in the same way, so a change to one of a
        // pair needs a look at the other.
        Figure(m2, s.Cut(ch, 4, 16), .25, "..4..3....4..5..", .44, .6);
        Figure(m2, s.Cut(ch, 16, 24), .25, ".3...4....3..5.4", .42, .6);
        Figure(m2, s.Cut(ch, 32, 40), .25, ".3...4....3..5.4", .46, .6);
        Figure(m2, s.Cut(ch, 40, 44), .25, "..4..3....4..5..", .38, .6);

        var strings = s.Part("strings", WarmStrings, -28, 0, -7);
        strings.Chorus = true;
        strings.Eq = [Equaliser.HighPass(180), Equaliser.Peak(350, .8, -2)];
        // The pads are strongest in the bridge, at .56, where the second marimba and most drums
        // pause.
        Pad(strings, s.Cut(ch, 0, 16), .36);
        Pad(strings, s.Cut(ch, 16, 24), .46);
        Pad(strings, s.Cut(ch, 24, 32), .56);
        Pad(strings, s.Cut(ch, 32, 40), .46);
        Pad(strings, s.Cut(ch, 40, 48), .36);

        var bass = s.Part("bass", RoundBass, -24, 0, -22);
        bass.Eq = [Equaliser.HighPass(38)];
        // Treats a chord of 8 beats as two bars, so the bass figure starts again in each.
        foreach (var c in ch)
            for (double t = 0; t < c.Dur; t += 4)
            {
                var q = c.Beat + t;
                // The cast comes first, then a whole-number division: beat 100 gives bar 25.
                var bar = (int)q / 4;
                if (bar is >= 24 and < 32)
                {
                    // In the bridge one long note replaces the figure, and continue skips the
                    // rest.
                    bass.Add(q, 3.6, c.Bass, .52);
                    continue;
                }
                bass.Add(q, 1.4, c.Bass, .6);
                bass.Add(q + 1.5, .9, c.Bass, .42);
                // Odd bars step up a fifth, but not when the chord has a bass of its own: over
                // D/F# the fifth above the bass would be C#, which is not in the chord. Names that
                // begin with B also repeat the bass.
                if (bar % 2 == 1)
                    bass.Add(q + 3, .9, c.Bass + (c.Name[0] == 'B' || c.Name.Contains('/') ? 0 : 7), .42);
                else
                    bass.Add(q + 2.5, 1.2, c.Bass, .5);
            }

        var clock = s.Part("clock", Tick, -35, .3, -16).Drum(2);
        var ratchet = s.Part("ratchet", Tick, -38, -.5, -14).Drum(2);
        var stones = s.Part("stones", Stone, -33, -.2, -12).Drum(4);
        var piston = s.Part("piston", Piston, -29, 0, -18).Drum(4);
        var shaker = s.Part("shaker", Shaker, -38, .45, -16).Drum(4);
        shaker.Eq = [Equaliser.LowPass(9000)];
        var steam = s.Part("steam", Steam, -40, -.4, -8).Drum(10);
        // Runs once for each bar, with t as its first beat. Since and binds tighter than or in
        // these patterns, busy means bars 8 to 23 or 32 to 43.
        for (var k = 0; k < 48; k++)
        {
            var t = s.At(k);
            var bridge = k is >= 24 and < 32;
            var busy = k is >= 8 and < 24 or >= 32 and < 44;
            Grid(clock, t, 1, bridge ? "5.4." : "5454", 96);
            if (!bridge)
                Grid(clock, t, .5, ".2.3.2.3", 91);
            // Four quick clicks lead out of each group of four bars, rising in pitch and from .35
            // to .53 in velocity.
            if (k % 4 == 3)
                for (var i = 0; i < 4; i++)
                    ratchet.Add(t + 3 + i * .25, .1, 100 + i, .35 + .06 * i);
            // Three clicks within half a beat. The 6.0 matters, as i / 6 in whole numbers would
            // put them all at the same time.
            if (k % 8 == 5)
                for (var i = 0; i < 3; i++)
                    ratchet.Add(t + 1.5 + i / 6.0, .1, 103 - i, .4);
            if (!bridge && k is >= 4 and < 46)
                Grid(piston, t, .5, k % 2 == 1 ? "5....3.." : "5.......", 33);
            if (busy)
                Grid(stones, t, .25, k % 2 == 1 ? "....4.......5..3" : "....4.......5...", 79);
            if (k is >= 16 and < 24 or >= 32 and < 40)
                Grid(shaker, t, .5, "35353535", 60);
            // The last bar of each group of eight, 7, 15 and so on up to 47.
            if (k % 8 == 7)
                steam.Add(t + 2.5, .6, 60, .5);
            if (k % 16 == 11)
                steam.Add(t + 1, .6, 60, .35, .6);
        }
        var lights = s.Part("lights", Bell, -36, .1, -7);
        lights.Echo = (.75, .45, .4);
        lights.VelVar = .2;
        // Comes after the chords are complete, as the bells take their harmony from ch.
        Lights(lights, ch, 79, 91, 3, 188, 3, 5, 8);
        s.Yield(m1, m2, lights);
        return s;
    }

    /// <summary>
    /// A major, six-eight (one beat = one eighth at 171), 56 bars: the same city by night. Intro 4, tune 12, flute 12, bridge 8, tune 12,
    /// lamps out 8.
    /// </summary>
    private static Song City2()
    {
        // One beat is an eighth here, so bars hold 6 beats and 56 of them make 336. Steps and note
        // lengths below count in eighths.
        var s = new Song("city-2", 171, 6, 56)
        {
            SwayMs = 18,
            SwayBeats = 24,
            Room = new(2.4, 1.1, 1, 18),
            RoomCut = 200,
            MasterEq = [Equaliser.Peak(300, .8, -1.5), Equaliser.HighShelf(2000, 3), Equaliser.HighShelf(7000, 1.5)],
        };

        var tongue = s.Part("tongue", Tongue, -22, .08, -8).Leads(9);
        // Eight bars of 6 beats. It is played at bars 4 and 36, so a change to it changes both
        // sections.
        const string tune =
            "A4:2 B4:1 E5:3 | C#5:2 F#5:1 E5:3 | A4:2 B4:1 F#5:3 | E5:2 C#5:1 B4:3 | "
            + "A4:2 B4:1 E5:3 | C#5:2 F#5:1 A5:3 | F#5:2 E5:1 C#5:2 B4:1 | A4:5 r:1";
        tongue.Line(s.At(4), tune, .5, .56);
        tongue.Line(s.At(12), "r:3 A4:3 | r:3 F#4:2 A4:1 | B4:5 r:1", .42);
        tongue.Line(s.At(36), tune, .5, .55);
        tongue.Line(s.At(49), "r:3 A4:2 B4:1 | E5:6 | r:3 C#5:2 F#5:1 | E5:6", .42, .34);
        var flute = s.Part("flute", Flute, -22.5, -.1, -7).Leads(13);
        flute.Line(s.At(16), "F#5:4~ E5:1 C#5:1 | B4:5 r:1 | E5:4 C#5:1 B4:1 | A4:5 r:1 | D5:4 C#5:1 B4:1 | E5:3 B4:2.8 r:.2", .46, .52);
        // Six bars like the line before it; together they fill bars 16 to 27. Short rests such as
        // .3 after 2.7 let the flute breathe without shifting the beat.
        flute.Line(s.At(22), "C#5:2 B4:1 A4:2.7 r:.3 | r:6 | F#5:4~ E5:1 A4:1 | E5:3 G#4:2.8 r:.2 | D5:2 C#5:1 F#4:3 | B4:5 r:1", .5, .54);
        var cello = s.Part("cello", Cello, -21.5, .12, -7).Leads(13);
        cello.Line(
            s.At(28),
            "A3:4 C4:2 | E4:5.6 r:.4 | G3:4 B3:2 | D4:5.6 r:.4 | C4:4 A3:2 | E4:5.6 r:.4 | B3:4 A3:2 | F#3:3 E3:2.6 r:.4",
            .5,
            .56
        );
        // Takes over from the tune, which ends with bar 43, and fills bars 44 to 47. It must stand
        // above the chords, since Prog reads the cello for that section.
        cello.Line(s.At(44), "F#3:6 | A3:6 | B3:6 | E3:5.5 r:.5", .42);

        // Adds up to 72 beats, twelve bars. The bar with E7sus4 and Aadd9 holds two chords of 3
        // beats, which the bass below has to allow for.
        const string verse = "Aadd9:6 Dmaj9:6 F#m7:6 E9sus4:6   Aadd9:6 Dmaj9:6 Bm7:6 E7sus4:3 Aadd9:3   F#m9:6 Dmaj9:6 Bm7:6 E9sus4:6";
        List<Chord> ch =
        [
            .. Theory.Prog(0, "Aadd9:12 F#m7:12", 4, 55, 73, 38, true),
            .. Theory.Prog(s.At(4), verse, 4, 55, 73, 38, true, tongue),
            .. Theory.Prog(
                s.At(16),
                "Dmaj9:6 E/D:6 C#m7:6 F#m9:6   Bm9:6 E/B:6 Aadd9:6 A/C#:6   Dmaj9:6 C#m7:6 Bm9:6 E9sus4:6",
                4,
                56,
                75,
                38,
                true,
                flute
            ),
            .. Theory.Prog(s.At(28), "Fmaj7:12 G6:12 Fmaj7:12 E9sus4:12", 4, 55, 76, 38, true, cello),
            .. Theory.Prog(s.At(36), verse.Replace("F#m7:6 E9sus4", "F#m7:6 E/G#"), 4, 57, 78, 38, true, tongue, cello),
            .. Theory.Prog(s.At(48), "Aadd9:12 Dmaj9/A:12 Aadd9:12 E9sus4:12", 4, 55, 73, 38, true, tongue),
        ];

        var harp = s.Part("harp", Harp, -23, -.25, -9);
        harp.Timing = 7;
        harp.VelVar = .09;
        // Six steps of one beat fill a bar. The bridge uses twelve steps instead, two bars, the
        // length of its chords.
        Figure(harp, s.Cut(ch, 0, 16), 1, "012321", .49, 3);
        Figure(harp, s.Cut(ch, 16, 28), 1, "023432", .52, 3);
        Figure(harp, s.Cut(ch, 28, 36), 1, "0.2.3.1.2.4.", .46, 4);
        Figure(harp, s.Cut(ch, 36, 48), 1, "023432", .54, 3);
        // Beat 288 is bar 48, and the factor falls from 1 to .85 over the 48 beats that remain.
        Figure(harp, s.Cut(ch, 48, 56), 1, "012321", .46, 3, t => 1 - .15 * (t - 288) / 48);
        var marimba = s.Part("marimba", Marimba, -26, .35, -13);
        marimba.Timing = 6;
        marimba.VelVar = .1;
        Figure(marimba, s.Cut(ch, 8, 16), 1, "..3..4", .42, 1.5);
        Figure(marimba, s.Cut(ch, 16, 28), 1, "2.31.4", .46, 1.5);
        Figure(marimba, s.Cut(ch, 36, 48), 1, "2.31.4", .46, 1.5);
        Figure(marimba, s.Cut(ch, 48, 52), 1, "..3..4", .38, 1.5);
        var strings = s.Part("strings", WarmStrings, -27, 0, -7);
        strings.Chorus = true;
        strings.Eq = [Equaliser.HighPass(170), Equaliser.Peak(350, .8, -2)];
        Pad(strings, s.Cut(ch, 0, 16), .38);
        Pad(strings, s.Cut(ch, 16, 28), .46);
        Pad(strings, s.Cut(ch, 28, 36), .5);
        Pad(strings, s.Cut(ch, 36, 48), .48);
        Pad(strings, s.Cut(ch, 48, 56), .38);
        var bass = s.Part("bass", RoundBass, -24, 0, -20);
        foreach (var c in ch)
            for (double t = 0; t < c.Dur; t += 6)
            {
                var q = c.Beat + t;
                var bar = (int)q / 6;
                var bridge = bar is >= 28 and < 36;
                // A chord of 3 beats still gets one full note, and no bass note outlasts its
                // chord.
                var len = Math.Min(bridge ? 5.5 : 3, c.Dur);
                bass.Add(q, len, c.Bass, .56);
                // Even bars add a short pickup on the last eighth, odd ones a longer note on the
                // second half. Chords shorter than a bar get none, because it would fall into the
                // next chord.
                if (!bridge && bar >= 4 && c.Dur >= 6)
                    bass.Add(q + (bar % 2 == 0 ? 5 : 3), bar % 2 == 0 ? .9 : 2, c.Bass, .4);
            }

        var clock = s.Part("clock", Tick, -36, -.3, -14).Drum(2);
        var stones = s.Part("stones", Stone, -35, .25, -11).Drum(4);
        var brush = s.Part("brush", Brush, -38, .2, -12).Drum(5);
        brush.Eq = [Equaliser.LowPass(9000)];
        var piston = s.Part("piston", Piston, -31, 0, -16).Drum(4);
        var steam = s.Part("steam", Steam, -41, .5, -8).Drum(10);
        for (var k = 0; k < 56; k++)
        {
            var t = s.At(k);
            var full = k is >= 16 and < 28 or >= 36 and < 48;
            clock.Add(t, .1, 93, .5);
            clock.Add(t + 3, .1, 88, .42);
            // Odd bars only, and silent through the bridge from 28 to 35.
            if (k % 2 == 1 && k is < 28 or > 36)
                clock.Add(t + 5, .1, 98, .26);
            if (full)
            {
                Grid(brush, t, 1, "...5.3", 60);
                piston.Add(t, .4, 33, .44);
                if (k % 4 == 3)
                    Grid(stones, t, 1, "....43", 82);
            }
            // A softer piston prepares the flute section. These bars lie outside full, so the two
            // never strike together.
            if (k is >= 8 and < 16)
                piston.Add(t, .4, 33, .36);
            // Bars 9, 23, 37 and 51; a cycle of 14 bars does not line up with the sections.
            if (k % 14 == 9)
                steam.Add(t + 2, .7, 60, .45);
        }
        var lights = s.Part("lights", Bell, -36, 0, -6);
        lights.Echo = (3, .45, .4);
        lights.VelVar = .2;
        Lights(lights, ch, 81, 93, 9, 330, 6, 6, 5);
        s.Yield(harp, marimba, lights);
        return s;
    }
}
