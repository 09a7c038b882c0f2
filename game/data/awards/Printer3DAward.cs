namespace Game.Data;

/// <summary>The items that the 3D printer may make from one kind of blueprint.</summary>
public partial class Printer3DAwardEntityGen
{
    /// <summary>Draws one item for each blueprint. Null if the list is invalid.</summary>
    public List<ItemInfo>? GetAward(int draws)
    {
        if (WeightedItems.Read(AwardList, hasCounts: false) is not { } pool)
            return null;
        var items = new List<ItemInfo>();
        for (; draws > 0; draws--)
        {
            if (pool.Draw(mayRepeat: true) is { Num: > 0 } item)
                items.Add(item);
        }
        return items;
    }
}

public partial class Printer3DAwardDBModelGen
{
    public List<ItemInfo>? GetPrint3DAwardList(int printerAwardId, int draws) => GetData(printerAwardId)?.GetAward(draws);
}
