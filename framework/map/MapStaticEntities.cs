using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>An entity that stands on a map: a kind at a place, or the text of a stored one.</summary>
[Authored]
public class EntityPersistent
{
    /// <summary>The stored one; then nothing below counts.</summary>
    public string Persistent = "";

    public EntityDataAssetReference? Kind;
    public float3 Position;

    /// <summary>Degrees about the upward axis, to the right from where north is forward.</summary>
    public float Direction;

    public EntityCamp Camp = EntityCamp.Neutral;
    public int Level;

    /// <summary>The tiles that it takes: the first one, and how many along x and z. In their middle it stands.</summary>
    public int4 Tiles;

    /// <summary>Writes a request for it.</summary>
    /// <param name="writer">Takes it.</param>
    /// <param name="ids">Those of the world.</param>
    /// <param name="ground">The instance id of the map of tiles.</param>
    /// <param name="parent">Null for none.</param>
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

/// <summary>Entities that come together.</summary>
[Authored]
public class MapStaticEntitiesBatch
{
    public string Key = "";

    /// <summary>Whether they are there from the beginning.</summary>
    public bool AutoCreate;

    public EntityPersistent[] Entities = [];
}

public class MapStaticEntitiesWrapper : ConfigurableComponentWrapper<MapStaticEntities>, IAssetCollector
{
    /// <summary>The kinds of stored entities, which are loaded with the map.</summary>
    public EntityDataAssetReference[] Assets = [];

    /// <summary>The kind of the map of tiles, which is there from the beginning, around the origin.</summary>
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

/// <summary>Puts the entities of a map into its world.</summary>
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

    /// <summary>Null where the map has none of this name.</summary>
    public MapStaticEntitiesBatch? Find(string key) => Array.Find(data.Batches, batch => batch.Key == key);

    /// <summary>They are there from the world's next tick on. One that can't be read is named, and keeps no other away.</summary>
    /// <param name="batch">One of this map.</param>
    /// <param name="onSpawned">Hears the kind of each.</param>
    /// <param name="parent">Whose children they are; null for none.</param>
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
