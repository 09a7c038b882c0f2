/*
 * Plays the first level through real finger input and checks what a card, tap, drag or pinch does
 * to the fight. The constructor starts a fight and waits until the hand is full, and each test
 * then puts, moves and lifts fingers through the static InputQueue or the shared Fight and lets
 * time pass so that the game can react. Results are read from the hand, the units, the count of
 * effects, the screens and the components of entities. Tests that need a hero, monster or goods
 * make them with the two Spawn methods at the end, while Built sums up what the cards have done.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Entities;
using Engine.Input;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Ai;
using Framework.Assets;
using Framework.Combat;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>The player's fingers in the first level, to which he has brought the bolt tower alone.</summary>
public sealed class PointerTests : IDisposable
{
    private const int BoltTower = 2001;
    /// <summary>
    /// Bend is the free ground of these tests. Way, Rock, Bastion and Outside each refuse a card in
    /// A_card_that_fits_nowhere_goes_back, and BesideIt only measures how far one tile is on the
    /// screen.
    /// </summary>
    private static readonly int2 Bend = new(8, 6), BesideIt = new(8, 5), Way = new(7, 6), Rock = new(9, 10), Bastion = new(13, 6), Outside = new(18, 4);

    private readonly Fight _fight = new("1-1", BoltTower);
    /// <summary>
    /// What the hand held when the test began, so that costs are checked as differences: two cards
    /// at 2 each leave _energy - 4.
    /// </summary>
    private readonly int _energy;

    /// <summary>
    /// xUnit makes a new instance for each test, so each begins with a fight of its own that has
    /// come this far.
    /// </summary>
    public PointerTests()
    {
        _fight.RepeatCards();
        // Slots are filled while the fight runs, and a finger that came before CanOperation would
        // test nothing. The energy is read only after this wait, as the base for later
        // differences.
        _fight.PlayUntil(() => _fight.Hand.Slots.All(card => card != null) && Console.CanOperation(), 8);
        _energy = _fight.Hand.Energy;
    }

    private MainCombatConsole Console => _fight.Screen.CombatConsole!;

    /// <summary>Towers, and how many cards were played.</summary>
    private (int, int) Built => (_fight.Units.Count(unit => unit.Kind == BoltTower), 3 - _fight.Hand.UsesLeft);

    /// <summary>
    /// Runs after each test, so an error that the fight has gathered fails the test even if its own
    /// checks passed.
    /// </summary>
    public void Dispose()
    {
        Assert.Empty(_fight.Errors);
        _fight.Dispose();
    }

    [Fact]
    public void A_card_that_is_dragged_to_free_ground_is_built_and_paid_once()
    {
        _fight.Touch(_fight.Slot(0), _fight.At(Rock), _fight.At(Bend));
        _fight.Play(0.2f);
        Assert.Equal((1, 1), Built);
        Assert.Equal(_energy - 2, _fight.Hand.Energy);

        // The next one, wherever it is dropped, is another star for it. A line from there to the tower says so.
        _fight.HoldCard(1, _fight.At(Way));
        // The finger still holds the card here. Lifting it before the line has appeared would
        // leave the hint untested.
        _fight.WaitForScreen(UIDefines.HeroMoveLine);
        InputQueue.LiftFinger(1);
        _fight.Play(0.2f);
        // Still one tower, but two cards played: the second raised the level instead of building
        // on Way, where a first card is refused.
        Assert.Equal((1, 2), Built);
        Assert.Equal(_energy - 4, _fight.Hand.Energy);
        Assert.Equal(1, _fight.Get<EntityLevel>(_fight.Units.Find(unit => unit.Kind == BoltTower).Entity).Value);
    }

    [Fact]
    public void A_card_in_the_hand_shows_its_tower_and_its_reach_where_the_finger_is()
    {
        var effects = _fight.World.GetEcsSystem<FXSystem>()!;
        // The count before the card is held. Other effects may exist already, so only the
        // difference is checked.
        var before = effects.Count;
        // The tower's own file says 11 for all levels.
        _fight.World.Require<CardDataManager>().GetCardNumber(BoltTower, out _)!.Range = 12;
        _fight.HoldCard(0, _fight.At(Rock));
        _fight.Play(0.1f);
        var wrong = Glow();
        // Only the ratio of the colour's parts is compared, so the glow may change in strength: X
        // leads where the tower can't stand, Z where it can.
        Assert.True(wrong.X > 2 * wrong.Z, $"Where it can't stand, it glows in {wrong}.");
        InputQueue.MoveFinger(1, _fight.At(Bend));
        _fight.Play(0.1f);
        var right = Glow();
        Assert.True(right.Z > 2 * right.X, $"Where it can stand, it glows in {right}.");
        // The mark of the tile, the tower, and the area that it reaches.
        Assert.Equal(before + 3, effects.Count);
        // The first point of the circle lies on its edge, so its distance from the tile's centre
        // is the radius. It must be the 12 set on the card, not the 11 of the tower.
        var line = Scenes.Find("Reach")!.GetComponent<LineRenderer>()!;
        var (place, edge) = (_fight.Ground.IndexCenter(Bend), line[0]);
        Assert.Equal(12, Mathematics.Length(edge - place), 0.01);
        // Each pass first returns to Bend and sees the circle there, so that its absence
        // afterwards is due to this move and not left over from the pass before.
        foreach (var hidden in new[] { _fight.Slot(1), Fight.See(Console.PropRefreshModel!.Position) })
        {
            InputQueue.MoveFinger(1, _fight.At(Bend));
            _fight.Play(0.1f);
            Assert.True(line.Enabled);
            InputQueue.MoveFinger(1, hidden);
            _fight.Play(0.1f);
            Assert.False(line.Enabled, "It is still seen behind the cards or their ring.");
        }
        InputQueue.LiftFinger(1);
        _fight.Play(0.1f);
        // The finger was lifted over the ring beside the hand, so nothing is built and the three
        // effects of the held card go again.
        Assert.Equal(before, effects.Count);
        Assert.Null(Scenes.Find("Reach"));

        // Records what is drawn during one short wait and takes the emission from the first draw
        // of the tower's mesh. First throws if the mesh isn't drawn, so a card must be held over
        // the map.
        float4 Glow()
        {
            var device = new RecordingDevice();
            Pipeline.Start(device);
            _fight.Wait(1);
            Pipeline.Stop();
            return new(device.Draws.First(draw => draw.Call.Mesh.Name == "tower_bolt").Arrays[MaterialConstant.EMISSION]);
        }
    }

    [Fact]
    public void What_is_lit_under_a_still_finger_is_built_even_if_the_view_shakes_or_moves()
    {
        // The view moves by itself at the beginning. That has to be over, or the tile under a
        // still finger would change for another reason than the ones tested.
        _fight.Play(_fight.Screen._cameraConfig.startAnimTime);
        var camera = CameraManager.Instance!;
        _fight.HoldCard(0, _fight.At(Rock));
        _fight.Play(0.1f);
        // Right beside the edge of the tile.
        InputQueue.MoveFinger(1, Fight.See(_fight.Ground.IndexCenter(Bend) + new float3(0.95f, 0, 0)));
        _fight.Play(0.1f);
        camera.Shake(9, 3);
        // So near the edge, a small shake is enough to bring the neighbouring tile under the
        // finger. The circle is checked at each step, since a single look could miss a short jump.
        for (var i = 0; i < 40; i++)
        {
            _fight.Wait(1);
            Assert.Equal(0, float3.Distance(_fight.Ground.IndexCenter(Bend), Lit()), 0.1f);
        }
        // Moves the view by the distance on the screen between two neighbouring tiles. The finger
        // stays, so another tile must be lit now.
        camera.MoveView(_fight.At(Bend) - _fight.At(BesideIt), rangeLimit: false);
        _fight.Play(0.1f);
        var lit = Lit();
        Assert.NotEqual(0, float3.Distance(_fight.Ground.IndexCenter(Bend), lit), 0.1f);
        InputQueue.LiftFinger(1);
        _fight.Play(0.2f);
        // The tower has to stand on the tile that was lit last, whichever that is. Single also
        // fails if two were built.
        Assert.Equal(0, float3.Distance(_fight.Units.Single(unit => unit.Kind == BoltTower).Place, lit), 0.2f);

        // The middle of the circle that shows the tower's reach.
        static float3 Lit()
        {
            var line = Scenes.Find("Reach")!.GetComponent<LineRenderer>()!;
            // Two opposite points of a circle have its centre halfway between them: with a radius
            // of 12 around x = 4, they are at 16 and -8, and half their sum is 4. The height is
            // dropped to compare places on the ground.
            return ((line[0] + line[line.PointCount / 2]) / 2) with { Y = 0 };
        }
    }

    [Fact]
    public void Whoever_is_tapped_stands_in_a_ring_until_the_player_taps_elsewhere()
    {
        _fight.Build(BoltTower, Bend);
        // Lets the building settle before effects are counted. One that ended between the two
        // counts would hide the ring.
        _fight.Play(1.5f);
        var effects = _fight.World.GetEcsSystem<FXSystem>()!;
        var before = effects.Count;
        _fight.Touch(_fight.At(Bend));
        _fight.Play(0.1f);
        Assert.Equal(before + 1, effects.Count);
        _fight.Touch(_fight.At(Rock));
        _fight.Play(0.1f);
        Assert.Equal(before, effects.Count);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.2f)]
    public void A_star_for_a_tower_that_falls_meanwhile_stays_in_the_hand(float seconds)
    {
        // The first card builds the tower that the second is then held for.
        _fight.Touch(_fight.Slot(0), _fight.At(Rock), _fight.At(Bend));
        _fight.Play(0.5f);
        _fight.HoldCard(1, _fight.At(Way));
        _fight.Play(0.1f);
        _fight.Remove(_fight.Units.Find(unit => unit.Kind == BoltTower));
        // With 0 the finger is lifted with no time for the game to notice the loss, with 0.2 the
        // card is still held for a while after it. Both must end alike.
        _fight.Play(seconds);
        InputQueue.LiftFinger(1);
        _fight.Play(0.5f);
        Assert.Equal(-1, Console.SelectPropIndex);
        // No tower is left, and only the first card was spent.
        Assert.Equal((0, 1), Built);
        // The same slot is used again to show that the card can still be played. With no tower to
        // improve, it builds a new one.
        _fight.Touch(_fight.Slot(1), _fight.At(Rock), _fight.At(Bend));
        _fight.Play(0.2f);
        Assert.Equal((1, 2), Built);
    }

    /// <summary>The upright window has a larger console.</summary>
    [Theory]
    [InlineData(1280, 720)]
    [InlineData(720, 1280)]
    public void A_card_says_above_the_others_what_it_brings_and_when_it_is_too_dear(int width, int height)
    {
        InputQueue.Resize(width, height);
        // Without energy the card can be taken and read, but not paid for.
        _fight.SetEnergy(0);
        _fight.Play(0.2f);
        _fight.HoldCard(0, _fight.At(Rock));
        _fight.WaitForScreen(UIDefines.PropUpgradeSkillInfo);
        Assert.True(UniqueObjectQuery.Instance.GetComponent<RectTransform>("console/slot1", out var slot));
        var tip = FindTip();
        // Y grows upwards on the screen, so the lower edge of the text has to be above the upper
        // edge of the slot.
        Assert.True(tip.ScreenRect.Y > ScreenSpace.ToScreen(slot!, slot!.Rect.Max).Y);
        InputQueue.MoveFinger(1, _fight.At(Bend));
        _fight.Play(0.1f);
        // Bend is free ground, so only the missing energy can be the reason for the notice.
        InputQueue.LiftFinger(1);
        _fight.WaitForScreen(UIDefines.CombatTipInfoPanel);
        // The size is set through the static InputQueue and would otherwise stay for whatever runs
        // next.
        InputQueue.Resize(1920, 1080);
        Assert.False(_fight.Shows(UIDefines.PropUpgradeSkillInfo));
        Assert.Equal((0, 0), Built);
    }

    /// <param name="isTapped">Whether the card waits for a tap, while the mouse looks for a place.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_a_card_says_makes_room_for_the_place_that_the_player_looks_for(bool isTapped)
    {
        // A tap leaves the card chosen with no finger down, so the mouse leads from there.
        // Otherwise finger 1 keeps holding it.
        if (isTapped)
            _fight.Touch(_fight.Slot(0));
        else
            _fight.HoldCard(0, _fight.Slot(0) + new float2(0, 30));
        _fight.WaitForScreen(UIDefines.PropUpgradeSkillInfo);
        _fight.Play(0.5f);
        var tip = FindTip();
        var home = tip.ScreenRect;
        var point = new float2(home.Center.X, home.Y - 50);
        // Each new height of the text is noted here, beginning with its home. The list shows how
        // often it has moved.
        var places = new List<float> { home.Y };
        var name = _fight.Screen.GetProperty<IUiRect>("LevelName")!.ScreenRect;
        // The point climbs from 50 below the text to the top of the screen, 50 up and 20 back in
        // turn. Measured from the lower edge of the text it is at -50, 0, -20, 30, 10, 60, so it
        // crosses a border more than once.
        for (var step = 0; point.Y < Display.Height; step++)
        {
            // A hand that hesitates also goes back a little.
            point.Y += step % 2 == 0 ? 50 : -20;
            if (isTapped)
                InputQueue.MovePointer(point);
            else
                InputQueue.MoveFinger(1, point);
            _fight.Play(0.4f);
            var area = tip.ScreenRect;
            Assert.True(area.Max.Y < name.Y);
            // The text must leave free both the point and a spot 40 above it.
            Assert.False(area.Contains(point) || area.Contains(point + new float2(0, 40)), $"It covers {point}.");
            if (area.Y != places[^1])
                places.Add(area.Y);
        }
        // Home, one other place, and home again. If the text followed each step back, it would
        // flutter and the list would be longer.
        Assert.Equal(3, places.Count);
        Assert.Equal(home.Y, places[2]);
        InputQueue.LiftFinger(1);
        _fight.Play(0.1f);
    }

    [Fact]
    public void A_card_is_heard_when_it_is_taken_dropped_put_back_and_refused()
    {
        // The list goes on filling after this call, so listening has to begin before the first
        // drag.
        var heard = _fight.Listen();
        foreach (var place in new[] { _fight.Slot(1), _fight.At(Rock), _fight.At(Bend) })
        {
            _fight.Touch(_fight.Slot(0), _fight.At(Way), place);
            _fight.Play(0.2f);
        }
        // Put back on another slot, the card gives a start and a drop. Refused on the rock, it
        // gives only a start, as the notice sounds instead. Built, it gives both again.
        Assert.Equal("drag_start drop drag_start drag_start drop",
            string.Join(' ', heard.Where(sound => sound is "drag_start" or "drop")));
        // The notice about the place is heard.
        Assert.Contains(SoundEvents.Refused, heard);
    }

    [Fact]
    public void A_card_that_is_tapped_waits_for_a_tap_on_the_map_whoever_stands_there()
    {
        // The monster stands on the very tile that is tapped later. With a card waiting, the tap
        // must go to the card and not choose the monster.
        Spawn(Bend, CharacterType.Monster);
        _fight.Touch(_fight.Slot(2));
        _fight.Play(0.5f);
        // SelectPropIndex is the slot of the chosen card, and -1 when none is chosen.
        Assert.Equal(2, Console.SelectPropIndex);
        Assert.Equal((0, 0), Built);
        _fight.Touch(_fight.At(Bend));
        _fight.Play(0.2f);
        Assert.Equal(-1, Console.SelectPropIndex);
        Assert.Equal((1, 1), Built);
    }

    [Fact]
    public void A_card_that_was_tapped_goes_back_with_another_tap_and_comes_along_with_a_drag()
    {
        for (var tap = 0; tap < 2; tap++)
        {
            _fight.Touch(_fight.Slot(0));
            _fight.Play(0.5f);
            Assert.Equal(tap == 0 ? 0 : -1, Console.SelectPropIndex);
        }
        // A third tap chooses the card once more. The press that follows on the same slot could
        // put it back, but because it turns into a drag, the card must come along.
        _fight.Touch(_fight.Slot(0));
        _fight.Play(0.5f);
        _fight.HoldCard(0, _fight.At(Bend));
        _fight.WaitForScreen(UIDefines.PropUpgradeSkillInfo);
        InputQueue.LiftFinger(1);
        _fight.Play(0.2f);
        Assert.Equal(-1, Console.SelectPropIndex);
        Assert.Equal((1, 1), Built);
    }

    [Fact]
    public void A_card_that_a_press_has_put_back_stays_there_while_the_fight_is_paused()
    {
        _fight.Touch(_fight.Slot(0));
        _fight.Play(0.5f);
        // Pressing the chosen card puts it back at once, while the finger is still down. The pause
        // comes before the finger moves, so this press must not become a drag.
        InputQueue.PutFinger(1, _fight.Slot(0));
        _fight.Play(0.1f);
        _fight.Screen.OnClicked("SettingBtn");
        InputQueue.MoveFinger(1, _fight.At(Bend));
        // Wait is used instead of Play as long as the fight is paused.
        _fight.Wait(2);
        Assert.Equal(-1, Console.SelectPropIndex);
        InputQueue.LiftFinger(1);
        _fight.Wait(2);
        _fight.Screen.OnClicked("ContinueBtn");
        _fight.Play(0.2f);
        Assert.Equal((0, 0), Built);
    }

    [Fact]
    public void A_card_that_fits_nowhere_goes_back()
    {
        var back = _fight.Slot(1);
        // Four places on the map that refuse the tower, and a slot of the hand.
        foreach (var place in new[] { _fight.At(Way), _fight.At(Rock), _fight.At(Bastion), _fight.At(Outside), back })
        {
            // The way leads over Bend, where the card would fit. A card that remembered its last
            // good tile would be built there.
            _fight.Touch(_fight.Slot(0), _fight.At(Bend), place);
            Expect_nothing();
        }
        // A second finger on the map calls off the drag, even though the first is lifted over free
        // ground.
        InputQueue.PutFinger(1, _fight.Slot(0));
        InputQueue.MoveFinger(1, _fight.At(Bend));
        _fight.Play(0.1f);
        InputQueue.PutFinger(2, _fight.At(Way));
        InputQueue.LiftFinger(1);
        InputQueue.LiftFinger(2);
        _fight.Play(0.1f);
        Expect_nothing();

        InputQueue.PutFinger(1, _fight.Slot(0));
        InputQueue.MoveFinger(1, _fight.At(Bend));
        _fight.Play(0.1f);
        // Losing the focus ends the drag without a finger being lifted, and that must not count as
        // a drop.
        InputQueue.LoseFocus();
        _fight.Play(0.1f);
        Expect_nothing();

        InputQueue.PutFinger(1, _fight.Slot(0));
        InputQueue.MoveFinger(1, _fight.At(Bend));
        _fight.Play(0.1f);
        // The fight is won while a card is held. This case comes last because the fight is over
        // after it, and Expect_nothing needs one that goes on.
        _fight.World.SetSingleton(new CombatMapMainComponent(CombatStatus.Succeed));
        _fight.PlayUntil(() => _fight.Status == CombatStatus.End, 1);
        InputQueue.LiftFinger(1);
        Assert.Equal(-1, Console.SelectPropIndex);

        // Waits a moment first, so that a card that is built late is noticed, too. The slots must
        // all be full: a card that goes back is neither lost nor replaced by a gap.
        void Expect_nothing()
        {
            _fight.Play(0.2f);
            Assert.Equal(-1, Console.SelectPropIndex);
            Assert.Equal((0, 0), Built);
            Assert.All(_fight.Hand.Slots, Assert.NotNull);
            Assert.Null(Scenes.Find("Reach"));
        }
    }

    [Fact]
    public void A_card_that_is_dropped_on_the_ring_beside_the_hand_is_not_built_behind_it()
    {
        _fight.Play(_fight.Screen._cameraConfig.startAnimTime);
        var ring = Fight.See(Console.PropRefreshModel!.Position);
        // Brings Bend under the ring. One move by a distance on the screen needn't land exactly,
        // so each pass measures what is left and moves again.
        for (var i = 0; i < 4; i++)
        {
            CameraManager.Instance!.MoveView(ring - _fight.At(Bend), rangeLimit: false);
            _fight.Play(0.1f);
        }
        // Without this the test could pass for the wrong reason, with ground behind the ring on
        // which nothing can be built anyway.
        Assert.Equal(0, float2.Distance(ring, _fight.At(Bend)), 20f);
        // First as a drag, then as a tap on the card and another on the ring, since the two ways
        // end in different input.
        _fight.Touch(_fight.Slot(0), _fight.At(Rock), ring);
        _fight.Play(0.2f);
        _fight.Touch(_fight.Slot(0));
        _fight.Play(0.5f);
        _fight.Touch(ring);
        _fight.Play(0.2f);
        Assert.Equal(-1, Console.SelectPropIndex);
        Assert.Equal((0, 0), Built);
    }

    [Fact]
    public void A_hero_goes_where_he_is_sent()
    {
        var hero = Spawn(Bend, CharacterType.Hero);
        EntityClassifyList moving = [
            new EntityTypeSegment { Value = EntityType.Accessory },
            new AccessoryTypeSegment { Value = AccessoryType.Skill },
            new SkillTypeSegment { Value = SkillType.Rush },
        ];
        // The skill hangs on the hero as its parent and takes a point as its target. An order to
        // the hero shows up as the LauncherInput of this skill.
        var rush = Spawn(
            moving, hero, new LauncherWrapper { data = new() },
            new OperatableWrapper { Operation = new() { Type = OperationType.Point } });
        var (here, there) = (_fight.At(Bend), _fight.At(Way));
        _fight.Touch(here, _fight.At(Rock), there);
        // Way is one tile from Bend against x, and a tile is 2 wide, so the order is -2 along x
        // and 0 along z.
        Assert.Equal((-2, 0), Sent());

        // Tapped, he waits for another tap.
        _fight.Touch(here);
        Assert.Equal((0, 0), Sent());
        Assert.True(IsSelected());
        _fight.Touch(there);
        Assert.Equal((-2, 0), Sent());
        Assert.False(IsSelected());

        // Dragged in place of that, he goes, too, and the view stays.
        _fight.Touch(here);
        _fight.Touch(here, _fight.At(Rock), there);
        Assert.Equal((-2, 0), Sent());
        // Bend is still at the same point of the screen, so the drag wasn't taken for one that
        // moves the view.
        Assert.Equal(here, _fight.At(Bend));

        // Tapped again, he stays, and so he does if somebody else was meant.
        Spawn(Way, CharacterType.Monster);
        // Two taps choose the hero and let him go. Then the monster on Way is tapped with and
        // without him chosen before, and neither may send him. One look at the end covers the
        // whole row.
        _fight.Touch(here);
        _fight.Touch(here);
        _fight.Touch(there);
        _fight.Touch(here);
        _fight.Touch(there);
        Assert.Equal((0, 0), Sent());
        Assert.False(IsSelected());

        bool IsSelected() => _fight.Get<ActorStatusComponent>(hero).HasStatus(ActorStatusType.Selected);

        // How far along x and z.
        (float, float) Sent()
        {
            _fight.Play(0.1f);
            var input = _fight.Get<LauncherInput>(rush);
            _fight.World.EntityManager.Set(rush, default(LauncherInput));
            return (MathF.Round(input.Vector.X * input.Vector.W), MathF.Round(input.Vector.Z * input.Vector.W));
        }
    }

    [Fact]
    public void A_double_tap_on_a_hero_calls_for_his_skill()
    {
        var hero = Spawn(Bend, CharacterType.Hero, new AiLaunchWrapper(), new ActorSensorWrapper());
        EntityClassifyList called = [
            new EntityTypeSegment { Value = EntityType.Accessory },
            new AccessoryTypeSegment { Value = AccessoryType.Skill },
            new SkillTypeSegment { Value = SkillType.Interact },
        ];
        // The skill belongs to the hero and is of the kind that a double tap calls for.
        var skill = Spawn(called, hero, new LauncherWrapper { data = new() }, new OperatableWrapper());
        _fight.Touch(_fight.At(Bend));
        _fight.Play(0.2f);
        // A frame of 0 means that the skill hasn't been called: one tap alone must not do it. The
        // second follows soon enough to make a pair with the first.
        Assert.Equal(0, _fight.Get<LauncherInput>(skill).Frame);
        _fight.Touch(_fight.At(Bend));
        _fight.Play(0.2f);
        Assert.NotEqual(0, _fight.Get<LauncherInput>(skill).Frame);
    }

    [Fact]
    public void A_tap_takes_what_lies_on_the_ground_and_a_drag_moves_the_view()
    {
        var player = _fight.World.GetEcsSystem<CombatMapMainSystem>()!.MainPlayer;
        EntityClassifyList goods =
            [new EntityTypeSegment { Value = EntityType.Trigger }, new TriggerTypeSegment { Value = TriggerType.Goods }];
        var drop = Spawn(goods, player, new ActorEntityWrapper(), Body);
        _fight.World.EntityManager.Set(drop, new Translation { Value = _fight.Ground.IndexCenter(Bend) });
        var camera = CameraManager.Instance!;
        var before = camera.Position;
        // The drag ends exactly on the goods. It must move the view and leave them lying, which
        // the check of their target confirms below.
        _fight.Touch(_fight.At(Way), _fight.At(Bend));
        Assert.NotEqual(before, camera.Position);
        // Long drags in the same direction would carry the view far off. It has to stop within 25
        // of where it began.
        for (var i = 0; i < 9; i++)
            _fight.Touch(new(1800, 900), new(100, 300));
        Assert.InRange(float3.Distance(before, camera.Position), 1, 25);
        Assert.True(_fight.Get<EntityTarget>(drop).Value.IsNull);
        // At is asked again because the view has moved and Bend is elsewhere on the screen.
        _fight.Touch(_fight.At(Bend));
        Assert.Equal((EntityAbbr)player, _fight.Get<EntityTarget>(drop).Value);
    }

    [Fact]
    public void A_pinch_brings_the_view_as_much_closer_on_slow_machines_as_on_fast_ones()
    {
        // The view comes closer by itself when the fight begins.
        _fight.Play(_fight.Screen._cameraConfig.startAnimTime);
        var camera = CameraManager.Instance!;
        var far = camera.Position;
        Pinch();
        var near = camera.Position;
        Assert.NotEqual(far, near);
        // Makes game time run four times as fast, so that each frame covers more of it, as on a
        // slow machine. The same pinch must bring the view just as far. It is static and is set
        // back right after.
        GameTime.Scale = 4;
        Pinch();
        GameTime.Scale = 1;
        Assert.Equal(float3.Distance(far, near), float3.Distance(near, camera.Position), 0.01f);

        void Pinch()
        {
            var point = _fight.At(Way);
            InputQueue.PutFinger(1, point);
            InputQueue.PutFinger(2, point + new float2(40, 0));
            // The game has to see the fingers 40 apart before they are 50 apart, or there would be
            // no change to measure.
            _fight.Wait(1);
            InputQueue.MoveFinger(2, point + new float2(50, 0));
            _fight.Wait(1);
            InputQueue.LiftFinger(1);
            InputQueue.LiftFinger(2);
            _fight.Wait(2);
        }
    }

    [Fact]
    public void The_button_spends_the_charge_of_the_bastion_on_all_who_are_near()
    {
        const int bastion = 3800;
        var button = Fight.See(Console.BaseSkillMeshRenderer.Transform.Position);
        // Once the bastion has struck somebody, there are enemies near it for the skill to hit.
        _fight.PlayUntil(() => _fight.Blows.Exists(blow => blow.From == bastion), 60);
        var unit = _fight.Units.Find(unit => unit.Kind == bastion);
        var resources = _fight.Get<EntityResources>(unit.Entity);
        _fight.World.EntityManager.Set(unit.Entity, resources with { Mp = 95 });
        _fight.Play(0.1f);
        Assert.Null(Scenes.Find("LightReach"));
        _fight.Touch(button);
        _fight.Play(1);
        // Below 100 the button does nothing. The charge may grow a little meanwhile, hence a range
        // and not exactly 95.
        Assert.InRange(_fight.Get<EntityResources>(unit.Entity).Mp, 95, 99);
        var heard = _fight.Listen();
        _fight.World.EntityManager.Set(unit.Entity, resources with { Mp = 100 });
        _fight.Play(0.1f);
        Assert.Equal(12, float3.Distance(unit.Place, Scenes.Find("LightReach")!.GetComponent<LineRenderer>()![0]), 0.01);
        _fight.Touch(button);
        // Damage above 100 tells the blow of the skill from the bastion's ordinary ones, which are
        // already in the list.
        _fight.PlayUntil(() => _fight.Blows.Exists(blow => blow.From == bastion && blow.Damage > 100), 2);
        Assert.Contains("skill_ready", heard);
        // The charge was spent, apart from the little that may have come back since.
        Assert.InRange(_fight.Get<EntityResources>(unit.Entity).Mp, 0, 5);
    }

    /// <summary>
    /// The screen has to be open already, so tests wait for it before they call this.
    /// </summary>
    private static IUiRect FindTip() =>
        City.Screen<PropUpgradeSkillInfoView>(UIDefines.PropUpgradeSkillInfo).GetProperty<IUiRect>("Tip")!;

    /// <summary>
    /// Selectable is what lets a finger find the entity. Each use makes a new object, so no two
    /// entities share one.
    /// </summary>
    private static PhysicsBodyCylinderWrapper Body => new() { Height = 1, Features = PhysicsBodyFeatures.Selectable };

    /// <summary>
    /// Makes a character without a parent and puts it in the middle of the tile. The place is set
    /// after the other Spawn has returned, since it needs the finished entity.
    /// </summary>
    private Entity Spawn(int2 tile, CharacterType type, params IComponentWrapper[] more)
    {
        EntityClassifyList kind = [new EntityTypeSegment { Value = EntityType.Character }, new CharacterTypeSegment { Value = type }];
        var somebody = Spawn(kind, Entity.Null, [new ActorEntityWrapper(), Body, .. more]);
        _fight.World.EntityManager.Set(somebody, new Translation { Value = _fight.Ground.IndexCenter(tile) });
        return somebody;
    }

    /// <summary>Somebody of a kind of his own.</summary>
    private unsafe Entity Spawn(EntityClassifyList kind, Entity parent, params IComponentWrapper[] more)
    {
        var data = new EntityData { components = [new EntityStaticWrapper { Classifies = kind }, .. more] };
        // The data must be registered before the spawner is asked for it, because the spawner gets
        // only its key.
        ConfigsManager.Instance.AddNested(data);
        var request = _fight.World.EntitySystem.Spawner.Spawn(data.Key, parent, parent);
        request.Finish();
        // Lets the fight run briefly so that its systems take in the newcomer before the entity is
        // looked up by the number of the request. Each spawn therefore costs 0.1 of fight time.
        _fight.Play(0.1f);
        return _fight.World.Values->Nodes.IdEntities[request.InstanceId];
    }
}
