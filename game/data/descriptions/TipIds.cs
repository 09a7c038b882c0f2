namespace Game.Data;

/// <summary>The ids of the notices that code shows. Their texts stand in the table CommonTip.</summary>
public static class TipIds
{
    /// <summary>A card costs more build energy than the player has.</summary>
    public const int TooLittleBuildEnergy = 1000;

    /// <summary>A level costs more than the player has.</summary>
    public const int EntryCostMissing = 1001;

    public const int LevelLocked = 1002;

    /// <summary>A level is locked until another one is won.</summary>
    public const int LevelBefore = 1003;

    /// <summary>A tower was to stand where there is no room for it.</summary>
    public const int TowerPlace = 1004;

    /// <summary>A hero was to stand beside the way.</summary>
    public const int HeroPlace = 1005;

    /// <summary>A hero was to get a star before he had come back.</summary>
    public const int HeroFallen = 1008;

    /// <summary>A tower was to raise a repaired one, which has all its stars.</summary>
    public const int RepairedTower = 1009;

    /// <summary>What a star asks of the bastion: so much health, or so many hundredths of it.</summary>
    public const int StarForHealth = 1006, StarForHealthShare = 1007;

    /// <summary>A building costs more than the player has.</summary>
    public const int MaterialsMissing = 2000;

    /// <summary>Nothing else can be done with a building that is worked on.</summary>
    public const int UnderConstruction = 2003;

    public const int BeingSearched = 2004;
    public const int NoWorker = 2005;

    /// <summary>A building can't be changed while it works.</summary>
    public const int AtWork = 2006;

    /// <summary>The warehouses are full.</summary>
    public const int NoRoom = 2007;

    /// <summary>There can never be more buildings of a type.</summary>
    public const int MostBuildings = 2008;

    /// <summary>Another building of a type needs a study.</summary>
    public const int BuildingLimit = 2009;

    public const int FullBoost = 2010;
    public const int NoBattery = 2011;
    public const int BuildingLocked = 2012;
    public const int NoBoost = 2013;

    /// <summary>Something was found in a heap of debris.</summary>
    public const int Found = 2014;

    /// <summary>A building can't rise further without a study.</summary>
    public const int RaisingLimit = 2015;

    /// <summary>A building was to stand on tiles that aren't free.</summary>
    public const int BuildingPlace = 2016;

    /// <summary>The guide names goods that the player lacks, and says where he finds them.</summary>
    public const int FindAtWorks = 2017, FindInHeap = 2018, FindInFight = 2019, FindInShop = 2020, FindInTasks = 2021,
        FindPerhapsInFight = 2022;

    public const int HighestLevel = 3000;
    public const int CardMaterialsMissing = 3001;
    public const int CardLevelTooLow = 3003;
    public const int SkillMaterialsMissing = 3004;

    /// <summary>No more levels can be chosen for a card.</summary>
    public const int MostLevels = 3005;

    public const int Least = 3006;

    /// <summary>The player doesn't have the card that he wants to upgrade.</summary>
    public const int CardMissing = 3007;

    /// <summary>There can't be more of something.</summary>
    public const int Most = 3008;

    /// <summary>Another technology is being studied.</summary>
    public const int OtherStudy = 4001;

    public const int InstituteTooLow = 4002;

    /// <summary>Another technology must be studied first.</summary>
    public const int StudyBefore = 4003;

    public const int StudyCostMissing = 4004;

    /// <summary>A study is finished, and its building out of sight.</summary>
    public const int StudyDone = 4005;

    /// <summary>The building in which a task is done doesn't exist yet.</summary>
    public const int BuildingMissing = 5000;

    /// <summary>A building doesn't work before the player has taken it over.</summary>
    public const int BuildingUnused = 5001;

    public const int Copied = 7001;
    public const int RenamingCostMissing = 7002;
    public const int WrongNameLength = 7003;
    public const int Renamed = 7004;
    public const int MayorRisen = 7005;

    /// <summary>A part of the saved city can't be read.</summary>
    public const int CityDamaged = 7006;

    /// <summary>An article of the shop costs more than the player has.</summary>
    public const int GoodsCostMissing = 8000;

    public const int DifficultyLocked = 9000;
    public const int SectionLocked = 9001;

    /// <summary>A box for stars waits in another place or difficulty.</summary>
    public const int BoxEarned = 9002;
}
