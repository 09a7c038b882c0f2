using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

public class NeedResItemBusinessData : IDataElement<int>
{
    public ItemInfo Item;

    /// <summary>The amount that the player has.</summary>
    public int CurrentCount;

    /// <summary>Whether the player's amount is shown beside the needed one.</summary>
    public bool ShowCurrent;

    public int Key => Item.Key;

    public static List<NeedResItemBusinessData> List(List<ItemInfo> needs, ItemDataManager items, bool showCurrent) =>
        needs.ConvertAll(need => new NeedResItemBusinessData
        {
            Item = need,
            CurrentCount = items.GetItemNum(need.Key),
            ShowCurrent = showCurrent,
        });
}

/// <summary>A needed item; its amount is red if the player has too few.</summary>
public class NeedResItemBusiness : NeedResItemBusinessBase<NeedResItemBusinessData>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            throw new Exception("空数据");
        m_ResIcon.Asset = Context!.Require<ItemDataManager>().GetItemInfo(data.Key)!.Icon.AssetGuid();
        var shown = Digits.Of(data.ShowCurrent ? data.CurrentCount : data.Item.Num);
        if (data.CurrentCount < data.Item.Num)
            shown = $"<color=red>{shown}</color>";
        m_NeedCount.Text = data.ShowCurrent ? $"{shown}/{Digits.Of(data.Item.Num)}" : shown;
    }

    protected override void OnMaskClick() => CommonIntroducePanelView.ShowItem(Context!, GetProperty<IUiRect>("Mask")!, data!.Key);
}
