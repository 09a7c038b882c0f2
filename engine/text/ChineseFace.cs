using Engine.Window;
using SkiaSharp;

namespace Engine.Text;

/// <summary>Finds the machine's typeface for Simplified Chinese.</summary>
internal static class ChineseFace
{
    private const string PreferredFamily = "Noto Sans CJK SC";

    // By name first: asked only for a character, fontconfig often answers with the Japanese face, whose glyphs differ.
    public static SKTypeface Find(SKFontStyle style) =>
        SKFontManager.Default.MatchFamily(PreferredFamily, style)
        ?? SKFontManager.Default.MatchCharacter(null, style, ["zh-Hans"], '城')
        ?? throw new PlatformException($"No font with Chinese glyphs is installed: install \"{PreferredFamily}\" (Debian, Ubuntu: fonts-noto-cjk).");
}
