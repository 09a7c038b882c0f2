/*
 * Measures how long the fastest of 200 warmed-up frames takes on the processor, with a device that
 * records nothing, and how many bytes this thread allocates during all of them together.
 */
using System.Diagnostics;
using Engine.Drawing;
using Engine.Objects;
using Framework.Rendering;

namespace Gallery.Tests.Rendering;

public sealed class CostTests
{
    /// <summary>Frames after which everything is warm.</summary>
    private const int Warming = 200;

    [Fact]
    public void A_frame_of_the_city_takes_under_two_milliseconds_before_the_device_and_makes_no_garbage()
    {
        using var gallery = new Gallery();
        Pipeline.Stop();
        Pipeline.Start(new RecordingDevice { IsRecording = false });
        var shadows = new ShadowMapRendererFeature();
        Pipeline.Add(shadows);
        var city = Shelf.Open("CityPlace");
        gallery.Run(Warming);

        // Other programs may disturb some frames, not all.
        var (least, before) = (double.MaxValue, GC.GetAllocatedBytesForCurrentThread());
        for (var i = 0; i < Warming; i++)
        {
            var start = Stopwatch.GetTimestamp();
            gallery.Run();
            least = Math.Min(least, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        // Unlike the time, this is a sum over the whole loop: a single allocation in one of the
        // 200 frames fails the test.
        var garbage = GC.GetAllocatedBytesForCurrentThread() - before;
        Scenes.Unload(city);
        Pipeline.Remove(shadows);

        Assert.InRange(least, 0, 2);
        Assert.Equal(0, garbage);
    }
}
