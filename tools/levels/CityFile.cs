using Engine.Content;
using Engine.Maths;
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

    /// <summary>The skill that shows how it works.</summary>
    public string Bustle = "city/bustle";

    /// <summary>Whether it can study technologies.</summary>
    public bool Studies;

    /// <summary>Whether a worker comes with each.</summary>
    public bool BringsWorker;

    /// <summary>Seconds that the search of a heap takes; 0 for what is none.</summary>
    public int SearchTime;

    /// <summary>The row of DebrisPilesAward that says what is found.</summary>
    public int Reward;
}

[Authored]
public sealed class CityFileSeed
{
    /// <summary>Type × 100 + level.</summary>
    public int Building;

    /// <summary>Its first tile, counted from the left and from the viewer.</summary>
    public int2 Tile;
}
