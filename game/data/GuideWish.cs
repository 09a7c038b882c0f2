using Engine.Content;
using Framework.Base;

namespace Game.Data;

/// <summary>
/// What the guide asks the player to pay for: a new building, the next level of one, or a study. One of the numbers is set.
/// </summary>
[Authored]
public class GuideWish
{
    /// <summary>The type of building that is to be built.</summary>
    public int Build;

    /// <summary>The building that is to rise from its level.</summary>
    public int Raise;

    /// <summary>The technology that is to be studied.</summary>
    public int Study;

    public List<ItemInfo> GetPrice(RunnableNode scene)
    {
        if (Study > 0)
            return scene.Require<TechnologyTreeDBModelGen>().GetData(Study)!.StudyUsedItem;
        var buildings = scene.Require<CityBuildingDataManager>();
        return (Build > 0 ? buildings.GetBuildNeedResData(Build) : buildings.GetNeedResUpgradeData(Raise)) ?? [];
    }

    /// <summary>The first item of which the player has too few, and how many he lacks; empty if he can pay.</summary>
    public ItemInfo FindMissing(RunnableNode scene)
    {
        var items = scene.Require<ItemDataManager>();
        foreach (var need in GetPrice(scene))
        {
            var missing = need.Num - items.GetItemNum(need.Key);
            if (missing > 0)
                return new(need.Key, missing);
        }
        return ItemInfo.Null;
    }

    /// <summary>Whether the shop sells enough of an item for the coins that are left after the price.</summary>
    public bool CanBuy(RunnableNode scene, ItemInfo missing)
    {
        var coins = scene.Require<ItemDataManager>().GetItemNum(ItemIds.Coin)
            - GetPrice(scene).Where(need => need.Key == ItemIds.Coin).Sum(need => need.Num);
        return scene.Require<ShopDBModelGen>().Values.Exists(goods => goods.BuyItemId == ItemIds.Coin
            && ItemDBModelGen.ReadResItemByString(goods.Reward).Exists(item =>
                item.Key == missing.Key && (missing.Num + item.Num - 1) / item.Num * goods.BuyItemCount <= coins));
    }
}
