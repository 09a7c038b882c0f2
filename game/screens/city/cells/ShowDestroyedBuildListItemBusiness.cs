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

    private EntityNode* Ruin => data == null ? null : data.Ruin.Node;

    public void LateUpdate()
    {
        m_Panel.Active = data?.Place != null;
        if (data?.Place is { } place)
            ((RectTransform)m_Panel.Transform!.Parent!).LocalPosition = place;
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
        m_ItemList.Datacontext = data?.Items;
        m_Free.Active = data?.Items.Count == 0;
        m_Data.Active = m_Panel.Active = false;
    }

    protected override void OnClickClick()
    {
        if (Ruin != null)
            data!.View.OfferRepair(Ruin);
    }

    private void OnRepair(int kind)
    {
        if (Ruin != null && Ruin->Id == kind)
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
