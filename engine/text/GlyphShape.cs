using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// Letters of the typefaces. A soft one is a blurred edge around the letter, which keeps it readable on any ground.
/// </summary>
internal sealed class GlyphShape(bool isSoft) : AtlasShape
{
    // Both at a canvas scale of 1.
    private const float SoftStroke = 4;
    private const float SoftBlur = 3;

    /// <summary>Narrow letters stand on quarters of a pixel, or their distances would be uneven.</summary>
    public const int Phases = 4;

    /// <summary>Sizes are told apart in steps of this many pixels, which nobody sees.</summary>
    private const float SizeStep = 0.125f;

    public static readonly GlyphShape Sharp = new(false);
    public static readonly GlyphShape Soft = new(true);

    private static readonly SKFont Font = new() { Subpixel = true, Hinting = SKFontHinting.None };

    public AtlasKey Key(byte face, ushort glyph, float size, int phase, float scale) =>
        new(this, face << 16 | glyph, MathF.Round(size / SizeStep) * SizeStep, phase, isSoft ? scale : 0);

    public override AtlasOutline Trace(in AtlasKey key)
    {
        Font.Typeface = Typefaces.Face((byte)(key.Id >> 16));
        Font.Size = key.A;
        var path = Font.GetGlyphPath((ushort)key.Id) ?? new();
        path.Transform(SKMatrix.CreateTranslation(key.B / Phases, 0));
        return new(path, SoftStroke * key.C, SoftBlur * key.C);
    }
}
