/*
 * Scores the long title song and the two short end jingles, victory and defeat. Title writes its
 * melodies, joins five separately voiced progressions into one chord list, and then derives pads,
 * bass, piano and bells from cuts of that list before adding percussion and air. Victory and
 * Defeat do the same on a small scale, but hang on one arrival beat, 3.5 and 4, that is written as
 * a plain number in several calls. Each method returns a Song of its own, and nothing is shared
 * between them.
 */
using static Tools.Sounds.Play;

namespace Tools.Sounds;

public static partial class Music
{
    /// <summary>D major, 66 bpm, 32 bars: intro 4, theme 8, bridge 8, theme in full 8, afterglow 4.</summary>
    private static Song Title()
    {
        var s = new Song("title", 66, 4, 32)
        {
            SwayMs = 45,
            SwayBeats = 16,
            Room = new(3.6, 1.7, 1.25, 28),
            RoomTop = 9000,
            GlueRatio = 1.5,
            MasterEq = [Equaliser.Peak(290, .8, -1.5), Equaliser.HighShelf(2600, 2.5), Equaliser.HighShelf(7000, 3)],
        };

        // Melodies first: the chords are voiced around them.
        var horn = s.Part("horn", Horn, -19.8, -.08, -6.5).Leads(12);
        horn.Eq = [Equaliser.HighPass(110)];
        horn.Line(s.At(4), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 A4:2 | D4:1.5 E4:.5 B4:2 | A4:1 F#4:1 E4:1.8 r:.2", .52, .62);
        horn.Line(s.At(8), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 D5:2 | B4:1 A4:1 F#4:1 E4:1 | D4:3.6 r:.4", .58, .5);
        horn.Line(s.At(20), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 A4:2 | D4:1.5 E4:.5 B4:2 | A4:1 F#4:1 E4:1.8 r:.2", .64, .74);
        // Six bars, so the line runs two bars into the afterglow. That is why the horn is passed
        // to the last progression as well as to the one for the full theme.
        horn.Line(s.At(24), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 D5:2 | E5:1 D5:1 B4:1 A4:1 | D5:3.8 r:.2 | E5:2 D5:2 | A4:3.5 r:.5",
            .7, .58);

        var flute = s.Part("flute", Flute, -22.5, .14, -6).Leads(12); // the motif upside down: evening falls
        flute.Line(s.At(12), "D5:1.5 C#5:.5 F#4:2 | A4:1.5 E4:.5 F#4:1.8 r:.2 | B4:1.5 A4:.5 D4:2 | A4:1.5 F#4:.5 D4:1.8 r:.2", .5, .56);
        flute.Line(s.At(16), "G4:1.5 F#4:.5 B4:2 | Bb4:1.5 A4:.5 D5:1.8 r:.2 | F#5:2 E5:1 D5:1 | E5:2 C#5:1 A4:.9", .56, .66);

        var violins = s.Part("violins", HighStrings, -24, .1, -6).Leads(14);
        violins.Eq = [Equaliser.HighPass(250)];
        violins.Line(s.At(16), "B5:4 | Bb5:4 | A5:4 | A5:2 A5:2", .3, .45);
        violins.Line(s.At(20), "D5:1.5 E5:.5 A5:2 | F#5:1.5 B5:.5 A5:2 | D5:1.5 E5:.5 B5:2 | A5:1 F#5:1 E5:2", .5, .56);
        violins.Line(s.At(24), "D5:1.5 E5:.5 A5:2 | F#5:1.5 B5:.5 D6:2 | B5:1 A5:1 G5:1 E5:1 | F5:4 | G5:2 E5:2 | F#5:4", .56, .6);

        var tongue = s.Part("tongue", Tongue, -24, .18, -7).Leads(9);
        tongue.Echo = (1.5, .42, .34);
        tongue.Line(s.At(0), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 A4:2", .6, .54);
        // One note on the last beat of each bar, where the flute is holding the end of its phrase.
        tongue.Line(s.At(12), "r:3 D5:1 | r:3 A4:1 | r:3 B4:1 | r:3 F#4:1 | r:3 B4:1 | r:3 G4:1", .34);
        // Steel doubles the horn from the second phrase on.
        tongue.Line(s.At(8), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 D5:2 | B4:1 A4:1 F#4:1 E4:1 | D4:4", .3);
        tongue.Line(s.At(20), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 A4:2 | D4:1.5 E4:.5 B4:2 | A4:1 F#4:1 E4:2", .34);
        // The opening call of bars 0 and 1 comes back note for note, softer, to close the circle.
        tongue.Line(s.At(29), "D4:1.5 E4:.5 A4:2 | F#4:1.5 B4:.5 A4:2", .5, .4);

        var cello = s.Part("cello", Cello, -26, -.22, -8).Leads(12);
        cello.Line(s.At(8), "r:2 A3:2 | B3:3 A3:1 | G3:2 E3:2 | B3:2 A3:2", .42);
        // Ten bars, 20 to 29, so like horn and violins the cello still moves when the afterglow
        // starts.
        cello.Line(
            s.At(20),
            "A3:3 B3:1 | B3:2 D4:2 | D4:3 B3:1 | C#4:2 E4:2 | D4:3 F#4:1 | B3:2 A3:2 | G3:2 A3:2 | F3:2 D3:2 | G3:2 C4:2 | D4:4",
            .52,
            .6
        );

        // Each section has its own height: middle, lower for the falling evening, wide open for the full theme.
        List<Chord> ch =
        [
            .. Theory.Prog(0, "Dadd9:4 Gmaj9/D:4 Dadd9:4 Asus4:4", 4, 54, 71, 38, true, tongue),
            .. Theory.Prog(
                s.At(4),
                "Dadd9:4 Gmaj9:4 Bm7:4 Asus4:2 A:2   D/F#:4 Gmaj9:4 Em9:2 Asus4:2 G/D:2 Dadd9:2",
                4,
                55,
                73,
                38,
                true,
                horn,
                cello
            ),
            .. Theory.Prog(s.At(12), "Bm9:4 D/A:4 Gmaj7:4 D/F#:4   Em9:4 Gm6:4 D/A:4 A7sus4:2 A:2", 4, 50, 69, 36, true, flute, violins),
            .. Theory.Prog(
                s.At(20),
                "Dadd9:4 Gmaj9:4 Bm9:4 F#m7:2 A:2   Bm7:4 Gmaj9:4 Em7:2 Asus4:2 Bbmaj7:4",
                4,
                57,
                78,
                38,
                true,
                horn,
                violins,
                cello
            ),
            .. Theory.Prog(s.At(28), "Cadd9:4 Dadd9:4 Gmaj9/D:4 Asus4:4", 4, 54, 74, 38, true, horn, violins, tongue, cello),
        ];

        var pad = s.Part("pad", WarmStrings, -25, 0, -7);
        pad.Chorus = true;
        pad.Timing = 15;
        pad.Eq = [Equaliser.HighPass(130), Equaliser.Peak(320, .8, -2)];
        // The cuts match the starts of the five progressions, bars 0, 4, 12, 20 and 28, so each
        // voicing gets its own force. Moving a section means moving both.
        Pad(pad, s.Cut(ch, 0, 4), .46);
        Pad(pad, s.Cut(ch, 4, 12), .38);
        Pad(pad, s.Cut(ch, 12, 20), .52);
        Pad(pad, s.Cut(ch, 20, 28), .52);
        Pad(pad, s.Cut(ch, 28, 32), .5);
        var low = s.Part("low", LowStrings, -26, 0, -14);
        low.Eq = [Equaliser.LowPass(1400)];
        Bass(low, s.Cut(ch, 0, 12), .42);
        Bass(low, s.Cut(ch, 12, 20), .5);
        Bass(low, s.Cut(ch, 20, 28), .62);
        Bass(low, s.Cut(ch, 28, 32), .45);

        var piano = s.Part("piano", Piano, -26, -.12, -9);
        piano.Timing = 9;
        piano.VelVar = .09;
        piano.Eq = [Equaliser.HighPass(70)];
        piano.Line(s.At(2), "r:2 A4:1 E5:1 | r:1 D5:1 A4:2", .34, .38);
        // The figure's 16 steps of .5 span two bars. The curve is a half sine over the section:
        // beat 16 is bar 4 and 32 beats is its length, so force starts at .9, peaks at 1.02 on
        // beat 32 and returns. The figure for bar 20 does the same from beat 80 and peaks at 1.06.
        Figure(piano, s.Cut(ch, 4, 12), .5, "0123532102345432", .42, 2.2, t => .9 + .12 * Math.Sin((t - 16) / 32 * Math.PI));
        Figure(piano, s.Cut(ch, 12, 20), 1, "0232", .36, 2.5);
        Figure(piano, s.Cut(ch, 20, 28), .5, "0234543212456542", .5, 2.2, t => .92 + .14 * Math.Sin((t - 80) / 32 * Math.PI));
        // The left hand normally plays an octave above the bass. If a chord voice lies a semitone
        // from that note it stays on the low bass to avoid the clash: with bass 38 the octave is
        // 50, so a voice at 49 or 51 keeps it at 38.
        foreach (var c in s.Cut(ch, 4, 20))
            piano.Add(c.Beat, c.Dur, c.V.Any(v => Math.Abs(v - c.Bass - 12) == 1) ? c.Bass : c.Bass + 12, .4);
        // Under the full theme the low bass is used without that test. The cut ends at 29, where
        // the piano's closing line takes over.
        foreach (var c in s.Cut(ch, 20, 29))
            piano.Add(c.Beat, c.Dur, c.Bass, .5);
        piano.Line(s.At(29), "r:2 A4:1 F#4:1 | r:2 D5:1 A4:1 | r:1 E4:1 D5:2", .4, .3);

        var choir = s.Part("choir", Choir, -31, 0, -4);
        // The choir gets plain triads in a progression of its own, on the same roots as the main
        // chords but without their added notes. Its 40 beats cover bars 20 to 29, so it has to be
        // edited along with the main list.
        Pad(
            choir,
            Theory.Prog(s.At(20), "D:4 G:4 Bm:4 F#m:2 A:2 Bm:4 G:4 Em:2 Asus4:2 Bb:4 C:4 D:4", 3, 57, 74, 36, false, horn, violins, cello),
            .5
        );
        var lights = s.Part("lights", Bell, -34, .1, -5);
        lights.Echo = (.75, .5, .5);
        lights.Timing = 18;
        lights.VelVar = .2;
        // Needs the complete list in order of time, because Lights looks up the chord sounding at
        // each moment. It stops before beat 126, two beats short of the end.
        Lights(lights, ch, 74, 90, 6, 126, 1.5, 3, 21);

        var drum = s.Part("stone", StoneDrum, -30, 0, -8).Drum();
        for (var b = 20; b < 28; b++)
            Grid(drum, s.At(b), .5, b % 4 == 3 ? "5....334" : "5....3..", 38);
        // Eight hits from beat 2 to 3.75 of bar 19, growing from .14 to .455, so that the next
        // stroke is the downbeat of bar 20.
        for (var i = 0; i < 8; i++)
            drum.Add(s.At(19) + 2 + i * .25, .5, 38, .14 + .045 * i); // a roll that opens the full theme
        drum.Add(s.At(28), 1, 38, .5);
        var breeze = s.Part("breeze", Breeze, -43, 0, -12).Drum(100);
        // Each gust lasts 17 beats but the next starts after 11.6, so they overlap by 5.4 and
        // leave no hole. The sine keeps the force between .2 and .8. The last one starts at 116
        // and reaches 133, beyond the 128 beats of the song.
        for (var k = 0; k < 11; k++)
            breeze.Add(k * 11.6, 17, 60, .5 + .3 * Math.Sin(k * 2.4));
        var swell = s.Part("swell", Swell, -36, 0, -6).Drum();
        // Lengths are chosen to end on a change: bar 12 for the evening, bar 20 for the full
        // theme, bar 27 for the Bb chord.
        swell.Add(s.At(11), 4, 60, .5);
        swell.Add(s.At(18), 8, 60, .7);
        swell.Add(s.At(26), 4, 60, .5);
        s.Yield(piano, lights);
        return s;
    }

    /// <summary>Victory: the motif runs up and opens on D major.</summary>
    private static Song Victory()
    {
        var s = new Song("victory", 112, 4, 4, false, 6.2) { Room = new(2.2, 1.1, 1, 14), Target = -17 };
        // The run takes .75 + .25 + 1 + .75 + .25 + .5 = 3.5 beats, so the high D lands on 3.5.
        // The first three chords add up to the same 3.5, and the low strings, drum and bells
        // repeat the number; change one and all must follow.
        var tune = "D4:.75 E4:.25 A4:1 F#4:.75 B4:.25 A4:.5 D5:4";
        var horn = s.Part("horn", Horn, -18.5).Leads(5);
        horn.Line(0, tune, .6, .86);
        var ch = Theory.Prog(0, "D:2 G:1 A:.5 Dadd9:4.2", 4, 55, 74, 38, false, horn);
        s.Part("tongue", Tongue, -23, .2, -8).Leads(4).Line(0, tune, .6, .7, 12);
        // Enters at beat 2 with 1.5 beats of run-up, so its closing pair also lands on 3.5.
        s.Part("violins", HighStrings, -24, -.1, -8).Line(2, "F#5:.75 B5:.25 A5:.5 [A5 D6]:4", .42, .7);
        Pad(
            s.Part(
                "strings",
                Ensemble(
                    new()
                    {
                        Voices = 6,
                        Attack = .09,
                        Release = 1.4,
                        Cut = 2200,
                    }
                ),
                -24,
                0,
                -8
            ),
            ch.Take(3),
            .42
        );
        // Parts[^1] is the strings part only while it is the newest one, so no other part may be
        // created between these two calls. The fourth chord, the arrival, is played much louder
        // than the three before it.
        Pad(s.Parts[^1], ch.Skip(3), .74);
        var low = s.Part("low", LowStrings, -25);
        Bass(low, ch.Take(3), .45);
        // The last chord gets a fixed D in octaves, 38 and 50, in place of the single bass note
        // the first three have.
        low.Add(3.5, 4, 38, .7);
        low.Add(3.5, 4, 50, .6);
        var drum = s.Part("drum", StoneDrum, -25, 0, -10).Drum();
        // The grid's last two hits fall on 3 and 3.25 and push into the stroke at 3.5.
        Grid(drum, 0, .25, "5.......5...45", 38);
        drum.Add(3.5, 1, 38, .8);
        s.Part("lights", Bell, -29, 0, -6).Line(3.5, "D6:.25 F#6:.25 A6:.25 D7:2", .5, .6);
        return s;
    }

    /// <summary>Defeat: the motif sinks to the low tonic. Sad, not scolding.</summary>
    private static Song Defeat()
    {
        var s = new Song("defeat", 76, 4, 2, false, 6.6) { Room = new(2.8, 1, 1.1, 18), Target = -19 };
        // 2 + 1.5 + .5 puts the closing Bm on beat 4, where the cello, tongue, piano and drum also
        // have their last entry.
        var ch = Theory.Prog(0, "Bm:2 Gmaj7:1.5 Em:.5 Bm:3.2", 3, 50, 66, 35);
        s.Part("cello", Cello, -19, -.05, -8).Leads(6).Line(0, "B3:.75 C#4:.25 F#4:1 | D4:.75 C#4:.75 E3:.5 B2:3", .6, .5);
        // Plays the cello's tune but rests for half a beat where the cello sinks to E3, and then
        // meets it on beat 4.
        s.Part("tongue", Tongue, -24, .15, -7).Line(0, "B3:.75 C#4:.25 F#4:1 D4:.75 C#4:.75 r:.5 B3:3", .5, .4);
        Pad(s.Part("strings", WarmStrings, -27, 0, -8), ch, .5);
        s.Part("piano", Piano, -25, 0, -8).Line(4, "[B1 B2 F#3]:3", .5);
        s.Part("drum", StoneDrum, -27, 0, -9).Drum().Add(4, 1, 35, .6);
        return s;
    }
}
