using Engine.Canvas;
using Engine.Entities;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

public enum CityUIMode
{
    /// <summary>The player places a new building or moves an existing one.</summary>
    EditorCity,
    Normal,
}

// What the player's fingers do in the city.
public unsafe partial class CityMainUIView : IUiLongPressProcessEventHandler, IUiDoubleTouchEventHandler
{
    private const string OperateArea = "MainOperateArea";

    /// <summary>How far beside the middle of a star a tap still means it at least, in units of the interface.</summary>
    private const float LeastStarRadius = 48;

    /// <summary>The height of a star over the top of its building, and its radius: those of the effect that shows it.</summary>
    private const float StarHeight = 1.5f, StarRadius = 1.2f;

    /// <summary>The height of a building's tip, in units of the interface.</summary>
    private const float TipHeight = 192;

    /// <summary>The width at the right edge in which a building would be covered by its description, in units of the interface.</summary>
    private const float DescriptionWidth = 760;

    private CityCamera _camera = null!;

    /// <summary>The building that is pressed; null if there is none.</summary>
    private BuildingSelectedItem? _curSelectBuild;

    /// <summary>Finds the entity at a point of the screen. If there is none, the open tip closes.</summary>
    public bool PointToGetBuild(float x, float y, out Entity entity)
    {
        entity = FindStar(new(x, y));
        if (entity == Entity.Null)
            entity = CityMainSystem.Pick(Sight.RayThrough(new(x, y)), selectIfHit: true);
        if (entity != Entity.Null)
            return true;
        if (_cityBuildTipMountView != null)
        {
            HideTipMount();
            isPlayCommonMin = true;
        }
        return false;
    }

    /// <summary>Opens the announcement of a study that the building has finished. False if there is none.</summary>
    public bool AnnounceStudy(EntityNode* building)
    {
        var technology = CityMainSystem.CheckTechnologyTree(building, setNormal: true);
        if (technology != -1)
            Open(UIDefines.UnlockTechnologyTip, technology);
        return technology != -1;
    }

    public void OnLongPressProcess(string key, bool pressed, float progress)
    {
        if (key != OperateArea || _curUIMode != CityUIMode.Normal || _curSelectBuild == null)
            return;
        if (!pressed || !CityMainSystem.CanMove(_curSelectBuild.Entity))
        {
            _cityBuildTipMountView?.HideBuildTipAll();
            return;
        }
        _cityBuildTipMountView?.ChangeMode(CityBuildTipMoutType.Loading, progress);
        UIEventSystemExtend.Broadcast(CityItemsShow, 0);
    }

    public void OnDoubleTouch(string key, UiDoubleTouchEventType type, DoubleTouchEventData data)
    {
        if (m_System != null)
            _camera.Pinch(type, data.deltaDistance);
    }

    /// <summary>Moves the view as far as needed to show a building with its tip, and then calls back.</summary>
    public void MoveCameraView(EntityNode* building, Action callback) =>
        _camera.Approach(PositionOf(building), TipHeight - CityBuildTipMountView.FindPlace(this, building).Y, callback);

    /// <summary>Moves the view until a building is in its middle. Calls back at once.</summary>
    public void MoveCameraCenter(EntityNode* building, Action callback)
    {
        _camera.Center(PositionOf(building));
        callback();
    }

    /// <summary>Opens the description of a building, and moves the view if that would cover the building.</summary>
    public void Describe(BuildingSelectedItem building, CityBuildInfoMountMode mode)
    {
        var covered = Engine.Drawing.Display.Width - DescriptionWidth * UiRoot.Instance!.RootCanvas.PixelsPerUnit;
        if (Sight.WorldToScreen(PositionOf(building.Entity)).X > covered)
            MoveCameraCenter(building.Entity, Show);
        else
            Show();

        void Show() =>
            UIHelper.Show(Context, UIDefines.CityBuildInfoMount, new CityBuildInfoMountViewData { Mode = mode, Build = building });
    }

    /// <summary>Opens the repair of a ruin in place of what was chosen before.</summary>
    public void OfferRepair(EntityNode* ruin)
    {
        Deselect();
        Describe(GetBuildingSelectedItem(ruin), CityBuildInfoMountMode.Repair);
    }

    /// <summary>Moves the view to a building, and then opens its tip.</summary>
    public void LookAt(EntityNode* building)
    {
        var entity = building->Entity;
        MoveCameraView(building, () => Select(entity));
    }

    /// <summary>Brings a building to the middle of the screen, where no panel covers it, and opens its tip.</summary>
    public void ShowInMiddle(EntityNode* building)
    {
        var entity = building->Entity;
        MoveCameraCenter(building, () => Select(entity));
    }

    protected override void OnMainOperateAreaPointer(UiPointerEventType type, PointerEventData? data)
    {
        if (m_System == null)
            return;
        if (type == UiPointerEventType.Down)
        {
            if (m_WokerDetailNode.Active)
                isPlayCommonMin = true;
            m_WokerDetailNode.Active = false;
            _camera.Hold();
        }
        if (_drag == null)
        {
            LookAround(type, data);
            return;
        }
        if (type is UiPointerEventType.Down or UiPointerEventType.Up)
            _cityBuildTipMountView?.SetBuildTipEditorModeActive(type == UiPointerEventType.Up);
        if (!_drag.Follow(type, data!))
            ResetRect();
    }

    private static Engine.Drawing.Camera Sight => CameraManager.Instance!.Camera;

    private void LookAround(UiPointerEventType type, PointerEventData? data)
    {
        switch (type)
        {
            case UiPointerEventType.Down:
                Press(data!.Position);
                break;
            case UiPointerEventType.Dragging:
                _camera.Follow(data!);
                break;
            case UiPointerEventType.Up when _camera.HasFollowed || _camera.IsPinched:
                Deselect();
                break;
            case UiPointerEventType.Up:
                Touch(data!.Position);
                break;
            case UiPointerEventType.LongPress when _curSelectBuild != null && CityMainSystem.CanMove(_curSelectBuild.Entity):
                SetEditorMode(false, null);
                break;
        }
    }

    /// <summary>The finished building whose star shines at a point of the screen, or none.</summary>
    private Entity FindStar(float2 point)
    {
        var tap = TransformEntityPosToUIPos(isWorld: false, new(point, 0));
        foreach (var building in CityMainSystem.Buildings)
        {
            if (LocateStar(building) is var (middle, radius) && float3.Distance(tap, middle) <= MathF.Max(LeastStarRadius, radius))
                return building;
        }
        return Entity.Null;
    }

    /// <summary>Where the star of a building is seen, in the space of the overlays; null if it has none.</summary>
    private (float3 Middle, float Radius)? LocateStar(Entity building)
    {
        if (CityMainSystem.GetState(m_EntitySystem.Nodes[building]) != ConstructionStateType.ToBeConfirmed
            || _actorBodySystem.FindBody(building.Index) is not { } body)
            return null;
        var star = (body.GetDummy(DummyId.TOP) ?? body).Position + new float3(0, StarHeight, 0);
        var middle = TransformEntityPosToUIPos(isWorld: true, star);
        var rim = TransformEntityPosToUIPos(isWorld: true, star + Sight.Transform.Up * StarRadius);
        return (middle, float3.Distance(rim, middle));
    }

    private void Press(float2 point)
    {
        _curSelectBuild = null;
        if (!PointToGetBuild(point.X, point.Y, out var hit))
            return;
        var building = m_EntitySystem.Nodes[hit];
        if (!IsBuilding(building)
            || CityMainSystem.GetState(building) is ConstructionStateType.UnderConstruction or ConstructionStateType.ToBeConfirmed)
            return;
        ShowCityBuildTipMountView(building, CityBuildTipMoutType.None, move: true);
        _curSelectBuild = GetBuildingSelectedItem(building);
    }

    /// <summary>Handles a tap: collects what is ready at the building, or opens its tip or screen.</summary>
    private void Touch(float2 point)
    {
        if (!PointToGetBuild(point.X, point.Y, out var hit))
        {
            Deselect();
            return;
        }
        var building = m_EntitySystem.Nodes[hit];
        if (!IsBuilding(building))
            return;
        if (TakeOver(building))
        {
            Deselect();
            return;
        }
        if (BuildingIds.IsRuin(building->Id) && CityMainSystem.GetState(building) == ConstructionStateType.Normal)
        {
            OfferRepair(building);
            return;
        }
        var info = CityBuildingInfoComponentWrapper.Find(building->Id);
        if (info is { BuildingType: CityBuildingTypeFilter.Functional, FunctionOperation: FunctionBuildingOperation.GoToUI })
        {
            if (UIKey.GetKey(_cityBuildingDataManager.GetFunctionalUIName(building->TypeId)) is { } screen)
                Open(screen, GetCityBuildTipData(building, CityBuildTipMoutType.Selected));
            return;
        }
        LookAt(building);
    }

    /// <summary>Handles a tap on a building with something to collect or announce. False if there is nothing.</summary>
    private bool TakeOver(EntityNode* building)
    {
        var state = CityMainSystem.GetState(building);
        if (state == ConstructionStateType.ToBeConfirmed)
        {
            CityMainSystem.BuildConstructionOver(building);
            return true;
        }
        if (state != ConstructionStateType.UnderConstruction && CityMainSystem.HasGoods(building) && GetSecondResources(building))
        {
            _audioUse?.PlayAudio(CollectedSound);
            return true;
        }
        if (AnnounceStudy(building))
            return true;
        var debris = m_EntitySystem.Accessor.Get<DebrisPilesEntity>(building, safety: true);
        if (debris == null || debris->State == CityWorkState.Normal)
            return false;
        _commonTipManger.ShowTip(TipIds.BeingSearched);
        return true;
    }

    private void Select(Entity entity)
    {
        // The building may have disappeared while the view moved.
        if (!m_EntitySystem.Nodes.TryGet(entity, out var building, EntityRequireLevel.NotDispose))
            return;
        ShowCityBuildTipMountView(building, CityBuildTipMoutType.Selected, move: true);
        _audioUse?.PlayAudio(ClosedSound);
        _curSelectBuild = null;
    }

    private void Deselect()
    {
        HideTipMount();
        _curSelectBuild = null;
        UIEventSystemExtend.Broadcast(CityItemsShow, -1);
    }

    private static bool IsBuilding(EntityNode* node) => CommonFilterUtil.BuildFilter.Have(node->Classify);
}
