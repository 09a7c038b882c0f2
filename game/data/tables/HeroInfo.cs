/*
 * Fills the heroes of the city and their skills with the names, numbers and texts of the matching
 * cards. When the hero table starts, it goes through the cards, finds the hero of each by
 * HomeHeroId and copies the card's values at level 1. Then it pairs the hero's skills with the
 * card's by position. The rows are changed in place, so readers see empty texts and zeros until
 * OnStart has run, and the tables of cards, skills and their numbers must be loaded before that.
 */
using System.Globalization;
using Framework.Assets;

namespace Game.Data;

/// <summary>A hero who walks through the city. His name and his numbers are those of his card.</summary>
public partial class HeroInfoEntityGen
{
    public string Name { get; private set; } = "";
    public int Hp { get; private set; }
    public int Attack { get; private set; }
    public int Defence { get; private set; }
    public string AttackSpeed { get; private set; } = "";
    public string AttackType { get; private set; } = "";
    public int RespawnTime { get; private set; }

    /// <summary>
    /// The casts cut off fractions, so 99.9 becomes 99. The attack time keeps one decimal in every
    /// culture: 2 becomes 2.0秒.
    /// </summary>
    internal void TakeFrom(CardBaseInfoEntityGen card, CardNumberEntityGen numbers)
    {
        Name = card.Name;
        Hp = (int)numbers.MAX_HP_1;
        Attack = (int)numbers.Attack_1;
        Defence = (int)numbers.Defence;
        AttackSpeed = string.Create(CultureInfo.InvariantCulture, $"{numbers.AttackTime:0.0}秒");
        AttackType = numbers.RangeName;
        RespawnTime = (int)numbers.RebornTime;
    }
}

/// <summary>A skill of such a hero, as the same skill of his card describes it.</summary>
public partial class HeroSkillEntityGen
{
    public string Name { get; private set; } = "";
    public string Des { get; private set; } = "";
    public string IconAssets { get; private set; } = "";

    internal void TakeFrom(CardSkillEntityGen skill, string description)
    {
        Name = skill.Name;
        Des = description;
        IconAssets = skill.IconAssets.AssetGuid();
    }
}

public partial class HeroInfoDBModelGen
{
    private HeroSkillDBModelGen m_HeroSkillDBModelGen = null!;

    public override void OnStart()
    {
        base.OnStart();
        // Must be set before the loop, because DescribeSkills reaches it through GetHeroSkillInfo.
        m_HeroSkillDBModelGen = Context.Require<HeroSkillDBModelGen>();
        var numbers = Context.Require<CardNumberDBModelGen>();
        foreach (var card in Context.Require<CardBaseInfoDBModelGen>().Values)
        {
            // Cards without a hero, or without numbers at level 1, are skipped. For card 2002 the
            // row of numbers is 2002001.
            if (GetData(card.HomeHeroId) is not { } hero || numbers.GetData(UnitNumberIds.At(card.Id, 1)) is not { } first)
                continue;
            hero.TakeFrom(card, first);
            // Passes the attack of the card and not hero.Attack, which has already lost its
            // fraction.
            DescribeSkills(hero, card, first.Attack_1);
        }
    }

    /// <summary>
    /// An unknown hero gives an empty list, and skill ids without a row are left out.
    /// </summary>
    public List<HeroSkillEntityGen> GetHeroSkillInfo(int heroId) =>
        [.. Cells.ReadNumbers(GetData(heroId)?.SkillIds ?? "").Select(m_HeroSkillDBModelGen.GetData).OfType<HeroSkillEntityGen>()];

    /// <summary>Describes the skills of a hero by those of his card, in the same order and at the first level.</summary>
    private void DescribeSkills(HeroInfoEntityGen hero, CardBaseInfoEntityGen card, float attack)
    {
        var skills = Context.Require<CardSkillDBModelGen>();
        var numbers = Context.Require<SkillNumberDBModelGen>();
        // Zip ends with the shorter list, so surplus skills on either side are left alone.
        foreach (var (own, id) in GetHeroSkillInfo(hero.Id).Zip(Cells.ReadNumbers(card.Skills)))
        {
            if (skills.GetData(id) is { } skill && numbers.GetData(SkillNumberIds.At(id, 1)) is { } first)
                own.TakeFrom(skill, CardDataManager.FillSlots(skill.Des, attack, first.GetNumbers(), null));
        }
    }
}
