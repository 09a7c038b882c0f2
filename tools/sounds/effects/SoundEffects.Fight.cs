/*
 * Holds the recipes for towers, heroes, enemies, bosses, states and the field, plus two helpers
 * that recipes call. A recipe is a lambda that runs when Make asks for a recording: it sets values
 * on the patch, then lays its layers with p.At, which takes a start in seconds, a level and the
 * samples. Timelines are written as plain numbers, so a layer that leads up to a hit has to move
 * together with that hit. Count lays out a whole countdown recipe, while Rise returns a single
 * layer. Recipes keep no state between calls; recordings differ through the variant index and the
 * patch's dice.
 */
namespace Tools.Sounds;

public static partial class SoundEffects
{
    /// <summary>
    /// Keys have to differ from those in First and Story, because the merge in the static
    /// constructor throws on a repeat. A repeat inside this table raises no error: the later entry
    /// replaces the earlier one. The index v runs from 0 to Variants - 1, so a recipe that reads an
    /// array with v needs at least as many entries as its Variants number.
    /// </summary>
    private static readonly Dictionary<string, Sound> Fight = new()
    {
        // Sounds of the towers:
        ["furnace_blast"] = new(3, Small, (p, v) =>
        {
            p.Room = -18;
            p.RoomSec = .6f;
            p.Top = 7000;
            // Up(v) moves the start values while the end values 105 and 380 stay put. The Thud
            // starts at 250, about 265 or about 229 for variants 0, 1 and 2, and lands on the same
            // pitch each time.
            p.At(0, -2, p.Thud(250 * Up(v), 105, .2, 1.7, .05))
                .At(0, 0, p.Flame(.85, 1150 * Up(v), 380, .1))
                .At(0, -9, p.Air(700, 2000, .3, .2, .7))
                .At(0, -9, p.Latch(640, 12, 2600));
        }),
        ["magnet_hold"] = new(3, Small, (p, v) =>
        {
            p.Room = -17;
            p.Top = 7000; // two tones 13 Hz apart: it trembles while it pulls
            // The beat comes from the last two Volt layers, 247 and 260. They share start and
            // length and are not scaled with Up, so the 13 Hz holds in all three variants; scaled
            // by variant 1 it would be about 13.8. Over .95 s that makes about 12 pulses.
            p.At(0, 0, p.Plate(370 * Up(v), .28, 5600, .5))
                .At(0, -4, p.Rock(420, .06))
                .At(0, -5, p.Thud(240, 123, .12))
                .At(0, -9, p.Volt(740, 123.5, .12, 1.4, .02, .002, 5, 1))
                .At(.02, -10, p.Volt(247, 247, .95, 1.8, .006, .05, 1, .5, .45))
                .At(.02, -11, p.Volt(260, 260, .95, 1.6, .006, .05, 1, .5, .45))
                .At(.05, -17, p.Arc(.8, 123, 2400));
        }),
        ["beacon_call"] = new(3, Small, (p, v) =>
        {
            p.Room = -13;
            p.RoomSec = 1.1f;
            p.Top = 7500;
            // The second note lies seven semitones above the first in each variant: 69 to 76, 64
            // to 71, 62 to 69. A fourth variant would need a fourth entry in both arrays, or a[v]
            // throws.
            int[] a = [69, 64, 62];
            int[] b = [76, 71, 69];
            // The horn plays an octave under the chime. Its first note lasts .2 s and the second
            // enters at .19, so the two join without a hole.
            p.At(0, -8, p.Latch(1050, 10, 2800))
                .At(0, -5, p.Note(Play.Horn, a[v] - 12, .2, .7))
                .At(.19, -3, p.Note(Play.Horn, b[v] - 12, .34, .75))
                .At(0, -5, p.Chime(a[v], .5, 3000))
                .At(.19, 0, p.Chime(b[v], 1, 3400))
                .At(.2, -13, p.Chime(b[v] + 12, .8, 3600))
                .At(.1, -16, p.Air(600, 2400, .6, .4));
        }),
        ["rail_charge"] = new(1, Small, (p, v) =>
        {
            p.Room = -24;
            p.Top = 8000;
            p.Most = .1; // 0.62 s; the shot follows at 0.64
            p.At(0, -3, p.Latch(820, 16, 3000));
            // The two Rise layers stack: one climbs from 123.5 to 494, the other from 494 to 1976,
            // two octaves apiece. Both last .6 s, which ends them before the shot.
            p.At(0, 0, Rise(p, .6, 123.5, 494)).At(0, -8, Rise(p, .6, 494, 1976)).At(0, -9, p.Air(500, 3600, .6, .97, 1.1));
            // The square root crowds the clicks together towards the end: the first falls at .187,
            // the second at .264, the last two at .528 and .56. Level climbs from -15 to -7 and
            // pitch from 1300 to 2020. The 9.0 matters, as integer division would put the first
            // eight clicks at 0.
            for (var k = 0; k < 9; k++)
                p.At(.56 * Math.Sqrt((k + 1) / 9.0), -15 + k, p.Latch(1300 + 90 * k, 4, 3600));
        }),
        ["rail_shot"] = new(3, Great, (p, v) =>
        {
            p.Room = -12;
            p.RoomSec = 1.3f;
            p.Top = 8000;
            p.Low = 45;
            // Five layers strike together at 0. The low Plate at .02 and the Arc at .08 come in
            // late and at -11 and -15, so they sound as what the shot leaves behind and do not
            // blur its attack.
            p.At(0, -4, p.Thud(420 * Up(v), 76, .4, 2, .04))
                .At(0, -2, p.Volt(2900 * Up(v), 220, .13, 2, .03, .0015, 6, 1.5))
                .At(0, -3, p.Plate(760 * Up(v), .2, 6500))
                .At(0, -3, p.Air(5200, 1400, .07, .03, .7, 600))
                .At(0, -1, p.Thunder(2.1, 3000, 210, 8))
                .At(.02, -11, p.Plate(247, 1.2, 2600, .5))
                .At(.08, -15, p.Arc(.5, 123, 3000));
        }),
        ["bulwark_hit"] = new(3, -16, (p, v) =>
        {
            p.Room = -18;
            p.RoomSec = .6f;
            p.Top = 8000;
            // The loudness of -16 is one below Small. Thud and Rubble keep their pitch while the
            // Rock and both Plates move with Up, so the variants change the struck material and
            // keep the weight of the blow.
            p.At(0, -1, p.Rock(250 * Up(v), .12, 2600))
                .At(0, 0, p.Plate(330 * Up(v), .32, 4200, .5))
                .At(0, -5, p.Plate(1180 * Up(v), .16, 5600))
                .At(0, -4, p.Thud(230, 110, .14))
                .At(.05, -13, p.Rubble(.16, 5, 600, 1600));
        }),
        ["upgrade_prop"] = new(1, Plain, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .9f;
            p.Top = 8500;
            // Set down at 0, locked at .07 and .15, then three chimes .08 s apart: 69, 74, 81.
            // Their levels climb from -4 over -3 to 0, which makes the last and longest note the
            // goal of the phrase.
            p.At(0, -3, p.Rock(330, .1))
                .At(0, -4, p.Thud(240, 123, .16))
                .At(.07, -6, p.Latch(900, 14, 3800))
                .At(.15, -4, p.Plate(620, .2, 4200))
                .At(.14, -14, p.Volt(220, 660, .4, 1.3, .008, .1, 2, 2))
                .At(.2, -4, p.Chime(69, .6))
                .At(.28, -3, p.Chime(74, .6))
                .At(.36, 0, p.Chime(81, 1.1, 5000));
        }),
        ["destroy"] = new(3, Plain, (p, v) =>
        {
            p.Room = -14;
            p.RoomSec = .8f;
            p.Top = 7000;
            // It breaks in two steps: the Thud and Rock at .42 are a second, smaller fall. The
            // Rubble starts at .06 and lasts .9 s, which bridges the time between the two.
            p.At(0, -5, p.Thud(290 * Up(v), 104, .26, 1.9))
                .At(0, -1, p.Rock(250 * Up(v), .17, 2200))
                .At(.02, -4, p.Plate(330 * Up(v), .4, 3000))
                .At(.04, -6, p.Volt(494, 62, .8, 1.8, .03, .01, 2, .5))
                .At(.06, -4, p.Rubble(.9, 34, 330, 1900))
                .At(.42, -7, p.Thud(210, 98, .2))
                .At(.42, -7, p.Rock(280, .12, 2000));
        }),
        ["base_skill"] = new(1, Great, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.7f;
            p.Top = 8000; // the wave of light: one great open fifth that runs outwards
            // The notes 62, 69, 74, 81, 86 alternate steps of seven and five semitones, so no
            // third closes the chord. Their starts at 0, .01, .02, .12 and .24 spread wider as
            // they go, and that gives the movement outwards.
            p.At(0, -2, p.Thud(300, 73, .6, 2))
                .At(0, -4, p.Volt(1174, 147, .5, 2, .01, .002, 4, 1.5))
                .At(0, -5, p.Air(500, 4200, 1.3, .12, .7))
                .At(0, -5, p.Chime(62, 1.5))
                .At(.01, -1, p.Chime(69, 1.6))
                .At(.02, 0, p.Chime(74, 1.6))
                .At(.12, -3, p.Chime(81, 1.5, 6000))
                .At(.24, -5, p.Chime(86, 1.3, 6000))
                .At(0, -14, p.Volt(294, 294, 1.6, .9, .004, .05, 1, 1.004, .2));
        }),

        // Sounds of the heroes:
        ["hero_weld"] = new(3, Small, (p, v) =>
        {
            p.Room = -20;
            p.Top = 6200;
            // Arc and Flame both last .42 s and start .01 apart, so the seam stops as one. Change
            // one length and the other has to follow.
            p.At(0, -2, p.Latch(1150 * Up(v), 7, 3400))
                .At(.0, 0, p.Arc(.42, 147 * Up(v), 1200, .8))
                .At(.01, -5, p.Flame(.42, 1700 * Up(v), 1100, .08, .3, 70))
                .At(0, -9, p.Thud(260, 147, .08))
                .At(.04, -14, p.Volt(294, 330, .34, 1.6, .03, .01, 1, .5));
        }),
        ["hero_arrow"] = new(3, Small, (p, v) =>
        {
            p.Room = -19;
            p.Top = 8500; // the string lets go, the air closes behind it
            // Play.String is called directly and not through the patch, so it has to be handed
            // p.Dice; its chance then comes from the same dice as the rest of the recording.
            p.At(0, 0, Play.String(165 * Up(v), .3, .32, .06, .2, 2600, 90, p.Dice))
                .At(0, -5, p.Rock(560 * Up(v), .04, 2600))
                .At(0, -6, p.Latch(1500 * Up(v), 5, 3600))
                .At(.006, -8, p.Air(2500 * Up(v), 900, .24, .1, 1.2, 300))
                .At(0, -10, p.Thud(240, 140, .06));
        }),
        ["hero_bell"] = new(3, Plain, (p, v) =>
        {
            p.Room = -12;
            p.RoomSec = 1.5f;
            p.Top = 9000;
            p.Most = .12;
            // The bell keeps its note, 62, in all variants. What changes is the last argument of
            // Toll, 5200, 5900 or 6600, so the colour differs and the tuning holds. The Chime at
            // 86 doubles the bell two octaves up.
            p.At(0, 0, p.Toll(62, 5.2, 5200 + 700 * v))
                .At(0, -8, p.Chime(86, 1, 6500))
                .At(0, -7, p.Rock(520, .05, 3200))
                .At(0, -10, p.Thud(220, 147, .12))
                .At(.02, -15, p.Air(400, 1800, .8, .2));
        }),
        ["colossus_step"] = new(3, -16, (p, v) =>
        {
            p.Room = -16;
            p.RoomSec = .6f;
            p.Top = 4500; // the foot, then the blocks close over it
            // Three Rocks close one after the other at 0, .12 and .15, each higher and softer than
            // the one before: 205, 270, 330 at 0, -4, -7. Up scales all three alike, so their
            // spacing in pitch is the same in every variant.
            p.At(0, -7, p.Thud(240 * Up(v), 98, .2, 2, .03))
                .At(0, 0, p.Rock(205 * Up(v), .15, 1900))
                .At(.03, -9, p.Rubble(.25, 8, 400, 1500))
                .At(.12, -4, p.Rock(270 * Up(v), .09, 2000))
                .At(.15, -7, p.Rock(330 * Up(v), .07, 2000));
        }),
        ["colossus_blow"] = new(3, -13, (p, v) =>
        {
            p.Room = -12;
            p.RoomSec = 1f;
            p.Top = 6500;
            p.Low = 42; // then a crack runs through the ground
            p.At(0, -3, p.Thud(300 * Up(v), 74, .5, 2.2, .05))
                .At(0, 0, p.Rock(185 * Up(v), .26, 2300))
                .At(0, -4, p.Plate(196 * Up(v), .5, 1900, .6))
                .At(.0, -4, p.Air(1600, 220, .4, .04, .6, 100))
                .At(.04, -5, p.Rubble(.9, 34, 260, 1500));
            // Six cracks run away from the blow, .055 s apart and one level softer each time, from
            // -5 to -10. The random delay reaches .02 at most, less than the step, so they cannot
            // overtake one another.
            for (var k = 0; k < 6; k++)
                p.At(.09 + .055 * k + p.Dice.Range(0, .02), -5 - k, p.Rock(p.Vary(420, .2), .05, 2800));
        }),

        // Sounds of the enemies:
        ["slam"] = new(3, Plain, (p, v) =>
        {
            p.Room = -3.6f;
            p.RoomSec = .8f;
            p.Top = 6000;
            // Its Room value of -3.6 lies far above that of the other recipes, which stay at -10
            // or lower. Levels balanced here against so much room will not carry over to another
            // effect unchanged.
            p.At(0, -5.5, p.Thud(247 * Up(v), 110, .46, 2.3, .04))
                .At(0, -3.5, p.Plate(271 * Up(v), .11, 2600, .5))
                .At(0, -1, p.Rock(250, .07, 2300))
                .At(0, -7.8, p.Groan(.27, 150, 39, 304 * Up(v)))
                .At(0, -12, p.Volt(82 * Up(v), 24, .35, 2.6, .06, .004, 3, .5));
        }),
        ["spit_shot"] = new(3, Small, (p, v) =>
        {
            p.Room = -25;
            p.Top = 5500;
            // Thud and Volt fall while the Air climbs from 228 to 2670. The opposed movement is
            // what tells the spit from a plain shot.
            p.At(0, -9.4, p.Thud(332 * Up(v), 221, .12, 1.9, .03))
                .At(0, -6, p.Air(228, 2670 * Up(v), .24, .44, 1.4))
                .At(0, -6.4, p.Volt(366 * Up(v), 168, .16, 2.8, .08, .004, 3, .5))
                .At(0, -12.8, p.Plate(374, .29, 2200));
        }),
        ["spit_hit"] = new(3, Small, (p, v) =>
        {
            p.Room = -25;
            p.Top = 6000;
            // The Thud runs upwards here, 175 to 393, and Up touches its start alone. The Flame
            // waits until .03 so that the Rock and Air of the impact are heard first, then it
            // carries the remaining half second.
            p.At(0, -15, p.Thud(175 * Up(v), 393, .12, 1.8))
                .At(0, -1.2, p.Rock(739 * Up(v), .056, 1700))
                .At(0, 0, p.Air(304, 188, .1, .05, .8))
                .At(.03, -4.7, p.Flame(.56, 3280 * Up(v), 2380, .05, .5, 168));
        }),
        ["canister_fuse"] = new(1, Small, (p, v) =>
        {
            p.Room = -24;
            p.Top = 7000; // 0.6 s: swells, rattles, whistles; the blast follows at once
            p.Most = .1;
            // Both Air layers and the Rise last .6 s and give the fuse its length. If that length
            // changes, the rattle below and whatever starts the blast have to follow.
            p.At(0, -4, p.Plate(480, .12, 2800))
                .At(0, 0, p.Air(880, 1976, .6, .96, 14, 400))
                .At(0, -9, p.Air(700, 2600, .6, .95, .8))
                .At(0, -11, Rise(p, .6, 220, 440));
            // Seven rattles, .07 s apart, climb in level from -9 to -5.4 and in pitch from about
            // 560 to about 740. The last starts at .56, just before the swell ends at .6.
            for (var k = 0; k < 7; k++)
                p.At(.14 + .07 * k, -9 + k * .6, p.Plate(p.Vary(560 + 30 * k, .05), .07, 2800));
        }),
        ["canister_blast"] = new(3, -13, (p, v) =>
        {
            p.Room = -12;
            p.RoomSec = .73f;
            p.Top = 9000;
            p.Low = 45;
            // The Flame carries the body for about a second, and the Rubble starts at .05 so that
            // the attack of Plate and Thud stays clear.
            p.At(0, -6, p.Thud(275 * Up(v), 92, .22, 2.5, .05))
                .At(0, -7.4, p.Air(2280, 890, .68, .02, .6, 100))
                .At(0, -.9, p.Flame(1.05, 986, 811, .043, .4, 60))
                .At(0, 0, p.Plate(427 * Up(v), .44, 3400))
                .At(.05, -6.3, p.Rubble(.31, 18, 518, 2600));
        }),
        ["carrier_open"] = new(1, Plain, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .7f;
            p.Top = 7500; // the lids fly open, and what was inside runs
            // Two lids: the Plate and Thud at .13 repeat the opening hit higher and softer, and
            // the Groan at .03 fills the time between them.
            p.At(0, -6, p.Thud(280, 110, .2, 1.9))
                .At(0, 0, p.Plate(290, .5, 3200))
                .At(0, -5, p.Latch(760, 18, 3200))
                .At(.03, -5, p.Groan(.34, 60, 130, 420))
                .At(.13, -5, p.Plate(370, .3, 2800))
                .At(.13, -8, p.Thud(200, 110, .12));
            // 42 short clicks are the running feet. They are not made in order of time; p.At
            // places each at its own start, so the order of the loop does not matter.
            for (var k = 0; k < 42; k++)
            {
                // With a draw from 0 to 1 the starts fall between .2 and 1.15 s. The power .9
                // pushes them slightly later: a draw of .5 gives .71 where an even spread would
                // give .675.
                var t = .2 + .95 * Math.Pow(p.Dice.Next(), .9);
                // The level sinks by 7 per second after .2, so a click at .7 sits around -11.5,
                // and the dice move it by up to 3 if Signed spans -1 to 1.
                p.At(t, -8 - 7 * (t - .2) + 3 * p.Dice.Signed(), p.Latch(p.Vary(1500, .3), 6, 3800));
            }
        }),
        ["enemy_heal"] = new(3, Small, (p, v) =>
        {
            p.Room = -17;
            p.Top = 6000;
            int[] a = [59, 57, 52];
            int[] b = [62, 59, 57]; // quick stitches, then two dark tones; nothing of our light
            // Six stitches from 0 to .225 s, rising in level from -8 to -5.5, so they lead into
            // the second tone at .24.
            for (var k = 0; k < 6; k++)
                p.At(k * .045, -8 + .5 * k, p.Latch(p.Vary(1150, .05), 4, 3200));
            // The first tone starts at .02 and lasts .22 s, so it ends exactly where the second
            // begins. Each pair rises, by 3, 2 or 5 semitones, and the Plate strikes the second
            // note again to mark the arrival.
            p.At(.02, -4, p.Volt(Units.Hz(a[v]), Units.Hz(a[v]), .22, 2.2, .01, .006, 1, .5))
                .At(.24, -1, p.Volt(Units.Hz(b[v]), Units.Hz(b[v]), .42, 2.2, .01, .006, 1, .5))
                .At(.24, 0, p.Plate(Units.Hz(b[v]), .4, 2400, .6));
        }),
        ["guard_up"] = new(3, Small, (p, v) =>
        {
            p.Room = -16;
            p.RoomSec = .8f;
            p.Top = 5500; // the shield set down; its ring covers the others
            // Up moves the two Plates; Thud, Rock and the hum at 123.5 stay fixed, so the shield
            // rings differently on the same ground.
            p.At(0, 0, p.Plate(185 * Up(v), .7, 2200, .5))
                .At(0, -3, p.Thud(220, 92, .2, 2))
                .At(0, -5, p.Rock(290, .1, 2200))
                .At(0, -5, p.Plate(560 * Up(v), .35, 4000))
                .At(.05, -7, p.Volt(123.5, 123.5, .8, 2.2, .006, .12, 1, 1.5, .25));
        }),
        ["spawn"] = new(3, Small, (p, v) =>
        {
            p.Room = -17;
            p.Top = 5500;
            // The Volt has both ends scaled by Up, so its climb from 98 to 247 spans the same
            // interval in each variant. The Thud comes last, at .07, and closes the movement.
            p.At(0, 0, p.Air(260, 1300 * Up(v), .26, .35, 1.4))
                .At(.05, -2, p.Volt(98 * Up(v), 247 * Up(v), .24, 2.4, .05, .04, 2, .5))
                .At(.07, -5, p.Thud(190, 105, .12));
        }),

        // Sounds of the bosses:
        // The Broken Crane: no throat, but a beam that gives way and a signal horn that nobody has switched off.
        ["boss_crane_roar"] = new(1, Great, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.7f;
            p.Top = 7500;
            p.Low = 42;
            // The machine breaks at 0 and the horn enters at .3. Its notes 40, 47 and 53 are a
            // fifth with a sharp dissonance on top, and Roar holds 82.4 Hz, the pitch of note 40,
            // so throat and horn share one root. The Groan at 1.4 takes over as the horn notes run
            // out near 1.8.
            p.At(0, -4, p.Thud(170, 65, .5, 2.1))
                .At(0, -5, p.Plate(165, 1.4, 1700, .5))
                .At(0, 0, p.Groan(1.1, 46, 20, 494, .22, 34))
                .At(.05, -1, p.Groan(1.2, 110, 50, 1480, -.22, 44))
                .At(.3, 0, p.Note(Play.LowBrass, 40, 1.5, .95))
                .At(.3, -2, p.Note(Play.LowBrass, 47, 1.5, .95))
                .At(.32, -5, p.Note(Play.LowBrass, 53, 1.4, .9))
                .At(.3, -7, Roar(p, 1.7, 82.4, 80))
                .At(1.4, -3, p.Groan(.9, 60, 16, 784, -.2, 34));
            // Nine ratchet clicks from .06 to .46 that sink from -12 to -16, so they fade under
            // the horn as it enters.
            for (var k = 0; k < 9; k++)
                p.At(.06 + k * .05, -12 - k * .5, p.Latch(p.Vary(700, .06), 12, 2600));
        }),
        ["boss_crane_die"] = new(1, Great, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.6f;
            p.Top = 7000;
            p.Low = 42; // a leg gives, it falls (1.28), the cabin tips over (1.9), the hook lies down last (2.58)
            // The Groans run from .12 to 1.32 and from .3 to 1.25, which keeps the metal straining
            // right up to the fall at 1.28. To shift the fall, move the four starts at 1.28, the
            // Rubble at 1.3 and these lengths together.
            p.At(0, -4, p.Thud(280, 85, .36, 2.2))
                .At(0, -4, p.Plate(262, .7, 3000))
                .At(.12, -4, p.Groan(1.2, 22, 60, 175, .2, 14))
                .At(.3, -8, p.Groan(.95, 60, 150, 420, .3, 18))
                .At(.95, -9, p.Latch(900, 20, 3600))
                .At(1.28, -3, p.Thud(280, 66, .8, 2.2, .07))
                .At(1.28, -1, p.Plate(262, 1, 4200, .5))
                .At(1.28, -4, p.Air(2200, 240, 1.1, .03, .6, 80))
                .At(1.3, -6, p.Rubble(1.1, 40, 300, 1900))
                .At(1.9, -5, p.Thud(220, 70, .5, 2.2))
                .At(1.9, -5, p.Plate(277, .8, 2800))
                .At(2.58, -11, p.Plate(392, .7, 2600))
                .At(2.72, -16, p.Plate(415, .5, 2600))
                .At(.1, -14, p.Arc(1, 82, 2400));
        }),
        // The White Furnace: draws breath, then the door opens on what burns inside.
        ["boss_furnace_roar"] = new(1, Great, (p, v) =>
        {
            p.Room = -10;
            p.RoomSec = 1.9f;
            p.Top = 5600;
            p.Low = 38;
            // The breath is the Air from 0 to .26; Flame and Roar start inside it at .2 and share
            // a length of 2.3 s, so the fire and the voice end together. The choir sings 52, 59,
            // 65, the same chord as the horn of boss_crane_roar one octave higher, and the Toll on
            // 40 puts its root below.
            p.At(0, -5, p.Plate(98, 1.8, 1300, .5))
                .At(0, -6, p.Thud(120, 49, .6, 2))
                .At(0, -8, p.Air(1500, 300, .26, .8, .8, 100))
                .At(.22, -9, p.Thud(180, 62, .6, 1.8))
                .At(.2, 0, p.Flame(2.3, 900, 240, .07, .6, 12))
                .At(.2, -1, Roar(p, 2.3, 58, 41.2))
                .At(0, -3, p.Note(Play.Choir, 52, .9, .9))
                .At(0, -4, p.Note(Play.Choir, 59, .9, .9))
                .At(0, -7, p.Note(Play.Choir, 65, .8, .8))
                .At(.22, -4, p.Toll(40, 2.4, 1600));
        }),
        ["boss_furnace_die"] = new(1, Great, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.8f;
            p.Top = 7500;
            p.Low = 42;
            p.Most = .12; // swells, bursts (1.28), sits down (1.68), breathes out; an ember of the motif stays
            // Rise lasts 1.26 s and the burst comes at 1.28: the .02 s between them is the stop
            // before the blow, while the Flame runs across it until 1.3. The three late chimes 62,
            // 64, 69 are the notes of the countdown.
            p.At(0, -4, p.Thud(240, 80, .4, 2.1))
                .At(0, -6, p.Plate(220, .8, 2400))
                .At(0, -3, Rise(p, 1.26, 61.7, 165))
                .At(0, -5, p.Flame(1.3, 400, 1700, .95, .5, 30))
                .At(1.28, -3, p.Thud(300, 62, .8, 2, .07))
                .At(1.28, -6, p.Flame(2.1, 1500, 200, .02, .35, 25))
                .At(1.28, -3, p.Air(3400, 320, 1.2, .02, .6, 100))
                .At(1.28, -3, p.Plate(392, 1, 4200))
                .At(1.3, -7, p.Rubble(1.2, 36, 320, 1900))
                .At(1.68, -4, p.Thud(200, 58, .7, 2.2))
                .At(1.68, -6, p.Plate(165, 1.2, 1900, .5))
                .At(2.35, -9, p.Chime(62, 1, 2600))
                .At(2.75, -9, p.Chime(64, 1, 2600))
                .At(3, -7, p.Chime(69, 1.8, 2800))
                .At(2.2, -15, p.Air(900, 240, 1.9, .2, .7, 120));
        }),

        // Sounds of the states:
        ["buff"] = new(3, Small, (p, v) =>
        {
            p.Room = -18;
            p.Top = 7500;
            int[] a = [69, 71, 74];
            int[] b = [76, 76, 81];
            // The second note is higher in each variant, by 7, 5 and 7 semitones. The debuff
            // recipe goes downwards, so the direction tells good from bad.
            p.At(0, -3, p.Chime(a[v], .2, 3000)).At(.06, 0, p.Chime(b[v], .38, 3400)).At(0, -9, p.Rock(520, .04));
        }),
        ["debuff"] = new(3, Small, (p, v) =>
        {
            p.Room = -19;
            p.Top = 4500;
            int[] a = [64, 62, 59];
            int[] b = [59, 57, 52];
            // The pairs fall by 5, 5 and 7 semitones, and each note sags as well: the factor .97
            // is about half a semitone, .94 about a whole one. The second note starts at .09,
            // while the first still sounds until .12.
            p.At(0, -2, p.Volt(Units.Hz(a[v]), Units.Hz(a[v]) * .97, .12, 1.6, .01, .004, 1, 1))
                .At(.09, 0, p.Volt(Units.Hz(b[v]), Units.Hz(b[v]) * .94, .26, 1.6, .01, .004, 1, 1))
                .At(0, -8, p.Thud(200, 120, .08));
        }),
        ["status_burn"] = new(3, Small, (p, v) =>
        {
            p.Room = -20;
            p.Top = 6500;
            // The small Thud marks the moment of catching fire; the Flame at level 0 is the effect
            // itself, and Up moves both so that they stay matched.
            p.At(0, -7, p.Thud(200 * Up(v), 110, .1)).At(0, 0, p.Flame(.6, 700 * Up(v), 1500, .2, .6, 70));
        }),
        ["status_stun"] = new(3, -16, (p, v) =>
        {
            p.Room = -17;
            p.Top = 6500;
            int[] a = [76, 74, 71];
            p.At(0, 0, p.Rock(360 * Up(v), .06, 2200)).At(0, -4, p.Thud(260, 140, .08));
            // Five circling chimes swing between a[v] and five semitones below: variant 0 plays
            // 76, 71, 76, 71, 76. They are .105 s apart but last .16 s, so they overlap, and they
            // sink by 2.6 each time, from -3 to -13.4.
            for (var k = 0; k < 5; k++)
                p.At(.06 + .105 * k, -3 - 2.6 * k, p.Chime(a[v] + (k % 2 == 0 ? 0 : -5), .16, 2800));
        }),
        ["status_shield"] = new(3, Small, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .8f;
            p.Top = 7500;
            int[] a = [69, 71, 64];
            // The hum climbs one octave, from 24 to 12 semitones under the chime note, and is
            // already moving when the chimes come in at .07 and .08. Those two are a fifth apart,
            // and the .01 s between them softens the attack.
            p.At(0, -5, p.Latch(1150, 8, 3200))
                .At(0, -7, p.Air(500, 2600, .3, .5, 1))
                .At(.0, -5, p.Volt(Units.Hz(a[v] - 24), Units.Hz(a[v] - 12), .7, 1.4, .006, .06, 4, 1.004, .3))
                .At(.07, 0, p.Chime(a[v], .5, 3200))
                .At(.08, -5, p.Chime(a[v] + 7, .5, 3200));
        }),

        // Sounds of the field:
        ["supply_drop"] = new(1, Small, (p, v) =>
        {
            p.Room = -17;
            p.Top = 7500; // falls 0.45 s, lands, hops once, and says where it lies
            // The Air lasts .45 s, the length of the fall, so it has to change with the landing.
            // The hop at .76 repeats Rock and Thud higher, shorter and softer; the two chimes wait
            // until after it to be heard on their own.
            p.At(0, -12, p.Latch(1500, 5, 3000))
                .At(0, -9, p.Air(2600, 800, .45, .85, 3, 300))
                .At(.45, 0, p.Rock(300, .11, 2100))
                .At(.45, -2, p.Thud(240, 120, .14))
                .At(.45, -8, p.Plate(640, .2, 3200))
                .At(.76, -8, p.Rock(360, .08, 2100))
                .At(.76, -10, p.Thud(220, 130, .08))
                .At(.84, -5, p.Chime(76, .4, 3600))
                .At(.93, -3, p.Chime(81, .7, 4000));
        }),
        ["supply_take"] = new(3, Small, (p, v) =>
        {
            p.Room = -18;
            p.Top = 8500;
            // One row per variant, three notes per row, all rising. The recipe reads three columns
            // of row v, so a shorter row or a missing one throws.
            int[][] m =
            [
                [69, 74, 81],
                [71, 76, 83],
                [74, 78, 81],
            ];
            // The notes start .055 s apart and the first two last .2 and .24 s, so they run into
            // the last one, which is loudest and rings on.
            p.At(0, -4, p.Latch(1100 * Up(v), 7, 3400))
                .At(0, -12, p.Air(700, 3200, .24, .6))
                .At(.0, -5, p.Chime(m[v][0], .2))
                .At(.055, -3, p.Chime(m[v][1], .24))
                .At(.11, 0, p.Chime(m[v][2], .5, 4800));
        }),
        ["ruin_repaired"] = new(1, Plain, (p, v) =>
        {
            p.Room = -15;
            p.RoomSec = .8f;
            p.Top = 8000;
            // Five quick latches from 0 to .2 s, each a little louder and higher, lead up to the
            // part that drops into place at .3.
            for (var k = 0; k < 5; k++)
                p.At(k * .05, -9 + k, p.Latch(1050 + 50 * k, 6, 3200));
            // After the blow at .3 the power returns at .42 with Arc and a Volt that climbs two
            // octaves, 73.4 to 294. The chimes follow at .62 and .71, when the repair is done.
            p.At(.3, 0, p.Rock(290, .13, 2300))
                .At(.3, -2, p.Thud(260, 115, .2))
                .At(.3, -5, p.Plate(520, .3, 3600))
                .At(.42, -8, p.Arc(.25, 147, 2400))
                .At(.42, -9, p.Volt(73.4, 294, .5, 1.6, .01, .05, 3, 2))
                .At(.62, -4, p.Chime(69, .5))
                .At(.71, 0, p.Chime(76, .9, 4400));
        }),
        // The first three notes of the motif, one a second; the horn of wave_start gives the fourth.
        ["countdown_3"] = new(1, -16, (p, v) => Count(p, 62, 0)),
        ["countdown_2"] = new(1, -15.5, (p, v) => Count(p, 64, 1)),
        ["countdown_1"] = new(1, Small, (p, v) => Count(p, 69, 2)),
        ["bastion_saved"] = new(1, Plain, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.8f;
            p.Top = 8500; // three rings of light in 0.9 s, then what glitters comes down
            p.At(0, -3, p.Thud(240, 73, .5, 1.8)).At(0, -7, p.Volt(147, 294, 1.6, 1, .004, .2, 3, 1.004, .3));
            int[] m = [62, 69, 74];
            // Three rings, .3 s apart, each with its own breath of Air and a soft Thud. The chimes
            // go up, 62, 69, 74, and get louder by one each time, from -2 to 0.
            for (var k = 0; k < 3; k++)
                p.At(.3 * k, -2 + k, p.Chime(m[k], 1.5)).At(.3 * k, -8, p.Air(500, 3600, .7, .2)).At(.3 * k, -8, p.Thud(200, 110, .16));
            // Added to the third ring at .6: with its 74 the notes 78 and 81 make a major chord,
            // so the phrase ends bright.
            p.At(.6, -3, p.Chime(78, 1.4)).At(.6, -4, p.Chime(81, 1.4));
            // Fourteen glints cycle through these five notes, so 98 sounds twice and the others
            // three times. Starts are drawn between .75 and 2.05 s, which means the order heard is
            // not the order of the array.
            int[] g = [86, 90, 93, 88, 98];
            for (var k = 0; k < 14; k++)
                p.At(.75 + 1.3 * p.Dice.Next(), -15 - 5 * p.Dice.Next(), p.Chime(g[k % 5], .5, 5000, .5));
        }),
        ["bastion_lost"] = new(1, Great, (p, v) =>
        {
            p.Room = -11;
            p.RoomSec = 1.7f;
            p.Top = 6000;
            p.Low = 42; // the light goes out, a breath, the heart falls at 1.4
            // The Volt drops three octaves, 494 to 61.7, in 1.25 s. The fall comes at 1.4, so the
            // breath is the .15 s between them; lengthen the Volt and it is gone.
            p.At(0, -3, p.Plate(247, .9, 2400, .6))
                .At(0, -4, p.Thud(230, 92, .3, 2))
                .At(0, -3, p.Volt(494, 61.7, 1.25, 1.8, .03, .01, 1.6, .5))
                .At(.1, -10, p.Arc(.9, 62, 1900));
            // Four relays switch off from .3 to .84 s, each lower than the last: 700, 640, 580,
            // 520.
            for (var k = 0; k < 4; k++)
                p.At(.3 + .18 * k, -13, p.Latch(700 - 60 * k, 12, 2600));
            // Everything at 1.4 is one impact and has to keep one start; the Rubble follows .02 s
            // later so that it does not cover the attack.
            p.At(1.4, -3, p.Thud(260, 66, .8, 2.1, .07))
                .At(1.4, 0, p.Rock(210, .28, 2400))
                .At(1.4, -4, p.Plate(370, .7, 3400))
                .At(1.4, -6, p.Air(1500, 200, 1, .03, .6, 80))
                .At(1.42, -4, p.Rubble(1.3, 48, 240, 1500))
                .At(1.4, -7, p.Plate(123.5, 1.6, 1300, .5));
        }),
    };

    /// <summary>
    /// Lays out one second of the countdown around note m; n is the number of steps already taken,
    /// 0 to 2. The chime an octave above m leads, with m itself and a short brass note an octave
    /// below under it. Tension grows with n: the Rock goes 340, 380, 420 and the brass gains one
    /// level each time, -7, -6, -5, on top of the Loud values in the table, -16, -15.5 and -15.
    /// </summary>
    private static void Count(Patch p, int m, int n)
    {
        p.Room = -15;
        p.RoomSec = .9f;
        p.Top = 8000;
        p.At(0, -3, p.Rock(340 + 40 * n, .07, 2800))
            .At(0, -5, p.Thud(220, Units.Hz(m - 12), .18, 1.7))
            .At(0, 0, p.Chime(m + 12, .6, 4600))
            .At(0, -5, p.Chime(m, .7, 3000))
            .At(0, -7 + n, p.Note(Play.LowBrass, m - 12, .16, .6))
            .At(0, -10, p.Latch(1500, 6, 4200));
    }

    /// <summary>Something that fills up and stops short: a charged tone that climbs, swells and is cut off.</summary>
    private static float[] Rise(Patch p, double sec, double f0, double f1)
    {
        // The tone sweeps from f0 to f1 over sec. The loop then shapes the array that Volt
        // returned, in place, so no second buffer is needed.
        var o = p.Volt(f0, f1, sec, 1.7, .012, .01, .9, 1.5, 1);
        var n = o.Length;
        // Two gains meet here. The power 1.3 makes the tone swell late: half way through it is at
        // about .41, at the end at 1. The second factor drops below 1 in the last 500 samples,
        // down to Smooth(1/500), which keeps the cut abrupt to the ear but free of a click.
        for (var i = 0; i < n; i++)
            o[i] *= (float)(Math.Pow((i + 1.0) / n, 1.3) * Units.Smooth((n - i) / 500.0));
        return o;
    }
}
