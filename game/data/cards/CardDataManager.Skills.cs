using System.Globalization;
using System.Text.RegularExpressions;
using Framework.Base;
using Framework.Services;

namespace Game.Data;

public enum UpgradeSkillState
{
    /// <summary>The card's level is too low.</summary>
    None,
    CanUpgrade,
    MaterialNotEnough,
    MaxLevel,
}

/// <summary>Selects the skill levels that are unlocked by a level of a card.</summary>
public struct CommonSkillLevelNeedsFilter : IDataFilter<CommonSkillLevelNeedsEntityGen>
{
    public int Quality;
    public int TargetLevel;

    public readonly bool Pass(CommonSkillLevelNeedsEntityGen data) =>
        data.UnlockLevel == TargetLevel && SkillStepIds.QualityOf(data.Id) == Quality;
}

/// <summary>The numbers that skills give to an entity.</summary>
public record struct SkillNumberData(int EntityId, float[] Numbers);

/// <summary>A skill level that is unlocked by a level of its card.</summary>
public class CardLevelUpgradeUnlockSkillData
{
    public CardSkillEntityGen? SkillEntity;

    /// <summary>The level that the skill can then reach.</summary>
    public int UnlockSkillLevel;
}

// This part manages the skills of cards: their levels, numbers and texts.
public partial class CardDataManager
{
    private const int NumberCount = 16;

    [GeneratedRegex(@"\[([^[\]\\d]*)\]")]
    private static partial Regex PercentSlot { get; }

    [GeneratedRegex("{([^{}]*)}")]
    private static partial Regex NumberSlot { get; }

    public List<CardSkillEntityGen?> GetSkillInfoList(int cardId) => this[cardId]?.CardBaseInfo.Skills.ConvertAll(_skills.GetData) ?? [];

    /// <summary>The skill that belongs to a level of a card in the player's hand, counted from 1.</summary>
    public CardSkillEntityGen? GetSkillInfoWithLevel(int propKey, int level)
    {
        var skills = GetSkillInfoList(CardPartIds.CardOf(propKey));
        return level >= 1 && level <= skills.Count ? skills[level - 1] : null;
    }

    /// <summary>The number of stars that a unit needs for the skill.</summary>
    public int GetSkillUnlockStar(int skillId) =>
        _skills.GetData(skillId)?.UnlockStar ?? throw new ArgumentOutOfRangeException(nameof(skillId), skillId, "There is no such skill.");

    /// <summary>The numbers of a skill at the player's level, or at the next one.</summary>
    public SkillNumberEntityGen? GetSkillNumber(int cardId, int skillId, bool isUpgrade) =>
        this[cardId]?.PlayerData.SkillLevel.TryGetValue(skillId, out var level) == true
            ? _skillNumbers.GetData(SkillNumberIds.At(skillId, level + (isUpgrade ? 1 : 0)))
            : null;

    /// <summary>The numbers that the skills of a card give to each entity.</summary>
    public List<SkillNumberData> GetSkillNumbersToList(int cardId)
    {
        var entities = new List<int>();
        var numbers = new Dictionary<int, List<SkillNumberData>>();
        foreach (var skill in this[cardId]?.CardBaseInfo.Skills ?? [])
        {
            if (GetSkillNumber(cardId, skill, false) is not { } row)
                continue;
            foreach (var entity in _skills.GetData(skill)?.GetEntityIds() ?? [])
            {
                if (numbers.TryAdd(entity, []))
                    entities.Add(entity);
                numbers[entity].Add(new(entity, row.GetNumbers()));
            }
        }
        return entities.ConvertAll(entity => MergeSkillNumberData(entity, numbers[entity]));
    }

    /// <summary>Merges the numbers of several skills. For each number the last value above 0 counts.</summary>
    public SkillNumberData MergeSkillNumberData(int entityId, List<SkillNumberData> list)
    {
        var merged = new float[NumberCount];
        foreach (var (_, numbers) in list)
        {
            for (var i = 0; i < NumberCount; i++)
                merged[i] = numbers[i] > 0 ? numbers[i] : merged[i];
        }
        return new(entityId, merged);
    }

    /// <summary>The requirements for the next level of a skill.</summary>
    public CommonSkillLevelNeedsEntityGen? GetUpgradeSkillLevelNeedsEntityGen(int cardId, int skillId) =>
        this[cardId] is { } card && card.PlayerData.SkillLevel.TryGetValue(skillId, out var level)
            ? _skillNeeds.GetData(SkillStepIds.At(card.CardBaseInfo.Quality, card.CardBaseInfo.Skills.IndexOf(skillId) + 1, level + 1))
            : null;

    public UpgradeSkillState GetUpgradeSkillState(int cardId, int skillId, out List<ItemInfo>? upgradeNeeds)
    {
        upgradeNeeds = null;
        if (GetSkillNumber(cardId, skillId, true) == null)
            return UpgradeSkillState.MaxLevel;
        var step = GetUpgradeSkillLevelNeedsEntityGen(cardId, skillId)
            ?? throw new InvalidOperationException($"The next step of the skill {skillId} has no price.");
        upgradeNeeds = step.GetMaterials();
        var canPay = _items.CheckItems(upgradeNeeds, true);
        if (this[cardId]!.PlayerData.CardLevel < step.UnlockLevel)
            return UpgradeSkillState.None;
        return canPay ? UpgradeSkillState.CanUpgrade : UpgradeSkillState.MaterialNotEnough;
    }

    public bool CardSkillCanUpgrade(int cardId) => this[cardId]?.CardBaseInfo.Skills.Exists(
        skill => GetUpgradeSkillState(cardId, skill, out _) == UpgradeSkillState.CanUpgrade) == true;

    /// <summary>Whether any skill of the player's cards can be raised now.</summary>
    public bool CardSkillCanUpgrade() => GetFormationCards().Exists(card => card.PlayerData.HaveCard && CardSkillCanUpgrade(card.Key));

    /// <summary>Raises a skill by one level. False, without any change, if that can't be done now.</summary>
    public bool UpgradeCardSkill(int cardId, int skillId)
    {
        if (GetUpgradeSkillState(cardId, skillId, out var price) != UpgradeSkillState.CanUpgrade)
            return false;
        _items.RemoveItems(price!);
        var card = this[cardId]!;
        var level = ++card.PlayerData.SkillLevel[skillId];
        Update(card, true);
        PlayerDataManger.Instance.Event(GAType.CARD_SKILL_UPGRADE, [$"{skillId}-{level}"]);
        return true;
    }

    /// <summary>The last skill level that the card's next level unlocks, or null.</summary>
    public CardLevelUpgradeUnlockSkillData? GetCardLevelUpgradeUnlockSkill(int cardId)
    {
        if (this[cardId] is not { } card)
            return null;
        var steps = new List<CommonSkillLevelNeedsEntityGen>();
        var filter = new CommonSkillLevelNeedsFilter { Quality = card.CardBaseInfo.Quality, TargetLevel = card.PlayerData.CardLevel + 1 };
        _skillNeeds.Select(filter, null, steps);
        if (steps.Count == 0)
            return null;
        var last = steps[^1].Id;
        return new()
        {
            SkillEntity = GetSkillInfoWithLevel(CardPartIds.PropOf(cardId), SkillStepIds.PlaceOf(last)),
            UnlockSkillLevel = SkillStepIds.LevelOf(last),
        };
    }

    /// <summary>The description of a skill, with its numbers at the current or the next level.</summary>
    public string GetSkillDescWithNumber(int cardId, int skillId, bool isUpgrade)
    {
        var text = _skills.GetData(skillId)?.Des ?? "";
        if (GetSkillNumber(cardId, skillId, isUpgrade) is { } row)
            return FillSlots(text, GetAttack(cardId), row.GetNumbers(), null);
        var level = this[cardId]?.PlayerData.SkillLevel.GetValueOrDefault(skillId) ?? 0;
        Log.Error("Card ID {0} not include {1} with Level {2}", cardId, skillId, level);
        return text;
    }

    /// <summary>The description of a skill, with the changes at the next level if requested.</summary>
    public string GetSkillNumberDesc(int cardId, int skillId, bool showUpgrade)
    {
        var text = _skills.GetData(skillId)?.Des ?? "";
        var next = showUpgrade ? GetSkillNumber(cardId, skillId, true) : null;
        if (GetSkillNumber(cardId, skillId, false) is not { } row || showUpgrade && next == null)
            return text;
        return FillSlots(text, GetAttack(cardId), row.GetNumbers(), next?.GetNumbers());
    }

    /// <summary>
    /// Replaces the slots of a description by numbers: [1] is a percentage, {1} a plain number, and {1,2,…} a sum that begins with a part
    /// of the attack.
    /// </summary>
    internal static string FillSlots(string text, float attack, float[] numbers, float[]? next)
    {
        text = PercentSlot.Replace(text, slot => Cells.TryRead(slot.Groups[1].Value, out int index)
            ? Percent(numbers[index]) + Change(next?[index] - numbers[index], Percent)
            : "");
        return NumberSlot.Replace(text, slot =>
        {
            var parts = slot.Groups[1].Value.Split(',');
            if (!Cells.TryRead(parts[0], out int index))
                return "";
            if (parts.Length == 1)
                return Short(numbers[index]) + Change(next?[index] - numbers[index], Short);
            var value = Sum(numbers);
            return Whole(value) + Change(next == null ? null : Sum(next) - value, Whole);

            float Sum(float[] from)
            {
                var sum = from[index] * attack;
                foreach (var part in parts.AsSpan(1))
                    sum += Cells.TryRead(part, out int other) ? from[other] : 0;
                return sum;
            }
        });
    }

    private static string Percent(float share) => $"{Whole(share * 100)}%";

    /// <summary>Cuts off what is behind the point. The shares of 0.29 are 28.999998 hundredths, and still 29.</summary>
    private static string Whole(float value) => ((int)MathF.Round(value, 2)).ToString(CultureInfo.InvariantCulture);

    private static string Short(float value) => value.ToString("0.##", CultureInfo.InvariantCulture);

    private static string Change(float? difference, Func<float, string> write) => difference is { } value
        ? $"<color=#EC8E23>{(value >= 0 ? "+" : "")}{write(value)}</color>"
        : "";

    private float GetAttack(int cardId) => GetCardNumber(cardId, out _)?.Attack_1
        ?? throw new InvalidOperationException($"The card {cardId} has no numbers for its level.");
}
