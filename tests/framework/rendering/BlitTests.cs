/*
 * Checks the full-screen effects that BlitScreenManager hands out and a BlitScreenFeature draws.
 * The constructor adds a feature for the queue BeforeUI and runs one frame; then tests ask for
 * effects through Add, set their weight and compare the text from _stage.Draw, which names the
 * draws with their passes. The manager keeps one instance per effect and drops it when as many
 * have given it back as have asked for it.
 */
using Engine.Drawing;
using Engine.Maths;
using Framework.App;
using Framework.Rendering;
using Framework.Ui;

namespace Framework.Tests.Rendering;

public sealed class BlitTests : IDisposable
{
    private readonly RenderingStage _stage = new();

    public BlitTests()
    {
        _stage.Add(new BlitScreenFeature { BlitQueue = BlitQueue.BeforeUI, Event = InjectionPoint.AfterPostProcessing });
        _stage.Run();
    }

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Two_who_want_one_effect_share_it_and_the_last_ends_it()
    {
        var (first, second) = (Add<GaussianBlurSubpass>(), Add<GaussianBlurSubpass>());
        var screenshot = Add<ScreenshotBlendSubpass>();
        Assert.Same(first, second);
        first.Count = 1;
        first.Weight = 0.5f;

        Assert.Equal("Copy[0] Blit/GaussianBlur[1] Blit/GaussianBlur[0] Blit/Blend[0] Copy[0]", _stage.Draw());
        // The blur was asked for twice, so one removal leaves it running. The second takes away
        // its Observer, and the next Add makes a new instance.
        BlitScreenManager.Instance.RemovePass(first);
        BlitScreenManager.Instance.RemovePass(screenshot);
        Assert.StartsWith("Copy[0] Blit/GaussianBlur[1]", _stage.Draw());
        BlitScreenManager.Instance.RemovePass(first);
        Assert.Equal("", _stage.Draw());
        Assert.Null(first.Observer);
        Assert.NotSame(first, Add<GaussianBlurSubpass>());
    }

    [Theory]
    [InlineData(false, 0, 0.5f, 1)]
    [InlineData(true, 1, 0.5f, 0)]
    public void A_step_of_a_story_lets_an_effect_come_or_go_and_ends_it(bool isInverse, float first, float middle, float last)
    {
        var step = new ScreenGaussianBlur { Queue = BlitQueue.BeforeUI, TimeInverse = isInverse, BlurCount = 1, m_Duration = 2 }.Runtime();
        step.Initialize();
        step.Update(null, new(0, 0.01f, 1));
        // The step already holds the blur, so Add returns that same instance and counts one more
        // user. Removing it again below must leave the effect on, because the step still wants it.
        var blur = Add<GaussianBlurSubpass>();
        Assert.Equal(1, blur.Count);
        Assert.Equal(first, blur.Weight);
        step.Update(null, new(1, 1, 1));
        Assert.Equal(middle, blur.Weight);
        BlitScreenManager.Instance.RemovePass(blur);
        Assert.NotEmpty(_stage.Draw());
        // 2.1 s is past the duration of 2, so the weight stops at its last value and the step
        // gives the effect back.
        step.Update(null, new(2.1f, 1.1f, 1));
        Assert.Equal(last, MathF.Round(blur.Weight, 3));
        Assert.Equal("", _stage.Draw());
    }

    [Fact]
    public void Of_several_cameras_the_last_one_has_its_picture_changed()
    {
        var vice = _stage.Place<Camera>(camera => (camera.Clears, camera.Depth) = (ClearFlags.Depth, 1));
        var thing = _stage.Put(new(0, 0, 5));
        var screenshot = Add<ScreenshotBlendSubpass>();

        // Two cameras draw the thing, and the effect follows the last Lit: first the copy for the
        // screenshot, then in the next frame the blend.
        Assert.EndsWith("Lit[0] Copy[0]", _stage.Draw());
        Assert.EndsWith("Lit[0] Blit/Blend[0]", _stage.Draw());
    }

    [Fact]
    public void The_finished_picture_is_blurred_by_computing_where_a_shader_for_that_is_registered()
    {
        _stage.Place<ShaderRegister>(register => register.computes = [ComputeShader.Find("GaussianBlur")!]);
        var blur = Add<GaussianBlurSubpass>();
        blur.Count = 1;
        blur.Weight = 0.5f;

        _stage.Run();

        // The counts fit groups of 256 pixels along the direction of the blur: 910 / 256 rounds up
        // to 4 for the rows, and 512 / 256 is 2 for the columns.
        Assert.Equal([$"compute GaussianBlur (ComputeShader)[0] {new int3(4, 512, 1)}",
            $"compute GaussianBlur (ComputeShader)[1] {new int3(910, 2, 1)}"],
            _stage.Device.Log.Where(line => line.StartsWith("compute", StringComparison.Ordinal)));
        Assert.Same(Pipeline.Screen, _stage.Device.Draws[^1].Target);
        Assert.Empty(_stage.Errors);
    }

    /// <summary>
    /// The shorter side becomes 512 and the longer keeps the ratio: 1920 / 1080 × 512 = 910. A
    /// window of 2000 × 1 would need 1,024,000 and is held at 4096; one of size 0 gets 910 × 512.
    /// </summary>
    [Theory]
    [InlineData(1920, 1080, 910, 512)]
    [InlineData(1080, 2340, 512, 1109)]
    [InlineData(0, 0, 910, 512)]
    [InlineData(2000, 1, 4096, 512)]
    public void The_blur_works_on_a_small_copy_of_any_window(int width, int height, int blurWidth, int blurHeight)
    {
        _stage.Device.WindowSize = (width, height);
        _stage.Run();

        var blur = Add<GaussianBlurSubpass>();

        Assert.Equal(blurWidth, blur.Observer!.Width);
        Assert.Equal(blurHeight, blur.Observer.Height);
        _stage.Run();
        Assert.Empty(_stage.Errors);
    }

    [Fact]
    public void A_screenshot_is_taken_in_the_first_frame_and_shown_in_the_later_ones()
    {
        var screenshot = Add<ScreenshotBlendSubpass>();
        Assert.Equal("Copy[0]", _stage.Draw());

        screenshot.Weight = 0.25f;

        Assert.Equal("Blit/Blend[0]", _stage.Draw());
        Assert.Equal(0.25f, _stage.Device.Draws[^1].Call.Material.GetFloat(ShaderProperty.Id("_Progress")));
    }

    private T Add<T>() where T : BlitScreenSubPass, new()
    {
        // The feature serves BeforeUI, so asking for the queue AfterAll has to give null.
        Assert.Null(BlitScreenManager.Instance.AddSingleton<T>(BlitQueue.AfterAll));
        return BlitScreenManager.Instance.AddSingleton<T>(BlitQueue.BeforeUI)!;
    }
}
