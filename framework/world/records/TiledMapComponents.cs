using Engine.Entities;

namespace Framework.World;

/// <summary>The map of tiles that an entity is.</summary>
public struct TiledMap : IEntityComponent
{
    /// <summary>The id of the map's config.</summary>
    public int Id;

    /// <summary>Null until the entity is there.</summary>
    public NativeTiledMap Map;
}

/// <summary>Grows with every change of any map of a world.</summary>
public unsafe struct TiledMapVersionComponent(int* value) : IEntityComponent
{
    public readonly int* Value = value;

    public readonly int Version => *Value;
}

/// <summary>The tiles on which an entity stands.</summary>
public struct TileOccupier : IEntityComponent
{
    /// <summary>In requests and stored entities the map as a <see cref="EntitySerialized"/>.</summary>
    public EntityAbbr MapEntity;
    public TiledRect Rect;

    /// <summary>Otherwise the entity is turned to where the tiles face.</summary>
    public bool NotRotateWithRect;

    /// <summary>As a request for a new entity has it.</summary>
    public static TileOccupier Raw(TiledRect rect, bool notRotateWithRect) =>
        new() { MapEntity = new EntitySerialized(rect.Map), Rect = rect, NotRotateWithRect = notRotateWithRect };
}
