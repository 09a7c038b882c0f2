/*
 * Shows one article of the shop and leads a tap through its purchase. OnMaskClick checks the
 * price, asks for confirmation and passes Buy as the action for yes; Buy then shows either what
 * was got or the reason for a refusal. A listener on the item manager rewrites the price line when
 * the amount of the item used for payment changes.
 */
using Framework.Assets;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>An article of the shop, which a tap buys.</summary>
public class ShopGoodsItemBusiness : ShopGoodsItemBusinessBase<ShopEntityGen>
{
    /// <summary>
    /// These are indices into the Sounds of the shop panel; without Sounds the article stays
    /// silent.
    /// </summary>
    private const int AskedSound = 0, RefusedSound = 1, BoughtSound = 2;

    private ShopPanelView _shop = null!;
    private ItemDataManager _items = null!;

    protected override void OnStart()
    {
        base.OnStart();
        // The list must have the shop panel as its Extra before its elements start.
        _shop = GetExtra<ShopPanelView>() ?? throw new Exception("ShopGoodsItemBusiness Extra Not Set");
        _items = Context!.Require<ItemDataManager>();
        _items.AddChangedListen(OnItemNumChange);
    }

    protected override void OnEnd()
    {
        _items.RemoveChangedListen(OnItemNumChange);
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_GoodsName.Text = data!.Name;
        m_GoodsIcon.Asset = data.Pic.AssetGuid();
        var rewards = ItemDBModelGen.ReadResItemByString(data.Reward);
        // The frame follows the best reward: qualities 2 and 4 give 4. Unknown items count as 1,
        // and so does an empty list, for which Max alone would throw.
        var quality = rewards.ConvertAll(reward => _items.GetItemInfo(reward.Key)?.Quality ?? 1).DefaultIfEmpty(1).Max();
        m_GoodsFrame.Asset = CardFace.FindSmallFrame(Context!, quality);
        // A number appears only for a single kind of reward with more than one piece: one reward
        // of 5 gives ×5, while two kinds give nothing.
        m_RewardNum.Text = rewards is [{ Num: > 1 } only] ? $"×{Digits.Of(only.Num)}" : "";
        m_DiscountTipBg.Active = data.DiscountTip.Length > 0;
        m_DiscountTipText.Text = data.DiscountTip;
        m_ItemIcon.Asset = _items.GetItemInfo(data.BuyItemId)!.Icon.AssetGuid();
        ShowPrice();
    }

    protected override void OnMaskClick()
    {
        // The local keeps the article that the question describes, even if data is replaced before
        // the answer.
        var goods = data!;
        if (_items.CheckPrice(goods) is { IsDone: false } refusal)
        {
            Refuse(refusal);
            return;
        }
        _shop.Sounds?.PlayAudio(AskedSound);
        CommonConfirmPanelView.OpenConfirmPanelView(Context!, $"{Describe(goods)}\n\n是否确认购买该物品？", () => Buy(goods), null);
    }

    /// <summary>What is bought, what it is for, and its price.</summary>
    private string Describe(ShopEntityGen goods)
    {
        var rewards = ItemDBModelGen.ReadResItemByString(goods.Reward);
        var uses = string.Join('\n', rewards.ConvertAll(reward => _items.GetItemInfo(reward.Key)!.Desc));
        var money = _items.GetItemInfo(goods.BuyItemId)!.Name;
        return $"{_items.Describe(rewards)}\n<color=quiet>{uses}</color>\n价格：{goods.BuyItemCount}{money}";
    }

    private void OnItemNumChange(int item)
    {
        // Before there is an article, the right side is null and equals no item, so ShowPrice
        // isn't called.
        if (item == data?.BuyItemId)
            ShowPrice();
    }

    private void ShowPrice() => m_ItemNum.Text = CityBuildUsedItemBusiness.Describe(new(data!.BuyItemId, data.BuyItemCount), _items);

    private void Buy(ShopEntityGen goods)
    {
        // The outcome is examined again, since the player's items can change between the first
        // check and the answer.
        var purchase = _items.Buy(goods);
        if (!purchase.IsDone)
        {
            Refuse(purchase);
            return;
        }
        _shop.Sounds?.PlayAudio(BoughtSound);
        UIHelper.Show(Context!, UIDefines.TaskComplete, purchase.Got);
    }

    private void Refuse(Outcome refusal)
    {
        _shop.Sounds?.PlayAudio(RefusedSound);
        Context!.Require<CommonTipManger>().ShowTip(refusal);
    }
}
