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
        Assert.Equal("12|False", PlayerDataManger.Instance.GetString("L_MonsterWikiInfos12"));
        first.UnlockMonsterByMonsterID(3001);
        first.UnlockMonsterByMonsterID(3003);
        first.UnlockMonsterByMonsterID(9999);
        Assert.Equal("12|True", PlayerDataManger.Instance.GetString("L_MonsterWikiInfos12"));
        PlayerDataManger.Instance.SetString("L_MonsterWikiInfos13", "13");

        var next = Open();
        Assert.Equal([true, true, false, false], new[] { 3001, 3002, 3003, 3004 }.Select(next.IsMonsterWikiUnlock));
        Assert.True(next.IsWikiUnlock(12));
        Assert.False(next.IsWikiUnlock(13));
    }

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
