using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>
/// The example of the player's cards, for showing the screens of formations alone. Some are upgraded, some are missing, and two bonds are
/// active.
/// </summary>
internal static class FormationExample
{
    public static void Make(RunnableNode context)
    {
        var cards = context.Require<CardDataManager>();
        var items = context.Require<ItemDataManager>();
        cards.UnlockHero([2003, 2004, 2006, 2007, 2008, 2010]);
        foreach (var (id, level, experience) in new[] { (2001, 4, 200), (2002, 3, 5000), (2003, 6, 300), (2005, 15, 0), (2010, 2, 100) })
        {
            var card = cards.GetCardInfo(id)!;
            card.PlayerData.CardLevel = level;
            cards.Update(card, true);
            items.Update(new(card.CardBaseInfo.ExpID, experience), true);
        }
        cards.GetSelectedFormationIds().ForEach(card => cards.RemoveFromFormation(card));
        foreach (var id in new[] { 2003, 2005, 2002, 2006, 2011 })
            cards.AddToFormation(id);
    }
}
