/*
 * Builds a page of images and labels under an interface camera and measures whole frames of it,
 * with a device that records nothing. The constructor makes the scene and runs it in; each
 * benchmark then changes one thing, or nothing, and runs a frame. The benchmarks share the scene
 * and the counter, so each starts from what the others left.
 */
using BenchmarkDotNet.Attributes;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Objects;

namespace Benchmarks;

/// <summary>What a frame of a full screen costs before the graphics device: 2,000 boxes and texts.</summary>
[MemoryDiagnoser]
public class CanvasBenchmarks
{
    private const int Elements = 2_000;

    private readonly RectTransform _page;
    private readonly Label _clock;
    private int _seconds;

    public CanvasBenchmarks()
    {
        Pipeline.Start(new RecordingDevice { IsRecording = false });
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsInterface = true;
        camera.IsOrthographic = true;
        var canvas = new GameObject("Canvas").AddComponent<UiCanvas>();
        canvas.Camera = camera;
        _page = new GameObject("Page", canvas.GameObject).AddComponent<RectTransform>();
        var box = new BoxSprite(new BoxLayer { Corner = 8 }, new BoxLayer { Corner = 8, Line = 2 });
        // Steps by two, one image and one label each time: 1,000 of each, and both at the same
        // place.
        for (var i = 0; i < Elements; i += 2)
        {
            Add<Image>(i).Sprite = box;
            Add<Label>(i).Text = "建造";
        }
        // One label more than the 2,000, which changes its text without touching the others.
        _clock = Add<Label>(0);
        // The first frames do work that later ones needn't, so they pass before anything is
        // measured.
        for (var i = 0; i < 10; i++)
            FrameLoop.Run();
    }

    [Benchmark, Bound("a frame of 2,000 interface elements, nothing changing", Nanoseconds = 300_000)]
    public void NothingChanges() => FrameLoop.Run();

    [Benchmark, Bound("the same while a text changes", Nanoseconds = 100_000)]
    public void OneTextChanges()
    {
        // Differs from the text of the call before, also when 59 is followed by 0.
        _clock.Text = (_seconds++ % 60).ToString();
        FrameLoop.Run();
    }

    [Benchmark, Bound("the same while the first element comes or goes", Nanoseconds = 600_000)]
    public void TheFirstElementComesOrGoes()
    {
        var first = _page.GetChild(0).GameObject;
        // Every second call leaves the element hidden, also for the benchmarks that run in
        // between.
        first.SetActive(!first.IsActive);
        FrameLoop.Run();
    }

    [Benchmark, Bound("the same while all of them move", Nanoseconds = 700_000)]
    public void EverythingMoves()
    {
        _page.AnchoredPosition = new(_seconds++ % 100, 0);
        FrameLoop.Run();
    }

    private T Add<T>(int number) where T : Graphic, new()
    {
        var graphic = new GameObject("Element", _page.GameObject).AddComponent<T>();
        // Fifty to a row, centred about the middle: number 0 lies at (-950, -520), number 1998 in
        // column 48 of row 39, at (874, 494). The division drops its remainder before it is
        // multiplied.
        graphic.RectTransform.AnchoredPosition = new(number % 50 * 38 - 950, number / 50 * 26 - 520);
        graphic.RectTransform.SizeDelta = new(36, 24);
        return graphic;
    }
}
