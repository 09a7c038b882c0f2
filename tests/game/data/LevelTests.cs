/*
 * Checks what the level and section tables work out from their text cells: awards, conditions,
 * boss times, prices, star boxes and map places. The tests need no saved data. They build the
 * tables in memory and call OnStart or OnLoaded themselves, because some answers exist only after
 * that step.
 */
using Engine.Maths;
using Game.Data;

namespace Game.Tests.Data;

public sealed class LevelTests
{
    [Fact]
    public void Levels_know_what_they_give_ask_for_and_open()
    {
        var node = new TableNode();
        node.Add<ItemDBModelGen, ItemEntityGen>();
        node.Add<ConditionDBModelGen, ConditionEntityGen>(new ConditionEntityGen { Id = 2 }, new ConditionEntityGen { Id = 1 });
        node.Add<AwardDBModelGen, AwardEntityGen>(
            new AwardEntityGen { Id = 1, FirstAwardList = "9-1", AwardList = "5-1", ExpendAwardList01 = "5-1-1|6-1-1" },
            new AwardEntityGen { Id = 2, AwardList = "5-1" });
        // Level 3 has the damaged cells: condition 7 has no row, x is no number, and the comma in
        // its position is a full-width one that must be read as well. Level 4 points to an award
        // that doesn't exist.
        var levels = node.Add<ChapterSectionLevelDBModelGen, ChapterSectionLevelEntityGen>(
            new ChapterSectionLevelEntityGen
            {
                Id = 3,
                AwardId = 1,
                Conditions = "1|7|x|2",
                BossTimer = "60|x|300",
                ChapterAllTime = 300,
                NextChapterId = "4",
                UIPosSer = "-3，4.5",
            },
            new ChapterSectionLevelEntityGen { Id = 5, AwardId = 2, NextChapterId = "4|8", UIPosSer = "1,2" },
            new ChapterSectionLevelEntityGen { Id = 4, AwardId = 77, UIPosSer = "1,2" });
        // The lookup from item to levels is not there until OnStart has run.
        Assert.Null(levels.GetChapterAwardList(5));
        levels.OnStart();

        // Level 3 gives item 5 in two of its lists and is still named once. Item 9 appears only in
        // a FirstAwardList, which this lookup leaves out.
        Assert.Equal([3, 5], levels.GetChapterAwardList(5)!);
        Assert.Equal([3], levels.GetChapterAwardList(6)!);
        Assert.Null(levels.GetChapterAwardList(9));
        Assert.Equal([1, 2], levels.GetChapterConditions(3).Select(condition => condition.Id));
        // Both methods append to the caller's list, so the 0 stays in front. The shares are boss
        // times over ChapterAllTime: 60 / 300 = 0.2. Level 1 doesn't exist and adds nothing.
        var (shares, times) = (new List<float> { 0 }, new List<int>());
        levels.GetBossProgress(3, shares);
        levels.GetBossIndex(3, times);
        levels.GetBossIndex(1, times);
        Assert.Equal([0, 0.2f, 1], shares);
        Assert.Equal([60, 300], times);
        // Levels 3 and 5 both lead to 4; the later row is the answer.
        Assert.Equal(5, levels.GetFrontLevel(4)?.Id);
        Assert.Null(levels.GetFrontLevel(3));
        Assert.Equal(new(-3, 4.5f), levels.GetData(3)!.UIPos);
    }

    /// <summary>
    /// A cell needs an item and a count to be a price at all, and anything behind them is ignored.
    /// </summary>
    [Theory]
    [InlineData("501-5", 501, 5)]
    [InlineData("501-5-7", 501, 5)]
    [InlineData("501", 0, 0)]
    [InlineData("", 0, 0)]
    public void A_level_costs_one_item(string cell, int item, int count) =>
        Assert.Equal(new(item, count), new ChapterSectionLevelEntityGen { NeedResource = cell }.GetNeedResource());

    [Fact]
    public void The_world_map_has_boxes_for_stars_and_a_place_for_each_section()
    {
        var sections = new TableNode().Add<ChapterSectionDBModelGen, ChapterSectionEntityGen>(
            new ChapterSectionEntityGen { Id = 1, StarAward = "1=3-501,2=6-502,x=1-1,3=x-5", MapPosSer = "1.5,2,3" },
            new ChapterSectionEntityGen { Id = 2, MapPosSer = "1,2" });
        sections.OnLoaded();
        var boxes = sections.GetData(1)!.ChapterSectionStarBoxAwards;
        // A part with an unreadable difficulty is dropped. One with a readable difficulty but a
        // damaged box, as for Hard, still gets its key, with an empty list.
        Assert.Equal([LevelDifficulty.Easy, LevelDifficulty.Normal, LevelDifficulty.Hard], boxes.Keys);
        Assert.Equal([new int2(3, 501)], boxes[LevelDifficulty.Easy]);
        Assert.Empty(boxes[LevelDifficulty.Hard]);
        Assert.Equal(new(1.5f, 2, 3), sections.GetData(1)!.MapPos);
        // Two numbers are too few for a place on the map, so none of them is used.
        Assert.Equal(default, sections.GetData(2)!.MapPos);
    }
}
