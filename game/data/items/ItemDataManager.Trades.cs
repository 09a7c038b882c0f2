using Framework.Base;

namespace Game.Data;

// This part exchanges items for others.
public partial class ItemDataManager
{
    /// <summary>Gives items to the player. In the city they go to the warehouses, and what has no room there lies beside them.</summary>
    public void Give(List<ItemInfo> items)
    {
        if (IRunningCity.Current?.TryStore(items) != true)
            AddItems(items);
    }

    /// <summary>How many times the player could pay a price.</summary>
    public int CountPayable(List<ItemInfo> price) =>
        price.Select(need => GetItemNum(need.Key) / Math.Max(need.Num, 1)).Append(int.MaxValue).Min();

    /// <summary>Whether the player can pay for an article of the shop.</summary>
    public Outcome CheckPrice(ShopEntityGen goods) => GetItemNum(goods.BuyItemId) < goods.BuyItemCount
        ? Outcome.Refuse(TipIds.GoodsCostMissing, GetItemInfo(goods.BuyItemId)!.Name)
        : Outcome.Done();

    /// <summary>Buys an article of the shop.</summary>
    public Outcome Buy(ShopEntityGen goods)
    {
        var rewards = ItemDBModelGen.ReadResItemByString(goods.Reward);
        // Rewards beyond the limit would be lost.
        if (rewards.Exists(reward => GetRoom(reward.Key) < reward.Num))
            return Outcome.Refuse(TipIds.NoRoom);
        if (CheckPrice(goods) is { IsDone: false } refusal)
            return refusal;
        RemoveItem(goods.BuyItemId, goods.BuyItemCount);
        Give(rewards);
        return Outcome.Done(rewards);
    }

    /// <summary>Prints a random item from a drawing, which is only used up if there is room for the item.</summary>
    public Outcome Print(int drawing)
    {
        if (GetItemNum(drawing) < 1)
            return Outcome.Refuse("Insufficient drawings");
        if (Context.Require<Printer3DAwardDBModelGen>().GetPrint3DAwardList(drawing, 1) is not [var award])
        {
            Log.Error("There is nothing to print with the drawing {0}", drawing);
            return Outcome.Refuse();
        }
        if (!AddItem(award.Key, award.Num, alwaysAdd: false))
            return Outcome.Refuse(TipIds.Most);
        RemoveItem(drawing, 1);
        return Outcome.Done(award);
    }

    /// <summary>Makes drawings out of materials and simpler drawings.</summary>
    public Outcome MakeDrawings(int drawing, int count)
    {
        var cost = GetItemInfo(drawing)!.GetSynthesisList()!.ConvertAll(need => need with { Num = checked(need.Num * count) });
        if (!CheckItems(cost, isRemove: true) || !AddItem(drawing, count, alwaysAdd: false))
            return Outcome.Refuse();
        RemoveItems(cost);
        return Outcome.Done(new ItemInfo(drawing, count));
    }
}
