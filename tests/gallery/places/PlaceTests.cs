using Engine.Drawing;
using Engine.Objects;
using Framework.Rendering;

namespace Gallery.Tests.Places;

/// <summary>The places of the game as the player sees them, with all that makes their light.</summary>
public sealed class PlaceTests : IDisposable
{
    private readonly Gallery _gallery = new();
    private readonly ShadowMapRendererFeature _shadows = new();
    private Scene? _scene;

    public PlaceTests() => Pipeline.Add(_shadows);

    [Fact]
    public void The_title()
    {
        _scene = Shelf.Open("TitlePlace");
        _gallery.Run();

        _gallery.ShouldLookLike("title");
    }

    [Theory]
    [InlineData("city", false, 1)]
    [InlineData("city-quick", true, 1)]
    [InlineData("city-enlarged", true, 0.75f)]
    public void The_city(string picture, bool isQuick, float scale)
    {
        (Pipeline.IsQuick, Pipeline.WorldScale) = (isQuick, scale);
        _scene = Shelf.Open("CityPlace");
        _gallery.Run();

        _gallery.ShouldLookLike(picture);
        // However much stands there, each kind of thing is drawn in one go, and once more where it casts a shadow.
        var models = Gallery.Device.Draws.Where(draw => draw.Call.Material.Name == "Palette").Select(draw => draw.Call.Mesh).ToHashSet();
        Assert.InRange(Gallery.Device.Draws.Count(draw => models.Contains(draw.Call.Mesh)), models.Count + 1, 39);
    }

    [Fact]
    public void A_fight()
    {
        new GameObject("Combat").AddComponent<CombatPlace>();
        _gallery.Run();

        _gallery.ShouldLookLike("combat");
    }

    public void Dispose()
    {
        if (_scene != null)
            Scenes.Unload(_scene);
        Pipeline.Remove(_shadows);
        (Pipeline.IsQuick, Pipeline.WorldScale) = (false, 1);
        _gallery.Dispose();
    }
}
