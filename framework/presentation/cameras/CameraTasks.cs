using Engine.Machine;
using Engine.Maths;
using Framework.Ai;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Moves the view by pixels of the screen, and changes its scale within a second.</summary>
public class CameraMoveNode : MonoBehaviorNode
{
    public SharedVector2 CameraMoveOffsetDelta = new();
    public SharedFloat CameraScale = new();

    public override void OnStart() => CameraManager.Instance!.SetCameraAnim(1, EaseAlgorithm.Quad_EaseIn, float.NaN, CameraScale.Value);

    public override TaskReturn OnUpdate()
    {
        CameraManager.Instance!.MoveView(CameraMoveOffsetDelta.Value, rangeLimit: true);
        return TaskReturn.Success;
    }
}

/// <summary>Starts a movement of the camera, and waits for its duration.</summary>
public abstract class CameraReturnNode(float seconds) : MonoBehaviorNode
{
    [NonSerialized] private float _start;

    public override void OnStart()
    {
        _start = GameTime.Time;
        Return(CameraManager.Instance!);
    }

    public override TaskReturn OnUpdate() => GameTime.Time - _start > seconds ? TaskReturn.Success : TaskReturn.Running;

    protected abstract void Return(CameraManager camera);
}

/// <summary>Returns the view to its normal scale and position.</summary>
public class CameraResetNode() : CameraReturnNode(Seconds)
{
    private const float Seconds = 2;

    protected override void Return(CameraManager camera) =>
        camera.ResetCameraView(CameraStateFilter.All, Seconds, EaseAlgorithm.Quad_EaseOut);
}

/// <summary>Switches back to the main virtual camera.</summary>
public class ResetMainVirtualCameraNode() : CameraReturnNode(1)
{
    protected override void Return(CameraManager camera) => camera.CurState = WorldCameraState.Main;
}

/// <summary>Keeps an entity in the centre of the view, until it has stood still for a while.</summary>
public unsafe class CameraFollowNode : EntityTask
{
    private const float LongestStepSq = 1;

    /// <summary>The seconds for which the entity must stand still.</summary>
    private const float StandingTime = 0.5f;

    public SharedFloat CameraScale = new() { Value = 1 };

    /// <summary>The seconds until the scale is reached and the entity is centred.</summary>
    public SharedFloat CameraScaleTime = new() { Value = 1 };

    /// <summary>The movement in pixels of the screen below which the entity counts as standing.</summary>
    public SharedFloat CameraUIOffset = new() { Value = 2.5f };

    [NonSerialized] private float3 _place;
    [NonSerialized] private float2 _screenPlace;
    [NonSerialized] private float _standing;
    [NonSerialized] private float _moving;

    public override void OnStart()
    {
        CameraManager.Instance!.SetCameraAnim(CameraScaleTime.Value, EaseAlgorithm.Quad_EaseIn, float.NaN, CameraScale.Value);
        _screenPlace = default;
        _moving = 0;
    }

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var translation = call.Native.Accessor.GetTranslation(call.Native.GetEntity(Entity), safety: true);
        if (translation == null)
            return TaskReturn.Failure;
        var manager = CameraManager.Instance!;
        var place = translation->Value;
        var seen = manager.Camera.WorldToScreen(place);
        var screenPlace = new float2(seen.X, seen.Y);
        if (float3.DistanceSquared(place, _place) > LongestStepSq || float2.Distance(screenPlace, _screenPlace) > CameraUIOffset.Value)
        {
            _standing = 0;
            _place = place;
            _screenPlace = screenPlace;
        }
        else if (_standing >= StandingTime && _moving >= CameraScaleTime.Value)
            return TaskReturn.Success;
        else
            _standing += GameTime.Delta;

        _moving += GameTime.Delta;
        var part = _moving < CameraScaleTime.Value ? _moving / CameraScaleTime.Value : 1;
        var middle = new float2(manager.Camera.PixelWidth, manager.Camera.PixelHeight) * 0.5f;
        manager.MoveView((middle - screenPlace) * part, rangeLimit: false);
        return TaskReturn.Running;
    }
}

/// <summary>Makes a virtual camera follow an entity whose model has game objects of its own.</summary>
public unsafe class CameraFollowByVirtualCameraNode : EntityTask
{
    public WorldCameraState State;

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var entity = call.Native.GetEntity(Entity);
        if (entity == null)
            return TaskReturn.Failure;
        var body = world.GetEcsSystem<ActorBodySystem>()?.FindBody(entity->Entity.Index);
        if (call.Native.Accessor.GetTranslation(entity, safety: true) == null
            || body?.Appearance?.Appearance is not CommonAppearance appearance)
            return TaskReturn.Failure;
        CameraManager.Instance!.FollowAndLook(appearance.Asset.Transform, null, State);
        return TaskReturn.Success;
    }
}

/// <summary>Waits until the view has hardly moved for a moment.</summary>
public class WaitCameraStopNode : MonoBehaviorNode
{
    private const float LargestZoom = 0.1f;

    /// <summary>The movement in units that is ignored.</summary>
    public float CameraMoveOffsetDelta = 2;

    /// <summary>The length of the moment in seconds.</summary>
    public float CameraMoveTimeDelta = 0.1f;

    [NonSerialized] private float _curTime;
    [NonSerialized] private float3 _curPos;
    [NonSerialized] private float _curOrthographicSize;

    public override void OnStart()
    {
        var camera = CameraManager.Instance!;
        _curTime = GameTime.Time;
        _curPos = camera.Position;
        _curOrthographicSize = camera.OrthographicSize;
    }

    public override TaskReturn OnUpdate()
    {
        if (GameTime.Time - _curTime < CameraMoveTimeDelta)
            return TaskReturn.Running;
        var camera = CameraManager.Instance!;
        var hasZoomed = camera.Camera.IsOrthographic && MathF.Abs(camera.OrthographicSize - _curOrthographicSize) > LargestZoom;
        if (float3.Distance(camera.Position, _curPos) <= CameraMoveOffsetDelta && !hasZoomed)
            return TaskReturn.Success;
        OnStart();
        return TaskReturn.Running;
    }
}
