using System.Runtime.CompilerServices;
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Input;
using Engine.Objects;
using Engine.Tests;

namespace Gallery.Tests.Canvas;

/// <summary>A window that shows screens as content writes them, with the styles and icons of the game.</summary>
public sealed class ScreenGallery : IDisposable
{
    private readonly Gallery _gallery;
    private readonly GameLooks _looks = new();

    public ScreenGallery(int width = 1920, int height = 1080)
    {
        TypeTable.Register(typeof(Framework.Ui.UiPanel).Assembly);
        _gallery = new(width, height);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        (camera.IsInterface, camera.IsOrthographic, camera.OrthographicSize) = (true, true, 7.2f);
        Canvas = new GameObject("Canvas").AddComponent<UiCanvas>();
        Canvas.Camera = camera;
        Canvas.GameObject.AddComponent<CanvasRaycaster>();
    }

    public UiCanvas Canvas { get; }

    public GameObject Show(string xml) => Lifetime.Instantiate(_looks.Read(xml, "gallery.xml"), Canvas.Transform);

    public void Run(int frames = 1) => _gallery.Run(frames);

    public void Tap(float x, float y) => Drag(x, y, x, y);

    /// <summary>From one place of the canvas to another, counted from the upper left corner.</summary>
    public void Drag(float x, float y, float toX, float toY, bool lift = true)
    {
        InputQueue.PutFinger(1, FromTop(x, y));
        Run();
        for (var part = 1; part <= 4; part++)
        {
            InputQueue.MoveFinger(1, FromTop(x + (toX - x) * part / 4, y + (toY - y) * part / 4));
            Run();
        }
        if (lift)
            InputQueue.LiftFinger(1);
        Run(2);
    }

    public void ShouldLookLike(string name, [CallerFilePath] string test = "") => _gallery.ShouldLookLike(name, test);

    public void Dispose()
    {
        InputQueue.LoseFocus();
        Run(2);
        _gallery.Dispose();
    }

    private float2 FromTop(float x, float y) => new float2(x, UiCanvas.ReferenceHeight - y) * Canvas.PixelsPerUnit;
}
