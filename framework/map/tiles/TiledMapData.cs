using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>An authored tile. Content may contain the layer alone.</summary>
public struct TiledItemData
{
    public TileLayer Layer;

    /// <summary>The direction of the tile, in which things on it are rotated.</summary>
    public TileDirection Direction;

    /// <summary>The height of the tile's ground above that of the map. Things still stand at the height of the map.</summary>
    public float Height;

    public static implicit operator TiledItemData(TileLayer layer) => new() { Layer = layer };
}

/// <summary>The authored tiles of a map.</summary>
public class TiledMapData : IdentityData
{
    /// <summary>The number of tiles along x and z.</summary>
    public int2 Count;

    /// <summary>The size of one tile.</summary>
    public float2 CellSize = new(1, 1);

    /// <summary>The tiles row by row, beginning with the smallest z.</summary>
    public TiledItemData[] Items = [];

    /// <summary>Creates the running map of an entity.</summary>
    public unsafe NativeTiledMap Create(Entity entity, float3 position, Quaternion rotation, float scale, int* globalVersion)
    {
        if (Count.x < 1 || Count.y < 1)
            throw new InvalidOperationException("Tiled Map can't be empty");
        if (Items.Length != (long)Count.x * Count.y)
            throw new InvalidOperationException("data size error");
        var map = new NativeTiledMap(entity, Count, CellSize, position, rotation, scale, globalVersion);
        for (var i = 0; i < Items.Length; i++)
            map.Tiles[i] = new(Items[i].Layer, Items[i].Direction);
        ++*globalVersion;
        return map;
    }
}

public class TiledMapAsset : ConfigAsset<TiledMapData>;

public class TiledMapAssetReference(string guid = "") : ConfigAssetReference<TiledMapAsset>(guid);

/// <summary>Makes the entities of a kind tiled maps, which are centred on them.</summary>
public class TiledMapWrapper : SettingsComponentWrapper<TiledMap>, IInitializable, IDestroyable
{
    public TiledMapData data = new();

    public void Initialize() => ConfigsManager.Instance.AddNested(data);

    public void Destroy() => ConfigsManager.RemoveNested(data);

    protected override TiledMap Create(CombatTick tick) => new() { Id = data.Key };
}
