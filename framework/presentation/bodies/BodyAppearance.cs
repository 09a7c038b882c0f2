using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Gives bodies a model.</summary>
public class BodyAppearanceWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public AppearanceAssetReference Asset = new();
    public float3 Scale = float3.One;

    public IActorBodyComponent Create() => new BodyAppearance(this);

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);
}

/// <summary>The model of a body. One that can't be had is named once, and nothing else of the body suffers from it.</summary>
public class BodyAppearance(BodyAppearanceWrapper data) : AbstractActorBodyComponent<BodyAppearanceWrapper>(data)
{
    private bool _isMissed;

    public IAppearance? Appearance { get; private set; }

    public override void OnInitialize()
    {
        base.OnInitialize();
        Appearance = Body.System.HAManager?.RequireAppearance(data.Asset.GetAssetIdentity());
    }

    public override void OnStart()
    {
        base.OnStart();
        Appearance?.Start();
        if (Appearance != null || _isMissed || Body.System.HAManager == null)
            return;
        _isMissed = true;
        Log.Error("{0} Appearance Is Null", $"{Body} (model {data.Asset.Guid})");
    }

    public override void OnStop()
    {
        base.OnStop();
        Appearance?.Stop();
    }

    public override void OnReset()
    {
        base.OnReset();
        Appearance?.Reset();
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        if (Appearance != null)
            Body.System.HAManager!.RecycleAppearance(Appearance);
        Appearance = null;
    }

    public override void OnUpdate(float delta, float playSpeed)
    {
        base.OnUpdate(delta, playSpeed);
        if (Appearance == null)
            return;
        Appearance.Visible = Body.Visible;
        Appearance.SetAppearanceSpeed(Body.PlaySpeed);
        Appearance.Update(delta, Body.Position, Body.Rotation, Body.Scale * data.Scale, Body.Facing, Body.Info.Mask);
    }
}

/// <summary>People who are put together of parts. Nobody has built them yet: a kind that asks for one is told so.</summary>
public class BodyAvatarAppearanceWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public AppearanceAssetReference Asset = new();
    public float3 Scale = float3.One;

    public IActorBodyComponent Create() => throw new NotImplementedException();

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);
}

public static class EntityDataUtility
{
    /// <summary>The model of a kind. Null for one without a body.</summary>
    public static BodyAppearanceWrapper? TryGetAppearance(EntityData? kind) =>
        kind?.Read<CommonBodyWrapper>()?.data.GetComponent<BodyAppearanceWrapper>();
}
