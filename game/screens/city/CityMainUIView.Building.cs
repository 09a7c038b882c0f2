using Engine.Canvas;
using Engine.Entities;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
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
    private ActorBodySystem _actorBodySystem = null!;

    /// <summary>Drags the building that the player places; null if there is none.</summary>
    private BuildingDrag? _drag;

    /// <summary>The open tip; null if there is none.</summary>
    private CityBuildTipMountView? _cityBuildTipMountView;

    /// <summary>The building that the open tip belongs to.</summary>
    private Entity _tipBuilding;

    /// <summary>Aims at the ground for the building that is being placed; null if there is none.</summary>
    public ISelectionPointer? Pointer => SelectionPointer;

    /// <inheritdoc cref="Pointer"/>
    public SelectionPointer? SelectionPointer => _drag?.Held.Pointer;

    private CityUIMode _curUIMode => _drag == null ? CityUIMode.Normal : CityUIMode.EditorCity;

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
        if (HeldBuilding.Take(m_System!, (item ?? _curSelectBuild)!.Entity) is not { } held)
            return;
        // The end of a long press is no tap beside the building.
        _drag = new(held, _camera, isPressed: !openEditor);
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
        if (HeldBuilding.TakeNew(m_System, typeId, new(x, y)) is not { } held)
            return false;
        _drag = new(held, _camera, isPressed: false);
        _drag.ShowWhole();
        ShowCityBuildTipMountView(held.Building, CityBuildTipMoutType.Editor, move: false);
        UIEventSystemExtend.Broadcast(CityItemsShow, 0);
        return true;
    }

    /// <summary>Turns the building that is being placed.</summary>
    public void Rotate() => _drag?.Held.Turn();

    /// <summary>Cancels the placement.</summary>
    public void ResetRect()
    {
        if (_drag == null)
            return;
        _drag.Held.PutBack();
        SetPointerEmpty();
    }

    /// <summary>Confirms the placement.</summary>
    public void SetRect()
    {
        if (_drag is not { Held: var held })
            return;
        _commonTipManger.ShowTip(held.SetDown());
        if (!held.IsHeld)
            SetPointerEmpty();
    }

    public void SetPointerEmpty()
    {
        if (m_System != null)
            _camera.Stop();
        _drag = null;
        Deselect();
    }

    /// <summary>The space of the overlays over the city.</summary>
    internal RectTransform OverCity => (RectTransform)m_MainCityBuildTipMount.Transform!.Parent!;

    private void HideTipMount()
    {
        if (_cityBuildTipMountView == null)
            return;
        _cityBuildTipMountView = null;
        UIHelper.Hide(Context, UIDefines.CityBuildTipMount);
    }

    /// <summary>Keeps the tip at its building.</summary>
    private void FollowBuilding()
    {
        var tip = m_MainCityBuildTipMount.Transform!;
        if (_drag is { Held: var held })
        {
            if (held.Follow())
                _audioUse?.PlayAudio(PlacedSound);
            tip.LocalPosition = BuildingDrag.PlaceButtons(TransformEntityPosToUIPos(true, held.ButtonPlace), OverCity.Rect);
        }
        else if (m_EntitySystem.Nodes.TryGet(_tipBuilding, out var building, EntityRequireLevel.NotDispose))
            tip.LocalPosition = TransformEntityPosToUIPos(true, PositionOf(building));
    }

    private ref float3 PositionOf(EntityNode* entity) => ref m_EntitySystem.Accessor.GetTranslation(entity)->Value;
}
