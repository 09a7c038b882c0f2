/*
 * Checks when the shadow map is baked, into which format, from which casters and by which baker.
 * Each test runs on a stage that already has a ShadowMapRendererFeature, and most add a sun
 * through PlaceBaker. Whether a bake took place is read from the recorded draws: "ShadowCaster"
 * stands for a caster, "ShadowSofter" for a map that was made anew. The current baker is static,
 * in ShadowMapBaker.Instance, and its settings reach the shaders as a global vector.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Rendering;
using Framework.Ui;

namespace Framework.Tests.Rendering;

public sealed class ShadowTests : IDisposable
{
    private readonly RenderingStage _stage = new();

    public ShadowTests() => _stage.Add(new ShadowMapRendererFeature());

    public void Dispose() => _stage.Dispose();

    /// <summary>A sun that looks down along y on 40 x 40 units.</summary>
    public static ShadowMapBaker PlaceBaker()
    {
        var sun = new GameObject("Sun");
        // Camera and masks are complete before the baker becomes active.
        sun.SetActive(false);
        var camera = sun.AddComponent<Camera>();
        camera.IsOrthographic = true;
        // Half the height of the view, hence the 40 units.
        camera.OrthographicSize = 20;
        camera.FarPlane = 100;
        sun.Transform.Position = new(0, 50, 0);
        sun.Transform.Rotation = Engine.Maths.Mathematics.FromEuler(new(90, 0, 0));
        var baker = sun.AddComponent<ShadowMapBaker>();
        (baker.StaticLayerMask, baker.DynamicLayerMask) = (Layers.Mask("StaticCaster"), Layers.Mask("DynamicCaster"));
        sun.SetActive(true);
        return baker;
    }

    [Theory]
    [InlineData(TextureFormat.Rg16)]
    [InlineData(TextureFormat.Rg16Signed, TextureFormat.Rg16)]
    [InlineData(TextureFormat.Rgba8, TextureFormat.Rg16, TextureFormat.Rg16Signed)]
    public void The_map_is_made_of_the_best_that_the_device_can_draw_into(TextureFormat expected, params TextureFormat[] unknown)
    {
        // Comes before the new feature, because the one from the constructor was added while these
        // formats were still known. The order of preference is Rg16, then Rg16Signed, then Rgba8.
        _stage.Device.Unknown.UnionWith(unknown);
        _stage.Add(new ShadowMapRendererFeature());
        PlaceBaker();
        _stage.Run();

        Assert.Contains($"target 1024 x 1024 {expected}, depth none", _stage.Device.Log);
        _stage.Device.Unknown.Clear();
        _stage.Add(new ShadowMapRendererFeature());
    }

    [Fact]
    public void What_stands_still_is_drawn_only_after_a_change()
    {
        var house = _stage.Put(new(0, 0, 5), "StaticCaster");
        var baker = PlaceBaker();
        house.GameObject.AddComponent<StaticShadowElement>();
        AssertBaked(true, "the baker is new");
        AssertBaked(false, "nothing changed");

        // Two moves of 0.02 test that the place is compared with that of the last bake, not of the
        // last frame: the first stays below the threshold, and both together, 0.04, pass it.
        baker.Transform.Position += new float3(0.02f, 0, 0);
        AssertBaked(false, "it hardly moved");
        baker.Transform.Position += new float3(0.02f, 0, 0);
        AssertBaked(true, "small moves add up");
        baker.GameObject.GetComponent<Camera>()!.OrthographicSize += 0.04f;
        AssertBaked(true, "it sees more");
        house.GameObject.SetActive(false);
        AssertBaked(true, "a house is gone");

        // Each call runs a frame and so uses up the change before it; the order of the calls
        // matters.
        void AssertBaked(bool baked, string why) => Assert.True(_stage.Run().Contains("ShadowSofter[0]") == baked, why);
    }

    [Fact]
    public void What_the_camera_does_not_see_casts_its_shadow_all_the_same()
    {
        // Behind the stage's camera, which looks along z from the origin, but within the 40 x 40
        // units under the sun.
        _stage.Put(new(0, 0, -10), "StaticCaster");
        _stage.Put(new(0, 0, -10), "DynamicCaster");
        PlaceBaker();

        Assert.Equal(2, _stage.Run().Count(draw => draw == "ShadowCaster[0]"));
    }

    [Fact]
    public void A_baker_without_a_camera_says_so_once_and_casts_nothing()
    {
        _stage.Place<ShadowMapBaker>();
        _stage.Run();
        _stage.Run();

        // Two frames ran, so a message repeated in each frame would show here as a second error.
        Assert.Single(_stage.Errors);
        Assert.Null(ShadowMapBaker.Instance);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Of_two_bakers_the_one_that_is_left_casts_the_shadows(bool olderGoes)
    {
        var older = PlaceBaker();
        _stage.Run();
        var newer = PlaceBaker();
        // A bias unlike the older baker's makes it visible whose parameters the shaders hold.
        newer._Bias = 0.7f;
        newer.SetParameters();
        Assert.Equal(["Only one ShadowMap Baker can exist in Scene"], _stage.Errors);
        Assert.Same(newer, ShadowMapBaker.Instance);
        _stage.Run();

        var (gone, left) = olderGoes ? (older, newer) : (newer, older);
        Lifetime.DestroyNow(gone.GameObject);
        Assert.Same(left, ShadowMapBaker.Instance);
        Assert.Contains("ShadowSofter", _stage.Draw());
        // If the newer one goes, the older has to write its own parameters again; if the older
        // goes, the newer's 0.7 / 100 = 0.007 has to stay.
        Assert.Equal(left._Bias / 100, ShaderGlobals.GetVector(ShaderProperty.Id("_MyShadowParameter")).Z);

        Lifetime.DestroyNow(left.GameObject);
        Assert.Null(ShadowMapBaker.Instance);
        // With no baker left, nothing is drawn beyond the finishing, not even an empty map.
        Assert.Equal("", _stage.Draw());
    }
}
