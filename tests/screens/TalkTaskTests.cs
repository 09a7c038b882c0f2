/*
 * Runs single guide tasks, wrapped in a small tree, against a live fight and checks when each one
 * ends and what it leaves on the screen. Start builds and registers the tree and gives the run its
 * variables, so it needs the scene the fight has brought into focus. The tests then step the
 * fight, put touches in, and read either the run's IsRunning or the screens that are shown. The
 * story test is the exception: it has no tree, and the test itself must update the story after
 * each frame.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Framework.Actions;
using Framework.Ai;
using Framework.App;
using Framework.Assets;
using Framework.Ui;
using Framework.World;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

/// <summary>Tasks of the guide's trees, each by itself.</summary>
public sealed class TalkTaskTests : IDisposable
{
    private const int Runner = 3001, Material = 30011;

    /// <summary>
    /// Turns seconds into the frame counts that Wait takes.
    /// </summary>
    private const int FramesPerSecond = 60;

    /// <summary>
    /// xUnit creates the class anew for each test case, so no case sees the fight of another.
    /// </summary>
    private readonly Fight _fight = new("1-1");

    private static SceneNode Scene => SceneManager.Instance!.FocusScene!;

    /// <summary>
    /// Runs after each test case, so an error that the fight has collected fails even a test whose
    /// own checks passed.
    /// </summary>
    public void Dispose()
    {
        Assert.Empty(_fight.Errors);
        _fight.Dispose();
    }

    [Fact]
    public void Words_follow_who_says_them_until_they_are_tapped_away()
    {
        // The first task looks somebody up by ID, so the tree is started only once there are
        // enemies on the field.
        _fight.PlayUntil(() => _fight.Enemies.Count > 0, 10);
        // The first task writes the entity it finds to variable 0 of the track scope, and the
        // second reads it from there. Scope and index have to agree in both.
        var run = Start(
            new GetEntityByIdNode { ID = new() { Value = Runner }, Write = new(RoutineScope.Track, 0) },
            new ShowMoveDialogUI { Entity = VariableEntitySelector.Blackboard(RoutineScope.Track, 0), YOffset = 2, Speak = "快走！" });
        _fight.WaitForScreen(UIDefines.MoveDialogPanel);
        Assert.Equal("快走！", Find(UIDefines.MoveDialogPanel, "GuideText").GetComponent<Label>()!.Text);
        var box = Find(UIDefines.MoveDialogPanel, "GuideTextBg");
        var before = box.Position;
        _fight.Play(2);
        Assert.True(run.IsRunning);
        // The box has moved while the task still waits for the tap, so the words are placed again
        // as the fight goes on and not just once.
        Assert.NotEqual(before, box.Position);
        _fight.Touch(new float2(400));
        _fight.Play(1);
        Assert.False(_fight.Shows(UIDefines.MoveDialogPanel));
        Assert.False(run.IsRunning);
    }

    [Fact]
    public void Of_two_talks_that_are_due_at_once_none_is_lost()
    {
        // Two separate trees ask for the same panel before a frame has passed between them.
        var (first, second) = (Start(new ShowDialogUI { TalkId = 102 }), Start(new ShowDialogUI { TalkId = 121 }));
        _fight.WaitForScreen(UIDefines.DialogPanel);
        _fight.Wait(FramesPerSecond);
        _fight.TapBeside();
        _fight.Wait(FramesPerSecond);
        Assert.True(_fight.Shows(UIDefines.DialogPanel));
        // Exactly one has ended after the first tap, and the panel is up again for the other.
        // Which of them goes first is left open.
        Assert.NotEqual(first.IsRunning, second.IsRunning);
        _fight.TapBeside();
        _fight.Wait(FramesPerSecond);
        Assert.False(first.IsRunning || second.IsRunning);
    }

    [Fact]
    public void Advice_comes_at_once_when_somebody_has_talked()
    {
        // The idle wait asks for 20 seconds but begins only after the talk, and just two seconds
        // pass after the tap. The run can be over by then only because the talk cuts the wait
        // short.
        var run = Start(new ShowDialogUI { TalkId = 102 }, new WaitForIdleHands { Time = { Value = 20 } });
        _fight.WaitForScreen(UIDefines.DialogPanel);
        _fight.Wait(FramesPerSecond);
        _fight.TapBeside();
        _fight.Wait(2 * FramesPerSecond);
        Assert.False(run.IsRunning);
    }

    [Fact]
    public void Nobody_waits_for_a_talk_that_was_closed_before_it_came()
    {
        var run = Start(new ShowDialogUI { TalkId = 102 });
        // The name is known as soon as the screen has a node, which is before it is shown. Going
        // on frame by frame stops the test in that gap.
        foreach (var _ in Waiting.Until("the talk", () => Scene.UI!.HasName(UIDefines.DialogPanel.Name, out var _)))
            _fight.Wait(1);
        // Makes sure that the gap was met. If the panel were already up, this would be the
        // ordinary closing of a talk.
        Assert.False(_fight.Shows(UIDefines.DialogPanel));
        UIHelper.Hide(Scene, UIDefines.DialogPanel);
        _fight.Wait(FramesPerSecond);
        Assert.False(run.IsRunning);
    }

    [Fact]
    public void The_levels_that_give_a_material_are_shown()
    {
        var run = Start(new ShowGetMaterialFromChapterPanel { ItemId = new() { Value = Material } });
        _fight.WaitForScreen(UIDefines.GetMaterialFromChapterPanel);
        _fight.Wait(5);
        // Nobody has closed the panel, so the task only opens it and doesn't wait for its end.
        Assert.False(run.IsRunning);
    }

    [Fact]
    public void A_hint_leaves_with_its_step_and_lets_the_fight_go_on()
    {
        // The hint points into the console of the fight, so the tests with this key first wait
        // until combat has begun.
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 10);
        _fight.Play(2);
        Start(new ParallelTask
        {
            Children =
            [
                new ReturnFailureTask { Children = [new WaitMonoNode { Time = { Value = 5 } }] },
                new PointAtElement { Key = "console/slot1" },
            ],
        });
        // The wait of 5 seconds is turned into a failure, which ends the parallel task and with it
        // the hint that nobody has tapped. Six seconds of frames leave room for that.
        _fight.WaitForScreen(UIDefines.NewGuidePanel);
        _fight.Wait(6 * FramesPerSecond);
        Assert.False(_fight.Shows(UIDefines.NewGuidePanel));
        // A hint that is cut off from outside must not leave the fight at speed 0.
        Assert.NotEqual(0, _fight.World.PlaySpeed);
    }

    /// <summary>The touch on the button also ends the hint. A short one begins and ends in the same frame.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(10)]
    public void A_fight_stands_still_behind_its_menu_also_after_a_hint(int frames)
    {
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 10);
        _fight.Play(2);
        // A speed other than 1 shows at the end whether the menu gives back the speed from before
        // or just the normal one.
        _fight.World.PlaySpeed = 2;
        Start(new PointAtElement { Key = "console/slot1" });
        _fight.WaitForScreen(UIDefines.NewGuidePanel);
        _fight.Wait(FramesPerSecond);
        var button = Find(UIDefines.MainCombatUI, "SettingBtn");
        InputQueue.PutFinger(1, ScreenSpace.ToScreen(button, button.Rect.Center));
        // With 0 the finger goes down and up again without a frame between; with 10 it rests on
        // the button for ten frames.
        _fight.Wait(frames);
        InputQueue.LiftFinger(1);
        _fight.Wait(2);
        var before = _fight.Seconds;
        _fight.Wait(2 * FramesPerSecond);
        Assert.False(_fight.Shows(UIDefines.NewGuidePanel));
        Assert.True(Find(UIDefines.MainCombatUI, "SettingPanel").GameObject.IsActiveInHierarchy);
        // Two seconds of frames have passed, yet the clock of the fight hasn't moved: the end of
        // the hint did not set the fight going behind the menu.
        Assert.Equal(before, _fight.Seconds);
        _fight.Screen.OnClicked("ContinueBtn");
        _fight.Wait(FramesPerSecond);
        // 60 frames at speed 2 are 2 seconds of fight. At speed 1 they would be only 1, far
        // outside the tolerance of 0.1.
        Assert.Equal(before + 2, _fight.Seconds, 0.1);
    }

    [Fact]
    public void Nothing_is_pointed_at_that_another_screen_covers()
    {
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 10);
        _fight.Play(2);
        UIHelper.Show(Scene, UIDefines.PlayerInfoPanel);
        _fight.WaitForScreen(UIDefines.PlayerInfoPanel);
        var run = Start(new PointAtElement { Key = "console/slot1" });
        _fight.Wait(FramesPerSecond);
        // The task ends by itself instead of waiting for the cover to go. A tree that wants the
        // hint later has to repeat the task.
        Assert.False(run.IsRunning);
    }

    [Fact]
    public void A_hint_leaves_when_a_screen_opens_over_its_target()
    {
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 10);
        _fight.Play(2);
        Start(new PointAtElement { Key = "console/slot1" });
        // The hint has to be up before the other screen opens; otherwise the task would end at its
        // start and never show anything to take away.
        _fight.WaitForScreen(UIDefines.NewGuidePanel);
        UIHelper.Show(Scene, UIDefines.PlayerInfoPanel);
        _fight.WaitForScreen(UIDefines.PlayerInfoPanel);
        _fight.Wait(FramesPerSecond);
        Assert.False(_fight.Shows(UIDefines.NewGuidePanel));
    }

    [Fact]
    public void A_story_points_at_something_and_waits_until_the_player_has_tapped_it_away()
    {
        var story = new SceneStory();
        var place = new UiNoviceMaskInfo.MaskTransform { SizeOffset = new(200) };
        story.Initialize(new Story
        {
            Action = new()
            {
                Actions = [new ActionSequence { Actions = [new ShowMaskUi { Show = true, Info = { From = place } }, new UiCondition()] }],
            },
        });
        // The same story is told twice, so the tap that ended the first telling must not count for
        // the second.
        for (var telling = 0; telling < 2; telling++)
        {
            story.Begin(Scene);
            Play(3);
            // Three seconds without a touch don't end the story; only the tap does.
            Assert.True(story.Running);
            _fight.Touch(Journey.See(place));
            Play(1);
            Assert.False(story.Running);
        }

        // Steps the fight and then the story, frame by frame: 3 seconds are 180 frames. The story
        // is left alone as soon as it has ended.
        void Play(int seconds)
        {
            for (var frame = 0; frame < seconds * FramesPerSecond; frame++)
            {
                _fight.Wait(1);
                if (story.Running)
                    story.Update(GameTime.Time, GameTime.Delta);
            }
        }
    }

    [Fact]
    public void A_hint_waits_until_a_description_has_been_read_and_tapped_away()
    {
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 10);
        _fight.Play(2);
        UIHelper.Show(Scene, UIDefines.CommonIntroducePanel, new IntroduceParmaInfo { Pos = new(400, 400, 0), Name = "钢材" });
        _fight.WaitForScreen(UIDefines.CommonIntroducePanel);
        // A hint that can't be shown ends at once, so the repeater keeps trying until the
        // description is out of the way.
        Start(new RepeaterTask { RepeatForever = { Value = true }, Children = [new PointAtElement { Key = "console/slot1" }] });
        _fight.Wait(FramesPerSecond);
        Assert.False(_fight.Shows(UIDefines.NewGuidePanel));
        InputQueue.PutFinger(1, new(20));
        // The finger stays down for a whole second. The description leaves already at the touch,
        // but the hint holds back until the finger is lifted.
        _fight.Wait(FramesPerSecond);
        Assert.False(_fight.Shows(UIDefines.CommonIntroducePanel));
        Assert.False(_fight.Shows(UIDefines.NewGuidePanel));
        InputQueue.LiftFinger(1);
        _fight.WaitForScreen(UIDefines.NewGuidePanel);
    }

    [Fact]
    public void Who_taps_a_hint_away_is_left_alone_for_longer_each_time()
    {
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 10);
        _fight.Play(2);
        Start(new RepeaterTask { RepeatForever = { Value = true }, Children = [new PointAtElement { Key = "console/slot1" }] });
        // The second tap of each round starts the rest. The hint must still be away after 7
        // seconds in the first round and after 15 in the second, one second short of the full
        // rest.
        foreach (var rest in new[] { 8, 16 })
        {
            _fight.WaitForScreen(UIDefines.NewGuidePanel);
            // Who was about to tap anyway hasn't seen it yet: it comes again soon.
            _fight.TapBeside();
            _fight.Wait(2 * FramesPerSecond);
            Assert.True(_fight.Shows(UIDefines.NewGuidePanel));
            _fight.TapBeside();
            _fight.Wait((rest - 1) * FramesPerSecond);
            Assert.False(_fight.Shows(UIDefines.NewGuidePanel));
        }
        // Even the longer rest ends: taps put the hint off but don't stop it for good.
        _fight.WaitForScreen(UIDefines.NewGuidePanel);
    }

    [Fact]
    public void Nothing_is_pointed_at_while_the_fight_is_paused_or_the_player_is_busy()
    {
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 10);
        _fight.Play(2);
        // Nothing takes this stop back, so the idle wait below is also counted while the fight
        // stands still.
        _fight.World.Stop(this);
        var hint = Start(new PointAtElement { Key = "console/slot1" });
        _fight.Wait(FramesPerSecond);
        Assert.False(hint.IsRunning);
        var wait = Start(new WaitForIdleHands { Time = { Value = 2 } });
        InputQueue.PutFinger(1, new(400));
        // Held for 3 seconds, longer than the 2 asked for, so a wait that overlooked a resting
        // finger would end here.
        _fight.Wait(3 * FramesPerSecond);
        InputQueue.LiftFinger(1);
        _fight.Wait(FramesPerSecond);
        // One second after the finger was lifted the wait still runs, so its count began anew with
        // the lifting. Two more seconds bring it to 3 and end it.
        Assert.True(wait.IsRunning);
        _fight.Wait(2 * FramesPerSecond);
        Assert.False(wait.IsRunning);
    }

    /// <summary>
    /// Fails the test if the screen has no node. A node may exist before its screen is shown, so
    /// finding an element doesn't prove that it can be seen.
    /// </summary>
    private static RectTransform Find(UIKey screen, string key)
    {
        Assert.True(Scene.UI!.HasName(screen.Name, out var node));
        return ((UiElement)((AbstractUiBusiness)node.VM!).View!.FindUiele(key)!).Element!.RectTransform;
    }

    /// <summary>Starts a tree as the guide does.</summary>
    private unsafe BehaviorMono Start(params List<BehaviorTask?> tasks)
    {
        // In a sequence each task begins only when the one before it has succeeded.
        var tree = new BehaviorTreeAsset { Root = new SequenceTask { Children = tasks } };
        // The tree must be registered before it is started, because the manager is given only its
        // key.
        ConfigsManager.Instance.AddNested(tree.Data);
        var manager = Scene.FindComponent<BehaviorMonoRuntimeManager>(true)!;
        var run = manager[manager.StartBehavior(tree.Data.Key)];
        // Data is a pointer that is written through, which is why the method is unsafe.
        var context = new SharedBehaviorEx();
        *context.Data = new(_fight.World.Values, _fight.World.GetSingleton<MainPlayerComponent>().Value);
        // The variables belong to this run and not to the asset. No frame may be stepped between
        // the start and the last of them, or tasks could run without their world or scene.
        run.Tree.SetVariable(SharedBehaviorHelper.ContextKey, run.Master);
        run.Tree.SetVariable(SharedBehaviorHelper.ExKey, context);
        run.Tree.SetVariable(SharedBehaviorHelper.BuilderKey, new SharedBuildBehaviorContext { World = _fight.World });
        run.Tree.SetVariable(SharedBehaviorHelper.SceneKey, new SharedRunnableNode { Context = Scene });
        return run;
    }

    private sealed class SceneStory : StoryInstance
    {
        /// <summary>
        /// The scene is written before the start, so that the actions find it from their first
        /// update on. The start time comes from the same clock that the updates are given.
        /// </summary>
        public void Begin(SceneNode scene)
        {
            Context.Input.Write(StoryInputDefine.Scene.Index, scene);
            Start(GameTime.Time, 1);
        }
    }
}
