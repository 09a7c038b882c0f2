using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>A model that is shown on tiles with certain layers and marks.</summary>
[Authored]
public class TiledMapCellRender
{
    public AppearanceAssetReference Asset = new();
    public TileLayerMask LayerMask;

    /// <summary>The marks that the tile must have, all of them.</summary>
    public TileStatusMask StatusMask;
}

/// <summary>Shows the tiles of a map.</summary>
public class TiledMapRendererWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public TiledMapCellRender[] Renders = [];

    public IActorBodyComponent Create() => new TiledMapRenderer(this);

    public void CollectAssets(List<AssetReference> assets) => assets.AddRange(Renders.Select(render => render.Asset));
}

/// <summary>Shows a model on each visible tile of a map.</summary>
public unsafe class TiledMapRenderer(TiledMapRendererWrapper data) : AbstractActorBodyComponent<TiledMapRendererWrapper>(data)
{
    private const AppearanceOptions Options = AppearanceOptions.Position | AppearanceOptions.Rotation | AppearanceOptions.Scale;

    private IAppearance?[] _appearances = [];

    /// <summary>The models of all tiles, tile by tile; null where nothing is shown.</summary>
    public ReadOnlySpan<IAppearance?> Appearances => _appearances;

    public override void OnStart()
    {
        base.OnStart();
        var map = FindMap();
        _appearances = map.IsNull ? [] : new IAppearance?[map.Count * data.Renders.Length];
    }

    /// <summary>Removes the models, since the next map with this body has other tiles.</summary>
    public override void OnStop()
    {
        base.OnStop();
        foreach (ref var appearance in _appearances.AsSpan())
            Recycle(ref appearance);
    }

    public override void OnUpdate(float delta, float playSpeed)
    {
        base.OnUpdate(delta, playSpeed);
        var map = FindMap();
        if (map.IsNull || Body.System.HAManager is not { } manager)
            return;
        for (var i = 0; i < _appearances.Length; i++)
        {
            var render = data.Renders[i % data.Renders.Length];
            var index = i / data.Renders.Length;
            ref var appearance = ref _appearances[i];
            if (!IsSeen(*map[index], render))
            {
                Recycle(ref appearance);
                continue;
            }
            if (appearance == null)
            {
                appearance = manager.RequireAppearance(render.Asset.GetAssetIdentity());
                appearance?.Start();
            }
            var place = map.IndexCenter(new(index % map.Cells.x, index / map.Cells.x));
            appearance?.Update(Body.RealDelta, place, Quaternion.Identity, float3.One, Quaternion.Identity, Options);
        }
    }

    private static bool IsSeen(in NativeTile tile, TiledMapCellRender render) =>
        render.LayerMask.Has(tile.Layer) && ((int)render.StatusMask & ~tile.Status) == 0;

    /// <summary>The map, or none if its entity is gone.</summary>
    private NativeTiledMap FindMap()
    {
        if (!Body.System.Nodes.TryGet(Body.Entity, out var node, EntityRequireLevel.NotNull))
            return default;
        var component = Body.System.Accessor.Get<TiledMap>(node, safety: true);
        return component == null ? throw new InvalidOperationException($"{Body.Entity} isn't a tiled map entity") : component->Map;
    }

    private void Recycle(ref IAppearance? appearance)
    {
        if (appearance == null)
            return;
        appearance.Stop();
        Body.System.HAManager!.RecycleAppearance(appearance);
        appearance = null;
    }
}
