using System.Globalization;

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

public partial class HeroInfoDBModelGen
{
    private HeroSkillDBModelGen m_HeroSkillDBModelGen = null!;

    public override void OnStart()
    {
        base.OnStart();
        m_HeroSkillDBModelGen = Context.Require<HeroSkillDBModelGen>();
        var numbers = Context.Require<CardNumberDBModelGen>();
        foreach (var card in Context.Require<CardBaseInfoDBModelGen>().Values)
        {
            if (GetData(card.HomeHeroId) is { } hero && numbers.GetData(UnitNumberIds.At(card.Id, 1)) is { } first)
                hero.TakeFrom(card, first);
        }
    }

    public List<HeroSkillEntityGen> GetHeroSkillInfo(int heroId) =>
        [.. Cells.ReadNumbers(GetData(heroId)?.SkillIds ?? "").Select(m_HeroSkillDBModelGen.GetData).OfType<HeroSkillEntityGen>()];
}
