using Engine.Entities;

namespace Framework.World;

public enum CityWorkState { Normal, Working, PreWork, Worked, Disposed }

public enum RobotType { Hero, Robot }

/// <summary>A worker of the city.</summary>
public struct RobotEntity : IEntityComponent
{
    public RobotType Type;
    public CityWorkState WorkState;
}

/// <summary>The worker of a workplace, or the workplace of a worker.</summary>
public record struct OccupyWorkEntity(Entity Value) : IEntityComponent;

public enum CityTimerType { Produce, Search, Development }

/// <summary>The time of a production, a search or a study in frames.</summary>
public struct CityTimer : IEntityComponent
{
    public CityTimerType Type;
    public int Birth;
    public int End;
    public bool Started;

    /// <summary>Whether the production restarts by itself.</summary>
    public bool AutoStart;
    public bool IsPause;

    public void Start(int unitTimer, int mul)
    {
        Birth = 0;
        End = unitTimer * mul;
        Started = true;
    }

    public void Stop()
    {
        Started = false;
        Birth = 0;
        End = 0;
    }

    public void Pause() => IsPause = true;

    public void Play() => IsPause = false;
}

/// <summary>The store for an item: a child of the player or of a building.</summary>
public struct WarehouseEntity : IEntityComponent
{
    /// <summary>The item's key; -1 in a building's own store, which holds what the building produces.</summary>
    public int ItemKey;
    public int MaxStorageCapacity;
    public int CurrentStorage;
}

public struct ProductionEntity : IEntityComponent
{
    public int ItemKey;

    /// <summary>The number of frames for one production.</summary>
    public int UnitTimer;
    public int UnitCount;
}

public struct DebrisPilesEntity : IEntityComponent
{
    public CityWorkState State;

    /// <summary>The length of the search in frames.</summary>
    public int SearchTime;
    public int RewardIndex;
}

/// <summary>The technology that a building studies; all zero for none.</summary>
public record struct TechnologyTreeEntity(int Id, CityWorkState State, int FrameCount) : IEntityComponent
{
    public static TechnologyTreeEntity Null => default;
}
