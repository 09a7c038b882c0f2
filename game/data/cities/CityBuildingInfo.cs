using System.Globalization;
using Framework.Base;

namespace Game.Data;

public enum CityBuildType { Resource = 1, Function = 2 }

/// <summary>The types of buildings that have a special meaning in code.</summary>
public enum BuildTypeId
{
    Headquarters = 10070,
    WorkerHouse = 10080,
    Institute = 10140,
}

/// <summary>The limits and the progress of a type of building.</summary>
public class CityBuildingInfo : ISavedRecord<CityBuildingInfo>
{
    /// <summary>The id of the type.</summary>
    public int Key { get; set; }

    public bool Unlock;

    /// <summary>The number of existing buildings.</summary>
    public int BuildNum;

    /// <summary>The current limit for the number of buildings.</summary>
    public int CurBuildLimit;

    /// <summary>The final limit for the number of buildings.</summary>
    public int MaxBuildLimit;

    public CityBuildType BuildType;

    /// <summary>The highest level that buildings may reach now.</summary>
    public int LevelLimit = 1;

    public bool BuildCurNumOver => BuildNum >= CurBuildLimit;

    public bool BuildMaxNumOver => BuildNum >= MaxBuildLimit;

    /// <summary>Reads a text that <see cref="ToString"/> has written; null for any other text.</summary>
    public static CityBuildingInfo? Read(string text)
    {
        var parts = text.Split('|');
        return parts.Length == 6 && Cells.TryRead(parts[0], out int key) && bool.TryParse(parts[1], out var unlock)
            && Cells.TryRead(parts[2], out int count) && Cells.TryRead(parts[3], out int limit)
            && Enum.TryParse<CityBuildType>(parts[4], out var type) && Cells.TryRead(parts[5], out int levelLimit)
            ? new() { Key = key, Unlock = unlock, BuildNum = count, CurBuildLimit = limit, BuildType = type, LevelLimit = levelLimit }
            : null;
    }

    public void AddNum(int num)
    {
        BuildNum += num;
        if (BuildNum > CurBuildLimit)
            throw new InvalidOperationException($"Key {Key} 的建筑超出了使用上限，当前数量{BuildNum}大于上限{CurBuildLimit}，请务必排查.");
    }

    /// <summary>The text form for saves.</summary>
    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"{Key}|{Unlock}|{BuildNum}|{CurBuildLimit}|{BuildType}|{LevelLimit}");
}

public class CityBuildingFilter : IDataFilter<CityBuildingInfo>
{
    public CityBuildType FilterType;

    public bool Pass(CityBuildingInfo data) => data.BuildType == FilterType;
}

/// <summary>Sorts types that haven't reached their final limit to the front.</summary>
public class CityBuildingMaxLimitsCompare : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => a.BuildMaxNumOver.CompareTo(b.BuildMaxNumOver);
}

public class CityBuildingUnlockCompare : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => b.Unlock.CompareTo(a.Unlock);
}

/// <summary>Sorts types that haven't reached their current limit to the front.</summary>
public class CityBuildingCurLimitsCompare : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => a.BuildCurNumOver.CompareTo(b.BuildCurNumOver);
}

public class CityBuildingCompareByStatus : CityBuildingUnlockCompare;

public class CityBuildingCompareByKey : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => a.Key.CompareTo(b.Key);
}
