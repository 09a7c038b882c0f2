namespace Game.Data;

public partial class HeroInfoDBModelGen
{
    private HeroSkillDBModelGen m_HeroSkillDBModelGen = null!;

    public override void OnStart()
    {
        base.OnStart();
        m_HeroSkillDBModelGen = Context.Require<HeroSkillDBModelGen>();
    }

    public List<HeroSkillEntityGen> GetHeroSkillInfo(int heroId) =>
        [.. Cells.ReadNumbers(GetData(heroId)?.SkillIds ?? "").Select(m_HeroSkillDBModelGen.GetData).OfType<HeroSkillEntityGen>()];
}
