using System.Runtime.CompilerServices;
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Input;
using Engine.Objects;

namespace Gallery.Tests.Canvas;

/// <summary>A window that shows screens as content writes them, with the styles and icons of the game.</summary>
public sealed class ScreenGallery : IAssetResolver, IDisposable
{
    private static readonly string Content = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content"));

    private readonly Gallery _gallery;
    private readonly Dictionary<string, EngineObject> _assets = [];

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

    public GameObject Show(string xml)
    {
        var kind = AssetKind.Find(".xml")!;
        var template = (GameObject)kind.Create(kind.Prepare(System.Text.Encoding.UTF8.GetBytes(xml), "gallery.xml"), this);
        return Lifetime.Instantiate(template, Canvas.Transform);
    }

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

    public string FindGuid(AuthoredValue reference) => reference.Text;

    public EngineObject? Find(AuthoredValue reference, Type type)
    {
        var name = reference.Text;
        if (name.Length == 0)
            return null;
        if (_assets.TryGetValue(name, out var asset))
            return asset;
        var file = name.StartsWith("icon/", StringComparison.Ordinal) ? $"icons/{name[5..]}.svg" : $"styles/{name}.styles";
        var kind = AssetKind.Find(Path.GetExtension(file))!;
        asset = kind.Create(kind.Prepare(File.ReadAllBytes(Path.Combine(Content, file)), file), this);
        _assets.Add(name, asset);
        return asset;
    }

    public void Dispose()
    {
        InputQueue.LoseFocus();
        Run(2);
        _gallery.Dispose();
    }

    private float2 FromTop(float x, float y) => new float2(x, UiCanvas.ReferenceHeight - y) * Canvas.PixelsPerUnit;
}
