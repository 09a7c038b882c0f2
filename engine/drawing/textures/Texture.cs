using System.Numerics;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>Colours that a player sees are stored in eight bits as the screen shows them; everything else is plain numbers.</summary>
public enum TextureFormat
{
    Rgba8,
    /// <summary>The coverage of glyphs. Shaders read white of that opacity, times it.</summary>
    R8,
    RgbaHalf,
    RgbaFloat,
    R16,
    Rg16,
    Rg16Signed,
}

public enum TextureFilter { Point, Bilinear }

public enum TextureWrap { Clamp, Repeat }

/// <summary>A picture that shaders read. Its first row is the lowest one: (0, 0) is the lower left corner.</summary>
public abstract class Texture : EngineObject
{
    private protected Texture(int width, int height, TextureFormat format)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(width, 1);
        ArgumentOutOfRangeException.ThrowIfLessThan(height, 1);
        Width = width;
        Height = height;
        Format = format;
    }

    public int Width { get; }
    public int Height { get; }
    public TextureFormat Format { get; }
    public TextureFilter Filter { get; set; } = TextureFilter.Bilinear;
    public TextureWrap Wrap { get; set; } = TextureWrap.Clamp;

    /// <summary>What drivers make programs anew for.</summary>
    internal (TextureFormat, TextureFilter, TextureWrap, bool, bool, bool) Kind =>
        (Format, Filter, Wrap, BitOperations.IsPow2(Width), BitOperations.IsPow2(Height), this is Texture2D { HasSmallerCopies: true });

    public static int BytesPerPixel(TextureFormat format) => format switch
    {
        TextureFormat.R8 => 1,
        TextureFormat.R16 => 2,
        TextureFormat.RgbaHalf => 8,
        TextureFormat.RgbaFloat => 16,
        _ => 4,
    };

    protected internal override void OnDestroyed() => Pipeline.Free(this);
}
