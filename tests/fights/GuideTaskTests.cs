/*
 * Runs single story tasks against a live fight or city and checks their answer together with what
 * they wrote or changed. The private `Play` is the common way: it puts the task as root into a
 * behavior tree on `_host`, hands over the shared context, the world and the focused scene, ticks
 * the tree once and returns its status. Results come back through shared variables such as
 * `SharedInt`, which the tests read after the tick. The fight or city must be open first, since
 * both `Play` and `Find` rely on the focused scene.
 */
using Engine.Objects;
using Framework.Ai;
using Framework.App;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>What stories can ask and do.</summary>
public sealed unsafe class GuideTaskTests : IDisposable
{
    /// <summary>
    /// Handed to each tree that a test runs, so a master set here applies to the tasks played
    /// afterwards.
    /// </summary>
    private readonly SharedBehaviorContext _context = new();
    private readonly SharedBehaviorEx _ex = new();
    private readonly GameObject _host = new("story");

    public void Dispose()
    {
        // The host goes first, and with it the trees that hold the context, then the context
        // itself.
        Lifetime.DestroyNow(_host);
        _context.Dispose();
    }

    [Fact]
    public void A_story_knows_how_far_the_player_is()
    {
        using var fight = new Fight("1-1");
        var level = fight.Levels.NowChapterLevelID;
        var cards = Find<CardDataManager>();
        var card = cards.GetSelectedFormation()[0];
        var (skill, skillLevel) = card.PlayerData.SkillLevel.First();
        var items = Find<ItemDataManager>();
        items.AddItem(card.CardBaseInfo.MoneyID, 77, true);
        // One variable takes the results of several tasks. After a failure it may still hold an
        // older number, so the failing cases compare only the answer.
        var found = new SharedInt();

        Assert.Equal((TaskReturn.Success, level), Play(new GetCurCombatLevel { LevelId = found }));
        Assert.Equal(TaskReturn.Failure, Play(new IsLevelPass { LevelId = level }).Answer);
        // The same question is asked before and after this call, so the change of answer comes
        // from passing the level. A task without a level id still fails afterwards.
        fight.Levels.PassCurLevel([]);
        Assert.Equal(TaskReturn.Success, Play(new IsLevelPass { LevelId = level }).Answer);
        Assert.Equal(TaskReturn.Failure, Play(new IsLevelPass()).Answer);

        Assert.Equal((TaskReturn.Success, card.PlayerData.CardLevel),
            Play(new GetHeroLevel { CardID = { Value = card.Key }, CardLevel = found }));
        Assert.Equal(TaskReturn.Failure, Play(new GetHeroLevel()).Answer);
        Assert.Equal((TaskReturn.Success, skillLevel),
            Play(new GetHeroSkillLevel { CardID = { Value = card.Key }, SkillID = { Value = skill }, SkillLevel = found }));
        Assert.Equal((TaskReturn.Success, items.GetItemNum(card.CardBaseInfo.MoneyID)),
            Play(new GetItemNumber { ItemID = { Value = card.CardBaseInfo.MoneyID }, ItemNum = found }));

        (TaskReturn Answer, int Found) Play(MonoBehaviorNode task) => (this.Play(fight.World, task), found.Value);
    }

    [Fact]
    public void A_story_finds_a_place_of_the_world_on_the_screen_and_leads_elsewhere()
    {
        using var fight = new Fight("1-1");
        var camera = CameraManager.Instance!.Camera;
        // The middle of the screen, ten units deep, is turned into a place in the world. The task
        // has to lead it back to the canvas, whose positions count from the middle, so the
        // expected length is 0.
        var middle = camera.ScreenToWorld(new(camera.PixelWidth / 2f, camera.PixelHeight / 2f, 10));
        var find = new WorldPositionToCanvasPosNod { WorldPos = { Value = middle } };
        Assert.Equal(TaskReturn.Success, Play(fight.World, find));
        Assert.Equal(0, find.UIPos.Value.Length(), 0.5);

        Play(fight.World, new SwitchScene());
        // Switching without a scene must report exactly one error. It is expected, so it is
        // cleared once it has been checked.
        Assert.Contains("Switch Null Scene", Assert.Single(fight.Errors));
        fight.Errors.Clear();
    }

    [Fact]
    public void A_story_that_can_point_at_nobody_goes_another_way()
    {
        using var fight = new Fight("1-1");
        var found = new SharedInt();
        var point = new ShowNoviceGuideHandleUIWithEntity { Entity = TrackTargetType.None };
        // A selector tries its next child only when the one before has failed. So the level number
        // in `found` proves that pointing at nobody failed and that the second task ran.
        Assert.Equal(TaskReturn.Success, Play(fight.World, new SelectorTask { Children = [point, new GetCurCombatLevel { LevelId = found }] }));
        Assert.Equal(fight.Levels.NowChapterLevelID, found.Value);
    }

    [Fact]
    public void A_story_begins_a_fight_and_deals_a_card()
    {
        using var fight = new Fight("1-1");
        fight.WaitForScreen(UIDefines.MainCombatUI);
        var level = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        // Both switches are turned off first. Otherwise the check below would hold even if the two
        // tasks did nothing.
        level.AutoStartCombat = level.Configs.AutoRefresh = false;
        Assert.Equal(TaskReturn.Success, Play(fight.World, new StartCombat()));
        Assert.Equal(TaskReturn.Success, Play(fight.World, new StartAutoRefresh()));
        Assert.True(level.AutoStartCombat && level.Configs.AutoRefresh);

        fight.PlayUntil(() => fight.Hand.Slots[0] != null, 20);
        // The first slot must be filled by now, because its id is compared. Another card that can
        // be built is chosen, so that its arrival in the slot can only be a change.
        var other = level.PropTypeIdDic.Keys.First(prop => prop != fight.Hand.Slots[0]!.Id && level.CanBuild(prop));
        Play(fight.World, new RefreshPropById { PropId = { Value = other } });
        fight.PlayUntil(() => fight.Hand.Slots[0]?.Id == other, 5);
    }

    [Fact]
    public void A_story_knows_and_changes_the_city()
    {
        using var city = new City();
        Assert.Equal(TaskReturn.Failure, Play(city.World, new StartCombat()));
        var technologies = city.Find<TechnologyDataManager>();
        var all = new List<TechnologyInfo>();
        technologies.Select(null, null, all);
        // An entry that is still closed is picked, so the first answer is a failure and the second
        // shows the effect. The city must have at least one such technology, and likewise one
        // locked building further down.
        var technology = all.Find(one => !one.IsStudied)!.Key;
        Assert.Equal(TaskReturn.Failure, Play(city.World, new IsTechnologyStudied { TechnologyId = technology }));
        technologies.PassTechnology(technology);
        Assert.Equal(TaskReturn.Success, Play(city.World, new IsTechnologyStudied { TechnologyId = technology }));

        var buildings = city.Find<CityBuildingDataManager>();
        var kinds = new List<CityBuildingInfo>();
        buildings.Select(null, null, kinds);
        var building = kinds.Find(one => !one.Unlock)!.Key;
        Play(city.World, new UnlockCityBuild { UnlockBuildId = { Value = building } });
        Assert.True(buildings.IsBuildUnlocked(building));

        EntityNode* store = city[city.Buildings.First(kind => city.World.EntityManager.Has<WarehouseEntity>(city[kind]->Entity))];
        var stored = city.Get<WarehouseEntity>(store).CurrentStorage;
        // The task takes the building it acts on from the context, so the warehouse has to be made
        // master before the task is played.
        _context.SetMaster(store);
        Assert.Equal(TaskReturn.Success, Play(city.World, new SpawnCityResource { Num = { Value = 1 } }));
        Assert.Equal(stored + 1, city.Get<WarehouseEntity>(store).CurrentStorage);
    }

    private TaskReturn Play(CombatWorld world, BehaviorTask task)
    {
        *_ex.Data = new(world.Values, world.Singleton);
        // Each call adds a new tree to the same host. The variables are set before `Begin`, so
        // that the task finds them from the start. There is one tick only, so a task that needs
        // longer would not have its final answer yet.
        var run = _host.AddComponent<BehaviorTree>();
        run.Source = new() { Root = task };
        run.SetVariable(SharedBehaviorHelper.ContextKey, _context);
        run.SetVariable(SharedBehaviorHelper.ExKey, _ex);
        run.SetVariable(SharedBehaviorHelper.BuilderKey, new SharedBuildBehaviorContext { World = world });
        run.SetVariable(SharedBehaviorHelper.SceneKey, new SharedRunnableNode { Context = SceneManager.Instance!.FocusScene });
        run.Begin();
        run.Tick();
        return run.Status;
    }

    private static T Find<T>() where T : class, IComponent => SceneManager.Instance!.FocusScene!.FindComponent<T>(true)!;
}
