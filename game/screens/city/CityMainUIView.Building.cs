using Engine.Canvas;
using Engine.Entities;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

// The tip over a building, and buildings that the player puts up or moves.
public unsafe partial class CityMainUIView
{
    private const int NoWorkerTip = 2005;

    /// <summary>Updates until a building stands where it has been put, and a new one with its worker.</summary>
    private const int MoveTime = 3, BuildTime = 4;

    /// <summary>How far the buttons of what is being placed reach down from it.</summary>
    private const float ButtonDepth = 200;

    /// <summary>How far what is being placed stays from each edge with its buttons, which cover none of the screen's own there.</summary>
    private const float ButtonsLeft = 500, ButtonsRight = 140, ButtonsTop = 16;

    private OperationInputSystem m_InputSystem = null!;
    private ActorBodySystem _actorBodySystem = null!;

    /// <summary>What the player places now; null for nothing.</summary>
    private ISelectionPointer? _pointer;

    /// <summary>The card of the building that is put up; null where one is moved.</summary>
    private BuildingSelectedItem? _curBuildCard;

    /// <summary>How a building was turned before it is moved.</summary>
    private Quaternion _oldRotation;

    private float3 _lastSelectionPointerPos;

    /// <summary>The open tip; null for none.</summary>
    private CityBuildTipMountView? _cityBuildTipMountView;

    /// <summary>The building over which it stands.</summary>
    private Entity _tipBuilding;

    public ISelectionPointer? Pointer { get => _pointer; set => _pointer = value; }

    public SelectionPointer? SelectionPointer => _pointer as SelectionPointer;

    public BuildingSelectedItem GetBuildingSelectedItem(EntityNode* building)
    {
        var data = ConfigsManager.Instance.Read<EntityData>(building->Id)!;
        return new()
        {
            BuildKey = data.Read<CityBuildingCardComponentWrapper>()?.Key ?? building->Id,
            TypeId = data.Read<EntityStaticWrapper>()!.TypeId,
            Entity = building,
        };
    }

    public CityBuildTipData GetCityBuildTipData(EntityNode* building, CityBuildTipMoutType mode)
    {
        var settings = m_EntitySystem.Accessor.Get<CityBuildingSettings>(building, safety: true);
        return new()
        {
            buildEntity = GetBuildingSelectedItem(building),
            view = this,
            settings = settings == null ? new(CityBuildingTypeFilter.Nothing) : *settings,
            type = mode,
        };
    }

    /// <summary>Opens the tip of a building, in place of any other.</summary>
    /// <param name="building">Or the card of one that is being put up.</param>
    /// <param name="mode">What the tip shows.</param>
    /// <param name="move">Whether it goes to where the building is.</param>
    public void ShowCityBuildTipMountView(EntityNode* building, CityBuildTipMoutType mode, bool move)
    {
        HideTipMount();
        _tipBuilding = move ? building->Entity : Entity.Null;
        FollowBuilding();
        if (UIHelper.Show(Context, UIDefines.CityBuildTipMount, GetCityBuildTipData(building, mode)) is not UiNode tip)
            return;
        // It is told what to show before the next frame.
        tip.View?.FinishLoading();
        _cityBuildTipMountView = tip.VM as CityBuildTipMountView;
    }

    /// <summary>Where a point is seen, in the space in which everything over the city stands.</summary>
    /// <param name="isWorld">Whether it lies in the world, and not on the screen.</param>
    /// <param name="position">In units, or in pixels.</param>
    public float3 TransformEntityPosToUIPos(bool isWorld, float3 position)
    {
        var pixel = isWorld ? Sight.WorldToScreen(position) : position;
        return new(ScreenSpace.ToLocal(OverCity, new(pixel.X, pixel.Y)), 0);
    }

    /// <summary>Where a point of an entity's model is seen; (0, 0, 0) where it has no body.</summary>
    /// <param name="index">The entity's.</param>
    /// <param name="dummy">The point.</param>
    /// <param name="rect">In whose space; null for that of everything over the city.</param>
    public float3 TransformEntityDummyToUIPos(int index, DummyId dummy, RectTransform? rect)
    {
        if (_actorBodySystem.FindBody(index) is not { } body)
            return default;
        return new(ScenePoint.ToLocal((body.GetDummy(dummy) ?? body).Position, rect ?? OverCity), 0);
    }

    /// <summary>Lets the player move a building.</summary>
    /// <param name="openEditor">Whether the tip shows its buttons at once.</param>
    /// <param name="item">The building; null for the one that is pressed.</param>
    public void SetEditorMode(bool openEditor, BuildingSelectedItem? item)
    {
        _curSelectBuild = item ?? _curSelectBuild;
        if (!BeginPointer())
            return;
        _curUIMode = CityUIMode.EditorCity;
        UIEventSystemExtend.Broadcast(CityItemsShow, 0);
        _cityBuildTipMountView?.ChangeMode(CityBuildTipMoutType.Editor, 0);
        _cityBuildTipMountView?.SetBuildTipEditorModeActive(openEditor);
    }

    /// <summary>Lets the player put up a new building, at first on the free place that is nearest to a point of the screen.</summary>
    public bool RequestBuildCard(int typeId, float x, float y)
    {
        if (m_System!.FindRobotEntityNode(default) == null)
        {
            _commonTipManger.ShowTip(NoWorkerTip);
            return false;
        }
        ResetRect();
        var card = GetBuildCardByKey(typeId);
        if (card == null)
            return false;
        _curBuildCard = GetBuildingSelectedItem(card);
        m_System.ResetRotation(card);
        if (!Aim(FindFreePlace(FindAim(card, card), new(x, y))))
            return false;
        _curUIMode = CityUIMode.EditorCity;
        Approach(m_InputSystem.Request.RayHit, ButtonDepth);
        ShowCityBuildTipMountView(card, CityBuildTipMoutType.Editor, move: false);
        UIEventSystemExtend.Broadcast(CityItemsShow, 0);
        return true;
    }

    /// <summary>Turns what is being placed.</summary>
    public void Rotate()
    {
        if (_pointer == null || (_curBuildCard ?? _curSelectBuild) is not { } building)
            return;
        m_System!.RotationEntity(building.Entity, _curBuildCard != null, default, isReset: false);
        var pixel = Sight.WorldToScreen(m_InputSystem.Request.RayHit);
        Aim(new(pixel.X, pixel.Y));
    }

    /// <summary>Everything is as it was before.</summary>
    public void ResetRect()
    {
        if (_pointer == null)
            return;
        if (_curBuildCard != null)
            m_System!.ResetRotation(_curBuildCard.Entity);
        else
        {
            m_System!.ResetOccupierRect(_curSelectBuild!.Entity, _oldRotation);
            SetInvisible(_curSelectBuild.Entity, false);
        }
        m_InputSystem.RestartUpdatePlace();
        _pointer.Status = SelectionPointerStatus.Cancel;
        SetPointerEmpty();
        SelectSystem.SetDirty(MoveTime);
    }

    /// <summary>Puts the building down, if it fits there. A new one must be paid, and needs a worker.</summary>
    public void SetRect()
    {
        if (_pointer == null)
            return;
        if (_curBuildCard != null)
            SetNewBuilding(_curBuildCard);
        else
            SetMovedBuilding(_curSelectBuild!);
    }

    public void SetPointerEmpty()
    {
        _approach?.Kill();
        HideTipMount();
        _pointer = null;
        _curSelectBuild = _curBuildCard = null;
        _editorDragging = _dragOperation = false;
        _curUIMode = CityUIMode.Normal;
        UIEventSystemExtend.Broadcast(CityItemsShow, -1);
    }

    /// <summary>Whether a touch is so near to what is being placed that it moves that.</summary>
    public bool DraggingCheck(float x, float y)
    {
        if (SelectionPointer is not { } pointer)
            return false;
        var pixel = Sight.WorldToScreen(pointer.ResultPos);
        return float2.Distance(new(x, y), new(pixel.X, pixel.Y)) <= m_System!.MainCityConfigs!.data.EditorDragingLimit;
    }

    /// <summary>The space of everything that stands over the city.</summary>
    private RectTransform OverCity => (RectTransform)m_MainCityBuildTipMount.Transform!.Parent!;

    private void HideTipMount()
    {
        if (_cityBuildTipMountView == null)
            return;
        _cityBuildTipMountView = null;
        UIHelper.Hide(Context, UIDefines.CityBuildTipMount);
    }

    /// <summary>The tip stays over its building however the view moves, and a building that is moved follows the finger.</summary>
    private void FollowBuilding()
    {
        if (SelectionPointer is { } pointer)
        {
            if (_editorDragging && pointer.Result && pointer.ResultPos != _lastSelectionPointerPos)
                _audioUse?.PlayAudio(PlacedSound);
            _lastSelectionPointerPos = pointer.ResultPos;
            var (place, room) = (TransformEntityPosToUIPos(true, pointer.ResultPos), OverCity.Rect);
            m_MainCityBuildTipMount.Transform!.LocalPosition = new(
                Math.Clamp(place.X, room.Min.X + ButtonsLeft, room.Max.X - ButtonsRight),
                Math.Clamp(place.Y, room.Min.Y + LowerRow + ButtonDepth, room.Max.Y - ButtonsTop), 0);
            if (_curBuildCard == null)
                PositionOf(_curSelectBuild!.Entity) = pointer.ResultPos + new float3(0, BuildingIndicator.HoldHeight, 0);
        }
        else if (m_EntitySystem.Nodes.TryGet(_tipBuilding, out var building, EntityRequireLevel.NotDispose))
            m_MainCityBuildTipMount.Transform!.LocalPosition = TransformEntityPosToUIPos(true, PositionOf(building));
    }

    private bool BeginPointer()
    {
        _pointer = null;
        var building = _curSelectBuild!.Entity;
        if (FindMove(building) == null || !m_System!.SetOccupierRectEmpty(building, out var place, out _oldRotation))
            return false;
        var pixel = Sight.WorldToScreen(place);
        if (!Aim(new(pixel.X, pixel.Y)))
        {
            m_System.ResetOccupierRect(building, _oldRotation);
            return false;
        }
        SetInvisible(building, true);
        return true;
    }

    /// <summary>Begins to place what the player has chosen, on the tiles that it covers as it is turned now.</summary>
    private bool Aim(float2 point)
    {
        var building = (_curBuildCard ?? _curSelectBuild)!.Entity;
        var skill = _curBuildCard != null ? building : FindMove(building);
        var master = _curBuildCard != null ? m_System!.MainPlayer : building->Entity;
        _pointer = m_InputSystem.Begin(point, master, skill->Entity, FindAim(skill, building), building->Entity, showTiled: true);
        return _pointer != null;
    }

    private Operation FindAim(EntityNode* skill, EntityNode* building)
    {
        var operation = m_EntitySystem.Accessor.GetOperational(skill)->Operation;
        if (m_EntitySystem.Accessor.GetRotation(building)->Value != CityBuildingRotation.Left)
            operation.FitRequire = operation.FitRequire.Rotate();
        return operation;
    }

    /// <summary>The skill that moves a building; null if it has none.</summary>
    private EntityNode* FindMove(EntityNode* building)
    {
        var move = EntityNode.GetFirstFilterChild(building, CommonFilterUtil.JumpSkillFilter);
        return m_EntitySystem.Nodes.TryGet(move, out var skill, EntityRequireLevel.NotDispose) ? skill : null;
    }

    private EntityNode* GetBuildCardByKey(int typeId)
    {
        foreach (EntityNode* child in m_EntitySystem.Nodes[m_System!.MainPlayer]->Children)
        {
            if (child->Id == typeId && CommonFilterUtil.BuildCardFilter.Have(child->Classify))
                return child;
        }
        return null;
    }

    /// <summary>The point itself where there is no free place.</summary>
    private float2 FindFreePlace(in Operation operation, float2 point)
    {
        var map = m_System!.Map;
        var ground = CombatUtility.RayHit(Sight.RayThrough(point), 0);
        if (!map.GetCanOccupierNearestTiled(operation.FitRequire, ground, m_EntitySystem.Nodes, m_System.World.Time.Frame, out var rect))
            return point;
        var pixel = Sight.WorldToScreen(map.BoundRect(rect).Center);
        return new(pixel.X, pixel.Y);
    }

    private void SetMovedBuilding(BuildingSelectedItem building)
    {
        if (!m_InputSystem.EndPlace())
        {
            ResetRect();
            return;
        }
        SetInvisible(building.Entity, false);
        m_EntitySystem.Accessor.Get<OldTileOccupier>(building.Entity)->Rect = TiledRect.Empty;
        SelectSystem.SetDirty(MoveTime);
        SetPointerEmpty();
    }

    private void SetNewBuilding(BuildingSelectedItem card)
    {
        var cost = _cityBuildingDataManager.GetBuildNeedResData(card.BuildKey / 100)!;
        if (!m_System!.CheckCityResources(cost, 1))
            return;
        var worker = m_System.FindRobotEntityNode(default);
        if (worker == null)
        {
            _commonTipManger.ShowTip(NoWorkerTip);
            return;
        }
        if (!m_InputSystem.EndPlace())
        {
            ResetRect();
            return;
        }
        m_System.UseCityResources(cost, 1);
        _cityBuildingDataManager.AddBuildNum(card.TypeId, 1);
        m_EntitySystem.Accessor.GetBlackboard(card.Entity)->SetProperty(0, new EntitySerialized(worker));
        PlayerDataManger.Instance.Event(GAType.START_BUILD_BUILDING, [$"{card.TypeId}"]);
        SelectSystem.SetDirty(BuildTime);
        SetPointerEmpty();
    }

    private ref float3 PositionOf(EntityNode* entity) => ref m_EntitySystem.Accessor.GetTranslation(entity)->Value;

    private void SetInvisible(EntityNode* building, bool isInvisible) =>
        m_EntitySystem.Accessor.GetStatus(building)->Set(ActorStatusType.Invisibility, isInvisible);
}
