/*
 * Shows the player's items in a grid, narrowed by a main tab and a kind within it. Each change of
 * the main tab or the sorting runs through Show, which reloads the kinds and selects one; that
 * selection leads to OnSubClassifySelected, and from there List fills the grid. The two lists are
 * fields that are refilled and handed to the controls again. A coroutine makes the first
 * selection, because the cells of the kinds may not exist yet in OnStart.
 */
using System.Collections;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Lists the player's items by class and kind, sorted by quality in either direction.</summary>
public class ItemWarehousePanelView : ItemWarehousePanelViewBase
{
    private readonly List<ItemInfo> itemInfos = [];
    private readonly List<ItemSubClassificationEntityGen> subClassifications = [];

    private ItemDataManager _items = null!;
    private Coroutine? _choosing;
    private bool sortUp = true;

    /// <summary>
    /// Tabs are numbered from 1 in the item data, so the control's index 0 is tab 1.
    /// </summary>
    private int Tab => m_bookMarkTabs.SelectedIndex + 1;

    public override object? MakeExample(RunnableNode context)
    {
        var items = context.Require<ItemDataManager>();
        foreach (var item in (ReadOnlySpan<ItemInfo>)
        [
            new(ItemIds.Coin, 12480), new(ItemIds.Energy, 1240), new(ItemIds.Diamond, 860),
            new(ItemIds.Steel, 640), new(ItemIds.Stone, 1000),
        ])
            items.Update(item, true);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        _items = Context.Require<ItemDataManager>();
        // The quality tab acts as a switch: a selected index sorts one way, and a negative index,
        // with nothing selected, the other.
        sortUp = m_QuaTab.SelectedIndex >= 0;
        Show(Tab, isNew: true);
        _choosing = RoutineManager.Instance.Start(ChooseFirst());
    }

    public override void OnEnd()
    {
        RoutineManager.Stop(ref _choosing);
        base.OnEnd();
    }

    protected override void OnXbtnClick() => Handle!.Close();

    /// <summary>Called after a tap beside the box.</summary>
    protected override void OnBlackBgClick() => Handle!.Close();

    protected override void OnBookMarkTabsSelected(int index) => Show(Tab, isNew: true);

    /// <summary>
    /// Only the direction changes, so the chosen kind is kept.
    /// </summary>
    protected override void OnQuaTabSelected(int index)
    {
        sortUp = index >= 0;
        Show(Tab, isNew: false);
    }

    /// <summary>
    /// The kind that stands for the total becomes 0, which List takes as no restriction.
    /// </summary>
    protected override void OnSubClassifySelected(int index) =>
        List(subClassifications[index] is { IsTotalSet: false } kind ? kind.Id : 0);

    /// <summary>Selects the first kind as soon as the list has its cells, which may take some frames.</summary>
    private IEnumerator ChooseFirst()
    {
        // The selection is tried again each frame until the control reports it. A tab without
        // kinds ends the loop after one try.
        do
        {
            yield return null;
            m_subClassify.Select(0);
        }
        while (subClassifications.Count > 0 && m_subClassify.SelectedIndices.Count == 0);
    }

    private void Show(int tab, bool isNew)
    {
        _items.getSubClassifyBy(tab, subClassifications);
        // Without kinds there is nothing to select and so no event that would fill the grid; it is
        // filled directly.
        if (subClassifications.Count == 0)
        {
            List(0);
            return;
        }
        // With nothing selected this falls back to 0, the first kind.
        var chosen = isNew ? 0 : m_subClassify.SelectedIndices.FirstOrDefault();
        if (isNew)
            m_subClassify.Datacontext = subClassifications;
        // The grid isn't filled here but through the selection event, even when the same kind is
        // chosen again after a change of sorting.
        m_subClassify.Select(chosen);
    }

    /// <param name="kind">0 for all of the tab.</param>
    private void List(int kind)
    {
        _items.CheckItemInfoForEntity(_items.GetItemInfoWithClassification(Tab, kind, sortUp), itemInfos);
        m_Content.Datacontext = itemInfos;
    }
}

/// <summary>An item and its amount. A tap opens its description.</summary>
public class WarehouseItemBusiness : WarehouseItemBusinessBase<ItemInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        var item = Context!.Require<ItemDataManager>().GetItemInfo(data.Key)!;
        WonItem.ShowLook(item, m_icon, m_picture);
        m_frame.Asset = WonItem.FindFrame(Context, item);
        m_numTxt.Text = Digits.Of(data.Num);
    }

    protected override void OnFrameClick() => UIHelper.Show(Context!, UIDefines.ShowItemInfoPanel, data);
}

/// <summary>A tab for a kind of items.</summary>
public class subClassifyItemBusiness : subClassifyItemBusinessBase<ItemSubClassificationEntityGen>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_name_unSelect.Text = m_name_Selected.Text = data!.Name;
    }
}
