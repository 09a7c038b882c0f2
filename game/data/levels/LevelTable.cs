using Framework.Base;
using Framework.World;

namespace Game.Data;

/// <summary>The columns that the tables of chapters and levels have in common.</summary>
public abstract class LevelRow : GenDataTableEntityBase
{
    public int ChapterId;

    /// <summary>The price of entering.</summary>
    public string NeedResource = "";

    /// <summary>The refund after a defeat.</summary>
    public string FailedRecovery = "";

    /// <summary>The ids of the cards that a victory unlocks.</summary>
    public string UnlockHero = "";

    /// <summary>The ids of the levels that a victory unlocks.</summary>
    public string NextChapterId = "";

    public bool UseInAndroid;
    public int RewardExp;
    public int AwardId;

    /// <summary>The ids of the stars' conditions.</summary>
    public string Conditions = "";

    public string Name = "";

    /// <summary>The length of the level in seconds.</summary>
    public int ChapterAllTime;

    /// <summary>The times in seconds at which bosses appear.</summary>
    public string BossTimer = "";

    public string MonsterNumberIndex = "";

    public List<int> GetMonsterNumberIndexList() => Cells.ReadNumbers(MonsterNumberIndex);

    public ItemInfo GetNeedResource() => Cells.ReadItem(NeedResource);

    public ItemInfo GetFailedRecovery() => Cells.ReadItem(FailedRecovery);

    public List<int> GetUnlockHeroIds() => Cells.ReadNumbers(UnlockHero);

    public List<int> GetNextChapterIds() => Cells.ReadNumbers(NextChapterId);

    public EntityNumberElements GetChapterMonsterNumber(MonsterNumberEntityGen? row)
    {
        if (row == null)
        {
            Log.Error("配置错误，entity为空");
            throw new ArgumentNullException(nameof(row));
        }
        return row.Numbers;
    }
}

/// <summary>A table of chapters or levels, which also knows where each item can be won.</summary>
public abstract class LevelTable<T> : GenDataTableDBModelBase<T> where T : LevelRow
{
    /// <summary>The rows that can give each item, except for the awards of first victories.</summary>
    private Dictionary<int, List<int>>? _awardToChapter;

    protected ConditionDBModelGen m_ConditionDBModelGen = null!;
    protected ItemDBModelGen m_ItemDBModelGen = null!;
    protected AwardDBModelGen m_AwardDBModelGen = null!;

    public override void OnStart()
    {
        base.OnStart();
        m_ConditionDBModelGen = Context.Require<ConditionDBModelGen>();
        m_ItemDBModelGen = Context.Require<ItemDBModelGen>();
        m_AwardDBModelGen = Context.Require<AwardDBModelGen>();
        _awardToChapter = [];
        foreach (var row in Values)
        {
            if (m_AwardDBModelGen.GetData(row.AwardId) is not { } award)
            {
                Log.Error("{0} {1} has the award {2}, which doesn't exist", DataTableName, row.Key, row.AwardId);
                continue;
            }
            foreach (var item in award.GetAllAwardList())
            {
                if (!_awardToChapter.TryGetValue(item, out var rows))
                    _awardToChapter.Add(item, rows = []);
                rows.Add(row.Key);
            }
        }
    }

    /// <summary>The rows that can give an item, or null.</summary>
    public List<int>? GetChapterAwardList(int awardId) => _awardToChapter?.GetValueOrDefault(awardId);

    public List<ConditionEntityGen> GetChapterConditions(int id) =>
        [.. Cells.ReadNumbers(GetData(id)?.Conditions ?? "").Select(m_ConditionDBModelGen.GetData).OfType<ConditionEntityGen>()];

    /// <summary>Adds the times in seconds at which bosses appear.</summary>
    public void GetBossIndex(int id, List<int> times) => times.AddRange(Cells.ReadNumbers(GetData(id)?.BossTimer ?? ""));

    /// <summary>Adds the times at which bosses appear, as parts of the level's length.</summary>
    public void GetBossProgress(int id, List<float> shares) =>
        shares.AddRange(Cells.ReadNumbers(GetData(id)?.BossTimer ?? "").Select(time => (float)time / GetData(id)!.ChapterAllTime));
}

public partial class ChapterEntityGen : LevelRow;

public partial class ChapterDBModelGen : LevelTable<ChapterEntityGen>;
