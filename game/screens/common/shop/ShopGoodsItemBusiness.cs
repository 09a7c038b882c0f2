using Framework.Assets;
using Framework.Ui;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>An article of the shop. The player pays and gets the rewards at once, or nothing happens.</summary>
public class ShopGoodsItemBusiness : ShopGoodsItemBusinessBase<ShopEntityGen>
{
    private const int AskedSound = 0, RefusedSound = 1, BoughtSound = 2;

    private ShopPanelView _shop = null!;
    private ItemDataManager _items = null!;
    private List<ItemInfo> _rewards = [];

    protected override void OnStart()
    {
        base.OnStart();
        _shop = GetExtra<ShopPanelView>() ?? throw new Exception("ShopGoodsItemBusiness Extra Not Set");
        _items = Context!.FindComponent<ItemDataManager>(true)!;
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
        _rewards = ItemDBModelGen.ReadResItemByString(data!.Reward);
        m_GoodsName.Text = data.Name;
        m_GoodsIcon.Asset = data.Pic.AssetGuid();
        m_RewardNum.Text = _rewards is [{ Num: > 1 } reward] ? $"×{Digits.Of(reward.Num)}" : "";
        m_DiscountTipBg.Active = data.DiscountTip.Length > 0;
        m_DiscountTipText.Text = data.DiscountTip;
        m_ItemIcon.Asset = _items.GetItemInfo(data.BuyItemId)!.Icon.AssetGuid();
        ShowPrice();
    }

    protected override void OnMaskClick()
    {
        var goods = data!;
        var rewards = _rewards;
        if (_items.GetItemNum(goods.BuyItemId) < goods.BuyItemCount)
        {
            Refuse(TipIds.GoodsCostMissing, _items.GetItemInfo(goods.BuyItemId)!.Name);
            return;
        }
        _shop.Sounds?.PlayAudio(AskedSound);
        CommonConfirmPanelView.OpenConfirmPanelView(Context!, "是否确认购买该物品？", () => Buy(goods, rewards), null);
    }

    private void OnItemNumChange(int item)
    {
        if (item == data?.BuyItemId)
            ShowPrice();
    }

    private void ShowPrice() => m_ItemNum.Text = CityBuildUsedItemBusiness.Describe(new(data!.BuyItemId, data.BuyItemCount), _items);

    private void Buy(ShopEntityGen goods, List<ItemInfo> rewards)
    {
        // Rewards beyond the limit would be lost.
        if (rewards.Exists(reward => _items.GetRoom(reward.Key) < reward.Num))
        {
            Refuse(TipIds.NoRoom);
            return;
        }
        if (!_items.RemoveItem(goods.BuyItemId, goods.BuyItemCount))
        {
            Refuse(TipIds.GoodsCostMissing, _items.GetItemInfo(goods.BuyItemId)!.Name);
            return;
        }
        if (CityMainSystem.Instance is { } city)
            rewards.ForEach(reward => city.CityResources.SpawnPlayerResources(reward.Key, reward.Num, out _, ignoreMax: true));
        else
            _items.AddItems(rewards);
        _shop.Sounds?.PlayAudio(BoughtSound);
        UIHelper.Show(Context!, UIDefines.TaskComplete, rewards);
    }

    private void Refuse(int tip, params object[] words)
    {
        _shop.Sounds?.PlayAudio(RefusedSound);
        Context!.FindComponent<CommonTipManger>(true)!.ShowTip(tip, words);
    }
}
