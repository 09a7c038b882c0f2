using System.Text;
using SkiaSharp;

namespace Engine.Text;

/// <summary>A glyph of one of the typefaces. Its advance is a part of the font size.</summary>
internal readonly record struct Letter(byte Face, ushort Glyph, float Advance);

/// <summary>The typefaces that texts are set in: Simplified Chinese, and whatever the machine has for letters that it lacks.</summary>
internal static class Typefaces
{
    // Large enough that no advance is rounded.
    private const float MeasuringSize = 1000;

    private static readonly List<SKFont> Faces = [];
    private static readonly Dictionary<(Rune Rune, bool Bold), Letter> Letters = [];

    public static SKTypeface Face(byte number) => Faces[number].Typeface;

    public static Letter Find(Rune rune, bool bold)
    {
        if (Letters.TryGetValue((rune, bold), out var letter))
            return letter;
        if (Faces.Count == 0)
        {
            Add(ChineseFace.Find(SKFontStyle.Normal));
            Add(ChineseFace.Find(SKFontStyle.Bold));
        }
        var face = FindFace(rune, bold);
        // Where no typeface has the letter, glyph 0 shows its empty box.
        var glyph = Faces[face].GetGlyph(rune.Value);
        letter = new((byte)face, glyph, Faces[face].GetGlyphWidths([glyph])[0] / MeasuringSize);
        Letters.Add((rune, bold), letter);
        return letter;
    }

    private static int FindFace(Rune rune, bool bold)
    {
        var usual = bold ? 1 : 0;
        if (Faces[usual].ContainsGlyph(rune.Value))
            return usual;
        var other = Faces.FindIndex(2, font => font.Typeface.IsBold == bold && font.ContainsGlyph(rune.Value));
        if (other >= 0)
            return other;
        var style = bold ? SKFontStyle.Bold : SKFontStyle.Normal;
        if (Faces.Count > byte.MaxValue || SKFontManager.Default.MatchCharacter(null, style, ["zh-Hans"], rune.Value) is not { } found)
            return usual;
        Add(found);
        return Faces.Count - 1;
    }

    private static void Add(SKTypeface face) => Faces.Add(new(face, MeasuringSize) { Hinting = SKFontHinting.None, LinearMetrics = true });
}
