using Engine.Machine;
using Engine.Maths;
using Framework.Ai;

namespace Framework.Presentation;

/// <summary>Moves the view by pixels of the screen, and brings it to another scale within a second.</summary>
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

/// <summary>Runs until the camera has had the time for its way.</summary>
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

/// <summary>Brings the view back to its normal scale and place.</summary>
public class CameraResetNode() : CameraReturnNode(Seconds)
{
    private const float Seconds = 2;

    protected override void Return(CameraManager camera) => camera.ResetCameraView(CameraStateFilter.All, Seconds, EaseAlgorithm.Quad_EaseOut);
}

/// <summary>Shows the world through the main virtual camera again.</summary>
public class ResetMainVirtualCameraNode() : CameraReturnNode(1)
{
    protected override void Return(CameraManager camera) => camera.CurState = WorldCameraState.Main;
}
