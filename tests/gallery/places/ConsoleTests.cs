/*
 * Hangs the combat console on the camera of an opened place, dresses it with three cards and a
 * partly filled tank, and compares the picture. The constructor adds the game's own renderer
 * features before it opens the place, and Dispose undoes this in reverse, with the gallery last.
 * Both run for each test, as xUnit makes a new instance every time.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Rendering;

namespace Gallery.Tests.Places;

/// <summary>The combat console before a fight's place, drawn as the game does it.</summary>
public sealed class ConsoleTests : IDisposable
{
    /// <summary>
    /// The position decides the platform: entry 0 goes on Platform_1. The third is the one shown as
    /// too dear.
    /// </summary>
    private static readonly (string Model, float Scale)[] Cards = [("tower_bolt", 1.12f), ("tower_mortar", 1.15f), ("hero_mason", 1.01f)];

    private readonly Gallery _gallery = new(1280, 720);
    private readonly CustomRendererFeature[] _features = Shelf.Find("GameEngine").GetComponent<RenderSetup>()!.Features;
    private readonly Scene _place;

    public ConsoleTests()
    {
        Array.ForEach(_features, Pipeline.Add);
        _place = Shelf.Open("place/1-3");
    }

    public void Dispose()
    {
        Scenes.Unload(_place);
        Array.ForEach(_features, Pipeline.Remove);
        _gallery.Dispose();
    }

    [Fact]
    public void It_stands_before_everything_with_its_liquid_its_pictures_and_the_cards()
    {
        var console = Shelf.Put("CombatConsole").Transform;
        // The console keeps its local position and so takes its place relative to the camera,
        // wherever the opened place has put that.
        console.SetParent(Camera.Main!.Transform, keepWorldPlace: false);
        for (var i = 0; i < Cards.Length; i++)
        {
            var card = Shelf.Put(Cards[i].Model);
            var parts = new List<Transform>();
            card.GetComponentsInChildren(parts);
            // The layer is set on each part, since a child does not take it from its parent.
            parts.ForEach(part => part.GameObject.Layer = Layers.Find("Top3D"));
            card.Transform.SetParent(console.Find($"PlatformConsoleObject/Platform_{i + 1}"), keepWorldPlace: false);
            card.Transform.LocalScale = new(Cards[i].Scale);
            card.Transform.LocalRotation = Mathematics.FromEuler(new(0, -25, 0));
        }
        // Eight of twelve units are left, so the last card is too dear, and no bolt floats over the tank.
        Set<MeshRenderer>("BuildEnergyObject/Liquid/liquid", "_LiquidH", 1.9f * 8 / 12);
        Set<SpriteRenderer>("PlatformConsoleObject/PropInfo_3/ResourceIcon", "_GrayEffect", 1);
        Set<TextMesh>("PlatformConsoleObject/PropInfo_3/ResourceNum", "_GrayEffect", 1);
        console.Find("BuildEnergyObject/console_tank/foot/cage/Rim/Bolt")!.GameObject.SetActive(false);
        _gallery.Run();

        _gallery.ShouldLookLike("console");

        // Reaches only the renderer's first material, and a wrong path fails here with a null
        // reference. The liquid's 1.9f * 8 / 12 is reckoned from the left in floats, about 1.27; 8
        // / 12 alone would be 0.
        void Set<T>(string part, string property, float value) where T : Renderer =>
            console.Find(part)!.GetComponent<T>()!.Materials[0].SetFloat(ShaderProperty.Id(property), value);
    }
}
