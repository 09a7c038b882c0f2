using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Lets the player change his name, which costs diamonds.</summary>
public class PlayerNameChangePanelView : PlayerNameChangePanelViewBase
{
    private const int ShortestName = 2, LongestName = 8;

    private PlayerCityDataManager cityDataManager = null!;
    private ItemDataManager itemDataManager = null!;
    private CommonTipManger commonTipManger = null!;

    /// <summary>The price in diamonds.</summary>
    private int cost;

    public override object? MakeExample(RunnableNode context)
    {
        CardExample.Make(context);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        cityDataManager = Context.FindComponent<PlayerCityDataManager>(true)!;
        itemDataManager = Context.FindComponent<ItemDataManager>(true)!;
        commonTipManger = Context.FindComponent<CommonTipManger>(true)!;
        m_nameTxt.Text = cityDataManager.PlayerName;
        cost = Context.FindComponent<ConstSettingArgDBModelGen>(true)!.Values[0].RenamePrice;
        var diamonds = itemDataManager.GetItemNum(ItemIds.Diamond);
        m_priceTxt.Text = diamonds < 1 ? $"<color=#FF6A66>{diamonds}</color>/{cost}" : $"{diamonds}/{cost}";
    }

    protected override void OnXbtnClick() => Handle!.Close(false);

    protected override void OnButtonClick()
    {
        // Spaces at the ends would be invisible.
        var name = m_nameTxt.Text.Trim();
        if (name == cityDataManager.PlayerName)
        {
            Handle!.Close(false);
            return;
        }
        if (name.Length is < ShortestName or > LongestName)
        {
            commonTipManger.ShowTip(TipIds.WrongNameLength);
            return;
        }
        if (!itemDataManager.RemoveItem(ItemIds.Diamond, cost))
        {
            commonTipManger.ShowTip(TipIds.RenamingCostMissing);
            return;
        }
        cityDataManager.PlayerName = name;
        commonTipManger.ShowTip(TipIds.Renamed);
        Handle!.Close(false);
    }
}
