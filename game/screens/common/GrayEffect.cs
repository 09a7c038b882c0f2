using Engine.Canvas;
using Engine.Drawing;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Draws single pictures grey.</summary>
internal static class GrayEffect
{
    private static readonly int Property = ShaderProperty.Id("_GrayEffect");

    public static void Set(IUiRect picture, bool isGray)
    {
        var image = picture.Transform!.GetComponent<Image>()!;
        // The usual material is everybody's.
        if (image.Material == Graphic.DefaultMaterial)
            image.Material = new(Graphic.DefaultMaterial);
        image.Material!.SetFloat(Property, isGray ? 1 : 0);
    }
}
