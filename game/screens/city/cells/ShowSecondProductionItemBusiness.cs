/*
 * Shows finished goods above a building and collects them when either of its two buttons is
 * tapped. OnRefresh follows the building through the overlay and picks the full or the not-full
 * look. Collect asks the city's screen for the goods, plays the matching sound and, if they are
 * refused, shows a tip.
 */
using Engine.Motion;
using Framework.Assets;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>The sign over a building with finished goods. A tap collects them.</summary>
public unsafe class ShowSecondProductionItemBusiness
    : ShowSecondProductionItemBusinessBase<ShowMoutData<SecondProductionUIData, CityMainUIView>>
{
    private static readonly int Ready = Animator.Id("Ready");

    private CityOverlay _overlay = null!;
    private int _shownItem;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _overlay = new(m_Panel, staysAtTip: false);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _shownItem = 0;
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
        var goods = data!.UIData.Data;
        m_Full.Active = goods.IsFull;
        m_NotFull.Active = !goods.IsFull;
        // Play ignores a trigger equal to the last one, so calling it at each refresh starts an
        // animation only after a change, or after the overlay itself has played Start or End.
        _overlay.Play(goods.IsFull ? CityOverlay.Full : CityOverlay.Idle);
        if (goods.ItemKey == _shownItem)
            return;
        _shownItem = goods.ItemKey;
        // Reached only if the item differs from the last one shown; otherwise each refresh would
        // trigger the building's animation again.
        data.View.Animate(data.UIData.Index, Ready);
        m_Icon.Asset = Context!.Require<ItemDataManager>().GetItemInfo(goods.ItemKey)!.Icon.AssetGuid();
    }

    protected override void OnGetResourcesClick() => Collect();

    protected override void OnGetResources2Click() => Collect();

    private void Collect()
    {
        var isCollected = data!.View.GetSecondResources(data.UIData.Data.Entity);
        Audio?.PlayUIByEvent(isCollected ? SoundEvents.GoodsCollected : SoundEvents.Refused, 1);
        if (!isCollected)
            data.View.CommonTipManger.ShowTip(data.View.CityMainSystem.RefuseGoods(data.UIData.Data.ItemKey));
    }
}
