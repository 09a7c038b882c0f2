/*
 * Checks which monsters count as met across restarts, and how advice texts name the player's
 * cards. Open builds new tables and a new manager each time, so whatever a second manager knows
 * must have come through the strings in PlayerDataManger. The constructor gives each test a
 * preference file of its own.
 */
using Engine.Machine;
using Framework.Services;
using Game.Data;

namespace Game.Tests.Data;

public sealed class MonsterWikiTests : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("wiki");

    public MonsterWikiTests()
    {
        Preferences.Current = new(Path.Combine(_folder.FullName, "preferences.json"));
        new PlayerDataManger().Initialize();
    }

    public void Dispose() => _folder.Delete(recursive: true);

    /// <summary>A damaged record costs no other.</summary>
    [Fact]
    public void Who_has_been_met_is_still_known_after_a_restart()
    {
        var first = Open();
        // A first start already writes a record for an entry that has none.
        Assert.Equal("12|False", PlayerDataManger.Instance.GetString("L_MonsterWikiInfos12"));
        first.UnlockMonsterByMonsterID(3001);
        // Monster 3003 belongs to no wiki entry and 9999 has no row, so neither call may change
        // anything.
        first.UnlockMonsterByMonsterID(3003);
        first.UnlockMonsterByMonsterID(9999);
        Assert.Equal("12|True", PlayerDataManger.Instance.GetString("L_MonsterWikiInfos12"));
        // The part that tells whether the entry is open is missing, so 13 has to read as locked
        // while 12 is kept.
        PlayerDataManger.Instance.SetString("L_MonsterWikiInfos13", "13");

        var next = Open();
        // Entries are opened, not single monsters: 3002 was not met but shares entry 12 with 3001.
        Assert.Equal([true, true, false, false], new[] { 3001, 3002, 3003, 3004 }.Select(next.IsMonsterWikiUnlock));
        Assert.True(next.IsWikiUnlock(12));
        Assert.False(next.IsWikiUnlock(13));
    }

    /// <summary>
    /// Cards that the player lacks disappear together with the separator that would be left over,
    /// so with only card 3 no comma or "和" remains. The order is that of the text, not of the owned
    /// ids. With none of the cards owned, the whole advice is shown.
    /// </summary>
    [Theory]
    [InlineData(new int[] { 1, 2, 3 }, "用石、火和电。")]
    [InlineData(new int[] { 3, 1 }, "用石和电。")]
    [InlineData(new int[] { 3 }, "用电。")]
    [InlineData(new int[] { }, "用石、火和电。")]
    public void Advice_names_the_cards_that_the_player_has(int[] owned, string advice)
    {
        var cards = new TableNode().Add<CardBaseInfoDBModelGen, CardBaseInfoEntityGen>(
            new CardBaseInfoEntityGen { Id = 1, Name = "石" },
            new CardBaseInfoEntityGen { Id = 2, Name = "火" },
            new CardBaseInfoEntityGen { Id = 3, Name = "电" });
        Assert.Equal(advice, new MonsterWikiEntityGen { Counter = "用{1}、{2}和{3}。" }.GetCounter(cards, owned.Contains));
    }

    /// <summary>
    /// The only way to get a manager here. Monsters 3001 and 3002 share an entry on purpose, and
    /// 3003 has none.
    /// </summary>
    private static MonsterWikiDataManager Open()
    {
        var node = new TableNode();
        node.Add<MonsterWikiDBModelGen, MonsterWikiEntityGen>(new MonsterWikiEntityGen { Id = 12 }, new MonsterWikiEntityGen { Id = 13 });
        node.Add<MonsterNumberDBModelGen, MonsterNumberEntityGen>();
        node.Add<MonsterBaseInfoDBModelGen, MonsterBaseInfoEntityGen>(
            new MonsterBaseInfoEntityGen { Id = 3001, WikiId = 12 },
            new MonsterBaseInfoEntityGen { Id = 3002, WikiId = 12 },
            new MonsterBaseInfoEntityGen { Id = 3003 },
            new MonsterBaseInfoEntityGen { Id = 3004, WikiId = 13 });
        var wiki = new MonsterWikiDataManager();
        node.AddComponent(wiki);
        wiki.OnStart();
        return wiki;
    }
}
