/*
 * Checks how DrawingPace answers the length of frames: slow ones first make the pipeline quick,
 * then shrink the world's scale by 0.25 at a time, and quick ones raise it again. Its results are
 * static fields of Pipeline, read here through Level.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Tests.Canvas;

namespace Engine.Tests.Drawing;

public sealed class DrawingPaceTests : IDisposable
{
    private readonly DrawingPace _pace = new(new RecordingDevice());

    /// <summary>
    /// The level outlives the test, so it is put back for those that follow.
    /// </summary>
    public void Dispose() => (Pipeline.IsQuick, Pipeline.WorldScale) = (false, 1);

    [Fact]
    public void Slow_frames_lead_to_less_and_quick_ones_back_later_after_each_try_that_fails()
    {
        // Loading makes a few frames long.
        Run(4, 0.5);
        Run(5, 0.02);
        Assert.Equal((false, 1), Level);

        Run(9, 0.3);
        Assert.Equal((true, 1), Level);
        Run(45, 0.05);
        Assert.Equal((true, 0.75f), Level);
        Run(45, 0.05);
        Assert.Equal((true, 0.5f), Level);

        // Better pictures would take too long as well.
        Run(45 * 100, 0.045);
        Assert.Equal((true, 0.5f), Level);

        Run(45 * 8, 0.03);
        Assert.Equal((true, 0.75f), Level);
        Run(45, 0.05);
        // The first return took 8 × 45 quick frames. After the failed try 15 × 45 aren't enough
        // and one more 45 is needed, so the wait has doubled.
        Run(45 * 15, 0.03);
        Assert.Equal((true, 0.5f), Level);
        Run(45, 0.03);
        Assert.Equal((true, 0.75f), Level);

        // Something else that keeps the machine busy for a while doesn't count against a picture that went well.
        Run(45 * 16, 0.045);
        Run(45, 0.1);
        Assert.Equal((true, 0.5f), Level);
        Run(45 * 8, 0.03);
        Assert.Equal((true, 0.75f), Level);
    }

    [Fact]
    public void Frames_without_the_world_do_not_tell_what_it_costs()
    {
        Run(9, 0.3);
        using var stage = new CanvasStage();
        // The picture covers the whole screen and hides the world, so the quick frames that follow
        // mustn't raise the level.
        stage.Add<Image>(0, 0, 1920, 1080);
        stage.Run(60);
        Run(45 * 100, 0.001);
        Assert.Equal((true, 1), Level);
    }

    private static (bool, float) Level => (Pipeline.IsQuick, Pipeline.WorldScale);

    private void Run(int frames, double seconds)
    {
        for (var i = 0; i < frames; i++)
            _pace.Note(seconds);
    }
}
