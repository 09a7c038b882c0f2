/*
 * Plays runs of the breach, from the list of its levels through a fight to the choice of a mark,
 * its bearer and the result. The state of a run lives in RogueDataManager and the levels' progress
 * in LevelDataManger; tests that begin in the middle of a run set these first and then open a
 * screen, which must show what it finds there. Calling GetInfo reads the saved state again and so
 * plays the part of a restart. Fights are real, but Win ends them early, and it must be called
 * only while no marks are on offer.
 */
using Engine.Canvas;
using Framework.Map;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>A run through the breach, as the player taps through it.</summary>
public sealed class RogueScreenTests : ScreenJourney
{
    /// <summary>
    /// The breach's levels are numbered from 900 above the first ordinary one, and the next level
    /// of a run is one higher.
    /// </summary>
    private const int FirstLevel = LevelDataManger.FirstLevel + 900;
    private const int BoltTower = 2001, Mortar = 2002, ArcTower = 2003, Bulwark = 2006, Beacon = 2009;
    private const int FineDrawing = 10003;
    private const int Steel = 95001, Edge = 95002, Point = 95007, Thin = 95008, Skyward = 95013, Kindling = 95014;

    private static LevelDataManger Levels => Scene.FindComponent<LevelDataManger>(true)!;
    private static RogueDataManager Rogue => Scene.FindComponent<RogueDataManager>(true)!;
    private static CombatWorld World => Scene.GetComponent<MapNode>()!.GetComponent<CombatWorld>()!;

    [Fact]
    public void A_run_goes_on_where_it_stood_although_the_game_was_killed()
    {
        Levels.UnLockLevel(FirstLevel);
        // Writes the run down before anything else, so that the later calls of GetInfo have a
        // saved state to read.
        Rogue.SaveToLocal();
        var screen = Open<RogueView>(UIDefines.Rogue);
        var levels = Find(screen, "RogueLevelItemList");
        // Only the first level was unlocked, so a tap on the second brings a tip and no fight.
        Tap(Find(levels, 1, "Mask"));
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Find(screen, "ResourceSave").GetComponent<Toggle>()!.IsOn = true;
        var energy = Find(screen, "ResourceInitNum").GetComponent<InputField>()!;
        // More than is allowed. The value is cut to the highest permitted one, which has to equal
        // the main player's MAX_MP once the fight runs.
        energy.Text = "99";
        var most = Rogue.InitResourceNum;
        energy.Text = "9";
        // Not a number, so the 9 entered before has to stay; the fight must begin with exactly
        // that.
        energy.Text = "9x";
        Find(screen, "BaseSave").GetComponent<Toggle>()!.IsOn = true;
        // Also what was set is there again.
        Rogue.GetInfo();
        // Two quick taps on the open level may start only one fight.
        Tap(Find(levels, 0, "Mask"), times: 2);
        WaitForFight();
        Assert.Equal(FirstLevel, Levels.NowChapterLevelID);
        Assert.Equal(9, ReadEnergy());
        Assert.Equal(World.EntityManager.Get<EntityNumber>(Level.MainPlayer).Value.MAX_MP, most);

        Win(bastionHp: 700);
        // Whoever starts the game anew reads all of this again.
        Rogue.GetInfo();
        var offered = Rogue.OfferedBuffs;
        Assert.False(Rogue.IsFirst);
        Assert.Equal(700, Rogue.BaseHp);
        // Three marks are offered and no two are the same.
        Assert.Equal(3, offered.Distinct().Count());
        Assert.True(Rogue.BaseAttack > 0);
        Assert.True(Levels.GetLevelPassInfo(FirstLevel));
        var choice = WaitForScreen<RogueBuffChooseView>(UIDefines.RogueBuffChoose);
        // The choice comes before the result, which may not open until a mark has found its
        // bearer.
        Assert.False(IsOpen(UIDefines.CombatComplete));
        Tap(Find(Find(choice, "BuffItemList"), 1, "Mask"));
        // Closing the list of bearers takes the choice back: the marks are still offered, and
        // another can be picked.
        Tap(Find(WaitForScreen<RoleAddBuffView>(UIDefines.RoleAddBuff), "Close"));
        Tap(Find(Find(choice, "BuffItemList"), 2, "Mask"));
        var bearers = WaitForScreen<RoleAddBuffView>(UIDefines.RoleAddBuff);
        // The second card of the formation gets the mark. The double tap must not give it twice,
        // which the check for a single new mark shows.
        Tap(Find(Find(bearers, "FormationList"), 1, "Btn_Click"), times: 2);
        var result = WaitForScreen<CombatCompleteView>(UIDefines.CombatComplete);
        Assert.False(IsOpen(UIDefines.RoleAddBuff));
        Assert.False(IsOpen(UIDefines.RogueBuffChoose));
        Rogue.GetInfo();
        var bearer = Rogue[Cards.GetSelectedFormationIds()[1]]!;
        // The third mark is expected, the one picked last, and not the second, whose bearer was
        // never chosen.
        Assert.Equal(offered[2], Assert.Single(bearer.NewBuffs));
        Assert.Empty(Rogue.OfferedBuffs);

        var last = Scene.GetComponent<MapNode>();
        // ResourceSave was switched on, so what is left now has to be the energy that the next
        // fight begins with.
        var left = Rogue.CurResource;
        Assert.True(left >= 9);
        WaitFor("the buttons", () =>
        {
            Tap(Find(result, "TapMask"));
            return Find(result, "Buttom").GameObject.IsActiveInHierarchy;
        });
        Run(frames: 30);
        Tap(Find(result, "Next"));
        WaitFor("the next level", () => Scene.GetComponent<MapNode>() != last);
        WaitForFight();
        Assert.Equal(FirstLevel + 1, Levels.NowChapterLevelID);
        Assert.Equal(left, ReadEnergy());
        // This bastion is stronger than the last one, and wounded as badly.
        var health = (int)World.EntityManager.Get<EntityNumber>(Level.Bastion).Value.MAX_HP;
        // The share of health is kept, not the number. If the maximum were 1000 in the fight that
        // was won and 1200 now, 700 would become 700 * 1200 / 1000 = 840.
        Assert.Equal(700 * health / Rogue.BaseHpMax, World.EntityManager.Get<EntityResources>(Level.Bastion).Hp);

        // Leaving in the middle of a fight leads to the map with the run's screen open again.
        WaitForScreen<MainCombatUIView>(UIDefines.MainCombatUI).OnClicked("ExitBtn");
        WaitFor("the map", () => Scene is { Name: "WorldMap" } && IsOpen(UIDefines.Rogue));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_last_victory_wins_the_run_and_the_next_one_begins_whole()
    {
        var run = Levels.SelectRogueLevels();
        run.ForEach(level => Levels.UnLockLevel(level.Key));
        // Everything but the last level counts as passed, so one more victory completes the run.
        run.SkipLast(1).ToList().ForEach(level => Levels.PassLevel(level.Key, []));
        Rogue.IsFirst = false;
        Rogue.SaveBaseHp = true;
        Rogue.BaseHp = 1;
        Rogue.BaseHpMax = 3;
        var screen = Open<RogueView>(UIDefines.Rogue);
        // One of three points is 33.3 percent, and it is shown rounded up.
        Assert.Equal("34%", Text(screen, "BaseHP"));
        Assert.False(IsShown(screen, "Won"));
        // Starts the last level directly, without a tap on its entry in the list.
        screen.StartCombat(run[^1]);
        WaitForFight();
        Win(bastionHp: 700);
        Assert.True(IsShown(WaitForScreen<RogueBuffChooseView>(UIDefines.RogueBuffChoose), "Won"));
        // Leaves without choosing a mark. The run is won all the same, and the wounded bastion is
        // no longer shown, since the next run begins with a whole one.
        WaitForScreen<MainCombatUIView>(UIDefines.MainCombatUI).OnClicked("ExitBtn");
        WaitFor("the map", () => Scene is { Name: "WorldMap" } && IsOpen(UIDefines.Rogue));
        screen = WaitForScreen<RogueView>(UIDefines.Rogue);
        Assert.True(IsShown(screen, "Won"));
        Assert.False(IsShown(screen, "BaseHPRow"));
        Assert.Empty(Errors);

        static bool IsShown(AbstractUiBusiness screen, string key) => Find(screen, key).GameObject.IsActiveInHierarchy;
    }

    [Fact]
    public void Equal_marks_of_a_card_are_told_together()
    {
        var card = Cards.GetSelectedFormationIds()[0];
        // The equal marks aren't neighbours, yet they are joined at the place of the first one
        // with a count. A mark that is there once gets no number.
        Rogue.GetOrCreateRogueInfo(card)!.Buffs = [95002, 95014, 95002];
        Assert.Equal("磨刃×2 火种", Rogue.NameBuffs(card));
    }

    [Fact]
    public void While_the_breach_is_closed_each_of_its_levels_names_the_one_that_opens_it()
    {
        var screen = Open<RogueView>(UIDefines.Rogue);
        // Nothing was unlocked here. Even the fourth level names 1-6, which opens the whole
        // breach, and not the level before it.
        Tap(Find(Find(screen, "RogueLevelItemList"), 3, "Mask"));
        Assert.Equal("先通过“1-6 灯塔下”", Text(WaitForScreen<CombatTipInfoPanelView>(UIDefines.CombatTipInfoPanel), "Tip"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_first_victory_in_each_level_brings_what_the_breach_promises()
    {
        var awards = Scene.FindComponent<AwardDBModelGen>(true)!;
        var rows = Scene.FindComponent<ChapterSectionLevelDBModelGen>(true)!.Values.Where(row => row.IsRogue);
        Assert.All(rows, row =>
        {
            // Asks for what a first victory brings, as a repeated one may bring something else.
            var won = awards.GetAwardItemList(row.AwardId, isFirstTime: true);
            Assert.Contains(won, item => item.Key == ItemIds.Diamond);
            Assert.Contains(won, item => item.Key == FineDrawing);
        });
    }

    [Fact]
    public void Who_left_before_he_chose_finds_the_same_marks_on_the_table()
    {
        // An open offer is all that tells of an interrupted choice. Opening the run's screen has
        // to bring the choice up again by itself.
        Rogue.OfferedBuffs = [95002, 95009, 95018];
        Open<RogueView>(UIDefines.Rogue);
        var choice = WaitForScreen<RogueBuffChooseView>(UIDefines.RogueBuffChoose);
        // With this on, one pick goes to the whole formation, and nobody is asked for a bearer.
        Rogue.GroupShareAward = true;
        var cards = Cards.GetSelectedFormationIds().ConvertAll(Rogue.GetOrCreateRogueInfo);
        Tap(Find(Find(choice, "BuffItemList"), 1, "Mask"), times: 2);
        WaitFor("the run", () => !IsOpen(UIDefines.RogueBuffChoose));
        // A second finger may have touched another mark in the same moment.
        Assert.False(Rogue.Choose(95002, cards!));
        Assert.All(cards, card => Assert.Equal([95009], card!.NewBuffs));
        Assert.True(IsOpen(UIDefines.Rogue));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Marks_that_no_longer_exist_give_way_to_others()
    {
        // Written as the game saves it: the ids joined by a bar, under the common prefix and the
        // name of the property. None of these three is a mark.
        PlayerDataManger.Instance.SetString(RogueDataManager.LocalSaveName + nameof(Rogue.OfferedBuffs), "1|2|3");
        Rogue.GetInfo();
        Open<RogueView>(UIDefines.Rogue);
        // The third entry can be tapped and leads on to the bearers, so the offer has been filled
        // up with marks that exist.
        Tap(Find(Find(WaitForScreen<RogueBuffChooseView>(UIDefines.RogueBuffChoose), "BuffItemList"), 2, "Mask"));
        WaitForScreen<RoleAddBuffView>(UIDefines.RoleAddBuff);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Without_a_formation_a_mark_finds_a_bearer_but_no_fight_begins()
    {
        Levels.UnLockLevel(FirstLevel);
        // Walks over a copy, so that removing cards can't disturb the loop.
        Cards.GetSelectedFormationIds().ToList().ForEach(card => Cards.RemoveFromFormation(card));
        Rogue.OfferedBuffs = [95002];
        var screen = Open<RogueView>(UIDefines.Rogue);
        var choice = WaitForScreen<RogueBuffChooseView>(UIDefines.RogueBuffChoose);
        Tap(Find(Find(choice, "BuffItemList"), 0, "Mask"));
        var bearers = WaitForScreen<RoleAddBuffView>(UIDefines.RoleAddBuff);
        // The list isn't empty although the formation is, so other cards must be offered as
        // bearers.
        Tap(Find(Find(bearers, "FormationList"), 0, "Btn_Click"));
        WaitFor("the run", () => !IsOpen(UIDefines.RogueBuffChoose));
        Assert.Equal([95002], Assert.Single(Rogue.GetAll(), card => card.NewBuffs.Count > 0).NewBuffs);
        Tap(Find(Find(screen, "RogueLevelItemList"), 0, "Mask"));
        // The level is open, but without a formation the tap leads to a question and not to a
        // fight.
        WaitFor("the question", () => IsOpen(UIDefines.CommonConfirmPanel));
        Assert.Empty(Errors);
    }

    /// <param name="mark">The mark.</param>
    /// <param name="useless">Those of the formation who would gain nothing by it.</param>
    [Theory]
    [InlineData(Steel)]
    [InlineData(Edge, Bulwark, Beacon)]
    [InlineData(Point, Bulwark, Beacon, ArcTower)]
    [InlineData(Thin, Bulwark, Beacon, BoltTower, Mortar)]
    [InlineData(Skyward, Bulwark, Beacon, Mortar)]
    [InlineData(Kindling, Bulwark, Beacon, BoltTower)]
    public void Whoever_would_gain_nothing_by_a_mark_says_so(int mark, params int[] useless)
    {
        // The formation is emptied and built anew, so that its order is known: the entry at index
        // i has to belong to formation[i].
        Cards.GetSelectedFormationIds().ToList().ForEach(card => Cards.RemoveFromFormation(card));
        Cards.UnlockHeroAll();
        int[] formation = [BoltTower, Mortar, ArcTower, Bulwark, Beacon];
        Assert.All(formation, card => Assert.True(Cards.AddToFormation(card)));
        // This tower bears Kindling already, and so it is expected among the useless ones when
        // Kindling is offered again.
        Rogue.GetOrCreateRogueInfo(BoltTower)!.NewBuffs = [Kindling];
        var marks = Scene.FindComponent<BuffSkillInfoDBModelGen>(true)!;
        var bearers = Find(Open<RoleAddBuffView>(UIDefines.RoleAddBuff, new object?[] { marks.GetData(mark), null }), "FormationList");
        // Both sides are sorted, since the cases list the cards in no particular order. Steel
        // names none, so no card may be marked for it.
        Assert.Equal(useless.Order(), formation.Where((_, i) => Find(bearers, i, "Useless").GameObject.IsActiveInHierarchy).Order());
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Read from the scene in focus on each use, so after a change of level it belongs to the new
    /// fight.
    /// </summary>
    private static CombatMapMainSystem Level => World.GetEcsSystem<CombatMapMainSystem>()!;

    private static int ReadEnergy() => World.EntityManager.Get<EntityResources>(Level.MainPlayer).Mp;

    /// <summary>
    /// The order matters: Level can be reached only once the scene has its map, so that is checked
    /// first. The bastion must stand, as tests read and change its health right after.
    /// </summary>
    private static void WaitForFight() => WaitFor("the fight", () =>
        Scene is { Name: "Combat" } && Scene.GetComponent<MapNode>() is { runner.Started: true } && Level is { IsBastionStanding: true }
        && IsOpen(UIDefines.MainCombatUI));

    /// <summary>The fight is a real one, which is cut short.</summary>
    private static void Win(int bastionHp)
    {
        // Waits until the fight is really under way before its state is replaced.
        WaitFor("its begin", () => Level.Status == CombatStatus.Combat);
        // The health is set before the victory, because the run takes over what the bastion has
        // left at that moment. Its other resources are kept.
        World.EntityManager.Set(Level.Bastion, World.EntityManager.Get<EntityResources>(Level.Bastion) with { Hp = bastionHp });
        World.SetSingleton(new CombatMapMainComponent(CombatStatus.Succeed));
        // New marks on offer are the sign that the victory has been dealt with. Were some left
        // from before, this wait would end too early.
        WaitFor("the victory", () => Rogue.OfferedBuffs.Count > 0);
    }
}
