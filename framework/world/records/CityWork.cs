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

/// <summary>How long a production, a search or a study runs, in frames.</summary>
public struct CityTimer : IEntityComponent
{
    public CityTimerType Type;
    public int Birth;
    public int End;
    public bool Started;

    /// <summary>Whether a production begins anew by itself.</summary>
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

/// <summary>An item's store: a child of the player or of a building.</summary>
public struct WarehouseEntity : IEntityComponent
{
    /// <summary>-1 in a building's own store: it holds what the building produces.</summary>
    public int ItemKey;
    public int MaxStorageCapacity;
    public int CurrentStorage;
}

public struct ProductionEntity : IEntityComponent
{
    public int ItemKey;

    /// <summary>Frames until the next items are there.</summary>
    public int UnitTimer;
    public int UnitCount;
}

public struct DebrisPilesEntity : IEntityComponent
{
    public CityWorkState State;

    /// <summary>In frames.</summary>
    public int SearchTime;
    public int RewardIndex;
}

/// <summary>The technology that a building studies; all zero while it studies none.</summary>
public record struct TechnologyTreeEntity(int Id, CityWorkState State, int FrameCount) : IEntityComponent
{
    public static TechnologyTreeEntity Null => default;
}
