using Engine.Objects;

namespace Engine.Drawing;

/// <summary>A rectangle of a texture that is shown as a picture of its own.</summary>
public class Sprite(Texture texture, Rect rect, float4 border = default, float pixelsPerUnit = 100) : EngineObject
{
    public Sprite(Texture texture) : this(texture, new(0, 0, texture.Width, texture.Height)) { }

    public Texture Texture { get; } = texture;

    /// <summary>In pixels of the texture, from its lower left corner.</summary>
    public Rect Rect { get; } = rect;

    /// <summary>Pixels at the left, bottom, right and top that keep their size when the picture is stretched.</summary>
    public float4 Border { get; } = border;

    public float2 Pivot { get; init; } = new(0.5f, 0.5f);

    public float PixelsPerUnit { get; } = pixelsPerUnit;

    /// <summary>This sprite with real pixels, for anything that isn't drawn by a canvas.</summary>
    internal virtual Sprite InPixels => this;

    /// <summary>Whether it fills an area of another shape by losing its edges, and isn't stretched there.</summary>
    internal virtual bool IsCut => false;
}
