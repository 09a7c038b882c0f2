using System.Globalization;
using Framework.Base;
using Framework.Services;

namespace Game.Data;

public class CardDataManagerWrapper : ConfigurableComponentWrapper<CardDataManager>;

/// <summary>Keeps the player's cards with their levels, skills and formations, and saves every change at once.</summary>
public partial class CardDataManager : ObservableDataManager<int, PlayerCardInfo, CardDataManager>, IConfigurableComponent
{
    /// <summary>How many cards a formation holds.</summary>
    public const int MAXSELECTED = 6;

    /// <summary>For each card the level that brings it.</summary>
    private readonly Dictionary<int, int> HeroUnlockMap = [];

    /// <summary>The formation with which a player begins.</summary>
    private readonly List<int> DefaultList = [];

    private CardBaseInfoDBModelGen _cards = null!;
    private CardSkillDBModelGen _skills = null!;
    private CardNumberDBModelGen _numbers = null!;
    private SkillNumberDBModelGen _skillNumbers = null!;
    private CommonSkillLevelNeedsDBModelGen _skillNeeds = null!;
    private CardFeatureDBModelGen _features = null!;
    private FettersDBModelGen _bonds = null!;
    private ItemDataManager _items = null!;

    /// <summary>Hears of the cards that screens have changed.</summary>
    public Action<int>? OnValueChanged { get; set; }

    public override void OnStart()
    {
        base.OnStart();
        _cards = Context.FindComponent<CardBaseInfoDBModelGen>(true)!;
        _skills = Context.FindComponent<CardSkillDBModelGen>(true)!;
        _numbers = Context.FindComponent<CardNumberDBModelGen>(true)!;
        _skillNumbers = Context.FindComponent<SkillNumberDBModelGen>(true)!;
        _skillNeeds = Context.FindComponent<CommonSkillLevelNeedsDBModelGen>(true)!;
        _features = Context.FindComponent<CardFeatureDBModelGen>(true)!;
        _bonds = Context.FindComponent<FettersDBModelGen>(true)!;
        _items = Context.FindComponent<ItemDataManager>(true)!;
        HeroUnlockMap.Clear();
        foreach (var level in Context.FindComponent<ChapterSectionLevelDBModelGen>(true)!.Values)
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
            Update(new()
            {
                Key = row.Id,
                CardBaseInfo = info,
                UseInFormation = row.Formation,
                PlayerData = PlayerCardData.GetCardData(row, info.Skills),
            }, true);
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

    /// <summary>The numbers of a card at a level, and the price of reaching it. Null where there is no such level.</summary>
    public CardNumberEntityGen? GetCardNumber(int cardId, int level) => _numbers.GetData(cardId * 1000 + level);

    /// <summary>The numbers of a card as the player has it, and those of the units that it brings besides.</summary>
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

    /// <summary>Who stands for the card in the city, or -1.</summary>
    public int GetHomeHeroId(int cardId) => _cards.GetData(cardId)?.HomeHeroId ?? -1;

    public CardFeatureEntityGen? GetFeature(int featureId) => _features.GetData(featureId);

    /// <summary>The level that brings the card, or -1.</summary>
    public int GetUnlockChapterId(int cardId) => HeroUnlockMap.GetValueOrDefault(cardId, -1);

    public int GetHaveCardCount()
    {
        GetHaveCardInfo(out var have, out _);
        return have;
    }

    /// <summary>Counts the cards that can join formations.</summary>
    public void GetHaveCardInfo(out int have, out int all)
    {
        var cards = GetFormationCards();
        have = cards.Count(card => card.PlayerData.HaveCard);
        all = cards.Count;
    }

    /// <summary>Gives cards to the player. Those that he has stay as they are.</summary>
    public void UnlockHero(List<int> cardIds)
    {
        foreach (var id in cardIds)
        {
            if (this[id] is { PlayerData.HaveCard: false } card)
                Unlock(card);
        }
    }

    public void UnlockHeroAll() => GetAll().ForEach(Unlock);

    /// <summary>Raises a card by a level. False where there is none, or the price can't be paid: then nothing changes.</summary>
    public bool UpgradeCard(int cardId) => UpgradeCard(cardId, false);

    /// <summary>
    /// Raises a card by up to so many levels, and takes only the price of those that it gains. What it lacks of its own experience is
    /// made up for by the shared one.
    /// </summary>
    /// <returns>The levels that it has gained.</returns>
    public int UpgradeCardWithPizza(int cardId, int levels)
    {
        var gained = 0;
        while (gained < levels && UpgradeCard(cardId, true))
            gained++;
        return gained;
    }

    private bool UpgradeCard(int cardId, bool takesShared)
    {
        if (this[cardId] is not { } card || GetCardNumber(cardId, card.PlayerData.CardLevel + 1) is not { } next)
            return false;
        var (experience, money) = (card.CardBaseInfo.ExpID, card.CardBaseInfo.MoneyID);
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

    /// <summary>Gives a card experience, and raises it as far as that and the player's money go.</summary>
    public void UpgradeCardToMax(int cardId, int count) => UpgradeCardToMax(cardId, count, out _, out _, out _, out _);

    /// <inheritdoc cref="UpgradeCardToMax(int, int)"/>
    /// <param name="cardId">The card.</param>
    /// <param name="count">Of its experience.</param>
    /// <param name="start">The share of the next level that the experience was worth before.</param>
    /// <param name="end">And afterwards.</param>
    /// <param name="upgradeLevel">By how many levels the card rose.</param>
    /// <param name="isMax">It had enough before, or has no further level.</param>
    public void UpgradeCardToMax(int cardId, int count, out float start, out float end, out int upgradeLevel, out bool isMax)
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
            while (UpgradeCard(cardId))
                upgradeLevel++;
        }
        end = GetCurrentExpScale(cardId);
    }

    /// <summary>The share of the next level that the card's experience is worth, above 1 too. 1 without a further level.</summary>
    public float GetCurrentExpScale(int cardId)
    {
        if (this[cardId] is not { } card)
            return 0;
        return GetCardNumber(cardId, card.PlayerData.CardLevel + 1) is { ExpCount: > 0 } next
            ? (float)_items.GetItemNum(card.CardBaseInfo.ExpID) / next.ExpCount
            : 1;
    }

    /// <summary>How far all experience would raise a card, whatever it costs besides.</summary>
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

    /// <summary>The experience that the card lacks for some more levels; 0 or less where it has enough.</summary>
    public int GetUpgradeNeedExp(int cardId, int count)
    {
        if (this[cardId] is not { } card)
            return 0;
        var needed = 0;
        for (var i = 1; i <= count && GetCardNumber(cardId, card.PlayerData.CardLevel + i) is { } next; i++)
            needed += next.ExpCount;
        return needed - _items.GetItemNum(card.CardBaseInfo.ExpID);
    }

    private void Unlock(PlayerCardInfo card)
    {
        card.PlayerData.HaveCard = true;
        Update(card, true);
    }

    private List<PlayerCardInfo> GetAll()
    {
        var cards = new List<PlayerCardInfo>(Count);
        Select(null, null, cards);
        return cards;
    }

    /// <summary>All that can join formations.</summary>
    private List<PlayerCardInfo> GetFormationCards() => GetAll().FindAll(card => card.UseInFormation != 0);
}
