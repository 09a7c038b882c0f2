/*
 * Makes the voices that speak under story text, plus the sounds of the text, the guide and the
 * gate. Voice builds a whole Sound from a few numbers and a callback: it chooses the note, sets
 * the patch, lays down the spoken syllable and then lets the callback add what marks that speaker.
 * The other entries are written out as plain recipes.
 */
namespace Tools.Sounds;

public static partial class SoundEffects
{
    /// <summary>The three variants of a voice are notes of the motif (1 2 5, or 5 6 3), so a line of speech hums it by accident.</summary>
    private static Sound Voice(int a, int b, int c, double sec, double size, double grain, double open, Action<Patch, int, int> body) =>
        new(3, Small, (p, v) =>
        {
            // The variant picks the note, and the callback receives the same m, so added chimes
            // stay in tune with the voice.
            var m =
                v == 0 ? a
                : v == 1 ? b
                : c;
            p.Room = -70;
            p.Top = 6500;
            p.Low = 80;
            // Later variants last longer: .12 s becomes .134 and .149. Variant 1 opens its mouth,
            // from .3 to 1 times open, while the other two close, from .7 to .25, so repeated
            // syllables do not sound alike.
            p.At(0, 0, p.Say(m, sec * (1 + .12 * v), open * (v == 1 ? .3 : .7), open * (v == 1 ? 1 : .25), size, grain));
            body(p, v, m);
        });

    /// <summary>
    /// The keys share one namespace with First and Fight, and a repeat across the tables throws
    /// when they are merged.
    /// </summary>
    private static readonly Dictionary<string, Sound> Story = new()
    {
        // Warm, a loose rivet somewhere.
        ["talk_foreman"] = Voice(50, 52, 57, .12, .92, .12, .9, (p, v, m) => p.At(0, -12, p.Latch(900, 5, 2400))),
        ["talk_lancer"] = Voice(62, 64, 69, .085, 1.15, .05, .7, (p, v, m) => p.At(0, -9, p.Chime(m + 12, .12, 3600))), // short and bright
        // Slow, stone on stone.
        ["talk_mason"] = Voice(45, 50, 47, .15, .78, .1, .5, (p, v, m) => p.At(0, -5, p.Rock(260 * Up(v), .06, 1500))),
        // Quick, behind a mask.
        ["talk_welder"] = Voice(57, 62, 59, .09, 1.05, .3, 1, (p, v, m) => p.At(.0, -11, p.Flame(.1, 2600, 1800, .3, .3, 100))),
        ["talk_archer"] = Voice(69, 66, 71, .1, 1.25, .16, .35, (p, v, m) => p.At(0, -13, p.Air(1800, 2800, .1, .4))), // almost whispers
        // Each word rings after.
        ["talk_bellman"] = Voice(54, 57, 50, .14, .85, .06, .3, (p, v, m) => p.At(0, -6, p.Chime(m + 12, .26, 1800))),
        ["talk_colossus"] = Voice(38, 40, 45, .24, .62, .1, .6, (p, v, m) =>
            p.At(0, -4, p.Rock(170, .12, 1200)).At(0, -6, p.Thud(110, 73, .16))
        ),

        ["text"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -34;
            p.RoomSec = .2f;
            p.Top = 7500;
            p.Low = 180;
            p.At(0, 0, p.Rock(1100 * Up(v), .026, 3200)).At(0, -9, p.Latch(1700 * Up(v), 3, 3400));
        }),
        ["guide"] = new(1, Small, (p, v) =>
        {
            p.Room = -17;
            p.RoomSec = .7f;
            p.Top = 7500;
            p.At(0, -9, p.Rock(520, .05))
                .At(0, -2, p.Chime(74, .3, 3000))
                .At(.14, 0, p.Chime(81, .6, 3400))
                .At(.14, -10, p.Chime(69, .6, 2600));
        }),
        ["guide_done"] = new(1, Small, (p, v) =>
        {
            p.Room = -17;
            p.RoomSec = .8f;
            p.Top = 8000;
            p.At(0, -4, p.Latch(1200, 8, 3400))
                .At(0, -5, p.Chime(74, .25))
                .At(.08, -4, p.Chime(76, .25))
                .At(.16, 0, p.Chime(81, .8, 4200))
                .At(.16, -6, p.Chime(78, .7));
        }),
        ["expedition_open"] = new(1, Plain, (p, v) =>
        {
            p.Room = -12;
            p.RoomSec = 1.4f;
            p.Top = 8000; // the torn sky in the gate flares
            // The hum climbs two octaves under four chimes, .03 s apart from .34 on, so they are
            // heard as one chord being strummed open.
            p.At(0, -6, p.Rock(300, .12, 2000))
                .At(0, -7, p.Thud(200, 92, .2))
                .At(0, -6, p.Volt(110, 440, .9, 1.6, .006, .3, 1.6, 1.004, .4))
                .At(0, -8, p.Air(400, 3400, .9, .55, 1.2))
                .At(.34, -3, p.Chime(69, 1))
                .At(.37, -2, p.Chime(76, 1.1))
                .At(.4, -3, p.Chime(83, 1.2, 4200))
                .At(.43, -8, p.Chime(88, 1.2, 4600))
                .At(.35, -16, p.Arc(.5, 165, 2800));
        }),
    };
}
