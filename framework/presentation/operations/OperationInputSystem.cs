using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Navigation;
using Engine.Objects;
using Framework.Assets;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>What the player aims, for whom, and where to.</summary>
public struct OperationInputRequest
{
    public SelectionRequestStatus Status;
    public Operation Operation;
    public Entity Master;

    /// <summary>For whom it is meant from the start; perhaps nobody.</summary>
    public Entity Target;

    /// <summary>The skill, item or card that is launched.</summary>
    public Entity Accessory;

    /// <summary>From the eye through the pointer.</summary>
    public Ray Ray;

    /// <summary>Where the ray meets height 0.</summary>
    public float3 RayHit;
    public float3 MasterPosition;
    public Quaternion MasterRotation;

    /// <summary>A direction, and how far that way.</summary>
    public float4 Vector;
}

[Flags]
public enum OperationInputSystemOption
{
    /// <summary>The world stands still while the player aims.</summary>
    PauseInputting = 1,
}

/// <summary>Belongs behind the systems that find what lies under the pointer.</summary>
public class AccessoryUseInputSystemWrapper : CombatSystemWrapper<OperationInputSystem>, ICombatRuntimeTypeFilter
{
    public OperationInputSystemOption Option = OperationInputSystemOption.PauseInputting;

    /// <inheritdoc cref="OperationInputSystem.ReservedArea"/>
    public Rect ReservedArea = new(0, 0, 3000, 0);

    public bool HasOptions(OperationInputSystemOption option) => (Option & option) != 0;

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>
/// The player's hand in a world: he takes a skill, an item or a card, aims it with the pointer and lets go. Then it is asked to launch, as
/// units ask their own skills.
/// </summary>
/// <example><code>
/// var pointer = input.Begin(screenPoint, player, card, operation, default, showTiled: true);
/// input.SetPointer(screenPoint); // Whenever it moves.
/// pointer.Status = SelectionPointerStatus.Finished; // Or Cancel. EndPlace() does it at once, and says whether it happens.
/// </code></example>
public unsafe class OperationInputSystem : CombatSystem<AccessoryUseInputSystemWrapper>, IInputUpdate
{
    /// <summary>Frames from letting go to the launch.</summary>
    public const int DELAY_INPUT = 1;

    private const float MaxDistance = 1000;

    /// <summary>Nearer than that to the master, squared, a point gives no direction.</summary>
    private const float Near = 0.1f, NearTarget = 0.01f;

    /// <summary>Where no number of a vector is farther from 0, there is none.</summary>
    private const float Nothing = 0.0001f;

    /// <summary>By how much a point goes back towards the master until it lies on the ground.</summary>
    private const float StepBack = 0.1f;

    private readonly SelectionPointer _pointer = new();
    private OperationInputRequest* _request;
    private TargetSelectionSystem? _targets;
    private TiledMapSelectionSystem? _tiles;
    private FXSystem? _effects;
    private NavMeshQuery? _ground;
    private IndicatorContainer? _indicators;
    private float originSpeed = 1;
    private bool _isPausing;

    /// <summary>Whether the world may stand still meanwhile.</summary>
    public bool AllowPause { get; set; } = true;

    /// <summary>The part of the screen, in pixels, over which nothing is shown in the world.</summary>
    public Rect ReservedArea { get; set; }

    /// <summary>What is aimed now, or was last.</summary>
    public ref readonly OperationInputRequest Request => ref *_request;

    private float3 MasterForward => Mathematics.Rotate(_request->MasterRotation, float3.UnitZ);

    /// <summary>Takes something up at a point of the screen, in place of whatever the player had. Null when the master is gone.</summary>
    /// <param name="screenPoint">Pixels from the lower left corner.</param>
    /// <param name="master">Who acts.</param>
    /// <param name="accessory">What is launched in the end.</param>
    /// <param name="usable">How it is aimed.</param>
    /// <param name="target">For whom it is meant from the start, or nobody.</param>
    /// <param name="showTiled">Marks all places where it fits.</param>
    public ISelectionPointer? Begin(float2 screenPoint, Entity master, Entity accessory, in Operation usable, Entity target, bool showTiled)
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
        Pause();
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

    /// <summary>Shows what would happen here.</summary>
    public void UpdatePlace()
    {
        if (!Nodes.TryGet(_request->Master, out var master, EntityRequireLevel.NotDispose))
        {
            Abandon();
            return;
        }
        Locate(master);
        var (result, state) = (false, IndicatorState.Error);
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

    /// <summary>Lets go. False when nothing comes of it.</summary>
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

    /// <summary>Leaves what is shown as it is, after one more look.</summary>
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

    /// <summary>Asks for the launch, if the choice will do.</summary>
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
                // The pointer may have moved since the last look.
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
        _request->Ray = CameraManager.Instance!.Camera.RayThrough(screenPoint);
        // Along the ground it meets it nowhere.
        if (_request->Ray.Direction.Y != 0)
            _request->RayHit = CombatUtility.RayHit(_request->Ray, 0);
    }

    private void Locate(EntityNode* master)
    {
        _request->MasterPosition = Accessor.GetTranslation(master)->Value;
        _request->MasterRotation = Accessor.Get<Rotation>(master)->Value;
    }

    /// <summary>The direction from the master to a point, and how far it is; where he looks, and 0, if that is too near.</summary>
    private float4 Towards(float3 point, float near)
    {
        var way = point - _request->MasterPosition;
        var distance = Mathematics.Length(way);
        return distance * distance < near ? new(MasterForward, 0) : new(way / distance, distance);
    }

    /// <summary>Whether there is ground at the point that is aimed at, or so near to it on each side.</summary>
    private bool IsOnGround(float near)
    {
        ref var pointing = ref _request->Operation.Pointing;
        if (!pointing.HasOptions(OperationPointingOptions.TerrainTest))
            return true;
        var point = _request->MasterPosition + _request->Vector.AsVector3() * _request->Vector.W;
        return _ground?.IsValid(_ground.MapLocation(point, new(near, 1, near), pointing.AgentType, pointing.AreaMask)) == true;
    }

    /// <summary>Goes back towards the master until there is ground, if the operation always succeeds.</summary>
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

    /// <summary>Puts back what the player has, as though he had never taken it up.</summary>
    private void Abandon()
    {
        _indicators?.StateFXEnd();
        Stop();
    }

    /// <summary>Ends what is under way, and lets the world go on.</summary>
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
        if (_isPausing && World.PlaySpeed == 0)
            World.PlaySpeed = originSpeed;
        _isPausing = false;
    }

    private void Pause()
    {
        if (!AllowPause || !data.HasOptions(OperationInputSystemOption.PauseInputting))
            return;
        originSpeed = World.PlaySpeed;
        World.PlaySpeed = 0;
        _isPausing = true;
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
