/*
 * Turns a snapshot into a running world, for the launchers that derive from it. A launcher calls
 * Load, waits until _loader has finished, and then calls Open, which restores the snapshot into
 * the world of a new map; Close takes that map away again. Initialize must have run before, as it
 * finds the loader and the snapshots.
 */
using Engine.Machine;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.App;

/// <summary>Loads what the world of a snapshot needs, and opens its map beside itself.</summary>
public abstract class WorldLauncher<TWrapper> : ConfigurableComponent<TWrapper>, IInitializable
{
    protected ContentLoader _loader = null!;
    protected SnapshotManager _snapMgr = null!;

    public virtual void Initialize()
    {
        _loader = Context.FindComponent<ContentLoader>(true)!;
        _snapMgr = Context.FindComponent<SnapshotManager>(true)!;
    }

    protected void Load(Snapshot snapshot)
    {
        // The snapshot's own Id is that of its map, which Open reads later. A snapshot with two
        // entities asks for three configs, the map's and one for each entity.
        _loader.AddConfig(snapshot.Id);
        for (var i = 0; i < snapshot.EntityCount; i++)
            _loader.AddConfig(snapshot[i].Id);
        _loader.StartLoad();
    }

    /// <summary>The world begins to tick when all parts of the map are loaded.</summary>
    protected (MapNode Map, CombatWorld World) Open(Snapshot snapshot, CombatRuntimeType type)
    {
        var info = ConfigsManager.Instance.Read<MapNodeInfo>(snapshot.Id)
            ?? throw new InvalidOperationException($"The map {snapshot.Id} isn't loaded.");
        var map = new MapNode(0, info, type);
        Context.AddComponent(map);
        map.loader.LoadingAsync.Catch(_ =>
        {
            // A load that its scene cuts short is no damage.
            if (map.Context != null && LoadableHelper.IsLoaded(map.Context))
                StartFailure.ReportDamage();
        });
        try
        {
            var world = map.GetComponent<CombatWorld>() ?? throw new InvalidOperationException($"The map {snapshot.Id} has no world.");
            world.Restore(snapshot);
            // Checked after Restore, which brings the world to the snapshot's time. At frame 0 any
            // map passes; at frame 120 only one without MapStaticEntities does.
            if (world.Time.Frame > 0 && map.GetComponent<MapStaticEntities>() != null)
            {
                throw new InvalidOperationException($"The map {snapshot.Id} can't go on with a world that has already run: "
                    + "it would bring its first entities once more, and running skills, such as waves, aren't stored.");
            }
            return (map, world);
        }
        catch
        {
            // The map already hangs in the context, so it has to be taken out before the exception
            // goes on to the caller.
            Close(map);
            throw;
        }
    }

    protected static void Close(MapNode map)
    {
        // It goes with its scene.
        if (map.loader.IsLeaving)
            return;
        // A map without a context has nothing to be removed from, but is still destroyed.
        map.Context?.RemoveComponent(map);
        map.Destroy();
    }
}
