using Engine.Canvas;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The tip over a building: its name with buttons for what can be done with it, or the buttons that place it.</summary>
public unsafe class CityBuildTipMountView : CityBuildTipMountViewBase, ILateUpdate
{
    /// <summary>The opacity of buttons that can't be used now.</summary>
    private const float Faint = 0.3f;

    /// <summary>The font size of the units of time.</summary>
    private const int UnitSize = 20;

    /// <summary>The widths of the columns at the edges of the city's screen, which the tip leaves free.</summary>
    private const float LeftColumn = 376, RightEdge = 32;

    /// <summary>The least distance between the tip's arrow and the ends of its box.</summary>
    private const float ArrowRoom = 40;

    private CityBuildTipData? _cityBuildTipData;
    private CityBuildingDataManager _cityBuildingDataManager = null!;
    private CommonTipManger _commonTipManger = null!;
    private CityBuildingInfoComponent _kind = null!;
    private ShownBuilding _building;
    private CityBuildTipMoutType _currentType;
    private bool tip_setButtonEnable;
    private bool isBuilding, isWorking;

    /// <summary>The tip of a works, without a city.</summary>
    public override object MakeExample(RunnableNode context) => new CityBuildTipData { buildEntity = CityBuildingExample.Make(1001001) };

    /// <summary>The place of a building's tip: under its foot.</summary>
    /// <returns>The way there from the middle of the building, in units of the interface.</returns>
    internal static float3 FindPlace(CityMainUIView view, EntityNode* building)
    {
        var accessor = view.CityMainSystem.World.Values->Accessor;
        var foot = accessor.GetRotation(building)->Value == CityBuildingRotation.Left ? DummyId.FOOT_L : DummyId.FOOT_R;
        var middle = view.TransformEntityPosToUIPos(isWorld: true, accessor.GetTranslation(building)->Value);
        var seen = view.TransformEntityDummyToUIPos(building->Entity.Index, foot, null);
        // A new building has no body yet.
        return new(0, seen == default ? 0 : seen.Y - middle.Y, 0);
    }

    public override void OnStart()
    {
        base.OnStart();
        _cityBuildTipData = Parameter as CityBuildTipData;
        if (_cityBuildTipData == null)
            return;
        _cityBuildingDataManager = Context.Require<CityBuildingDataManager>();
        _commonTipManger = Context.Require<CommonTipManger>();
        var building = _cityBuildTipData.buildEntity;
        _building = new(building.Entity);
        _kind = CityBuildingInfoComponentWrapper.Find(building.BuildKey);
        m_BuildingName.Text = m_BuildingName2.Text = _cityBuildingDataManager.GetLevelData(building.BuildKey)?.Name ?? "";
        m_Level.Text = _kind.BuildingType.HasFlag(CityBuildingTypeFilter.General)
            ? $"{BuildingIds.LevelOf(building.BuildKey)}级" : DescribeSearch(building);
        ReadState();
        ChangeMode(_cityBuildTipData.type, 0);
    }

    public override void OnEnd()
    {
        _cityBuildTipData = null;
        _building = default;
        base.OnEnd();
    }

    /// <param name="type">What is shown.</param>
    /// <param name="progress">How far a long press is, from 0 to 1.</param>
    public void ChangeMode(CityBuildTipMoutType type, float progress)
    {
        _currentType = type;
        m_SelectedMode.Active = type == CityBuildTipMoutType.Selected;
        m_EditorMode.Active = type == CityBuildTipMoutType.Editor;
        m_LoadingMode.Active = type == CityBuildTipMoutType.Loading && progress > 0;
        if (m_LoadingMode.Active)
            m_LoadingFill.Progress = Math.Min(progress, 1);
        if (type == CityBuildTipMoutType.Selected && _cityBuildTipData != null)
            ShowSelected(_cityBuildTipData.buildEntity);
    }

    /// <summary>Shows the buttons that place a building, or hides them while the player drags it.</summary>
    public void SetBuildTipEditorModeActive(bool active)
    {
        if (_currentType != CityBuildTipMoutType.Editor)
            throw new Exception("当前类型不为编辑模式，但SetEditorModeActive仍然被调用");
        m_EditorMode.Active = active;
    }

    public void HideBuildTipAll() => m_SelectedMode.Active = m_EditorMode.Active = m_LoadingMode.Active = false;

    public void LateUpdate()
    {
        if (_cityBuildTipData is not { view: { } view, buildEntity.Entity: var entity } || entity == null)
            return;
        if (_building.Node == null
            || _currentType == CityBuildTipMoutType.Selected && _building.State == ConstructionStateType.ToBeConfirmed)
        {
            // Clears the selection, so that the overlays of other buildings are shown again.
            UIEventSystemExtend.Broadcast(CityMainUIView.CityItemsShow, -1);
            Handle!.Close();
            return;
        }
        ReadState();
        if (_currentType != CityBuildTipMoutType.Editor)
            return;
        tip_setButtonEnable = view.SelectionPointer is { Result: true };
        m_SetButtonImage.Color = new(1, 1, 1, tip_setButtonEnable ? 1 : Faint);
    }

    protected override void OnInfoButtonClick() => MoveCenterAndOpenUI(CityBuildInfoMountMode.Info);

    protected override void OnUpgradeButtonClick()
    {
        if (IsIdle())
            MoveCenterAndOpenUI(CityBuildInfoMountMode.Upgrade);
    }

    protected override void OnFunctionButtonClick()
    {
        if (isBuilding)
            _commonTipManger.ShowTip(TipIds.UnderConstruction);
        else
            MoveCenterAndOpenUI(CityBuildInfoMountMode.Function);
    }

    protected override void OnEditorButtonClick()
    {
        if (IsIdle())
            _cityBuildTipData?.view.SetEditorMode(true, _cityBuildTipData.buildEntity);
    }

    protected override void OnSetButtonClick()
    {
        if (tip_setButtonEnable)
            _cityBuildTipData?.view.SetRect();
        else
            _commonTipManger.ShowTip(TipIds.BuildingPlace);
    }

    protected override void OnResetButtonClick() => _cityBuildTipData?.view.ResetRect();

    protected override void OnRotateButtonClick() => _cityBuildTipData?.view.Rotate();

    private static void SetOpacity(IUiRect part, float opacity)
    {
        var thing = part.Transform!.GameObject;
        (thing.GetComponent<CanvasGroup>() ?? thing.AddComponent<CanvasGroup>()).Alpha = opacity;
    }

    /// <summary>Whether nothing is being done at the building. If something is, a tip says what.</summary>
    private bool IsIdle()
    {
        if (isBuilding || isWorking)
            _commonTipManger.ShowTip(isBuilding ? TipIds.UnderConstruction : TipIds.AtWork);
        return !isBuilding && !isWorking;
    }

    /// <summary>How long a worker searches a heap; nothing for other buildings.</summary>
    private string DescribeSearch(BuildingSelectedItem building)
    {
        if (building.Entity == null || !CityBuildingFunctions.Has(_kind, FunctionBuildingOperation.DebrisPiles))
            return "";
        var world = _cityBuildTipData!.view.CityMainSystem.World;
        var frames = world.Values->Accessor.Get<DebrisPilesEntity>(building.Entity)->SearchTime;
        return TimerTool.GetTimeDesc((float)frames / world.Tick.Rate, UnitSize);
    }

    private void ReadState()
    {
        isBuilding = _building.State == ConstructionStateType.UnderConstruction;
        isWorking = _building.IsWorking;
        SetOpacity(m_Function, isBuilding ? Faint : 1);
        SetOpacity(m_Upgrade, isBuilding || isWorking ? Faint : 1);
        SetOpacity(m_Editor, isBuilding || isWorking ? Faint : 1);
    }

    private void ShowSelected(BuildingSelectedItem building)
    {
        var type = _kind.BuildingType;
        m_InfoButton.Active = type.HasFlag(CityBuildingTypeFilter.General);
        m_Function.Active = type.HasFlag(CityBuildingTypeFilter.Functional);
        m_Upgrade.Active = _cityBuildingDataManager.CanRaise(building.BuildKey) && type != CityBuildingTypeFilter.Nothing;
        m_Editor.Active = _cityBuildingDataManager.GetEditablePos(building.TypeId) && !type.HasFlag(CityBuildingTypeFilter.Destroyed);
        m_Buttons.Active = m_InfoButton.Active || m_Function.Active || m_Upgrade.Active || m_Editor.Active;
        if (m_Function.Active)
        {
            m_FunctionIcon.Asset = _cityBuildingDataManager.GetFunctionalIconAsset(building.TypeId);
            m_FunctionTip.Text = CityBuildingFunctions.Has(_kind, FunctionBuildingOperation.DebrisPiles) ? "清理" : "打开";
        }
        if (building.Entity == null)
            return;
        UIEventSystemExtend.Broadcast(CityMainUIView.CityItemsShow, building.Entity->Entity.Index);
        SetSelectedPos(building.Entity);
    }

    private void SetSelectedPos(EntityNode* building)
    {
        m_Operation.Transform!.LocalPosition = m_Info.Transform!.LocalPosition = FindPlace(_cityBuildTipData!.view, building);
        var panel = m_m_Panel.Transform!;
        var box = m_Box.Transform!;
        LayoutPass.RebuildNow(box);
        box.LocalPosition = box.LocalPosition with { X = FindShift(panel, box.Rect.Width) };
    }

    /// <summary>The horizontal offset of the box from its arrow that keeps it off the screen's columns.</summary>
    private static float FindShift(RectTransform panel, float width)
    {
        var canvas = UiRoot.Instance!.RootCanvas;
        var arrow = ScreenSpace.ToScreen(panel, default).X / canvas.PixelsPerUnit;
        var most = Math.Max(width / 2 - ArrowRoom, 0);
        var right = canvas.RectTransform.Rect.Width - RightEdge;
        return Math.Clamp(Math.Max(LeftColumn - (arrow - width / 2), 0) + Math.Min(right - (arrow + width / 2), 0), -most, most);
    }

    private void MoveCenterAndOpenUI(CityBuildInfoMountMode mode)
    {
        if (_cityBuildTipData is not { view: { } view, buildEntity: var building } || _building.Node == null)
            return;
        UIEventSystemExtend.Broadcast(CityMainUIView.CityItemsShow, -1);
        if (mode == CityBuildInfoMountMode.Function && CityBuildingFunctions.Search(Context, building, _kind))
        {
            HideBuildTipAll();
            return;
        }
        if (mode != CityBuildInfoMountMode.Function || !CityBuildingFunctions.OpenScreen(view.Context, building, _kind))
            view.Describe(building, mode);
        HideBuildTipAll();
        Handle!.Close();
    }
}
