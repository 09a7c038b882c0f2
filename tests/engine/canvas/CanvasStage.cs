/*
 * Sets up a camera, a canvas and a recording device, and lets a test place controls, queue input
 * and run frames by hand. Add hangs objects under the canvas; Tap, Drag and Press fill the static
 * input queue and run the frames that take it in.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Input;
using Engine.Objects;
using Engine.Tests.Objects;

namespace Engine.Tests.Canvas;

/// <summary>A canvas that a recorder draws instead of a window. Places are counted from the upper left corner of the parent.</summary>
public sealed class CanvasStage : Stage
{
    public CanvasStage(int width = 1920, int height = 1080)
    {
        Device.WindowSize = (width, height);
        Display.Resize(width, height);
        Pipeline.Start(Device);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsInterface = true;
        camera.IsOrthographic = true;
        camera.OrthographicSize = 7.2f;
        Canvas = new GameObject("Canvas").AddComponent<UiCanvas>();
        Canvas.Camera = camera;
        Canvas.GameObject.AddComponent<CanvasRaycaster>();
    }

    public RecordingDevice Device { get; } = new();
    public UiCanvas Canvas { get; }

    public void Run(int frames = 1)
    {
        for (var i = 0; i < frames; i++)
        {
            // Draws are dropped before each frame, so after Run the device holds those of the last
            // frame alone.
            Device.Forget();
            RunFrame();
        }
    }

    public T Add<T>(float x, float y, float width, float height, Component? parent = null) where T : Component, new()
    {
        var rect = new GameObject(typeof(T).Name, (parent ?? Canvas).GameObject).AddComponent<RectTransform>();
        rect.AnchorMin = rect.AnchorMax = rect.Pivot = new(0, 1);
        rect.AnchoredPosition = new(x, -y);
        rect.SizeDelta = new(width, height);
        // A RectTransform is already there when T asks for one; any other component is added
        // beside it.
        return rect as T ?? rect.GameObject.AddComponent<T>();
    }

    /// <summary>A finger that comes and goes, frame by frame.</summary>
    public void Tap(float x, float y) => Drag(x, y, x, y);

    /// <summary>
    /// Without lift the third frame still runs, and finger 1 stays down.
    /// </summary>
    public void Drag(float x, float y, float toX, float toY, bool lift = true)
    {
        InputQueue.PutFinger(1, FromTop(x, y));
        RunFrame();
        InputQueue.MoveFinger(1, FromTop(toX, toY));
        RunFrame();
        if (lift)
            InputQueue.LiftFinger(1);
        RunFrame();
    }

    public void Press(Key key, Key with = Key.None)
    {
        InputQueue.Press(with);
        InputQueue.Press(key);
        InputQueue.Release(key);
        InputQueue.Release(with);
        RunFrame();
    }

    public override void Dispose()
    {
        Pipeline.Stop();
        // The input queue outlives the stage and a test may end with a finger down, so the loss of
        // focus gets a frame before the base is disposed.
        InputQueue.LoseFocus();
        RunFrame();
        base.Dispose();
    }

    /// <summary>
    /// Input counts pixels from the lower left: at 1080 high and one pixel a unit, (50, 50) becomes
    /// (50, 1030).
    /// </summary>
    private float2 FromTop(float x, float y) => new float2(x, Canvas.RectTransform.Rect.Height - y) * Canvas.PixelsPerUnit;
}
