/*
 * Lists the items passed as the parameter, and closes on the close button or a tap beside them.
 * Each list item looks up its own row in ItemDataManager and draws it at once, without the delayed
 * flip of WonItem.
 */
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Shows the items that were just produced for the player.</summary>
public class PropAwardShowUIView : PropAwardShowUIViewBase
{
    public override object MakeExample(RunnableNode context) =>
        new List<ItemInfo> { new(ItemIds.Gear, 2), new(ItemIds.Battery, 1), new(10002, 3) };

    public override void OnStart()
    {
        base.OnStart();
        // A missing or empty list is refused, so the screen never shows a list without entries.
        if (Parameter is not List<ItemInfo> { Count: > 0 } items)
            throw new Exception("参数错误");
        m_ItemList.Datacontext = items;
    }

    protected override void OnCloseClick() => Handle!.Close();

    protected override void OnBesideClick() => Handle!.Close();
}

/// <summary>One of the produced items. An empty one shows nothing.</summary>
public class PropAwardShowUIItemBusiness : PropAwardShowUIItemBusinessBase<ItemInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        // Both the empty item and a key without a row end as null here, which clears the pictures,
        // the name and the count below.
        var item = data == ItemInfo.Null ? null : Context!.Require<ItemDataManager>().GetItemInfo(data.Key);
        if (item == null)
            m_Icon.Asset = m_Picture.Asset = "";
        else
            WonItem.ShowLook(item, m_Icon, m_Picture);
        m_Name.Text = item?.Name ?? "";
        m_Count.Text = item == null ? "" : $"X{data.Num}";
    }
}
