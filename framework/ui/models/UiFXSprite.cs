using Engine.Drawing;
using Engine.Objects;

namespace Framework.Ui;

/// <summary>Shows the part of a sheet's texture where one effect is drawn. The rectangle is in pixels of the texture.</summary>
public class UiFXSprite(Texture texture, Rect rect) : Sprite(texture, rect, pixelsPerUnit: UnitPixels)
{
    private const float UnitPixels = 50;

    /// <summary>What was cut off at the left, bottom, right and top: nothing.</summary>
    public static float4 GetPadding() => default;

    public float2 GetMinSize() => Rect.Size;

    /// <summary>The picture's left, bottom, right and top in the texture, from 0 to 1.</summary>
    public float4 GetOuterUV() => ToUv(default);

    /// <summary>The left, bottom, right and top of what lies within the picture's border, from 0 to 1.</summary>
    public float4 GetInnerUV() => ToUv(Border);

    private float4 ToUv(float4 border) => new(
        (Rect.X + border.X) / Texture.Width, (Rect.Y + border.Y) / Texture.Height,
        (Rect.Max.X - border.Z) / Texture.Width, (Rect.Max.Y - border.W) / Texture.Height);
}
