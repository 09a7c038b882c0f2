/*
 * Checks how a chapter's rows and the weights in them decide which prop or quality is drawn. Start
 * puts two props and one chapter row into the same node, then starts the chapter table, and the
 * tests ask that table. Where nothing can be drawn the answer is -1, while a list that can't be
 * read throws.
 */
using Engine.Tests;
using Game.Data;

namespace Game.Tests.Data;

/// <summary>Props 11 and 12 of the qualities 1 and 2.</summary>
public sealed class PropTests : IDisposable
{
    private readonly FastClock _clock = new();

    public void Dispose() => _clock.Dispose();

    [Fact]
    public void A_prop_is_drawn_by_its_weight_and_that_of_its_quality()
    {
        var props = Start("1-3|2-1", "11-2|12-2");
        Assert.Equal(new() { [12] = 2 }, props.GetPropWeight(5, 2));
        Assert.Equal([11, 12], props.GetProps(5, -1));
        // The props weigh the same and their qualities 3 to 1, so 11 is due in 3/4 of the 4000
        // draws, which is 3000. The range leaves 150 either way for chance.
        Assert.InRange(Enumerable.Range(0, 4000).Count(_ => _clock.Seconds > 0 && props.RandomProp(5, null) == 11), 2850, 3150);
        Assert.Equal(12, props.RandomProp(5, [11]));
        Assert.Equal(12, props.RandomProp(5, 2, null));
        Assert.Equal(-1, props.RandomProp(5, 2, [12]));
        Assert.Equal(-1, props.RandomProp(6, null));
        Assert.Equal(-1, props.RandomProp(6, -1, null));
        Assert.Equal(-1, props.RandomType(6, null));
    }

    [Fact]
    public void A_row_whose_qualities_weigh_nothing_leaves_the_choice_to_the_next()
    {
        var props = Start("1-0|2-0", "11-1");
        Assert.Equal(-1, props.RandomType(5, null));
        // Row 1 has only zeros, so the quality 1 expected next can come only from this row, which
        // arrives after OnStart.
        props.Update(new() { Id = 2, ChapterId = 5, QualityWeight = "1-5" }, false);
        Assert.Equal(1, props.RandomType(5, null));
    }

    [Fact]
    public void A_broken_list_is_named()
    {
        var props = Start("1", "11");
        var (ofProps, ofQualities) = (Record.Exception(() => props.GetPropWeight(5, -1)), Record.Exception(() => props.GetTypeWeight(5)));
        Assert.Equal("数据配置错误：excel:ChapterProp,Id:1,数据类型：PropWeight", ofProps?.Message);
        Assert.Equal("数据配置错误：excel:ChapterProp,Id:1,数据类型：QualityWeight", ofQualities?.Message);
    }

    private static ChapterPropDBModelGen Start(string qualities, string weights)
    {
        var node = new TableNode();
        node.Add<PropsDBModelGen, PropsEntityGen>(new() { Id = 11, Quality = 1 }, new() { Id = 12, Quality = 2 });
        var props = node.Add<ChapterPropDBModelGen, ChapterPropEntityGen>(
            new ChapterPropEntityGen { Id = 1, ChapterId = 5, QualityWeight = qualities, PropWeight = weights });
        props.OnStart();
        return props;
    }
}
