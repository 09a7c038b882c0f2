/*
 * Runs a workshop screen with three pages, of which the first lists the drawings that can be made.
 * FindDrawings pairs each drawing with its materials, the drawing cell shows them in a nested
 * list, and its button opens a panel with the largest possible order. The making is reported
 * through the event channel of DrawingSynthesisNeedsItemBusiness: material cells then redraw their
 * amounts, and the screen notes that something was made. On closing, that note decides whether the
 * building shows its making.
 */
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Makes drawings from materials and simpler drawings.</summary>
public class DataProcessingCenterUIViewView : DataProcessingCenterUIViewViewBase
{
    private const int DrawingType = 10;

    private ShownBuilding _centre;
    private bool _hasMade;

    public override object? MakeExample(RunnableNode context)
    {
        var items = context.Require<ItemDataManager>();
        foreach (var (item, count) in new[] { (ItemIds.Steel, 1640), (ItemIds.Stone, 900), (10002, 4) })
            items.Update(new(item, count), true);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        _centre = new(Parameter as BuildingSelectedItem);
        // The note belongs to one opening of the screen, so it is cleared before listening begins.
        _hasMade = false;
        UIEventSystemExtend.AddListener(DrawingSynthesisNeedsItemBusiness.UIEvent, NoteMaking);
        ShowPage(m_Page1);
    }

    public override void OnEnd()
    {
        // The channel is static and outlives the screen, so the listener must be removed with the
        // same method that was added.
        UIEventSystemExtend.RemoveListener(DrawingSynthesisNeedsItemBusiness.UIEvent, NoteMaking);
        if (_hasMade)
            _centre.ShowMaking();
        base.OnEnd();
    }

    protected override void OnPageButton1Click() => ShowPage(m_Page1);

    protected override void OnPageButton2Click() => ShowPage(m_Page2);

    protected override void OnPageButton3Click() => ShowPage(m_Page3);

    protected override void OnClose1Click() => Handle!.Close();

    protected override void OnClose2Click() => Handle!.Close();

    private void NoteMaking() => _hasMade = true;

    private void ShowPage(IUiRect page)
    {
        foreach (var other in (ReadOnlySpan<IUiRect>)[m_Page1, m_Page2, m_Page3])
            other.Active = other == page;
        // The drawings are looked up again each time the first page is shown; the other pages get
        // no data here.
        if (page == m_Page1)
            m_DrawingSynthesisList.Datacontext = FindDrawings();
    }

    private List<DrawingSynthesisItemData> FindDrawings()
    {
        var rows = new List<ItemEntityGen>();
        Context.Require<ItemDBModelGen>().Select(new ItemTypeFilter { ItemType = DrawingType }, new QualityCompare(), rows);
        // A drawing without a materials list gets an empty one, so its cell can still bind a list.
        return rows.ConvertAll(row => new DrawingSynthesisItemData(row.Id, row.GetSynthesisList() ?? []));
    }
}

public struct ItemTypeFilter : IDataFilter<ItemEntityGen>
{
    public int ItemType;

    public readonly bool Pass(ItemEntityGen data) => data.ItemType == ItemType;
}

/// <summary>Sorts by quality, the lowest first.</summary>
public struct QualityCompare : IDatacompare<ItemEntityGen>
{
    /// <summary>
    /// The id breaks ties, which keeps the order fixed: (quality 2, id 12) comes after (2, 10) and
    /// before (3, 1).
    /// </summary>
    public readonly int Compare(ItemEntityGen a, ItemEntityGen b) => (a.Quality, a.Id).CompareTo((b.Quality, b.Id));
}

/// <summary>A drawing with the materials for one piece.</summary>
public record DrawingSynthesisItemData(int DrawingKey, List<ItemInfo> ItemInfos);

/// <summary>A drawing that can be made.</summary>
public class DrawingSynthesisItemBusiness : DrawingSynthesisItemBusinessBase<DrawingSynthesisItemData>
{
    private ItemDataManager Items => Context!.Require<ItemDataManager>();

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // The cell can't draw without a drawing, so missing data fails here rather than at a later
        // line.
        if (data == null)
            throw new Exception("DrawingSynthesisItemBusiness接收到了空的item数据");
        var drawing = Items.GetItemInfo(data.DrawingKey)!;
        WonItem.ShowLook(drawing, m_DrawingIcon, m_DrawingPicture);
        m_Frame.Asset = WonItem.FindFrame(Context!, drawing);
        m_Name.Text = drawing.Name;
        m_NeedList.Datacontext = data.ItemInfos;
    }

    protected override void OnSynthesisButtonClick()
    {
        var items = Items;
        var tips = Context!.Require<CommonTipManger>();
        // The room left for this drawing: with a maximum of 10 and 7 owned, 3 more fit.
        var count = items.GetMax(data!.DrawingKey) - items.GetItemNum(data.DrawingKey);
        if (!items.CheckItems(data.ItemInfos, isRemove: true))
            tips.ShowTip("Insufficient resources.");
        else if (count < 1)
            tips.ShowTip(TipIds.Most);
        else
        {
            // The order is limited by the room and by the materials. Room for 3 and materials for
            // 2 give 2.
            count = Math.Min(count, items.CountPayable(data.ItemInfos));
            var order = new DataProcessingSubPanelData(data.DrawingKey, count, data.ItemInfos);
            UIHelper.Show(Context!, UIDefines.DataProcessingSubPanel, order);
        }
    }
}

/// <summary>A material with the player's amount and the one that a drawing needs.</summary>
public class DrawingSynthesisNeedsItemBusiness : DrawingSynthesisNeedsItemBusinessBase<ItemInfo>
{
    /// <summary>The event channel for used materials.</summary>
    public static readonly string UIEvent = nameof(DrawingSynthesisNeedsItemBusiness);

    protected override void OnStart()
    {
        base.OnStart();
        // An event on the channel redraws only the amount; the icon and frame stay as OnRefresh
        // set them.
        UIEventSystemExtend.AddListener(UIEvent, Draw);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == ItemInfo.Null)
            throw new Exception("DrawingSynthesisNeedsItemBusiness接收到了空的item数据");
        var item = Context!.Require<ItemDataManager>().GetItemInfo(data.Key)!;
        m_NeedIcon.Asset = item.Icon.AssetGuid();
        // All drawings have the same picture.
        m_NeedFrame.Asset = WonItem.FindFrame(Context!, item);
        Draw();
    }

    protected override void OnMaskClick() => CommonIntroducePanelView.ShowItem(Context!, m_Mask, data.Key);

    protected override void OnEnd()
    {
        // Without this, the static channel would keep calling a cell that has ended.
        UIEventSystemExtend.RemoveListener(UIEvent, Draw);
        base.OnEnd();
    }

    private void Draw()
    {
        var count = Context!.Require<ItemDataManager>().GetItemNum(data.Key);
        // The amount is read anew on each call, so it is current after a making. With 3 of 5 only
        // the 3 turns red; with 5 of 5 the whole text is white.
        m_Tips.Text = count < data.Num ? $"<color=red>{count}</color>/{data.Num}" : $"<color=white>{count}/{data.Num}</color>";
    }
}
