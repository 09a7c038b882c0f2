/*
 * Keeps a table of sound recipes by name and turns a named recipe into finished recordings. Make
 * looks the name up in All, gives each variant a new Patch, lets the recipe put layers on it and
 * yields what Finish returns. All is joined from three tables in the static constructor, which
 * runs once their initializers are done. Up, Star, Count, Rise and Roar are helpers that the
 * recipes share, as are the loudness constants. Building the tables renders nothing; the lambdas
 * run when the result of Make is enumerated.
 */
namespace Tools.Sounds;

public static partial class SoundEffects
{
    // Loudness over 100 ms: common small things stay well under rare great ones.
    private const double Tiny = -18;
    /// <summary>
    /// Recipes hand one of these constants to Sound, or a number of their own where none fits, such
    /// as -16 for colossus_step or -13 for heal.
    /// </summary>
    private const double Small = -15;
    private const double Plain = -14;
    private const double Great = -12.5;
    private static readonly int[] Step3 = [0, 2, -3]; // colour of the variants, in semitones

    /// <summary>
    /// Gives a pitch factor for variant v: 1 for variant 0, about 1.059 for 1 and about .917 for 2,
    /// that is one semitone up and one and a half down. Dividing by 24 in place of 12 halves the
    /// steps of Step3. The remainder lets v run past 2, though it must not be negative. Recipes
    /// multiply frequencies with it; note numbers given to Chime are left alone, so they stay in
    /// tune.
    /// </summary>
    private static double Up(int v) => Math.Pow(2, Step3[v % 3] / 24.0); // half as wide for untuned sounds

    /// <summary>
    /// All effects. The first set stands here, what fights and the story added in SoundEffects.Fight.cs and SoundEffects.Story.cs.
    /// </summary>
    public static readonly Dictionary<string, Sound> All;

    /// <summary>
    /// The join has to happen here and not in a field initializer: the order of static initializers
    /// across the parts of a partial class is not defined, but all of them have run before this
    /// body starts. ToDictionary throws on a key that occurs in two tables, and the whole class
    /// then fails to initialize.
    /// </summary>
    static SoundEffects() => All = new[] { First, Fight, Story }.SelectMany(d => d).ToDictionary(s => s.Key, s => s.Value);

    /// <summary>
    /// Each entry stores a lambda, so nothing sounds until Make calls it with a patch and a variant
    /// from 0 to Variants - 1. Values a recipe does not set, such as Top in reward, stay as the new
    /// Patch has them.
    /// </summary>
    private static readonly Dictionary<string, Sound> First = new()
    {
        // Sounds of the interface:
        ["ui_Button_Click_2"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -22;
            p.Top = 7500;
            // The three layers start within .002 s and are heard as one click. Up shifts Rock and
            // Latch; the soft chime keeps note 81 in all variants.
            p.At(0, 0, p.Rock(620 * Up(v), .045, 2400)).At(.001, -7, p.Latch(1750 * Up(v), 7, 3600)).At(.002, -13, p.Chime(81, .14, 2600));
        }),
        ["ui_common_mid"] = new(1, Small, (p, v) =>
        {
            p.Room = -19;
            p.Top = 8000;
            p.At(0, -7, p.Rock(540, .05)).At(.004, 0, p.Chime(69, .42, 3000)).At(.004, -9, p.Chime(76, .3, 2600));
        }),
        ["ui_common_close_card"] = new(1, Small, (p, v) =>
        {
            p.Room = -20;
            p.Top = 7000;
            // Closing goes downwards: the Air sweeps from 1900 to 500 and the chimes step from 69
            // to 64 before the Rock shuts it.
            p.At(0, -11, p.Air(1900, 500, .16, .25))
                .At(.01, -3, p.Chime(69, .16, 2400))
                .At(.075, -2, p.Chime(64, .2, 2000))
                .At(.1, -2, p.Rock(360, .07, 1800));
        }),
        ["ui_common_notallowed_tip"] = new(1, Small, (p, v) =>
        {
            p.Room = -24;
            p.Top = 3800;
            p.Low = 70; // two dull knocks on a closed door, no ring
            // Two knocks .105 s apart, the second lower and slightly longer. The low Top of 3800
            // takes part in keeping them dull.
            p.At(0, -1, p.Thud(190, 147, .11, 1.5))
                .At(0, -7, p.Rock(300, .05, 1100))
                .At(.105, 0, p.Thud(165, 123, .15, 1.6))
                .At(.105, -6, p.Rock(250, .06, 1000));
        }),
        ["ui_press_skill_upgrade"] = new(1, Plain, (p, v) =>
        {
            p.Room = -17;
            p.RoomSec = .7f;
            // Four chimes, about .08 s apart, get louder from -7 to 0 and longer from .35 to .8 s,
            // so the phrase leans on its last note. The Volt starts with them and climbs two
            // octaves below.
            p.At(0, -8, p.Latch(1400, 12))
                .At(.0, -13, p.Volt(220, 880, .34, 1.4, .01, .12, 2, 2))
                .At(.05, -7, p.Chime(69, .35))
                .At(.13, -4, p.Chime(74, .4))
                .At(.21, -2, p.Chime(76, .45))
                .At(.3, 0, p.Chime(81, .8))
                .At(.3, -15, p.Arc(.25, 180, 3200));
        }),
        ["ui_open_role"] = new(1, Plain, (p, v) =>
        {
            p.Room = -17;
            p.RoomSec = .7f;
            p.Top = 9000;
            // The Motor turns for .26 s and the chimes start at .2, before it stops, so there is
            // no hole. 62, 69 and 76 are stacked fifths, .015 s apart, and blend into one chord.
            p.At(0, -12, p.Motor(150, .26, 1.5))
                .At(.0, -10, p.Latch(1200, 14))
                .At(.14, -14, p.Air(500, 2600, .4, .5))
                .At(.2, -5, p.Chime(62, .7))
                .At(.215, -4, p.Chime(69, .7))
                .At(.23, -3, p.Chime(76, .8));
        }),
        ["tab"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -24;
            p.Top = 7500;
            p.At(0, 0, p.Rock(780 * Up(v), .035, 2600)).At(.003, -7, p.Chime(76, .1, 2600));
        }),
        ["toggle"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -24;
            p.Top = 7500;
            p.At(0, -5, p.Rock(520 * Up(v), .03, 2000)).At(.048, 0, p.Latch(1150 * Up(v), 6, 3200)).At(.048, -5, p.Rock(700 * Up(v), .035));
        }),
        ["popup_open"] = new(1, Small, (p, v) =>
        {
            p.Room = -19;
            p.Top = 8500;
            // Opening is the mirror of popup_close: the Air sweeps up and the notes go 69, 76,
            // where closing sweeps down and plays 76, 69. Change the notes in both or the pair no
            // longer matches.
            p.At(0, -9, p.Air(450, 2300, .2, .55))
                .At(.02, -6, p.Rock(420, .05))
                .At(.05, -4, p.Chime(69, .24, 2800))
                .At(.11, 0, p.Chime(76, .42, 3200));
        }),
        ["popup_close"] = new(1, Small, (p, v) =>
        {
            p.Room = -21;
            p.Top = 7000;
            p.At(0, -9, p.Air(2000, 420, .16, .2))
                .At(.0, -2, p.Chime(76, .14, 2400))
                .At(.06, 0, p.Chime(69, .2, 2200))
                .At(.085, -5, p.Rock(330, .06, 1600));
        }),
        ["page"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -24;
            p.Top = 7000;
            // The sheet lands at .11 while the Air still moves until .15, so the swish runs into
            // the touch.
            p.At(0, -8, p.Air(900 * Up(v), 2600 * Up(v), .15, .5, 1.1, 400))
                .At(.11, 0, p.Rock(680 * Up(v), .05, 2200))
                .At(.112, -10, p.Latch(1500, 5, 3000));
        }),
        ["drag_start"] = new(1, Tiny, (p, v) =>
        {
            p.Room = -22;
            p.Top = 8000;
            p.At(0, -1, p.Rock(480, .05, 2200)).At(.012, -13, p.Air(600, 1900, .13, .4)).At(.035, 0, p.Chime(74, .16, 3600));
        }),
        ["drop"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -20;
            p.Top = 7000;
            p.At(0, 0, p.Rock(330 * Up(v), .11, 2000)).At(0, -5, p.Thud(230, 140, .1, 1.4)).At(.016, -9, p.Latch(1100 * Up(v), 8, 3200));
        }),
        ["star_1"] = new(1, Plain, (p, v) => Star(p, 74, .9, 0)),
        ["star_2"] = new(1, Plain, (p, v) => Star(p, 78, 1.0, 1)),
        ["star_3"] = new(1, Great, (p, v) =>
        {
            // Star sets the room and lays the shared layers first; what follows is added on top at
            // .07, so the third star opens into a wider chord than the first two.
            Star(p, 81, 1.5, 2);
            p.At(.07, -4, p.Chime(86, 1.4)).At(.07, -9, p.Chime(74, 1.3)).At(.0, -16, p.Arc(.3, 160, 4000));
        }),
        ["reward"] = new(1, Great, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .9f;
            // The chord 62, 69, 74, 78, 81 is climbed in steps of .09 s, but the top note waits
            // .12. That small delay and its level of 0 set it apart as the arrival.
            p.At(0, -8, p.Rock(500, .06))
                .At(0, -4, p.Chime(62, .8))
                .At(.09, -4, p.Chime(69, .8))
                .At(.18, -3, p.Chime(74, .9))
                .At(.27, -2, p.Chime(78, 1))
                .At(.39, 0, p.Chime(81, 1.3))
                .At(.39, -8, p.Chime(86, 1.2))
                .At(.3, -17, p.Air(1500, 6000, .7, .4));
        }),
        ["coins"] = new(3, Small, (p, v) =>
        {
            p.Room = -20;
            p.Top = 10000;
            // Running start time of the next coin. It grows by a random step, so the closing chime
            // below lands after the last coin however the dice fell.
            var t = 0.0;
            // Variant 1 gets six coins, the others five. Each coin is softer than the one before,
            // by 1.2 for the Plate and 1 for the Rock.
            for (var k = 0; k < 5 + v % 2; k++)
            {
                p.At(t, -k * 1.2, p.Plate(p.Vary(1750, .16) * Up(v), .11, 6000, .8)).At(t, -7 - k, p.Rock(p.Vary(900, .1), .03));
                t += p.Dice.Range(.032, .065);
            }
            // The end note is 88, or 83 for variant 1. With five coins it falls between .16 and
            // .325 s.
            p.At(t, -6, p.Chime(88 - 5 * (v % 2), .28, 6000, .6));
        }),
        ["level_up"] = new(1, Great, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = 1.1f; // first half of the motif, then the light comes on
            // 74, 76 and 81 at 0, .21 and .3 are the countdown notes an octave higher. At .3 the
            // light comes on: 69, 78 and 86 join the 81 within .02 s and widen it to a chord.
            p.At(0, -5, p.Thud(120, 73, .3, 1.3))
                .At(0, -3, p.Chime(74, .7))
                .At(0, -9, p.Chime(62, .7))
                .At(.21, -4, p.Chime(76, .6))
                .At(.3, 0, p.Chime(81, 1.5))
                .At(.3, -5, p.Chime(69, 1.4))
                .At(.31, -6, p.Chime(78, 1.4))
                .At(.32, -9, p.Chime(86, 1.4))
                .At(.05, -15, p.Volt(147, 587, .5, 1.2, .006, .2, 2, 2))
                .At(.3, -17, p.Air(2000, 7000, .9, .25));
        }),
        ["error"] = new(1, Small, (p, v) =>
        {
            p.Room = -24;
            p.Top = 3600; // the current fails twice, falling
            // The first tone lasts .15 s and the second starts at .15, so they touch. Both sag
            // while they sound, 247 to 233 and 185 to 165, and a Thud sits under each.
            p.At(0, -2, p.Volt(247, 233, .15, 1.6, .01, .006, 1, 1))
                .At(.15, 0, p.Volt(185, 165, .24, 1.6, .012, .006, 1, 1))
                .At(0, -7, p.Thud(150, 98, .1))
                .At(.15, -6, p.Thud(120, 82, .14));
        }),

        // Sounds of the city:
        ["build_place"] = new(3, Small, (p, v) =>
        {
            p.Room = -17;
            // The block lands at 0 and locks at .075; the gap is wide enough for the Latch to be
            // heard as a step of its own. Rubble has no Up and stays the same ground in all
            // variants.
            p.At(0, -1, p.Thud(280 * Up(v), 125, .2, 1.7))
                .At(0, 0, p.Rock(270 * Up(v), .16, 2400))
                .At(.02, -10, p.Rubble(.3, 14, 500, 1900))
                .At(.075, -4, p.Latch(950 * Up(v), 16, 3800))
                .At(.09, -8, p.Plate(520 * Up(v), .3, 3200));
        }),
        ["build_done"] = new(1, Plain, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .9f;
            // Two hammer blows at 0 and .17, the second higher, then the chord from .36. The
            // chimes wait until both blows are out of the way.
            p.At(0, -3, p.Plate(640, .35, 4200))
                .At(0, -6, p.Thud(230, 130, .16))
                .At(.17, -1, p.Plate(760, .4, 4600))
                .At(.17, -6, p.Thud(240, 138, .18))
                .At(.36, -4, p.Chime(62, 1))
                .At(.37, -2, p.Chime(69, 1.1))
                .At(.38, -1, p.Chime(78, 1.2))
                .At(.47, -4, p.Chime(81, 1.2));
        }),
        ["building_upgrade"] = new(1, Great, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = 1f;
            // Three stones climb in pitch, 330, 390, 460, every .16 s, while the Motor runs for .5
            // s and covers them up to the landing at .46. The four chimes follow in steps of .1 s,
            // the last after .12.
            p.At(0, -12, p.Motor(110, .5, 1.7))
                .At(.0, -5, p.Rock(330, .12))
                .At(.16, -6, p.Rock(390, .12))
                .At(.32, -5, p.Rock(460, .12))
                .At(.46, -3, p.Thud(260, 98, .34, 1.7))
                .At(.46, -4, p.Plate(480, .5, 4000))
                .At(.52, -5, p.Chime(62, 1.1))
                .At(.62, -5, p.Chime(69, 1.1))
                .At(.72, -4, p.Chime(74, 1.1))
                .At(.84, 0, p.Chime(81, 1.5))
                .At(.5, -17, p.Arc(.5, 140, 2600));
        }),
        ["collect"] = new(3, Small, (p, v) =>
        {
            // Each variant goes up seven semitones, from a[v] to b[v]. Unlike Up, these arrays do
            // not wrap, so they need an entry per variant.
            int[] a = [69, 71, 74];
            int[] b = [76, 78, 81];
            p.Room = -19;
            p.Top = 9000;
            p.At(0, -6, p.Rock(600 * Up(v), .045))
                .At(.0, -5, p.Chime(a[v], .2))
                .At(.07, 0, p.Chime(b[v], .45))
                .At(.0, -14, p.Air(700, 2600, .16, .5));
        }),
        ["worker_step"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -20;
            p.Top = 6000;
            // The Motor lifts the leg from 0 to .09 and the foot comes down at .055, inside it.
            p.At(0, -13, p.Motor(300 * Up(v), .09, 1.3, .01, 1400))
                .At(.055, 0, p.Rock(290 * Up(v), .07, 1700))
                .At(.058, -6, p.Plate(740 * Up(v), .08, 2600));
        }),
        ["crane"] = new(3, Small, (p, v) =>
        {
            p.Room = -18;
            p.Top = 6500;
            // Travel time in seconds: 1, 1.15 or 1.3. The Motor, the ticks and the final stop all
            // depend on it, so the variants differ in length without losing their fit.
            var s = 1 + .15 * (v % 3);
            p.At(0, -2, p.Latch(700, 16, 3000)).At(.04, -7, p.Motor(117 * Up(v), s, 1.4, .008, 1200));
            // Ticks come every .105 s and stop .1 s short of s, to leave the stop clear. Variant 0
            // gets eight, the last at .895; variants 1 and 2 get nine and ten.
            for (var t = .16; t < s - .1; t += .105)
                p.At(t, -9 + p.Dice.Signed(), p.Latch(p.Vary(1300, .05), 5, 3400));
            p.At(s, 0, p.Rock(290, .12, 1900)).At(s, -4, p.Plate(480, .3, 2800));
        }),
        ["research_done"] = new(1, Great, (p, v) =>
        {
            p.Room = -14;
            p.RoomSec = 1.2f;
            // Three quick high notes, 81, 83, 88, find the answer, then 76 and 69 at .36 put
            // ground under it while the last of them still rings.
            p.At(0, -13, p.Volt(440, 880, .5, 1.1, .004, .2, 1.5, 2))
                .At(0, -5, p.Chime(81, .6, 6000))
                .At(.11, -4, p.Chime(83, .6, 6000))
                .At(.22, -2, p.Chime(88, 1.2, 6000, .6))
                .At(.36, -3, p.Chime(76, 1.4))
                .At(.36, -7, p.Chime(69, 1.4))
                .At(.2, -18, p.Arc(.4, 220, 4200));
        }),
        ["printer"] = new(3, Small, (p, v) =>
        {
            p.Room = -19;
            p.Top = 7000;
            // Start of the current stroke; it is moved on by the drawn length plus a gap of .03,
            // so strokes never overlap.
            var t = 0.0;
            double[] f = [196, 262, 220, 294, 247];
            for (var k = 0; k < 5; k++)
            {
                var d = p.Dice.Range(.11, .2);
                // Adding v before the remainder turns the same five pitches round: variant 0
                // starts on 196, variant 1 on 262, variant 2 on 220. The Latch clicks exactly
                // where the stroke ends.
                p.At(t, -7, p.Motor(f[(k + v) % 5], d, 1.08, .004, 1500)).At(t + d, -3, p.Latch(1500, 5, 3400));
                t += d + .03;
            }
            // After five strokes t lies between .7 and 1.15 s, and the finishing bell is tied to
            // it, not to a fixed time.
            p.At(t, -11, p.Air(2600, 1400, .2, .2)).At(t + .03, 0, p.Chime(76, .25, 3000));
        }),
        ["repair"] = new(3, Small, (p, v) =>
        {
            p.Room = -18;
            p.Top = 8000;
            for (var k = 0; k < 4; k++)
                p.At(k * .062, -7 + k, p.Latch(1250 * Up(v), 6, 3200));
            // The Arc lasts from .29 to .51 and the Plate strikes at .5, so the weld ends in the
            // blow that seals it.
            p.At(.29, -7, p.Arc(.22, 120, 2600)).At(.5, 0, p.Plate(880 * Up(v), .3, 3600)).At(.5, -4, p.Rock(420, .05));
        }),

        // Sounds of fights:
        ["bolt_shot"] = new(3, Small, (p, v) =>
        {
            p.Room = -19;
            p.Top = 8000;
            // Five tables read with the same v. A variant is one column: the higher shot, 1850
            // falling to 345, is also the shortest at .12 s and has the highest click and Thud.
            // Keep the columns together when one value changes.
            double[] hz = [1250, 1500, 1850];
            double[] end = [200, 260, 345];
            double[] sec = [.19, .15, .12];
            double[] latch = [1500, 1900, 2500];
            double[] thud = [210, 260, 330];
            p.At(0, 0, p.Volt(hz[v], end[v], sec[v], 1.6, .02, .002, 5, 1.5))
                .At(0, -6, p.Thud(thud[v], 120, .08))
                .At(0, -8, p.Latch(latch[v], 5, 4200))
                .At(.01, -13, p.Air(3000, 900, .16, .1));
        }),
        ["mortar_shot"] = new(3, Plain, (p, v) =>
        {
            p.Room = -16;
            p.Top = 4500;
            // As for bolt_shot, v takes one column from each table; Plate, Thud and the Thud's end
            // all rise together, so a variant sounds like a smaller or larger mortar.
            double[] plate = [270, 330, 420];
            double[] thud = [225, 250, 290];
            double[] end = [90, 100, 118];
            p.At(0, 0, p.Thud(thud[v], end[v], .34, 1.9, .045))
                .At(0, -5, p.Plate(plate[v], .24, 2600))
                .At(.01, -7, p.Air(900, 300, .3, .12, .8));
        }),
        ["mortar_hit"] = new(3, Plain, (p, v) =>
        {
            p.Room = -14;
            p.RoomSec = .8f;
            p.Top = 8000;
            // Thud, Air and Rock hit together; the Rubble starts at .03 and outlasts them, which
            // gives the hit its tail.
            p.At(0, -1, p.Thud(300 * Up(v), 82, .42, 2.2, .05))
                .At(0, -3, p.Air(2200, 300, .45, .03, .6, 120))
                .At(.0, -1, p.Rock(240, .2, 2200))
                .At(.03, -5, p.Rubble(.65, 30, 380, 2100));
        }),
        ["arc_zap"] = new(3, Small, (p, v) =>
        {
            p.Room = -19;
            p.Top = 8500;
            p.At(0, 0, p.Arc(.32, 118 * Up(v), 1900, .8))
                .At(0, -6, p.Volt(740 * Up(v), 185, .26, 2.6, .09, .003, 3, 1.41))
                .At(0, -8, p.Thud(300, 140, .07));
        }),
        ["lens_beam"] = new(3, Small, (p, v) =>
        {
            p.Room = -17;
            p.Top = 9000;
            // Both Volt layers glide up by about two semitones and lie about an octave apart. Up
            // scales both ends of each, so the interval between them is kept.
            p.At(0, 0, p.Plate(1180 * Up(v), .09, 5200))
                .At(0, -14, p.Volt(293 * Up(v), 330 * Up(v), .6, 1.5, .006, .03, 1, 2, .3))
                .At(0, -17, p.Volt(588 * Up(v), 662 * Up(v), .56, .9, .008, .05, 1, 1.004, .3))
                .At(.02, -19, p.Air(2600, 4200, .5, .3))
                .At(.02, -19, p.Arc(.5, 147, 3600));
        }),
        ["pulse"] = new(3, Small, (p, v) =>
        {
            p.Room = -14;
            p.RoomSec = .8f;
            p.Top = 7000;
            p.At(0, 0, p.Volt(247 * Up(v), 123 * Up(v), .55, 1.9, .004, .006, 2.4, 1))
                .At(0, -5, p.Thud(260, 110, .25))
                .At(0, -6, p.Rock(420, .05))
                .At(.02, -9, p.Air(420, 1800, .5, .35, 1.6))
                .At(0, -9, p.Chime(57, .6, 2600));
        }),
        ["hero_slash"] = new(3, Small, (p, v) =>
        {
            p.Room = -18;
            p.Top = 9000;
            // The blade meets metal at .045, in the middle of a swish that lasts .13 s.
            p.At(0, -2, p.Air(1200 * Up(v), 3800 * Up(v), .13, .45, 1.3, 300))
                .At(.045, -1, p.Plate(1250 * Up(v), .28, 5200, .85))
                .At(.045, -5, p.Rock(520, .05))
                .At(.04, -11, p.Volt(1200, 500, .14, 1.2, .03));
        }),
        ["hero_hammer"] = new(3, Plain, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .7f;
            p.Top = 7500;
            // The swing takes .06 s and the head lands at .035. Thud, Plate and Rock have to keep
            // that common start to be felt as one blow.
            p.At(0, -13, p.Air(300, 1000, .06, .8))
                .At(.035, -1, p.Thud(300 * Up(v), 92, .34, 2.1))
                .At(.035, 0, p.Plate(370 * Up(v), .5, 3800, .6))
                .At(.035, -2, p.Rock(290, .15, 2300))
                .At(.07, -9, p.Rubble(.4, 14, 450, 1800));
        }),
        ["enemy_hit"] = new(3, Tiny, (p, v) =>
        {
            p.Room = -22;
            p.Top = 7000;
            double[] plate = [480, 560, 650];
            double[] rock = [340, 410, 520];
            p.At(0, 0, p.Plate(plate[v], .13, 3200, .8)).At(0, -2, p.Rock(rock[v], .06, 2200)).At(0, -9, p.Thud(260, 150, .06));
        }),
        ["enemy_die"] = new(3, Small, (p, v) =>
        {
            p.Room = -17;
            p.Top = 7500;
            p.At(0, -2, p.Thud(300 * Up(v), 110, .18, 1.9))
                .At(0, 0, p.Plate(400 * Up(v), .25, 3600))
                .At(.03, -5, p.Volt(620 * Up(v), 90, .42, 2.2, .05, .004, 2.5, .5))
                .At(.07, -5, p.Rubble(.42, 16, 650, 2600))
                .At(.0, -9, p.Arc(.2, 90, 2400));
        }),
        ["base_hit"] = new(3, Plain, (p, v) =>
        {
            p.Room = -10.4f;
            p.RoomSec = 1.2f;
            p.Top = 6500;
            p.At(0, 0, p.Thud(264 * Up(v), 179, .71, 2.1))
                .At(0, -3.3, p.Plate(97 * Up(v), 1.8, 8500, .6))
                .At(0, 0, p.Rock(250, .4, 2000))
                .At(.02, -12, p.Groan(.48, 60, 20, 606))
                .At(.02, -1.4, p.Volt(447, 220, .5, 2, .03, .01, 2, 1.5));
        }),
        ["base_alarm"] = new(1, Plain, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .8f;
            p.Top = 6000;
            // The Plate at level 0 is the blow that sets off the alarm; the calls below stay
            // softer than it.
            p.At(0, 0, p.Plate(330, .5, 3200));
            // Three calls of two tones, 440 then 330, .2 s each. That fills .4 of the .44 s per
            // round and leaves a rest of .04. Each round is 1.5 softer, so the high tone goes -5,
            // -6.5, -8.
            for (var k = 0; k < 3; k++)
                p.At(k * .44, -5 - k * 1.5, p.Volt(440, 440, .2, 1.5, .003, .012, 1, 1, .6))
                    .At(k * .44 + .2, -6 - k * 1.5, p.Volt(330, 330, .2, 1.5, .003, .012, 1, 1, .6));
        }),
        ["wave_start"] = new(1, Great, (p, v) =>
        {
            p.Room = -12;
            p.RoomSec = 1.3f;
            p.Top = 5500;
            // The three horn tones are made before they are placed, drawing from p.Dice in the
            // order a, b, c; another order would give other tones. A layer is a single row of
            // samples, as Roar and Rise return it, so the Left side is taken. The first lasts .42
            // s and the next two enter at .44, a fifth apart on 47 and 54.
            var a = Play.LowBrass(new Tone(.42, 47, .8), p.Dice).Left;
            var b = Play.LowBrass(new Tone(1.0, 54, .85), p.Dice).Left;
            var c = Play.LowBrass(new Tone(1.0, 47, .7), p.Dice).Left;
            p.At(0, -3, a)
                .At(.44, 0, b)
                .At(.44, -4, c)
                .At(0, -4, p.Thud(220, 82, .4, 1.9))
                .At(.44, -3, p.Thud(220, 82, .6, 1.9))
                .At(.44, -9, p.Plate(247, 1, 2600));
        }),
        ["skill_ready"] = new(1, Plain, (p, v) =>
        {
            p.Room = -17;
            p.RoomSec = .7f;
            p.Top = 9000;
            // The Volt climbs for .14 s under the first chime, and the second, seven semitones
            // higher, answers at .085 and rings on.
            p.At(0, -14, p.Volt(440, 880, .14, 1, .004, .03, 2, 2)).At(0, -3, p.Chime(76, .3, 4000)).At(.085, 0, p.Chime(83, .75, 5000));
        }),
        ["skill_cast"] = new(1, Plain, (p, v) =>
        {
            p.Room = -14;
            p.RoomSec = .9f;
            p.Top = 7500;
            // First a charge of about .12 s, Volt and Air rising, then the release at .1. The
            // slight overlap keeps the release from sounding cut off from its charge.
            p.At(0, -4, p.Latch(1300, 10))
                .At(0, -6, p.Volt(196, 880, .12, 2, .02, .07, 1.5, 1.5))
                .At(0, -9, p.Air(500, 3200, .13, .85))
                .At(.1, 0, p.Thud(280, 92, .4, 2))
                .At(.1, -5, p.Volt(880, 147, .5, 2.2, .02, .003, 3, 1.5))
                .At(.1, -5, p.Chime(69, .8))
                .At(.11, -7, p.Chime(74, .8))
                .At(.1, -10, p.Arc(.3, 130, 2600));
        }),
        ["heal"] = new(1, -13, (p, v) =>
        {
            p.Room = -14;
            p.RoomSec = 1f;
            p.Top = 9000;
            // A major chord, 69, 74, 78, 81, climbed in even steps of .13 s. Each note is longer
            // and louder than the last, so it opens and does not stop.
            p.At(0, -17, p.Volt(293, 440, .8, .8, .004, .25, 1.5, 2, .3))
                .At(.0, -6, p.Chime(69, .4, 3200))
                .At(.13, -5, p.Chime(74, .45, 3200))
                .At(.26, -3, p.Chime(78, .5, 3600))
                .At(.39, 0, p.Chime(81, 1, 4000))
                .At(0, -18, p.Air(900, 3500, .8, .5));
        }),
        ["place_prop"] = new(3, Small, (p, v) =>
        {
            p.Room = -17;
            p.Top = 8000;
            p.At(0, -1, p.Thud(260 * Up(v), 125, .16, 1.6))
                .At(0, 0, p.Rock(330 * Up(v), .1, 2300))
                .At(.08, -3, p.Latch(900 * Up(v), 14, 3800))
                .At(.12, -10, p.Volt(220, 440, .28, 1.3, .01, .08, 2, 2))
                .At(.2, -5, p.Chime(69, .35, 3600));
        }),
        ["boss_roar"] = new(1, Great, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.6f;
            p.Top = 4800;
            p.Low = 38;
            // Two throats a fifth apart: 93 is 1.5 times 62 and 69 is 1.5 times 46, so the
            // interval holds while both sink. Each call draws its own noise, which keeps them from
            // melting into one.
            p.At(0, 0, Roar(p, 1.9, 62, 46))
                .At(0, -3, Roar(p, 1.8, 93, 69))
                .At(.0, -9, p.Plate(123, 1.6, 1400, .5))
                .At(.05, -8, p.Air(500, 220, 1.8, .25, .7, 80))
                .At(0, -5, p.Thud(120, 41, .8, 2))
                .At(.2, -15, p.Arc(1.3, 60, 1700));
        }),
        ["boss_die"] = new(1, Great, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.6f;
            p.Top = 7000;
            p.Low = 42;
            // Blows at 0, .38 and .7 stagger towards the great fall at 1.28, where the Thud lasts
            // a full second. The Volt sinks three octaves, 440 to 55, over 2.1 s and holds the
            // parts together.
            p.At(0, -3, p.Thud(300, 80, .5, 2.2))
                .At(0, -3, p.Plate(240, .9, 3200))
                .At(.0, -6, p.Volt(440, 55, 2.1, 2.8, .05, .01, 2, .5))
                .At(.38, -6, p.Thud(280, 85, .4, 2))
                .At(.4, -6, p.Plate(310, .6, 3200))
                .At(.7, -8, p.Thud(260, 80, .4, 2))
                .At(1.28, -1, p.Thud(260, 58, 1, 2.4, .08))
                .At(1.28, -2, p.Air(2200, 220, 1.4, .03, .6, 80))
                .At(1.3, -4, p.Rubble(1.4, 60, 300, 2000))
                .At(.1, -13, p.Arc(1.1, 75, 2400));
        }),
    };

    /// <summary>
    /// Lays out one star: chime m for t seconds, with softer notes an octave below and seven
    /// semitones above. The index n, 0 to 2, raises the attack with each star: the Plate goes 880,
    /// 990, 1100, the Rock 430, 470, 510 and the Thud's level -7, -6, -5. The notes passed in, 74,
    /// 78 and 81, add up to a major chord when the stars follow one another.
    /// </summary>
    private static void Star(Patch p, int m, double t, int n)
    {
        p.Room = -15;
        p.RoomSec = .9f;
        p.At(0, -6, p.Plate(880 + 110 * n, .16, 4200))
            .At(0, -5, p.Rock(430 + 40 * n, .05))
            .At(0, -7 + n, p.Thud(170, 92, .16))
            .At(.012, 0, p.Chime(m, t, 5200))
            .At(.012, -6, p.Chime(m - 12, t * .9))
            .At(.02, -10, p.Chime(m + 7, t * .6))
            .At(.02, -19, p.Air(3000, 7000, .4, .15));
    }

    /// <summary>A throat of steel: rough low tone through moving resonances.</summary>
    private static float[] Roar(Patch p, double sec, double f0, double f1)
    {
        // Rounding down keeps u below 1 in the loop, so 1 - u stays positive for the power in the
        // envelope. A length of 0 gives an empty array and the loop never divides by sec.
        var n = (int)(sec * Units.Rate);
        var o = new float[n];
        // Oscillators and filters are structs that carry their phase or memory from sample to
        // sample, so they have to stay plain locals; working on a copy would lose that memory.
        Saw a = default;
        Saw b = default;
        StateFilter x = default;
        StateFilter y = default;
        StateFilter z = default;
        var am = 0.0;
        var j = 0.0;
        for (var i = 0; i < n; i++)
        {
            var t = i / (double)Units.Rate;
            var u = t / sec;
            // The pitch glides from f0 to f1 by equal ratios, which needs both to be above 0. On
            // top lies a push of up to 10 percent that peaks at u = .23 and is over at u = .45:
            // the voice heaves up, then sinks.
            var f = f0 * Math.Pow(f1 / f0, u) * (1 + .10 * Math.Sin(Math.PI * Math.Min(1, u * 2.2)));
            // A slow random drift: each sample adds a small draw and pulls j back by a thousandth
            // of itself, so it wanders without running away. It bends one saw and shifts the
            // growl.
            j += (p.Dice.Signed() - j * .02) * .05;
            // Counts cycles at half the pitch, so the growl beats once for two periods of the
            // tone. It swings the level between .24 and 1 and never silences it.
            am += f * .5 / Units.Rate;
            var rough = .62 + .38 * Math.Sin(Math.Tau * am + j * 2);
            // The mouth is closed at both ends and widest at about u = .37, since .37 to the power
            // .7 is one half.
            var open = Math.Sin(Math.PI * Math.Pow(u, .7));
            // The resonances move slowly, so setting them every 16th sample is enough and saves
            // work. Sample 0 is included, so the filters are set before their first use. The
            // lowest goes from 260 up to 680 and back.
            if ((i & 15) == 0)
            {
                x.Set(260 + 420 * open, 2.2);
                y.Set(820 + 700 * open, 3);
                z.Set(1900 + 500 * open, 3);
            }
            // Two saws, the second .7 percent sharp, beat against each other, and noise adds
            // breath. The second draw from the dice per sample happens here; the order of draws
            // decides the result for a given seed.
            var s = (a.Next(f * (1 + .01 * j)) + .7 * b.Next(f * 1.007) + .25 * p.Dice.Signed()) * rough;
            s = Math.Tanh(1.6 * s);
            // Fades in over .07 s, then sinks steadily to almost nothing at the last sample, so
            // the layer needs no fade from its caller.
            var env = Units.Smooth(t / .07) * Math.Pow(1 - u, .8);
            // Three bands in falling strength and a little of the unfiltered tone. The last Tanh
            // keeps the sum within -1 and 1 before the envelope scales it.
            o[i] = (float)(Math.Tanh((x.BandPass(s) + .55 * y.BandPass(s) + .22 * z.BandPass(s) + .25 * s * .3) * 1.8) * env);
        }
        return o;
    }

    /// <summary>Makes the recordings of an effect.</summary>
    public static IEnumerable<Wave> Make(string name)
    {
        // This is an iterator, so the lookup waits for the first step of the enumeration: an
        // unknown name throws there, not at the call. Enumerating twice renders everything twice.
        var sound = All[name];
        for (var variant = 0; variant < sound.Variants; variant++)
        {
            // A new patch for each variant, as recipes leave their settings and layers on it. The
            // seed comes from the name plus 0, 31 or 62, so renaming an effect can change how it
            // sounds, while adding another effect leaves it as it is.
            var patch = new Patch(Units.Seed(name) + 31 * variant);
            sound.Make(patch, variant);
            // Finish comes after the recipe has laid its layers; this is where the loudness from
            // the table reaches the patch.
            yield return new(patch.Finish(sound.Loud));
        }
    }
}
