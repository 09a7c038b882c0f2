/*
 * Checks that asking for a bold Chinese face yields a bold simplified Chinese one that has glyphs
 * for a sample text.
 */
using Engine.Text;
using SkiaSharp;

namespace Engine.Tests;

public class ChineseFaceTests
{
    [Fact]
    public void Bold_text_gets_the_bold_simplified_chinese_face()
    {
        using var face = ChineseFace.Find(SKFontStyle.Bold);
        using var font = new SKFont(face);

        Assert.Equal("Noto Sans CJK SC", face.FamilyName);
        Assert.True(face.IsBold);
        Assert.True(font.ContainsGlyphs("钢石之城"));
    }
}
