/*
 * Plays the guide of a new player, who may read slowly, obey the hand, tap wildly or ignore it,
 * and checks that steps advance, advice comes at the right moment and nothing is told twice. A
 * fight starts from a dictionary of stored marks, and the guide writes its progress to the player
 * data, which `Step` and the cursor keys read back. `WaitForHand`, `Follow` and `Slay` drive the
 * fight through lessons and waves. The questions `IsTalking` and `IsPointing` also tap the open
 * panel away, so the order in which conditions ask them matters.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Maths;
using Engine.Objects;
using Framework.App;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>The guide of a new player, who does what it says, and much else.</summary>
public sealed class GuideTests
{
    /// <summary>
    /// Two kinds of numbers stand here. `BoltTower`, `PulseTower` and `Lancer` are ids of cards in
    /// the hand, ten times the kind of their unit, while the others are kinds of units. Hence the
    /// division by ten where a tower is looked for on the map.
    /// </summary>
    private const int Bastion = 3800, BoltTower = 20010, StoneMortar = 2002, PulseTower = 20050, Lancer = 20110, Runner = 3001;

    /// <summary>The step of the way home.</summary>
    private const int Victory = 5;

    /// <summary>
    /// The number of the talk before the first fight. Its cursor is set to 1 when a later fight
    /// shall begin with that talk already told.
    /// </summary>
    private const int FirstTalk = 100;

    private const float Longest = 300;

    /// <summary>
    /// `Wait` counts frames, so seconds are multiplied by this. The fight's own clock can stand
    /// still meanwhile, which several tests make use of.
    /// </summary>
    private const int FramesPerSecond = 60;

    /// <summary>For each step of the fight the card that it is about, and a place for that.</summary>
    private static readonly (int Card, int2 Place)[] Lessons =
        [(BoltTower, new(6, 5)), (PulseTower, new(6, 3)), (BoltTower, new(6, 5)), (Lancer, new(7, 5))];

    [Fact]
    public void Nobody_loses_the_first_fight_by_reading_and_it_is_over_with_the_way_home()
    {
        // An empty dictionary stands for a player to whom nothing has been told yet.
        using var fight = new Fight("1-1", new Dictionary<string, int>());
        ReadSlowly(fight);
        for (var step = 0; step < Lessons.Length; step++)
        {
            Assert.Equal(step, Step);
            WaitForHand(fight);
            var seconds = fight.Seconds;
            // Twenty seconds of frames go by while the hand is shown, and the fight clock must
            // hardly move. This is what keeps a slow reader from losing.
            fight.Wait(20 * FramesPerSecond);
            Assert.Equal(seconds, fight.Seconds, 0.1);
            // The first enemies and other cards come when there are two towers.
            Assert.True(step >= 2 || fight.Enemies.Count == 0 && fight.Hand.Slots.Count(card => card != null) == 1);
            // Nor does the light charge before.
            Assert.True(step >= 2 || fight.Get<EntityResources>(fight.Units.Find(unit => unit.Kind == Bastion).Entity).Mp == 0);
            Follow(fight, step + 1);
        }
        // The hand is asked first, so that it is tapped away on each pass. While it is shown the
        // fight stands still, and no enemies would come.
        fight.PlayUntil(() => !IsPointing(fight) && fight.Enemies.Count > 0, 10);
        Win(fight);
        Assert.Equal(Victory, Step);
        Assert.False(Find("result/next", out _));
        Assert.Empty(fight.Errors);
    }

    [Theory]
    [InlineData(1920, 1080, true)]
    [InlineData(1440, 1080, false)]
    public void Whoever_does_what_the_hand_shows_learns_all_cards(int width, int height, bool isTaken)
    {
        using var fight = new Fight("1-1", new Dictionary<string, int>());
        InputQueue.Resize(width, height);
        if (isTaken)
        {
            // The mortars occupy the places that the first lessons use, so the hand has to show
            // others. The other case leaves the places free but pushes the view into a corner of
            // the map.
            foreach (var place in new int2[] { new(6, 5), new(6, 3) })
                fight.Build(StoneMortar, place);
        }
        else
            CameraManager.Instance!.MoveView(new(-4000, -4000), rangeLimit: true);
        var heard = fight.Listen();
        for (var step = 0; step < Lessons.Length; step++)
        {
            WaitForHand(fight);
            fight.Wait(FramesPerSecond);
            var info = Shown();
            var way = new[] { info.From!, info.To! }.Select(Journey.See).ToArray();
            // The drag follows the hand exactly: from the card over the halfway point to the place
            // shown. Nothing here knows the lesson, so the step advances only if the hand itself
            // shows a valid move.
            fight.Touch(way[0], (way[0] + way[1]) / 2, way[1]);
            fight.Play(1);
            Assert.Equal(step + 1, Step);
            Assert.Equal(step + 1, heard.Count(sound => sound == "guide_done"));
        }
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void The_hand_keeps_away_from_a_finger_and_finds_its_place_anew_in_another_window()
    {
        using var fight = new Fight("1-1", new Dictionary<string, int>());
        InputQueue.Resize(1920, 1080);
        WaitForHand(fight);
        var before = Shown();
        // The new shape moves the card and the place on the screen, so the panel must close at
        // first. The finger then held down for five seconds must keep it closed, and only after
        // lifting may it return, pointing elsewhere.
        InputQueue.Resize(1440, 1080);
        fight.Wait(FramesPerSecond / 4);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel));
        InputQueue.PutFinger(1, new(400));
        fight.Wait(5 * FramesPerSecond);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel));
        InputQueue.LiftFinger(1);
        WaitForHand(fight);
        Assert.NotEqual(before.To, Shown().To);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void The_guide_leaves_a_level_that_begins_anew()
    {
        using var fight = new Fight("1-1", new Dictionary<string, int>());
        var level = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        // The enemies are held back until the player has built.
        Fight.WaitFor("the guide", () => !level.AutoStartCombat);
        fight.Restart();
        // This reads the system that was fetched before the restart. The guide had switched its
        // automatic start off and must have switched it on again when leaving.
        Assert.True(level.AutoStartCombat);
        WaitForHand(fight);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void No_step_is_lost_by_waiting_wild_taps_other_windows_and_sudden_ends()
    {
        // Carries the progress from one fight to the next. Each round ends its fight abruptly and
        // begins a new one with what the player data held at that moment.
        var steps = new Dictionary<string, int>();
        for (var step = 0; step < Victory; step++)
        {
            using var fight = new Fight("1-1", steps);
            WaitForFight(fight);
            Follow(fight, step);
            if (step < Lessons.Length)
                WaitForHand(fight);
            Annoy(fight);
            // The wild taps may happen to fulfil a lesson, so the step may have risen, but it must
            // not have fallen.
            Assert.InRange(Step, step, Victory);
            // `Follow` can reach at most step 4, the number of lessons, since the step after that
            // takes a victory. So round 3 goes on to 4, and round 4 stays there.
            Follow(fight, Math.Min(step + 1, Lessons.Length));
            Assert.Empty(fight.Errors);
            steps = new()
            {
                [NoviceGuideBehaviorManager.GuideStepKey] = Step,
                [NoviceGuideBehaviorManager.GuideStepCursor(FirstTalk)] = 1,
            };
        }
    }

    [Fact]
    public void The_light_is_shown_in_any_step_but_only_when_it_is_full_and_would_strike_several()
    {
        using var fight = new Fight("1-1", new Dictionary<string, int>());
        // The light doesn't charge before two towers are built, so the first two lessons are done
        // beforehand.
        Follow(fight, 2);
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        fight.ChargeLight();
        var end = fight.Seconds + 5;
        // With a full light but no enemies, no hand may point at it for five seconds. `IsPointing`
        // comes after the check and taps other hands away, as they would stop the clock by which
        // the five seconds are measured.
        fight.PlayUntil(() =>
        {
            fight.Enemies.ForEach(fight.Remove);
            Assert.False(IsPointingAtLight(fight));
            IsPointing(fight);
            return fight.Seconds > end;
        }, 10);
        // Two enemies are still too few. The same wait is repeated with three, and then the hand
        // must come.
        SpawnPack(fight, bastion.Place, 2);
        end = fight.Seconds + 1;
        fight.PlayUntil(() =>
        {
            Assert.False(IsPointingAtLight(fight));
            IsPointing(fight);
            return fight.Seconds > end;
        }, 10);
        SpawnPack(fight, bastion.Place, 3);
        fight.PlayUntil(() =>
        {
            // This has to be asked before `IsPointing`, which would tap away the very hand that is
            // awaited.
            if (IsPointingAtLight(fight))
                return true;
            IsPointing(fight);
            return false;
        }, 10);
        fight.Wait(FramesPerSecond);
        fight.Touch(Journey.See(Shown().From!));
        // The light's power falls below 10 only if the touch has really set it off.
        fight.PlayUntil(() => fight.Get<EntityResources>(bastion.Entity).Mp < 10, 2);
        Assert.Empty(fight.Errors);
    }

    [Theory]
    [InlineData(null)]
    [InlineData(0f)]
    [InlineData(200f)]
    public void The_advice_to_wait_with_the_light_ends_with_any_touch_or_by_itself_and_no_touch_wastes_it(float? drag)
    {
        // Here the light is the one thing about which the player has not been told.
        using var fight = new Fight("1-2", Fight.ToldBut(GuideMarks.Light));
        fight.PlayUntil(() => fight.Seconds > 4, 8);
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        fight.ChargeLight();
        WaitForHand(fight);
        fight.Wait(FramesPerSecond);
        var light = Journey.See(Shown().From!);
        // No value means that nobody touches the screen, 0 a plain tap on the light, and 200 a
        // drag of that many pixels to the left. Without a touch the advice must stay for three
        // seconds and then end by itself.
        if (drag is { } way)
        {
            fight.Touch(light, light - new float2(way, 0));
            // Nor does the rest of a double tap.
            fight.Wait(FramesPerSecond / 5);
            fight.Touch(light);
        }
        else
        {
            fight.Wait(3 * FramesPerSecond);
            Assert.True(fight.Shows(UIDefines.NewGuidePanel));
            Fight.WaitFor("the end of the advice", () => !fight.Shows(UIDefines.NewGuidePanel));
        }
        fight.Play(2);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel));
        // The light is still full, so neither the first touch nor the tap shortly after it has set
        // it off.
        Assert.Equal(100, fight.Get<EntityResources>(bastion.Entity).Mp);
        SpawnPack(fight, bastion.Place, 3);
        Fight.WaitFor("the right moment", () => IsPointingAtLight(fight));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Whoever_drags_a_card_as_the_advice_about_the_light_comes_up_plays_it()
    {
        using var fight = new Fight("1-2", Fight.ToldBut(GuideMarks.Light));
        fight.PlayUntil(() => fight.Seconds > 4, 8);
        fight.SetEnergy(12);
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        fight.ChargeLight();
        WaitForHand(fight);
        // Only two frames pass after the panel has come up, so the finger goes down before anybody
        // could have read it.
        fight.Wait(2);
        var card = fight.Slot(0);
        // The place is sought from the bastion on, and only where its screen point lies left of
        // 1600 and between 400 and 900 in height. A point outside might be covered by the screen's
        // controls or lie beyond its edge.
        var place = fight.Hand.FindPlace(0, bastion.Place, place => Fight.See(place) is { X: < 1600, Y: > 400 and < 900 });
        fight.Touch(card, (card + Fight.See(place!.Value)) / 2, Fight.See(place.Value));
        fight.Play(1);
        // Exactly one unit has been built, so the drag went through to the card although the panel
        // was open.
        Assert.Single(fight.World.FindSystem<CombatMapMainSystem>()!.PropDic);
        // He had no time to read it.
        WaitForHand(fight);
        Assert.Equal("console/light", Shown().From!.Key);
        Assert.False(IsPointingAtLight(fight));
        Assert.Empty(fight.Errors);
    }

    /// <summary>The light is worth it from three enemies on.</summary>
    private static void SpawnPack(Fight fight, float3 bastion, int count)
    {
        // The enemies stand in a row ten units beside the bastion, one unit apart along Z: offsets
        // 0, 1 and 2 for a pack of three.
        for (var enemy = 0; enemy < count; enemy++)
            fight.Spawn(Runner, bastion + new float3(-10, 0, enemy));
    }

    [Fact]
    public void Whoever_has_never_used_the_light_is_shown_it_in_later_levels_until_he_uses_it()
    {
        using var fight = new Fight("1-2", Fight.ToldBut(GuideMarks.Light));
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        SpawnPack(fight, fight.Units.Find(unit => unit.Kind == Bastion).Place, 3);
        fight.Play(0.5f);
        fight.ChargeLight();
        // Nobody tells him to wait for enemies who are there.
        WaitForHand(fight);
        Assert.True(IsPointingAtLight(fight));
        // The hand is tapped away twice without using the light, and it must come back each time.
        // Only using the light sets its mark to 1, after which a full light brings up no panel for
        // 20 seconds.
        for (var time = 0; time < 2; time++)
        {
            Fight.WaitFor("the light", () => IsPointingAtLight(fight));
            fight.Wait(FramesPerSecond);
            fight.TapBeside();
            fight.Play(0.5f);
        }
        Fight.WaitFor("the light", () => IsPointingAtLight(fight));
        fight.Wait(FramesPerSecond);
        fight.Touch(Journey.See(Shown().From!));
        fight.PlayUntil(() => PlayerDataManger.Instance.GetInt(LightKey) == 1, 2);
        fight.ChargeLight();
        fight.Play(20);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_tap_on_a_tower_takes_no_supply()
    {
        var key = NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Supply);
        using var fight = new Fight("1-1", Fight.ToldBut(GuideMarks.Supply));
        fight.PlayUntil(() => fight.Seconds > 4, 8);
        fight.PlayCard(BoltTower / 10, new(6, 5));
        fight.Play(1);
        // The finger goes to a point one unit above the tower's foot, so that it meets its body.
        // The mark for the supply must stay at 0, as nothing was taken.
        fight.Touch(Fight.See(fight.Units.Find(unit => unit.Kind == BoltTower / 10).Place + new float3(0, 1, 0)));
        fight.Play(1);
        Assert.Equal(0, PlayerDataManger.Instance.GetInt(key));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Whoever_pauses_begins_anew_or_is_defeated_while_the_light_is_full_has_not_used_it()
    {
        using var fight = new Fight("1-1", Fight.ToldBut(GuideMarks.Light));
        Fill();
        fight.Screen.OnClicked("SettingBtn");
        fight.Wait(10 * FramesPerSecond);
        Assert.Equal(0, PlayerDataManger.Instance.GetInt(LightKey));
        fight.Screen.OnClicked("ContinueBtn");
        // What he has read before isn't told again.
        fight.Play(3);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel));
        fight.Restart();
        Fill();
        // The bastion is looked up only now, because the restart has replaced the units of the
        // first fight.
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        fight.Spawn(Runner, bastion.Place - new float3(2, 0, 0));
        // With one hit point left and a runner beside it, the bastion falls at the first blow. The
        // light is full at that moment, and its loss by defeat must not be stored as use.
        fight.SetHp(bastion, 1);
        fight.PlayUntil(() => fight.Status == CombatStatus.End, 10);
        Assert.Equal(0, PlayerDataManger.Instance.GetInt(LightKey));
        Assert.Empty(fight.Errors);

        // Brings the fight to the point where the light is full and its hand has been shown and
        // tapped away unused. It is needed again after the restart, which begins with an empty
        // light.
        void Fill()
        {
            fight.PlayUntil(() => fight.Seconds > 4, 8);
            fight.ChargeLight();
            WaitForHand(fight);
            fight.Wait(FramesPerSecond);
            fight.TapBeside();
            fight.Play(1);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whoever_has_never_taken_a_supply_is_shown_the_ring_when_one_lies_there(bool isOnHisOwn)
    {
        const string supply = "console/supply";
        var key = NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Supply);
        using var fight = new Fight("1-2", Fight.ToldBut(GuideMarks.Supply));
        if (!isOnHisOwn)
        {
            // He is busy with something else until the supply has come by itself.
            Defend(() => fight.Shows(UIDefines.NewGuidePanel));
            // The finger held in the corner keeps the guide from showing its hand until the supply
            // is gone. After it is lifted, the hand must return for the next supply.
            InputQueue.PutFinger(1, new(2));
            Defend(() => !Find(supply, out _));
            InputQueue.LiftFinger(1);
            Defend(() => fight.Shows(UIDefines.NewGuidePanel));
            fight.Wait(FramesPerSecond);
        }
        Defend(() => Find(supply, out _));
        Find(supply, out var ring);
        // The ring is touched at its middle, given in screen points. This is what stores the mark,
        // and the next supply must then lie there without any hand.
        fight.Touch(ScreenSpace.ToScreen(ring!, ring!.Rect.Center));
        fight.PlayUntil(() => PlayerDataManger.Instance.GetInt(key) == 1, 2);
        Defend(() => Find(supply, out _));
        fight.Play(2);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel));
        Assert.Empty(fight.Errors);

        // Wraps `PlayUntil` and heals the bastion at each check, because no towers are built and
        // it would fall before a supply comes.
        void Defend(Func<bool> isReached) => fight.PlayUntil(() =>
        {
            fight.Heal(Bastion);
            return isReached();
        }, 40);
    }

    [Fact]
    public void Whoever_sees_golden_stars_for_the_first_time_learns_what_they_are_for()
    {
        const int lancer = 2011, fullFury = 1000;
        using var fight = new Fight("1-2", Fight.ToldBut(GuideMarks.Fury));
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        var hero = fight.Build(lancer, new(7, 5)).Entity;
        // The hero's level is raised before his fury is filled, so the guide meets him in this
        // state from the start.
        fight.World.EntityManager.Set(hero, new EntityLevel(2));
        Enrage();
        var end = fight.Seconds + 3;
        fight.PlayUntil(() =>
        {
            // Against nobody it would be wasted.
            fight.Enemies.ForEach(fight.Remove);
            Assert.False(fight.Shows(UIDefines.NewGuidePanel));
            return fight.Seconds > end;
        }, 10);
        WaitForHand(fight);
        fight.Wait(FramesPerSecond);
        // Whoever is busy with something else taps it away unread, and sees it again.
        fight.TapBeside();
        fight.PlayUntil(() => !fight.Shows(UIDefines.NewGuidePanel), 2);
        WaitForHand(fight);
        fight.Wait(FramesPerSecond);
        var place = Journey.See(Shown().From!);
        fight.Touch(place);
        // Two touches in the same place make a double tap, and the fury dropping below its full
        // value shows that it was spent. Filled again, it must not bring the advice back.
        fight.Touch(place);
        fight.PlayUntil(() => fight.Get<EntityResources>(hero).Fury < fullFury, 2);
        Enrage();
        fight.Play(10);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel));
        Assert.Empty(fight.Errors);

        // Replaces only the fury and keeps the hero's other resources as they are.
        void Enrage() => fight.World.EntityManager.Set(hero, fight.Get<EntityResources>(hero) with { Fury = fullFury });
    }

    [Fact]
    public void People_speak_before_a_level_and_again_when_its_last_enemy_has_fallen()
    {
        // The numbers of the two talks, under which the player data keeps whether they have been
        // told.
        const int before = 210, after = 220;
        using var fight = new Fight("1-6", new Dictionary<string, int>
        {
            [NoviceGuideBehaviorManager.GuideStepKey] = 99,
            [NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Buttons)] = GuideMarks.Open,
            [NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Victory)] = 99,
        });
        ReadSlowly(fight);
        fight.PlayUntil(() => fight.Enemies.Count > 0, 30);
        Slay(fight);
        fight.WaitForScreen(UIDefines.DialogPanel);
        fight.Wait(5 * FramesPerSecond);
        // The result must hold back while people are talking, even if nobody taps for five
        // seconds.
        Assert.False(fight.Shows(UIDefines.CombatComplete));
        Fight.WaitFor("the result", () => !IsTalking(fight) && fight.Shows(UIDefines.CombatComplete));
        // A tap leads on from what was won. Nobody talks while that is read.
        Fight.WaitFor("the way home", () =>
        {
            fight.TapBeside();
            return Find("result/home", out _);
        });
        fight.Wait(5 * FramesPerSecond);
        Assert.False(fight.Shows(UIDefines.DialogPanel) || fight.Shows(UIDefines.ChapterEnd));
        Find("result/home", out var home);
        fight.Touch(ScreenSpace.ToScreen(home!, home!.Rect.Center));
        // It was the last level of its chapter, which ends with a story. The first tap shows all of it at once.
        fight.WaitForScreen(UIDefines.ChapterEnd);
        fight.Wait(2 * FramesPerSecond);
        fight.TapBeside();
        fight.Wait(FramesPerSecond);
        Assert.True(fight.Shows(UIDefines.ChapterEnd));
        Assert.Equal("Combat", SceneManager.Instance!.FocusScene!.Name);
        fight.TapBeside();
        Fight.WaitFor("the city", () => SceneManager.Instance.FocusScene!.Name == "City");
        Assert.True(IsTold(before) && IsTold(after));
        // In the city no ended level may be remembered any more, or its story could be told a
        // second time.
        Assert.Equal(0, GuideMarks.GetEndedLevel(SceneManager.Instance.FocusScene!));
        Assert.Empty(fight.Errors);

        static bool IsTold(int talk) => PlayerDataManger.Instance.GetInt(NoviceGuideBehaviorManager.GuideStepCursor(talk)) == 1;
    }

    /// <summary>The institute costs 200 coins, its first study 100, and its second storey 800.</summary>
    [Theory]
    [InlineData(6, 0, 300)]
    [InlineData(10, 0, 100)]
    [InlineData(12, 0, 0)]
    [InlineData(12, 1, 800)]
    [InlineData(12, 2, 800)]
    public void A_victory_leaves_the_coins_that_the_guide_asks_for_next(int step, int institute, int coins)
    {
        using var fight = new Fight("1-2", new Dictionary<string, int>
        {
            [NoviceGuideBehaviorManager.GuideStepKey] = step,
            [NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Institute)] = institute,
        });
        // At step 6 both the institute and its first study lie ahead: 200 + 100 = 300. At step 10
        // only the study is left, so 100. At step 12 the institute's own mark decides: 0 asks for
        // nothing, 1 and 2 for the 800 of the second storey.
        Assert.Equal(coins, GuideMarks.CountNeededCoins(fight.World));

        // His cards have experience for more levels than he can pay.
        var items = fight.World.Require<ItemDataManager>();
        var cards = fight.World.Require<CardDataManager>();
        items.AddItem(ItemIds.Coin, 1000, true);
        // Every card in the formation gets plenty of experience, so that paying out would use up
        // the coins if nothing held the needed sum back.
        foreach (var card in cards.GetSelectedFormationIds())
            items.AddItem(cards[card]!.CardBaseInfo.ExpID, 1000, true);
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.PayOut();
        // Only the lower bound is checked, because how much the cards cost doesn't matter here.
        Assert.True(items.GetItemNum(ItemIds.Coin) >= coins);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Whoever_wins_again_is_told_once_that_he_can_go_on()
    {
        var steps = new Dictionary<string, int>
        {
            [NoviceGuideBehaviorManager.GuideStepKey] = 99,
            [NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Buttons)] = GuideMarks.Open,
        };
        using var fight = new Fight("1-2", steps);
        Win(fight);
        // A tap leads on from what was won.
        Fight.WaitFor("the way on", () =>
        {
            fight.TapBeside();
            return Find("result/next", out _);
        });
        WaitForHand(fight);
        Assert.Equal("result/next", Shown().From!.Key);
        fight.Wait(FramesPerSecond);
        fight.TapBeside();
        fight.Wait(20 * FramesPerSecond);
        Assert.False(fight.Shows(UIDefines.NewGuidePanel) || fight.Shows(UIDefines.DialogPanel));
        // The mark must be exactly one above `Open`: the advice was given once, and the 20 seconds
        // after it was tapped away brought no other.
        Assert.Equal(GuideMarks.Open + 1, PlayerDataManger.Instance.GetInt(NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Victory)));
        Assert.Empty(fight.Errors);
    }

    private static string LightKey => NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Light);

    /// <summary>
    /// Read from the player data on each call, so it is also up to date after taps that advanced
    /// the guide unnoticed.
    /// </summary>
    private static int Step => PlayerDataManger.Instance.GetInt(NoviceGuideBehaviorManager.GuideStepKey);

    /// <summary>What the guide's panel points at.</summary>
    private static UiNoviceMaskInfo Shown() => (UiNoviceMaskInfo)City.Screen<NewGuidePanelView>(UIDefines.NewGuidePanel).Parameter!;

    /// <summary>Without a hand, the guide only says what the light is good for.</summary>
    private static bool IsPointingAtLight(Fight fight) => fight.Shows(UIDefines.NewGuidePanel)
        && Shown() is { From.Key: "console/light" } info && info.Flags.HasFlag(UiNoviceMaskFlags.ShowHandle);

    /// <summary>
    /// True only for a part that is registered under this key and visible at present. Callers use
    /// `area` only once that has been established.
    /// </summary>
    private static bool Find(string key, out RectTransform? area) =>
        UniqueObjectQuery.Instance.GetComponent(key, out area) && area.GameObject.IsActiveInHierarchy;

    private static void WaitForFight(Fight fight) =>
        Fight.WaitFor("the fight", () => !IsTalking(fight) && fight.Status == CombatStatus.Combat);

    /// <summary>Takes long over what people say before the fight, which begins in the same moment as for everybody else.</summary>
    private static void ReadSlowly(Fight fight)
    {
        Fight.WaitFor("a talk", () => fight.Shows(UIDefines.DialogPanel));
        fight.Wait(20 * FramesPerSecond);
        WaitForFight(fight);
        // The clock stands at about 3 although 20 seconds were spent on the talk, so reading has
        // cost the player none of the fight's time.
        Assert.Equal(3, fight.Seconds, 0.1);
    }

    /// <summary>
    /// Does nothing for some time, then taps and drags all over windows of all shapes. After that all can be touched again.
    /// </summary>
    private static void Annoy(Fight fight)
    {
        fight.Wait(8 * FramesPerSecond);
        fight.Heal(Bastion);
        // The step seeds the random numbers, so the same step gets the same taps in each run and a
        // failure can be repeated.
        var chance = new Random(Step);
        foreach (var (width, height) in new[] { (2400, 1080), (1440, 1080), (1280, 720), (1920, 1080) })
        {
            InputQueue.Resize(width, height);
            for (var tap = 0; tap < 12; tap++)
            {
                InputQueue.PutFinger(1, Somewhere());
                fight.Wait(2);
                InputQueue.MoveFinger(1, Somewhere());
                fight.Wait(2);
                InputQueue.LiftFinger(1);
                fight.Wait(2);
            }
            // The bonds may have come up, for which the fight stops.
            fight.Screen.OnClicked("FettersClick");
            fight.Wait(3 * FramesPerSecond);
            fight.Heal(Bastion);

            // The points are drawn within the present window, so they change their range with each
            // new size.
            float2 Somewhere() => new(chance.Next(width), chance.Next(height));
        }
        // Taps go on until neither panel is open. One tap may not be enough, since one panel can
        // follow another.
        fight.PlayUntil(() =>
        {
            fight.TapBeside();
            return !fight.Shows(UIDefines.NewGuidePanel) && !fight.Shows(UIDefines.DialogPanel);
        }, 20);
        // These switches can be turned off while a panel is shown. With the panels gone, all must
        // be on again, or the player could no longer tap, pinch or move the view.
        Assert.True(UiEventSystem.Enabled && Touches.MultiTouchEnabled && CameraManager.Instance!.AllowChange);
    }

    /// <summary>Does what the guide says until it is at this step.</summary>
    private static void Follow(Fight fight, int step)
    {
        // The loop looks every six frames. Its time limit counts in seconds of the fight, which
        // stand still while a panel is open, so long talks don't use it up.
        for (var end = fight.Seconds + Longest; Step < step; fight.Wait(6))
        {
            Assert.True(fight.Seconds < end,
                $"The guide stays at step {Step}, with {string.Join(", ", fight.Hand.Slots.Select(card => card?.Id))} in the hand.");
            // Talk and hand are asked first, and each is tapped away if open. A card is played
            // only on a pass that finds neither, and only while lessons are left.
            if (!IsTalking(fight) && !IsPointing(fight) && Step < Lessons.Length)
                Play(fight, Lessons[Step]);
        }
    }

    private static void WaitForHand(Fight fight) =>
        Fight.WaitFor("the guide's hand", () => !IsTalking(fight) && fight.Shows(UIDefines.NewGuidePanel));

    /// <summary>Whoever talks is tapped away.</summary>
    private static bool IsTalking(Fight fight) => TapAway(fight, UIDefines.DialogPanel);

    /// <summary>The hand is tapped away, since the fight stands still meanwhile.</summary>
    private static bool IsPointing(Fight fight) => TapAway(fight, UIDefines.NewGuidePanel);

    /// <summary>
    /// Returns whether the panel was open before the tap, not whether it is now. So a condition
    /// with `!IsTalking` holds at the earliest on the pass after the last tap.
    /// </summary>
    private static bool TapAway(Fight fight, UIKey screen)
    {
        var isOpen = fight.Shows(screen);
        if (isOpen)
            fight.TapBeside();
        return isOpen;
    }

    private static void Win(Fight fight)
    {
        Slay(fight);
        Fight.WaitFor("the result", () => !IsTalking(fight) && fight.Shows(UIDefines.CombatComplete));
    }

    private static void Slay(Fight fight) => fight.PlayUntil(() =>
    {
        // The hand has to go on each pass, because the fight stands still under it. Enemies are
        // removed as soon as they appear, so the last wave ends the level.
        IsPointing(fight);
        fight.Enemies.ForEach(fight.Remove);
        return fight.Status == CombatStatus.End;
    }, Longest);

    private static void Play(Fight fight, (int Card, int2 Place) lesson)
    {
        // Tries each slot that holds the lesson's card until one is accepted. If the card isn't in
        // the hand or the move is refused, nothing happens, and `Follow` tries again six frames
        // later.
        for (var slot = 0; slot < Hand.SlotCount; slot++)
        {
            if (fight.Hand.Slots[slot]?.Id == lesson.Card && fight.Hand.Play(slot, lesson.Place) == CardPlay.Played)
                return;
        }
    }
}
