using Engine.Drawing;
using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// Letters of the typefaces. A soft one is a blurred edge around the letter, which keeps it readable on any ground.
/// </summary>
internal sealed class GlyphShape(bool isSoft) : AtlasShape
{
    // The stroke and the blur of soft letters, in pixels at a canvas scale of 1.
    private const float SoftStroke = 4;
    private const float SoftBlur = 3;

    /// <summary>Narrow letters stand on quarters of a pixel, or their distances would be uneven.</summary>
    public const int Phases = 4;

    /// <summary>Sizes are told apart in steps of this many pixels, which nobody sees.</summary>
    private const float SizeStep = 0.125f;

    /// <summary>
    /// Where the eye sees a light letter thinner than a dark one, its edges are drawn heavier. From the darkest colours up: below which
    /// brightness a tone is used, and the power that it raises coverage to.
    /// </summary>
    private static readonly (float Below, float Power)[] Tones =
        [(0.3f, 1.42f), (0.6f, 0.87f), (0.82f, 0.7f), (float.PositiveInfinity, 0.48f)];

    private static readonly byte[][] ToneTables = Array.ConvertAll(Tones, tone => MakeTable(tone.Power));

    public static readonly GlyphShape Sharp = new(false);
    public static readonly GlyphShape Soft = new(true);

    private static readonly SKFont Font = new() { Subpixel = true, Hinting = SKFontHinting.None };

    public AtlasKey Key(byte face, ushort glyph, float size, int phase, float scale, int tone) =>
        new(this, face << 16 | glyph, MathF.Round(size / SizeStep) * SizeStep, phase, isSoft ? scale : 0, isSoft ? 0 : tone);

    /// <summary>The number of the tone for letters of this colour.</summary>
    public static int ToneOf(float4 colour)
    {
        var brightness = Colour.ToScreen(0.2126f * colour.X + 0.7152f * colour.Y + 0.0722f * colour.Z);
        var tone = 0;
        while (brightness >= Tones[tone].Below)
            tone++;
        return tone;
    }

    public override AtlasOutline Trace(in AtlasKey key)
    {
        Font.Typeface = Typefaces.Face((byte)(key.Id >> 16));
        Font.Size = key.A;
        var path = Font.GetGlyphPath((ushort)key.Id) ?? new();
        path.Transform(SKMatrix.CreateTranslation(key.B / Phases, 0));
        return new(path, SoftStroke * key.C, SoftBlur * key.C, Tone: isSoft ? null : ToneTables[(int)key.D]);
    }

    private static byte[] MakeTable(float power)
    {
        var table = new byte[256];
        for (var i = 0; i < table.Length; i++)
            table[i] = (byte)MathF.Round(MathF.Pow(i / 255f, power) * 255);
        return table;
    }
}
