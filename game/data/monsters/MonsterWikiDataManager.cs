using Framework.Base;

namespace Game.Data;

/// <summary>An entry of the encyclopedia, and whether the player has unlocked it.</summary>
public class MonsterWikiInfo(int key, bool unlock) : ISavedRecord<MonsterWikiInfo>, IComparable<MonsterWikiInfo>
{
    /// <summary>The entry's id.</summary>
    public int Key { get; } = key;

    public bool Unlock = unlock;

    public int CompareTo(MonsterWikiInfo? other) => Key.CompareTo(other?.Key ?? 0);

    /// <summary>Reads a text that <see cref="ToString"/> has written; null for any other text.</summary>
    public static MonsterWikiInfo? Read(string text) =>
        text.Split('|') is [var key, var unlock] && Cells.TryRead(key, out int id) && bool.TryParse(unlock, out var isUnlocked)
            ? new(id, isUnlocked)
            : null;

    public override string ToString() => $"{Key}|{Unlock}";
}

public class MonsterWikiDataManagerWrapper : ConfigurableComponentWrapper<MonsterWikiDataManager>;

/// <summary>
/// Manages the entries of the encyclopedia that the player has unlocked, saves every change at once, and provides the tables' data about
/// monsters.
/// </summary>
public class MonsterWikiDataManager() : SavedDataManager<MonsterWikiInfo, MonsterWikiDataManager>(LocalSaveName)
{
    public const string LocalSaveName = "L_MonsterWikiInfos";

    private MonsterBaseInfoDBModelGen _monsters = null!;
    private MonsterWikiDBModelGen _entries = null!;
    private MonsterNumberDBModelGen _numbers = null!;

    public override void OnStart()
    {
        base.OnStart();
        _monsters = Context.Require<MonsterBaseInfoDBModelGen>();
        _entries = Context.Require<MonsterWikiDBModelGen>();
        _numbers = Context.Require<MonsterNumberDBModelGen>();
        GetInfoFormLocal();
    }

    public MonsterWikiEntityGen? GetMonsterWikiInfo(int wikiId) => _entries.GetData(wikiId);

    public MonsterBaseInfoEntityGen? GetMonsterBaseInfo(int monsterId) => _monsters.GetData(monsterId);

    public MonsterNumberEntityGen? GetMonsterLevelInfo(int id) => _numbers.GetData(id);

    public MonsterNumberEntityGen? GetMonsterLevelInfo(int monsterId, int level) =>
        GetMonsterLevelInfo(UnitNumberIds.At(monsterId, level));

    public bool IsWikiUnlock(int wikiId) => this[wikiId]?.Unlock == true;

    public bool IsMonsterWikiUnlock(int monsterId) => FindEntry(monsterId) is { } entry && IsWikiUnlock(entry);

    public void UnlockMonster(int wikiId)
    {
        if (this[wikiId] is not { } entry)
            return;
        entry.Unlock = true;
        Update(entry, true);
    }

    public void UnlockMonsterByMonsterID(int monsterId)
    {
        if (FindEntry(monsterId) is { } entry)
            UnlockMonster(entry);
    }

    private void GetInfoFormLocal()
    {
        Clear(false);
        foreach (var row in _entries.Values)
        {
            var saved = Load(row.Id);
            Update(saved ?? new(row.Id, false), notify: saved != null);
        }
    }

    /// <summary>The id of the entry about a monster, or null.</summary>
    private int? FindEntry(int monsterId) => GetMonsterBaseInfo(monsterId) is { WikiId: > 0 } monster ? monster.WikiId : null;
}
