using Engine.Content;
using Engine.Maths;
using Framework.Base;
using Framework.World;
using Game.Modes;

namespace Tools;

/// <summary>The city as it is authored, in a file that ends with .city. What its buildings cost and make stands in the tables.</summary>
[Authored]
public sealed class CityFile
{
    /// <summary>The number of its map.</summary>
    public int Map;

    /// <summary>The address of what it looks like.</summary>
    public string Place = "";

    /// <summary>The name of its screen; none while that isn't there yet.</summary>
    public string Screen = "";

    public CityFileBuilding[] Buildings = [];

    /// <summary>How the site of a new building shows that somebody works there.</summary>
    public CityFileWork SiteWork = new();

    /// <summary>What stands in a new city.</summary>
    public CityFileSeed[] Standing = [];
}

/// <summary>A type of buildings.</summary>
[Authored]
public sealed class CityFileBuilding
{
    /// <summary>The number of its row in CityBuildBaseInfo.</summary>
    public int Type;

    /// <summary>In tiles.</summary>
    public int2 Size = new(1, 1);

    public CityBuildingTypeFilter Kinds;
    public FunctionBuildingOperation Function = FunctionBuildingOperation.None;

    /// <summary>What is shown over it; null for nothing.</summary>
    public string? Bubble;

    public CityFileWork Work = new();

    /// <summary>Whether it can study technologies.</summary>
    public bool Studies;

    /// <summary>Whether the player makes things there at once, after which it is seen working for a while.</summary>
    public bool IsWorkshop;

    /// <summary>Whether a worker comes with each.</summary>
    public bool BringsWorker;

    /// <summary>Seconds that the search of a heap takes; 0 for what is none.</summary>
    public int SearchTime;

    /// <summary>The row of DebrisPilesAward that says what is found.</summary>
    public int Reward;
}

/// <summary>How a building shows that it works, or is worked on.</summary>
[Authored]
public sealed class CityFileWork
{
    /// <summary>Seconds of a round: as long as the clip "work" of its model lasts, which begins anew with each.</summary>
    public float Round = 3;

    /// <summary>The effect of each round; null for none.</summary>
    public string? Effect;

    /// <summary>The point of the model where the effect plays.</summary>
    public DummyId Mount;

    /// <summary>The sound with which each round begins; null for none.</summary>
    public string? Sound;
}

[Authored]
public sealed class CityFileSeed
{
    /// <summary>Type × 100 + level.</summary>
    public int Building;

    /// <summary>Its first tile, counted from the left and from the viewer.</summary>
    public int2 Tile;
}
