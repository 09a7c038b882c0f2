using Framework.Assets;
using Framework.Base;
using Framework.World;
using Game.Data;

namespace Game.Screens;

public unsafe class ShowSecondProducingMountData
{
    /// <summary>The building that makes something.</summary>
    public EntityNode* Building;

    /// <summary>Where it is shown, in the space of the screen around it.</summary>
    public float3 Position;
}

/// <summary>How far a building is with what it makes.</summary>
public unsafe class ShowSecondProducingMountView : ShowSecondProducingMountViewBase, ILateUpdate
{
    private ShownBuilding _building;
    private int _shownItem;

    public override object MakeExample(RunnableNode context) => new ShowSecondProducingMountData();

    public override void OnStart()
    {
        base.OnStart();
        var asked = Parameter as ShowSecondProducingMountData ?? throw new Exception("参数不能为空");
        (_building, _shownItem) = (new(asked.Building), 0);
        m_Panel.Transform!.Parent!.LocalPosition = asked.Position;
    }

    public void LateUpdate()
    {
        var timer = _building.Get<CityTimer>();
        var production = _building.Get<ProductionEntity>();
        if (timer == null || production == null)
            return;
        m_Timer.Active = timer->Started;
        m_Full.Active = !timer->Started;
        if (timer->Started)
            m_TimerProcess.Progress = (float)timer->Birth / timer->End;
        if (production->ItemKey == _shownItem)
            return;
        _shownItem = production->ItemKey;
        m_ResIcon.Asset = Context.FindComponent<ItemDataManager>(true)!.GetItemInfo(_shownItem)!.Icon.AssetGuid();
    }
}
