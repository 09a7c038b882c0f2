using Engine.Entities;

namespace Framework.World;

/// <summary>The purpose of a city building.</summary>
[Flags]
public enum CityBuildingTypeFilter
{
    Nothing = 0,
    Everything = -1,
    General = 1,
    Production = 2,
    Storage = 4,
    Functional = 8,
    Destroyed = 16,
}

public record struct CityBuildingSettings(CityBuildingTypeFilter BuildingType) : IEntityComponent
{
    public readonly bool HasType(CityBuildingTypeFilter type) => (type & BuildingType) != 0;
}

/// <summary>Where a building stood before it was lifted to be moved.</summary>
public struct OldTileOccupier : IEntityComponent
{
    public TiledRect Rect;
    public Quaternion Rotation;
}

/// <summary>Marks a ruin.</summary>
public struct CityDestroyedBuild : IEntityComponent;

public enum CityBubbleEffectType { ShowWarehouse, ShowProducing, ShowTimer, ShowWarehouseTip }

/// <summary>The bubble that the city shows over a building.</summary>
public record struct CityBubbleEffect(CityBubbleEffectType Type) : IEntityComponent;

/// <summary>A building that the player can build in a city.</summary>
public record struct BuildElement(int Id) : IEntityBufferElement;

/// <summary>A kind of entity that a new city begins with.</summary>
public record struct InitElement(int Id) : IEntityBufferElement;
