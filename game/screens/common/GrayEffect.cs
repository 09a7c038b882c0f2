using Engine.Canvas;
using Engine.Drawing;
using Framework.Ui;

namespace Game.Screens;

/// <summary>
/// Draws single pictures and models grey, or in their own colours again. A control looks switched off instead, and still answers to taps.
/// </summary>
internal static class GrayEffect
{
    private static readonly int Property = ShaderProperty.Id("_GrayEffect");

    public static void Set(IUiRect picture, bool isGray)
    {
        if (picture.Transform!.GetComponent<Selectable>() is { } control)
        {
            control.LooksDisabled = isGray;
            return;
        }
        var image = picture.Transform.GetComponent<Image>()!;
        // The default material is shared by all images.
        if (image.Material == Graphic.DefaultMaterial)
            image.Material = new(Graphic.DefaultMaterial);
        image.Material!.SetFloat(Property, isGray ? 1 : 0);
    }

    public static void Set(Renderer renderer, bool isGray)
    {
        foreach (var material in renderer.Materials)
            material.SetFloat(Property, isGray ? 1 : 0);
    }
}
