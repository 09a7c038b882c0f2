namespace Game.Data;

public enum RewardType { None, First, EveryTimes, Random }

/// <summary>An item that a level can give.</summary>
/// <param name="ItemId">The item's id.</param>
/// <param name="Num">The number; 0 if it is drawn.</param>
/// <param name="Type">When the item is given.</param>
public record SectionRewardInfo(int ItemId, int Num, RewardType Type);

/// <summary>The award of a level or a box. Some items are always given, others are drawn.</summary>
public partial class AwardEntityGen
{
    /// <summary>Adds the items for the first victory.</summary>
    public void GetFirstAward(List<ItemInfo> items)
    {
        foreach (var entry in FirstAwardList.Split('|'))
        {
            if (!entry.Contains('-'))
                return;
            if (Cells.ReadPair(entry) is { } item)
                items.Add(new(item.x, item.y));
        }
    }

    /// <summary>Adds the items that are always given.</summary>
    public void GetDefaultAward(List<ItemInfo> items)
    {
        foreach (var entry in AwardList.Split('|'))
        {
            if (!entry.Contains('-'))
                return;
            Merge(items, Cells.ReadItem(entry));
        }
    }

    /// <summary>Adds the items that are drawn.</summary>
    public void GetExpandAward(List<ItemInfo> items)
    {
        Draw(items, ExpendAwardList01, ExpendAwardNum01, AwardRepeat01);
        Draw(items, ExpendAwardList02, ExpendAwardNum02, AwardRepeat02);
        Draw(items, ExpendAwardList03, ExpendAwardNum03, AwardRepeat03);
    }

    /// <summary>The ids of all possible items, except for those of the first victory.</summary>
    public List<int> GetAllAwardList()
    {
        var ids = new List<int>();
        foreach (var entry in string.Join('|', AwardList, ExpendAwardList01, ExpendAwardList02, ExpendAwardList03).Split('|'))
        {
            var parts = entry.Split('-');
            if (parts.Length >= 2 && Cells.TryRead(parts[0], out int id) && !ids.Contains(id))
                ids.Add(id);
        }
        return ids;
    }

    /// <summary>All possible items, for the preview of a level.</summary>
    public List<SectionRewardInfo> GetAllAwardNumList()
    {
        var rewards = new List<SectionRewardInfo>();
        AddAll(FirstAwardList, RewardType.First);
        AddAll(AwardList, RewardType.EveryTimes);
        foreach (var entry in string.Join('|', ExpendAwardList01, ExpendAwardList02, ExpendAwardList03).Split('|'))
        {
            var parts = entry.Split('-');
            if (parts.Length >= 2 && Cells.TryRead(parts[0], out int id)
                && !rewards.Exists(known => known.Type == RewardType.Random && known.ItemId == id))
                rewards.Add(new(id, 0, RewardType.Random));
        }
        return rewards;

        void AddAll(string list, RewardType type)
        {
            foreach (var entry in list.Split('|'))
            {
                if (Cells.ReadPair(entry) is { } item)
                    rewards.Add(new(item.x, item.y, type));
            }
        }
    }

    private static void Draw(List<ItemInfo> items, string list, int draws, bool mayRepeat)
    {
        if (WeightedItems.Read(list, hasCounts: true) is not { } pool)
            return;
        for (; draws > 0; draws--)
            Merge(items, pool.Draw(mayRepeat));
    }

    private static void Merge(List<ItemInfo> items, ItemInfo more)
    {
        if (more.Num <= 0)
            return;
        var there = items.FindIndex(item => item.Key == more.Key);
        if (there < 0)
            items.Add(more);
        else
            items[there] = more with { Num = items[there].Num + more.Num };
    }
}

public partial class AwardDBModelGen
{
    public List<ItemInfo> GetAwardItemList(int awardId, bool isFirstTime)
    {
        var items = new List<ItemInfo>();
        if (GetData(awardId) is not { } award)
            return items;
        if (isFirstTime)
            award.GetFirstAward(items);
        award.GetDefaultAward(items);
        award.GetExpandAward(items);
        return items;
    }
}
