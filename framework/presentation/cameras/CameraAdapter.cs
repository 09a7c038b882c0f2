using Engine.Drawing;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;

namespace Framework.Presentation;

/// <summary>
/// Fits the view of a scene to every shape of screen, keeps it within the bounds of the world, and moves it by drags and pinches. The
/// scale is 1 for the designed view, and smaller when the camera is closer.
/// </summary>
public abstract class ScreenAdapter : Behaviour, ICameraController
{
    private const float Nothing = 0.0001f;

    private float2 _designWindowSize;
    private float2 _windowSize;
    private float2 _worldSize;
    private float _designAspect;

    /// <summary>The aspect ratio for which the view was last fitted.</summary>
    private float _fittedAspect;

    /// <summary>The scale at which this screen shows the designed view.</summary>
    private float _normalScale = 1;

    private float _currentScale = 1;

    /// <summary>The lowest and the highest visible x and y.</summary>
    private float2 _worldMin, _worldMax;
    private float2 _offset;

    /// <summary>The world units for a pixel of the designed window.</summary>
    private float _pixelScale;

    private Tween? _anim;
    private Camera? _targetEditor;

    /// <summary>The size in pixels of the window for which the scene was designed.</summary>
    public float2 DesignWindowAspect = new(1920, 1080);

    /// <summary>The size of the world in pixels of the designed window.</summary>
    public float2 WorldAspect = new(1920, 1080);

    public float2 ScaleRange = new(0.5f, 2);

    /// <summary>The scale above which a reset of the far view has an effect.</summary>
    public float ResetViewThreshold = 1;

    /// <summary>How the view is fitted: from 0 for the designed width to 1 for the height.</summary>
    public float m_Match;

    /// <summary>The narrowest aspect ratio at which the whole designed width is visible, however the view is fitted.</summary>
    public float NarrowestWhole = float.PositiveInfinity;

    /// <summary>How much of the height that narrow windows show beyond the designed one lies below it.</summary>
    public float ExtraBelow = 0.5f;

    /// <summary>The centre of the world, relative to the first view.</summary>
    public float2 WorldCenter;

    protected ICamera? Target { get; private set; }
    protected Camera? Own => _targetEditor;
    protected float3 InitialPosition { get; private set; }
    protected float FieldOfView => (Target?.FOV ?? _targetEditor?.FieldOfView ?? 0) * Mathematics.DegreesToRadians;

    /// <summary>The height of the view at scale 1, in world units.</summary>
    protected abstract float ViewHeight { get; }

    /// <summary>Whether the scale is fitted to the shape of the screen.</summary>
    protected abstract bool Adapts { get; }

    /// <summary>Whether authored scales are relative to the fitted one.</summary>
    protected abstract bool ScalesFromNormal { get; }

    private bool isAnim => _anim is { IsAlive: true };
    private float Aspect => Target?.Aspect ?? _targetEditor?.Aspect ?? 1;

    public void SetTarget(ICamera? camera) => Target = camera;

    public void SetScaleRange(float min, float max) => ScaleRange = new(min, max);

    public void Look(CameraTarget position) => throw new NotImplementedException();

    public void Follow(CameraTarget position) => throw new NotImplementedException();

    /// <summary>Moves the view by pixels of the screen, whose size may differ from that of the designed window.</summary>
    public void MoveView(float2 delta, bool rangeLimit)
    {
        if (MathF.Abs(delta.X) < Nothing && MathF.Abs(delta.Y) < Nothing)
            return;
        _offset -= delta * (DesignWindowAspect.Y / Display.Height * _pixelScale * _currentScale / _normalScale);
        if (rangeLimit)
            ClampOffset();
        Apply();
    }

    /// <summary>Changes the scale by a height in world units. A positive value moves closer.</summary>
    public void ScaleView(float delta)
    {
        if (MathF.Abs(delta) < Nothing || isAnim)
            return;
        var scale = _currentScale * (_windowSize.Y - delta) / _windowSize.Y;
        _currentScale = Mathematics.Max(Mathematics.Min(scale, ScaleRange.Y), ScaleRange.X);
        Refresh(limit: true);
    }

    public void SetCameraAnim(float time, EaseAlgorithm type, float start, float end)
    {
        var unit = ScalesFromNormal ? _normalScale : 1;
        if (!float.IsNaN(start))
            _currentScale = unit * start;
        Refresh(limit: true);
        Animate(time, type, float.IsNaN(end) ? _normalScale : unit * end, () => Refresh(limit: false));
    }

    public void ResetCameraView(CameraStateFilter state, float time, EaseAlgorithm type)
    {
        if (isAnim || state == CameraStateFilter.Far && _currentScale <= ResetViewThreshold)
            return;
        var from = _offset;
        Animate(time, type, _normalScale, part =>
        {
            _offset = from * (1 - part);
            Refresh(limit: true);
        });
    }

    /// <summary>Places the camera for a scale and the current offset, and returns its position.</summary>
    protected abstract float3 PlaceAt(float scale);

    protected override void OnCreated()
    {
        _targetEditor = GetComponent<Camera>();
        InitialPosition = Transform.Position;
        _designAspect = DesignWindowAspect.X / DesignWindowAspect.Y;
        _designWindowSize = new(ViewHeight * _designAspect, ViewHeight);
        _worldSize = _designWindowSize * WorldAspect / DesignWindowAspect;
        _worldMin = WorldCenter - _worldSize / 2;
        _worldMax = WorldCenter + _worldSize / 2;
        _pixelScale = _designWindowSize.Y / DesignWindowAspect.Y;
        Adapt();
    }

    /// <summary>The player may have changed the shape of the window.</summary>
    protected override void OnFrame()
    {
        if (Aspect != _fittedAspect)
            Adapt();
    }

    private void Adapt()
    {
        var before = _normalScale;
        _fittedAspect = Aspect;
        if (Adapts)
        {
            var width = _designWindowSize.X / (Aspect * ViewHeight);
            var fitted = width + m_Match * (_designWindowSize.Y / ViewHeight - width);
            _normalScale = MathF.Max(fitted, MathF.Min(width, _designAspect / NarrowestWhole));
        }
        // In this order the normal scale is met exactly. Rounded, the same window would later show other pixels at the edges of things.
        _currentScale = _currentScale / before * _normalScale;
        if (ScalesFromNormal)
        {
            ScaleRange *= _normalScale / before;
            ResetViewThreshold *= _normalScale / before;
        }
        Refresh(limit: true);
    }

    private void Animate(float time, EaseAlgorithm type, float goal, Action<float> step)
    {
        _anim?.Kill();
        // The normal scale follows the shape of the window, which may change meanwhile.
        var (from, to) = (_currentScale / _normalScale, goal / _normalScale);
        _anim = Tween.Run(0, 1, time, part =>
        {
            _currentScale = Mathematics.Lerp(from, to, part) * _normalScale;
            step(part);
        }).SetEase(type);
    }

    private void Animate(float time, EaseAlgorithm type, float goal, Action step) => Animate(time, type, goal, _ => step());

    private void Refresh(bool limit)
    {
        _windowSize = new float2(Aspect, 1) * (ViewHeight * _currentScale);
        if (limit)
            ClampOffset();
        Apply();
    }

    private void Apply()
    {
        var up = (Target?.Up ?? Transform.Up) * (_offset.Y - FindLowering());
        var place = PlaceAt(_currentScale) + up + (Target?.Right ?? Transform.Right) * _offset.X;
        if (Target != null)
            Target.Position = place;
        else if (_targetEditor != null)
            _targetEditor.Transform.Position = place;
    }

    /// <summary>How far the view is lowered. At the greatest scale it isn't, because the ground ends below it.</summary>
    private float FindLowering()
    {
        var lowering = MathF.Max(0, _normalScale - 1) * (ExtraBelow - 0.5f) * ViewHeight;
        if (_currentScale <= _normalScale)
            return lowering;
        return lowering * Mathematics.Clamp((ScaleRange.Y - _currentScale) / (ScaleRange.Y - _normalScale), 0, 1);
    }

    /// <summary>Limits the view to the edges of the world. On an axis on which the whole world is visible, the view is centred.</summary>
    private void ClampOffset()
    {
        var isWide = _windowSize.X >= _worldSize.X;
        var isHigh = _windowSize.Y >= _worldSize.Y;
        _offset = new(
            isWide ? 0 : Clamp(_offset.X, _worldMin.X, _worldMax.X, _windowSize.X),
            isHigh ? 0 : Clamp(_offset.Y, _worldMin.Y, _worldMax.Y, _windowSize.Y));
    }

    private static float Clamp(float middle, float lowest, float highest, float size) =>
        Mathematics.Clamp(middle, lowest + size / 2, highest - size / 2);
}

/// <summary>Fits the view of a perspective camera, which zooms by moving forwards.</summary>
public class CameraAdapter : ScreenAdapter
{
    private float3 _initialForward;

    /// <summary>The distance from the camera to the world at scale 1.</summary>
    public float DesignDistance = 100;

    protected override float ViewHeight => 2 * DesignDistance * MathF.Tan(FieldOfView / 2);
    protected override bool Adapts => Own is { IsOrthographic: false };
    protected override bool ScalesFromNormal => true;

    public void SetCameraOffsetAnim(float time, EaseAlgorithm type, float2 start, float2 end) => throw new NotImplementedException();

    protected override void OnCreated()
    {
        _initialForward = Transform.Forward;
        base.OnCreated();
    }

    protected override float3 PlaceAt(float scale) => InitialPosition + _initialForward * (DesignDistance * (1 - scale));
}

/// <summary>Fits the view of an orthographic camera, which zooms by changing its size.</summary>
public class CameraAdaptOrthographic : ScreenAdapter
{
    private float _initialOrthographicSize;

    /// <summary>The height of the view in world units, taken from the camera.</summary>
    public float DesignHeight;

    protected override float ViewHeight => DesignHeight;
    protected override bool Adapts => true;
    protected override bool ScalesFromNormal => false;

    protected override void OnCreated()
    {
        _initialOrthographicSize = GetComponent<Camera>()!.OrthographicSize;
        DesignHeight = 2 * _initialOrthographicSize;
        base.OnCreated();
    }

    protected override float3 PlaceAt(float scale)
    {
        if (Target != null)
            Target.OrthographicSize = _initialOrthographicSize * scale;
        else if (Own != null)
            Own.OrthographicSize = _initialOrthographicSize * scale;
        return InitialPosition;
    }
}
