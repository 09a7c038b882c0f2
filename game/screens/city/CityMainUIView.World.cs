using System.Collections;
using Engine.Canvas;
using Engine.Entities;
using Engine.Objects;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

// What the screen shows of the running city in each frame, and what it collects there.
public unsafe partial class CityMainUIView : IUpdate, ILateUpdate
{
    /// <summary>The seconds for which the interface stays hidden when the city opens.</summary>
    private const float OpeningTime = 0.5f;

    private const int TimeSignSize = 20;

    /// <summary>The key of the element to which items without a counter of their own fly.</summary>
    private const int AnyItem = 0;

    private RuinSigns _ruins = null!;

    /// <summary>The elements to which collected items fly, by item id.</summary>
    private readonly Dictionary<int, IUiRect> _resourcesIconEnd = [];

    /// <summary>The mounts of the catalogue and of the information about a building.</summary>
    private UiMount _catalogue = null!, _information = null!;

    private BatteryPress _batteryPress = null!;

    private CityBuildSystem m_CityBuildSystem = null!;
    private EntityQuery baseQuery, _worksQuery;
    private Coroutine? _opening;

    private int _robotMax = -1, _robotEmpty = -1;

    /// <summary>The seconds of boost time that are displayed; -1 before the first time.</summary>
    private int _boostSeconds = -1;

    /// <summary>Whether the next late frame plays the closing sound.</summary>
    private bool isPlayCommonMin;

    public DataContextUpdate<ConstructionUIData, CityMainUIView> ConstructionUIDataList { get; } = new();
    public DataContextUpdate<ProductionTimeUIData, CityMainUIView> ProductionTimeUIDatas { get; } = new();
    public DataContextUpdate<SecondProductionUIData, CityMainUIView> SecondProductionUIDatas { get; } = new();
    public DataContextUpdate<TimerUIData, CityMainUIView> TimerUIDatas { get; } = new();
    public DataContextUpdate<WarehouseTipUIData, CityMainUIView> WarehouseTipUIDatas { get; } = new();

    /// <summary>What the workers do; null without a city.</summary>
    internal WorkList? Works { get; private set; }

    /// <summary>Where signs over buildings find room in this frame.</summary>
    internal SignPlaces SignPlaces { get; private set; } = null!;

    private EntitySystemBusinessHelper m_EntitySystem => m_System!.EntitySystem;

    public void Update()
    {
        if (m_System == null)
            return;
        ShowWorkers(Works!);
        _batteryPress.Update();
        News.Update();
    }

    public void LateUpdate()
    {
        if (m_System is not { World.runner.Started: true } city)
            return;
        if (city.DestoryBuildDirty)
            SetDestroyedBuildTip();
        if (isPlayCommonMin)
        {
            isPlayCommonMin = false;
            _audioUse?.PlayAudio(ClosedSound);
        }
        MakeRoom();
        FollowBuilding();
        SignPlaces.BeginFrame();
        TakePanels();
        _ruins.Place();
        ProductionTimeUIDatas.Update(m_CityBuildSystem.ProductionTimeUIDatas);
        SecondProductionUIDatas.Update(m_CityBuildSystem.SecondProductionUIDatas);
        WarehouseTipUIDatas.Update(m_CityBuildSystem.WarehouseTipUIDatas);
        // The times look for room among the others and the stars.
        TakeStars();
        ConstructionUIDataList.Update(m_CityBuildSystem.ConstructionUIDatas);
        TimerUIDatas.Update(m_CityBuildSystem.TimerUIDatas);
        foreach (var heap in new FoundEntities(baseQuery))
            TakeDebris(city, m_EntitySystem.Nodes[heap]);
    }

    /// <summary>Rebuilds the list of workers.</summary>
    public void SetWorkerStateList()
    {
        if (Works != null)
            m_CityWorkerStateList.Datacontext = Works.Find();
    }

    /// <summary>
    /// Takes what a building has made, then what all others have of the same, and lets it fly to its counter. False where there is nothing
    /// to take, or no room.
    /// </summary>
    public bool GetSecondResources(EntityNode* building)
    {
        if (!Collect(building, out var item))
            return false;
        SelectOtherWarehouse(item);
        SelectSystem.SetDirty(0);
        return true;
    }

    /// <summary>Collects an item from all buildings that produce it, until the warehouses are full.</summary>
    public void SelectOtherWarehouse(int item)
    {
        foreach (var entity in new FoundEntities(_worksQuery))
        {
            var building = m_EntitySystem.Nodes[entity];
            if (m_EntitySystem.Accessor.Get<ProductionEntity>(building)->ItemKey == item && !Collect(building, out _))
                return;
        }
    }

    public void SetEffect(EntityNode* building, int item, int count)
    {
        if (count < 1)
            return;
        UIHelper.Show(Context, UIDefines.CommonFlyEffectListUI, new CommonFlyEffectListUIData
        {
            StartPosition = TransformEntityPosToUIPos(true, PositionOf(building)),
            EndPosition = (_resourcesIconEnd.GetValueOrDefault(item) ?? _resourcesIconEnd[AnyItem]).Transform!.Position,
            ItemKey = item,
            Count = count,
        });
    }

    /// <summary>Whether no warehouse has room for what this one stores.</summary>
    internal bool IsOutOfRoom(int warehouse) => _actorBodySystem.FindBody(warehouse) is { } body
        && m_System!.IsWareHouseFull(m_EntitySystem.Accessor.Get<WarehouseEntity>(m_EntitySystem.Nodes[body.Entity])->ItemKey);

    /// <summary>Turns a battery into boost time.</summary>
    public void ExchangeBatteryToTime()
    {
        if (m_System == null)
            return;
        var result = m_System.ExchangeBatteryToTime(1);
        _audioUse?.PlayAudio(result == 1 ? ChargedSound : RefusedSound);
        if (result != 1)
            _commonTipManger.ShowTip(result == 0 ? TipIds.NoBattery : TipIds.FullBoost);
    }

    private void InitializeWorld()
    {
        _catalogue = (UiMount)View!.GetMount(UIDefines.CityBuildPanel.Layer)!;
        _information = (UiMount)View.GetMount(UIDefines.CityBuildInfoMount.Layer)!;
        SignPlaces = new(OverCity);
        _batteryPress = new(ExchangeBatteryToTime);
    }

    protected override void OnBoostEventPointer(UiPointerEventType type, PointerEventData? data) => _batteryPress.Follow(type);

    private void BeginWorld(CityMainSystem city)
    {
        var entities = city.EntitySystem;
        _actorBodySystem = city.World.GetEcsSystem<ActorBodySystem>()!;
        m_CityBuildSystem = city.World.GetEcsSystem<CityBuildSystem>()!;
        baseQuery = entities.ActiveQueryRO<DebrisPilesEntity, Translation>();
        _worksQuery = entities.ActiveQueryRO<ProductionEntity, WarehouseEntity>();
        Works = new(city, _cityBuildingDataManager);
        _ruins = new(city, this);
        ProductionTimeUIDatas.SetContext(m_ShowProductionTimeList, this);
        ConstructionUIDataList.SetContext(m_ShowTimeList, this);
        SecondProductionUIDatas.SetContext(m_MainSecondProductionList, this);
        TimerUIDatas.SetContext(m_ShowTimerList, this);
        WarehouseTipUIDatas.SetContext(m_ShowWarehoustipList, this);
        _resourcesIconEnd[AnyItem] = m_WareHouseTarget;
        _resourcesIconEnd[ItemIds.Steel] = _resourcesIconEnd[ItemIds.Stone] = _resourcesIconEnd[ItemIds.GoldEnergy] = m_PlayerResources;
        _resourcesIconEnd[ItemIds.Battery] = m_BoostIcon;
        m_CityWorkerStateList.Extra = this;
        ChangeBoostUI(city.IsStartBoost);
        UiRoot.Instance!.SetBackgroundVisible(false);
        if (city.FirstOpenUI)
            _opening = RoutineManager.Instance.Start(SetUIBackground(city));
        else
            SetDestroyedBuildTip();
    }

    private void EndWorld()
    {
        RoutineManager.Stop(ref _opening);
        m_Panel.Active = true;
        ProductionTimeUIDatas.Clear();
        ConstructionUIDataList.Clear();
        SecondProductionUIDatas.Clear();
        TimerUIDatas.Clear();
        WarehouseTipUIDatas.Clear();
        m_DestroyedBuildList.Datacontext = null;
        Works = null;
        _robotMax = -1;
        _robotEmpty = -1;
        _tipBuilding = Entity.Null;
        _batteryPress.End();
    }

    /// <summary>Hides the interface while the camera approaches the city for the first time.</summary>
    private IEnumerator SetUIBackground(CityMainSystem city)
    {
        city.FirstOpenUI = false;
        m_Panel.Active = false;
        CombatLoading.Finish();
        _camera.Arrive();
        yield return new WaitForSeconds(CombatLoading.CloseTime + OpeningTime);
        m_Panel.Active = true;
        _opening = null;
    }

    /// <summary>Hides the buttons and stocks that the catalogue or the information about a building would partly cover.</summary>
    private void MakeRoom()
    {
        var isInformationOpen = _information.DepthElements.Count > 0;
        m_PlayerResources.Active = m_PlayerMoney.Active = !isInformationOpen;
        m_Ways.Active = !isInformationOpen && _catalogue.DepthElements.Count == 0;
    }

    private void ChangeBoostUI(bool isOn)
    {
        m_BoostPlay.Active = !isOn;
        m_BoostPause.Active = isOn;
    }

    private void SetBoostEnergyProcess()
    {
        var frames = _itemDataManager.GetItemNum(ItemIds.BoostTime);
        var rate = m_System?.World.Tick.Rate ?? 0;
        m_BoostProgress.Progress = m_System == null ? 0 : Math.Min((float)frames / m_System.BatteryLimit, 1);
        var seconds = m_System == null ? 0 : (frames / m_System.AddSpeed + rate - 1) / rate;
        if (seconds == _boostSeconds)
            return;
        _boostSeconds = seconds;
        GrayEffect.Set(m_BoostBtn, seconds == 0);
        m_BoostTip.Text = TimerTool.GetTimeDesc((float)seconds, TimeSignSize);
    }

    private void ShowWorkers(WorkList works)
    {
        var (free, all) = works.CountWorkers();
        if (free == _robotEmpty && all == _robotMax)
            return;
        _robotEmpty = free;
        _robotMax = all;
        m_WorkerNum.Text = $"{free}/{all}";
        m_WorkFreeText.Text = string.Format(m_WorkFreeText.Format, free);
        m_WorkWorkText.Text = string.Format(m_WorkWorkText.Format, all - free);
        SetWorkerStateList();
    }

    private void SetDestroyedBuildTip()
    {
        m_System!.DestoryBuildDirty = false;
        m_DestroyedBuildList.Datacontext = _ruins.Find();
    }

    private void TakePanels()
    {
        foreach (var panel in (ReadOnlySpan<IUiRect>)[m_MyInfoBtn, m_TaskContainerBg, m_WorkerContainer, m_WorkDetailBgContent,
            m_BoostContainer, m_PlayerResources, m_PlayerMoney, m_Ways])
            SignPlaces.TakePanel(panel.Transform!);
        foreach (var mount in (ReadOnlySpan<UiMount>)[_catalogue, _information])
        {
            foreach (var view in mount.DepthElements)
            {
                if (view is UiView screen && screen.FindUiele("Box") is UiElement { Element: { } box })
                    SignPlaces.TakeSheet(box.RectTransform);
            }
        }
    }

    private void TakeStars()
    {
        foreach (var building in m_System!.Buildings)
        {
            if (LocateStar(building) is var (middle, radius))
                SignPlaces.TakeStar(middle, radius);
        }
    }

    private bool Collect(EntityNode* building, out int item)
    {
        if (!m_System!.GetTempWarehouseResources(building, out item, out var count))
            return false;
        SetEffect(building, item, count);
        return true;
    }

    /// <summary>Takes what was found in a heap, once it is searched. It flies to its counter, but never over another screen.</summary>
    private void TakeDebris(CityMainSystem city, EntityNode* heap)
    {
        if (m_EntitySystem.Accessor.Get<DebrisPilesEntity>(heap)->State != CityWorkState.Worked
            || city.TakeDebris(heap).Got is not [var found])
            return;
        _audioUse?.PlayAudio(FoundSound);
        if (OpenScreens.IsClear(Context, UIDefines.CityMainUI,
            UIDefines.CityBuildTipMount, UIDefines.CommonFlyEffectListUI, UIDefines.CombatTipInfoPanel))
            SetEffect(heap, found.Key, found.Num);
        _commonTipManger.ShowTip(TipIds.Found, [_itemDataManager.Describe([found])]);
    }
}
