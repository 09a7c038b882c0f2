namespace Game.Data;

/// <summary>The ids of buildings at a level: type × 100 + level. Level 0 is the site of a new building, and 99 its ruin.</summary>
public static class BuildingIds
{
    private const int Levels = 100;

    public static int At(int type, int level) => type * Levels + level;

    public static int TypeOf(int id) => id / Levels;

    public static int LevelOf(int id) => id % Levels;

    public static bool IsRuin(int id) => LevelOf(id) == CityBuildingDataManager.SpecialLevel;
}

/// <summary>The ids of the rows with the numbers of a card or a monster at a level: unit × 1000 + level.</summary>
public static class UnitNumberIds
{
    public const int Levels = 1000;

    public static int At(int unit, int level) => unit * Levels + level;

    public static int UnitOf(int id) => id / Levels;

    public static int LevelOf(int id) => id % Levels;
}

/// <summary>
/// The ids of what belongs to a card. They have one digit more than the card's own id: 0 for the prop in the player's hand.
/// </summary>
public static class CardPartIds
{
    private const int Parts = 10;

    public static int PropOf(int card) => card * Parts;

    public static int CardOf(int part) => part / Parts;
}

/// <summary>The ids of the rows with the numbers of a skill at a level: skill × 100 + level.</summary>
public static class SkillNumberIds
{
    public const int Levels = 100;

    public static int At(int skill, int level) => skill * Levels + level;

    public static int SkillOf(int id) => id / Levels;
}

/// <summary>
/// The ids of the rows with the price of a skill's level: quality of the card × 1000 + place of the skill × 100 + level. The card's first
/// skill has the place 1.
/// </summary>
public static class SkillStepIds
{
    private const int Places = 10, Levels = 100;

    public static int At(int quality, int place, int level) => (quality * Places + place) * Levels + level;

    public static int QualityOf(int id) => id / Levels / Places;

    public static int PlaceOf(int id) => id / Levels % Places;

    public static int LevelOf(int id) => id % Levels;
}
