using Engine.Entities;
using Engine.Maths;
using Framework.Map;
using Framework.Presentation;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>A building from the moment when the player takes it up until he sets it down or puts it back.</summary>
public sealed unsafe class HeldBuilding
{
    /// <summary>The updates after which a moved building can be saved.</summary>
    private const int MoveTime = 3;

    private readonly CityMainSystem _city;
    private readonly OperationInputSystem _input;

    /// <summary>What is launched where the building is set down: its skill to move, or the card itself.</summary>
    private readonly EntityNode* _skill;

    /// <summary>The rotation before the move.</summary>
    private readonly Quaternion _oldRotation;

    /// <summary>The place before the first turn; null if the building has been dragged since.</summary>
    private float3? _turnPlace;

    /// <summary>Whether the player drags the building, and not the view.</summary>
    private bool _editorDragging;

    private float3 _lastSelectionPointerPos;

    private HeldBuilding(CityMainSystem city, EntityNode* building, EntityNode* skill, float3 place, Quaternion oldRotation)
    {
        _city = city;
        _input = city.World.GetEcsSystem<OperationInputSystem>()!;
        Building = building;
        _skill = skill;
        _oldRotation = oldRotation;
        Aim(place);
    }

    /// <summary>The building, or the card of a new one.</summary>
    public EntityNode* Building { get; }

    /// <summary>Aims at the tiles below the building, and knows whether it fits there.</summary>
    public SelectionPointer Pointer { get; private set; } = null!;

    public bool IsHeld => Pointer.Status is not (SelectionPointerStatus.None or SelectionPointerStatus.Cancel);

    /// <summary>The point of the ground that the player has aimed at.</summary>
    public float3 Ground => _input.Request.RayHit;

    /// <summary>The place of the buttons, which stay under the finger while the building is turned.</summary>
    public float3 ButtonPlace => _turnPlace ?? Pointer.ResultPos;

    /// <summary>Whether it is a new building.</summary>
    private bool _isCardCreate => _skill == Building;

    /// <summary>Lifts a building off its tiles. Null if it can't be moved.</summary>
    public static HeldBuilding? Take(CityMainSystem city, EntityNode* building)
    {
        var move = EntityNode.GetFirstFilterChild(building, CommonFilterUtil.JumpSkillFilter);
        if (!city.Nodes.TryGet(building->Entity, out _, EntityRequireLevel.NotDispose)
            || !city.Nodes.TryGet(move, out var skill, EntityRequireLevel.NotDispose)
            || !city.SetOccupierRectEmpty(building, out var place, out var rotation))
            return null;
        var held = new HeldBuilding(city, building, skill, place, rotation);
        held.SetInvisible(true);
        return held;
    }

    /// <summary>
    /// Takes up a new building, above a free place near a point of the screen where the player can see it. Null if there is no such type.
    /// </summary>
    public static HeldBuilding? TakeNew(CityMainSystem city, int type, float2 point)
    {
        var card = GetBuildCardByKey(city, type);
        if (card == null)
            return null;
        city.ResetRotation(card);
        var ground = CombatUtility.RayHit(CameraManager.Instance!.Camera.RayThrough(point), 0);
        var pattern = city.Accessor.GetOperational(card)->Operation.FitRequire;
        return new(city, card, card, FindPlace(city, pattern, ground) ?? ground, default);
    }

    /// <summary>Whether a point of the screen is near enough to the building to drag it.</summary>
    public bool DraggingCheck(float2 point) =>
        float2.Distance(point, ToScreen(Pointer.ResultPos)) <= _city.MainCityConfigs!.data.EditorDragingLimit;

    public void BeginDrag(float2 point)
    {
        _editorDragging = DraggingCheck(point);
        if (!_editorDragging)
            return;
        _turnPlace = null;
        _input.RestartUpdatePlace();
        _input.SetPointer(point);
    }

    /// <summary>Moves the building if the drag has begun at it. Otherwise it stays where it is, and the result is false.</summary>
    public bool Drag(float2 point)
    {
        if (_editorDragging)
            _input.SetPointer(point);
        else
            _input.StopUpdatePlace();
        return _editorDragging;
    }

    public void EndDrag(float2 point)
    {
        if (_editorDragging)
            _input.SetPointer(point);
        _editorDragging = false;
    }

    /// <summary>Keeps a moved building above its place. True if the player has just dragged it to another place where it fits.</summary>
    public bool Follow()
    {
        var place = Pointer.ResultPos;
        var hasMoved = _editorDragging && Pointer.Result && place != _lastSelectionPointerPos;
        _lastSelectionPointerPos = place;
        if (!_isCardCreate)
            _city.Accessor.GetTranslation(Building)->Value = place + new float3(0, BuildingIndicator.HoldHeight, 0);
        return hasMoved;
    }

    public void Turn()
    {
        _turnPlace ??= Pointer.ResultPos;
        _city.RotationEntity(Building, _isCardCreate, default, isReset: false);
        Aim(Ground);
    }

    /// <summary>
    /// Sets the building down, or puts it back if it doesn't fit. A new one is paid now, and needs a free worker: without, the player still
    /// holds it.
    /// </summary>
    public Outcome SetDown()
    {
        var outcome = _isCardCreate ? _city.Build(Building, _input.EndPlace) : _input.EndPlace() ? Outcome.Done() : Outcome.Refuse();
        if (!outcome.IsDone)
        {
            if (!IsHeld)
                PutBack();
        }
        else if (!_isCardCreate)
        {
            SetInvisible(false);
            _city.Accessor.Get<OldTileOccupier>(Building)->Rect = TiledRect.Empty;
            _city.CityDataSelectSystem.SetDirty(MoveTime);
        }
        return outcome;
    }

    /// <summary>Returns a moved building to its old place.</summary>
    public void PutBack()
    {
        if (_isCardCreate)
            _city.ResetRotation(Building);
        else
        {
            _city.ResetOccupierRect(Building, _oldRotation);
            SetInvisible(false);
        }
        _input.RestartUpdatePlace();
        Pointer.Status = SelectionPointerStatus.Cancel;
        _city.CityDataSelectSystem.SetDirty(MoveTime);
    }

    private static float2 ToScreen(float3 place)
    {
        var pixel = CameraManager.Instance!.Camera.WorldToScreen(place);
        return new(pixel.X, pixel.Y);
    }

    /// <summary>The nearest free place. If a building hides it, one farther ahead of that is chosen, as long as there is any.</summary>
    private static float3? FindPlace(CityMainSystem city, in TiledPattern pattern, float3 ground)
    {
        var ahead = CameraManager.Instance!.Camera.Transform.Forward with { Y = 0 };
        var step = Mathematics.Normalise(ahead) * -city.Map.TiledSize.Y;
        float3? nearest = null;
        for (var i = 0; i < city.Map.Cells.y; i++)
        {
            if (!city.Map.GetCanOccupierNearestTiled(pattern, ground + i * step, city.Nodes, city.Time.Frame, out var rect))
                break;
            var place = city.Map.BoundRect(rect).Center;
            if (IsSeen(city, place))
                return place;
            nearest ??= place;
        }
        return nearest;
    }

    private static bool IsSeen(CityMainSystem city, float3 place)
    {
        var sight = CameraManager.Instance!.Camera.RayThrough(ToScreen(place));
        return city.Pick(sight, selectIfHit: false, float3.Distance(sight.Origin, place)) == Entity.Null;
    }

    private static EntityNode* GetBuildCardByKey(CityMainSystem city, int type)
    {
        foreach (EntityNode* child in city.Nodes[city.MainPlayer]->Children)
        {
            if (child->Id == type && CommonFilterUtil.BuildCardFilter.Have(child->Classify))
                return child;
        }
        return null;
    }

    /// <summary>Aims at a place with the tiles that the building covers in its current rotation.</summary>
    private void Aim(float3 place)
    {
        var operation = _city.Accessor.GetOperational(_skill)->Operation;
        if (_city.Accessor.GetRotation(Building)->Value != CityBuildingRotation.Left)
            operation.FitRequire = operation.FitRequire.Rotate();
        var master = _isCardCreate ? _city.MainPlayer : Building->Entity;
        Pointer = (SelectionPointer)_input.Begin(ToScreen(place), master, _skill->Entity, operation, Building->Entity, showTiled: true)!;
    }

    private void SetInvisible(bool isInvisible) =>
        _city.Accessor.GetStatus(Building)->Set(ActorStatusType.Invisibility, isInvisible);
}
