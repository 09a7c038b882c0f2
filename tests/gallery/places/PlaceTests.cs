using Engine.Drawing;
using Framework.Rendering;

namespace Gallery.Tests.Places;

/// <summary>The places of the game as the player sees them, with all that makes their light.</summary>
public sealed class PlaceTests : IDisposable
{
    private readonly Gallery _gallery = new(1280, 720);
    private readonly RendererFeature[] _features = [new ShadowMapRendererFeature()];

    public PlaceTests() => Array.ForEach(_features, Pipeline.Add);

    [Fact]
    public void The_city()
    {
        CityScene.Build();
        _gallery.Run(2);

        _gallery.ShouldLookLike("city");
    }

    public void Dispose()
    {
        Array.ForEach(_features, feature => Pipeline.Remove(feature));
        _gallery.Dispose();
    }
}
