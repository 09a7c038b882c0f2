using Engine.Canvas;
using Engine.Drawing;
using Engine.Motion;
using Framework.Map;
using Framework.Presentation;
using Framework.Ui;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Moves the view over the city: it follows one finger, zooms between two, and goes by itself to where a place is far enough from the edges
/// of the screen.
/// </summary>
internal sealed class CityCamera(MapCameraConfigWrapper config)
{
    /// <summary>The height of the panels at the lower edge with a gap, in units of the interface.</summary>
    public const float LowerRow = 168;

    /// <summary>The duration of a short movement in seconds.</summary>
    private const float ShortTime = 0.25f;

    /// <summary>The least distances of a chosen building to the edges of the screen, in units of the interface.</summary>
    private static readonly float2 Offset = new(160, 260);

    private Tween? _movement;
    private bool isDoubleBeginTouch;

    /// <summary>Whether the view has followed the finger that was last put down.</summary>
    public bool HasFollowed { get; private set; }

    /// <summary>Whether two fingers zoom.</summary>
    public bool IsPinched => isDoubleBeginTouch;

    private static Camera Sight => CameraManager.Instance!.Camera;

    /// <summary>Comes near from afar, when the city opens.</summary>
    public void Arrive() =>
        CameraManager.Instance!.SetCameraAnim(config.startAnimTime, config.easeType, config.startFarDistance, config.initFarDistance);

    /// <summary>Stands still under a finger that is put down.</summary>
    public void Hold()
    {
        Stop();
        HasFollowed = false;
    }

    /// <summary>Follows a finger, unless there are two.</summary>
    public void Follow(PointerEventData finger)
    {
        HasFollowed = true;
        if (!isDoubleBeginTouch)
            CameraManager.Instance!.MoveView(finger.Delta, rangeLimit: true);
    }

    /// <summary>Zooms between two fingers.</summary>
    public void Pinch(UiDoubleTouchEventType type, float distance)
    {
        isDoubleBeginTouch = type != UiDoubleTouchEventType.EndDoubleTouch;
        if (type == UiDoubleTouchEventType.DoubleTouchDragging)
            CameraManager.Instance!.PinchView(distance);
        else if (type == UiDoubleTouchEventType.EndDoubleTouch)
            CameraManager.Instance!.ResetCameraView(CameraStateFilter.Far, config.resetTime, config.resetEaseType);
    }

    /// <summary>Goes as far as needed to show a place well.</summary>
    /// <param name="place">The place in the world.</param>
    /// <param name="below">The height of what hangs below the place on the screen, in units of the interface.</param>
    /// <param name="callback">Called when the view has arrived.</param>
    public void Approach(float3 place, float below, Action? callback = null)
    {
        Stop();
        var way = FindWay(place, below);
        if (way == default)
        {
            callback?.Invoke();
            return;
        }
        MoveView(way, ShortTime);
        if (callback != null)
            _movement!.OnComplete(callback);
    }

    /// <summary>Goes until a place is in the middle of the view.</summary>
    public void Center(float3 place)
    {
        Stop();
        var pixel = Sight.WorldToScreen(place);
        var size = new float2(Display.Width, Display.Height);
        var way = new float2(pixel.X, pixel.Y) - size / 2;
        MoveView(way, way.Length() / size.X);
    }

    public void Stop() => _movement?.Kill();

    private void MoveView(float2 way, float seconds)
    {
        var gone = 0f;
        _movement = Tween.Run(0, 1, seconds, part =>
        {
            CameraManager.Instance!.MoveView(-way * (part - gone), rangeLimit: true);
            gone = part;
        });
    }

    /// <summary>The distance in pixels by which a place must move on the screen to be far enough from the edges.</summary>
    private static float2 FindWay(float3 place, float below)
    {
        var pixel = Sight.WorldToScreen(place);
        var unit = UiRoot.Instance!.RootCanvas.PixelsPerUnit;
        var margin = Offset * unit;
        var bottom = MathF.Max(Offset.Y, below + LowerRow) * unit;
        return new(
            Overhang(pixel.X, margin.X, margin.X, Display.Width),
            Overhang(pixel.Y, bottom, margin.Y, Display.Height));
    }

    private static float Overhang(float place, float low, float high, float size) =>
        place > size / 2 ? MathF.Max(place + high - size, 0) : MathF.Min(place - low, 0);
}
