using Engine.Drawing;

namespace Engine.Tests.Drawing;

public sealed class DrawingPaceTests : IDisposable
{
    private readonly DrawingPace _pace = new(new RecordingDevice());

    public void Dispose() => (Pipeline.IsQuick, Pipeline.WorldScale) = (false, 1);

    [Fact]
    public void Slow_frames_lead_to_less_and_quick_ones_back_unless_that_has_failed_before()
    {
        Assert.Equal((false, 1), Level);
        Run(1, 0.5);
        Run(224, 0.02);
        Assert.Equal((false, 1), Level);

        Run(9, 0.3);
        Assert.Equal((true, 0.75f), Level);
        Run(45, 0.05);
        Assert.Equal((true, 0.5f), Level);

        // There is time again, and then there isn't, twice.
        Run(360, 0.01);
        Assert.Equal((true, 0.75f), Level);
        Run(45, 0.05);
        Run(1000, 0.01);
        Assert.Equal((true, 0.5f), Level);
    }

    private static (bool, float) Level => (Pipeline.IsQuick, Pipeline.WorldScale);

    private void Run(int frames, double seconds)
    {
        for (var i = 0; i < frames; i++)
            _pace.Note(seconds);
    }
}
