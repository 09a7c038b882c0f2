/*
 * Checks how award strings are read and drawn from, with rows made in memory instead of the game's
 * tables. Pieces are divided by | and their numbers by -, and the cases cover malformed pieces,
 * weights and missing rows as well as plain ones.
 */
using Engine.Tests;
using Game.Data;

namespace Game.Tests.Data;

public sealed class AwardTests : IDisposable
{
    private readonly FastClock _clock = new();

    public void Dispose() => _clock.Dispose();

    /// <summary>
    /// In the first row 5 and 3 add up to 8, while the piece with count 0 and the one without a
    /// numeric key vanish. A piece without a count also costs those behind it, as 7-1 shows, and
    /// one without a weight voids the whole draw.
    /// </summary>
    [Theory]
    [InlineData("", "5-5|6-0|x-1|5-3", "", false, "5-8")]
    [InlineData("5-2", "5-5", "", true, "5-7")]
    [InlineData("5-2", "5-5", "", false, "5-5")]
    [InlineData("5-0|5-2|6|7-1", "", "", true, "5-0 5-2")]
    [InlineData("", "5-5|6|7-1", "", false, "5-5")]
    // Two draws out of two different things give both; one that weighs nothing is never drawn.
    [InlineData("", "", "5-1-10|6-2-1|7-3-0", false, "5-1 6-2")]
    [InlineData("", "8-1", "5-1-10|6-2", false, "8-1")]
    public void An_award_gives_what_its_row_says(string first, string always, string drawn, bool isFirstTime, string expected)
    {
        var awards = new TableNode().Add<AwardDBModelGen, AwardEntityGen>(
            new AwardEntityGen { Id = 1, FirstAwardList = first, AwardList = always, ExpendAwardList02 = drawn, ExpendAwardNum02 = 2 });
        // Draws are random, so one pass could succeed by luck.
        for (var time = 0; time < 20; time++)
            Assert.Equal(expected, string.Join(' ', awards.GetAwardItemList(1, isFirstTime).OrderBy(item => item.Key)));
        Assert.Empty(awards.GetAwardItemList(2, isFirstTime));
    }

    [Fact]
    public void What_may_be_won_is_told_once_and_without_the_first_time()
    {
        var award = new AwardEntityGen { FirstAwardList = "9-1", AwardList = "5-1|7-1", ExpendAwardList01 = "5-1-1|6-1-1" };
        Assert.Equal([5, 7, 6], award.GetAllAwardList());
    }

    [Fact]
    public void Weights_count()
    {
        var heap = new DebrisPilesAwardEntityGen { AwardList = "5-3-30|6-1-10|7-1-0" };
        var found = Enumerable.Range(0, 4000).CountBy(draw =>
        {
            _ = _clock.Seconds;
            heap.GetExpandAward(out var item);
            return item;
        }).ToDictionary();
        // The 7 weighs nothing and must not turn up. The 5 has 30 of 40 parts, so about 3000 of
        // 4000 draws; the range leaves 150 either way, over five standard deviations.
        Assert.Equal(2, found.Count);
        Assert.InRange(found[new(5, 3)], 2850, 3150);
        new DebrisPilesAwardEntityGen { AwardList = "5-3" }.GetExpandAward(out var nothing);
        Assert.Equal(ItemInfo.Null, nothing);
    }

    [Fact]
    public void Each_print_is_a_thing_of_its_own()
    {
        var printer = new TableNode().Add<Printer3DAwardDBModelGen, Printer3DAwardEntityGen>(
            new Printer3DAwardEntityGen { Id = 1, AwardList = "5-10" }, new Printer3DAwardEntityGen { Id = 2, AwardList = "5-10|6" });
        // Three prints come as three items of one each, not as one item of three. A malformed
        // piece makes the whole row null, as does an unknown row, where GetAwardItemList gives an
        // empty list.
        Assert.Equal([new(5, 1), new(5, 1), new(5, 1)], printer.GetPrint3DAwardList(1, 3)!);
        Assert.Null(printer.GetPrint3DAwardList(2, 1));
        Assert.Null(printer.GetPrint3DAwardList(3, 1));
    }
}
