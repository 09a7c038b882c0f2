namespace Game.Data;

/// <summary>The product of a building, with the time and the amount of one production.</summary>
public class SpawnResItem
{
    public int ItemKey;
    public int SpawnUnitTime;
    public int SpawnUnitCount;
}

/// <summary>A level of a building. Its price and time are those of raising it to the next level.</summary>
public partial class CityBuildingConfigEntityGen
{
    /// <summary>The id that stands for the building's own product in a list of capacities.</summary>
    private const int OwnProduct = -1;

    public int Level => BuildingIds.LevelOf(Id);

    public List<ItemInfo> GetBuildNeedResourcesList() => ItemDBModelGen.ReadResItemByString(BuildNeedResources);

    public List<ItemInfo> GetBuildOverRewardList() => ItemDBModelGen.ReadResItemByString(BuildOverReward);

    /// <summary>The production of the building; null if there is none. If the cell has several entries, the last one counts.</summary>
    public SpawnResItem? GetSpawnData()
    {
        if (SpawnData == "null")
            return null;
        SpawnResItem? made = null;
        foreach (var entry in SpawnData.Split(';'))
        {
            var parts = entry.Split(',');
            made = new();
            if (parts.Length != 3 || !Cells.TryRead(parts[0], out made.ItemKey)
                || !Cells.TryRead(parts[1], out made.SpawnUnitCount) || !Cells.TryRead(parts[2], out made.SpawnUnitTime))
                throw Broken();
        }
        return made;
    }

    public List<ItemInfo> GetCapacityDataList() => ItemDBModelGen.ReadResItemByString(CapacityData)
        .ConvertAll(item => item.Key == OwnProduct ? item with { Key = GetSpawnData()?.ItemKey ?? throw Broken() } : item);

    private static FormatException Broken() => new("城建建筑配置出现错误，可能没有按照格式配表，请排查");
}
