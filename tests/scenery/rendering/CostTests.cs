/*
 * Limits what drawing the city may cost, measured in two ways. The first test swaps the device for
 * one that draws nothing, so that only the work before it counts, and also demands that no garbage
 * is made. The second draws on the usual device with the quick settings and compares with a fixed
 * amount of drawing. Both change the static pipeline, and undo their features and settings before
 * they assert anything.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Rendering;
using Tests.Shared;

namespace Gallery.Tests.Rendering;

public sealed class CostTests
{
    /// <summary>In fixed pictures, of which a slow machine draws 80 in a second.</summary>
    private const double Longest = 80.0 / 20;

    /// <summary>Frames after which everything is warm.</summary>
    private const int Warming = 200;

    [Fact]
    public void A_frame_of_the_city_takes_under_two_milliseconds_before_the_device_and_makes_no_garbage()
    {
        using var gallery = new Gallery();
        Pipeline.Stop();
        Pipeline.Start(new RecordingDevice { IsRecording = false });
        RendererFeature[] features = [
            new ShadowMapRendererFeature(),
            new BoundRenderingFeature { Require = CustomRenderFeatureRequirementMask.TiledBound }, new LiquidFeature(),
            new SSOutlineFeature { Require = CustomRenderFeatureRequirementMask.SSOutline },
            new SSDistortionRenderingFeture { Require = CustomRenderFeatureRequirementMask.Distortion },
            .. Enum.GetValues<BlitQueue>()
            .Select(queue => new BlitScreenFeature { BlitQueue = queue, Event = InjectionPoint.AfterPostProcessing }),
        ];
        Array.ForEach(features, Pipeline.Add);
        var city = Shelf.Open("place/city");
        gallery.Run(Warming);

        // Other programs may disturb some frames, not all.
        var frame = () => gallery.Run();
        // The first value to beat. The loop below lowers it over 200 more frames, and all of those
        // together must leave no garbage.
        var least = Work.Of(frame);
        var garbage = Garbage.Of(() =>
        {
            for (var i = 0; i < Warming; i++)
                least = Math.Min(least, Work.Of(frame));
        });
        // Cleaned up before the assertions, so that a failure leaves no feature in the pipeline
        // for later tests.
        Scenes.Unload(city);
        Array.ForEach(features, Pipeline.Remove);

        Assert.InRange(least, 0, 2);
        Assert.Equal(0, garbage);
    }

    [Fact]
    public void Without_a_graphics_card_the_city_moves_on_twenty_times_a_second()
    {
        using var gallery = new Gallery(1280, 720);
        var shadows = new ShadowMapRendererFeature();
        Pipeline.Add(shadows);
        Pipeline.IsQuick = true;
        Pipeline.WorldScale = 0.5f;
        var city = Shelf.Open("place/city");
        gallery.Run(10);

        // The limit is 80 / 20 = 4 pictures for each frame: who draws 80 of them in a second and
        // needs no more than 4 for a frame gets 20 frames.
        var least = FrameCost.Measure(() => gallery.Run(), Longest);
        Scenes.Unload(city);
        Pipeline.Remove(shadows);
        Pipeline.IsQuick = false;
        Pipeline.WorldScale = 1;

        Assert.InRange(least, 0, Longest);
    }
}
