namespace Game.Data;

/// <summary>What a won level has brought: items, experience for the cards, and stars.</summary>
public record Victory(List<ItemInfo> Got, List<CompleteAddExpItemData> Experience, List<bool> Stars) : Outcome(true, null, Got);

/// <summary>The experience that a card got for a won fight, as the result shows it.</summary>
public class CompleteAddExpItemData
{
    /// <summary>The card's id.</summary>
    public int Key;

    /// <summary>The card's experience before, as a part of what the next level needs.</summary>
    public float Start;

    /// <summary>The card's experience now, as a part of what the next level needs.</summary>
    public float End;

    /// <summary>The number of gained levels.</summary>
    public int AddLevel;

    /// <summary>The amount of gained experience.</summary>
    public int ExpCount;

    /// <summary>Whether the card already had enough experience for the next level before, or had no next level.</summary>
    public bool isMax;
}

// This part says which levels the player may enter, and pays out victories.
public partial class LevelDataManger
{
    /// <summary>Whether the player may begin a level. Its price is only paid after a victory.</summary>
    public Outcome CheckEntry(int id)
    {
        if (this[id] is not { IsUnlock: true })
            return Outcome.Refuse(TipIds.LevelLocked);
        var price = GetEnterResourceNeed(id);
        return price.Num > 0 && !Context.Require<ItemDataManager>().CheckItem(price, isRemove: true)
            ? Outcome.Refuse(TipIds.EntryCostMissing)
            : Outcome.Done();
    }

    /// <summary>Gives the player everything that a won level brings, takes its price, and records the victory.</summary>
    /// <param name="id">The level.</param>
    /// <param name="stars">Whether each condition for a star is met.</param>
    /// <param name="team">The cards that get experience.</param>
    /// <param name="savings">The money that isn't spent on the levels of these cards.</param>
    public Victory Win(int id, List<bool> stars, List<int> team, int savings = 0)
    {
        var row = Row(id);
        var items = Context.Require<ItemDataManager>();
        var cards = Context.Require<CardDataManager>();
        var awards = Context.Require<AwardDBModelGen>().GetAwardItemList(row.AwardId, isFirstTime: !GetLevelPassInfo(id));
        items.Give(awards);
        var price = row.GetNeedResource();
        if (price.Num > 0)
            items.RemoveItem(price.Key, price.Num);
        var experience = team.ConvertAll(Train);
        cards.UnlockHero(row.GetUnlockHeroIds());
        PassLevel(id, stars);
        return new(awards, experience, stars);

        CompleteAddExpItemData Train(int card)
        {
            cards.UpgradeCardToMax(card, row.RewardExp, out var start, out var end, out var levels, out var isMax, savings);
            return new() { Key = card, Start = start, End = end, AddLevel = levels, ExpCount = row.RewardExp, isMax = isMax };
        }
    }
}
