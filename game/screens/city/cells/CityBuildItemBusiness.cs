/*
 * Fills an entry of the building catalogue and handles clicks on it. OnStart fetches the managers
 * that OnRefresh and the click handling rely on. OnRefresh switches between the locked and the
 * unlocked look, splits the coins from the rest of the price, and shows either the numbers or the
 * condition for unlocking. A click goes through OnMaskPointer to Choose, which checks the limit
 * and the stock before it asks the surrounding CityBuildPanelView to begin placing. That panel is
 * passed in as the extra object, and the entry can't be refreshed without it.
 */
using Engine.Canvas;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>A building in the catalogue. A click begins to place it, or says why that isn't possible.</summary>
public class CityBuildItemBusiness : CityBuildItemBusinessBase<CityBuildingInfo>
{
    private const string TooLittle = "资源不足";

    /// <summary>The font size of the units of time.</summary>
    private const int UnitSize = 16;

    private ItemDataManager _items = null!;
    private CommonTipManger _tips = null!;
    private CityBuildingDataManager _buildings = null!;
    private CityBuildBaseInfoDBModelGen _types = null!;

    private ClickFilter _clicks;

    protected override void OnStart()
    {
        base.OnStart();
        _items = Context!.Require<ItemDataManager>();
        _tips = Context.Require<CommonTipManger>();
        _buildings = Context.Require<CityBuildingDataManager>();
        _types = Context.Require<CityBuildBaseInfoDBModelGen>();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null || GetExtra<CityBuildPanelView>() == null)
            throw new InvalidOperationException("A building is only shown in the catalogue of the city.");
        var type = _types.GetData(data.Key)!;
        // The description comes from the configuration of level 0 of this building, as does the
        // building time in ShowNumbers.
        var level = _buildings.GetLevelData(BuildingIds.At(data.Key, 0))!;
        m_BuildIcon.Asset = type.Icon.AssetGuid();
        m_BuildName.Text = m_Name_Lock.Text = type.Name;
        m_BuildDesc.Text = level.Desc;
        m_BgIn_Unlock.Active = m_Line_Unlock.Active = m_BuildName.Active = m_CityBuildUsedItemList.Active = data.Unlock;
        m_BottomTextRect.Active = m_BottomInfo.Active = data.Unlock;
        m_BgIn_Lock.Active = m_Line_Lock.Active = m_Name_Lock.Active = m_UnlockTipsBgRect.Active = !data.Unlock;
        m_RedDot.Active = _buildings.CheckLimit(data.Key).IsDone;
        // The picture is grey exactly while the dot is hidden, that is, while CheckLimit refuses
        // another building.
        GrayEffect.Set(GetProperty<IUiRect>("BuildIcon")!, !m_RedDot.Active);
        // A locked building gets an empty price, which also hides the coin element in TakeCoins.
        var price = data.Unlock ? _buildings.GetBuildNeedResData(data.Key)! : [];
        // Must come before the list is bound, or the coins would appear both there and in their
        // own element.
        TakeCoins(price);
        m_CityBuildUsedItemList.Datacontext = price;
        if (data.Unlock)
            ShowNumbers(data, level);
        else
            m_UnlockTips.Text = Describe(type);
    }

    protected override void OnMaskPointer(UiPointerEventType type, PointerEventData? pointer)
    {
        if (_clicks.IsClick(type) && data != null)
            Choose(data);
    }

    /// <summary>
    /// Tries the conditions in order and reports the first that fails: the limit with its own tip,
    /// then the stock. Only a successful request closes the catalogue and returns early; each other
    /// outcome reaches the refusal sound at the end, including a request that the catalogue turns
    /// down, for which no tip is shown here.
    /// </summary>
    private void Choose(CityBuildingInfo building)
    {
        var catalogue = GetExtra<CityBuildPanelView>()!;
        if (_buildings.CheckLimit(building.Key) is { IsDone: false } refusal)
            _tips.ShowTip(refusal);
        else if (!_items.CheckItems(_buildings.GetBuildNeedResData(building.Key)!, true))
            _tips.ShowTip(TooLittle);
        else if (catalogue.RequestPointer(building.Key))
        {
            Audio?.PlayUIByEvent(SoundEvents.BuildingChosen, 1);
            catalogue.Handle!.Close();
            return;
        }
        Audio?.PlayUIByEvent(SoundEvents.Refused, 1);
    }

    /// <summary>Moves the coins from the price to their own element.</summary>
    private void TakeCoins(List<ItemInfo> price)
    {
        // The index is -1 if the price has no coins; the element is then hidden and the list stays
        // as it is.
        var place = price.FindLastIndex(need => need.Key == ItemIds.Coin);
        m_CoinItemRect.Active = place >= 0;
        if (place < 0)
            return;
        m_CoinIcon.Asset = _items.GetItemInfo(ItemIds.Coin)!.Icon.AssetGuid();
        m_CoinNum.Text = CityBuildUsedItemBusiness.Describe(price[place], _items);
        // Changes the caller's list itself, which is how OnRefresh gets the price without coins.
        price.RemoveAt(place);
    }

    private void ShowNumbers(CityBuildingInfo building, CityBuildingConfigEntityGen level)
    {
        m_BuildTime.Text = string.Format(m_BuildTime.Format, TimerTool.GetTimeDesc((float)level.BuildTime, UnitSize));
        // The limit doesn't know the first buildings of the city, but the player sees them.
        var first = GetExtra<CityBuildPanelView>()!.CountFirst(building);
        // The same number is added to both sides, so the distance to the limit stays the same: 1
        // of 3 with 2 first buildings is shown as 3 and 5.
        var count = string.Format(m_BuildNum.Format, building.BuildNum + first, building.CurBuildLimit + first);
        // The colour follows the flag in the data and not a comparison of the two numbers shown.
        m_BuildNum.Text = building.BuildCurNumOver ? $"<color=red>{count}</color>" : count;
    }

    /// <summary>
    /// Type 1 names another building and the level it needs. If that building isn't in the table,
    /// the second arm throws, so a wrong configuration doesn't pass as an unknown condition.
    /// </summary>
    private string Describe(CityBuildBaseInfoEntityGen type) => type.UnlockType switch
    {
        1 when _types.GetData(type.UnlockParam1) is { } other => $"{other.Name}{type.UnlockParam2}级时解锁",
        1 => throw new Exception(type.Name + "的关联建筑id配置错误"),
        2 => "在研发中心解锁",
        3 => "限定活动获取",
        _ => "未知",
    };
}

/// <summary>An item of a new building's price.</summary>
public class CityBuildUsedItemBusiness : CityBuildUsedItemBusinessBase<ItemInfo>
{
    /// <summary>The needed amount as text; red if the player has fewer.</summary>
    public static string Describe(ItemInfo need, ItemDataManager items) =>
        items.GetItemNum(need.Key) >= need.Num ? Digits.Of(need.Num) : $"<color=red>{Digits.Of(need.Num)}</color>";

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var items = Context!.Require<ItemDataManager>();
        // An unknown key throws with the key in its message, so a price with a wrong item can be
        // traced.
        m_Icon.Asset = (items.GetItemInfo(data.Key) ?? throw new KeyNotFoundException($"There is no item {data.Key}.")).Icon.AssetGuid();
        m_Num.Text = Describe(data, items);
    }
}
