/*
 * Wraps a Gallery with an orthographic interface camera and a canvas on which markup is shown.
 * Show lets the looks turn XML into a template and instantiates it under the canvas; AddPortrait
 * adds sprites to the same looks, so it comes before the Show that uses them. Input goes through
 * the static InputQueue and takes effect as frames run, which is why Drag runs frames between its
 * steps.
 */
using System.Runtime.CompilerServices;
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Input;
using Engine.Maths;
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
        ContentAssembly.Register(typeof(Framework.Ui.UiPanel).Assembly);
        _gallery = new(width, height);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsInterface = true;
        camera.IsOrthographic = true;
        camera.OrthographicSize = 7.2f;
        Canvas = new GameObject("Canvas").AddComponent<UiCanvas>();
        Canvas.Camera = camera;
        Canvas.GameObject.AddComponent<CanvasRaycaster>();
    }

    public UiCanvas Canvas { get; }

    public GameObject Show(string xml) => Lifetime.Instantiate(_looks.Read(xml, "gallery.xml"), Canvas.Transform);

    /// <summary>Takes a picture of a model, which screens find under "model-width".</summary>
    public void AddPortrait(string model, int width, int height, float zoom = 0.9f, float middle = 0)
    {
        var camera = new GameObject("Photographer").AddComponent<Camera>();
        camera.Target = new(width, height, depthBits: 24);
        camera.IsOrthographic = true;
        camera.OrthographicSize = 1;
        camera.ClearColour = default;
        camera.Transform.Rotation = Mathematics.FromEuler(new(25, -30, 0));
        camera.Transform.Position = camera.Transform.Forward * -40;
        var thing = Shelf.Put(model);
        thing.Transform.Rotation = Mathematics.FromEuler(new(0, 180, 0));
        // The box is 2 * zoom high and as wide as the picture's aspect makes it. For 316 by 270 at
        // 0.9 that is about 2.11 by 1.8.
        Shelf.Fit(thing, camera, new(0, middle), new float2(camera.Aspect, 1) * (2 * zoom));
        // One frame draws the model into the target. Model and camera then go at once, so that
        // later frames don't draw them, while the sprite keeps the target.
        _gallery.Run();
        Lifetime.DestroyNow(thing);
        Lifetime.DestroyNow(camera.GameObject);
        _looks.Add($"{model}-{width}", new Sprite(camera.Target));
    }

    public void Run(int frames = 1) => _gallery.Run(frames);

    public void Tap(float x, float y) => Drag(x, y, x, y);

    /// <summary>From one place of the canvas to another, counted from the upper left corner.</summary>
    public void Drag(float x, float y, float toX, float toY, bool lift = true)
    {
        InputQueue.PutFinger(1, FromTop(x, y));
        Run();
        // Four steps with a frame after each make a movement instead of a jump: from 40 to 272 the
        // finger passes 98, 156 and 214. A tap goes through the same steps in place.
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
        // The queue outlives this gallery, so focus is given up and two frames run while there is
        // still a gallery to run them.
        InputQueue.LoseFocus();
        Run(2);
        _gallery.Dispose();
    }

    /// <summary>
    /// The canvas counts y from its bottom. At a height of 1080, a y of 68 becomes 1012, which is
    /// then scaled from canvas units to pixels.
    /// </summary>
    private float2 FromTop(float x, float y) => new float2(x, Canvas.RectTransform.Rect.Height - y) * Canvas.PixelsPerUnit;
}
