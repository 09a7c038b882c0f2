using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The sign over a ruin, with the price of its repair. A tap opens the repair.</summary>
public unsafe class ShowDestroyedBuildListItemBusiness
    : ShowDestroyedBuildListItemBusinessBase<ShowDestroyedBuildListItemData>, ILateUpdate
{
    /// <summary>The event channel for the start of a repair, with the kind of the ruin.</summary>
    public static readonly string Name = "DestroyedBuildListItemBusiness";

    private ShownBuilding _ruin;

    public void LateUpdate()
    {
        var ruin = _ruin.Node;
        var place = ruin != null && _ruin.State == ConstructionStateType.Normal ? data!.View.FindRuinSign(ruin->Entity.Index) : null;
        m_Panel.Active = place != null;
        if (place != null)
            ((RectTransform)m_Panel.Transform!.Parent!).LocalPosition = place.Value;
    }

    protected override void OnStart()
    {
        base.OnStart();
        UIEventSystemExtend.AddListener<int>(Name, OnRepair);
    }

    protected override void OnEnd()
    {
        UIEventSystemExtend.RemoveListener<int>(Name, OnRepair);
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _ruin = new(data == null ? null : data.Node);
        m_ItemList.Datacontext = data?.Items;
        m_Data.Active = m_Panel.Active = false;
    }

    protected override void OnClickClick()
    {
        if (_ruin.Node != null)
            data!.View.OfferRepair(_ruin.Node);
    }

    private void OnRepair(int kind)
    {
        if (_ruin.Node != null && _ruin.Node->Id == kind)
            m_Panel.Active = false;
    }
}

/// <summary>An item of a repair's price, with the amount that the player has.</summary>
public class DestroyedBuildNeedsItemBusiness : DestroyedBuildNeedsItemBusinessBase<ItemInfo>, IUpdate
{
    private ItemDataManager _items = null!;
    private int curCount = -1;

    public void Update()
    {
        var held = _items.GetItemNum(data.Key);
        if (held == curCount)
            return;
        curCount = held;
        m_Count.Text = $"<color={(held < data.Num ? "red" : "#69db12")}>{held}/{data.Num}</color>";
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _items = Context!.Require<ItemDataManager>();
        m_Icon.Asset = _items.GetItemInfo(data.Key)!.Icon.AssetGuid();
        curCount = -1;
        Update();
    }
}
