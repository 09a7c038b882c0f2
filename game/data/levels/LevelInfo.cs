using System.Globalization;
using System.Text;
using Framework.Base;

namespace Game.Data;

/// <summary>The player's progress in a level.</summary>
public class LevelInfo : ISavedRecord<LevelInfo>, IComparable<LevelInfo>
{
    /// <summary>The level's id.</summary>
    public int Key { get; set; }

    public bool IsUnlock;

    /// <summary>The number of victories.</summary>
    public int PassCount;

    /// <summary>Whether each star was ever earned.</summary>
    public List<bool> Conditions = [];

    public bool IsPass => PassCount > 0;

    public int Stars => Conditions.Count(isMet => isMet);

    public int CompareTo(LevelInfo? other) => Key - (other?.Key ?? 0);

    /// <summary>Reads a text that <see cref="ToString"/> has written; null for any other text.</summary>
    public static LevelInfo? Read(string text)
    {
        var parts = text.Split('|');
        if (parts.Length < 3 || !Cells.TryRead(parts[0], out int key) || !bool.TryParse(parts[1], out var isUnlock)
            || !Cells.TryRead(parts[2], out int passCount))
            return null;
        var level = new LevelInfo { Key = key, IsUnlock = isUnlock, PassCount = passCount };
        foreach (var part in parts.AsSpan(3))
        {
            if (bool.TryParse(part, out var met))
                level.Conditions.Add(met);
        }
        return level;
    }

    /// <summary>The text form for saves.</summary>
    public override string ToString()
    {
        var text = new StringBuilder().Append(CultureInfo.InvariantCulture, $"{Key}|{IsUnlock}|{PassCount}");
        foreach (var met in Conditions)
            text.Append('|').Append(met);
        return text.ToString();
    }
}

/// <summary>Selects the levels that were won.</summary>
public class LevelPassFilter : IDataFilter<LevelInfo>
{
    public bool Pass(LevelInfo data) => data.IsPass;
}

public class ChapterInfoCompareByKey : IDatacompare<LevelInfo>
{
    public int Compare(LevelInfo a, LevelInfo b) => a.CompareTo(b);
}
