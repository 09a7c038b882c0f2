/*
 * Plays the first level's fight up to its start, then opens the result screen over it with made-up
 * results and taps through to where its buttons lead. Each test calls BeginFight first, sets up
 * levels, items or cards as needed, and only then calls Show, because the screen is filled from
 * both its arguments and that stored state. Find, Tap and TapUntil look elements up by key in the
 * open result screen, so they are of use only while it is there. Tests that leave the fight keep
 * its MapNode and wait for another one.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Map;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The end of a fight, as a player taps through it. The fight itself is a real one, which is cut short here.</summary>
public sealed class ResultTests : Journey
{
    private const int SecondLevel = LevelDataManger.FirstLevel + 1;
    /// <summary>
    /// The id of an item, not an amount. Tests grant 100 of it and count it again later.
    /// </summary>
    private const int Energy = 30000;

    /// <summary>
    /// Looked up anew on each use, as are the two managers below, because leaving a fight can bring
    /// another scene or map into focus.
    /// </summary>
    private static SceneNode Scene => SceneManager.Instance!.FocusScene!;
    private static LevelDataManger Levels => Scene.FindComponent<LevelDataManger>(true)!;
    private static ItemDataManager Items => Scene.FindComponent<ItemDataManager>(true)!;

    [Fact]
    public void A_double_click_starts_the_next_level_once_and_takes_nothing()
    {
        BeginFight();
        // The screen is opened by hand, so the victory has to be recorded by hand too before the
        // next level can be offered.
        Levels.PassCurLevel([true, true, false]);
        Items.AddItem(Energy, 100, true);
        // Counted before the result is shown. The 800 listed there must not be added to it, since
        // the screen only tells of rewards and doesn't grant them.
        var won = Items.GetItemNum(4001);
        // Kept for comparison: the old fight's runner has started as well, so without it the wait
        // for the next level would end at once.
        var before = Scene.GetComponent<MapNode>();
        Show(true, null, new List<ItemInfo> { new(4001, 800), new(32006, 1) },
            new List<CompleteAddExpItemData>(), new List<bool> { true, true, false });
        Clock.IsSteady = true;
        TapUntil("Buttom", "TapMask");
        // It was meant for what stood there before the buttons.
        Tap("Exit");
        // The tap on Exit came too early and has to be ignored, or the screen would be gone before
        // Next is pressed. Thirty frames later the buttons count.
        Run(frames: 30);
        Assert.False(LooksDisabled("Next"));
        // Both taps may lead only one level on, and neither may take energy: the 100 granted above
        // are still there at the end.
        Tap("Next", times: 2);
        WaitFor("the next level", () => Scene.GetComponent<MapNode>() is { runner.Started: true } next && next != before);
        WaitFor("its first look", () => !IsOpen(UIDefines.CombatLoading));
        Assert.Equal(SecondLevel, Levels.NowChapterLevelID);
        var map = Levels.GetChapterSectionLevelConfigInfo(SecondLevel)!.MapId;
        // Compares the very object, so the map itself must be that of the second level. A changed
        // level id alone wouldn't pass.
        Assert.Same(ConfigsManager.Instance.Read<MapNodeInfo>(map), Scene.GetComponent<MapNode>()!.Info);
        Assert.False(IsOpen(UIDefines.CombatComplete));
        // The health of units, which the result has hidden, is seen again.
        Assert.NotEqual(0u, CameraManager.Instance!.Camera.LayerMask & Layers.Mask("Hud"));
        Assert.Equal(100, Items.GetItemNum(Energy));
        Assert.Equal(won, Items.GetItemNum(4001));
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("Next")]
    [InlineData("Restart")]
    public void A_card_that_a_victory_brings_is_dealt_in_the_fight_behind_it(string button)
    {
        // Runs once for each way into another fight: on to the next level, or the same one again.
        BeginFight();
        Levels.PassCurLevel([true]);
        Items.AddItem(Energy, 100, true);
        var cards = Scene.FindComponent<CardDataManager>(true)!;
        // The card is won and put into the formation after the first fight was built, so the next
        // one has to read the formation again.
        cards.UnlockHero([2006]);
        Assert.True(cards.AddToFormation(2006));
        var before = Scene.GetComponent<MapNode>();
        Show(true, null, null, null, new List<bool> { true });
        TapUntil("Buttom", "TapMask");
        Run(frames: 30);
        Tap(button);
        WaitFor("the fight",
            () => Scene is { Name: "Combat" } && Scene.GetComponent<MapNode>() is { runner.Started: true } map && map != before);
        WaitFor("its first look", () => !IsOpen(UIDefines.CombatLoading));
        var level = Scene.GetComponent<MapNode>()!.GetComponent<CombatWorld>()!.GetEcsSystem<CombatMapMainSystem>()!;
        // Card 2006 is looked up as prop type 20060 among those that the new fight knows.
        Assert.Contains(20060, level.PropTypeIdDic.Keys);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_new_card_has_its_moment_and_then_one_tap_leads_on()
    {
        const int cardOfLevel = 32006;
        BeginFight();
        Levels.PassCurLevel([true]);
        Clock.IsSteady = true;
        Show(true, null, new List<ItemInfo> { new(4001, 800), new(cardOfLevel, 1) }, null, new List<bool> { true });
        WaitFor("the card", () => IsShown("NewCard"));
        // This tap was meant for the rewards. Then the card waits until it was read.
        Tap("TapMask");
        // The first tap is swallowed and no timer may close the card either: 600 frames later it
        // is still shown.
        Run(frames: 600);
        Assert.True(IsShown("NewCard"));
        Tap("TapMask");
        // One further tap is enough. Within 25 frames the card is gone and the buttons are there,
        // with nothing else to tap away.
        Run(frames: 25);
        Assert.False(IsShown("NewCard"));
        Assert.True(IsShown("Buttom"));
        Assert.Empty(Errors);

        // Looks at the whole hierarchy, so an element under a hidden parent counts as hidden.
        static bool IsShown(string key) => Find(key)!.GameObject.IsActiveInHierarchy;
    }

    [Fact]
    public void Rewards_that_were_pulled_out_of_sight_are_back_at_once()
    {
        BeginFight();
        Levels.PassCurLevel([true]);
        Clock.IsSteady = true;
        // Ten different rewards, enough for the last cell to leave the view when the list is
        // dragged.
        int[] items = [4001, 30002, 30003, 30004, 30006, 30011, 30013, 10002, 10003, 10004];
        Show(true, null, items.Select(id => new ItemInfo(id, 3)).ToList(), null, new List<bool> { true });
        TapUntil("Buttom", "TapMask");
        // Gives all of the rewards time to appear before a cell is picked out.
        Run(frames: 360);
        var list = Find("CombatAwardItem")!;
        // The tenth reward is taken from child 10, not 9, so the list must hold one other child
        // ahead of its cells.
        var last = list.GetChild(items.Length).GetComponent<UiListcell>()!;
        var hand = ScreenSpace.ToScreen(list, list.Rect.Center);
        InputQueue.PutFinger(1, hand);
        // Twenty steps of 30, from 0 to 570, with a frame after each, so that the list sees a drag
        // to the right and not a single jump.
        for (var way = 0; way < 600; way += 30)
        {
            InputQueue.MoveFinger(1, hand + new float2(way, 0));
            RunFrame();
        }
        // The finger is still down here. A cell that is out of sight has given up its item, which
        // is the state that the list must recover from.
        Assert.Null(last.Listitem);
        InputQueue.LiftFinger(1);
        // Once the finger is lifted the list has 60 frames to come back and fill the cell again.
        Run(frames: 60);
        Assert.True(last.Listitem!.elements.Find("ItemContainer")!.Element!.GameObject.IsActiveInHierarchy);
        // Being visible isn't enough: the refilled cell must also answer a tap with the
        // description of its item.
        Tap(last.RectTransform);
        WaitFor("its description", () => IsOpen(UIDefines.CommonIntroducePanel));
        Assert.Empty(Errors);
    }

    /// <summary>The next one may be the first of the same place, but harder.</summary>
    [Theory]
    [InlineData(50000016, null)]
    [InlineData(50000017, "炉野守住了")]
    public void The_last_level_of_a_place_is_won_in_its_name(int level, string? name)
    {
        BeginFight();
        // Set directly, without playing up to it, as the screen takes the place from the current
        // level.
        Levels.NowChapterLevelID = level;
        Show(true, null, null, null, new List<bool> { true });
        WaitFor("the result", () => IsOpen(UIDefines.CombatComplete));
        // Folds two checks into one: null is expected where PlaceWon must stay hidden, and
        // otherwise the text of PlaceName must match.
        Assert.Equal(name, Find("PlaceWon")!.GameObject.IsActive ? Find("PlaceName")!.GetComponent<Label>()!.Text : null);
    }

    [Fact]
    public void Who_can_not_pay_for_the_next_level_is_told_and_stays()
    {
        BeginFight();
        // The next level is open, but unlike in the first test no energy is granted, so Next has
        // to look disabled.
        Levels.PassCurLevel([true]);
        Show(true, null, null, null, new List<bool> { true });
        TapUntil("Buttom", "TapMask");
        Run(frames: 30);
        Assert.True(LooksDisabled("Next"));
        // The button only looks disabled. It must still take the tap, or the player would never
        // learn the reason.
        Tap("Next");
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.True(IsOpen(UIDefines.CombatComplete));
        Assert.Equal(LevelDataManger.FirstLevel, Levels.NowChapterLevelID);
    }

    /// <summary>The first level asks for an amount of health, and the others for a part of it.</summary>
    [Theory]
    [InlineData(LevelDataManger.FirstLevel, true, "3颗星：守住时堡垒还有1000点生命")]
    [InlineData(SecondLevel, false, "2颗星：守住时堡垒的生命高于50%　　3颗星：守住时堡垒的生命高于80%")]
    public void A_victory_says_what_a_missed_star_asks_for(int level, bool hasSecond, string told)
    {
        BeginFight();
        Levels.NowChapterLevelID = level;
        // The first star is reached and the third missed in both cases; the second varies. Only
        // missed stars are explained, so the first case names one and the second names two.
        Show(true, null, null, null, new List<bool> { true, hasSecond, false });
        WaitFor("the reasons", () => Find("MissedStars")!.GameObject.IsActive);
        Assert.Equal(told, Find("MissedStars")!.GetComponent<Label>()!.Text);
    }

    [Fact]
    public void A_lost_fight_offers_another_try()
    {
        BeginFight();
        Clock.IsSteady = true;
        // The second round loses the fight that the first one restarted, so anything left over
        // from the first result would show.
        for (var round = 0; round < 2; round++)
        {
            var before = Scene.GetComponent<MapNode>();
            Show(false);
            WaitFor("the buttons", () => Find("Buttom")!.GameObject.IsActiveInHierarchy);
            Assert.False(Find("Next")!.GameObject.IsActiveInHierarchy);
            // What was still meant for the fight doesn't count.
            Tap("TryAgain");
            // The tap came in the moment the buttons appeared. For 60 frames neither the fight nor
            // the screen may change.
            Run(frames: 60);
            Assert.Equal(before, Scene.GetComponent<MapNode>());
            Assert.True(IsOpen(UIDefines.CombatComplete));
            Tap("TryAgain", times: 2);
            WaitFor("the same level", () => Scene.GetComponent<MapNode>() is { runner.Started: true } map && map != before);
            Assert.Equal(LevelDataManger.FirstLevel, Levels.NowChapterLevelID);
            Assert.False(IsOpen(UIDefines.CombatComplete));
            // The next round opens its result over this fight, so the loading screen has to be
            // gone first.
            WaitFor("its first look", () => !IsOpen(UIDefines.CombatLoading));
        }
        Assert.Empty(Errors);
    }

    /// <summary>Some cards had more experience than their next level asks for, and others have none left.</summary>
    [Fact]
    public void The_bars_of_experience_end_where_the_cards_stand()
    {
        BeginFight();
        // Card 2001 fills from 0.2 to 0.7 within a level. Card 2002 rises two levels and ends
        // below its start. Card 2005 starts beyond a full bar and ends empty. Card 2006 is at its
        // highest level, and its End of 2 has to be drawn as a full bar, 1.
        var cards = new List<CompleteAddExpItemData>
        {
            new() { Key = 2001, Start = 0.2f, End = 0.7f, ExpCount = 5 },
            new() { Key = 2002, Start = 0.8f, End = 0.4f, AddLevel = 2, ExpCount = 5 },
            new() { Key = 2005, Start = 1.5f, End = 0, AddLevel = 1, ExpCount = 5 },
            new() { Key = 2006, Start = 1.5f, End = 2, isMax = true, ExpCount = 5 },
        };
        Show(true, null, null, cards, null);
        WaitFor("the cards", () => Find("CompleteAddExpNode")!.GameObject.IsActiveInHierarchy);
        var bars = new List<Image>();
        // Lets the bars run to their end before they are read.
        for (var frame = 0; frame < 150; frame++)
            RunFrame();
        Find("CompleteAddExpNode")!.GameObject.GetComponentsInChildren(bars);
        // The bars are compared in the order of the cards, so a missing, additional or swapped one
        // fails as well.
        Assert.Equal([0.7f, 0.4f, 0, 1], bars.Where(bar => bar.Name == "Process").Select(bar => bar.FillAmount));
        var texts = new List<Label>();
        Find("CompleteAddExpNode")!.GameObject.GetComponentsInChildren(texts);
        // Card 2006 has isMax set, and yet no label in view may say that it is at its highest
        // level.
        Assert.DoesNotContain("已满级", texts.Select(text => text.Text));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_victory_says_what_a_risen_card_has_gained_and_cost_and_leads_to_the_level_that_it_opens()
    {
        BeginFight();
        Levels.PassCurLevel([true]);
        // The entry below says only that the card rose by 2, so level 3 means it came from level
        // 1. It is set before Show, as the gains are worked out from the level reached.
        Scene.FindComponent<CardDataManager>(true)!.GetCardInfo(2001)!.PlayerData.CardLevel = 3;
        // Listening begins before the result opens, or the first sounds could be missed.
        var heard = Listen();
        var cards = new List<CompleteAddExpItemData> { new() { Key = 2001, AddLevel = 2 } };
        Show(true, null, null, cards, new List<bool> { true, true, true });
        TapUntil("Buttom", "TapMask");
        var texts = new List<Label>();
        Find("CompleteAddExpNode")!.GameObject.GetComponentsInChildren(texts, includeInactive: true);
        // Attack goes from 22 to 27, so the label reads +5. The line below expects 80 + 230 = 310
        // as spent, both amounts in one sum.
        Assert.Contains($"攻击+{27 - 22}", texts.Select(text => text.Text));
        Assert.Contains($"{80 + 230}", Find("Spent")!.GetComponent<Label>()!.Text);
        Assert.Equal("备战", Find("ExitName")!.GetComponent<Label>()!.Text);
        // Takes the heard sounds away from the wanted ones and waits until none is left. Their
        // order and repetitions don't matter.
        WaitFor("the sounds", () => !SoundEvents.Stars.Append(SoundEvents.LevelUp).Except(heard).Any());
        WaitFor("the city's music", () => AudioManager.Instance!.IsPlaying(SoundEvents.CityMusic));
        Tap("Exit");
        WaitFor("the map", () => Scene.Name == "WorldMap" && IsOpen(UIDefines.ChapterLevelMapPanel));
        Scene.UI!.HasName(UIDefines.ChapterLevelMapPanel.Name, out var map);
        // The map must open on the second level, which the victory over the first has just
        // unlocked, and not on the one that was played.
        Assert.Equal(SecondLevel, ((ChapterLevelMapPanelView)map!.VM!).CurLevelId);
        Assert.Empty(Errors);
    }

    /// <summary>A new player's first level.</summary>
    private void BeginFight()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        ChannelLogin.Instance.Login();
        // No level is chosen: after the login a new player lands in the fight by himself. The
        // scene is reached with null checks, as there may be none in focus yet, where the Scene
        // property would throw.
        WaitFor("the fight", () => SceneManager.Instance?.FocusScene?.GetComponent<MapNode>() is { runner.Started: true });
        WaitFor("its first look", () => !IsOpen(UIDefines.CombatLoading));
    }

    /// <summary>
    /// In order: whether the fight was won, a value that is null wherever it is given, the items,
    /// the experience of cards, and the stars. A defeat passes the first one alone.
    /// </summary>
    private static void Show(params object?[] result)
    {
        UIHelper.Show(Scene, UIDefines.CombatComplete, result);
        WaitFor("the result", () => IsOpen(UIDefines.CombatComplete));
    }

    /// <summary>
    /// Null only while the result screen isn't there. Callers go on without a check, so a call at
    /// the wrong time fails the test.
    /// </summary>
    private static RectTransform? Find(string key) =>
        Scene.UI!.HasName(UIDefines.CombatComplete.Name, out var screen)
            ? ((UiElement)screen.View!.FindUiele(key)!).Element!.RectTransform
            : null;

    private static bool LooksDisabled(string key) => Find(key)!.GetComponent<Button>()!.LooksDisabled;

    /// <summary>
    /// Taps on each check, before it looks, so at least one tap is made and as many as the screen
    /// needs to hurry through its steps. The first argument is both the key that is waited for and
    /// the name of the wait.
    /// </summary>
    private static void TapUntil(string shown, string key) => WaitFor(shown, () =>
    {
        Tap(key);
        return Find(shown)!.GameObject.IsActiveInHierarchy;
    });

    private static void Tap(string key, int times = 1) => Tap(Find(key)!, times);
}
