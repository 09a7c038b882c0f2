/*
 * Gives rows the texts of their cells and compares what the getters make of them. Rows that need
 * no others are created alone; where a getter looks into other tables, these are put into one
 * TableNode first, and the hero table is started last. What a broken or unset cell leads to
 * differs by column: an exception, null, an empty list or an entry of -1.
 */
using Framework.Services;
using Game.Data;

namespace Game.Tests.Data;

/// <summary>What rows make of the texts in their cells.</summary>
public sealed class RowTests
{
    [Theory]
    [InlineData("null", "")]
    [InlineData("", "")]
    [InlineData("1001,5;1002,3", "1001-5 1002-3")]
    [InlineData("1001,5|1002,3", "1001-5 1002-3")]
    [InlineData("1001,5;", null)]
    [InlineData("1001-5", null)]
    public void A_list_of_items_is_read_whole_or_refused(string cell, string? items)
    {
        // The comparison runs inside the recorded call: if a cell that should be refused were read
        // after all, Assert.Equal would fail with a message of its own, and the next line would
        // see that it isn't the expected one.
        var problem = Record.Exception(() => Assert.Equal(items, string.Join(' ', ItemDBModelGen.ReadResItemByString(cell))));
        Assert.Equal(items == null ? "Item列表配置出现错误，可能没有按照格式配表，请排查" : null, problem?.Message);
    }

    [Fact]
    public void A_building_keeps_what_it_makes()
    {
        var works = new CityBuildingConfigEntityGen { Id = 1203, SpawnData = "1001,2,60", CapacityData = "-1,500|1002,100" };
        var made = works.GetSpawnData()!;
        Assert.Equal(3, works.Level);
        Assert.Equal(1001, made.ItemKey);
        Assert.Equal(2, made.SpawnUnitCount);
        Assert.Equal(60, made.SpawnUnitTime);
        // The key -1 stands for the item that SpawnData makes, here 1001. So this list can't be
        // read either once SpawnData is "null", as the end of the test shows.
        Assert.Equal([new(1001, 500), new(1002, 100)], works.GetCapacityDataList());
        Assert.Null(new CityBuildingConfigEntityGen { SpawnData = "null" }.GetSpawnData());
        // An unset cell isn't the same as the text "null": that one means that nothing is made,
        // this one throws.
        Assert.Throws<FormatException>(() => new CityBuildingConfigEntityGen().GetSpawnData());
        works.SpawnData = "null";
        Assert.Throws<FormatException>(works.GetCapacityDataList);
    }

    [Fact]
    public void Broken_entries_are_left_out_of_some_lists_and_count_as_no_item_in_others()
    {
        Assert.Equal([5, -7], new CardBaseInfoEntityGen { FettersIndex = "5|x||-7" }.GetFetters());
        // The 7 has no count, yet it stays in the list as (-1, -1); GetSynthesisList below drops
        // the same entry.
        Assert.Equal([new(5, 10), new(-1, -1)], new CommonSkillLevelNeedsEntityGen { Material = "5-10|7" }.GetMaterials());
        Assert.Equal([new(-1, -1)], new CommonSkillLevelNeedsEntityGen().GetMaterials());
        Assert.Equal([new(5, 1)], new ItemEntityGen { Synthesis = "5-1|7" }.GetSynthesisList()!);
        Assert.Null(new ItemEntityGen().GetSynthesisList());
        Assert.Empty(new TaskMainEntityGen().GetRewardList());
    }

    [Fact]
    public void A_bond_in_force_colours_its_numbers()
    {
        var bond = new FettersEntityGen { Desc = "攻击提高{0}，生命提高{1}。", ColorTip = "12%|20%" };
        Assert.Equal("攻击提高12%，生命提高20%。", bond.GetDesc(false));
        Assert.Equal("攻击提高<color=#6ce414>12%</color>，生命提高<color=#6ce414>20%</color>。", bond.GetDesc(true));
    }

    [Fact]
    public void A_hero_has_the_skills_that_there_are_and_the_numbers_of_his_card()
    {
        var node = new TableNode();
        node.Add<CardBaseInfoDBModelGen, CardBaseInfoEntityGen>(
            new CardBaseInfoEntityGen { Id = 20, Name = "枪卫", Skills = "201|202", HomeHeroId = 1 });
        var numbers = new CardNumberEntityGen { Id = 20001, MAX_HP_1 = 1060, Attack_1 = 10, Defence = 3, AttackTime = 0.85f, Range = 2.6f };
        numbers.RebornTime = 14;
        node.Add<CardNumberDBModelGen, CardNumberEntityGen>(numbers, new CardNumberEntityGen { Id = 20002, MAX_HP_1 = 1200 });
        node.Add<CardSkillDBModelGen, CardSkillEntityGen>(new CardSkillEntityGen { Id = 201, Name = "突刺", Des = "造成{1,0}点伤害。" });
        node.Add<SkillNumberDBModelGen, SkillNumberEntityGen>(new SkillNumberEntityGen { Id = 20101, Number0 = 5, Number1 = 1.5f });
        node.Add<HeroSkillDBModelGen, HeroSkillEntityGen>(new HeroSkillEntityGen { Id = 7 });
        var heroes = node.Add<HeroInfoDBModelGen, HeroInfoEntityGen>(new HeroInfoEntityGen { Id = 1, SkillIds = "7|8|7" });
        heroes.OnStart();
        // Skill 8 has no row and is passed over, while 7 comes twice because SkillIds names it
        // twice.
        Assert.Equal([7, 7], heroes.GetHeroSkillInfo(1).Select(skill => skill.Id));
        Assert.Empty(heroes.GetHeroSkillInfo(2));
        var hero = heroes.GetData(1)!;
        // The 1060 is from row 20001, not the 1200 of 20002, and the attack time of 0.85 is shown
        // rounded.
        Assert.Equal("枪卫 1060 10 3 0.9秒 近 14",
            $"{hero.Name} {hero.Hp} {hero.Attack} {hero.Defence} {hero.AttackSpeed} {hero.AttackType} {hero.RespawnTime}");
        // Row 7 brings no text; this one is from card skill 201. The 20 agrees with Number1 times
        // the attack plus Number0: 1.5 * 10 + 5.
        Assert.Equal("造成20点伤害。", heroes.GetHeroSkillInfo(1)[0].Des);
    }

    [Fact]
    public void The_player_is_rewarded_up_to_the_highest_level()
    {
        var levels = new TableNode().Add<LevelRewardsDBModelGen, LevelRewardsEntityGen>(
            new LevelRewardsEntityGen { ID = 3, toNextReward = "501,10;502,5;" });
        // A separator at the end does no harm here, while ReadResItemByString refuses "1001,5;".
        Assert.Equal([new(501, 10), new(502, 5)], levels.getLevelData(3).toNextRewards!);
        Assert.True(levels.HaveNextLevel(2));
        Assert.False(levels.HaveNextLevel(3));
    }

    [Fact]
    public void A_sound_is_found_by_the_name_of_its_event()
    {
        var sounds = new TableNode().Add<AudioInfoDBModelGen, AudioInfoEntityGen>(
            new AudioInfoEntityGen { Name = "bell", Asset = "a", Volume = 0.5f, MaxDistance = 60 });
        Assert.True(sounds.GetAudioInfo("bell", out var bell));
        Assert.Equal("a", bell.Asset.Guid);
        Assert.Equal(0.5f, bell.Setting.Volume);
        Assert.Equal(60f, bell.Setting.MaxDistance);
        Assert.False(bell.Setting.Loop);
        Assert.False(sounds.GetAudioInfo("horn", out var nothing));
        Assert.Equal(default(AudioInfo), nothing);
    }
}
