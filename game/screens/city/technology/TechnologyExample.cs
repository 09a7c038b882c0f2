using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Fills the player's data for the examples of the technology screens: some are studied, one is in progress.</summary>
internal static class TechnologyExample
{
    public const int Studying = 1008;

    public static void Make(RunnableNode context)
    {
        var technologies = context.Require<TechnologyDataManager>();
        var items = context.Require<ItemDataManager>();
        foreach (var id in new[] { 1001, 1002, 1003, 1004, 1005 })
            technologies.PassTechnology(id);
        technologies.StartStudyTechnology(Studying);
        technologies.SetStudyProgress(Studying, 140);
        foreach (var (item, count) in new[] { (ItemIds.Coin, 900), (ItemIds.Steel, 620), (ItemIds.Stone, 250) })
            items.Update(new(item, count), true);
    }
}
