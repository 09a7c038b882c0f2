using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

// Each comparer looks at one property of cards. A sequence of comparers is an order.

/// <summary>Puts the player's cards first.</summary>
public struct IsHaveTowerCompare : IDatacompare<PlayerCardInfo>
{
    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) => b.PlayerData.HaveCard.CompareTo(a.PlayerData.HaveCard);
}

/// <summary>Puts the cards of the current formation last.</summary>
public struct IsUseInFormationCompare : IDatacompare<PlayerCardInfo>
{
    public CardDataManager CardDataManager;

    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) =>
        CardDataManager.CheckCardIsInFormation(a.Key).CompareTo(CardDataManager.CheckCardIsInFormation(b.Key));
}

public struct ByRarityCompare : IDatacompare<PlayerCardInfo>
{
    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) => a.CardBaseInfo.Quality.CompareTo(b.CardBaseInfo.Quality);
}

public struct ByRarityDescendingCompare : IDatacompare<PlayerCardInfo>
{
    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) => b.CardBaseInfo.Quality.CompareTo(a.CardBaseInfo.Quality);
}

public struct ByCostCompare : IDatacompare<PlayerCardInfo>
{
    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) => a.CardBaseInfo.Cost.CompareTo(b.CardBaseInfo.Cost);
}

public struct ByCostDescendingCompare : IDatacompare<PlayerCardInfo>
{
    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) => b.CardBaseInfo.Cost.CompareTo(a.CardBaseInfo.Cost);
}

/// <summary>Puts higher levels first.</summary>
public struct PowerLevelCompare : IDatacompare<PlayerCardInfo>
{
    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) => b.PlayerData.CardLevel.CompareTo(a.PlayerData.CardLevel);
}

/// <summary>Puts cards with more fragments first.</summary>
public struct TowerFragmentCompare : IDatacompare<PlayerCardInfo>
{
    public readonly int Compare(PlayerCardInfo a, PlayerCardInfo b) =>
        b.PlayerData.CurCardFragmentCount.CompareTo(a.PlayerData.CurCardFragmentCount);
}

/// <summary>Passes all cards that can join formations, even those that the player doesn't have yet.</summary>
public struct TowerSelectedFilter : IDataFilter<PlayerCardInfo>
{
    public CardDataManager CardDataManager;

    public readonly bool Pass(PlayerCardInfo data) => data.UseInFormation != 0;
}

/// <summary>An order of cards, with the name that the player sees.</summary>
public record DatacompareSequenceItem(string DatacompareName, DatacompareSequence<PlayerCardInfo> DatacompareSequence);

/// <summary>The orders between which the screens of formations switch.</summary>
public static class CardOrders
{
    /// <param name="cheapestFirst">The screen's name for the order that begins with the cheapest cards.</param>
    /// <param name="first">The comparers that come before those of each order.</param>
    public static List<DatacompareSequenceItem> Make(string cheapestFirst, params IDatacompare<PlayerCardInfo>[] first)
    {
        var level = default(PowerLevelCompare);
        var rarity = default(ByRarityDescendingCompare);
        var cost = default(ByCostDescendingCompare);
        return
        [
            Order("按稀有度递减", rarity, level, cost),
            Order("按稀有度递增", default(ByRarityCompare), level, cost),
            Order("按费用递减", cost, rarity, level),
            Order(cheapestFirst, default(ByCostCompare), rarity, level),
            Order("按等级递减", level, rarity, cost),
        ];

        DatacompareSequenceItem Order(string name, params IDatacompare<PlayerCardInfo>[] own) => new(name, new([.. first, .. own]));
    }

    /// <summary>For each index in the old list, the card's index in the new one, or -1 if it isn't there.</summary>
    public static List<int> GetItemIndexChanged(List<PlayerCardInfo> old, List<PlayerCardInfo> changed)
    {
        var places = new Dictionary<int, int>(changed.Count);
        for (var i = 0; i < changed.Count; i++)
            places.TryAdd(changed[i].Key, i);
        return old.ConvertAll(card => places.GetValueOrDefault(card.Key, -1));
    }
}

/// <summary>A list of cards that the player can sort. The cards move to their new places.</summary>
internal sealed class SortedCards(
    CardDataManager cards, IDataFilter<PlayerCardInfo> filter, List<DatacompareSequenceItem> orders, IUiList list,
    UIListItemChangePos mover, IUiText tip)
{
    private int _currentSequenceIndex;

    /// <summary>The cards in their current order.</summary>
    public List<PlayerCardInfo> Shown { get; } = new(16);

    private DatacompareSequenceItem Order => orders[_currentSequenceIndex];

    /// <summary>Updates the list after the player's cards have changed.</summary>
    public void Refresh()
    {
        tip.Text = Order.DatacompareName;
        cards.Select(filter, Order.DatacompareSequence, Shown);
        list.Datacontext = Shown;
    }

    /// <summary>Switches to the next order.</summary>
    public void SortNext()
    {
        _currentSequenceIndex = (_currentSequenceIndex + 1) % orders.Count;
        tip.Text = Order.DatacompareName;
        var sorted = new List<PlayerCardInfo>(Shown.Count);
        cards.Select(filter, Order.DatacompareSequence, sorted);
        if (sorted.Count != Shown.Count)
            throw new Exception("更改排序导致数量不一致，需要排查");
        var targets = CardOrders.GetItemIndexChanged(Shown, sorted);
        Shown.Clear();
        Shown.AddRange(sorted);
        if (!mover.SetTargets(targets))
            list.Datacontext = Shown;
    }
}
