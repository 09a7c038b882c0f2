using Framework.Base;

namespace Game.Data;

/// <summary>A level in one difficulty.</summary>
public partial class ChapterSectionLevelEntityGen : LevelRow
{
    /// <summary>The position of the level's button on the chapter's map.</summary>
    public float2 UIPos;

    /// <summary>Whether the level is part of a run through the breach.</summary>
    public bool IsRogue => LevelType == 2;

    /// <summary>What tells the level from those of the same name: its difficulty, or that it lies in the breach, which has none.</summary>
    public string Kind => IsRogue ? "裂口" : GetDifficulty(LevelDifficulty);

    public static string GetDifficulty(int difficulty) => difficulty switch
    {
        1 => "普通",
        2 => "困难",
        3 => "地狱",
        _ => throw new ArgumentOutOfRangeException(nameof(difficulty), difficulty, null),
    };

    public void Init()
    {
        if (Cells.ReadPlace(UIPosSer.Replace('，', ',')) is [var x, var y, ..])
            UIPos = new(x, y);
        else
            Log.Error("ChapterSectionLevel Error Config Data,UIPosSer,Id = {0}", Id);
    }

    public List<int> GetMonsterBaseInfoIDList() => GetMonsterNumberIndexList().ConvertAll(UnitNumberIds.UnitOf);
}

public partial class ChapterSectionLevelDBModelGen : LevelTable<ChapterSectionLevelEntityGen>
{
    /// <summary>The level that unlocks each level.</summary>
    private Dictionary<int, int> _frontLevelDic = [];

    public override void OnStart()
    {
        base.OnStart();
        _frontLevelDic = [];
        foreach (var level in Values)
        {
            level.Init();
            foreach (var next in level.GetNextChapterIds())
                _frontLevelDic[next] = level.Id;
        }
    }

    public ChapterSectionLevelEntityGen? GetFrontLevel(int levelId) =>
        _frontLevelDic.TryGetValue(levelId, out var front) ? GetData(front) : null;
}
