using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Engine.Tests;
using Framework.Assets;
using Framework.Base;

namespace Framework.Tests.Presentation;

public sealed class AppearanceTests
{
    [Fact]
    public void ATemplateIsLoadedForItsAppearanceWhichEveryoneShares()
    {
        using var catalog = new TestCatalog();
        var model = GameObject.CreateTemplate("model");
        model.Transform.LocalPosition = new(5);
        new GameObject("part", model).AddComponent<MeshRenderer>();
        catalog.Provide("model", model);

        var (first, second) = (ResManager.Instance.GetResAsync<AppearanceAsset>("model"), ResManager.Instance.GetResAsync<AppearanceAsset>("model"));
        var appearance = first.GetResult()!;
        Assert.Same(appearance, second.GetResult());
        Assert.Equal((default, true, 1), (model.Transform.LocalPosition, appearance.Sharable, appearance.Meshes.Count));

        ResManager.Instance.RecycleRes(appearance);
        ResManager.Instance.RecycleRes(appearance);
        var skin = new GameObject("skin", model).AddComponent<SkinnedMeshRenderer>();
        appearance.Rebuild();
        appearance.SetVisible(false);
        Assert.Equal((false, false), (appearance.Sharable, skin.Enabled));
    }

    [Fact]
    public void BakedPointsFollowTheirModelAndKeepTheirDistance()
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
        Assert.Null(instance[DummyId.ROOT]);
        instance.UpdateAll(new(3, 0, 0), Mathematics.FromEuler(new(0, 0, 90)), new(2), 1, true);
        var head = instance[DummyId.HEAD]!;
        Assert.Equal(0, float3.Distance(new(2, 0, 0), head.Position), 0.0001);
        Assert.Equal(new float3(2), head.Scale);
        Lifetime.DestroyNow(model);
    }
}
