/*
 * Checks how models become appearance assets and how appearances made from them are placed, filled
 * with variants, shared and given back. The smaller tests work on one asset from MakeAsset or a
 * bare model, while the last one runs the appearance manager together with the crowd renderer. An
 * asset of nothing but plain meshes is sharable and yields an InstancingAppearance, and one with a
 * trail yields a CommonAppearance on a copy. Tests that add parts to a finished asset call Rebuild
 * before they rely on them.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Engine.Tests;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.Tests.Base;
using Framework.Tests.Rendering;
using Framework.World;

namespace Framework.Tests.Presentation;

public sealed class AppearanceTests
{
    [Fact]
    public void A_template_is_loaded_for_its_appearance_which_everyone_shares()
    {
        using var catalog = new TestCatalog();
        var model = GameObject.CreateTemplate("model");
        model.Transform.LocalPosition = new(5);
        new GameObject("part", model).AddComponent<MeshRenderer>();
        catalog.Provide("model", model);

        // Both are asked for before either result is taken, so the second request meets one that
        // may still be open.
        var (first, second) = (ResManager.Instance.GetResAsync<AppearanceAsset>("model"),
            ResManager.Instance.GetResAsync<AppearanceAsset>("model"));
        var appearance = first.GetResult()!;
        Assert.Same(appearance, second.GetResult());
        // Loading moves the template itself back to the origin, whatever place it was stored with.
        Assert.Equal(default, model.Transform.LocalPosition);
        Assert.True(appearance.Sharable);
        Assert.Single(appearance.Meshes);

        // Given back twice because it was taken twice.
        ResManager.Instance.RecycleRes(appearance);
        ResManager.Instance.RecycleRes(appearance);
        Renderer[] others =
            [new GameObject("skin", model).AddComponent<SkinnedMeshRenderer>(), new GameObject("trail", model).AddComponent<TrailRenderer>()];
        // The skin and the trail came after loading. Once rebuilt, the asset is no longer
        // sharable, and hiding it reaches them too.
        appearance.Rebuild();
        appearance.SetVisible(false);
        Assert.False(appearance.Sharable);
        Assert.All(others, other => Assert.False(other.Enabled));
    }

    /// <summary>Nobody would draw or run it.</summary>
    [Theory]
    [InlineData(typeof(TextMesh))]
    [InlineData(typeof(TextureVariable))]
    [InlineData(typeof(LighteningScript))]
    [InlineData(typeof(FXLinkedTile))]
    public void A_model_with_more_than_meshes_stands_in_no_crowd(Type more)
    {
        var asset = MakeAsset("effect");
        asset.GameObject.SetActive(false);
        asset.GameObject.AddComponent(more);
        asset.Rebuild();
        // MakeAsset alone gives a sharable asset, so the added component decides this.
        Assert.False(asset.Sharable);
        asset.Destroy();
    }

    [Fact]
    public void Baked_points_follow_their_model_and_keep_their_distance()
    {
        var model = new GameObject("model");
        var live = model.AddComponent<Dummies>();
        live.ROOT = model.Transform;
        live.HEAD = new GameObject("head", model).Transform;
        live.HEAD.LocalPosition = float3.UnitY;
        Assert.Same(live[DummyId.HEAD], live[DummyId.HEAD]);

        var baked = model.AddComponent<DynamicDummies>();
        baked.InitializeWithDummies(live);
        var instance = new DynamicDummiesInstance(baked);
        // Before the first UpdateAll there is no point to be had, not even the root.
        Assert.Null(instance[DummyId.ROOT]);
        // The head sits at (0, 1, 0). Turned by 90 degrees about Z it lies at (-1, 0, 0), and
        // moved by 3 at (2, 0, 0). With the scale of 2 applied to its distance it would be at (1,
        // 0, 0); the scale is only handed on in the point's own Scale.
        instance.UpdateAll(new(3, 0, 0), Mathematics.FromEuler(new(0, 0, 90)), new(2), 1, true);
        var head = instance[DummyId.HEAD]!;
        Assert.Equal(0, float3.Distance(new(2, 0, 0), head.Position), 0.0001);
        Assert.Equal(new float3(2), head.Scale);
        Lifetime.DestroyNow(model);
    }

    [Fact]
    public void What_is_to_follow_only_once_stays_where_it_was_put_until_it_is_used_anew()
    {
        var appearance = new CommonAppearance(MakeAsset("mark"));
        appearance.Start();
        Move(new(1, 0, 0));
        Move(new(2, 0, 0));
        Assert.Equal(new float3(1, 0, 0), appearance.Asset.Transform.Position);
        // Two updates of 0.2 each leave 0.2 here and not their sum.
        Assert.Equal(0.2f, appearance.Materials[0].GetFloat(MaterialConstant.FRAME), 0.001f);

        // Reset switches the object off and forgets that a place was taken, so the next update
        // sets the position once more.
        appearance.Reset();
        Assert.False(appearance.Asset.GameObject.IsActive);
        Move(new(3, 0, 0));
        Assert.Equal(new float3(3, 0, 0), appearance.Asset.Transform.Position);
        appearance.Destroy();

        void Move(float3 place) =>
            appearance.Update(0.2f, place, Quaternion.Identity, float3.One, Quaternion.Identity, AppearanceOptions.OnlyOncePosition);
    }

    [Fact]
    public void A_variable_takes_the_last_variant_of_its_key_and_of_no_other_kind()
    {
        var asset = MakeAsset("sign");
        var sign = asset.GameObject.AddComponent<TextVariable>();
        sign.m_Key = "name";
        sign.Text = asset.GameObject.AddComponent<TextMesh>();
        asset.Rebuild();
        var appearance = new CommonAppearance(asset);

        // The first two fit in key and kind, and the later one wins. The third has another key,
        // and the fourth has the right key but is no text.
        appearance.SetAppearanceVariant([
            new TextVariant { m_Key = "name", m_Value = "first" }, new TextVariant { m_Key = "name", m_Value = "last" },
            new TextVariant { m_Key = "other", m_Value = "other" }, new MeshVariant { m_Key = "name" }]);

        Assert.Equal("last", sign.Text.Text);
        appearance.Destroy();
    }

    [Fact]
    public void Appearances_come_back_to_their_asset_and_only_plain_ones_are_shared()
    {
        using var stage = new RenderingStage();
        using var journal = new Journal();
        var configs = new ConfigsManager();
        var (plain, rich) = (MakeAsset("plain"), MakeAsset("rich"));
        // The trail is what makes this one unfit for sharing, and Rebuild has to notice it before
        // the manager is asked.
        rich.GameObject.AddComponent<TrailRenderer>();
        rich.Rebuild();
        plain.SetKey(101);
        rich.SetKey(102);
        configs.Update(plain, false);
        configs.Update(rich, false);
        var node = new RunnableNode();
        var (crowds, manager) = (new InstancingRendererManager(), new HybridAppearanceManager());
        node.AddComponent(crowds);
        node.AddComponent(manager);
        node.Initialize();

        var first = manager.RequireAppearance(101)!;
        manager.RecycleAppearance(first);
        Assert.IsType<InstancingAppearance>(first);
        // The one given back is handed out again instead of a new one being made.
        Assert.Same(first, manager.RequireAppearance(101));
        // It is drawn once, although it was taken twice.
        plain.GameObject.SetActive(false);
        first.Start();
        first.Update(0.1f, new(0, 0, 5), Quaternion.Identity, float3.One, Quaternion.Identity, AppearanceOptions.FX);
        // Hands over what Update has gathered, so it has to come after Update and before the stage
        // draws.
        crowds.LateUpdate();
        stage.Run();
        Assert.Equal(1, Assert.Single(stage.Device.Draws, draw => draw.Call.Mesh == plain.Meshes[0].Mesh).Call.Count);
        // The first is still in use now, so a second request must get another.
        Assert.NotSame(first, manager.RequireAppearance(101));
        var copy = Assert.IsType<CommonAppearance>(manager.RequireAppearance(102));
        Assert.NotSame(rich, copy.Asset);

        Assert.Null(manager.RequireAppearance(103));
        Assert.Contains("Get Appearance 103 Is Null", journal.ReadError(), StringComparison.Ordinal);
        manager.RecycleAppearance(copy);
        manager.Destroy();
        // A copy that was given back still belongs to the manager and goes with it.
        Assert.True(copy.Asset.IsDestroyed);
        crowds.Destroy();
        configs.Clear(false);
    }

    /// <summary>
    /// The asset component is added last, when mesh and material are in place, since some tests use
    /// the result without a Rebuild.
    /// </summary>
    private static AppearanceAsset MakeAsset(string name)
    {
        var part = new GameObject(name).AddComponent<MeshRenderer>();
        (part.Mesh, part.SharedMaterial) = (new() { Positions = [default, float3.UnitY, float3.UnitX] }, new(Shader.Find("Lit")!));
        return part.GameObject.AddComponent<AppearanceAsset>();
    }
}
