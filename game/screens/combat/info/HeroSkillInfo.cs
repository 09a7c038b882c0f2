using Framework.World;

namespace Game.Screens;

/// <summary>The parameter for showing the numbers of a unit.</summary>
public class HeroSkillInfo
{
    /// <summary>The world in which the numbers change; null if they stay the same.</summary>
    public CombatWorld? World;

    /// <summary>The descriptions of the unit and of its fury skill.</summary>
    public EntityDescription? HeroInfo, SkillInfo;

    public EntityAbbr Master;

    /// <summary>The fury skill; null if the unit has none.</summary>
    public EntityAbbr FurySkill;

    public EntityResources HeroHealth;
    public EntityNumber HeroNumber;
}
