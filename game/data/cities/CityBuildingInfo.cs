using System.Globalization;
using Framework.Base;

namespace Game.Data;

public enum CityBuildType { Resource = 1, Function = 2 }

/// <summary>The types of buildings that the game's rules know.</summary>
public enum BuildTypeId
{
    Headquarters = 10070,
    WorkerHouse = 10080,
    Institute = 10140,
}

/// <summary>What the player may do with a type of buildings.</summary>
public class CityBuildingInfo : IDataElement<int>
{
    /// <summary>The type's id.</summary>
    public int Key { get; set; }

    public bool Unlock;

    /// <summary>How many were built.</summary>
    public int BuildNum;

    /// <summary>How many may be built now.</summary>
    public int CurBuildLimit;

    /// <summary>How many may ever be built.</summary>
    public int MaxBuildLimit;

    public CityBuildType BuildType;

    /// <summary>The highest level that one may have now.</summary>
    public int LevelLimit = 1;

    public bool BuildCurNumOver => BuildNum >= CurBuildLimit;

    public bool BuildMaxNumOver => BuildNum >= MaxBuildLimit;

    /// <summary>Null where the text was never written by <see cref="ToString"/>.</summary>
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

    /// <summary>As it is saved.</summary>
    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"{Key}|{Unlock}|{BuildNum}|{CurBuildLimit}|{BuildType}|{LevelLimit}");
}

public class CityBuildingFilter : IDataFilter<CityBuildingInfo>
{
    public CityBuildType FilterType;

    public bool Pass(CityBuildingInfo data) => data.BuildType == FilterType;
}

/// <summary>First those of which another one may ever be built.</summary>
public class CityBuildingMaxLimitsCompare : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => a.BuildMaxNumOver.CompareTo(b.BuildMaxNumOver);
}

public class CityBuildingUnlockCompare : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => b.Unlock.CompareTo(a.Unlock);
}

/// <summary>First those of which another one may be built now.</summary>
public class CityBuildingCurLimitsCompare : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => a.BuildCurNumOver.CompareTo(b.BuildCurNumOver);
}

public class CityBuildingCompareByStatus : CityBuildingUnlockCompare;

public class CityBuildingCompareByKey : IDatacompare<CityBuildingInfo>
{
    public int Compare(CityBuildingInfo a, CityBuildingInfo b) => a.Key.CompareTo(b.Key);
}
