namespace Game.Data;

/// <summary>Items that code knows by their numbers.</summary>
public static class ItemIds
{
    public const int Coin = 4001;
    public const int Diamond = 30002;

    /// <summary>What entering a level costs.</summary>
    public const int Energy = 30000;

    public const int Steel = 30003;
    public const int Stone = 30004;
    public const int GoldEnergy = 30007;

    /// <summary>The experience that serves every card.</summary>
    public const int SharedExperience = 30006;

    /// <summary>It can be turned into boost time.</summary>
    public const int Battery = 30013;

    /// <summary>Frames for which everything in the city can run faster.</summary>
    public const int BoostTime = 30014;

    /// <summary>The player's own experience.</summary>
    public const int PlayerExperience = 30015;
}
