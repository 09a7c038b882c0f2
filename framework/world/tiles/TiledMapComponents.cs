using Engine.Entities;

namespace Framework.World;

/// <summary>Makes an entity a map of tiles.</summary>
public struct TiledMap : IEntityComponent
{
    /// <summary>The id of the map's config.</summary>
    public int Id;

    /// <summary>The tiles; null until the entity exists.</summary>
    public NativeTiledMap Map;
}

/// <summary>The version of all maps of a world, which grows with every change.</summary>
public unsafe struct TiledMapVersionComponent(int* value) : IEntityComponent
{
    public readonly int* Value = value;

    public readonly int Version => *Value;
}

/// <summary>The tiles on which an entity stands.</summary>
public struct TileOccupier : IEntityComponent
{
    /// <summary>The entity of the map. In requests and saves it holds an <see cref="EntitySerialized"/>.</summary>
    public EntityAbbr MapEntity;
    public TiledRect Rect;

    /// <summary>Whether the entity keeps its own rotation. Otherwise it is rotated as the tiles are.</summary>
    public bool NotRotateWithRect;

    /// <summary>Creates the component for a request for a new entity.</summary>
    public static TileOccupier Raw(TiledRect rect, bool notRotateWithRect) =>
        new() { MapEntity = new EntitySerialized(rect.Map), Rect = rect, NotRotateWithRect = notRotateWithRect };
}
