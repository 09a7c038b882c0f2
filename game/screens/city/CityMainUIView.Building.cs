using Engine.Canvas;
using Engine.Entities;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

// The tip over a building, and the placement of new and moved buildings.
public unsafe partial class CityMainUIView
{
    /// <summary>The updates after which a moved building can be saved.</summary>
    private const int MoveTime = 3;

    /// <summary>The height of what hangs under a building that is being placed, in units of the interface.</summary>
    private const float ButtonDepth = 200;

    /// <summary>The least distances of the placement's buttons to the edges, which keep them off the screen's own buttons.</summary>
    private const float ButtonsLeft = 500, ButtonsRight = 140, ButtonsTop = 16;

    private OperationInputSystem m_InputSystem = null!;
    private ActorBodySystem _actorBodySystem = null!;

    /// <summary>The pointer of the building that is being placed; null if there is none.</summary>
    private ISelectionPointer? _pointer;

    /// <summary>The card of the new building that is being placed; null while an existing one is moved.</summary>
    private BuildingSelectedItem? _curBuildCard;

    /// <summary>The rotation of the moved building before the move.</summary>
    private Quaternion _oldRotation;

    private float3 _lastSelectionPointerPos;

    /// <summary>The place at which the buttons stay under the finger while the building is turned; null before the first turn.</summary>
    private float3? _turnPlace;

    /// <summary>The open tip; null if there is none.</summary>
    private CityBuildTipMountView? _cityBuildTipMountView;

    /// <summary>The building that the open tip belongs to.</summary>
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

    /// <summary>Opens the tip of a building. Another open tip closes.</summary>
    /// <param name="building">The building, or the card of one that is being put up.</param>
    /// <param name="mode">What the tip shows.</param>
    /// <param name="move">Whether the tip goes to where the building is.</param>
    public void ShowCityBuildTipMountView(EntityNode* building, CityBuildTipMoutType mode, bool move)
    {
        HideTipMount();
        _tipBuilding = move ? building->Entity : Entity.Null;
        FollowBuilding();
        if (UIHelper.Show(Context, UIDefines.CityBuildTipMount, GetCityBuildTipData(building, mode)) is not UiNode tip)
            return;
        // Callers change its mode within this frame.
        tip.View?.FinishLoading();
        _cityBuildTipMountView = tip.VM as CityBuildTipMountView;
    }

    /// <summary>Converts a point to the space of the overlays over the city.</summary>
    /// <param name="isWorld">Whether the point lies in the world, and not on the screen.</param>
    /// <param name="position">The point in units, or in pixels of the screen.</param>
    public float3 TransformEntityPosToUIPos(bool isWorld, float3 position)
    {
        var pixel = isWorld ? Sight.WorldToScreen(position) : position;
        return new(ScreenSpace.ToLocal(OverCity, new(pixel.X, pixel.Y)), 0);
    }

    /// <summary>Converts a point of an entity's model to the interface; (0, 0, 0) if the entity has no body.</summary>
    /// <param name="index">The index of the entity.</param>
    /// <param name="dummy">The point of the model.</param>
    /// <param name="rect">The element in whose space the point is wanted; null for the space of everything over the city.</param>
    public float3 TransformEntityDummyToUIPos(int index, DummyId dummy, RectTransform? rect)
    {
        if (_actorBodySystem.FindBody(index) is not { } body)
            return default;
        return new(ScenePoint.ToLocal((body.GetDummy(dummy) ?? body).Position, rect ?? OverCity), 0);
    }

    /// <summary>Plays a clip on a building.</summary>
    public void Animate(int index, int trigger) => _actorBodySystem.FindBody(index)?.Animator?.SetTrigger(trigger);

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

    /// <summary>Begins to place a new building, at the free place that is nearest to a point of the screen.</summary>
    public bool RequestBuildCard(int typeId, float x, float y)
    {
        if (m_System!.FindRobotEntityNode(default) == null)
        {
            _commonTipManger.ShowTip(TipIds.NoWorker);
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

    /// <summary>Turns the building that is being placed.</summary>
    public void Rotate()
    {
        if (_pointer == null || (_curBuildCard ?? _curSelectBuild) is not { } building)
            return;
        _turnPlace ??= SelectionPointer?.ResultPos;
        m_System!.RotationEntity(building.Entity, _curBuildCard != null, default, isReset: false);
        var pixel = Sight.WorldToScreen(m_InputSystem.Request.RayHit);
        Aim(new(pixel.X, pixel.Y));
    }

    /// <summary>Cancels the placement. A moved building returns to its old place.</summary>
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

    /// <summary>Confirms the placement. A new building is paid now, and needs a free worker.</summary>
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
        _turnPlace = null;
        _curSelectBuild = _curBuildCard = null;
        _editorDragging = _dragOperation = false;
        _curUIMode = CityUIMode.Normal;
        UIEventSystemExtend.Broadcast(CityItemsShow, -1);
    }

    /// <summary>Whether a drag that begins at this point moves the building that is being placed.</summary>
    public bool DraggingCheck(float x, float y)
    {
        if (SelectionPointer is not { } pointer)
            return false;
        var pixel = Sight.WorldToScreen(pointer.ResultPos);
        return float2.Distance(new(x, y), new(pixel.X, pixel.Y)) <= m_System!.MainCityConfigs!.data.EditorDragingLimit;
    }

    /// <summary>The space of the overlays over the city.</summary>
    private RectTransform OverCity => (RectTransform)m_MainCityBuildTipMount.Transform!.Parent!;

    private void HideTipMount()
    {
        if (_cityBuildTipMountView == null)
            return;
        _cityBuildTipMountView = null;
        UIHelper.Hide(Context, UIDefines.CityBuildTipMount);
    }

    /// <summary>Keeps the tip at its building, and the moved building at the pointer.</summary>
    private void FollowBuilding()
    {
        if (SelectionPointer is { } pointer)
        {
            if (_editorDragging && pointer.Result && pointer.ResultPos != _lastSelectionPointerPos)
                _audioUse?.PlayAudio(PlacedSound);
            _lastSelectionPointerPos = pointer.ResultPos;
            var place = TransformEntityPosToUIPos(true, _turnPlace ?? pointer.ResultPos);
            var room = OverCity.Rect;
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

    /// <summary>Starts the operation that places the chosen building, with the tiles that it covers in its current rotation.</summary>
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

    /// <summary>The point of the screen of the nearest free place; the given one if there is none.</summary>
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
        var building = m_System!.Build(card.Entity, m_InputSystem.EndPlace);
        _commonTipManger.ShowTip(building);
        if (building.IsDone)
            SetPointerEmpty();
        // It doesn't fit there. While the player can't pay for it, he still holds it.
        else if (_pointer!.Status == SelectionPointerStatus.None)
            ResetRect();
    }

    private ref float3 PositionOf(EntityNode* entity) => ref m_EntitySystem.Accessor.GetTranslation(entity)->Value;

    private void SetInvisible(EntityNode* building, bool isInvisible) =>
        m_EntitySystem.Accessor.GetStatus(building)->Set(ActorStatusType.Invisibility, isInvisible);
}
