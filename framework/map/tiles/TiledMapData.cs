using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>An authored tile. Its layer may be written alone.</summary>
public struct TiledItemData
{
    public TileLayer Layer;

    /// <summary>What stands on the tile turns with it.</summary>
    public TileDirection Direction;

    /// <summary>How high its ground is above that of the map. Things stand at the map's height all the same.</summary>
    public float Height;

    public static implicit operator TiledItemData(TileLayer layer) => new() { Layer = layer };
}

/// <summary>The ground of a map, tile by tile.</summary>
public class TiledMapData : IdentityData
{
    /// <summary>How many tiles there are along x and along z.</summary>
    public int2 Count;

    /// <summary>The size of one tile.</summary>
    public float2 CellSize = new(1, 1);

    /// <summary>Row by row, from the smallest z on.</summary>
    public TiledItemData[] Items = [];

    /// <summary>Makes the running map of an entity.</summary>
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

/// <summary>Makes the entities of a kind maps of tiles, around where they are.</summary>
public class TiledMapWrapper : SettingsComponentWrapper<TiledMap>, IInitializable, IDestroyable
{
    public TiledMapData data = new();

    public void Initialize() => ConfigsManager.Instance.AddNested(data);

    public void Destroy() => ConfigsManager.RemoveNested(data);

    protected override TiledMap Create(CombatTick tick) => new() { Id = data.Key };
}
