/*
 * Follows a player from the city to the world map, into a fight and back, and checks which level
 * the map shows, what it promises and what it costs. A test calls EnterCity first, then sets up
 * levels and items through the managers of the focused scene, and usually opens the map only after
 * that. From there it presses elements by their keys and compares the panel with the managers'
 * data. The scene changes on the way, so scene, managers and panel are looked up anew at each use.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Framework.App;
using Framework.Map;
using Framework.Presentation;
using Framework.Ui;
using Game.Data;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The way from one level to the next, as the player goes it.</summary>
public sealed class WorldMapTests : Journey
{
    /// <summary>
    /// Level IDs run on within a difficulty. The same level of the next difficulty lies 100 higher,
    /// so First + 100 is the first one of Normal.
    /// </summary>
    private const int First = LevelDataManger.FirstLevel, Second = First + 1, Third = First + 2;
    private const int Energy = 30000, Diamonds = 30002;
    private const int Harbour = 101, Quarry = 102;

    private static SceneNode Scene => SceneManager.Instance!.FocusScene!;
    private static LevelDataManger Levels => Scene.FindComponent<LevelDataManger>(true)!;
    private static ItemDataManager Items => Scene.FindComponent<ItemDataManager>(true)!;
    /// <summary>
    /// Fails the test while the screen has no node, so the map has to be open before this is used.
    /// </summary>
    private static ChapterLevelMapPanelView Panel => (ChapterLevelMapPanelView)Find(UIDefines.ChapterLevelMapPanel).VM!;

    [Theory]
    [InlineData(First, LevelDifficulty.Easy)]
    [InlineData(First + 100, LevelDifficulty.Normal)]
    public void The_player_finds_the_next_level_starts_another_once_and_comes_back_to_it(int level, LevelDifficulty difficulty)
    {
        EnterCity();
        Levels.UnLockLevel(Second);
        Levels.UnLockLevel(First + 100);
        Items.AddItem(Energy, 100, true);
        OpenMap();
        // The map opens on the newest easy level, although a level of the next difficulty is
        // unlocked too.
        Assert.Equal(Second, Panel.CurLevelId);
        // The difficulty goes first, because the level that is selected next belongs to it.
        Panel.SetCurDifficulty(difficulty);
        Panel.SelectLevel(level);
        // The second press must not start a second fight or cause an error.
        Press("BattleBtn", times: 2);
        // The scene has its name before the fight is ready, so the test also waits for the runner
        // to start and the loading screen to go.
        WaitFor("the fight", () => Scene is { Name: "Combat" }
            && Scene.GetComponent<MapNode>() is { runner.Started: true } && !IsOpen(UIDefines.CombatLoading));
        Assert.Equal(level, Levels.NowChapterLevelID);
        // Entering the fight has not taken any energy yet.
        Assert.Equal(100, Items.GetItemNum(Energy));

        ((MainCombatUIView)Find(UIDefines.MainCombatUI).VM!).OnClicked("ExitBtn");
        WaitForMap();
        // In both cases this is not the level the map chose at first, so it must have been
        // remembered through the fight.
        Assert.Equal(level, Panel.CurLevelId);
        Assert.Equal(difficulty, Panel.CurDifficulty);
        // The mark of having left a fight must be gone once the map is back.
        Assert.False(Levels.CombatExit);
        Press("HomeBtn");
        WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The first case is locked but can be paid for. The second is open but costs 20, one more than
    /// the 19 at hand.
    /// </summary>
    [Theory]
    [InlineData(Third, 100)]
    [InlineData(Second, 19)]
    public void A_level_that_is_locked_or_too_dear_does_not_start(int level, int energy)
    {
        EnterCity();
        Levels.UnLockLevel(Second);
        Items.AddItem(Energy, energy, true);
        OpenMap();
        Panel.SelectLevel(level);
        Press("BattleBtn");
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.Equal("WorldMap", Scene.Name);
        Assert.True(IsOpen(UIDefines.ChapterLevelMapPanel));
        // A refused start costs nothing.
        Assert.Equal(energy, Items.GetItemNum(Energy));
        Assert.Empty(Errors);
    }

    [Fact]
    public void What_a_level_gives_only_once_is_promised_until_it_is_won()
    {
        EnterCity();
        Levels.UnLockLevel(Second);
        // Counts First as won without a fight, while Second stays unwon.
        Levels.GetLevelInfo(First)!.PassCount = 1;
        OpenMap();
        Assert.Contains(RewardType.First, Promised(Second));
        Assert.DoesNotContain(RewardType.First, Promised(First));

        // Selecting the level fills the list that is read next. The query is read only by the
        // assertion around it, which is done before another level is selected.
        static IEnumerable<RewardType> Promised(int level)
        {
            Panel.SelectLevel(level);
            return Panel.GetProperty<IUiList>("AwardList")!.Datacontext!.Cast<SectionRewardInfo>().Select(award => award.Type);
        }
    }

    /// <param name="level">A level that isn't the newest one.</param>
    /// <param name="screen">The screen of its place.</param>
    [Theory]
    [InlineData(First, "ChapterLevelMapPanel")]
    [InlineData(First + 900, "Rogue")]
    public void Whoever_is_led_to_a_level_finds_it_on_the_map(int level, string screen)
    {
        EnterCity();
        // Second is the newest level, so a map that ignored the request would show it instead of
        // First.
        Levels.UnLockLevel(Second);
        Levels.UnLockLevel(level);
        Levels.OpenLevelMap(level);
        WaitFor("the place", () => Scene is { Name: "WorldMap" } && IsOpen(UIKey.GetKey(screen)!));
        Assert.False(Levels.CombatExit);
        // The Rogue screen has no current level to compare. The first half of the condition keeps
        // Panel from being looked up there.
        Assert.True(screen == "Rogue" || Panel.CurLevelId == level);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Whoever_is_led_to_a_locked_level_finds_the_next_one_on_the_way_to_it()
    {
        EnterCity();
        Levels.UnLockLevel(Third);
        const int hard = First + 100;
        Levels.UnLockLevel(hard);
        // Level hard + 5 is still locked, and hard is the only one open in its difficulty. The map
        // must go there and not to Third, the newest easy level.
        Levels.OpenLevelMap(hard + 5);
        WaitForMap();
        Assert.Equal((hard, 2), (Panel.CurLevelId, (int)Panel.CurDifficulty));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Who_changes_his_formation_comes_back_to_the_same_level()
    {
        EnterCity();
        Levels.UnLockLevel(Second);
        OpenMap();
        // First isn't the map's own choice here, so finding it again after the formation shows
        // that the selection was kept.
        Panel.SelectLevel(First);
        Press("EditorGroupBtn");
        WaitFor("the formation", () => IsOpen(UIDefines.NewCardFormationPanel));
        Find(UIDefines.NewCardFormationPanel).Close();
        WaitForMap();
        Assert.Equal(First, Panel.CurLevelId);
        Assert.False(Levels.CombatExit);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_level_tells_what_waits_there_what_it_pays_and_what_it_costs()
    {
        EnterCity();
        Levels.UnLockLevel(Second);
        // Sets the amount to 19 whatever the player had, while AddItem below adds to it.
        Items.Update(new(Energy, 19), true);
        OpenMap();
        Assert.Equal([1, 2], Panel.GetProperty<IUiList>("EnemiesList")!.Datacontext!.Cast<int>());
        var awards = Panel.GetProperty<IUiList>("AwardList")!.Datacontext!.Cast<SectionRewardInfo>().ToList();
        Assert.Contains(awards, award => (award.ItemId, award.Num, award.Type) == (Diamonds, 10, RewardType.First));
        Assert.Contains(awards, award => (award.ItemId, award.Num, award.Type) == (ItemIds.SharedExperience, 16, RewardType.EveryTimes));
        // With 19 the cost of 20 is marked in a colour. One more makes exactly 20, which is
        // enough, and the cost turns white.
        Assert.Contains("#ff6a66>20<", Panel.GetProperty<IUiText>("ResourceNum")!.Text);
        Items.AddItem(Energy, 1, true);
        RunFrame();
        // Selecting a level writes its cost anew, now with the new amount.
        Panel.SelectLevel(Second);
        Assert.Contains("white>20<", Panel.GetProperty<IUiText>("ResourceNum")!.Text);
        Assert.StartsWith("20/", Panel.GetProperty<IUiText>("OilNum")!.Text);
        // No level of Normal is open, so the change is refused and both level and difficulty stay
        // as they were.
        Panel.SetCurDifficulty(LevelDifficulty.Normal);
        Assert.Equal(Second, Panel.CurLevelId);
        Assert.Equal(LevelDifficulty.Easy, Panel.CurDifficulty);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Who_forgot_a_card_is_asked_before_the_fight()
    {
        EnterCity();
        OpenMap();
        Panel.SelectLevel(First);
        var cards = Scene.FindComponent<CardDataManager>(true)!;
        var formation = cards.GetSelectedFormationIds();
        // With one card missing the player is only asked, and can cancel. Once the formation has
        // been emptied, advice comes instead, and its OK leads to the formation.
        cards.RemoveFromFormation(formation[0]);
        Press("BattleBtn");
        WaitFor("the question", () => IsOpen(UIDefines.CommonConfirmWithFunctionPanel));
        ((CommonConfirmWithFunctionPanelView)Find(UIDefines.CommonConfirmWithFunctionPanel).VM!).OnClicked("Cancel");
        WaitFor("the levels", () => !IsOpen(UIDefines.CommonConfirmWithFunctionPanel));

        formation.ForEach(card => cards.RemoveFromFormation(card));
        Press("BattleBtn");
        WaitFor("the advice", () => IsOpen(UIDefines.CommonConfirmPanel));
        ((CommonConfirmPanelView)Find(UIDefines.CommonConfirmPanel).VM!).OnClicked("OK");
        WaitFor("the formation", () => IsOpen(UIDefines.NewCardFormationPanel));
        Assert.Equal("WorldMap", Scene.Name);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_box_for_stars_pays_once()
    {
        EnterCity();
        // The levels of a harder difficulty have a box of their own.
        for (var level = First + 100; level < First + 105; level++)
        {
            Levels.UnLockLevel(level);
            Levels.PassLevel(level, [true, true, true]);
        }
        OpenMap();
        // Only the second of the three tabs has a dot, since only levels of Normal were passed.
        Assert.Equal([false, true, false], City.Cells(Panel, "LevelDifficultyTabList").Select(tab => City.Part(tab, "BoxDot").GameObject.IsActive));
        Panel.SetCurDifficulty(LevelDifficulty.Normal);
        Assert.True(ElementOf(UIDefines.ChapterLevelMapPanel, "StarAwardBoxRedDot").GameObject.IsActive);
        var before = Items.GetItemNum(Diamonds);
        // Two presses may pay only once. The amount is read when the award shows, and the last
        // comparison would also notice a later second payment.
        Press("StarAwardBox", times: 2);
        WaitFor("the award", () => IsOpen(UIDefines.TaskComplete));
        var after = Items.GetItemNum(Diamonds);
        Assert.True(after > before);
        Find(UIDefines.TaskComplete).Close();
        // The game is closed and started again.
        Scene.FindComponent<ChapterSectionAwardDataManager>(true)!.GetInfoFromLocal();
        // The manager has just read its stored data again, so the box stays empty only if the
        // collecting was stored as well.
        Press("StarAwardBox");
        Assert.Equal(after, Items.GetItemNum(Diamonds));
        Assert.False(ElementOf(UIDefines.ChapterLevelMapPanel, "StarAwardBoxRedDot").GameObject.IsActive);
        Assert.Empty(Errors);
    }

    /// <summary>Whoever goes on from there never sees the dot on the box itself.</summary>
    [Fact]
    public void A_box_that_waits_in_the_place_before_marks_the_way_there_and_is_named_on_it()
    {
        EnterCity();
        // Wins all six levels of the first place with full stars, which makes its box due.
        for (var level = First; level < First + 6; level++)
            Levels.PassLevel(level, [true, true, true]);
        OpenMap();
        // The next level already lies in the following place, so the map opens there and not where
        // the box is.
        Assert.Equal(First + 6, Panel.CurLevelId);
        Assert.False(IsOpen(UIDefines.CombatTipInfoPanel));
        var dot = ElementOf(UIDefines.ChapterLevelMapPanel, "WorldDot");
        Assert.True(dot.GameObject.IsActive);
        // The dot has to stand over the button that leads to the world, at the same X within 0.01.
        Assert.Equal(ElementOf(UIDefines.ChapterLevelMapPanel, "WorldBtn").Position.X, dot.Position.X, 0.01f);
        Press("WorldBtn");
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.Contains("旧港", ElementOf(UIDefines.CombatTipInfoPanel, "Tip").GetComponent<Label>()!.Text, StringComparison.Ordinal);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_place_on_the_map_opens_its_levels_once_one_of_them_is_open()
    {
        EnterCity();
        WaitFor("the buttons of the city", () => ElementOf(UIDefines.CityMainUI, "Level").GameObject.IsActiveInHierarchy);
        RunFrame();
        // The map has to open once, without errors, although the button is tapped twice.
        Tap(ElementOf(UIDefines.CityMainUI, "Level"), times: 2);
        WaitForMap();
        Press("WorldBtn");
        Assert.False(IsOpen(UIDefines.ChapterLevelMapPanel));
        Assert.Equal(3, CountShades());
        TapPlace(Quarry);
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        // The tip names the level that has to be won before this place opens.
        Assert.Contains("1-6", ElementOf(UIDefines.CombatTipInfoPanel, "Tip").GetComponent<Label>()!.Text, StringComparison.Ordinal);
        Assert.False(IsOpen(UIDefines.ChapterLevelMapPanel));
        TapPlace(Harbour);
        WaitFor("the levels", () => IsOpen(UIDefines.ChapterLevelMapPanel));
        // This test unlocks nothing itself: after the login the second level is already the next
        // one.
        Assert.Equal(First + 1, Panel.CurLevelId);
        Assert.Empty(Errors);

        // Over the places that are locked.
        static int CountShades()
        {
            var shades = new List<SpriteRenderer>();
            foreach (var root in Scenes.Loaded.SelectMany(scene => scene.Roots))
                root.GetComponentsInChildren(shades);
            // A shade is known by its layer alone.
            return shades.Count(shade => shade.GameObject.Layer == Layers.Find("BoundOuter"));
        }
    }

    /// <summary>There the description of a level takes half of the width.</summary>
    [Fact]
    public void A_narrow_window_shows_all_levels_while_none_is_described_and_the_chosen_one_else()
    {
        EnterCity();
        // The window shrinks before the map opens, so the panel is laid out for the narrow width
        // from the start.
        InputQueue.Resize(1024, 768);
        OpenMap();
        // Closes the description, which gives its half of the width back to the levels.
        Press("Close");
        RunFrame();
        Assert.All(City.Cells(Panel, "ChapterSectionList"), level => Assert.True(IsSeen(level)));
        Panel.SelectLevel(First + 5);
        RunFrame();
        // First + 5 is the sixth level and so the cell with index 5. The list has to bring it into
        // view beside the description.
        Assert.True(IsSeen(City.Cells(Panel, "ChapterSectionList")[5]));
        Assert.Empty(Errors);

        static bool IsSeen(UiListitem level)
        {
            var sight = ElementOf(UIDefines.ChapterLevelMapPanel, "Levels");
            var dot = City.Part(level, "Mask");
            // Goes through screen coordinates, because cell and area each have their own. Only the
            // centre counts, so a cell cut off at its edge still passes.
            return sight.Rect.Contains(ScreenSpace.ToLocal(sight, ScreenSpace.ToScreen(dot, dot.Rect.Center)));
        }
    }

    /// <summary>
    /// Starts the game, logs in at the title and returns only when the city is in focus and the
    /// loading screen has gone.
    /// </summary>
    private void EnterCity()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Login();
        WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
    }

    /// <summary>A slow machine and a fast one zoom alike.</summary>
    [Fact]
    public void The_view_comes_closer_by_what_the_fingers_did_and_not_by_time()
    {
        EnterCity();
        OpenMap();
        // With time standing still, a zoom multiplied by the frame time would not move the camera
        // at all.
        GameTime.Scale = 0;
        try
        {
            RunFrame();
            var before = CameraManager.Instance!.Position;
            var map = (MapMainUIView)Find(UIDefines.MapMainUI).VM!;
            map.OnDoubleTouch("", UiDoubleTouchEventType.DoubleTouchDragging, new() { deltaDistance = 80 });
            Assert.NotEqual(before, CameraManager.Instance.Position);
        }
        finally
        {
            // The scale is static and would otherwise stop the time for the tests that follow.
            GameTime.Scale = 1;
        }
    }

    private static void OpenMap()
    {
        Levels.OpenLevelMap();
        WaitForMap();
    }

    /// <summary>
    /// The scene, the panel and the end of loading are all needed, since none of them implies the
    /// others. Thirty more frames let the map settle before it is pressed.
    /// </summary>
    private static void WaitForMap()
    {
        WaitFor("the map", () => Scene.Name == "WorldMap" && IsOpen(UIDefines.ChapterLevelMapPanel) && !IsOpen(UIDefines.CombatLoading));
        for (var frame = 0; frame < 30; frame++)
            RunFrame();
    }

    private static UiNode Find(UIKey screen)
    {
        Assert.True(Scene.UI!.HasName(screen.Name, out var node));
        return node!;
    }

    private static RectTransform ElementOf(UIKey screen, string key) =>
        ((UiElement)Find(screen).View!.FindUiele(key)!).Element!.RectTransform;

    /// <summary>
    /// Finds keys on the level map only. Elements of other screens go through ElementOf and Tap.
    /// </summary>
    private static void Press(string key, int times = 1) => Tap(ElementOf(UIDefines.ChapterLevelMapPanel, key), times);

    /// <summary>Taps the name of a place, which lies before it.</summary>
    private static void TapPlace(int section)
    {
        var place = Scene.FindComponent<ChapterSectionDBModelGen>(true)!.GetData(section)!.MapPos;
        // The touch needs pixels, so the point in the world is projected by the current camera. It
        // works only while the place is in view.
        var pixel = CameraManager.Instance!.Camera.WorldToScreen(place - new float3(0, 0, 2));
        // The finger goes down and up before the next frame, which makes it a tap and not a drag.
        InputQueue.PutFinger(1, new(pixel.X, pixel.Y));
        InputQueue.LiftFinger(1);
        RunFrame();
        RunFrame();
    }
}
