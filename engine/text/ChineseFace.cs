using System.Text;
using Engine.Window;
using SkiaSharp;

namespace Engine.Text;

/// <summary>Finds the machine's typeface for Simplified Chinese.</summary>
public static class ChineseFace
{
    public const string Missing = "缺少中文字体，请安装 Noto Sans CJK SC（fonts-noto-cjk）。";

    private const string PreferredFamily = "Noto Sans CJK SC";

    private static readonly Lazy<SKFont?> Preferred = new(() => FindPreferred(SKFontStyle.Bold) is { } face ? new(face) : null);

    /// <summary>
    /// Whether the preferred typeface has this letter. Screens take others from whatever face knows them, if any does. A machine without
    /// that typeface can't tell, and lets all letters pass.
    /// </summary>
    public static bool Has(Rune letter) => Preferred.Value?.ContainsGlyph(letter.Value) != false;

    internal static SKTypeface Find(SKFontStyle style) => Search(style) ?? throw new PlatformException(Missing);

    /// <summary>
    /// Where the machine has none, one that knows just the letters that say so, and those of the game's title. It was cut out of the
    /// preferred one: <c>pyftsubset NotoSansCJK-Bold.ttc --font-number=2 --text=... --no-hinting --output-file=spare.otf</c>.
    /// </summary>
    internal static SKTypeface FindOrSpare(SKFontStyle style) =>
        Search(style) ?? SKTypeface.FromStream(typeof(ChineseFace).Assembly.GetManifestResourceStream("spare.otf"));

    // By name first: asked only for a character, fontconfig often answers with the Japanese face, whose glyphs differ.
    private static SKTypeface? Search(SKFontStyle style) => FindPreferred(style)
        ?? SKFontManager.Default.MatchCharacter(null, style, ["zh-Hans"], '城');

    private static SKTypeface? FindPreferred(SKFontStyle style) => SKFontManager.Default.MatchFamily(PreferredFamily, style);
}
