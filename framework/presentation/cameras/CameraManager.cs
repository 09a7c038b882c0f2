using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Engine.Sound;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>The virtual cameras of a world. Content uses these numbers.</summary>
public enum WorldCameraState
{
    Main = 0,
    CityNearFollow = 1,
    CityHeroControl = 2,
    CombatNearFollow = 3,
    CombatNearPos = 4,
    CameraState1 = 10,
    CameraState2 = 11,
    CameraState3 = 12,
    CameraState4 = 13,
}

/// <summary>The views that a reset affects.</summary>
public enum CameraStateFilter { Far, Near, All }

public record struct CameraTarget(float3 Position, Quaternion Rotation);

/// <summary>The main camera, as its controllers use it.</summary>
public interface ICamera
{
    float3 Up { get; }
    float3 Right { get; }
    float3 Position { get; set; }
    float3 Offset { get; set; }
    Quaternion Rotation { get; set; }

    /// <summary>The rotation from the axes of the screen to directions on the map.</summary>
    Quaternion ToWorld { get; }

    float FOV { get; set; }
    float Aspect { get; set; }
    float OrthographicSize { get; set; }
}

/// <summary>Moves, zooms and animates the view of a scene.</summary>
public interface ICameraController
{
    void SetTarget(ICamera? camera);
    void MoveView(float2 delta, bool rangeLimit);
    void ScaleView(float delta);
    void Look(CameraTarget position);
    void Follow(CameraTarget position);

    /// <summary>Animates the scale. If the start is NaN, the current scale is used; if the end is NaN, the normal one.</summary>
    void SetCameraAnim(float time, EaseAlgorithm type, float start, float end);

    void ResetCameraView(CameraStateFilter state, float time, EaseAlgorithm type);
    void SetScaleRange(float min, float max);
}

[Authored]
public class StateVirtualCamera
{
    public WorldCameraState State;
    public VirtualCamera VirtualCamera = null!;
}

/// <summary>
/// Controls the main camera, which shows the world. It stores the position of the view, adds shakes, and takes over the lens and the
/// controller of a scene's own camera.
/// </summary>
public class CameraManager : Behaviour, ICamera
{
    private const float Level = 0.0001f;

    /// <summary>The largest offset by all shakes together in units, and the shakes per second.</summary>
    private const float MostShake = 0.35f, ShakeRate = 18;

    /// <summary>World units of the view's height for each pixel of a pinch.</summary>
    private const float PinchSpeed = 4 / 60f;

    private readonly List<Camera> _vices = [];
    private readonly List<(float Strength, float Seconds, float Left)> _shakes = [];
    private XorShift _random = new(1);
    private float2 _shaken;
    private float _shakenFor;

    /// <summary>How far all shakes together move the view in this frame, and how far they have moved the camera.</summary>
    private float3 _swing, _swung;
    private Camera _camera = null!;
    private Quaternion _toWorldAxis;
    private float _toWorldAxisValueTime = float.MinValue;
    private ICameraController? _controller;
    private VirtualCamera _virtualCamera = null!;
    private VirtualCamera _curVirtualCamera = null!;
    private WorldCameraState _curState;

    public static CameraManager? Instance { get; private set; }

    public List<StateVirtualCamera> VirtualCameras = [];

    public Camera Camera => _camera;

    /// <summary>Whether the view can be moved and zoomed.</summary>
    public bool AllowChange { get; set; }

    public WorldCameraState CurState { get => _curState; set => SetState(value); }

    public float3 Up => Transform.Up;
    public float3 Right => Transform.Right;
    public float3 Position { get; set; }
    public float3 Offset { get; set; }
    public Quaternion Rotation { get; set; }
    public float FOV { get => _virtualCamera.Lens.FieldOfView; set => _virtualCamera.Lens.FieldOfView = value; }
    public float Aspect { get => _camera.Aspect; set => _camera.Aspect = value; }
    public float OrthographicSize { get => _virtualCamera.Lens.OrthographicSize; set => _virtualCamera.Lens.OrthographicSize = value; }

    public Quaternion ToWorld
    {
        get
        {
            if (_toWorldAxisValueTime >= DriverHelper.time)
                return _toWorldAxis;
            var forward = _camera.Transform.Forward;
            if (MathF.Abs(forward.Z) < Level)
                forward = _camera.Transform.Up;
            _toWorldAxis = Mathematics.LookRotation(Mathematics.Normalise(forward with { Y = 0 }), float3.UnitY);
            _toWorldAxisValueTime = DriverHelper.time;
            return _toWorldAxis;
        }
    }

    public void SetState(WorldCameraState state)
    {
        if (state == _curState || VirtualCameras.Find(entry => entry.State == state) is not { } found)
            return;
        _curVirtualCamera.Priority = 0;
        _curVirtualCamera = found.VirtualCamera;
        _curVirtualCamera.Priority = int.MaxValue;
        _curVirtualCamera.GameObject.SetActive(true);
        _curVirtualCamera.Follow = null;
        _curVirtualCamera.LookAt = null;
        _curState = state;
    }

    public void FollowAndLook(Transform? follow, Transform? look, WorldCameraState state)
    {
        SetState(state);
        _curVirtualCamera.Follow = follow;
        _curVirtualCamera.LookAt = look;
    }

    /// <summary>Takes over the view of a scene's camera.</summary>
    public void SetAsMain(Camera camera, ICameraController? controller)
    {
        Position = camera.Transform.Position;
        Rotation = camera.Transform.Rotation;
        _camera.IsOrthographic = camera.IsOrthographic;
        _virtualCamera.Lens = Lens.Of(camera);
        SetState(WorldCameraState.Main);
        foreach (var vice in _vices)
        {
            Lens.Of(camera).Fit(vice);
            vice.ClearColour = camera.ClearColour;
        }
        _controller?.SetTarget(null);
        _controller = controller;
        _controller?.SetTarget(this);
    }

    public void SetOffset(float3 value) => Offset = value;

    /// <summary>Shakes the view with decreasing strength. Several shakes add up.</summary>
    /// <param name="strength">The strength in units.</param>
    /// <param name="seconds">The duration in seconds.</param>
    public void Shake(float strength, float seconds)
    {
        if (strength > 0 && seconds > 0)
            _shakes.Add((strength, seconds, seconds));
    }

    /// <summary>The ray through a point of the screen as if nothing shook: a finger that is still means one place.</summary>
    public Ray SteadyRayThrough(float2 point)
    {
        var ray = _camera.RayThrough(point);
        return new(ray.Origin - _swung, ray.Direction);
    }

    public void MoveView(float2 delta, bool rangeLimit)
    {
        if (AllowChange && _curState == WorldCameraState.Main)
            _controller?.MoveView(delta, rangeLimit);
    }

    public void ScaleView(float delta)
    {
        if (AllowChange && _curState == WorldCameraState.Main)
            _controller?.ScaleView(delta);
    }

    /// <summary>Comes closer as two fingers part.</summary>
    /// <param name="distance">By how many pixels.</param>
    public void PinchView(float distance) => ScaleView(distance * PinchSpeed);

    public void SetScaleRange(float min, float max) => _controller?.SetScaleRange(min, max);

    public void SetCameraAnim(float time, EaseAlgorithm type, float start, float end) =>
        _controller?.SetCameraAnim(time, type, start, end);

    public void ResetCameraView(CameraStateFilter state, float time, EaseAlgorithm type) =>
        _controller?.ResetCameraView(state, time, type);

    protected override void OnCreated()
    {
        _camera = GetComponent<Camera>()!;
        _virtualCamera = VirtualCameras.Find(entry => entry.State == WorldCameraState.Main)?.VirtualCamera
            ?? throw new Exception("未配置主虚拟相机");
        _virtualCamera.Priority = int.MaxValue;
        _curVirtualCamera = _virtualCamera;
        for (var i = 0; i < Transform.ChildCount; i++)
        {
            if (Transform.GetChild(i).GetComponent<Camera>() is { } vice)
                _vices.Add(vice);
        }
        Instance = this;
        Position = Transform.Position;
        Rotation = Transform.Rotation;
        AllowChange = true;
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (Instance == this)
            Instance = null;
    }

    protected override void OnFrame()
    {
        var shaken = GetShaken(GameTime.Delta);
        _swing = Up * shaken.Y + Right * shaken.X;
        _virtualCamera.Transform.Position = Position + Offset + _swing;
        _virtualCamera.Transform.Rotation = Rotation;
    }

    /// <summary>Now the camera follows.</summary>
    protected override void OnLateFrame() => _swung = _swing;

    private float2 GetShaken(float delta)
    {
        var strength = 0f;
        for (var i = _shakes.Count - 1; i >= 0; i--)
        {
            var shake = _shakes[i];
            shake.Left -= delta;
            strength += shake.Strength * MathF.Max(0, shake.Left / shake.Seconds);
            if (shake.Left > 0)
                _shakes[i] = shake;
            else
                _shakes.RemoveAt(i);
        }
        _shakenFor += delta;
        if (_shakenFor >= 1 / ShakeRate)
        {
            _shakenFor = 0;
            _shaken = new float2(_random.NextFloat(), _random.NextFloat()) * 2 - float2.One;
        }
        return _shaken * MathF.Min(strength, MostShake);
    }
}

/// <summary>Passes the view of a scene's own camera on to the main camera, and disables that one.</summary>
public class AsMainCamera : Behaviour
{
    protected override void OnEnabled()
    {
        if (CameraManager.Instance is not { } manager)
            return;
        var camera = GetComponent<Camera>()!;
        camera.Enabled = false;
        manager.SetAsMain(camera, GetComponent<ICameraController>());
        Lifetime.DestroyNow(GetComponent<AudioListener>());
    }
}
