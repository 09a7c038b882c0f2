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
    /// <summary>The id of its map.</summary>
    public int Map;

    /// <summary>The address of the place that the player sees.</summary>
    public string Place = "";

    /// <summary>The name of its screen; empty while there is none.</summary>
    public string Screen = "";

    public CityFileBuilding[] Buildings = [];

    /// <summary>How the site of a new building shows that somebody works there.</summary>
    public CityFileWork SiteWork = new();

    /// <summary>The buildings of a new city.</summary>
    public CityFileSeed[] Standing = [];
}

/// <summary>A type of buildings.</summary>
[Authored]
public sealed class CityFileBuilding
{
    /// <summary>The id of its row in CityBuildBaseInfo.</summary>
    public int Type;

    /// <summary>The size in tiles.</summary>
    public int2 Size = new(1, 1);

    public CityBuildingTypeFilter Kinds;
    public FunctionBuildingOperation Function = FunctionBuildingOperation.None;

    /// <summary>The type of the bubble over it; null for none.</summary>
    public CityBubbleEffectType? Bubble;

    public CityFileWork Work = new();

    /// <summary>What the finished building does besides.</summary>
    public string[] Skills = [];

    /// <summary>Whether technologies are studied there.</summary>
    public bool Studies;

    /// <summary>Whether the player makes things there at once, after which it is seen working for a while.</summary>
    public bool IsWorkshop;

    /// <summary>Whether each such building brings another worker.</summary>
    public bool BringsWorker;

    /// <summary>The seconds that the search of a heap takes; 0 for other buildings.</summary>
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
    /// <summary>The building's id, which is its type × 100 + its level.</summary>
    public int Building;

    /// <summary>The first tile of the building, counted from the left and from the viewer.</summary>
    public int2 Tile;
}
