/*
 * Runs single behaviour tree tasks against a real fight in level 1-1 and checks the status they
 * return and the shared variables they fill. Play makes each task the root of a tree of its own on
 * _host, hands it the contexts and ticks it once. The fight has to exist before that, because Play
 * and Find both go through the focused scene of SceneManager.
 */
using Engine.Objects;
using Framework.Ai;
using Framework.App;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>What stories can ask and do, in the first level.</summary>
public sealed class GuideTaskTests : IDisposable
{
    private readonly Fight _fight = new("1-1");
    private readonly SharedBehaviorContext _context = new();
    private readonly SharedBehaviorEx _ex = new();
    private readonly GameObject _host = new("story");

    public void Dispose()
    {
        // The trees on the host refer to the contexts and to the world of the fight, so they go
        // before these.
        Lifetime.DestroyNow(_host);
        _context.Dispose();
        _fight.Dispose();
    }

    [Fact]
    public void A_story_knows_how_far_the_player_is()
    {
        var level = _fight.Levels.NowChapterLevelID;
        var cards = Find<CardDataManager>();
        var card = cards.GetSelectedFormation()[0];
        var (skill, skillLevel) = card.PlayerData.SkillLevel.First();
        var items = Find<ItemDataManager>();
        items.AddItem(card.CardBaseInfo.MoneyID, 77, true);
        // Takes each result in turn and keeps the last one, so a status and its value are compared
        // together.
        var found = new SharedInt();

        Assert.Equal((TaskReturn.Success, level), Play(new GetCurCombatLevel { LevelId = found }));
        Assert.Equal(TaskReturn.Failure, Play(new IsLevelPass { LevelId = level }).Answer);
        // The same question is asked before and after the pass, so the answer must follow the
        // progress and not the level's number.
        _fight.Levels.PassCurLevel([]);
        Assert.Equal(TaskReturn.Success, Play(new IsLevelPass { LevelId = level }).Answer);
        // Without an id the task has nothing to look up and must answer Failure.
        Assert.Equal(TaskReturn.Failure, Play(new IsLevelPass()).Answer);

        Assert.Equal((TaskReturn.Success, card.PlayerData.CardLevel), Play(new GetHeroLevel { CardID = { Value = card.Key }, CardLevel = found }));
        Assert.Equal(TaskReturn.Failure, Play(new GetHeroLevel()).Answer);
        Assert.Equal((TaskReturn.Success, skillLevel),
            Play(new GetHeroSkillLevel { CardID = { Value = card.Key }, SkillID = { Value = skill }, SkillLevel = found }));
        Assert.Equal((TaskReturn.Success, items.GetItemNum(card.CardBaseInfo.MoneyID)),
            Play(new GetItemNumber { ItemID = { Value = card.CardBaseInfo.MoneyID }, ItemNum = found }));

        (TaskReturn Answer, int Found) Play(MonoBehaviorNode task) => (this.Play(task), found.Value);
    }

    [Fact]
    public void A_story_finds_a_place_of_the_world_on_the_screen_and_leads_elsewhere()
    {
        var camera = CameraManager.Instance!.Camera;
        // A point ten units before the camera in the middle of the screen must land at the canvas
        // origin, since canvas positions count from the centre.
        var middle = camera.ScreenToWorld(new(camera.PixelWidth / 2f, camera.PixelHeight / 2f, 10));
        var find = new WorldPositionToCanvasPosNod { WorldPos = { Value = middle } };
        Assert.Equal(TaskReturn.Success, Play(find));
        Assert.Equal(0, find.UIPos.Value.Length(), 0.5);

        Play(new SwitchScene());
        Assert.Contains("Switch Null Scene", Assert.Single(_fight.Errors));
        _fight.Errors.Clear();
    }

    private TaskReturn Play(MonoBehaviorNode task)
    {
        // Each call adds a new tree, so no state is carried over from the task before. The
        // variables are set before Begin, and with a single tick only tasks that finish at once
        // give their final answer.
        var run = _host.AddComponent<BehaviorTree>();
        run.Source = new() { Root = task };
        run.SetVariable(SharedBehaviorHelper.ContextKey, _context);
        run.SetVariable(SharedBehaviorHelper.ExKey, _ex);
        run.SetVariable(SharedBehaviorHelper.BuilderKey, new SharedBuildBehaviorContext { World = _fight.World });
        run.SetVariable(SharedBehaviorHelper.SceneKey, new SharedRunnableNode { Context = SceneManager.Instance!.FocusScene });
        run.Begin();
        run.Tick();
        return run.Status;
    }

    private static T Find<T>() where T : class, IComponent => SceneManager.Instance!.FocusScene!.FindComponent<T>(true)!;
}
