using Engine.Content;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>Gives a kind of body a health bar.</summary>
public class HudBloodBarWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    /// <inheritdoc cref="HudBar.When"/>
    public HudBloodShowWhen When;

    /// <inheritdoc cref="HudBar.Offset"/>
    public float3 Offset;
    public HudBloodAssetReference? Asset;

    public IActorBodyComponent? Create() => Asset.IsNull() ? null : new HudBloodBar(this);

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Asset.NotNull())
            assets.Add(Asset);
    }
}

/// <summary>Shows a bar while its body has an entity.</summary>
public abstract class HudBarComponent<TWrapper>(TWrapper data) : AbstractActorBodyComponent<TWrapper>(data)
{
    /// <summary>The index of the bar's group; -1 without a bar.</summary>
    private int _group = -1;

    public override void OnStop()
    {
        base.OnStop();
        if (_group >= 0)
            Body.System.HudSystem.RemoveHudBar(Body, _group);
        _group = -1;
    }

    protected void Show(HudBloodShowWhen when, float3 offset, HudBloodAssetReference? asset)
    {
        var bars = Body.System.HudSystem;
        _group = bars.RegisterHud(ConfigsManager.Instance.Read<HudBlood>(asset.GetAssetIdentity()));
        if (_group >= 0)
            bars.AddHudBar(new(when, offset, Body), _group);
    }
}

public class HudBloodBar(HudBloodBarWrapper data) : HudBarComponent<HudBloodBarWrapper>(data)
{
    public override void OnStart()
    {
        base.OnStart();
        Show(data.When, data.Offset, data.Asset);
    }
}

/// <summary>The bar for a range of levels, which includes both ends.</summary>
[Authored]
public class LevelHud
{
    public int2 Levels;

    /// <inheritdoc cref="HudBar.When"/>
    public HudBloodShowWhen When;

    /// <inheritdoc cref="HudBar.Offset"/>
    public float3 Offset;
    public HudBloodAssetReference? Asset;
}

/// <summary>Gives a kind of body a health bar that depends on its level.</summary>
public class BodyMultLevelHudBarWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public LevelHud[] Bars = [];

    public IActorBodyComponent? Create() => Bars.Length == 0 ? null : new BodyMultLevelHudBar(this);

    /// <summary>The first bar for this level, or null.</summary>
    public LevelHud? TryFind(int level)
    {
        foreach (var bar in Bars)
        {
            if (bar.Levels.x <= level && level <= bar.Levels.y)
                return bar;
        }
        return null;
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var bar in Bars)
        {
            if (bar.Asset.NotNull())
                assets.Add(bar.Asset);
        }
    }
}

public class BodyMultLevelHudBar(BodyMultLevelHudBarWrapper data) : HudBarComponent<BodyMultLevelHudBarWrapper>(data), IEntityReset
{
    public override void OnStart()
    {
        base.OnStart();
        if (data.TryFind(Body.Level) is { } bar)
            Show(bar.When, bar.Offset, bar.Asset);
    }

    /// <summary>Replaces the bar, because the level may have changed.</summary>
    public void OnEntityReset()
    {
        OnStop();
        OnStart();
    }
}
