using System.Globalization;
using Engine.Maths;
using Framework.Base;

namespace Game.Data;

/// <summary>The boxes of a section that the player has received.</summary>
public class ChapterSectionAwardInfo : ISavedRecord<ChapterSectionAwardInfo>
{
    /// <summary>The section's id.</summary>
    public int Key { get; set; }

    /// <summary>The stars of the last received box for each difficulty; 0 before the first.</summary>
    public Dictionary<int, int> StarCountDic = new() { [1] = 0, [2] = 0, [3] = 0 };

    /// <summary>Reads a text that <see cref="ToString"/> has written; null for any other text. Unreadable difficulties keep 0.</summary>
    public static ChapterSectionAwardInfo? Read(string text)
    {
        var parts = text.Split('|');
        if (!Cells.TryRead(parts[0], out int key))
            return null;
        var section = new ChapterSectionAwardInfo { Key = key };
        foreach (var part in parts.AsSpan(1))
        {
            if (Cells.ReadPair(part) is { } entry)
                section.StarCountDic[entry.x] = entry.y;
        }
        return section;
    }

    /// <summary>The text form for saves, such as 1001|1-0|2-0|3-0.</summary>
    public override string ToString() =>
        Key.ToString(CultureInfo.InvariantCulture) + string.Concat(StarCountDic.Select(entry => $"|{entry.Key}-{entry.Value}"));
}

public class ChapterSectionAwardDataManagerWrapper : ConfigurableComponentWrapper<ChapterSectionAwardDataManager>;

/// <summary>Gives the player the boxes that he earns with the stars of a section, each once.</summary>
public class ChapterSectionAwardDataManager()
    : SavedDataManager<ChapterSectionAwardInfo, ChapterSectionAwardDataManager>(LocalSaveName)
{
    public const string LocalSaveName = "L_ChapterSectionAwardInfos";

    /// <summary>The result if there is no box.</summary>
    private static readonly int2 None = new(-1, -1);

    private ChapterSectionDBModelGen _sections = null!;
    private AwardDBModelGen _awards = null!;
    private ItemDataManager _items = null!;

    public override void OnStart()
    {
        base.OnStart();
        _sections = Context.Require<ChapterSectionDBModelGen>();
        _awards = Context.Require<AwardDBModelGen>();
        _items = Context.Require<ItemDataManager>();
        GetInfoFromLocal();
    }

    public void GetInfoFromLocal()
    {
        Clear(false);
        foreach (var section in _sections.Values)
            Update(Load(section.Id) ?? new() { Key = section.Id }, false);
    }

    /// <summary>The stars and the award of the next box that can be received, or (-1, -1).</summary>
    public int2 GetAward(int key, int star, int difficulty) => Find(key, difficulty, needed => needed <= star);

    /// <summary>The stars and the award of the next box that needs more stars, or (-1, -1).</summary>
    public int2 GetNextAward(int key, int star, int difficulty) => Find(key, difficulty, needed => needed > star);

    /// <summary>Gives the player the next earned box, and returns its items.</summary>
    public List<ItemInfo> ReceiveAward(int key, int star, int difficulty)
    {
        var box = GetAward(key, star, difficulty);
        if (box == None)
            return [];
        var items = _awards.GetAwardItemList(box.y, isFirstTime: false);
        _items.AddItems(items);
        var section = this[key]!;
        section.StarCountDic[difficulty] = box.x;
        Update(section, true);
        return items;
    }

    private int2 Find(int key, int difficulty, Func<int, bool> fits)
    {
        if (this[key] is not { } section || _sections.GetData(key) is not { } row)
            return None;
        var boxes = row.ChapterSectionStarBoxAwards.GetValueOrDefault((LevelDifficulty)difficulty) ?? [];
        var at = boxes.FindIndex(box => box.x > section.StarCountDic.GetValueOrDefault(difficulty) && fits(box.x));
        return at < 0 ? None : boxes[at];
    }
}
