/*
 * Checks the task list of the city in the running game: which tasks it shows and in what order,
 * what a completed one pays, and where a task leads the player. Each test starts a city of its
 * own, brings the tasks into a known state through the data managers or by repairing and building,
 * and then touches the panel that Open returns or calls Goto on it, unless the managers alone are
 * enough. The outcome is read from items, tasks and screens. Whatever takes game time needs a Play
 * or Wait before it can be read.
 */
using Engine.Drawing;
using Engine.Entities;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

/// <summary>The tasks as the player sees them in his city.</summary>
public sealed unsafe class CityTaskTests
{
    private const int Coin = 4001, Steel = 30003;

    [Fact]
    public void A_task_that_is_done_comes_first_and_pays_once()
    {
        using var city = new City();
        // With 101 out of the way, 102 can stand in the list; the repair below is what gets it
        // done.
        city.Find<TaskDataManager>().CompleteTask(101);
        Assert.True(city.Repair(1002099));
        // A finished repair still waits for the player's confirmation, so TakeOver has to come
        // after this state has been reached.
        city.PlayUntil(() => city.Get<ConstructionState>(city[1002099]).StateType == ConstructionStateType.ToBeConfirmed, 60);
        city.TakeOver();
        // Read after the repair and before the reward, so that the differences below are those of
        // the reward alone.
        var (coins, steel) = (city.Items.GetItemNum(Coin), city.Items.GetItemNum(Steel));

        var screen = Open(city);
        Assert.Equal([102, 107], Shown());
        City.Touch(City.Part(City.Cells(screen, "TaskInfoList")[0], "CompleteButton"));
        // The button has already completed 102. Completing it again from code must not pay again,
        // or the coins would rise by more than 200 and the steel by more than 80.
        screen.Complete(city.Find<TaskDataManager>()[102]!);
        City.WaitForScreen(UIDefines.TaskComplete);
        Assert.Equal(coins + 200, city.Items.GetItemNum(Coin));
        Assert.Equal(steel + 80, city.Items.GetItemNum(Steel));
        Assert.Equal([103, 107], Shown());
        // What isn't done gives nothing.
        screen.Complete(city.Find<TaskDataManager>()[103]!);
        Assert.Equal([103, 107], Shown());
        Assert.Empty(city.Errors);

        // The list is read anew at each call, because completing a task changes it.
        IEnumerable<int> Shown() => screen.GetProperty<IUiList>("TaskInfoList")!.Datacontext!.Cast<TaskInfo>().Select(task => task.Key);
    }

    [Fact]
    public void The_tap_that_puts_a_reward_away_takes_the_next_one()
    {
        using var city = new City();
        var tasks = city.Find<TaskDataManager>();
        tasks.CompleteTask(101);
        // These two victories are what 107 and 109 ask for, so two rewards wait one behind the
        // other.
        foreach (var level in new[] { 50000001, 50000002 })
            city.Find<LevelDataManger>().PassLevel(level, []);
        var screen = Open(city);
        // Looked up only once: the same button serves the next task when the first has left the
        // list.
        var button = City.Part(City.Cells(screen, "TaskInfoList")[0], "CompleteButton");
        foreach (var task in new[] { 107, 109 })
        {
            // The first touch takes the reward of 107. The second falls while that reward is still
            // on the screen, and has to put it away and take 109 as well.
            City.Touch(button);
            City.WaitForScreen(UIDefines.TaskComplete);
            City.Wait(60);
            Assert.True(tasks[task]!.IsComplete);
        }
        // Nothing finished is left now, so this touch only puts the last reward away.
        City.Touch(button);
        City.Wait(60);
        Assert.False(City.Shows(UIDefines.TaskComplete));
        Assert.Empty(city.Errors);
    }

    /// <summary>All goals but those of buildings, which take their time.</summary>
    [Fact]
    public void Whoever_has_done_everything_can_complete_every_task()
    {
        using var city = new City();
        var tasks = city.Find<TaskDataManager>();
        var cards = city.Find<CardDataManager>();
        var levels = city.Find<LevelDataManger>();
        // The comparison relies on the order of TaskType: the kinds from CardUpgradeLevel on are
        // those that this test can reach without building.
        var goals = city.Find<TaskMainDBModelGen>().Values.FindAll(task => task.TaskType >= (int)TaskType.CardUpgradeLevel);
        // A goal that was reached from the beginning would prove nothing further down.
        Assert.All(goals, goal => Assert.False(IsReached(goal), $"{goal.Id} is reached by nothing."));

        cards.UnlockHeroAll();
        var all = new List<PlayerCardInfo>();
        cards.Select(null, null, all);
        foreach (var card in all)
        {
            card.PlayerData.CardLevel = 15;
            card.CardBaseInfo.Skills.ForEach(skill => card.PlayerData.SkillLevel[skill] = 5);
            cards.Update(card, true);
        }
        for (var time = 0; time < 2; time++)
            city.Find<ChapterSectionLevelDBModelGen>().Values.ForEach(level => levels.PassLevel(level.Id, []));
        city.Find<TechnologyTreeDBModelGen>().Values.ForEach(study => city.Find<TechnologyDataManager>().PassTechnology(study.Id));
        city.Find<PlayerCityDataManager>().PlayerLevel = 30;
        Assert.All(goals, goal => Assert.True(IsReached(goal), $"{goal.Id} can't be reached."));

        // Completing a task can open others, so the open ones are looked up again in each round.
        // FindOpen isn't limited to the goals above: tasks about buildings are completed here,
        // too, though nothing has been built.
        foreach (var _ in Waiting.Until("The last task", () => FindOpen().Count == 0, 1000))
            FindOpen().ForEach(task => Assert.True(tasks.CompleteTask(task.Key)));
        // No task may stay locked, or some task would hang on a condition that completing the
        // others doesn't meet.
        Assert.Equal(0, tasks.FindNum(new TaskNotUnlockFilter()));
        Assert.Empty(city.Errors);

        List<TaskInfo> FindOpen()
        {
            var open = new List<TaskInfo>();
            tasks.Select(new TaskUnCompleteFilter(), null, open);
            return open;
        }

        // CheckDone has to come first, since IsDone is only read afterwards and the state may have
        // changed since the last look.
        bool IsReached(TaskMainEntityGen goal)
        {
            tasks.CheckDone(goal.Id);
            return tasks[goal.Id]!.IsDone;
        }
    }

    /// <summary>In a new city, where most is still missing.</summary>
    [Theory]
    // The works are ruins.
    [InlineData(101, "CityBuildInfoMount")]
    [InlineData(104, "CityBuildPanel")]
    // These tasks need an institute, which the city doesn't have yet.
    [InlineData(105, "CombatTipInfoPanel")]
    [InlineData(207, "CombatTipInfoPanel")]
    [InlineData(301, "CombatTipInfoPanel")]
    [InlineData(204, "CombatTipInfoPanel")]
    [InlineData(108, "NewCardFormationPanel")]
    [InlineData(110, "CardDescriptionPanel")]
    [InlineData(401, "NewCardFormationPanel")]
    [InlineData(415, "CardDescriptionPanel")]
    public void A_task_leads_to_where_it_can_be_done_or_says_what_is_missing(int task, string where)
    {
        using var city = new City();
        Open(city).Goto(task);
        // The attribute can only hold constants, so the screen comes as a name and is turned into
        // its key here.
        city.Opened<AbstractUiBusiness>(UIKey.GetKey(where)!);
        Assert.False(City.Shows(UIDefines.TaskMainPanel));
        Assert.Empty(city.Errors);
    }

    /// <param name="task">A task that asks for a higher building of a certain type, or of any.</param>
    [Theory]
    [InlineData(204)]
    [InlineData(208)]
    public void A_task_leads_to_the_building_that_can_rise(int task)
    {
        const int firstStudy = 1001;
        using var city = new City();
        // In the new city of the test above, 204 ends at a notice. With this study passed there is
        // a building that can rise, and both tasks lead to it.
        city.Find<TechnologyDataManager>().PassTechnology(firstStudy);
        Open(city).Goto(task);
        Assert.Equal("中央堡", City.Text(City.Part(city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount), "BuildingName")));
        Assert.Empty(city.Errors);
    }

    /// <param name="task">What it asks for can't be built yet, or not so high.</param>
    [Theory]
    [InlineData(206)]
    [InlineData(211)]
    public void A_task_leads_to_the_study_that_it_needs(int task)
    {
        using var city = new City();
        city.Give(ItemIds.Steel, 500);
        city.Give(ItemIds.Stone, 500);
        city.Give(ItemIds.Coin, 500);
        Assert.True(city.Build((int)BuildTypeId.Institute, new(19, 13)));
        city.Play(60);
        // The building is finished, but the player hasn't taken it over yet, and it lies at the edge of his view.
        CameraManager.Instance!.MoveView(new(4000, 4000), rangeLimit: true);
        City.Wait(1);
        var edge = Look();
        // The first Goto leads to the unconfirmed building instead of the study, and does so by
        // moving the view.
        Open(city).Goto(task);
        City.Wait(60);
        // The building has to move at least 50 to the left and stay on the screen: from 900 it may
        // end anywhere between 0 and 850.
        Assert.InRange(Look().X, 0, edge.X - 50);
        // There no panel covers it.
        Assert.InRange(Look().Y / Display.Height, 0.35f, 0.65f);
        Assert.False(City.Shows(UIDefines.CombatTipInfoPanel));
        // Only after the building has been taken over does the same task lead on to the study.
        city.TakeOver();
        Open(city).Goto(task);
        city.Opened<TechnologyTreePanelView>(UIDefines.TechnologyTree);
        Assert.Empty(city.Errors);

        // Projected again at each call, so it follows the camera while the building itself stays
        // where it is.
        float3 Look() => CameraManager.Instance!.Camera.WorldToScreen(city.Get<Translation>(city[1014000]).Value);
    }

    [Fact]
    public void A_task_leads_to_the_ruin_that_is_being_repaired()
    {
        using var city = new City();
        Assert.True(city.Repair(1001099));
        // Long enough for the repair to begin and too short to end it. Without a repair, 101 leads
        // to CityBuildInfoMount instead.
        city.Play(1);
        Open(city).Goto(101);
        Assert.Equal("轧钢厂废墟", City.Text(City.Part(city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount), "BuildingName")));
    }

    /// <param name="task">A task that asks for a certain level, or for any.</param>
    /// <param name="level">The level that the map shows.</param>
    [Theory]
    [InlineData(107, 50000001)]
    [InlineData(511, 50000003)]
    public void Levels_are_won_on_the_world_map(int task, int level)
    {
        using var city = new City();
        // All levels before 50000003 are won, which makes that the next one for a task that
        // accepts any level; 107 still names its own.
        for (var won = LevelDataManger.FirstLevel; won < 50000003; won++)
            city.Find<LevelDataManger>().PassLevel(won, []);
        Open(city).Goto(task);
        City.WaitForScreen(UIDefines.MapMainUI);
        City.WaitForScreen(UIDefines.ChapterLevelMapPanel);
        Assert.Equal(level, City.Screen<ChapterLevelMapPanelView>(UIDefines.ChapterLevelMapPanel).CurLevelId);
        Assert.Empty(city.Errors);
    }

    /// <summary>
    /// The argument is evaluated first, so the main screen of the city is up before the task panel
    /// is opened from it.
    /// </summary>
    private static TaskMainPanelView Open(City city) =>
        city.Open<TaskMainPanelView>(UIDefines.TaskMainPanel, city.Opened<CityMainUIView>(UIDefines.CityMainUI));
}
