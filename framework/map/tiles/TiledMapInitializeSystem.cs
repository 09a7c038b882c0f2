/*
 * Keeps the tiles of running maps in step with the entities that come and go. Each update builds
 * the maps of new map entities and waits for them, then frees the tiles of disposed occupiers,
 * places new occupiers, and disposes the maps of disposed map entities. The jobs find a map
 * through its entity with the lookups in TiledMapAccess, and report a failure to create, occupy or
 * free per entity, so that the rest of the batch goes on. One native counter is shared by pointer
 * with the maps and, through a singleton, with readers such as the tile selection, which search
 * again when it changes.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;
using Framework.Assets;
using Framework.World;

namespace Framework.Map;

public class TiledMapInitializeSystemWrapper : UnmanagedCombatSystemWrapper<TiledMapInitializeSystem>, ISingletonArchetypeBuilder
{
    public void BuildArchetype(List<ComponentType> types) => types.Attach<TiledMapVersionComponent>();
}

/// <summary>Creates the tiles of new maps, lets new entities occupy their tiles, and frees the tiles of disposed ones.</summary>
public unsafe struct TiledMapInitializeSystem : IUnmanagedSystem
{
    /// <summary>
    /// Owned by this system, from OnCreate to OnDestroy. The singleton and the map jobs hold copies
    /// of the pointer, so the address must stay the same in between.
    /// </summary>
    private int* _version;
    private EntityQuery _mapSpawning;
    private EntityQuery _mapDisposing;
    private EntityQuery _holderSpawning;
    private EntityQuery _holderDisposing;
    private EntityQuery _maps;
    private MapJob _createMaps;
    private MapJob _disposeMaps;
    private OccupierCreatingJob _occupy;
    private HolderDisposingJob _restore;

    /// <summary>The version of all maps, which grows with every change.</summary>
    public readonly int Version => *_version;

    /// <summary>
    /// The counter has to be allocated first, because the singleton and both map jobs copy its
    /// pointer here.
    /// </summary>
    public void OnCreate(ref SystemState state)
    {
        _version = NativeMemory.AllocateZeroed<int>(1, AllocatorKind.Persistent);
        state.SetSingleton(new TiledMapVersionComponent(_version));
        _mapSpawning = state.Begin().Spawning().All<TiledMap>().Finish(state);
        _mapDisposing = state.Begin().Disposing().All<TiledMap>().Finish(state);
        _holderSpawning = state.Begin().Spawning().All<TileOccupier>().Finish(state);
        _holderDisposing = state.Begin().Disposing().All<TileOccupier>().Finish(state);
        _maps = state.Begin().All<TiledMap>().Finish(state);
        _createMaps = new(state, isSpawning: true, _version);
        _disposeMaps = new(state, isSpawning: false, _version);
        _occupy = new(state);
        _restore = new(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        // The job must be finished, because the main thread may add to the configs that it reads.
        if (!_mapSpawning.IsEmpty)
            state.Dispatch(_createMaps, _mapSpawning).Complete();
        // Tiles are freed first, so that a new entity can replace a disposed one.
        state.Dispatch(_restore, _holderDisposing, parallel: false);
        // Not parallel, because occupiers from different batches can stand on the same map, and
        // testing and taking tiles are separate steps. If two new entities want the same tile, the
        // first gets it and the second fails the test.
        state.Dispatch(_occupy, _holderSpawning, parallel: false);
        // Maps go last, as the dispatch of _restore above may still free tiles on a map that is
        // disposed in the same update.
        state.Dispatch(_disposeMaps, _mapDisposing);
    }

    public void OnDestroy(ref SystemState state)
    {
        // The maps were built with the pointer to the counter, so they are disposed before it is
        // freed.
        _maps.RunBatches(_disposeMaps);
        NativeMemory.Free(_version, AllocatorKind.Persistent);
    }
}

/// <summary>Creates the maps of new entities, or disposes those of disposed ones.</summary>
public readonly unsafe struct MapJob(in SystemState state, bool isSpawning, int* globalVersion) : IBatchJob
{
    private readonly ComponentHandle<TiledMap> _maps = state.GetComponentHandle<TiledMap>();
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
    private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>(isReadOnly: true);
    private readonly ComponentHandle<Scale> _scales = state.GetComponentHandle<Scale>(isReadOnly: true);

    public void Execute(ChunkView batch, int index)
    {
        var maps = batch.Get(_maps);
        if (!isSpawning)
        {
            foreach (ref var map in maps)
                map.Map.Dispose();
            return;
        }
        var entities = batch.Get(default(EntityHandle));
        for (var i = 0; i < maps.Length; i++)
        {
            // If the config is missing, or Create rejects its size, Map isn't assigned. Occupiers
            // of that map then fail in GetTiledMap and are reported themselves.
            try
            {
                var data = ConfigsManager.Instance.Read<TiledMapData>(maps[i].Id)
                    ?? throw new InvalidOperationException($"{entities[i]} has no tiles: {maps[i].Id} isn't loaded.");
                // Create also raises the version, which makes a running tile selection collect its
                // candidates anew.
                maps[i].Map = data.Create(
                    entities[i], batch.Get(_translations)[i].Value, batch.Get(_rotations)[i].Value,
                    batch.Get(_scales)[i].Value, globalVersion);
            }
            catch (Exception exception) { JobSystem.Report(exception, maps[i].Id); }
        }
    }
}

/// <summary>Places new entities on their tiles. If this isn't possible, the error is logged and the others are placed.</summary>
public readonly unsafe struct OccupierCreatingJob(in SystemState state) : IBatchJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<TileOccupier> _occupiers = state.GetComponentHandle<TileOccupier>();
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>();
    private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>();

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var occupiers = batch.Get(_occupiers);
        for (var i = 0; i < occupiers.Length; i++)
        {
            try { Occupy(entities[i], ref occupiers[i], ref batch.Get(_translations)[i], ref batch.Get(_rotations)[i]); }
            catch (Exception exception)
            {
                // Without tiles, the entity must not free any later.
                (occupiers[i].MapEntity, occupiers[i].Rect) = (default, TiledRect.Empty);
                JobSystem.Report(exception, _world->Nodes[entities[i]]->Id);
            }
        }
    }

    /// <summary>
    /// Expects MapEntity and Rect to be set before the entity spawns. Throws if it can't be placed,
    /// and Execute then clears both.
    /// </summary>
    private void Occupy(Entity entity, ref TileOccupier occupier, ref Translation translation, ref Rotation rotation)
    {
        if (occupier.MapEntity.IsNull)
            throw new InvalidOperationException("Occupier.Map is Null");
        // HolderDisposingJob finds the map by Rect.Map alone, so without this the tiles would not
        // be freed on the right map.
        occupier.Rect.Map = occupier.MapEntity;
        if (occupier.Rect.IsEmpty)
            throw new InvalidOperationException("Occupier Rect Is Empty");
        var map = _world->Accessor.GetTiledMap(_world->Nodes, occupier.MapEntity);
        // No result is read, so a refusal can only arrive as an exception. It must come before
        // Occupy, so that a refused entity takes no tiles.
        map.CheckFree(occupier.Rect, entity);
        map.Occupy(occupier.Rect, entity);
        map.Place(occupier.Rect, occupier.NotRotateWithRect, out translation, ref rotation);
    }
}

/// <summary>Frees the tiles of disposed entities, unless their map is gone too.</summary>
public readonly unsafe struct HolderDisposingJob(in SystemState state) : IBatchJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<TileOccupier> _occupiers = state.GetComponentHandle<TileOccupier>(isReadOnly: true);

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var occupiers = batch.Get(_occupiers);
        for (var i = 0; i < occupiers.Length; i++)
        {
            var rect = occupiers[i].Rect;
            // The rect is empty if placing failed, so nothing was taken.
            if (rect.IsEmpty || !_world->Accessor.TryGetTiledMap(_world->Nodes, rect.Map, out var map))
                continue;
            try { map.Restore(rect, entities[i]); }
            catch (Exception exception) { JobSystem.Report(exception, _world->Nodes[entities[i]]->Id); }
        }
    }
}

public static unsafe class TiledMapAccess
{
    /// <summary>The running map of an entity.</summary>
    public static NativeTiledMap GetTiledMap(this EntityAccessor accessor, EntityNodeStorage nodes, EntityAbbr entity)
    {
        var map = accessor.Get<TiledMap>(nodes[entity])->Map;
        return map.IsNull ? throw new InvalidOperationException("Map Is Null") : map;
    }

    /// <summary>Gets the running map of an entity; false if it doesn't exist.</summary>
    public static bool TryGetTiledMap(this EntityAccessor accessor, EntityNodeStorage nodes, EntityAbbr entity, out NativeTiledMap map)
    {
        // A missing entity or component gives null, which becomes a default map and so the result
        // false, where GetTiledMap would throw.
        var component = nodes.TryGet(entity, out var node, EntityRequireLevel.NotNull) ? accessor.Get<TiledMap>(node, safety: true) : null;
        map = component == null ? default : component->Map;
        return !map.IsNull;
    }

    /// <summary>The position in the centre of some tiles, and the rotation in their direction if it isn't to be kept.</summary>
    public static void Place(this NativeTiledMap map, TiledRect rect, bool notRotate, out Translation translation, ref Rotation rotation)
    {
        var center = map.RectCenter(rect);
        // The height is that of the map's surface, whatever height the entity had before.
        translation = new() { Value = new(center.X, map.Surface, center.Z) };
        // Each step of the direction turns by -90 degrees: 1 gives a yaw of -90, 2 gives -180.
        // Otherwise the entity keeps the rotation it spawned with.
        if (!notRotate)
            rotation = new() { Value = CombatUtility.Yaw2Quaternion((int)rect.Direction * -90) };
    }
}
