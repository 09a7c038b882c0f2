using System.Globalization;
using Framework.Base;
using Framework.Services;

namespace Game.Data;

public class CardDataManagerWrapper : ConfigurableComponentWrapper<CardDataManager>;

/// <summary>Manages the player's cards with their levels, skills and formations, and saves every change at once.</summary>
public partial class CardDataManager : ObservableDataManager<int, PlayerCardInfo, CardDataManager>, IConfigurableComponent
{
    /// <summary>The number of cards in a formation.</summary>
    public const int MAXSELECTED = 6;

    /// <summary>The level that unlocks each card.</summary>
    private readonly Dictionary<int, int> HeroUnlockMap = [];

    /// <summary>The formation of a new player.</summary>
    private readonly List<int> DefaultList = [];

    private CardBaseInfoDBModelGen _cards = null!;
    private CardSkillDBModelGen _skills = null!;
    private CardNumberDBModelGen _numbers = null!;
    private SkillNumberDBModelGen _skillNumbers = null!;
    private CommonSkillLevelNeedsDBModelGen _skillNeeds = null!;
    private CardFeatureDBModelGen _features = null!;
    private FettersDBModelGen _bonds = null!;
    private ItemDataManager _items = null!;

    /// <summary>Called with the id of a card that a screen has changed.</summary>
    public Action<int>? OnValueChanged { get; set; }

    public override void OnStart()
    {
        base.OnStart();
        _cards = Context.Require<CardBaseInfoDBModelGen>();
        _skills = Context.Require<CardSkillDBModelGen>();
        _numbers = Context.Require<CardNumberDBModelGen>();
        _skillNumbers = Context.Require<SkillNumberDBModelGen>();
        _skillNeeds = Context.Require<CommonSkillLevelNeedsDBModelGen>();
        _features = Context.Require<CardFeatureDBModelGen>();
        _bonds = Context.Require<FettersDBModelGen>();
        _items = Context.Require<ItemDataManager>();
        HeroUnlockMap.Clear();
        foreach (var level in Context.Require<ChapterSectionLevelDBModelGen>().Values)
        {
            foreach (var card in level.GetUnlockHeroIds())
                HeroUnlockMap[card] = level.Id;
        }
        Init();
    }

    /// <summary>Loads all cards and formations.</summary>
    public void Init()
    {
        Clear(false);
        DefaultList.Clear();
        foreach (var row in _cards.Values)
        {
            var info = new CardBaseInfo(row);
            var saved = PlayerCardData.GetCardData(row, info.Skills);
            saved.CardLevel = Limit(saved.CardLevel, UnitNumberIds.Levels, level => GetCardNumber(row.Id, level) != null);
            foreach (var skill in info.Skills)
            {
                saved.SkillLevel[skill] = Limit(saved.SkillLevel[skill], SkillNumberIds.Levels,
                    level => _skillNumbers.GetData(SkillNumberIds.At(skill, level)) != null);
            }
            // Not stored: a row that is missing today may be back tomorrow.
            base.Update(new() { Key = row.Id, CardBaseInfo = info, UseInFormation = row.Formation, PlayerData = saved }, true);
            if (row.Formation == 2 && DefaultList.Count < MAXSELECTED)
                DefaultList.Add(row.Id);
        }
        FormationInitData();
    }

    public override void Update(PlayerCardInfo data, bool notify)
    {
        base.Update(data, notify);
        PlayerCardData.SetCardData(data);
    }

    public void ValueChanged(int cardId) => OnValueChanged?.Invoke(cardId);

    public PlayerCardInfo? GetCardInfo(int cardId) => this[cardId];

    /// <summary>The numbers of a card at a level, with the price of reaching it. Null if there is no such level.</summary>
    public CardNumberEntityGen? GetCardNumber(int cardId, int level) => _numbers.GetData(UnitNumberIds.At(cardId, level));

    /// <summary>The numbers of a card at the player's level, and those of its additional units.</summary>
    public CardNumberEntityGen? GetCardNumber(int cardId, out List<CardNumberEntityGen?>? childrens)
    {
        childrens = null;
        if (this[cardId] is not { } card)
            return null;
        var level = card.PlayerData.CardLevel;
        if (card.CardBaseInfo.Childrens.Count > 0)
            childrens = card.CardBaseInfo.Childrens.ConvertAll(child => GetCardNumber(child, level));
        return GetCardNumber(cardId, level);
    }

    /// <summary>The id of the hero who represents the card in the city, or -1.</summary>
    public int GetHomeHeroId(int cardId) => _cards.GetData(cardId)?.HomeHeroId ?? -1;

    public CardFeatureEntityGen? GetFeature(int featureId) => _features.GetData(featureId);

    /// <summary>The id of the level that unlocks the card, or -1.</summary>
    public int GetUnlockChapterId(int cardId) => HeroUnlockMap.GetValueOrDefault(cardId, -1);

    public int GetHaveCardCount()
    {
        GetHaveCardInfo(out var have, out _);
        return have;
    }

    /// <summary>The cards that can be used in formations.</summary>
    public List<PlayerCardInfo> GetFormationCards() => GetAll().FindAll(card => card.UseInFormation != 0);

    /// <summary>Counts the cards that can be used in formations.</summary>
    public void GetHaveCardInfo(out int have, out int all)
    {
        var cards = GetFormationCards();
        have = cards.Count(card => card.PlayerData.HaveCard);
        all = cards.Count;
    }

    /// <summary>Gives cards to the player. Cards that he already has stay the same.</summary>
    public void UnlockHero(List<int> cardIds)
    {
        foreach (var id in cardIds)
        {
            if (this[id] is { PlayerData.HaveCard: false } card)
                Unlock(card);
        }
    }

    public void UnlockHeroAll() => GetAll().ForEach(Unlock);

    /// <summary>Raises a card by one level. False, without any change, if there is no next level or the price can't be paid.</summary>
    public bool UpgradeCard(int cardId) => UpgradeCard(cardId, false);

    /// <summary>
    /// Raises a card by up to this many levels, and pays only for those that are reached. Shared experience is used if the card has too
    /// little of its own.
    /// </summary>
    /// <returns>The levels that it has gained.</returns>
    public int UpgradeCardWithPizza(int cardId, int levels)
    {
        var gained = 0;
        while (gained < levels && UpgradeCard(cardId, true))
            gained++;
        return gained;
    }

    /// <summary>Turns items into as much experience of a card, except those whose experience would exceed its limit.</summary>
    public Outcome TurnIntoExperience(int item, int count, int cardId)
    {
        var experience = this[cardId]!.CardBaseInfo.ExpID;
        var taken = Math.Min(count, _items.GetRoom(experience));
        if (taken == 0)
            return Outcome.Refuse(TipIds.Most);
        if (!_items.RemoveItem(item, taken))
            return Outcome.Refuse();
        _items.AddItem(experience, taken, true);
        return Outcome.Done(new ItemInfo(experience, taken));
    }

    private bool UpgradeCard(int cardId, bool takesShared)
    {
        if (this[cardId] is not { } card || GetCardNumber(cardId, card.PlayerData.CardLevel + 1) is not { } next)
            return false;
        var experience = card.CardBaseInfo.ExpID;
        var money = card.CardBaseInfo.MoneyID;
        var missing = takesShared ? Math.Max(next.ExpCount - _items.GetItemNum(experience), 0) : 0;
        List<ItemInfo> price = [new(experience, next.ExpCount - missing), new(money, next.MoneyCount)];
        if (missing > 0)
            price.Add(new(ItemIds.SharedExperience, missing));
        if (!_items.RemoveItems(price))
            return false;
        card.PlayerData.CardLevel++;
        Update(card, true);
        PlayerDataManger.Instance.Event(GAType.CARD_UPGRADE, [next.Key.ToString(CultureInfo.InvariantCulture)]);
        return true;
    }

    /// <summary>Gives a card experience, and raises it as far as the experience and the player's money suffice.</summary>
    public void UpgradeCardToMax(int cardId, int count) => UpgradeCardToMax(cardId, count, out _, out _, out _, out _);

    /// <inheritdoc cref="UpgradeCardToMax(int, int)"/>
    /// <param name="cardId">The card.</param>
    /// <param name="count">The amount of experience.</param>
    /// <param name="start">The card's experience before, as a part of what the next level costs.</param>
    /// <param name="end">The card's experience afterwards, as a part of what the next level costs.</param>
    /// <param name="upgradeLevel">The number of levels by which the card rose.</param>
    /// <param name="isMax">Whether the card already had enough experience before, or has no next level.</param>
    /// <param name="savings">The money that the player needs for something else, and that no level may touch.</param>
    public void UpgradeCardToMax(
        int cardId, int count, out float start, out float end, out int upgradeLevel, out bool isMax, int savings = 0)
    {
        start = 0;
        end = 0;
        upgradeLevel = 0;
        isMax = true;
        if (this[cardId] is not { } card)
            return;
        start = GetCurrentExpScale(cardId);
        isMax = start >= 1;
        if (_items.AddItem(card.CardBaseInfo.ExpID, count, true))
        {
            while (LeavesMoney(card, savings) && UpgradeCard(cardId))
                upgradeLevel++;
        }
        end = GetCurrentExpScale(cardId);
    }

    private bool LeavesMoney(PlayerCardInfo card, int savings) =>
        savings == 0 || GetCardNumber(card.Key, card.PlayerData.CardLevel + 1) is { } next
        && _items.GetItemNum(card.CardBaseInfo.MoneyID) - next.MoneyCount >= savings;

    /// <summary>The money that the last levels of a card have cost.</summary>
    public int GetPaidMoney(int cardId, int levels) =>
        Enumerable.Range((this[cardId]?.PlayerData.CardLevel ?? 0) - levels + 1, levels)
            .Sum(level => GetCardNumber(cardId, level)?.MoneyCount ?? 0);

    /// <summary>
    /// The card's experience as a part of what the next level costs, which may exceed 1. It is 1 if there is no next level.
    /// </summary>
    public float GetCurrentExpScale(int cardId)
    {
        if (this[cardId] is not { } card)
            return 0;
        return GetCardNumber(cardId, card.PlayerData.CardLevel + 1) is { ExpCount: > 0 } next
            ? (float)_items.GetItemNum(card.CardBaseInfo.ExpID) / next.ExpCount
            : 1;
    }

    /// <summary>Calculates how far all experience would raise a card, regardless of other costs.</summary>
    public CardUpgradeResult CheckCardUpgradeWithPizza(int cardId)
    {
        var result = new CardUpgradeResult();
        if (this[cardId] is not { } card)
            return result;
        var experience = (long)_items.GetItemNum(ItemIds.SharedExperience) + _items.GetItemNum(card.CardBaseInfo.ExpID);
        var level = card.PlayerData.CardLevel + 1;
        result.IsMax = GetCardNumber(cardId, level) == null;
        while (experience > 0 && GetCardNumber(cardId, level) is { } next && experience >= next.ExpCount)
        {
            experience -= next.ExpCount;
            result.CanUpgrade = true;
            result.UpgradeCount++;
            level++;
        }
        return result;
    }

    /// <summary>The experience that the card lacks for some more levels; 0 or less if it has enough.</summary>
    public int GetUpgradeNeedExp(int cardId, int count)
    {
        if (this[cardId] is not { } card)
            return 0;
        var needed = 0;
        for (var i = 1; i <= count && GetCardNumber(cardId, card.PlayerData.CardLevel + i) is { } next; i++)
            needed += next.ExpCount;
        return needed - _items.GetItemNum(card.CardBaseInfo.ExpID);
    }

    /// <summary>Lowers a level to the next one that exists: without its numbers, no fight could start.</summary>
    private static int Limit(int saved, int end, Func<int, bool> exists)
    {
        var level = Math.Min(saved, end - 1);
        while (level > 1 && !exists(level))
            level--;
        return level;
    }

    private void Unlock(PlayerCardInfo card)
    {
        card.PlayerData.HaveCard = true;
        Update(card, true);
    }
}
