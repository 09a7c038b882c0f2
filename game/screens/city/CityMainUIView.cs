using Engine.Machine;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The parts of the city's screen that are unlocked one after the other.</summary>
[Flags]
public enum CityOperationFunctionStatus
{
    Nothing = 0,
    WorkerFunction = 1,
    BoostFunction = 2,
    LevelFunction = 4,
    GroupFunction = 8,
    BuildFunction = 16,
    TaskFunction = 32,
    ShopFunction = int.MinValue,
}

/// <summary>
/// The screen of the city. It shows what the player has and what he could do next, and leads to all other screens. In the city behind it,
/// he selects and places buildings.
/// </summary>
public unsafe partial class CityMainUIView : CityMainUIViewBase
{
    /// <summary>The event channel of the selected building: its entity's index, -1 if there is none, or 0 to hide all overlays.</summary>
    public static readonly string CityItemsShow = "CityMainUI_CityItemsShow";

    private const string FunctionKey = "CityMainFunctionBtnStatus";
    private const int EveryFunction = -1;

    /// <summary>The indexes of the sounds in the view's list.</summary>
    private const int CollectedSound = 0, PlacedSound = 1, FoundSound = 2, ClosedSound = 3, ChargedSound = 4, RefusedSound = 5;

    private CommonTipManger _commonTipManger = null!;
    private CityBuildingDataManager _cityBuildingDataManager = null!;
    private ItemDataManager _itemDataManager = null!;

    /// <summary>The city; null if the screen is shown alone.</summary>
    private CityMainSystem? m_System;

    private bool _isLeaving;

    public CommonTipManger CommonTipManger => _commonTipManger;

    public CityMainSystem CityMainSystem => m_System!;

    public CityDataSelectSystem SelectSystem => m_System!.CityDataSelectSystem;

    /// <summary>The last value sent on <see cref="CityItemsShow"/>.</summary>
    public int CurrentSelectIndex { get; set; } = -1;

    /// <summary>The game time at which that was sent.</summary>
    public float SelectTime { get; private set; }

    public CityOperationFunctionStatus FunctionStatus { get; private set; }

    private UiAudioUseList? _audioUse => m_Panel.Transform!.GetComponent<UiAudioUseList>();

    /// <summary>Unlocks or locks parts of the screen in the player's data, for when the screen isn't open.</summary>
    public static void UnlockCityFunction(CityOperationFunctionStatus functions) =>
        PlayerDataManger.Instance.SetInt(FunctionKey, PlayerDataManger.Instance.GetInt(FunctionKey) | (int)functions);

    /// <inheritdoc cref="UnlockCityFunction"/>
    public static void LockCityFunction(CityOperationFunctionStatus functions) =>
        PlayerDataManger.Instance.SetInt(FunctionKey, PlayerDataManger.Instance.GetInt(FunctionKey) & ~(int)functions);

    /// <summary>Whether a part of the screen is unlocked in the player's data.</summary>
    public static bool HasFunction(CityOperationFunctionStatus function) =>
        ((CityOperationFunctionStatus)PlayerDataManger.Instance.GetInt(FunctionKey, EveryFunction)).HasFlag(function);

    /// <summary>An empty text, which opens the screen without a city.</summary>
    public override object MakeExample(RunnableNode context)
    {
        CardExample.Make(context);
        return "";
    }

    public override void OnStart()
    {
        base.OnStart();
        m_System = Parameter as CityMainSystem;
        if (m_System == null && Parameter is not "")
            throw new Exception("参数错误");
        _isLeaving = false;
        m_WokerDetailNode.Active = false;
        FunctionStatus = (CityOperationFunctionStatus)PlayerDataManger.Instance.GetInt(FunctionKey, EveryFunction);
        SetFunctionActive();
        BeginReadouts();
        if (m_System != null)
            BeginCity(m_System);
    }

    public override void OnEnd()
    {
        if (m_System != null)
            EndCity();
        EndReadouts();
        m_System = null;
        base.OnEnd();
    }

    public void UnlockFunction(CityOperationFunctionStatus functions) => SetFunctions(FunctionStatus | functions);

    public void LockFunction(CityOperationFunctionStatus functions) => SetFunctions(FunctionStatus & ~functions);

    public override void OnClicked(string key)
    {
        ResetRect();
        if (key != "WorkerStateClick")
            m_WokerDetailNode.Active = false;
        base.OnClicked(key);
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _commonTipManger = Context.Require<CommonTipManger>();
        _cityBuildingDataManager = Context.Require<CityBuildingDataManager>();
        _itemDataManager = Context.Require<ItemDataManager>();
        InitializeReadouts();
        InitializeWorld();
    }

    protected override void OnGroupClick() => Open(UIDefines.NewCardFormationPanel);

    protected override void OnMainBuildTestClick() => Open(UIDefines.CityBuildPanel, this);

    protected override void OnLevelClick()
    {
        if (_isLeaving)
            return;
        _isLeaving = true;
        Context.Require<LevelDataManger>().OpenLevelMap();
    }

    protected override void OnWorkerStateClickClick()
    {
        m_WokerDetailNode.Active = !m_WokerDetailNode.Active;
        if (m_WokerDetailNode.Active)
            SetWorkerStateList();
        m_System?.World.GetEcsSystem<PMSystem>()?.ShowPMUI(m_WokerDetailNode.Active);
    }

    protected override void OnShopClick() => Open(UIDefines.ShopPanel);

    protected override void OnTaskInfoButtonClick() => Open(UIDefines.TaskMainPanel, this);

    protected override void OnBoostBtnClick()
    {
        if (m_System?.SwitchBoost() is not { IsDone: false } refusal)
            return;
        _audioUse?.PlayAudio(RefusedSound);
        _commonTipManger.ShowTip(refusal);
    }

    protected override void OnWareHouseClick() => Open(UIDefines.ItemWarehousePanel, this);

    protected override void OnMyInfoBtnClick() => Open(UIDefines.PlayerInfoPanel);

    private void Open(UIKey screen, object? parameter = null)
    {
        if (UIDefines.HasView(screen))
            UIHelper.Show(Context, screen, parameter);
    }

    private void SetFunctions(CityOperationFunctionStatus functions)
    {
        FunctionStatus = functions;
        PlayerDataManger.Instance.SetInt(FunctionKey, (int)functions);
        SetFunctionActive();
    }

    private void SetFunctionActive()
    {
        m_WorkerContainer.Active = Has(CityOperationFunctionStatus.WorkerFunction);
        m_BoostContainer.Active = Has(CityOperationFunctionStatus.BoostFunction);
        m_Level.Active = Has(CityOperationFunctionStatus.LevelFunction);
        m_GroupBtnContainer.Active = Has(CityOperationFunctionStatus.GroupFunction);
        m_BuildBtnContainer.Active = Has(CityOperationFunctionStatus.BuildFunction);
        m_TaskContainer.Active = Has(CityOperationFunctionStatus.TaskFunction);
        m_ShopBtnContainer.Active = Has(CityOperationFunctionStatus.ShopFunction) && UIDefines.HasView(UIDefines.ShopPanel);
        ShowBuildRedDot();
    }

    private bool Has(CityOperationFunctionStatus function) => (FunctionStatus & function) == function;

    /// <summary>Connects the screen with the running city. It can be opened several times over the same one.</summary>
    private void BeginCity(CityMainSystem city)
    {
        var world = city.World;
        _camera = new(world.Require<MapCameraConfig>().data);
        world.FindComponent<MapScene>(true)?.Root?.HideAllObjects();
        CameraManager.Instance!.AllowChange = true;
        UIEventSystemExtend.AddListener<int>(CityItemsShow, SetCurrentSelectedId);
        UIEventSystemExtend.AddListener<bool>(CityMainSystem.SwitchBoostEvent, ChangeBoostUI);
        BeginWorld(city);
    }

    private void EndCity()
    {
        _camera.Stop();
        ResetRect();
        Deselect();
        UIEventSystemExtend.RemoveListener<int>(CityItemsShow, SetCurrentSelectedId);
        UIEventSystemExtend.RemoveListener<bool>(CityMainSystem.SwitchBoostEvent, ChangeBoostUI);
        EndWorld();
        CameraManager.Instance!.AllowChange = false;
    }

    private void SetCurrentSelectedId(int index)
    {
        CurrentSelectIndex = index;
        SelectTime = GameTime.Time;
    }
}
