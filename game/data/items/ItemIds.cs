namespace Game.Data;

/// <summary>The ids of items that have a special meaning in code.</summary>
public static class ItemIds
{
    public const int Coin = 4001;
    public const int Diamond = 30002;

    /// <summary>Pays for entering a level.</summary>
    public const int Energy = 30000;

    public const int Steel = 30003;
    public const int Stone = 30004;
    public const int GoldEnergy = 30007;

    /// <summary>The experience that can be used for every card.</summary>
    public const int SharedExperience = 30006;

    /// <summary>Pays for the first levels of skills.</summary>
    public const int Gear = 30011;

    /// <summary>Can be converted to boost time.</summary>
    public const int Battery = 30013;

    /// <summary>The boost time of the city in frames.</summary>
    public const int BoostTime = 30014;

    /// <summary>The player's own experience.</summary>
    public const int PlayerExperience = 30015;
}
