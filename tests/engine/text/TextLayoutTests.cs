using Engine.Text;

namespace Engine.Tests.Text;

public class TextLayoutTests
{
    private static readonly TextStyle Body = new(20, 28);
    private readonly TextLayout _layout = new();

    [Theory]
    [InlineData("升级期间不能开始新的研究", 100, "升级期间不/能开始新的/研究")]
    [InlineData("先点这里，把高炉放好", 80, "先点这/里，把高/炉放好")]
    [InlineData("他说：“好”", 80, "他说：/“好”")]
    [InlineData("一共三到～五级", 80, "一共三/到～五级")]
    [InlineData("只要三￥100", 80, "只要三/￥100")]
    [InlineData("产量 +10% iron", 100, "产量 +10%/ iron")]
    [InlineData("一\n\n二\n", 0, "一//二/")]
    [InlineData("3333333333", 40, "333/333/333/3")]
    [InlineData("", 50, "")]
    public void Lines_break_where_chinese_allows(string text, float width, string lines)
    {
        _layout.Arrange(text, Body, width);

        Assert.Equal(lines.Replace("/ ", "/"), string.Join('/', Lines(text)));
        Assert.Equal(28 * Lines(text).Count, _layout.Height);
        Assert.All(_layout.Lines.ToArray(), line => Assert.True(width == 0 || line.Width <= width + 1));
    }

    [Fact]
    public void Tags_colour_and_size_what_they_enclose_and_unknown_ones_stay()
    {
        TextLayout.NamedColours["red"] = 0xF2857CFF;
        _layout.Arrange("<color=red>3<size=30>天</size></color>/9<b>", Body, rich: true);

        Assert.Equal("3天/9<b>", Visible());
        Assert.Equal([0xF2857CFFu, 0xF2857CFFu, 0, 0, 0, 0, 0], _layout.Glyphs.ToArray().Select(g => g.Colour));
        Assert.Equal([20f, 30, 20, 20, 20, 20, 20], _layout.Glyphs.ToArray().Select(g => g.Size));
        // The large letter makes the whole line higher.
        Assert.Equal(42, _layout.Height);
        // The place of the stroke in the whole text, tags included.
        Assert.Equal(37, _layout.IndexAt(0, _layout.Glyphs[2].X + 1));
    }

    [Fact]
    public void A_picture_stays_with_the_number_behind_it()
    {
        _layout.Arrange("<sprite=0>80  <sprite=1>60", Body, 80, rich: true);
        Assert.Equal(["\uFFFD80", "\uFFFD60"], Lines(""));
    }

    [Fact]
    public void A_name_stays_in_one_line_if_it_is_short_enough()
    {
        _layout.Arrange("在场：<nobr>阿岚</nobr>、老拱", Body, 80, rich: true);
        Assert.Equal(["在场：", "阿岚、老", "拱"], Lines(""));
        _layout.Arrange("<nobr>枪卫阿岚</nobr>", Body, 60, rich: true);
        Assert.Equal(["枪卫阿", "岚"], Lines(""));
    }

    [Fact]
    public void A_text_that_is_too_long_ends_in_dots()
    {
        _layout.Arrange("正在整理零件", Body, 100, mostLines: 1);
        Assert.Equal("正在整理…", Visible());
        Assert.True(_layout.IsCut);

        _layout.Arrange("正在整理零件", Body, 120, mostLines: 1);
        Assert.Equal("正在整理零件", Visible());
    }

    [Fact]
    public void A_caret_finds_its_place_and_back()
    {
        const string text = "城市A1\n石桥";
        _layout.Arrange(text, Body);

        for (var index = 0; index <= text.Length; index++)
        {
            var (line, x) = _layout.CaretAt(index);
            Assert.Equal(index > 4 ? 1 : 0, line);
            Assert.Equal(index, _layout.IndexAt(line, x + 0.1f));
        }
    }

    private string Visible() => string.Concat(_layout.Glyphs.ToArray().Select(glyph => glyph.Rune));

    private List<string> Lines(string text)
    {
        var lines = new List<string>();
        foreach (var line in _layout.Lines)
            lines.Add(string.Concat(_layout.Glyphs.Slice(line.First, line.Count).ToArray().Select(g => g.Rune)).Trim());
        return lines;
    }
}
