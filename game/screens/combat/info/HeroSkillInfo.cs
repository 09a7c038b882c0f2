using Framework.World;

namespace Game.Screens;

/// <summary>A unit whose numbers the player wants to see.</summary>
public class HeroSkillInfo
{
    /// <summary>The running world. Without one the numbers stay as they are.</summary>
    public CombatWorld? World;

    /// <summary>What screens show of the unit, and of its fury skill.</summary>
    public EntityDescription? HeroInfo, SkillInfo;

    public EntityAbbr Master;

    /// <summary>Null where the unit has none.</summary>
    public EntityAbbr FurySkill;

    public EntityResources HeroHealth;
    public EntityNumber HeroNumber;
}
