/*
 * Shows above a building how far its production has come, or a notice naming the item when the
 * warehouse is full for it. A refresh first lets the overlay follow the building, then sets the
 * progress, and touches nodes, icon and text only if the item or the full state has changed.
 */
using Framework.Assets;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>The progress of a production, or the notice that its warehouse is full.</summary>
public class ShowPrimaryProducingTimeItemBusiness
    : ShowPrimaryProducingTimeItemBusinessBase<ShowMoutData<ProductionTimeUIData, CityMainUIView>>
{
    private CityOverlay _overlay = null!;
    /// <summary>
    /// Null matches no pair, so the first visible refresh after OnStart draws everything, even in a
    /// reused cell.
    /// </summary>
    private (int Item, bool IsFull)? _shown;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _overlay = new(m_Panel, staysAtTip: true);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _shown = null;
        _overlay.Begin();
    }

    protected override void OnEnd()
    {
        _overlay.Stop();
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (!_overlay.Follow(data!))
            return;
        var (scale, item) = data!.UIData.Data;
        var isFull = data.View.CityMainSystem.IsWareHouseFull(item);
        // Set ahead of the comparison below, because the progress moves while item and full state
        // stay the same.
        m_Timer.Progress = isFull ? 0 : scale;
        if (_shown == (item, isFull))
            return;
        _shown = (item, isFull);
        var row = Context!.Require<ItemDataManager>().GetItemInfo(item)!;
        m_TimerNode.Active = !isFull;
        m_FullNode.Active = isFull;
        (isFull ? m_ResourcesFull : m_ResourceTimer).Asset = row.Icon.AssetGuid();
        if (isFull)
            m_FullTip.Text = string.Format(m_FullTip.Format, row.Name);
    }
}
