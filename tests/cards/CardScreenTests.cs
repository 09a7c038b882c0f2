/*
 * Tests how cards and skills are raised through their screens, and the platform that shows the
 * models. A screen test prepares the card and the player's items, opens the description screen,
 * and goes on to the inner mount if one should open. It then sends pointer events or clicks
 * straight to the mount and compares the level, what was paid and the texts. The frames between
 * two events matter: without one between them, two clicks on a raise have to count as one.
 */
using Engine.Machine;
using Engine.Objects;
using Framework.Ui;
using Game.Data;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The screens of a card, over the city. The player has what the card costs.</summary>
public sealed class CardScreenTests : ScreenJourney
{
    private const int BoltTower = 2001, ArcTower = 2003, LastLevel = 15, Gear = 30011, Chip = 30012;

    /// <summary>The card of the tests. Its next levels cost 40 and 145 experience, and 80 and 230 coins.</summary>
    private PlayerCardInfo Card => Cards.GetCardInfo(BoltTower)!;

    /// <summary>
    /// Compared as a whole, so that a level gained without the right payment, or paid twice, fails.
    /// </summary>
    private (int Level, int Shared, int Coins) State =>
        (Card.PlayerData.CardLevel, Items.GetItemNum(ItemIds.SharedExperience), Items.GetItemNum(ItemIds.Coin));

    [Fact]
    public void A_double_click_raises_a_card_once()
    {
        Give(new(ItemIds.SharedExperience, 1000), new(ItemIds.Coin, 300));
        var screen = Open(Card);
        Tap(Find(screen, "Upgrade"));
        var mount = WaitForInner<CardUpgradeMountView>(screen);
        // Both clicks come before the next frame. Only one may count, which leaves 1000 - 40
        // experience and 300 - 80 coins.
        Click(mount, "UpgradeButton", times: 2);
        Assert.Equal((2, 960, 220), State);
        Assert.Equal("2", Text(screen, "LevelText"));

        // Experience for two levels, and money for none.
        mount.OnClicked("MaxButton");
        RunFrame();
        Assert.Equal("LV.4", Text(mount, "UpgradeTargetTip"));
        // The first level towards the target costs 230 coins and 220 are left, so nothing may be
        // bought, not even a part.
        Click(mount, "UpgradeButton");
        Assert.Equal((2, 960, 220), State);
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_first_victory_suffices_to_raise_a_card()
    {
        var level = Scene.FindComponent<ChapterSectionLevelDBModelGen>(true)!.GetData(LevelDataManger.FirstLevel)!;
        // The card's own experience comes from the level's reward, and the awards for a first
        // victory are added below. Together they must pay for one level.
        Give(new(ItemIds.SharedExperience, 0), new(ItemIds.Coin, 0), new(Card.CardBaseInfo.ExpID, level.RewardExp));
        foreach (var won in Scene.FindComponent<AwardDBModelGen>(true)!.GetAwardItemList(level.AwardId, isFirstTime: true))
            Items.AddItem(won.Key, won.Num, true);
        Assert.Equal(1, Cards.UpgradeCardWithPizza(BoltTower, 1));
    }

    [Fact]
    public void A_held_button_goes_on_until_it_can_do_no_more()
    {
        // Exactly what levels 2, 3 and 4 cost in experience, so that it runs out at level 4 while
        // the coins don't.
        Give(new(ItemIds.SharedExperience, 40 + 145 + 330), new(ItemIds.Coin, 99_999_999));
        var screen = Open(Card);
        Tap(Find(screen, "Upgrade"));
        var mount = WaitForInner<CardUpgradeMountView>(screen);
        // In slow frames, a press can be long and over before the next one.
        Hold("AddButton", () => true);
        RunFrame();
        // The experience would reach LV.4, so LV.3 shows that the long press and the click after
        // it didn't count as two steps.
        Assert.Equal("LV.3", Text(mount, "UpgradeTargetTip"));
        Hold("AddButton", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.Equal("通用心得不足，不能再多了", Text(WaitForScreen<CombatTipInfoPanelView>(UIDefines.CombatTipInfoPanel), "Tip"));
        Assert.Equal("LV.4", Text(mount, "UpgradeTargetTip"));
        mount.OnClicked("MinButton");
        Assert.Equal("LV.2", Text(mount, "UpgradeTargetTip"));
        Assert.Equal(1, State.Level);
        var heard = Listen();
        // The target is LV.2, but holding on raises the card step by step until the experience is
        // gone. The three rises may be heard only once.
        Hold("UpgradeButton", () => State.Level == 4);
        Assert.Single(heard, sound => sound == SoundEvents.LevelUp);
        Assert.Equal((4, 0, 99_999_999 - 80 - 230 - 420), State);
        Assert.Empty(Errors);

        void Hold(string key, Func<bool> until)
        {
            mount.OnPointer(key, UiPointerEventType.Down, null);
            mount.OnPointer(key, UiPointerEventType.LongPress, null);
            if (!until())
                WaitFor(key, until);
            mount.OnPointer(key, UiPointerEventType.Up, null);
            mount.OnPointer(key, UiPointerEventType.Click, null);
        }
    }

    /// <summary>
    /// One card is at its highest level, the other isn't the player's. Both have plenty of
    /// experience and coins, so the refusal can't come from the price.
    /// </summary>
    [Theory]
    [InlineData(BoltTower, LastLevel, "Max")]
    [InlineData(ArcTower, 1, "Missing")]
    public void A_card_that_can_not_rise_says_so(int id, int level, string shown)
    {
        Give(new(ItemIds.SharedExperience, 100_000), new(ItemIds.Coin, 100_000));
        var card = Cards.GetCardInfo(id)!;
        card.PlayerData.CardLevel = level;
        var screen = Open(card);
        Assert.Equal([shown], new[] { "NotMax", "Max", "Missing" }.Where(key => Find(screen, key).GameObject.IsActiveInHierarchy));
        Tap(Find(screen, "Upgrade"));
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.False(((UiNode)screen.Handle!).HasName(UIDefines.CardUpgradeMount.Name, out _));
        Assert.Equal(level, card.PlayerData.CardLevel);
        Assert.Equal(100_000, Items.GetItemNum(ItemIds.Coin));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_double_click_raises_a_skill_once_and_a_task_leads_to_it()
    {
        var skill = Card.CardBaseInfo.Skills[0];
        // Level 2 allows the first step of the skill but not the second, which is tried further
        // down.
        Card.PlayerData.CardLevel = 2;
        Give(new(Gear, 5), new(Chip, 5));
        // With this entry the screen opens the skill by itself, and so the test waits for the
        // mount without asking for it.
        Scene.FindComponent<TaskDataManager>(true)!.TaskGoto[TaskType.CardSkillLevelWithCount] = [BoltTower, skill];
        var screen = Open(Card);
        var mount = WaitForInner<SkillDetailDescriptionMountView>(screen);
        var (now, next) = (Text(mount, "SourceText"), Text(mount, "UpgradeText"));
        mount.OnClicked("Upgrade");
        mount.OnClicked("Upgrade");
        Assert.Equal(2, Card.PlayerData.SkillLevel[skill]);
        Assert.Equal(4, Items.GetItemNum(Gear));
        // It has become what was promised.
        Assert.NotEqual(now, Text(mount, "SourceText"));
        Assert.EndsWith(Text(mount, "SourceText"), next);

        // The next step asks for a higher card.
        RunFrame();
        // A frame has passed, so this click isn't dropped as a double one and has to be refused
        // for the card's level.
        mount.OnClicked("Upgrade");
        Assert.Equal(2, Card.PlayerData.SkillLevel[skill]);
        Assert.Equal(4, Items.GetItemNum(Gear));
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));

        Card.PlayerData.SkillLevel[skill] = 5;
        screen.OnClicked("Close");
        RunFrame();
        screen = Open(Card);
        // Opened again, the screen must not lead to the skill a second time, so the test asks for
        // it itself.
        Assert.False(((UiNode)screen.Handle!).HasName(UIDefines.SkillDetailDescriptionMount.Name, out _));
        screen.ShowSkillDescriptionMount(skill);
        mount = WaitForInner<SkillDetailDescriptionMountView>(screen);
        Assert.True(Find(mount, "MaxTip").GameObject.IsActiveInHierarchy);
        mount.OnClicked("Upgrade");
        Assert.Equal(5, Card.PlayerData.SkillLevel[skill]);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Whoever_first_lacks_gears_is_shown_where_they_are_won()
    {
        Card.PlayerData.CardLevel = 2;
        var screen = Open(Card);
        screen.ShowSkillDescriptionMount(Card.CardBaseInfo.Skills[0]);
        var mount = WaitForInner<SkillDetailDescriptionMountView>(screen);
        mount.OnClicked("Upgrade");
        WaitForScreen<GetMaterialFromChapterPanelView>(UIDefines.GetMaterialFromChapterPanel).OnClicked("Close");
        Run(30);
        // The gears are still missing, but the hint belongs to the first attempt alone. The 30
        // frames after this click would give it time to appear.
        mount.OnClicked("Upgrade");
        Run(30);
        Assert.False(IsOpen(UIDefines.GetMaterialFromChapterPanel));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_platform_shows_one_model_or_several_and_turns_them()
    {
        var models = Scene.FindComponent<ShowModelUIComponent>(true)!;
        var shown = new List<GameObject>();
        models.ShowModel("tower_bolt", shown.Add);
        WaitFor("the first model", () => shown.Count == 1);
        models.ShowModel("tower_arc", shown.Add);
        models.ShowModel("tower_arc", shown.Add);
        // Both requests for the same model are answered, and with one object.
        WaitFor("the second one, twice", () => shown.Count == 3);
        Assert.Same(shown[1], shown[2]);
        Assert.False(shown[0].IsActiveInHierarchy);
        Assert.True(shown[1].IsActiveInHierarchy);
        var mount = shown[1].Transform.Parent!;
        var before = mount.Rotation;
        // Turns by 400 and by 250 must end alike, which shows a cap on what one call may turn.
        models.RotationHero(400);
        var far = mount.Rotation;
        mount.Rotation = before;
        models.RotationHero(250);
        Assert.Equal(far, mount.Rotation);
        // The model turns as far in the long frames of slow machines.
        GameTime.Scale = 4;
        // This frame counts as four times as long, and the turn must not grow with it.
        RunFrame();
        GameTime.Scale = 1;
        mount.Rotation = before;
        models.RotationHero(250);
        Assert.Equal(far, mount.Rotation);
        models.ShowModel("tower_bolt", shown.Add);
        Assert.Equal(4, shown.Count);
        Assert.True(shown[0].IsActiveInHierarchy);
        Assert.False(shown[1].IsActiveInHierarchy);
        models.HideAllModel();
        Assert.False(shown[0].IsActiveInHierarchy);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_model_that_comes_late_isnt_shown_beside_the_one_that_was_chosen_since()
    {
        var models = Scene.FindComponent<ShowModelUIComponent>(true)!;
        var shown = new List<GameObject>();
        models.ShowModel("tower_bolt", shown.Add);
        models.ShowModel("tower_arc", shown.Add);
        WaitFor("the models", () => shown.Count > 0);
        // One model is enough to end the wait above, and the other gets 30 more frames to come
        // late.
        Run(30);
        Assert.Single(shown, model => model.IsActiveInHierarchy);
        Assert.Empty(Errors);
    }

    private static CardDescriptionPanelView Open(PlayerCardInfo card) =>
        Open<CardDescriptionPanelView>(UIDefines.CardDescriptionPanel, card);

    private static T WaitForInner<T>(CardDescriptionPanelView screen) where T : AbstractUiBusiness
    {
        UiNode? inner = null;
        // The mount goes by its class name without View: CardUpgradeMountView is sought as
        // CardUpgradeMount. Its runner must have started before the test uses it.
        WaitFor(typeof(T).Name, () => ((UiNode)screen.Handle!).HasName(typeof(T).Name[..^"View".Length], out inner)
            && inner.runner.Started);
        return (T)inner!.VM!;
    }

    private static void Click(CardUpgradeMountView mount, string key, int times = 1)
    {
        mount.OnPointer(key, UiPointerEventType.Down, null);
        mount.OnPointer(key, UiPointerEventType.Up, null);
        for (; times > 0; times--)
            mount.OnPointer(key, UiPointerEventType.Click, null);
        RunFrame();
    }
}
