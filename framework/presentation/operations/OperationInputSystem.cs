using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Navigation;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>What the player is aiming, for which entity, and where.</summary>
public struct OperationInputRequest
{
    public SelectionRequestStatus Status;
    public Operation Operation;
    public Entity Master;

    /// <summary>The target that was given at the start; empty for none.</summary>
    public Entity Target;

    /// <summary>The entity that is launched: a skill, an item or a card.</summary>
    public Entity Accessory;

    /// <summary>The ray from the camera through the pointer.</summary>
    public Ray Ray;

    /// <summary>The point where the ray meets height 0.</summary>
    public float3 RayHit;
    public float3 MasterPosition;
    public Quaternion MasterRotation;

    /// <summary>A direction, with the distance as w.</summary>
    public float4 Vector;
}

[Flags]
public enum OperationInputSystemOption
{
    /// <summary>Pauses the world while the player aims.</summary>
    PauseInputting = 1,
}

[RunsBehind(typeof(TiledMapSelectionSystemWrapper), typeof(PointerSelectionSystemWrapper))]
public class AccessoryUseInputSystemWrapper : CombatSystemWrapper<OperationInputSystem>, ICombatRuntimeTypeFilter
{
    public OperationInputSystemOption Option = OperationInputSystemOption.PauseInputting;

    /// <inheritdoc cref="OperationInputSystem.ReservedArea"/>
    public Rect ReservedArea = new(0, 0, 3000, 0);

    public bool HasOptions(OperationInputSystemOption option) => (Option & option) != 0;

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>
/// Lets the player aim and launch a skill, an item or a card with the pointer. The launch is requested in the same way as by units.
/// </summary>
/// <example><code>
/// var pointer = input.Begin(screenPoint, player, card, operation, default, showTiled: true);
/// input.SetPointer(screenPoint); // Whenever it moves.
/// pointer.Status = SelectionPointerStatus.Finished; // Or Cancel. EndPlace() does it at once, and says whether it happens.
/// </code></example>
public unsafe class OperationInputSystem : CombatSystem<AccessoryUseInputSystemWrapper>, IInputUpdate
{
    /// <summary>The frames from letting go to the launch.</summary>
    public const int DELAY_INPUT = 1;

    private const float MaxDistance = 1000;

    /// <summary>The squared distances to the master below which a point gives no direction.</summary>
    private const float Near = 0.1f, NearTarget = 0.01f;

    /// <summary>The component size below which a vector counts as zero.</summary>
    private const float Nothing = 0.0001f;

    /// <summary>The steps in which a point is moved back towards the master until it is on the ground.</summary>
    private const float StepBack = 0.1f;

    private readonly SelectionPointer _pointer = new();
    private OperationInputRequest* _request;
    private TargetSelectionSystem? _targets;
    private TiledMapSelectionSystem? _tiles;
    private FXSystem? _effects;
    private NavMeshQuery? _ground;
    private IndicatorContainer? _indicators;

    /// <summary>Whether the world may be paused meanwhile.</summary>
    public bool AllowPause { get; set; } = true;

    /// <summary>The part of the screen in pixels that is reserved for the interface. Over it, nothing is shown in the world.</summary>
    public Rect ReservedArea { get; set; }

    /// <summary>The current operation, or the last one.</summary>
    public ref readonly OperationInputRequest Request => ref *_request;

    private float3 MasterForward => Mathematics.Rotate(_request->MasterRotation, float3.UnitZ);

    /// <summary>Starts an operation at a point of the screen. Another one is cancelled. Null if the master doesn't exist.</summary>
    /// <param name="screenPoint">The point in pixels from the lower left corner.</param>
    /// <param name="master">The entity that acts.</param>
    /// <param name="accessory">The entity that will be launched.</param>
    /// <param name="usable">The settings for aiming.</param>
    /// <param name="target">The target that is given at the start, or none.</param>
    /// <param name="showTiled">Whether to mark all places where the tiles fit.</param>
    public ISelectionPointer? Begin(float2 screenPoint, Entity master,
        Entity accessory, in Operation usable, Entity target, bool showTiled)
    {
        Abandon();
        if (!Nodes.TryGet(master, out var node, EntityRequireLevel.NotDispose))
            return null;
        _pointer.Result = false;
        _request->Status = SelectionRequestStatus.Checking;
        _request->Accessory = accessory;
        _request->Operation = usable;
        _request->Master = master;
        _request->Target = target;
        Aim(screenPoint);
        Locate(node);
        if (_effects != null && usable.Indicator != 0)
        {
            _indicators = ConfigsManager.Instance.Read<IndicatorContainer>(usable.Indicator);
            _indicators?.Start(_effects, *_request);
        }
        switch (usable.Type)
        {
            case OperationType.Rect:
                _tiles?.BeginSelector(_request->Ray, usable.FitRequire, MaxDistance, showTiled);
                break;
            case OperationType.Target:
                _targets?.BeginSelector(_request->Ray, node, usable.Targeting.Filter, MaxDistance, selectIfHit: true);
                break;
        }
        _pointer.Status = SelectionPointerStatus.Reserved;
        _indicators?.SetVisible(!ReservedArea.Contains(screenPoint));
        if (AllowPause && data.HasOptions(OperationInputSystemOption.PauseInputting))
            World.Freeze(this);
        return _pointer;
    }

    public void SetPointer(float2 pos)
    {
        var isReserved = ReservedArea.Contains(pos);
        _pointer.Status = isReserved ? SelectionPointerStatus.Reserved : SelectionPointerStatus.Effected;
        _indicators?.SetVisible(!isReserved);
        Aim(pos);
        if (_request->Operation.Type == OperationType.Target)
            _targets?.UpdateSelector(_request->Ray);
        else if (_request->Operation.Type == OperationType.Rect)
            _tiles?.UpdateSelector(_request->Ray);
    }

    /// <summary>Updates the preview for the current point.</summary>
    public void UpdatePlace()
    {
        if (!Nodes.TryGet(_request->Master, out var master, EntityRequireLevel.NotDispose))
        {
            Abandon();
            return;
        }
        Locate(master);
        var result = false;
        var state = IndicatorState.Error;
        var (position, rotation) = (_request->RayHit, _request->MasterRotation);
        switch (_request->Operation.Type)
        {
            case OperationType.Free:
                result = true;
                break;
            case OperationType.Direction:
                _request->Vector = Towards(_request->RayHit, Near) with { W = 1 };
                result = true;
                break;
            case OperationType.Point:
                _request->Vector = Towards(_request->RayHit, Near);
                if (_request->Vector.W == 0)
                    state = IndicatorState.Correct;
                else
                    result = IsOnGround(1) && _request->Vector.W <= _request->Operation.MaxDistance;
                break;
            case OperationType.Target when _targets != null && _targets.Request->Result.Entity != Entity.Null:
                position = _targets.Request->Result.Position;
                result = true;
                break;
            case OperationType.Rect when _tiles is { } tiles && !tiles.Request->Result.Rect.IsEmpty:
                position = tiles.Request->Result.Bound.Center;
                rotation = Mathematics.AxisAngle(float3.UnitY, -MathF.PI / 2 * (int)tiles.Request->Result.Rect.Direction);
                result = true;
                break;
        }
        _pointer.Result = result;
        _pointer.ResultPos = position;
        _indicators?.OnStateChange(result ? IndicatorState.Correct : state, position, rotation, float3.One);
    }

    /// <summary>Launches the operation at the current point. False if this isn't possible.</summary>
    public bool EndPlace()
    {
        if (!Nodes.TryGet(_request->Accessory, out var accessory, EntityRequireLevel.NotDispose)
            || !Nodes.TryGet(_request->Master, out var master, EntityRequireLevel.MustAlive))
        {
            Abandon();
            return false;
        }
        var isLaunched = Launch(master, Accessor.GetInput(accessory));
        Stop();
        return isLaunched;
    }

    /// <summary>Updates the preview once more, and then leaves it as it is.</summary>
    public void StopUpdatePlace() => _request->Status = SelectionRequestStatus.Stopping;

    public void RestartUpdatePlace() => SetStatus(SelectionRequestStatus.Checking);

    /// <summary>Shows or hides the parts of the preview that are screens.</summary>
    public void UIIndicatorDisplay(bool display) => _indicators?.UIIndicatorDisplay(display);

    public void InputUpdate()
    {
        _ground ??= World.EntityManager.Has<NavMeshQueryComponent>(World.Singleton)
            ? World.EntityManager.GetManaged<NavMeshQueryComponent>(World.Singleton)?.Value : null;
        if (_request->Status == SelectionRequestStatus.None)
            return;
        switch (_pointer.Status)
        {
            case SelectionPointerStatus.Finished:
                EndPlace();
                break;
            case SelectionPointerStatus.Cancel:
                Abandon();
                break;
            case SelectionPointerStatus.Reserved or SelectionPointerStatus.Effected:
                UpdatePlace();
                if (_request->Status == SelectionRequestStatus.Stopping)
                    SetStatus(SelectionRequestStatus.None);
                break;
        }
    }

    protected override void OnCreate()
    {
        _request = NativeMemory.AllocateZeroed<OperationInputRequest>(1, AllocatorKind.Persistent);
        ReservedArea = data.ReservedArea;
        _targets = World.GetEcsSystem<TargetSelectionSystem>();
        _tiles = World.GetEcsSystem<TiledMapSelectionSystem>();
        _effects = World.GetEcsSystem<FXSystem>();
    }

    protected override void OnUpdate() { }

    protected override void OnDestroy()
    {
        _indicators?.StateFXEnd();
        _indicators?.End();
        NativeMemory.Free(_request, AllocatorKind.Persistent);
    }

    /// <summary>Requests the launch if the aim is valid.</summary>
    private bool Launch(EntityNode* master, LauncherInput* input)
    {
        Locate(master);
        var frame = Time.Frame + DELAY_INPUT;
        switch (_request->Operation.Type)
        {
            case OperationType.Free:
                input->Launch(master, frame, _request->Vector, default(EntityAbbr));
                return Show(true, _request->MasterPosition);
            case OperationType.Direction:
                if (!HasVector)
                    return Show(false, _request->MasterPosition);
                input->Launch(master, frame, _request->Vector, default(EntityAbbr));
                return Show(true, _request->MasterPosition);
            case OperationType.Point:
                if (!HasVector || _request->Vector.W > _request->Operation.MaxDistance || !FindGround())
                    return Show(false, _request->RayHit);
                input->Launch(master, frame, _request->Vector, default(EntityAbbr));
                return Show(true, _request->RayHit);
            case OperationType.Target:
                // The pointer may have moved since the last update.
                _targets?.InputUpdate();
                if (_targets == null || !Nodes.TryGet(_targets.Request->Result.Entity, out var target, EntityRequireLevel.NotDispose))
                    return Show(false, _request->RayHit);
                _request->Vector = Towards(Accessor.GetTranslation(target)->Value, NearTarget);
                input->Launch(master, frame, _request->Vector, target);
                return Show(true, _request->RayHit);
            case OperationType.Rect:
                _tiles?.InputUpdate();
                if (_tiles == null || _tiles.Request->Result.Rect.IsEmpty)
                    return Show(false, _request->RayHit);
                Log.Info("MapSelection {0}", _tiles.Request->Result.Rect);
                input->Launch(master, frame, _tiles.Request->Result.Rect, []);
                return Show(true, _tiles.Request->Result.Bound.Center);
            default:
                return false;
        }
    }

    private bool HasVector => MathF.Abs(_request->Vector.X) >= Nothing || MathF.Abs(_request->Vector.Y) >= Nothing
        || MathF.Abs(_request->Vector.Z) >= Nothing || MathF.Abs(_request->Vector.W) >= Nothing;

    private bool Show(bool isLaunched, float3 position)
    {
        var state = isLaunched ? IndicatorState.Succeed : IndicatorState.Failed;
        _indicators?.OnStateChange(state, position, _request->MasterRotation, float3.One);
        return isLaunched;
    }

    private void Aim(float2 screenPoint)
    {
        _pointer.Pointer = screenPoint;
        _request->Ray = CameraManager.Instance!.SteadyRayThrough(screenPoint);
        // A ray parallel to the ground never meets it.
        if (_request->Ray.Direction.Y != 0)
            _request->RayHit = CombatUtility.RayHit(_request->Ray, 0);
    }

    private void Locate(EntityNode* master)
    {
        _request->MasterPosition = Accessor.GetTranslation(master)->Value;
        _request->MasterRotation = Accessor.Get<Rotation>(master)->Value;
    }

    /// <summary>
    /// The direction from the master to a point, with the distance as w. If the point is too near, it is the master's own direction with
    /// 0.
    /// </summary>
    private float4 Towards(float3 point, float near)
    {
        var way = point - _request->MasterPosition;
        var distance = Mathematics.Length(way);
        return distance * distance < near ? new(MasterForward, 0) : new(way / distance, distance);
    }

    /// <summary>Whether there is ground at the aimed point, or within this distance on each axis.</summary>
    private bool IsOnGround(float near)
    {
        ref var pointing = ref _request->Operation.Pointing;
        if (!pointing.HasOptions(OperationPointingOptions.TerrainTest))
            return true;
        var point = _request->MasterPosition + _request->Vector.AsVector3() * _request->Vector.W;
        return _ground?.IsValid(_ground.MapLocation(point, new(near, 1, near), pointing.AgentType, pointing.AreaMask)) == true;
    }

    /// <summary>Moves the aimed point back towards the master until there is ground, if the settings allow it.</summary>
    private bool FindGround()
    {
        while (!IsOnGround(StepBack))
        {
            if (!_request->Operation.Pointing.AlwaysSucceed)
                return false;
            if (_request->Vector.W <= 0)
                return true;
            _request->Vector.W -= StepBack;
        }
        return true;
    }

    /// <summary>Cancels the operation.</summary>
    private void Abandon()
    {
        _indicators?.StateFXEnd();
        Stop();
    }

    /// <summary>Ends the operation, and resumes the world.</summary>
    private void Stop()
    {
        _indicators?.End();
        _indicators = null;
        if (_pointer.Status != SelectionPointerStatus.None && _request->Operation.Type == OperationType.Target)
            _targets?.EndSelector();
        if (_pointer.Status != SelectionPointerStatus.None && _request->Operation.Type == OperationType.Rect)
            _tiles?.EndSelector();
        _request->Status = SelectionRequestStatus.None;
        _pointer.Status = SelectionPointerStatus.None;
        World.Resume(this);
    }

    private void SetStatus(SelectionRequestStatus status)
    {
        _request->Status = status;
        if (_targets != null && _request->Operation.Type == OperationType.Target)
            _targets.Request->Status = status;
        if (_tiles != null && _request->Operation.Type == OperationType.Rect)
            _tiles.Request->Status = status;
    }
}
