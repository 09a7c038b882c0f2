/*
 * Checks the blur behind the interface through the weight of its pass and the draws that the
 * device records. The constructor sets up a blit feature for the BeforeUI queue, an interface
 * camera and a canvas, and Open places a blur on that canvas.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Objects;
using Framework.Rendering;
using Framework.Tests.Rendering;
using Orvek.UIControls;

namespace Framework.Tests.Ui;

public sealed class UiGaussianBlurTests : IDisposable
{
    private readonly RenderingStage _stage = new();
    private readonly UiCanvas _canvas;

    public UiGaussianBlurTests()
    {
        _stage.Add(new BlitScreenFeature { BlitQueue = BlitQueue.BeforeUI, Event = InjectionPoint.AfterPostProcessing });
        var camera = _stage.Place<Camera>(camera =>
            (camera.IsInterface, camera.IsOrthographic, camera.Clears, camera.Depth) = (true, true, ClearFlags.Depth, 10));
        _canvas = _stage.Place<UiCanvas>(canvas => canvas.Camera = camera);
        _stage.Run();
    }

    public void Dispose() => _stage.Dispose();

    [Theory]
    [InlineData(0.5f, false, 0f, 0.5f, 1f)]
    [InlineData(0f, false, 1f, 1f, 1f)]
    [InlineData(0.5f, true, 0f, 0f, 0f)]
    [InlineData(0f, true, 0f, 0f, 0f)]
    public void The_blur_fades_in_over_the_whole_picture_unless_it_is_shown_elsewhere(
        float fadeIn, bool here, float atOnce, float halfWay, float inTheEnd)
    {
        var blur = Open(fadeIn, here);
        // Asking for the singleton gives access to the pass the blur uses. The removal takes back
        // this extra request, so that hiding the blur later leaves nothing to draw.
        var pass = BlitScreenManager.Instance.AddSingleton<GaussianBlurSubpass>(BlitQueue.BeforeUI)!;
        BlitScreenManager.Instance.RemovePass(pass);

        Assert.Equal(atOnce, pass.Weight);
        // A quarter second is half of the fade of 0.5, and 0.3 more goes past its end, where the
        // weight must stop at 1. With the picture shown in the area itself, the weight stays 0
        // throughout.
        _stage.Run(0.25);
        Assert.Equal(halfWay, pass.Weight, 3);
        _stage.Run(0.3);
        Assert.Equal(inTheEnd, pass.Weight);

        // The area itself shows the blurred picture.
        var shown = _stage.Device.Draws.Where(draw => draw.Call.Source == pass.Observer && draw.Call.Material.Name == "Interface");
        Assert.Equal(here ? 1 : 0, shown.Count());
        blur.GameObject.SetActive(false);
        Assert.Equal("", _stage.Draw());
    }

    [Fact]
    public void Without_a_feature_for_its_queue_it_does_nothing()
    {
        // The constructor adds a feature for BeforeUI only, so nothing serves this queue.
        var blur = Open(0.5f, true, BlitQueue.AfterAll);

        Assert.Equal("", _stage.Draw());
        blur.GameObject.SetActive(false);
        Assert.Empty(_stage.Errors);
    }

    private UiGaussianBlur Open(float fadeIn, bool here, BlitQueue queue = BlitQueue.BeforeUI)
    {
        var thing = new GameObject("Blur", _canvas.GameObject);
        // Kept inactive until the fields are set, so the blur starts with its final queue and
        // mode.
        thing.SetActive(false);
        var blur = thing.AddComponent<UiGaussianBlur>();
        blur.FadeIn = fadeIn;
        blur.Render2Image = here;
        blur.Queue = queue;
        blur.RectTransform.SizeDelta = new(400, 300);
        thing.SetActive(true);
        return blur;
    }
}
