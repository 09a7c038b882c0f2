using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Gives a kind of body its model.</summary>
public class BodyAppearanceWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public AppearanceAssetReference Asset = new();
    public float3 Scale = float3.One;

    public IActorBodyComponent Create() => new BodyAppearance(this);

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);
}

/// <summary>The model of a body. If it can't be created, this is logged once for its kind, and the rest of the body works on.</summary>
public class BodyAppearance(BodyAppearanceWrapper data) : AbstractActorBodyComponent<BodyAppearanceWrapper>(data)
{
    public IAppearance? Appearance { get; private set; }

    /// <summary>
    /// Another model that is shown instead; null for none. The body's own moves on unseen, and carries what is mounted on the body.
    /// </summary>
    public IAppearance? StandIn { get; private set; }

    /// <summary>Shows another model instead. False if it isn't loaded.</summary>
    public bool Replace(AppearanceAssetReference asset)
    {
        StandIn = Body.System.HAManager?.RequireAppearance(asset.GetAssetIdentity());
        StandIn?.Start();
        Show(0);
        return StandIn != null;
    }

    /// <summary>Shows the body's own model again.</summary>
    public void Restore()
    {
        if (StandIn == null)
            return;
        (StandIn as InstancingAppearance)?.TakeColours(null);
        StandIn.Stop();
        Body.System.HAManager!.RecycleAppearance(StandIn);
        StandIn = null;
        Show(0);
    }

    public override void OnInitialize()
    {
        base.OnInitialize();
        Appearance = Body.System.HAManager?.RequireAppearance(data.Asset.GetAssetIdentity());
    }

    public override void OnStart()
    {
        base.OnStart();
        Appearance?.Start();
        if (Appearance == null && Body.System.HAManager?.WithoutModel.Add(data) == true)
            Log.Error("{0} Appearance Is Null", $"{Body} (model {data.Asset.Guid})");
    }

    public override void OnStop()
    {
        base.OnStop();
        Restore();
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
        Show(delta);
    }

    private void Show(float delta)
    {
        if (Appearance != null)
            Appearance.IsCovered = StandIn != null;
        Show(Appearance, delta);
        Show(StandIn, delta);
        if (Appearance is InstancingAppearance own)
            (StandIn as InstancingAppearance)?.TakeColours(own);
    }

    private void Show(IAppearance? model, float delta)
    {
        if (model == null)
            return;
        model.Visible = Body.Visible;
        model.SetAppearanceSpeed(Body.PlaySpeed);
        model.Update(delta, Body.Position, Body.Rotation, Body.Scale * data.Scale, Body.Facing, Body.Info.Mask);
    }
}

/// <summary>A model that is assembled from parts. This isn't implemented: whatever one does with it throws.</summary>
public class BodyAvatarAppearance : AbstractActorBodyComponent
{
    public override void OnInitialize() => throw new NotImplementedException();

    public override void OnDestroy() => throw new NotImplementedException();
}

/// <summary>The settings of such a model. Creating one throws.</summary>
public class BodyAvatarAppearanceWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public AppearanceAssetReference Asset = new();
    public float3 Scale = float3.One;

    public IActorBodyComponent Create() => throw new NotImplementedException();

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);
}

public enum BodyPartId { Clothing, Trousers, Hair }

/// <summary>A part of such a model that can be exchanged.</summary>
[Authored]
public class BodyPart
{
    public BodyPartId Id;
    public AppearanceAssetReference Asset = new();
}

public static class EntityDataUtility
{
    /// <summary>The model of a kind; null if it has no body.</summary>
    public static BodyAppearanceWrapper? TryGetAppearance(EntityData? kind) =>
        kind?.Read<CommonBodyWrapper>()?.data.GetComponent<BodyAppearanceWrapper>();
}
