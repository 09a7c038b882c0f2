namespace Game.Screens;

/// <summary>A bond of the player's units, which is lit while all its members stand.</summary>
public class CombatSmallFettersItemBusiness() : SmallFettersItemBusiness(Reset, Set)
{
    public static new readonly string Reset = "CombatSmallFettersItemBusiness_Reset";
    public static new readonly string Set = "CombatSmallFettersItemBusiness_Set";
}
