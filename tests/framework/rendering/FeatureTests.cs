/*
 * Checks the custom render features on a RenderingStage: when they are on, in which order they
 * draw and that they cope with odd window sizes. Setters placed in the scene vote for or against a
 * feature, GlobalRenderFeatureSetting sums up the votes, and a feature with a Require mask draws
 * when the mask is met. The tests read the outcome from the text of _stage.Draw or from the
 * device's log, and the helpers at the end add the features and place the setters.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Rendering;
using Feature = Framework.Rendering.CustomRenderFeatureRequirement;
using Mask = Framework.Rendering.CustomRenderFeatureRequirementMask;

namespace Framework.Tests.Rendering;

public sealed class FeatureTests : IDisposable
{
    private readonly RenderingStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void A_feature_is_on_while_more_setters_want_it_than_not()
    {
        var (first, second) = (Want(Feature.Distortion), Want(Feature.Distortion));
        first.Enabled = false;
        Assert.True(GlobalRenderFeatureSetting.Require(Feature.Distortion));

        // An enabled setter counts +1 or −1, and the feature is on above zero. Here one vote for
        // it and one against make 0, which is off; once the setter against it is disabled, the sum
        // is 1 again.
        var against = Want(Feature.Distortion, wanted: false);
        Assert.False(GlobalRenderFeatureSetting.Require(Feature.Distortion));
        against.Enabled = false;
        Assert.True(GlobalRenderFeatureSetting.Require(Feature.Distortion));

        // Distortion has a vote and SSOutline none, so the pair passes with any and fails without.
        // An empty mask passes, as nothing in it is missing.
        Assert.True(GlobalRenderFeatureSetting.Require(Mask.Distortion | Mask.SSOutline, any: true));
        Assert.False(GlobalRenderFeatureSetting.Require(Mask.Distortion | Mask.SSOutline, any: false));
        Assert.True(GlobalRenderFeatureSetting.Require(0, any: false));

        second.Enabled = false;
        Assert.False(GlobalRenderFeatureSetting.Require(Feature.Distortion));
        Want(Feature.CustomShadowCaster);
        // One vote, enough to turn on Distortion, leaves this feature off.
        Assert.False(GlobalRenderFeatureSetting.Require(Feature.CustomShadowCaster));
    }

    [Fact]
    public void Registers_give_their_shaders_until_they_are_destroyed_even_where_two_have_the_same()
    {
        var blur = ComputeShader.Find("GaussianBlur")!;
        var first = _stage.Place<ShaderRegister>(register => (register.shaders, register.computes) = ([Shader.Find("Lit")!], [blur]));
        var second = _stage.Place<ShaderRegister>(register => register.computes = [blur]);
        Assert.Same(Shader.Find("Lit"), ShaderRegister.FindShader("Lit"));

        // The blur is in both registers and must still be found when the first has gone, while Lit
        // was in that one alone and goes with it.
        Lifetime.DestroyNow(first.GameObject);
        Assert.Null(ShaderRegister.FindShader("Lit"));
        Assert.Same(blur, ShaderRegister.FindCompute("GaussianBlur"));

        Lifetime.DestroyNow(second.GameObject);
        Assert.Null(ShaderRegister.FindCompute("GaussianBlur"));
    }

    [Fact]
    public void All_features_draw_in_their_order()
    {
        AddFeatures();
        foreach (var feature in (Feature[])[Feature.TiledBound, Feature.Distortion, Feature.SSOutline])
            Want(feature);
        _stage.Place<SSOutlineSetter>();
        ShadowTests.PlaceBaker();
        BlitScreenManager.Instance.AddSingleton<MaterialBlendPass>(BlitQueue.AfterScene);
        _stage.Run();
        BlitScreenManager.Instance.AddSingleton<MaterialBlendPass>(BlitQueue.AfterScene)!.Material = new(Shader.Find("Blit/Blend")!);
        _stage.Put(new(0, 0, 5), "StaticCaster");
        _stage.Put(new(0, 0, 5), "DynamicCaster");
        _stage.Put(new(0, 0, 5), "BoundInner", "Unlit");
        _stage.Put(new(0, 0, 5), "Liquid", "Kelvor/Liquid");
        _stage.Put(new(0, 0, 5), "Distortion", "Unlit");
        // Has the static casters drawn in the measured frame as well, although a frame has already
        // run during the setup.
        ShadowMapBaker.StaticDirty = true;

        var drawn = _stage.Draw();

        // The text fixes the order and the pass of each draw: shadows come first, then the two
        // casters as Lit, the bound, the liquid, the blend over the scene and the outline, and the
        // distortion last. A feature that moves to another point of the frame shows up here as a
        // changed order.
        Assert.Equal(
            "ShadowCaster[0] ShadowSofter[0] ShadowSofter[1] ShadowCaster[0] " +
            "Lit[0] Lit[0] Unlit[0] Bound/Blit[0] Bound/Blend[0] Kelvor/Liquid[0] Kelvor/Liquid[1] Blit/Blend[0] " +
            "Outline/Mask[0] Outline/Inner[0] Outline/Line[0] Unlit[0] Copy[0] Distortion/Apply[0]", drawn);
        Assert.Empty(_stage.Errors);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 1)]
    [InlineData(1900, 30)]
    public void All_features_draw_into_any_window(int width, int height)
    {
        AddFeatures();
        foreach (var feature in (Feature[])[Feature.TiledBound, Feature.Distortion, Feature.SSOutline])
            Want(feature);
        _stage.Place<SSOutlineSetter>();
        ShadowTests.PlaceBaker();
        // One frame runs at the stage's own size first, so the features have to adapt to a new
        // window as well as start in one. The blur is added after the change and works from the
        // new size.
        _stage.Run();
        _stage.Device.WindowSize = (width, height);
        _stage.Run();
        var blur = BlitScreenManager.Instance.AddSingleton<GaussianBlurSubpass>(BlitQueue.AfterScene)!;

        _stage.Run();

        Assert.Empty(_stage.Errors);
        BlitScreenManager.Instance.RemovePass(blur);
    }

    [Fact]
    public void Features_that_are_off_ask_nothing_of_the_device()
    {
        _stage.Put(new(0, 0, 5));
        _stage.Run();
        // Copied before the next Run changes the log. The later comparison covers the whole log,
        // so even a clear or a change of target by an idle feature would fail it.
        var without = _stage.Device.Log.ToArray();

        AddFeatures();
        _stage.Run();

        Assert.Equal(without, _stage.Device.Log);
    }

    [Theory]
    [InlineData(100, InjectionPoint.BeforePrePasses)]
    [InlineData(450, InjectionPoint.BeforeTransparents)]
    public void Objects_are_drawn_again_after_a_clear_only_while_that_is_required(int point, InjectionPoint expected)
    {
        // The event is given as a bare number, and after drawing it must read as the named point.
        // The object on the layer Hud is drawn once as usual, and a second time, after a clear of
        // depth and with the depth test set to Always, while Top3DUI is wanted.
        var feature = _stage.Add(new RenderObjectsWithClearFeature
        {
            Require = Mask.Top3DUI,
            Clear = ClearFlags.Depth,
            Settings = { Event = (InjectionPoint)point, LayerMask = Layers.Mask("Hud"),
                OverrideDepthState = true, DepthCompareFunction = CompareFunction.Always },
        });
        _stage.Put(new(0, 0, 5), "Hud");
        Assert.Equal("Lit[0]", _stage.Draw());

        var wanted = Want(Feature.Top3DUI);

        Assert.Equal("Lit[0] Lit[0]", _stage.Draw());
        Assert.Equal(expected, feature.Settings.Event);
        Assert.Contains(_stage.Device.Draws, draw => draw.Call.State.Depth == CompareFunction.Always && draw.Call.Material.Name == "Lit");
        Assert.Contains(_stage.Device.Log, line => line.StartsWith("clear Depth", StringComparison.Ordinal));
    }

    [Fact]
    public void Outlines_follow_their_setter_and_only_players_see_them()
    {
        // Require is left out here, so no vote is needed, and the outline depends on the active
        // setter and the kind of camera alone.
        var feature = _stage.Add(new SSOutlineFeature());
        var setter = _stage.Place<SSOutlineSetter>(setter => setter.Thickness = 3);
        Assert.Equal("Outline/Mask[0] Outline/Inner[0] Outline/Line[0]", _stage.Draw());
        // The setter's thickness has to arrive in the material that draws the line.
        Assert.Equal(3, feature.GetTask("ApplyNormal")!.Material!.GetFloat(ShaderProperty.Id("_Thickness")));

        _stage.Camera.Kind = CameraKind.SceneView;
        Assert.Equal("", _stage.Draw());
        _stage.Camera.Kind = CameraKind.Game;

        setter.GameObject.SetActive(false);
        Assert.Equal("", _stage.Draw());
        setter.GameObject.SetActive(true);
        Assert.NotEqual("", _stage.Draw());
    }

    /// <summary>
    /// Three of these need a vote through Want. The others have no Require and stay silent while
    /// there is nothing for them to draw, which the test of features that are off relies on.
    /// </summary>
    private void AddFeatures()
    {
        _stage.Add(new ShadowMapRendererFeature());
        _stage.Add(new SSDistortionRenderingFeture { Require = Mask.Distortion });
        _stage.Add(new SSOutlineFeature { Require = Mask.SSOutline });
        _stage.Add(new BoundRenderingFeature { Require = Mask.TiledBound });
        _stage.Add(new LiquidFeature());
        _stage.Add(new BlitScreenFeature());
    }

    /// <summary>
    /// Returns the setter so that a test can withdraw its vote through Enabled. With wanted false
    /// it votes against the feature, which is not the same as having no setter.
    /// </summary>
    private GlobalRenderFeatureSetter Want(Feature feature, bool wanted = true) =>
        _stage.Place<GlobalRenderFeatureSetter>(setter => (setter.Feature, setter.SetEnabled) = (feature, wanted));
}
