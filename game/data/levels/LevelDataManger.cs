using Framework.Base;

namespace Game.Data;

[ConfigurableComponent("Data", "LevelDataManger", ConfigurableComponentUsage.App, "")]
public class LevelDataMangerWrapper : ConfigurableComponentWrapper<LevelDataManger>;

/// <summary>
/// Manages the player's progress in all levels, saves every change at once, and starts the worlds of levels, city and map.
/// </summary>
public partial class LevelDataManger() : SavedDataManager<LevelInfo, LevelDataManger>(LocalSaveName)
{
    /// <summary>The id of a new player's first level.</summary>
    public const int FirstLevel = 50000000;

    public const string LocalSaveName = "L_ChaterLevelInfos";

    /// <summary>The number of stars in each level.</summary>
    private const int Stars = 3;

    private ChapterSectionLevelDBModelGen? _rows;
    private ChapterInfoCompareByKey _byKey = null!;

    /// <summary>The id of the current level, or of the last one.</summary>
    public int NowChapterLevelID { get; set; }

    /// <summary>What the table says of that level; null before the first one.</summary>
    public ChapterSectionLevelEntityGen? CurrentLevel => GetChapterSectionLevelConfigInfo(NowChapterLevelID);

    /// <summary>Whether the map shows the current level when it opens, as for a player who has left its fight.</summary>
    public bool CombatExit { get; set; }

    /// <summary>The bosses whom the player has seen coming since the start of the game, with the levels in which they came.</summary>
    public HashSet<(int Level, int Boss)> BossesSeen { get; } = [];

    public override void OnStart()
    {
        base.OnStart();
        _rows = Context.FindComponent<ChapterSectionLevelDBModelGen>(true);
        FindServices();
        IsLocal = true;
        _byKey = new();
        GetLevelInfoFormLocal();
    }

    public LevelInfo? GetLevelInfo(int id) => this[id];

    /// <summary>Loads everything anew.</summary>
    public void GetLevelInfo() => GetLevelInfoFormLocal();

    public void GetLevelInfoFormLocal()
    {
        Clear(false);
        foreach (var row in _rows?.Values ?? [])
        {
            if (!row.UseInAndroid)
                continue;
            var saved = Load(row.Id);
            Update(saved ?? new() { Key = row.Id, IsUnlock = row.DefaultUnLock, Conditions = [.. new bool[Stars]] }, false);
        }
        // Some may be newer than the victory that unlocks them, or their records were damaged.
        foreach (var row in _rows?.Values ?? [])
        {
            if (GetLevelPassInfo(row.Id))
                row.GetNextChapterIds().ForEach(UnLockLevel);
        }
    }

    public bool GetLevelPassInfo(int id) => this[id]?.IsPass == true;

    public bool GetCurLevelPassInfo() => GetLevelPassInfo(NowChapterLevelID);

    /// <summary>Records a victory with its stars, and unlocks the next levels.</summary>
    public void PassLevel(int id, IReadOnlyList<bool> conditions)
    {
        if (this[id] is not { } level)
            return;
        level.PassCount++;
        for (var i = 0; i < conditions.Count; i++)
        {
            if (i < level.Conditions.Count)
                level.Conditions[i] |= conditions[i];
            else
                level.Conditions.Add(conditions[i]);
        }
        Update(level, true);
        GetChapterSectionLevelConfigInfo(id)?.GetNextChapterIds().ForEach(UnLockLevel);
    }

    public void PassCurLevel(IReadOnlyList<bool> conditions) => PassLevel(NowChapterLevelID, conditions);

    public void UnLockLevel(int id)
    {
        if (this[id] is not { } level)
            return;
        level.IsUnlock = true;
        Update(level, true);
    }

    /// <summary>The levels of a section by their difficulty.</summary>
    public Dictionary<int, List<LevelInfo>> SelectChapterSectionLevel(int sectionId, Dictionary<int, List<LevelInfo>>? groups)
    {
        groups ??= [];
        groups.Clear();
        foreach (var level in GetAll())
        {
            if (GetChapterSectionLevelConfigInfo(level.Key) is not { } row || row.ChapterId != sectionId)
                continue;
            if (!groups.TryGetValue(row.LevelDifficulty, out var group))
                groups.Add(row.LevelDifficulty, group = []);
            if (row.UseInAndroid)
                group.Add(level);
        }
        foreach (var group in groups.Values)
            group.Sort(_byKey.Compare);
        return groups;
    }

    /// <summary>The levels of the run through the breach.</summary>
    public List<LevelInfo> SelectRogueLevels()
    {
        return GetAll().FindAll(level => GetChapterSectionLevelConfigInfo(level.Key) is { IsRogue: true });
    }

    /// <summary>The level that the map shows first: the one that was just left, or else the last unlocked easy one of the story.</summary>
    public LevelInfo? GetNewerLevel()
    {
        if (CombatExit)
            return GetLevelInfo(NowChapterLevelID);
        var all = GetAll();
        return all.FindLast(level => level.IsUnlock && GetChapterSectionLevelConfigInfo(level.Key) is
        {
            UseInAndroid: true, LevelDifficulty: (int)LevelDifficulty.Easy, IsRogue: false,
        }) ?? (all.Count > 0 ? all[^1] : null);
    }

    /// <summary>The first level that this one unlocks, or -1.</summary>
    public int GetNextChapterSection(int id) =>
        this[id] != null && GetChapterSectionLevelConfigInfo(id)?.GetNextChapterIds() is [var next, ..] ? next : -1;

    public ChapterSectionLevelEntityGen? GetChapterSectionLevelConfigInfo(int id) => _rows?.GetData(id);

    /// <summary>The easiest level whose name starts with this text.</summary>
    public ChapterSectionLevelEntityGen? FindLevel(string name) =>
        _rows?.Values.Where(row => row.Name.StartsWith(name, StringComparison.Ordinal)).MinBy(row => row.LevelDifficulty);

    /// <summary>The price of entering a level.</summary>
    public ItemInfo GetEnterResourceNeed(int id) => Row(id).GetNeedResource();

    /// <summary>The refund after a defeat.</summary>
    public ItemInfo GetFailedRecovery(int id) => Row(id).GetFailedRecovery();

    public bool UseInAndroid(int id) => GetChapterSectionLevelConfigInfo(id)?.UseInAndroid == true;

    public List<int>? GetUnlockkHeroIds(int id) => GetChapterSectionLevelConfigInfo(id)?.GetUnlockHeroIds();

    private ChapterSectionLevelEntityGen Row(int id) =>
        GetChapterSectionLevelConfigInfo(id) ?? throw new ArgumentOutOfRangeException(nameof(id), id, "There is no such level.");
}
