using Engine.Drawing;
using Engine.Motion;
using Framework.Presentation;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Moves the view over the city until a place is far enough from the edges of the screen.</summary>
internal sealed class Approach
{
    /// <summary>The height of the panels at the lower edge with a gap, in units of the interface.</summary>
    public const float LowerRow = 168;

    /// <summary>The duration of a short movement in seconds.</summary>
    private const float ShortTime = 0.25f;

    /// <summary>The least distances of a chosen building to the edges of the screen, in units of the interface.</summary>
    private static readonly float2 Offset = new(160, 260);

    private Tween? _movement;

    private static Camera Sight => CameraManager.Instance!.Camera;

    /// <param name="place">The place in the world.</param>
    /// <param name="below">The height of what hangs below the place on the screen, in units of the interface.</param>
    /// <param name="callback">Called when the view has arrived.</param>
    public void Begin(float3 place, float below, Action? callback = null)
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

    /// <summary>Moves the view until a place is in its middle.</summary>
    public void BeginCenter(float3 place)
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
