using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>The heroes with which their screens are shown by themselves: two are there, and one of them is new.</summary>
internal static class HeroExample
{
    public const int Lancer = 2101, Mason = 2102;

    public static void Make(RunnableNode context)
    {
        var heroes = context.FindComponent<HeroInfoDataManager>(true)!;
        heroes.GetNewHero(Lancer);
        heroes.GetNewHero(Mason);
        heroes.HeroNewClear(Lancer);
        heroes.SelectHero(Lancer);
    }
}
