/*
 * Plays through the guide that leads a new player around his city, and checks when it points, what
 * it points at, when it keeps quiet and how it survives interruptions. A test starts a City from
 * stored guide steps, arranges goods, buildings and levels, and then lets time pass while taps go
 * in through InputQueue. WaitForHint and FollowHand drive the guide, Shown reads its panel's
 * current target, and ExpectPeace proves silence over a span of play. Progress is read back
 * through Step and StepOf from the PlayerDataManger singleton, and open screens through static
 * members of City, so both describe whichever city is running. Hints exist only after play has
 * advanced, so a test must wait for the panel before it calls Shown.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Objects;
using Framework.App;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

/// <summary>The guide through the city, for a player who has just won his first fight.</summary>
public sealed class CityGuideTests
{
    /// <summary>
    /// Goods by item id. They are the currency of most tests: which of them the player has or lacks
    /// decides whether the guide points at the work itself or at a source of goods.
    /// </summary>
    private const int Steel = 30003, Stone = 30004, Coin = 4001;
    /// <summary>
    /// Ids of standing buildings are the type times 100 plus a level, and a ruin has 99 in the
    /// place of the level: 1001099 is the ruin of type 10010. Institute is a bare type, so its
    /// first storey is Institute * 100 + 1 = 1014001, and its first building site Institute * 100 =
    /// 1014000.
    /// </summary>
    private const int SteelRuin = 1001099, StoneRuin = 1002099, PowerRuin = 1003099, Institute = 10140;
    private const int FirstStudy = 1001, LaterStudy = 1007;
    private const int BoltTower = 2001, Mortar = 2002, ArcTower = 2003, PulseTower = 2005, Bulwark = 2006, Lancer = 2011;
    /// <summary>
    /// Full ids at level 1, usable as an index into the city. SteelWorks shares its type with
    /// SteelRuin, 10010, so it can be looked up only once the repair of that ruin has been
    /// finished.
    /// </summary>
    private const int SteelStore = 1005001, SteelWorks = 1001001, Heap = 1013101;

    /// <summary>
    /// Turns seconds into the frames that City.Wait counts: 20 * FramesPerSecond is 1200 frames.
    /// </summary>
    private const int FramesPerSecond = 60;

    /// <summary>
    /// Levels are numbered in sequence, so this is two after the first. The shop and the boost stay
    /// locked until this level is won, which makes it the border between AtOnce and Later.
    /// </summary>
    private const int ThirdLevel = LevelDataManger.FirstLevel + 2;

    /// <summary>They say what the shop and the boost are good for.</summary>
    private const int ShopTalk = 162, BoostTalk = 163;

    /// <summary>It asks for the card of the first victory.</summary>
    private const int FormationTalk = 150;

    /// <summary>It tells of the second storey of the institute.</summary>
    private const int StoreyTalk = 170;

    /// <summary>
    /// City functions that must be open again once step 11 is done, before the third level is won.
    /// Tests lock them together with Later to begin like a newcomer.
    /// </summary>
    private const CityOperationFunctionStatus AtOnce =
        CityOperationFunctionStatus.WorkerFunction | CityOperationFunctionStatus.LevelFunction
        | CityOperationFunctionStatus.GroupFunction | CityOperationFunctionStatus.BuildFunction | CityOperationFunctionStatus.TaskFunction;

    /// <summary>
    /// City functions that open only after the third victory. HasFunction is asked for combined
    /// flags, so AtOnce | Later stands for the fully opened city.
    /// </summary>
    private const CityOperationFunctionStatus Later = CityOperationFunctionStatus.ShopFunction | CityOperationFunctionStatus.BoostFunction;

    /// <summary>
    /// Read anew from the player's data at each use, so it can be polled inside a wait. The main
    /// guide stores the step it is at: it is still 6 while step 6 is asked for, and greater once
    /// that is done.
    /// </summary>
    private static int Step => PlayerDataManger.Instance.GetInt(NoviceGuideBehaviorManager.GuideStepKey);

    /// <summary>
    /// Side guides and talks have a cursor of their own beside the main step. Zero means not yet
    /// told, and a talk that has been heard leaves a value above zero.
    /// </summary>
    private static int StepOf(int guide) => PlayerDataManger.Instance.GetInt(NoviceGuideBehaviorManager.GuideStepCursor(guide));

    /// <summary>
    /// Walks the main guide from step 5 to 12. Expect disturbs the steps 6 to 11 before obeying:
    /// the hint is tapped away, the screen resized and the game killed, and the same step must come
    /// back without its talk. A new step in this range needs its own Expect here, or the walk stops
    /// at the wrong number.
    /// </summary>
    [Fact]
    public void Each_step_comes_again_until_it_is_done_whatever_the_player_does_meanwhile()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 5 });
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).LockFunction(AtOnce | Later);
        foreach (var item in new[] { Steel, Stone, Coin })
            city.Give(item, 500);
        // Starting from 5, the guide has to move on to 6 by itself, since WaitForHint accepts the
        // panel only when Step is exactly 6.
        Expect(city, 6, () => FollowHand(city, () => Step > 6));
        Assert.True(GuideMarks.HasButtons(city.World));
        // Nothing is tapped for this step. Finishing the work that step 6 began is what completes
        // it.
        Expect(city, 7, city.Finish);
        // Whoever has left a hint open for long isn't shown the next one as soon as he taps it away.
        City.Wait(20 * FramesPerSecond);
        Assert.True(City.Shows(UIDefines.NewGuidePanel));
        TapBeside(city);
        City.Wait(FramesPerSecond);
        Assert.False(City.Shows(UIDefines.NewGuidePanel));
        // Two repairs must be finished one after the other before step 8 counts as done, so the
        // action does both and leaves it to Expect to wait for the step to change.
        Expect(city, 8, () =>
        {
            Assert.True(city.Repair(StoneRuin));
            city.Finish();
            Assert.True(city.Repair(PowerRuin));
            city.Finish();
        });
        Expect(city, 9, () => FollowHand(city, () => Step > 9));
        // The institute begun in step 9 has to be finished before a study can start. The 15
        // seconds afterwards give the first study time to run.
        Expect(city, 10, () =>
        {
            city.Finish();
            Assert.True(city.Study(FirstStudy));
            city.Play(15);
        });
        // Step 11 asks for a card to be put into the formation, which is possible only if the
        // player owns one that isn't in it yet.
        city.Find<CardDataManager>().UnlockHero([Bulwark]);
        Expect(city, 11, () => FollowHand(city, () => city.Find<CardDataManager>().CheckCardIsInFormation(Bulwark)));
        Assert.Equal(12, Step);
        City.Screen<NewCardFormationPanelView>(UIDefines.NewCardFormationPanel).CloseWindow();
        // The formation screen was closed first, because the functions are announced in the city.
        // The shop must still be locked at this point, or the next check after the third level
        // would prove nothing.
        city.PlayUntil(() => CityMainUIView.HasFunction(AtOnce), 20);
        Assert.False(CityMainUIView.HasFunction(CityOperationFunctionStatus.ShopFunction));
        city.Find<LevelDataManger>().PassLevel(ThirdLevel - 1, [true]);
        city.Find<LevelDataManger>().PassLevel(ThirdLevel, [true]);
        // Restarts the game with no time gone by, so the later functions must open from saved
        // level progress and not from an event that was seen live.
        city.Die(TimeSpan.Zero);
        city.PlayUntil(() => CityMainUIView.HasFunction(AtOnce | Later), 20);
        FollowHand(city, () => StepOf(ShopTalk) > 0 && StepOf(BoostTalk) > 0);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Step 11 must be passed without a hint if winning has already filled the formation. The
    /// player then removes Bulwark himself, and neither the guide nor the next victory may put it
    /// back.
    /// </summary>
    [Fact]
    public void Won_cards_come_along_and_so_does_the_one_that_the_player_was_to_choose_but_never_did()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 11 });
        var cards = city.Find<CardDataManager>();
        // Plays the first two levels only. The third is fought separately below, so that the
        // removal of the card falls between two victories.
        for (var level = LevelDataManger.FirstLevel; level < ThirdLevel; level++)
            city.EnterFight(level).PayOut();
        Assert.Equal([BoltTower, Mortar, PulseTower, Lancer, Bulwark, ArcTower], cards.GetSelectedFormationIds());
        // Whoever sends it away means it.
        cards.RemoveFromFormation(Bulwark);
        city.EnterFight(ThirdLevel).PayOut();
        // Locks the functions while the player is still in the fight. They have to be opened on
        // his return, as the check of HasFunction at the end shows.
        CityMainUIView.LockCityFunction(AtOnce | Later);
        city.LeaveFight();
        // Nobody asks for what is done: all that is left to say is what the shop and the boost are good for.
        city.Give(ItemIds.Battery, 1);
        city.PlayUntil(() =>
        {
            // Checked in each round of the wait, not only at the end, so a hint that comes up and
            // vanishes again in between also fails the test.
            Assert.False(City.Shows(UIDefines.NewGuidePanel));
            if (City.Shows(UIDefines.DialogPanel))
                TapBeside(city);
            return StepOf(ShopTalk) > 0 && StepOf(BoostTalk) > 0;
        }, 60);
        // The main guide went from 11 to 12 by itself, and the talk that asks for the first card
        // was never held, so its cursor is still 0.
        Assert.Equal((12, 0), (Step, StepOf(FormationTalk)));
        Assert.DoesNotContain(Bulwark, cards.GetSelectedFormationIds());
        Assert.True(CityMainUIView.HasFunction(AtOnce | Later));
        Assert.Empty(city.Errors);
    }

    /// <summary>His city was saved when the guide still kept the map from him.</summary>
    [Theory]
    [InlineData(5)]
    [InlineData(6)]
    [InlineData(7)]
    [InlineData(8)]
    [InlineData(9)]
    [InlineData(10)]
    [InlineData(11)]
    [InlineData(12)]
    public void Whoever_has_spent_everything_reaches_the_next_fight(int step)
    {
        // Begins at any step from 5 to 12 with energy and nothing else. Whatever the guide would
        // like to be paid for, the way to the map has to stay open.
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = step });
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).LockFunction(AtOnce | Later);
        city.Give(ItemIds.Energy, 300);
        Assert.Equal((0, 0, 0), (city.Items.GetItemNum(Steel), city.Items.GetItemNum(Stone), city.Items.GetItemNum(Coin)));
        // Comes back with no time passed, so the city is built up again from the saved step and
        // the locks set above.
        city.ComeBack(TimeSpan.Zero);
        City.WaitFor("the map", () =>
        {
            // Once another scene has taken over, the map must be open and its loading screen gone.
            // Checking the panel alone would let the click on the fight come while loading still
            // covers it.
            if (SceneManager.Instance!.FocusScene!.Name != "City")
                return City.Shows(UIDefines.ChapterLevelMapPanel) && !City.Shows(UIDefines.CombatLoading);
            if (City.Shows(UIDefines.DialogPanel))
                Tap(new(960, 1060));
            else if (IsUniqueUIActive.IsActive("city/map")
                && UniqueObjectQuery.Instance.GetComponent<RectTransform>("city/map", out var map))
                Tap(ScreenSpace.ToScreen(map!, map!.Rect.Center));
            // Touches wait for each other.
            City.Wait(4);
            return false;
        });
        City.Wait(FramesPerSecond);
        City.Screen<ChapterLevelMapPanelView>(UIDefines.ChapterLevelMapPanel).OnClicked("BattleBtn");
        City.WaitFor("the fight", () =>
        {
            // Starting the fight may first bring up a question. It is answered with OK as often as
            // it appears, until the combat scene reports that it runs.
            if (City.Shows(UIDefines.CommonConfirmWithFunctionPanel))
                City.Screen<CommonConfirmWithFunctionPanelView>(UIDefines.CommonConfirmWithFunctionPanel).OnClicked("OK");
            return SceneManager.Instance!.FocusScene is { Name: "Combat", runner.Started: true };
        });
        // The map must have chosen the second level, the one after the first victory, at every
        // starting step.
        Assert.Equal(ThirdLevel - 1, SceneManager.Instance!.FocusScene!.FindComponent<LevelDataManger>(true)!.NowChapterLevelID);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Step 9 asks for the institute, and steel is what the player lacks. The circumstances change
    /// one after another, and the hint must name a new source each time: a sure victory, the heap,
    /// a possible victory, the shop, a finished task and at last the works. The order matters,
    /// since a source that comes up later has to win over those that are still open.
    /// </summary>
    [Fact]
    public unsafe void Whoever_lacks_goods_is_shown_where_they_are_before_he_is_asked_to_pay()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 9 });
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).LockFunction(Later);
        // Everything but steel is at hand. Energy belongs to it, because the guide doesn't send
        // anybody to a fight that he can't begin.
        foreach (var item in new[] { Stone, Coin, ItemIds.Energy })
            city.Give(item, 500);
        // The next victory pays it for sure, and those after the third level don't.
        ExpectNotice(TipIds.FindInFight);
        for (var level = LevelDataManger.FirstLevel; level <= ThirdLevel; level++)
            city.Find<LevelDataManger>().PassLevel(level, [true]);
        ExpectNotice(TipIds.FindInHeap);
        // The two repairs take up the workers, so the heap drops out and a fight that only might
        // bring steel is the best that is left.
        Assert.True(city.Repair(SteelRuin) && city.Repair(StoneRuin));
        ExpectNotice(TipIds.FindPerhapsInFight);
        Assert.Equal("city/map", Shown().Key);
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).UnlockFunction(Later);
        ExpectNotice(TipIds.FindInShop);
        Assert.Equal("city/shop", Shown().Key);
        // Its reward holds steel.
        var study = city.Find<TaskDataManager>()[105]!;
        // Marks the task as unlocked and done, with its reward still to be taken. The shop is open
        // by now, and the task has to be preferred to it.
        study.Unlock = study.IsDone = true;
        ExpectNotice(TipIds.FindInTasks);
        Assert.Equal("city/tasks", Shown().Key);
        // Ends the repairs, which turns the ruin into the works that the next line looks up.
        city.Finish();
        // Writes the stock straight into the entity instead of waiting for production. 150 is
        // checked again below as exactly the steel that the player then holds.
        city.World.Values->Accessor.Get<WarehouseEntity>(city[SteelWorks])->CurrentStorage = 150;
        ExpectNotice(TipIds.FindAtWorks);
        FollowHand(city, () => city.Items.GetItemNum(Steel) == 150);
        // With the steel collected nothing is missing any more, so step 9 points at building and
        // no longer at a source.
        WaitForHint(city, 9);
        Assert.Equal("city/build", Shown().Key);
        Assert.Empty(city.Errors);

        // Waits for a hint whose words are this tip with the name of the goods filled in. Hints
        // with other words are tapped away, since they may stem from the circumstances before the
        // last change and the right one only follows after them.
        void ExpectNotice(int tip)
        {
            var words = string.Format(city.Find<CommonTipManger>().Get(tip), "钢材");
            city.PlayUntil(() =>
            {
                if (City.Shows(UIDefines.DialogPanel))
                    TapBeside(city);
                if (!City.Shows(UIDefines.NewGuidePanel))
                    return false;
                var isExpected = ((UiNoviceMaskInfo)City.Screen<NewGuidePanelView>(UIDefines.NewGuidePanel).Parameter!).Notice == words;
                if (!isExpected)
                    TapBeside(city);
                return isExpected;
            }, 60);
        }
    }

    /// <summary>
    /// The hint for goods must come back after being tapped away, and must stop for good once goods
    /// have been taken, whether by following the hand or by the player's own doing.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public unsafe void Whoever_has_never_taken_what_his_works_made_is_led_there_until_he_does(bool isOnHisOwn)
    {
        // Step 99 lies past the steps 5 to 12 of the main guide that are tested here, so only side
        // guides can speak up.
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 99 });
        Assert.True(city.Repair(SteelRuin));
        city.Finish();
        City.WaitFor("the hand", () => City.Shows(UIDefines.NewGuidePanel));
        // He was about to touch something else.
        TapBeside(city);
        city.PlayUntil(() => City.Shows(UIDefines.NewGuidePanel), 20);
        if (isOnHisOwn)
        {
            TapBeside(city);
            Assert.True(city.Collect() > 0);
        }
        else
            FollowHand(city, () => city.Items.GetItemNum(Steel) > 0);
        // The works have to hold goods again. Otherwise the silence that is checked next could
        // simply mean that there is nothing to point at.
        city.Play(100);
        Assert.True(city.Main.FindGoods() != null);
        // By then a hint would have come again that was tapped away twice.
        City.Wait(20 * FramesPerSecond);
        Assert.False(City.Shows(UIDefines.NewGuidePanel));
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// While the guide waits it looks for goods again and again, so an allocation there would recur
    /// for as long as the wait lasts.
    /// </summary>
    [Fact]
    public void Waiting_for_the_first_goods_makes_no_garbage_in_every_frame()
    {
        using var city = new City(City.ToldBut(GuideMarks.Goods));
        city.Play(5);
        // Measures ten runs of ten frames and takes the smallest. Something that allocates once in
        // a while spoils single runs only, whereas garbage made in each frame shows up in all ten
        // and keeps the minimum above zero.
        Assert.Equal(0, Enumerable.Range(0, 10).Min(_ => Garbage.Of(() => City.Wait(10))));
    }

    /// <summary>
    /// Goods count only if a tap would bring them now. They stop counting when the store is full
    /// and while the works are being upgraded, and count again as soon as there is room.
    /// </summary>
    [Fact]
    public unsafe void The_guide_knows_only_of_goods_that_a_tap_brings()
    {
        using var city = new City(City.ToldBut(GuideMarks.Goods));
        foreach (var item in new[] { Steel, Stone })
            city.Give(item, 500);
        Assert.True(city.Repair(SteelRuin));
        city.Finish();
        city.Play(61);
        ExpectGoods(true);
        // Fills the store exactly to its limit. The same amount is taken out again below, so that
        // the room is the only thing that has changed between the checks.
        var room = city.Items.GetMax(Steel) - city.Items.GetItemNum(Steel);
        city.Give(Steel, room);
        ExpectGoods(false);
        // Whoever finds no room for them has still to learn it.
        Assert.Equal(0, city.Collect());
        Assert.Equal(0, StepOf(GuideMarks.Goods));
        city.Items.RemoveItem(Steel, room);
        ExpectGoods(true);
        Assert.True(city.Upgrade(SteelWorks));
        city.Play(1);
        ExpectGoods(false);
        Assert.Empty(city.Errors);

        // FindGoods looks for anything that can be collected and FindSupply for a source of one
        // item. Both must agree on the works, or a hint for missing steel would lead to a building
        // that gives none.
        void ExpectGoods(bool expected)
        {
            Assert.Equal(expected, city.Main.FindGoods() == city[SteelWorks]);
            Assert.Equal(expected, city.Main.FindSupply(new(Steel, 1)) == city[SteelWorks]);
        }
    }

    /// <summary>
    /// Puts the guide at step 9 when the institute stands, its first study is done and its upgrade
    /// only waits to be confirmed. Steps 9 and 10 must be passed without a tap, which leaves 11,
    /// and no coins may be set aside for them.
    /// </summary>
    [Fact]
    public unsafe void Nobody_is_asked_to_build_what_has_already_risen()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 99 });
        BuildInstitute(city);
        city.Find<TechnologyDataManager>().PassTechnology(FirstStudy);
        // The upgrade puts the institute into a state of construction. This is the harder case, as
        // the guide has to recognise the building although work on it isn't over.
        Assert.True(city.Upgrade(Institute * 100 + 1));
        city.PlayUntil(
            () => city.Get<ConstructionState>(city[Institute * 100 + 1]).StateType == ConstructionStateType.ToBeConfirmed, 900);
        city.TakeOver();
        city.World.FindComponent<NoviceGuideBehaviorManager>(true)!.RecordGuide(9);
        Assert.Equal(0, GuideMarks.CountNeededCoins(city.World));
        city.Play(5);
        Assert.Equal(11, Step);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Without steel a fight would be the way out, but there is no energy for one, and both workers
    /// are busy. The guide must keep quiet until coins make the shop a way to get on.
    /// </summary>
    [Fact]
    public void Nobody_is_sent_to_a_fight_that_he_cant_begin()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 9 });
        Assert.True(city.Repair(SteelRuin) && city.Repair(StoneRuin));
        for (var second = 0; second < 15; second++)
        {
            // Talk is allowed and tapped away. Only a pointing hint would be wrong.
            if (City.Shows(UIDefines.DialogPanel))
                TapBeside(city);
            Assert.False(City.Shows(UIDefines.NewGuidePanel));
            city.Play(1);
        }
        // Energy is sold, too.
        city.Give(Coin, 1000);
        WaitForHint(city, 9);
        Assert.Equal("city/shop", Shown().Key);
        Assert.Empty(city.Errors);
    }

    /// <param name="step">The institute stands, and the player is to begin his first study, or the next storey.</param>
    /// <param name="missing">What he has spent.</param>
    /// <param name="asked">What must not be pointed at while he looks at the institute.</param>
    [Theory]
    [InlineData(10, Coin, "city/function")]
    [InlineData(99, Steel, "city/upgrade")]
    public unsafe void Nobody_is_led_to_the_institute_without_the_means_to_pay_there(int step, int missing, string asked)
    {
        // At step 99 the main guide is over, so the hint for the next storey is started through
        // the institute's own cursor instead. At step 10 that cursor stays 0.
        using var city = new City(new Dictionary<string, int>
        {
            [NoviceGuideBehaviorManager.GuideStepKey] = step,
            [NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Institute)] = step == 99 ? 1 : 0,
        });
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).LockFunction(CityOperationFunctionStatus.ShopFunction);
        foreach (var item in new[] { Steel, Stone, Coin, ItemIds.Energy })
            city.Give(item, 1000);
        Assert.True(city.Build(Institute, new(19, 13)));
        // Taken away only after the building has been paid for, so that just this one item is
        // missing for the next payment.
        city.Items.RemoveItem(missing, city.Items.GetItemNum(missing));
        city.Play(2);
        city.Finish();
        // The notice has to begin with the name of the missing item. The rest, which tells where
        // to find it, is left open.
        var words = $"缺{city.Items.GetItemInfo(missing)!.Name}。";
        city.PlayUntil(() =>
        {
            var hint = City.Shows(UIDefines.NewGuidePanel)
                ? (UiNoviceMaskInfo)City.Screen<NewGuidePanelView>(UIDefines.NewGuidePanel).Parameter! : null;
            if (hint?.Notice?.StartsWith(words, StringComparison.Ordinal) == true)
                return true;
            // Somebody talks, or the hand is still at the finished building site.
            TapBeside(city);
            return false;
        }, 60);
        TapBeside(city);
        // The institute is a thing in the world and not a button, so its place is projected
        // through the camera and tapped there. The menu that opens is the one in which the guide
        // would be tempted to point at the asked button.
        var seen = CameraManager.Instance!.Camera.WorldToScreen(
            city.World.Values->Accessor.GetTranslation(city[Institute * 100 + 1])->Value);
        Tap(city, new(seen.X, seen.Y));
        city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        for (var second = 0; second < 12; second++)
        {
            city.Play(1);
            Assert.False(City.Shows(UIDefines.NewGuidePanel) && Shown().Key == asked);
        }
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Holds the balance of the game data: the first reward must cover the whole path that the
    /// guide asks for, and whatever it can pay for must be finished within 1 to 30 seconds.
    /// </summary>
    [Fact]
    public void The_first_victory_pays_for_what_the_guide_asks_and_no_work_that_it_pays_for_takes_longer_than_half_a_minute()
    {
        using var city = new City();
        city.Win(LevelDataManger.FirstLevel, [true], []);
        var buildings = city.Find<CityBuildingDataManager>();
        // Ruins, and what stands there afterwards.
        var kinds = city.Buildings.SelectMany(kind => new[] { kind, BuildingIds.At(BuildingIds.TypeOf(kind), 1) }).Distinct();
        foreach (var kind in kinds.Where(kind => buildings.GetLevelData(kind) != null && buildings.CanRaise(kind)))
        {
            if (city.Items.CountPayable(buildings.GetNeedResUpgradeData(kind) ?? []) > 0)
                Assert.InRange(buildings.GetUpgradeNeedTimeData(kind), 1, 30);
        }
        var institute = new GuideWish { Build = Institute };
        Assert.Equal(ItemInfo.Null, institute.FindMissing(city.World));
        // The price of the institute is paid before the study is checked. The reward therefore has
        // to cover both together, not just each by itself.
        city.Items.RemoveItems(institute.GetPrice(city.World));
        Assert.Equal(ItemInfo.Null, new GuideWish { Study = FirstStudy }.FindMissing(city.World));
    }

    /// <summary>A load of steel costs 300 coins, and the institute 200.</summary>
    [Theory]
    [InlineData(499, false)]
    [InlineData(500, true)]
    public void The_shop_is_no_help_if_it_takes_the_coins_that_are_needed(int coins, bool helps)
    {
        using var city = new City();
        city.Give(Coin, coins);
        // The 150 steel are bought for 300 coins, and 200 must be left for the institute. With 499
        // only 199 would be left, so the shop is no help, and with 500 it just is.
        Assert.Equal(helps, new GuideWish { Build = Institute }.CanBuy(city.World, new(Steel, 150)));
    }

    /// <summary>
    /// Makes three talks due at once behind an open window. None may begin while it is open, and
    /// after it closes all three must be held.
    /// </summary>
    [Fact]
    public void Nobody_talks_while_the_player_reads_and_then_one_after_another()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 99 });
        foreach (var item in new[] { Steel, Stone, Coin, ItemIds.Energy, ItemIds.Battery })
            city.Give(item, 1000);
        for (var level = LevelDataManger.FirstLevel; level <= ThirdLevel; level++)
            city.Find<LevelDataManger>().PassLevel(level, [true]);
        var tasks = city.Open<TaskMainPanelView>(UIDefines.TaskMainPanel);
        var guide = city.World.FindComponent<NoviceGuideBehaviorManager>(true)!;
        // Has the guide look at its state again now, while the task window is open, so that the
        // talks would come up if nothing held them back.
        guide.RefreshBehavior(NoviceGuideBehaviorManager.MainGuide, -1);
        guide.RecordStep(GuideMarks.Institute, 1);
        city.Play(5);
        Assert.False(City.Shows(UIDefines.DialogPanel));
        tasks.Handle!.Close();
        FollowHand(city, () => StepOf(ShopTalk) > 0 && StepOf(BoostTalk) > 0 && StepOf(StoreyTalk) > 0);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// The window shows the upgrade of the steel store, a building that step 6 doesn't ask for. The
    /// guide must not take its pay button for the one that it waits for.
    /// </summary>
    [Fact]
    public unsafe void Whoever_looks_at_another_building_isnt_led_to_pay_for_that()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 6 });
        WaitForHint(city, 6);
        TapBeside(city);
        var screen = City.Screen<CityMainUIView>(UIDefines.CityMainUI);
        UIHelper.Show(screen.Context!, UIDefines.CityBuildInfoMount, new CityBuildInfoMountViewData
        {
            Mode = CityBuildInfoMountMode.Upgrade,
            Build = screen.GetBuildingSelectedItem(city[SteelStore]),
        });
        ExpectPeace(city);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Both the menu of a building and moving one keep hints away, but not alike: the menu only
    /// puts them off, while moving has to stay undisturbed through two spans of peace in a row.
    /// </summary>
    [Fact]
    public unsafe void Nobody_is_called_away_from_the_menu_of_a_building_or_while_he_moves_it()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 6 });
        WaitForHint(city, 6);
        TapBeside(city);
        var screen = City.Screen<CityMainUIView>(UIDefines.CityMainUI);
        screen.LookAt(city[SteelStore]);
        ExpectPeace(city);
        screen.SetEditorMode(true, screen.GetBuildingSelectedItem(city[SteelStore]));
        ExpectPeace(city);
        // However long he looks for a place.
        ExpectPeace(city);
        // Ends the moving, after which the hint must come again. It has been put off and not lost.
        screen.ResetRect();
        WaitForHint(city, 6);
        TapBeside(city);
        // A menu that was forgotten doesn't leave a newcomer alone for ever.
        screen.LookAt(city[SteelStore]);
        // 12 seconds of peace and then a hint within the next 60 bound the delay that a forgotten
        // menu causes.
        ExpectPeace(city);
        WaitForHint(city, 6);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Two repairs occupy the workers. No hint may appear until the first of them is ready to be
    /// confirmed, and then one must follow within 20 seconds.
    /// </summary>
    [Fact]
    public unsafe void Nothing_is_pointed_at_while_all_workers_are_busy()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 8 });
        Assert.True(city.Repair(SteelRuin) && city.Repair(StoneRuin));
        city.PlayUntil(() =>
        {
            Assert.False(City.Shows(UIDefines.NewGuidePanel));
            return city.Get<ConstructionState>(city[SteelRuin]).StateType == ConstructionStateType.ToBeConfirmed;
        }, 60);
        city.PlayUntil(() => City.Shows(UIDefines.NewGuidePanel), 20);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// A finger that comes down just as the hint appears must reach the button below and not merely
    /// dismiss the hint.
    /// </summary>
    [Fact]
    public void A_touch_that_meets_a_hint_as_it_comes_up_does_what_it_was_meant_for()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 9 });
        foreach (var item in new[] { Steel, Stone, Coin })
            city.Give(item, 500);
        // Goes on by single frames, so that the tap follows the very first frame in which the
        // panel is seen. A wait in larger steps could miss the moment that is tested. The limit of
        // 3600 frames keeps a silent guide from hanging the test.
        for (var left = 60 * FramesPerSecond; !City.Shows(UIDefines.NewGuidePanel); left--)
        {
            Assert.True(left > 0, "The guide points at nothing.");
            if (City.Shows(UIDefines.DialogPanel))
                TapBeside(city);
            City.Wait(1);
        }
        Tap(city, Journey.See(Shown()));
        Assert.NotNull(city.Opened<CityBuildPanelView>(UIDefines.CityBuildPanel));
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Places the sign of the works over the building site that the guide points at. The tap must
    /// confirm the institute, whose id then ends in 1 instead of 0, and not collect the steel lying
    /// in front.
    /// </summary>
    [Fact]
    public unsafe void Goods_of_another_building_do_not_take_the_tap_that_the_guide_asks_for()
    {
        using var city = new City(new Dictionary<string, int>
        {
            [NoviceGuideBehaviorManager.GuideStepKey] = 10,
            [NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.Goods)] = 1,
        });
        foreach (var item in new[] { Steel, Stone, Coin })
            city.Give(item, 500);
        Assert.True(city.Repair(SteelRuin));
        city.Finish();
        // Seen from the camera, the sign of the works lies on the middle of the institute.
        city.Move(SteelWorks, new(18, 15));
        city.Play(2);
        Assert.True(city.Build(Institute, new(19, 17)));
        city.PlayUntil(() => city.Buildings.Contains(Institute * 100)
            && city.Get<ConstructionState>(city[Institute * 100]).StateType == ConstructionStateType.ToBeConfirmed, 90);
        // Only works with something in stock show the sign that gets in the way, so it is given
        // 50.
        city.World.Values->Accessor.Get<WarehouseEntity>(city[SteelWorks])->CurrentStorage = 50;
        WaitForHint(city, 10);
        Tap(city, Journey.See(Shown()));
        city.PlayUntil(() => city.Buildings.Contains(Institute * 100 + 1), 5);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// The player closes the window while the guide points at its confirm button. The panel must go
    /// away within 5 seconds, and the guide must then lead through the step from its start.
    /// </summary>
    [Fact]
    public void The_guide_goes_on_when_the_screen_that_it_points_at_closes()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 6 });
        foreach (var item in new[] { Steel, Stone })
            city.Give(item, 500);
        WaitForHint(city, 6);
        Tap(city, Journey.See(Shown()));
        city.PlayUntil(() => City.Shows(UIDefines.NewGuidePanel) && Shown().Key == "city/confirm", 20);
        city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount).Handle!.Close();
        city.PlayUntil(() => !City.Shows(UIDefines.NewGuidePanel), 5);
        FollowHand(city, () => Step > 6);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// The player has the details of study 1007 open, while step 10 wants 1001. The hint must point
    /// back at the first study in the tree, and following it must reach the question that confirms
    /// it.
    /// </summary>
    [Fact]
    public unsafe void Whoever_looks_at_a_later_study_is_led_to_the_first_one()
    {
        using var city = new City(new Dictionary<string, int> { [NoviceGuideBehaviorManager.GuideStepKey] = 10 });
        BuildInstitute(city);
        FollowHand(city, () => City.Shows(UIDefines.TechnologyTree));
        city.Open<TechnologyInfoView>(UIDefines.TechnologyInfo, new TechnologyInfoViewData
        {
            Info = city.Find<TechnologyDataManager>()[LaterStudy]!,
            View = City.Screen<TechnologyTreePanelView>(UIDefines.TechnologyTree),
            Node = city[Institute * 100 + 1],
        });
        WaitForHint(city, 10);
        Assert.Equal("technology/item-1001", Shown().Key);
        FollowHand(city, () => City.Shows(UIDefines.CommonConfirmPanel));
        Assert.Empty(city.Errors);
    }

    /// <summary>Waits until the guide points at something, annoys it, and does what it asks.</summary>
    private static void Expect(City city, int step, Action obey)
    {
        // Pushes the view far off, as far as the limits of the map allow. The hint has to bring
        // its target back into sight by itself, which the check against the 1920 by 1080 screen
        // proves.
        CameraManager.Instance!.MoveView(new(4000, 4000), rangeLimit: true);
        WaitForHint(city, step);
        var target = Journey.See(Shown());
        Assert.True(target is { X: > 0 and < 1920, Y: > 0 and < 1080 }, $"Nobody can see what is at {target}.");
        Annoy(city);
        // After the taps and resizes the game is also restarted, so the hint that is awaited next
        // can come only from what was saved.
        city.Die(TimeSpan.Zero);
        // What people have said isn't said again.
        city.PlayUntil(() =>
        {
            Assert.False(City.Shows(UIDefines.DialogPanel));
            return City.Shows(UIDefines.NewGuidePanel);
        }, 60);
        Assert.Equal(step, Step);
        obey();
        // Obeying doesn't always complete a step at once, as some work needs time. The step has 30
        // seconds to go up before the test gives up.
        for (var left = 30; Step <= step; left--)
        {
            Assert.True(left > 0, $"The guide stays at step {step}.");
            city.Play(1);
        }
    }

    /// <summary>
    /// The player hears of the next storey while both workers are busy, and finds it himself before
    /// one is free. Once the work is finished the hint would be due, but having seen the storey
    /// must cancel it.
    /// </summary>
    [Fact]
    public unsafe void Whoever_finds_the_next_storey_before_a_worker_is_free_isnt_told_of_it()
    {
        using var city = new City(City.ToldBut(GuideMarks.Institute));
        BuildInstitute(city);
        Assert.True(city.Repair(SteelRuin) && city.Repair(StoneRuin));
        GuideMarks.TellOfInstitute();
        FollowHand(city, () => StepOf(StoreyTalk) == 1);
        city.Play(4);
        Assert.True(city.IdleWorkers == 0 && !City.Shows(UIDefines.NewGuidePanel));
        GuideMarks.SeeInstitute(city.World);
        city.Finish();
        city.Play(10);
        Assert.False(City.Shows(UIDefines.NewGuidePanel));
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// Follows the hint for the second storey through its delays: a foreign menu, busy workers and
    /// an open shop hold it back in turn. It ends with the upgrade window open, and must neither
    /// come again nor repeat its talk.
    /// </summary>
    [Fact]
    public unsafe void Who_has_studied_the_first_storey_is_led_to_the_next_one()
    {
        using var city = new City(City.ToldBut(GuideMarks.Institute));
        BuildInstitute(city);
        var studies = city.Find<TechnologyDataManager>();
        foreach (var (technology, node) in city.Find<TechnologyTreeDBModelGen>().TechnologyTreeNodeDic)
        {
            // Only the studies of the first storey are passed. They are what makes the guide
            // suggest the next one.
            if (node.Data?.InstituteLv == 1)
                studies.PassTechnology(technology);
        }
        // The hint waits until he has done with the menu of another building, here a heap for which he has no worker, and with the shop.
        City.Screen<CityMainUIView>(UIDefines.CityMainUI).LookAt(city[Heap]);
        FollowHand(city, () => StepOf(StoreyTalk) == 1);
        city.Play(5);
        Assert.True(city.Repair(SteelRuin) && city.Repair(StoneRuin));
        City.Touch(City.Part(city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount), "Function"));
        var shop = city.Open<ShopPanelView>(UIDefines.ShopPanel);
        city.Finish();
        city.Play(4);
        shop.Handle!.Close();
        FollowHand(city, () => StepOf(GuideMarks.Institute) == GuideMarks.Open);
        Assert.Equal(CityBuildInfoMountMode.Upgrade,
            ((CityBuildInfoMountViewData)city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount).Parameter!).Mode);
        Assert.Equal(1, StepOf(StoreyTalk));
        city.Play(15);
        Assert.False(City.Shows(UIDefines.NewGuidePanel));
        // Victories leave him the coins for it until it is begun.
        Assert.Equal(800, GuideMarks.CountNeededCoins(city.World));
        Assert.True(city.Upgrade(Institute * 100 + 1));
        city.Play(1);
        Assert.Equal(0, GuideMarks.CountNeededCoins(city.World));
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// The game is killed after a victory, either during the talk or at the result after it. The
    /// end of the chapter must then be shown once at home, and not again after a return or a second
    /// victory.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whoever_closes_the_game_before_the_end_of_its_chapter_sees_that_once_at_home(bool whileTheyTalk)
    {
        const int lastLevel = 50000005, talkBefore = 210;
        using var city = new City(new Dictionary<string, int>
        {
            [NoviceGuideBehaviorManager.GuideStepKey] = 99,
            [NoviceGuideBehaviorManager.GuideStepCursor(talkBefore)] = 1,
        });
        Assert.True(Win());
        // An hour passes while the game is closed, and the end of the chapter must still be
        // waiting.
        city.Die(TimeSpan.FromHours(1));
        City.WaitForScreen(UIDefines.ChapterEnd);
        City.WaitFor("the way back to the city", () =>
        {
            TapBeside(city);
            return !City.Shows(UIDefines.ChapterEnd);
        });
        city.ComeBack(TimeSpan.Zero);
        city.Play(5);
        Assert.False(City.Shows(UIDefines.ChapterEnd));
        // Nobody is told a talk twice that he has heard, nor shown the end again.
        Assert.Equal(whileTheyTalk, Win());
        City.WaitFor("the way home", () =>
        {
            InputQueue.PutFinger(1, new(2));
            InputQueue.LiftFinger(1);
            if (City.Shows(UIDefines.CombatComplete))
                City.Screen<CombatCompleteView>(UIDefines.CombatComplete).OnClicked("ToTown");
            Assert.False(City.Shows(UIDefines.ChapterEnd));
            return SceneManager.Instance!.FocusScene!.Name == "City";
        });
        Assert.Empty(city.Errors);

        // Wins up to the result, or to the talk before it. True if somebody has said something.
        bool Win()
        {
            city.EnterFight(lastLevel).World.SetSingleton(new CombatMapMainComponent(CombatStatus.Succeed));
            var hasTalked = false;
            City.WaitFor("the result", () =>
            {
                if (City.Shows(UIDefines.DialogPanel))
                {
                    hasTalked = true;
                    if (whileTheyTalk)
                        return true;
                    InputQueue.PutFinger(1, new(2));
                    InputQueue.LiftFinger(1);
                }
                return City.Shows(UIDefines.CombatComplete);
            });
            return hasTalked;
        }
    }

    [Theory]
    [InlineData(50000005, "Harbour")]
    [InlineData(50000011, "Quarry")]
    [InlineData(50000017, "FurnaceFields")]
    public void Whoever_has_still_to_see_the_end_of_a_chapter_sees_that_one_at_home(int lastLevel, string ending)
    {
        // The cursor for the end of a chapter holds the level whose end is still to be seen. That
        // number alone must choose which of the endings becomes visible.
        using var city = new City(new Dictionary<string, int>
        {
            [NoviceGuideBehaviorManager.GuideStepKey] = 99,
            [NoviceGuideBehaviorManager.GuideStepCursor(GuideMarks.ChapterEnd)] = lastLevel,
        });
        City.WaitForScreen(UIDefines.ChapterEnd);
        Assert.True(City.Screen<ChapterEndView>(UIDefines.ChapterEnd).GetProperty<IUiRect>(ending)!.Active);
        Assert.Empty(city.Errors);
    }

    /// <summary>Taps wherever the guide points, and away whoever talks, until this is done.</summary>
    private static void FollowHand(City city, Func<bool> isDone) => city.PlayUntil(() =>
    {
        if (City.Shows(UIDefines.DialogPanel))
            TapBeside(city);
        else if (City.Shows(UIDefines.NewGuidePanel)
            && City.Screen<NewGuidePanelView>(UIDefines.NewGuidePanel).Parameter is UiNoviceMaskInfo { From: { } target })
            Tap(city, Journey.See(target));
        return isDone();
    }, 60);

    /// <summary>Gives the player an institute, and the means for its next storey.</summary>
    private static void BuildInstitute(City city)
    {
        foreach (var item in new[] { Steel, Stone, Coin })
            city.Give(item, 1400);
        // Building is paid from the goods given above, and what remains of the 1400 each has to
        // suffice for the next storey. The short play lets the work start before it is finished.
        Assert.True(city.Build(Institute, new(19, 13)));
        city.Play(2);
        city.Finish();
    }

    /// <summary>Nothing is pointed at for so long that a hint would have come.</summary>
    private static void ExpectPeace(City city)
    {
        for (var second = 0; second < 12; second++)
        {
            city.Play(1);
            Assert.False(City.Shows(UIDefines.NewGuidePanel));
        }
    }

    /// <summary>
    /// A panel that is open while the guide is still at another step doesn't count, so a leftover
    /// hint isn't mistaken for the awaited one.
    /// </summary>
    private static void WaitForHint(City city, int step) => city.PlayUntil(() =>
    {
        if (City.Shows(UIDefines.DialogPanel))
            TapBeside(city);
        return Step == step && City.Shows(UIDefines.NewGuidePanel);
    }, 60);

    private static void Annoy(City city)
    {
        var chance = new Random(Step);
        // The usual size comes last, because the places of taps and the check in Expect are given
        // for 1920 by 1080.
        foreach (var (width, height) in new[] { (2400, 1080), (1440, 1080), (1920, 1080) })
        {
            InputQueue.Resize(width, height);
            city.Play(4);
        }
        for (var tap = 0; tap < 5; tap++)
            TapBeside(city);
        city.PlayUntil(() =>
        {
            TapBeside(city);
            return !City.Shows(UIDefines.NewGuidePanel);
        }, 10);
        // With the hint gone, input, several fingers and the camera must be free again. A guide
        // that kept one of them locked would leave the player stuck.
        Assert.True(UiEventSystem.Enabled && Touches.MultiTouchEnabled && CameraManager.Instance!.AllowChange);
    }

    /// <summary>What the guide's panel points at.</summary>
    private static UiNoviceMaskInfo.MaskTransform Shown() =>
        ((UiNoviceMaskInfo)City.Screen<NewGuidePanelView>(UIDefines.NewGuidePanel).Parameter!).From!;

    /// <summary>
    /// A place at the middle of the width and 20 pixels from the edge of the height, away from what
    /// the guide points at. A tap there dismisses a hint or moves a talk on.
    /// </summary>
    private static void TapBeside(City city) => Tap(city, new(960, 1060));

    /// <summary>
    /// Lets a tenth of a second pass after the tap, so that it has been handled when the caller
    /// looks at the result.
    /// </summary>
    private static void Tap(City city, float2 place)
    {
        Tap(place);
        city.Play(0.1f);
    }

    /// <summary>
    /// Only queues the touch and advances no time. It is for loops that do their own waiting, and
    /// nothing happens until frames have run.
    /// </summary>
    private static void Tap(float2 place)
    {
        InputQueue.PutFinger(1, place);
        InputQueue.LiftFinger(1);
    }
}
