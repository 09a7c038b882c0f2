/*
 * Checks that showing the level screen leads to the world map, and that a tap in its strip starts
 * a level only when it is unlocked and affordable. The second test changes one condition at a
 * time, so each refused tap has a single cause.
 */
using Framework.Ui;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>The levels in a strip.</summary>
public sealed class LevelSelectTests : ScreenJourney
{
    [Fact]
    public void Opening_the_screen_leads_to_the_world_map()
    {
        UIHelper.Show(Scene, UIDefines.LevelSelectPanel);
        WaitFor("the map", () => Scene.Name == "WorldMap" && IsOpen(UIDefines.ChapterLevelMapPanel));
        Assert.Empty(Errors);
    }

    /// <summary>The price of the level is taken after the victory, as everywhere.</summary>
    [Fact]
    public void A_level_of_the_strip_starts_once_if_it_is_open_and_can_be_paid()
    {
        var levels = Scene.FindComponent<LevelDataManger>(true)!;
        Give(new ItemInfo(ItemIds.Energy, 0));
        var strip = Open<LevelSelectPanelView>(UIDefines.LevelSelectPanel, "");
        var shown = strip.GetProperty<IUiList>("LevelItem")!.Datacontext!.Cast<LevelInfo>().ToList();
        Assert.Equal(shown.OrderBy(level => level.Key), shown);
        // Tap takes a position in the strip, not a level key, so the key is looked up first.
        var second = shown.FindIndex(level => level.Key == LevelDataManger.FirstLevel + 1);
        levels.UnLockLevel(LevelDataManger.FirstLevel + 1);
        // Unlocked, but with 0 energy: the selection must stay 0.
        Tap(second);
        Assert.Equal(0, strip.CurSelectLevelID);
        Give(new ItemInfo(ItemIds.Energy, 100));
        // Energy now suffices, but the next level was not unlocked.
        Tap(second + 1);
        Assert.Equal(0, strip.CurSelectLevelID);
        Tap(second);
        WaitFor("the fight", () => Scene.Name == "Combat" && !IsOpen(UIDefines.CombatLoading));
        Assert.Equal(LevelDataManger.FirstLevel + 1, levels.NowChapterLevelID);
        // Still 100, because entering the fight charges nothing.
        Assert.Equal(100, Items.GetItemNum(ItemIds.Energy));
        Assert.Empty(Errors);

        void Tap(int level)
        {
            strip.GetProperty<IUiList>("LevelItem")!.ScrollTo(level);
            Run(2);
            Touch(ScreenOf(Find(Find(strip, "LevelItem"), level, "Mask")).Center);
        }
    }
}
