using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.World;

namespace Game.Modes;

/// <summary>The action of a building's function button.</summary>
public enum FunctionBuildingOperation
{
    /// <summary>Shows the products and the store.</summary>
    SecondProduction,
    /// <summary>Opens the building's screen.</summary>
    GoToUI,
    /// <summary>Sends a worker to search the debris.</summary>
    DebrisPiles,
    None,
}

/// <summary>The values of a building's kind that city screens use.</summary>
[Authored]
public class CityBuildingInfoComponent
{
    /// <summary>The seconds of construction work; below 1 it never ends.</summary>
    public int ConstructionTime;
    public CityBuildingTypeFilter BuildingType;
    public FunctionBuildingOperation FunctionOperation = FunctionBuildingOperation.None;
}

/// <summary>Makes a kind of entity a building of the city.</summary>
public class CityBuildingInfoComponentWrapper : ComponentWrapper
{
    public CityBuildingInfoComponent Info = new();

    /// <summary>What is known of a kind of buildings; nothing where there is none.</summary>
    public static CityBuildingInfoComponent Find(int kind) =>
        ConfigsManager.Instance.Read<EntityData>(kind)?.Read<CityBuildingInfoComponentWrapper>()?.Info ?? new();

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<ConstructionState>();
        types.Attach<ConstructionTimer>();
        types.Attach<CityBuildingSettings>();
        types.Attach<OccupyWorkEntity>();
        types.Attach<OldTileOccupier>();
        if (Info.BuildingType == CityBuildingTypeFilter.Destroyed)
            types.Attach<CityDestroyedBuild>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        var frames = build.Tick.Convert2Limit(Info.ConstructionTime);
        build.AddComponent(new ConstructionTimer { Timer = frames, End = frames });
        build.AddComponent(new CityBuildingSettings(Info.BuildingType));
        build.AddComponent(new OldTileOccupier { Rect = TiledRect.Empty });
    }
}

/// <summary>Tells which building a card represents.</summary>
public class CityBuildingCardComponentWrapper : ControllerWrapper
{
    /// <summary>The number of the building: type × 100.</summary>
    public int Key;
}

/// <summary>The rotations that buildings can have.</summary>
public static class CityBuildingRotation
{
    public static readonly Quaternion Left = Quaternion.Identity;
    public static readonly Quaternion Right = Mathematics.FromEuler(new(0, -90, 0));

    /// <summary>An invalid rotation, for no building.</summary>
    public static readonly Quaternion Zero;
}
