/*
 * Shows a building's production as a running timer or a full mark, together with the product's
 * icon. OnStart takes the building and the position from the parameter, and LateUpdate then reads
 * the building's components anew in every frame. The building is held as a ShownBuilding, which
 * looks its node up on each access, so the view copes with a building that disappears while it is
 * open.
 */
using Framework.Assets;
using Framework.Base;
using Framework.World;
using Game.Data;

namespace Game.Screens;

public unsafe class ShowSecondProducingMountData
{
    /// <summary>The building whose production is shown.</summary>
    public EntityNode* Building;

    /// <summary>The position of the panel, in the space of the surrounding screen.</summary>
    public float3 Position;
}

/// <summary>Shows the progress of a building's production.</summary>
public unsafe class ShowSecondProducingMountView : ShowSecondProducingMountViewBase, ILateUpdate
{
    private ShownBuilding _building;
    /// <summary>
    /// The item whose icon is set, so that the icon is only looked up when the product changes.
    /// With 0 at the start, a product key of 0 triggers no lookup.
    /// </summary>
    private int _shownItem;

    public override object MakeExample(RunnableNode context) => new ShowSecondProducingMountData();

    public override void OnStart()
    {
        base.OnStart();
        var asked = Parameter as ShowSecondProducingMountData ?? throw new Exception("参数不能为空");
        _building = new(asked.Building);
        _shownItem = 0;
        m_Panel.Transform!.Parent!.LocalPosition = asked.Position;
    }

    public void LateUpdate()
    {
        var timer = _building.Get<CityTimer>();
        var production = _building.Get<ProductionEntity>();
        // If the building is gone or lacks one of the components, the elements keep their last
        // state.
        if (timer == null || production == null)
            return;
        m_Timer.Active = timer->Started;
        m_Full.Active = !timer->Started;
        // The bar is only written while the timer runs; a Birth of 30 with an End of 120 gives
        // 0.25.
        if (timer->Started)
            m_TimerProcess.Progress = (float)timer->Birth / timer->End;
        if (production->ItemKey == _shownItem)
            return;
        _shownItem = production->ItemKey;
        m_ResIcon.Asset = Context.Require<ItemDataManager>().GetItemInfo(_shownItem)!.Icon.AssetGuid();
    }
}
