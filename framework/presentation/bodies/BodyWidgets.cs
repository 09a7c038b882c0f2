/*
 * Plays effects at the dummies of a body and stops them when the component stops. Each wrapper
 * holds the authored entries, lists their assets and creates its component. One component plays
 * its entries at start and lets callers add or remove effects; the other picks entries by the
 * body's level and checks them again at each entity reset. Both start effects through the same
 * Play method and stop them by instance id.
 */
using Engine.Content;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Mounts additional models or effects on a body.</summary>
public class BodyWidgetsWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public BodyWidgetData[] Widgets = [];

    public IActorBodyComponent Create() => new BodyWidgets(this);

    public void CollectAssets(List<AssetReference> assets) =>
        assets.AddRange(Widgets.Select(widget => widget.Asset).Where(asset => asset.NotNull()));
}

[Authored]
public class BodyWidgetData
{
    public AppearanceAssetReference Asset = new();
    public DummyId Mount;
}

public class BodyWidgets(BodyWidgetsWrapper data) : AbstractActorBodyComponent<BodyWidgetsWrapper>(data)
{
    /// <summary>
    /// Holds just the effects that Play returned, so a place in this list need not match one in
    /// data.Widgets.
    /// </summary>
    private readonly List<FXBody> _widgets = [];

    public override void OnStart()
    {
        base.OnStart();
        foreach (var widget in data.Widgets)
            AddWidget(widget.Asset, widget.Mount);
    }

    public override void OnStop()
    {
        base.OnStop();
        // Counts down because each removal shifts the later entries; counting up would skip every
        // second one.
        for (var i = _widgets.Count - 1; i >= 0; i--)
            RemoveWidget(i);
    }

    public void AddWidget(AppearanceAssetReference asset, DummyId mount)
    {
        // Play gives null if, for example, the body's system has no FX. Nothing is stored then, so
        // RemoveWidget can rely on FX having existed when an entry was added.
        if (Play(Body, asset, mount) is { } widget)
            _widgets.Add(widget);
    }

    public void RemoveWidget(FXBody widget)
    {
        // IndexOf gives -1 for an effect that isn't in the list, and the call then does nothing.
        if (_widgets.IndexOf(widget) is var place and >= 0)
            RemoveWidget(place);
    }

    /// <summary>Plays an effect on a body until it is stopped.</summary>
    internal static FXBody? Play(ActorBody body, AppearanceAssetReference asset, DummyId mount) =>
        body.System.FX?.Play(asset, body, body.GetDummy(mount), float.MaxValue, 1, AppearanceOptions.FXMap);

    private void RemoveWidget(int place)
    {
        Body.System.FX!.Stop(_widgets[place].InstanceId);
        _widgets.RemoveAt(place);
    }
}

/// <summary>Mounts models or effects on a body, depending on its level.</summary>
public class BodyMultLevelWidgetsWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public BodyMultLevelWidgetData[] Widgets = [];

    public IActorBodyComponent Create() => new BodyMultLevelWidgets(this);

    public void CollectAssets(List<AssetReference> assets) =>
        assets.AddRange(Widgets.Select(widget => widget.Asset).Where(asset => asset.NotNull()));
}

/// <summary>A model or effect for a range of levels, which includes both ends.</summary>
[Authored]
public class BodyMultLevelWidgetData
{
    public int2 Levels;
    public AppearanceAssetReference Asset = new();
    public DummyId Mount;
}

public class BodyMultLevelWidgets(BodyMultLevelWidgetsWrapper data)
    : AbstractActorBodyComponent<BodyMultLevelWidgetsWrapper>(data), IEntityReset
{
    /// <summary>
    /// Slot i belongs to data.Widgets[i]; null means that its effect isn't playing.
    /// </summary>
    private readonly FXBody?[] _widgets = new FXBody?[data.Widgets.Length];

    public override void OnStart()
    {
        base.OnStart();
        OnEntityReset();
    }

    public void OnEntityReset()
    {
        for (var i = 0; i < _widgets.Length; i++)
        {
            var widget = data.Widgets[i];
            // With Levels (3, 5), the effect starts at level 3, keeps playing at 4 and 5, and
            // stops at 6. The ??= prevents a second copy from starting while the level stays in
            // range, and tries again if Play gave null before.
            if (widget.Levels.x <= Body.Level && Body.Level <= widget.Levels.y)
                _widgets[i] ??= BodyWidgets.Play(Body, widget.Asset, widget.Mount);
            else
                Stop(i);
        }
    }

    public override void OnStop()
    {
        base.OnStop();
        for (var i = _widgets.Length - 1; i >= 0; i--)
            Stop(i);
    }

    private void Stop(int place)
    {
        // An empty slot is skipped, so this can be called for entries that never started or have
        // already stopped.
        if (_widgets[place] is { } widget)
            Body.System.FX!.Stop(widget.InstanceId);
        _widgets[place] = null;
    }
}
