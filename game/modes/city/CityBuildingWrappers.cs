using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Game.Modes;

/// <summary>What the button of a building with a function does.</summary>
public enum FunctionBuildingOperation
{
    /// <summary>Shows what it produces and has in store.</summary>
    SecondProduction,
    /// <summary>Opens its screen.</summary>
    GoToUI,
    /// <summary>Sends a worker to search it.</summary>
    DebrisPiles,
    None,
}

/// <summary>What city screens read of a building's kind.</summary>
[Authored]
public class CityBuildingInfoComponent
{
    /// <summary>Seconds of the work on it; without end below 1.</summary>
    public int ConstructionTime;
    public CityBuildingTypeFilter BuildingType;
    public FunctionBuildingOperation FunctionOperation = FunctionBuildingOperation.None;
}

/// <summary>Makes a kind a building of the city.</summary>
public class CityBuildingInfoComponentWrapper : ComponentWrapper
{
    public CityBuildingInfoComponent Info = new();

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

/// <summary>Says which building a card stands for.</summary>
public class CityBuildingCardComponentWrapper : ControllerWrapper
{
    /// <summary>The building's type × 100.</summary>
    public int Key;
}

/// <summary>The ways in which buildings face.</summary>
public static class CityBuildingRotation
{
    public static readonly Quaternion Left = Quaternion.Identity;
    public static readonly Quaternion Right = Mathematics.FromEuler(new(0, -90, 0));

    /// <summary>None at all.</summary>
    public static readonly Quaternion Zero;
}
