/*
 * Tells small stories and compares what their steps wrote into a Journal with an expected text.
 * Most tests build a StoryInstance with Make and drive it with Play, which sets the test's clock,
 * starts the story and updates it every quarter of a second until it ends. Others update a single
 * runtime by hand or go through CommonActionManager. The steps are the private classes at the end:
 * Call runs a delegate, Wait asks one, Slide writes its progress and Prop names an asset.
 */
using Engine.Content;
using Engine.Objects;
using Engine.Tests;
using Framework.Actions;
using Framework.App;
using Framework.Base;
using Framework.Tests.Base;
using Framework.Ui;

namespace Framework.Tests.Actions;

public sealed class StoryTests : IDisposable
{
    /// <summary>
    /// A quarter is exact in binary, so adding it up makes no rounding errors and the times can be
    /// compared as text.
    /// </summary>
    private const float Frame = 0.25f;

    private readonly Journal _journal = new();

    public void Dispose() => _journal.Dispose();

    /// <summary>
    /// The wait begins at 1 and its condition holds at 3. With local time the track's clock stands
    /// still for these 2 seconds, so the step at 3 comes at 5; with global time it comes at 3. In
    /// the last case the condition never holds, and the timeout ends the wait after three frames,
    /// which moves the step to 3.75.
    /// </summary>
    [Theory]
    // The step behind a wait comes later by its length, or not; nothing waits for ever.
    [InlineData(WaitingContinueType.LocalTime, 2f, 0f, "wait@1 after@5")]
    [InlineData(WaitingContinueType.GlobalTime, 2f, 0f, "wait@1 after@3")]
    [InlineData(WaitingContinueType.LocalTime, float.MaxValue, 1f, "wait@1 after@3.75")]
    public void A_wait_holds_up_its_track(WaitingContinueType continues, float length, float timeout, string expected)
    {
        var clock = 0f;
        var wait = new Wait(() => clock >= 1 + length, () => Write("wait"))
        {
            m_Time = 1,
            m_AffectType = WaitingAffectType.OnlyThisTrack,
            m_ContinueType = continues,
            m_Timeout = timeout,
            m_AbortAction = WaitingAbortAction.ExitAndContinue,
        };
        var instance = Make(new ActionSequence { Actions = [wait, new Call(() => Write("after")) { m_Time = 3 }] });
        // The callback sets the clock before each update, so the condition and the journal see the
        // time of the frame that is running.
        Play(instance, 1, time => clock = time);
        Assert.Equal(expected, _journal.Read());

        void Write(string what) => _journal.Write($"{what}@{clock}");
    }

    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void A_failing_wait_ends_the_story(float speed)
    {
        List<IAction> steps = [new Wait(() => false, () => { }) { m_Timeout = 1 }, new Call(() => Assert.Fail("too late"))];
        // Backwards the last step comes first. The list is turned round so that the wait is met
        // before the call in both directions.
        if (speed < 0)
            steps.Reverse();
        Assert.Equal(ActionExecuteResult.Failed, Play(Make(new ActionSequence { Actions = steps }), speed, _ => { }));
    }

    [Fact]
    public void A_story_that_fails_ends_its_other_tracks_and_can_be_told_anew()
    {
        // The slide lasts 5 seconds, so the frames at 0.25 and 0.5 are 0.05 and 0.1 of it. At 0.5
        // the other track's timeout fails the story, and the slide must get its exit. The second
        // telling uses the same instance without a new Initialize and has to write the same text.
        var instance = Make(
            new ActionSequence { Actions = [new Call(() => _journal.Write("first")), new Slide(_journal) { m_Duration = 5 }] },
            new ActionSequence
            {
                Actions = [new Wait(() => false, () => { }) { m_Timeout = 0.5f, m_AffectType = WaitingAffectType.OnlyThisTrack }],
            });
        for (var telling = 0; telling < 2; telling++)
        {
            Assert.Equal(ActionExecuteResult.Failed, Play(instance, 1, _ => { }));
            Assert.Equal("first enter 0.05 0.1 exit", _journal.Read());
        }
    }

    [Fact]
    public void One_wait_for_all_postpones_the_other_tracks()
    {
        var isOpen = false;
        var clock = 0f;
        // The wait keeps its default affect type here, and so holds up the other track too: it
        // lasts from 1 to 4, and the call at 2 comes 3 seconds later, at 5.
        var instance = Make(
            new ActionSequence { Actions = [new Wait(() => isOpen, () => { }) { m_Time = 1 }] },
            new ActionSequence { Actions = [new Call(() => _journal.Write($"other@{clock}")) { m_Time = 2 }] });
        Play(instance, 1, time =>
        {
            clock = time;
            isOpen |= time >= 4;
        });
        Assert.Equal("other@5", _journal.Read());
    }

    [Fact]
    public void A_lasting_step_runs_forwards_and_is_ended_by_an_interruption()
    {
        var step = new Slide(_journal) { m_Time = 1, m_Duration = 1 };
        var instance = Make(new ActionSequence { Actions = [step] });
        Assert.Equal(ActionExecuteResult.Succeed, Play(instance, 1, _ => { }));
        // The slide runs from 1 to 2. Its first frame, at 0, is not written, and the frame after
        // its end is given as 1.00001 and not as 1.25.
        Assert.Equal("enter 0.25 0.5 0.75 1 1.00001 exit", _journal.Read());

        // The same instance starts again at 100, which shows that its steps count from the start
        // and not from the absolute time.
        instance.Start(100, 1);
        for (var time = Frame; time <= 1.5f; time += Frame)
            instance.Update(100 + time, Frame);
        // At 102 the slide would have reached 1. After the abort the update fails instead, and
        // only the exit is written.
        instance.Abort();
        Assert.Equal(ActionExecuteResult.Failed, instance.Update(102, Frame));
        Assert.Equal("enter 0.25 0.5 exit", _journal.Read());
        Assert.False(instance.Running);
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(300, 1)]
    [InlineData(300, -1)]
    public void A_step_ends_however_long_it_lasts(float duration, float speed)
    {
        // The runtime is updated directly and without a context. Half way it must still run;
        // forwards it ends one frame after its duration, and backwards one frame before 0, so for
        // 300 seconds at 150 it runs and at -0.25 it is done.
        var runtime = new CollectDrops { m_Duration = duration }.Runtime();
        Assert.Equal(ActionExecuteResult.Running, runtime.Update(null, new(duration / 2, Frame, speed)));
        Assert.Equal(ActionExecuteResult.Succeed, runtime.Update(null, new(speed > 0 ? duration + Frame : -Frame, Frame, speed)));
    }

    [Fact]
    public void A_sequence_runs_backwards()
    {
        var runtime = new ActionSequence
        {
            Actions = [new Call(() => _journal.Write("a")), new Call(() => _journal.Write("b")) { m_Time = 1 }],
        }.Runtime();
        runtime.Initialize();
        // Time falls from 2 to one frame below 0, so that the step at 0 is passed as well. The
        // step at 1 therefore comes first.
        for (var time = 2f; time >= -Frame; time -= Frame)
        {
            if (runtime.Update(null, new(time, Frame, -1)) != ActionExecuteResult.Running)
                break;
        }
        Assert.Equal("b a", _journal.Read());
    }

    [Fact]
    public void A_step_may_stop_or_start_stories_while_they_run()
    {
        var manager = new CommonActionManager<StoryInstance>();
        manager.Initialize();
        var stories = new List<StoryInstance>();
        // The list is still empty here. The step reads it only when it runs at 1, and then stops
        // all three stories, its own among them, while the manager is updating them.
        var record = Record(
            new ActionSequence { Actions = [new Call(() => stories.ForEach(story => manager.Stop(story.InstanceId))) { m_Time = 1 }] });
        for (var i = 0; i < 3; i++)
        {
            stories.Add(manager.CreateInstance(record)!);
            manager.Run(stories[i], DriverHelper.time, 1);
        }
        Assert.Equal([stories[0].InstanceId, stories[0].InstanceId + 1, stories[0].InstanceId + 2],
            stories.Select(story => story.InstanceId));
        using var clock = new FastClock();
        for (var frame = 0; frame < 120; frame++)
        {
            // The frame loop and the driver come first, so that the manager gets the delta of this
            // frame and not of the last one.
            FrameLoop.Run();
            DriverHelper.Update();
            manager.OnUpdate(DriverHelper.delta);
        }
        Assert.All(stories, story => Assert.False(story.Running));
        Assert.Empty(_journal.Errors);
        manager.OnEnd();
        manager.Destroy();
    }

    [Fact]
    public void A_story_that_breaks_at_once_ends_what_it_has_begun()
    {
        var manager = new CommonActionManager<StoryInstance>();
        manager.Initialize();
        // Run alone plays the beginning, as no update follows. The second track throws there, the
        // exception goes to the journal instead of to the caller, and the slide that had already
        // entered must still get its exit.
        manager.Run(
            manager.CreateInstance(Record(new Slide(_journal), new Call(() => throw new InvalidOperationException("torn page"))))!, 0, 1);
        Assert.Equal("enter exit", _journal.Read());
        Assert.Contains("torn page", _journal.ReadError());
        manager.Destroy();
    }

    [Fact]
    public void A_step_that_can_not_tell_its_assets_leaves_none_to_the_next_story()
    {
        // The first asset has been collected when the second step throws. Whatever is kept between
        // calls must be emptied even then, or "first" would turn up in the next story's list.
        Assert.Throws<InvalidOperationException>(() => Record(new Prop("first"), new Prop(null), new Prop("last")).CollectAssets([]));
        var assets = new List<AssetReference>();
        Record(new Prop("next")).CollectAssets(assets);
        Assert.Equal(["next"], assets.Select(asset => asset.Guid));
    }

    private static Story Record(params IAction[] tracks) => new() { Action = new() { Actions = [.. tracks] } };

    /// <summary>
    /// Initialize has to come before the first Start; after that the instance can be started
    /// repeatedly.
    /// </summary>
    private static StoryInstance Make(params IAction[] tracks)
    {
        var instance = new StoryInstance();
        instance.Initialize(Record(tracks));
        return instance;
    }

    /// <summary>
    /// Calls the callback before Start and before each update. A story that never ends is given up
    /// at 20 seconds and returned as Running, so a test that expects an end fails instead of
    /// hanging.
    /// </summary>
    private static ActionExecuteResult Play(StoryInstance instance, float speed, Action<float> frame)
    {
        frame(0);
        instance.Start(0, speed);
        var result = ActionExecuteResult.Running;
        for (var time = Frame; result == ActionExecuteResult.Running && time < 20; time += Frame)
        {
            frame(time);
            result = instance.Update(time, Frame);
        }
        return result;
    }

    /// <summary>Needs an asset, and may not know which.</summary>
    private sealed class Prop(string? asset) : InstantAction, IAssetCollector
    {
        /// <summary>
        /// The exception comes before anything is added, so a step without a name leaves the list
        /// as it was.
        /// </summary>
        public void CollectAssets(List<AssetReference> assets) =>
            assets.Add(new(asset ?? throw new InvalidOperationException("lost label")));

        public override IActionRuntime Runtime() => throw new NotSupportedException();
    }

    private sealed class Call(Action action) : InstantAction
    {
        public override IActionRuntime Runtime() => new CallRuntime(this, action);
    }

    private sealed class CallRuntime(Call data, Action action) : ActionInstantRuntime<Call, IActionContext>(data)
    {
        protected override bool Execute(IActionContext? context)
        {
            action();
            // True stands for success. An exception from the delegate is not caught here and goes
            // on to whoever runs the step.
            return true;
        }
    }

    private sealed class Wait(Func<bool> condition, Action entered) : WaitingAction
    {
        public override IActionRuntime Runtime() => new WaitRuntime(this, condition, entered);
    }

    /// <summary>
    /// Execute returning true ends the wait; until then it goes on, or the timeout ends it.
    /// </summary>
    private sealed class WaitRuntime(Wait data, Func<bool> condition, Action entered) : WaitingActionRuntime<Wait, IActionContext>(data)
    {
        protected override void OnEnter(IActionContext? context) => entered();

        protected override bool Execute(IActionContext? context) => condition();
    }

    private sealed class Slide(Journal journal) : PersistenceAction
    {
        public Journal Journal => journal;

        public override IActionRuntime Runtime() => new SlideRuntime(this);
    }

    private sealed class SlideRuntime(Slide data) : ActionPersistenceRuntime<Slide, IActionContext>(data)
    {
        protected override bool OnEnter(IActionContext? context, ActionTime local) => Write("enter");

        /// <summary>
        /// The frame at 0 succeeds without being written, so the journal shows only real progress
        /// between enter and exit.
        /// </summary>
        protected override bool Execute(IActionContext? context, ActionTime local, float raw01, float curve01) =>
            raw01 == 0 || Write(raw01.ToString());

        protected override bool OnExit(IActionContext? context) => Write("exit");

        /// <summary>
        /// Returns true so that enter, progress and exit can each write and report success in one
        /// expression.
        /// </summary>
        private bool Write(string line)
        {
            data.Journal.Write(line);
            return true;
        }
    }
}
