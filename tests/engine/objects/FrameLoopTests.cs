/*
 * Pins down the order of work within a frame, the handling of posted actions and the reckoning of
 * game time. Handlers and an Actor leave notes as RunFrame drives the static FrameLoop, and the
 * joined notes are compared with one expected line. Because FrameLoop and GameTime are shared by
 * the whole process, tests that change them put the reversal into _undo, which Dispose runs even
 * after a failed assertion.
 */
using System.Collections;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Tests.Objects;

public sealed class FrameLoopTests : Stage
{
    private readonly List<Action> _undo = [];

    private sealed class Paper(Stage stage) : EngineObject
    {
        protected internal override void OnDestroyed() => stage.Note("freed");
    }

    public override void Dispose()
    {
        _undo.ForEach(undo => undo());
        base.Dispose();
    }

    [Fact]
    public void A_frame_has_one_order()
    {
        // Kept in variables because -= only removes a handler equal to the one added; a second,
        // identical lambda wouldn't match.
        Action began = () => Note("began"), layout = () => Note("layout"), canvases = () => Note("canvases");
        Action draw = () => Note("draw"), ended = () => Note("ended");
        FrameLoop.Began += began;
        FrameLoop.Layout += layout;
        FrameLoop.BeforeCanvasesRender += canvases;
        FrameLoop.Draw += draw;
        FrameLoop.Ended += ended;
        _undo.Add(() => FrameLoop.Began -= began);
        _undo.Add(() => FrameLoop.Layout -= layout);
        _undo.Add(() => FrameLoop.BeforeCanvasesRender -= canvases);
        _undo.Add(() => FrameLoop.Draw -= draw);
        _undo.Add(() => FrameLoop.Ended -= ended);
        IEnumerator Steps()
        {
            yield return null;
            Note("routine");
            yield return WaitForEndOfFrame.Instance;
            Note("end");
        }

        var a = new GameObject("a").AddComponent<Actor>();
        a.StartCoroutine(Steps());
        a.Deeds["frame"] = _ => Lifetime.Destroy(new Paper(this));
        var worker = new Thread(() => FrameLoop.Post(() =>
        {
            Note("posted");
            FrameLoop.Post(() => Note("next"));
        }));
        worker.Start();
        // Joining makes sure that the action is posted before the frame begins.
        worker.Join();
        Read();
        // A fixed step is 0.02 seconds, as the 500 or so steps in 10 seconds in the time test
        // show, so 0.05 gives two steps. The action posted from within a posted action waits for
        // the next frame.
        RunFrame(0.05);
        Assert.Equal(
            "posted began a.started a.frame a.fixed a.fixed routine a.late layout canvases freed draw end ended", Read());
        RunFrame(0);
        Assert.StartsWith("next began", Read());
    }

    [Fact]
    public void What_is_posted_between_frames_needs_no_frame()
    {
        // Unlike in a frame, the inner action runs within the same WaitFor call.
        FrameLoop.Post(() =>
        {
            Note("asset");
            FrameLoop.Post(() => Note("what needed it"));
        });
        FrameLoop.WaitFor(TimeSpan.FromSeconds(0.1));
        Assert.Equal("asset what needed it", Read());
    }

    [Fact]
    public void Time_has_one_value_a_frame_and_stands_still_while_paused()
    {
        var a = new GameObject("a").AddComponent<Actor>();
        var steps = 0;
        a.Deeds["fixed"] = _ => steps++;
        var (start, frame) = (GameTime.Time, GameTime.Frame);
        for (var i = 0; i < 600; i++)
            RunFrame(1 / 60.0);
        Assert.Equal(10, GameTime.Time - start, 0.01);
        Assert.Equal(600, GameTime.Frame - frame);
        Assert.InRange(steps, 499, 501);

        // A halt of a minute is not caught up with.
        RunFrame(60);
        // Delta is capped at a third of a second, however long the frame took.
        Assert.Equal(1 / 3f, GameTime.Delta);
        GameTime.Scale = 0.5f;
        _undo.Add(() => GameTime.Scale = 1);
        RunFrame(0.1);
        // 0.1 seconds at scale 0.5 gives 0.05.
        Assert.Equal(0.05f, GameTime.Delta);

        Read();
        FrameLoop.SetPaused(true);
        _undo.Add(() => FrameLoop.SetPaused(false));
        // While paused, frame and late still come, with a Delta of 0, but no fixed step does.
        RunFrame(0.1);
        Assert.Equal(0, GameTime.Delta);
        FrameLoop.SetPaused(false);
        FrameLoop.Quit();
        Assert.Equal("a.paused=True a.frame a.late a.paused=False a.quit", Read());
    }
}
