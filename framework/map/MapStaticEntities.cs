using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>An authored entity of a map: a kind with its position, or the text of a stored entity.</summary>
[Authored]
public class EntityPersistent
{
    /// <summary>The text of a stored entity. If it is set, all other fields are ignored.</summary>
    public string Persistent = "";

    public EntityDataAssetReference? Kind;
    public float3 Position;

    /// <summary>The rotation around the upward axis in degrees, clockwise from forward.</summary>
    public float Direction;

    public EntityCamp Camp = EntityCamp.Neutral;
    public int Level;

    /// <summary>
    /// The tiles that the entity occupies: the first one, and the number along x and z. The entity stands in their centre.
    /// </summary>
    public int4 Tiles;

    /// <summary>Writes a request for the entity.</summary>
    /// <param name="writer">The writer for the request.</param>
    /// <param name="ids">The source of the world's instance ids.</param>
    /// <param name="ground">The instance id of the tiled map.</param>
    /// <param name="parent">The parent; null for none.</param>
    public void Write(EntitySnapWriter writer, UniqueIdentityGetter ids, int ground, EntitySerialized parent = default)
    {
        if (Persistent.Length > 0)
        {
            writer.SpawnPersistent(Persistent);
            return;
        }
        writer.Spawn(Kind.GetAssetIdentity(), ids.Get(), parent, default, new(Camp));
        writer.Write(new Translation { Value = Position });
        writer.Write(new Rotation { Value = Mathematics.FromEuler(new(0, Direction, 0)) });
        if (Level != 0)
            writer.Write(new EntityLevel(Level));
        if (Tiles.z == 0)
            return;
        var rect = new TiledRect(default, TileDirection.Up, new int2(Tiles.x, Tiles.y), new int2(Tiles.z, Tiles.w));
        writer.WriteRaw(new TileOccupier { MapEntity = new EntitySerialized(ground), Rect = rect, NotRotateWithRect = true });
    }
}

/// <summary>A group of entities that are spawned together.</summary>
[Authored]
public class MapStaticEntitiesBatch
{
    public string Key = "";

    /// <summary>Whether the entities are spawned at the start.</summary>
    public bool AutoCreate;

    public EntityPersistent[] Entities = [];
}

public class MapStaticEntitiesWrapper : ConfigurableComponentWrapper<MapStaticEntities>, IAssetCollector
{
    /// <summary>The kinds of the stored entities, which must be loaded with the map.</summary>
    public EntityDataAssetReference[] Assets = [];

    /// <summary>The kind of the tiled map, which is spawned at the start, centred on the origin.</summary>
    public EntityDataAssetReference? Ground;

    public MapStaticEntitiesBatch[] Batches = [];

    public void CollectAssets(List<AssetReference> assets)
    {
        assets.AddRange(Assets);
        AssetCollectorHelper.Collect(assets, [Ground]);
        foreach (var batch in Batches)
            AssetCollectorHelper.Collect(assets, [.. batch.Entities.Select(entity => entity.Kind)]);
    }
}

/// <summary>Spawns the authored entities of a map.</summary>
public class MapStaticEntities : ConfigurableComponent<MapStaticEntitiesWrapper>
{
    private int _ground;

    public override void OnStart()
    {
        base.OnStart();
        if (data.Ground.NotNull())
        {
            var spawner = Context.GetComponent<CombatWorld>()!.EntitySystem.Spawner;
            _ground = spawner.TaskIdentityGetter.Get();
            spawner.Spawn(data.Ground.GetAssetIdentity(), _ground, default, default).Finish();
        }
        foreach (var batch in data.Batches)
        {
            if (batch.AutoCreate)
                Spawn(batch);
        }
    }

    /// <summary>The batch with this key, or null.</summary>
    public MapStaticEntitiesBatch? Find(string key) => Array.Find(data.Batches, batch => batch.Key == key);

    /// <summary>
    /// Spawns a batch, whose entities exist from the world's next tick on. If one can't be read, the error is logged and the others are
    /// spawned.
    /// </summary>
    /// <param name="batch">A batch of this map.</param>
    /// <param name="onSpawned">Called with the kind of each entity.</param>
    /// <param name="parent">The parent of the entities; null for none.</param>
    public void Spawn(MapStaticEntitiesBatch batch, Action<int>? onSpawned = null, EntitySerialized parent = default)
    {
        var spawner = Context.GetComponent<CombatWorld>()!.EntitySystem.Spawner;
        using var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Temporary, spawner.Serializer);
        foreach (var entity in batch.Entities)
        {
            try
            {
                entity.Write(writer, spawner.TaskIdentityGetter, _ground, parent);
                spawner.AddSnap(writer.Snap, EntitySnapType.Create);
                onSpawned?.Invoke(writer.Snap.Id);
            }
            catch (Exception exception) { Log.Exception(new Exception($"Batch {batch.Key} of the map {Context}", exception)); }
        }
    }
}
