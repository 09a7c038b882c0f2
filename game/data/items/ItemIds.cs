namespace Game.Data;

/// <summary>Items that code knows by their numbers.</summary>
public static class ItemIds
{
    public const int Coin = 4001;
    public const int Diamond = 30002;

    /// <summary>The experience that serves every card.</summary>
    public const int SharedExperience = 30006;
}
