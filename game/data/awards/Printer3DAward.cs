namespace Game.Data;

/// <summary>What may come out of the printer for one kind of drawing.</summary>
public partial class Printer3DAwardEntityGen
{
    /// <summary>One item for each drawing; null where the list is broken.</summary>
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
