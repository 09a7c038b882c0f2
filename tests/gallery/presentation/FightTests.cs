/*
 * Plays a field of 120 animated fighters with a fixed time step and checks pictures, draw count,
 * time per frame and allocations. Run is one frame: every fighter acts, the manager gathers them
 * in LateUpdate, and the gallery draws. The quick pipeline is the one counted and timed; the full
 * one is only compared as a picture.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Motion;
using Framework.Assets;
using Framework.Presentation;
using Framework.World;

namespace Gallery.Tests.Presentation;

public sealed class FightTests
{
    private const int EachKind = 12;
    private const float Step = 1 / 60f;

    /// <summary>In milliseconds.</summary>
    private const double Bound = 33;

    private static readonly string[] Kinds = [
        "enemy_runner", "enemy_brute", "enemy_shell", "enemy_spitter", "enemy_wasp", "hero_lancer", "hero_mason", "tower_bolt", "tower_mortar", "tower_arc",
    ];

    [Fact]
    public void A_hundred_and_twenty_fighters_of_ten_kinds_with_their_shadows_are_few_draws_and_quickly_drawn_without_a_graphics_card()
    {
        using var gallery = new Gallery(1280, 720);
        using var studio = new Studio(30, 30);
        // ToArray matters: the query is lazy, and going through it again in each frame would put
        // new fighters on the field.
        var fighters = Kinds.SelectMany((kind, row) => Enumerable.Range(0, EachKind).Select(i => new Fighter(studio.Put(kind), kind, row, i))).ToArray();
        Pipeline.IsQuick = true;
        // Plays 100 frames, about 1.7 seconds, so that the fighters are spread over walking,
        // standing and striking before anything is judged.
        for (var i = 0; i < 100; i++)
            Run();
        // Clears the record, so that the count below covers a single frame.
        Gallery.Device.Forget();
        Run();
        var draws = Gallery.Device.Draws.Count;
        gallery.ShouldLookLike("fight-quick");
        Pipeline.IsQuick = false;
        Run();
        gallery.ShouldLookLike("fight");

        Pipeline.IsQuick = true;
        // One frame after the switch back to quick, so that the change itself is not measured.
        // Recording is then turned off to keep its own cost out of the time and the garbage.
        Run();
        Gallery.Device.IsRecording = false;
        var cost = FrameCost.Measure(Run, Bound);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Run();
        var garbage = GC.GetAllocatedBytesForCurrentThread() - before;

        // Written before the checks, so the numbers can be read even when one of them fails.
        TestContext.Current.TestOutputHelper?.WriteLine($"{fighters.Length} fighters: {draws} draws, {cost:0.0} ms");
        // Each kind and its shadows, the ground, and the picture as a whole.
        Assert.Equal(Kinds.Length * 2 + 2, draws);
        Assert.InRange(cost, 0, Bound);
        Assert.Equal(0, garbage);

        void Run()
        {
            foreach (var fighter in fighters)
                fighter.Act();
            studio.Manager.LateUpdate();
            gallery.Run();
        }
    }

    /// <summary>Walks across the field again and again, or stands and aims; now and then it strikes.</summary>
    private sealed class Fighter(InstancingAppearance appearance, string kind, int row, int place)
    {
        private const float Pace = 2.5f, Gap = 3, Round = 3;

        private static readonly int Attack = Animator.Id("Attack");

        private readonly bool _stands = kind.StartsWith("tower", StringComparison.Ordinal);
        /// <summary>
        /// Different starts keep the fighters out of step. They may exceed Round, as the first Act
        /// brings them back into range.
        /// </summary>
        private float _time = row * 0.37f + place * 0.61f;
        private float _way = place * Gap;

        public void Act()
        {
            _time = (_time + Step) % Round;
            // True only in the frame in which the time has wrapped: 2.995 becomes about 0.012,
            // less than a step of 0.017. So each fighter strikes once a round.
            if (_time < Step)
                appearance.Animator!.SetTrigger(Attack);
            // Walkers stand for the first second, while they strike, and walk for the other two.
            var walks = !_stands && _time > 1;
            if (walks)
                _way = (_way + Pace * Step) % (EachKind * Gap);
            var turn = _stands ? Quaternion.Identity : Mathematics.FromEuler(new(0, 90, 0));
            var facing = Mathematics.FromEuler(new(0, _time / Round * 360, 0));
            // Centres the rows around 0, from -13.5 to 13.5 for ten kinds. Walkers wrap after 36
            // units, twelve gaps, so they stay evenly spaced when they start over.
            var at = new float3(_way - (EachKind - 1) * Gap / 2, 0, (row - (Kinds.Length - 1) / 2f) * Gap);
            appearance.Update(Step, at, turn, float3.One, facing, AppearanceOptions.Role | AppearanceOptions.HeadRotation);
            appearance.Animator!.SetStatus(walks ? SkinningAnimatorStateCondition.Moving : 0);
            // Comes after the trigger and the status, so that both count in this frame.
            appearance.Animator.Update(Step);
        }
    }
}
