/*
 * Draws large fights and checks their look, their draws, their shading work, their time and their
 * garbage. The nested Fight moves Fighters and Shots by a fixed step per frame, so that runs
 * repeat, and then updates the instances and draws. Other tests use a plain crowd to compare kept
 * ground with newly drawn ground, or play a real level with towers. Costs are measured after many
 * frames have passed, so that the start of a fight doesn't count.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Motion;
using Framework.Assets;
using Framework.Presentation;
using Framework.World;
using Tests.Shared;

namespace Gallery.Tests.Presentation;

public sealed class FightTests
{
    /// <summary>
    /// The ten kinds with 12 fighters each give the 120 of the test's name.
    /// </summary>
    private const int EachKind = 12, Shots = 60;
    private const float Step = 1 / 60f;

    /// <summary>The most that a frame may cost, in fixed pictures. Without other programs it costs 3.2.</summary>
    private const double Bound = 3.9;

    /// <summary>The most draws of a whole frame. The bars of a real fight need the rest of 60.</summary>
    private const int MostDraws = 36;

    /// <summary>What shaders may have to work out, shadows and finish included. Unlike the cost it is the same in every run.</summary>
    private const int MostCorners = 200_000, MostPixels = 10_000_000;

    /// <summary>
    /// The index of a kind is also its row on the field. Names that start with "tower" stand still,
    /// the others walk.
    /// </summary>
    private static readonly string[] Kinds = [
        "enemy_runner", "enemy_brute", "enemy_shell", "enemy_spitter", "enemy_wasp",
        "hero_lancer", "hero_mason", "tower_bolt", "tower_mortar", "tower_arc",
    ];

    /// <summary>
    /// Shot number i takes entry i % 3, so the three sorts appear equally often among 60 shots.
    /// </summary>
    private static readonly (string Model, string Flight, string Hit)[] Missiles = [
        ("projectile", "bolt_fly", "bolt_hit"), ("fx_stone", "mortar_fly", "mortar_hit"), ("fx_arrow", "hero_arrow", "hit_physics"),
    ];

    [Fact]
    public void A_hundred_and_twenty_fighters_and_sixty_shots_with_all_their_effects()
    {
        using var gallery = new Gallery(1280, 720);
        using var studio = new Studio(30, 30);
        var fight = new Fight(gallery, studio);
        Pipeline.IsQuick = true;
        Gallery.LookAway(() => fight.Run(100));
        fight.Run();
        gallery.ShouldLookLike("fight-quick");
        // The fight goes on by one step between the two pictures, so they aren't of the same
        // moment.
        Pipeline.IsQuick = false;
        fight.Run();
        gallery.ShouldLookLike("fight");
    }

    [Fact]
    public void A_fight_in_a_place_of_the_game_is_few_draws_and_quickly_drawn_without_a_graphics_card()
    {
        using var gallery = new Gallery(1280, 720);
        using var studio = new Studio("place/2-3");
        var fight = new Fight(gallery, studio);
        Pipeline.IsQuick = true;
        Gallery.LookAway(() => fight.Run(90));
        fight.Run(10);
        // Without this the count would include the draws of earlier frames.
        Gallery.Device.Forget();
        fight.Run();
        var draws = Gallery.Device.Draws.Count;
        // From here on draws are no longer recorded, so that recording doesn't weigh on the
        // measurements below. The draws must be counted before.
        Gallery.Device.IsRecording = false;
        var (corners, pixels) = Gallery.CountShaded(() => fight.Run());
        var cost = FrameCost.Measure(() => fight.Run(), Bound);
        var garbage = Garbage.Of(() => fight.Run());

        TestContext.Current.TestOutputHelper?.WriteLine($"{draws} draws, {corners} corners, {pixels} pixels, {cost:0.00} pictures");
        Assert.InRange(draws, 0, MostDraws);
        Assert.InRange(corners, 0, MostCorners);
        Assert.InRange(pixels, 0, MostPixels);
        Assert.InRange(cost, 0, Bound);
        // A frame of a running fight may not allocate anything, or the collector would interrupt
        // the game now and then.
        Assert.Equal(0, garbage);
    }

    [Fact]
    public void What_is_kept_of_the_ground_while_the_camera_stands_still_looks_as_if_drawn_anew()
    {
        using var gallery = new Gallery(1280, 720);
        using var studio = new Studio("place/2-3");
        var crowd = Kinds.Select(studio.Put).ToArray();
        Pipeline.IsQuick = true;
        // The crowd moves by 0.4 a frame while the camera stands, so the ground is reused under
        // changing units. The last frame has them at 9 * 0.4 = 3.6.
        for (var frame = 0; frame < 10; frame++)
            Draw(frame * 0.4f);
        var kept = Gallery.Look();
        // Stopping and starting makes the pipeline draw the ground anew. The crowd then stands at
        // the same 3.6, so that differences can come just from what was kept.
        Pipeline.Stop();
        Pipeline.Start(Gallery.Device);
        Draw(9 * 0.4f);

        // Shadows may lag behind by what nobody sees. Where a gate cuts the ground, a few pixels show what was drawn last.
        var different = Gallery.Look().Pixels.Zip(kept.Pixels).Count(pair => Math.Abs(pair.First - pair.Second) > 8);
        // Values that differ by at most 8 count as equal, and up to 12 larger differences are let
        // through.
        Assert.InRange(different, 0, 12);

        void Draw(float way)
        {
            // A time step of 0 keeps the poses still, so that just the places differ between
            // frames. Unit 0 starts at x = -15, z = -5 and unit 9 at x = 12, z = 4.
            for (var i = 0; i < crowd.Length; i++)
                crowd[i].Update(0, new(i * 3 - 15 + way, 0, i - 5), Quaternion.Identity, float3.One, default, AppearanceOptions.Role);
            studio.Manager.LateUpdate();
            gallery.Run();
        }
    }

    /// <summary>Every tower of the game stands there and shoots. The console belongs to the interface.</summary>
    [Fact]
    public void A_level_that_is_played_is_few_draws_too()
    {
        const int firstTower = 2001;
        // One tile for each tower from 2001 to 2010. The length of this list also sets how many
        // towers are chosen and built.
        int2[] tiles = [new(3, 4), new(4, 4), new(5, 4), new(6, 4), new(3, 6), new(4, 6), new(5, 6), new(6, 6), new(4, 7), new(6, 7)];
        using var gallery = new Gallery(1280, 720);
        // Until the enemies are there, nobody looks.
        Pipeline.Stop();
        using var fight = new Game.Tests.Fight("2-3", [.. Enumerable.Range(firstTower, tiles.Length)]);
        for (var i = 0; i < tiles.Length; i++)
            fight.Build(firstTower + i, tiles[i]);
        // Waits for the first blow, so that the counted frame belongs to a fight in which towers
        // already hit.
        fight.PlayUntil(() => fight.Blows.Count > 0, 30);
        fight.Screen.CombatConsole!.GameObject.SetActive(false);
        Pipeline.Start(Gallery.Device);
        Pipeline.IsQuick = true;
        gallery.Run(30);
        Gallery.Device.Forget();
        gallery.Run();
        var draws = Gallery.Device.Draws.Count(draw => draw.Call.Material.Name != "Interface");
        TestContext.Current.TestOutputHelper?.WriteLine($"{draws} draws");
        // At least as many draws as towers are expected, so an empty picture can't pass as a cheap
        // one.
        Assert.InRange(draws, tiles.Length, 60);
        Assert.Empty(fight.Errors);
    }

    private sealed class Fight
    {
        private readonly Gallery _gallery;
        private readonly Studio _studio;
        private readonly Fighter[] _fighters;
        private readonly Shot[] _shots;

        public Fight(Gallery gallery, Studio studio)
        {
            _gallery = gallery;
            _studio = studio;
            _fighters = [.. Kinds.SelectMany((kind, row) =>
                Enumerable.Range(0, EachKind).Select(i => new Fighter(studio.Put(kind), kind, row, i)))];
            Shelf.Put("Effects");
            _shots = [.. Enumerable.Range(0, Shots)
                .Select(i => new Shot(studio.Put(Missiles[i % Missiles.Length].Model), Missiles[i % Missiles.Length], i))];
        }

        public void Run(int frames = 1)
        {
            for (; frames > 0; frames--)
            {
                // Everything must have moved before LateUpdate, which brings the instances up to
                // date for the frame drawn after it.
                foreach (var fighter in _fighters)
                    fighter.Act();
                foreach (var shot in _shots)
                    shot.Fly();
                _studio.Manager.LateUpdate();
                _gallery.Run();
            }
        }
    }

    /// <summary>Walks across the field again and again, or stands and aims; now and then it strikes.</summary>
    private sealed class Fighter(InstancingAppearance appearance, string kind, int row, int place)
    {
        private const float Pace = 2.5f, Gap = 3, Round = 3;

        private static readonly int Attack = Animator.Id("Attack");

        private readonly bool _stands = kind.StartsWith("tower", StringComparison.Ordinal);
        /// <summary>
        /// Spreads the fighters over the round so that they don't strike together. Values may start
        /// above Round, such as 10.04 for the last one, and the first Act brings them back into
        /// range.
        /// </summary>
        private float _time = row * 0.37f + place * 0.61f;
        private float _way = place * Gap;

        public void Act()
        {
            _time = (_time + Step) % Round;
            // True in the one frame of a round in which the time has just wrapped, so the strike
            // is triggered once.
            if (_time < Step)
                appearance.Animator!.SetTrigger(Attack);
            // A fighter stands for the first second of a round, while it strikes, and walks for
            // the other two.
            var walks = !_stands && _time > 1;
            // Who leaves the field after 12 * 3 = 36 units comes in again at the other side.
            if (walks)
                _way = (_way + Pace * Step) % (EachKind * Gap);
            var turn = _stands ? Quaternion.Identity : Mathematics.FromEuler(new(0, 90, 0));
            // The head goes round once in three seconds, so at 1.5 seconds it points to 180
            // degrees.
            var facing = Mathematics.FromEuler(new(0, _time / Round * 360, 0));
            // Centres the field: a way of 0 is x = -16.5, and the rows lie from z = -13.5 to 13.5.
            var at = new float3(_way - (EachKind - 1) * Gap / 2, 0, (row - (Kinds.Length - 1) / 2f) * Gap);
            appearance.Update(Step, at, turn, float3.One, facing, AppearanceOptions.Role | AppearanceOptions.HeadRotation);
            appearance.Animator!.SetStatus(walks ? SkinningAnimatorStateCondition.Moving : 0);
            appearance.Animator.Update(Step);
        }
    }

    /// <summary>Flies from the towers to the enemies, bursts there and is shot again.</summary>
    private sealed class Shot(InstancingAppearance appearance, (string Model, string Flight, string Hit) kind, int number)
    {
        private const float Seconds = 1.2f, Way = 18;

        private readonly Effect _flight = Shelf.Load<Effect>("effect/" + kind.Flight), _hit = Shelf.Load<Effect>("effect/" + kind.Hit);
        private readonly Quaternion _turn = Mathematics.FromEuler(new(0, 180, 0));
        private PlayingEffect _trail;
        /// <summary>
        /// Shots of one column start at different points of their flight: numbers 0, 20 and 40
        /// begin at 0, 0.2 and 0.4 seconds, which is 3 units apart.
        /// </summary>
        private float _time = number * 0.37f % Seconds;

        public void Fly()
        {
            _time += Step;
            // The appearance still has the place of the frame before, so the burst is at the end
            // of the flight and not at the new start. Clearing the trail makes the lines below
            // begin a new one.
            if (_time >= Seconds)
            {
                EffectStage.Instance!.Stop(_trail);
                EffectStage.Instance.Play(_hit, appearance.Position, _turn);
                _time = 0;
                _trail = default;
            }
            // Twenty columns from x = -16.15 to 16.15. In 1.2 seconds a shot goes from z = 12 to z
            // = -6.
            var at = new float3((number % 20 - 9.5f) * 1.7f, 1.5f, 12 - _time / Seconds * Way);
            // Also true in the first call, so a shot that starts halfway gets its trail there.
            if (_trail == default)
                _trail = EffectStage.Instance!.Play(_flight, at, _turn);
            EffectStage.Instance!.Move(_trail, at, _turn);
            appearance.Update(Step, at, _turn, float3.One, _turn, AppearanceOptions.FX);
        }
    }
}
