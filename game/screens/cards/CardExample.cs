/*
 * Fills the card and item managers of the given context with sample data, so that a card screen
 * has something to show: an owned card at level 6, with money and experience stored beside it.
 */
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>The example of a card, for showing the screens of cards alone. It can be upgraded several times.</summary>
internal static class CardExample
{
    private const int ArcTower = 2003;

    public static PlayerCardInfo Make(RunnableNode context)
    {
        var cards = context.Require<CardDataManager>();
        var card = cards.GetCardInfo(ArcTower)!;
        card.PlayerData.HaveCard = true;
        card.PlayerData.CardLevel = 6;
        // Skills get 3, 2, 1 and so on in list order; a fourth one would get 0.
        var level = 3;
        foreach (var skill in card.CardBaseInfo.Skills)
            card.PlayerData.SkillLevel[skill] = level--;
        cards.Update(card, true);
        var items = context.Require<ItemDataManager>();
        List<ItemInfo> owned =
        [
            new(ItemIds.Coin, 12480), new(ItemIds.Diamond, 860), new(ItemIds.SharedExperience, 4200),
            new(card.CardBaseInfo.ExpID, 1080), new(30011, 9), new(30012, 1),
        ];
        owned.ForEach(item => items.Update(item, true));
        return card;
    }
}
