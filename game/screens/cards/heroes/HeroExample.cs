using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>The example of the player's heroes, for showing their screens alone. He has two, one of whom is new.</summary>
internal static class HeroExample
{
    public const int Lancer = 2101, Mason = 2102;

    public static void Make(RunnableNode context)
    {
        var heroes = context.Require<HeroInfoDataManager>();
        heroes.GetNewHero(Lancer);
        heroes.GetNewHero(Mason);
        heroes.HeroNewClear(Lancer);
        heroes.SelectHero(Lancer);
    }
}
