/*
 * Checks the list of tasks through the opened screen: that a finished task leads the list and pays
 * its reward once, and that going to a task opens the screen where it can be done or a hint about
 * what is missing. Each test starts a new city and reaches the list through Open.
 */
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>The tasks as the player sees them in his city.</summary>
public sealed unsafe class CityTaskTests
{
    private const int Coin = 4001, Steel = 30003, Stone = 30004;

    [Fact]
    public void A_task_that_is_done_comes_first_and_pays_once()
    {
        using var city = new City();
        city.Find<TaskDataManager>().CompleteTask(101);
        city.Give(Steel, 500);
        city.Give(Stone, 500);
        Assert.True(city.Repair(1002099));
        city.PlayUntil(() => city.Get<ConstructionState>(city[1002099]).StateType == ConstructionStateType.ToBeConfirmed, 60);
        city.TakeOver();
        // Read only after the repair is paid for and taken over, so that the difference below is
        // the reward alone.
        var (coins, steel) = (city.Items.GetItemNum(Coin), city.Items.GetItemNum(Steel));

        var screen = Open(city);
        Assert.Equal([102, 107], Shown());
        City.Touch(City.Part(City.Cells(screen, "TaskInfoList")[0], "CompleteButton"));
        // The button has completed task 102 already. This second call must add nothing, or the
        // sums below would be too high.
        screen.Complete(city.Find<TaskDataManager>()[102]!);
        City.WaitForScreen(UIDefines.TaskComplete);
        Assert.Equal((coins + 200, steel + 80), (city.Items.GetItemNum(Coin), city.Items.GetItemNum(Steel)));
        Assert.Equal([103, 107], Shown());
        // What isn't done gives nothing.
        screen.Complete(city.Find<TaskDataManager>()[103]!);
        Assert.Equal([103, 107], Shown());
        Assert.Empty(city.Errors);

        // Reads the list's data anew at each call, so the same function shows it before and after
        // a task is completed.
        IEnumerable<int> Shown() => screen.GetProperty<IUiList>("TaskInfoList")!.Datacontext!.Cast<TaskInfo>().Select(task => task.Key);
    }

    /// <summary>In a new city, where most is still missing.</summary>
    [Theory]
    // The works are ruins.
    [InlineData(101, "CityBuildInfoMount")]
    [InlineData(104, "CityBuildPanel")]
    // There is no institute yet.
    [InlineData(105, "CombatTipInfoPanel")]
    [InlineData(207, "CombatTipInfoPanel")]
    [InlineData(301, "CombatTipInfoPanel")]
    [InlineData(204, "CityBuildTipMount")]
    [InlineData(208, "CityBuildTipMount")]
    [InlineData(108, "NewCardFormationPanel")]
    [InlineData(110, "CardDescriptionPanel")]
    [InlineData(401, "NewCardFormationPanel")]
    [InlineData(415, "CardDescriptionPanel")]
    public void A_task_leads_to_where_it_can_be_done_or_says_what_is_missing(int task, string where)
    {
        using var city = new City();
        Open(city).Goto(task);
        city.Opened<AbstractUiBusiness>(UIKey.GetKey(where)!);
        // Going to a task must also close the list, or it would cover the screen it leads to.
        Assert.False(City.Shows(UIDefines.TaskMainPanel));
        Assert.Empty(city.Errors);
    }

    [Theory]
    [InlineData(107)]
    [InlineData(511)]
    public void Levels_are_won_on_the_world_map(int task)
    {
        using var city = new City();
        Open(city).Goto(task);
        City.WaitForScreen(UIDefines.MapMainUI);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// The city's main screen has to be open first, as the list is opened from it.
    /// </summary>
    private static TaskMainPanelView Open(City city) =>
        city.Open<TaskMainPanelView>(UIDefines.TaskMainPanel, city.Opened<CityMainUIView>(UIDefines.CityMainUI));
}
