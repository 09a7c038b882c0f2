using Engine.Drawing;
using Engine.Machine;
using Game.Tests;

namespace Gallery.Tests.Presentation;

public sealed class CityTests
{
    /// <summary>The most that a frame may cost, in fixed pictures. Without other programs it costs 2.6.</summary>
    private const double Bound = 3.3;

    [Fact]
    public void A_grown_city_is_quickly_drawn_without_a_graphics_card_even_if_each_frame_saves_it()
    {
        using var gallery = new Gallery(1280, 720);
        // Until everything is there, nobody looks.
        Pipeline.Stop();
        using var city = new City();
        city.Grow();
        Pipeline.Start(Gallery.Device);
        Pipeline.IsQuick = true;
        Gallery.Device.IsRecording = false;
        gallery.Run(30);
        var cost = FrameCost.Measure(() =>
        {
            Assert.True(city.Main.CityDataSelectSystem.TrySave());
            Preferences.Current.SaveWhenDue();
            gallery.Run();
        }, Bound);

        TestContext.Current.TestOutputHelper?.WriteLine($"{cost:0.00} pictures");
        Assert.InRange(cost, 0, Bound);
    }
}
