/*
 * Each filter is built once, in the type's initializer, from one or more segments that the helpers
 * at the end create and Accept hands to ClassifyHelper. Character and Skill put the segment for
 * the entity type in front of the narrower one, so a caller only names the kinds it wants. Other
 * code tests an entity's Classify value with Have, as the group selection does, or passes a filter
 * to a search for a child, as the search for a move skill does.
 */
using Framework.Base;
using Framework.World;

namespace Game.Modes;

/// <summary>The filters by which the game's rules and screens distinguish entities.</summary>
public static class CommonFilterUtil
{
    /// <summary>
    /// Also contains Box and Summoner, which BuildAndBaseFilter and TargetFilter name too. An
    /// entity of these kinds matches on both sides, so MonsterFilter alone doesn't tell friend from
    /// foe.
    /// </summary>
    private const CharacterTypeFilter Monsters = CharacterTypeFilter.Elite | CharacterTypeFilter.Monster | CharacterTypeFilter.Boss
        | CharacterTypeFilter.Summoner | CharacterTypeFilter.Derivative | CharacterTypeFilter.Box | CharacterTypeFilter.Vehicle;

    /// <summary>Accepts all entities except those of the enemy.</summary>
    public static readonly EntityClassifyFilter HeroCampFilter =
        Accept(new EntityCampFilterSegment { Value = ~EntityCampFilterRelative.CampB });

    /// <summary>
    /// The card is an accessory, whereas the building that stands on the map is a character and
    /// matches BuildFilter instead.
    /// </summary>
    public static readonly EntityClassifyFilter BuildCardFilter =
        Accept(Type(EntityTypeFilter.Accessory), Accessory(AccessoryTypeFilter.Building));
    public static readonly EntityClassifyFilter BuildFilter = Character(CharacterTypeFilter.Building);
    public static readonly EntityClassifyFilter BuildAndBaseFilter =
        Character(CharacterTypeFilter.Building | CharacterTypeFilter.Box | CharacterTypeFilter.Base);
    public static readonly EntityClassifyFilter SkillMainAttackFilter = Skill(SkillTypeFilter.MainAttack);
    public static readonly EntityClassifyFilter SkillInteractFilter = Skill(SkillTypeFilter.Interact);
    public static readonly EntityClassifyFilter HeroFilter = Character(CharacterTypeFilter.Hero);
    public static readonly EntityClassifyFilter SummonerFilter = Character(CharacterTypeFilter.Summoner);
    public static readonly EntityClassifyFilter FurySkillFilter = Skill(SkillTypeFilter.Fury);
    public static readonly EntityClassifyFilter BaseFilter = Character(CharacterTypeFilter.Base);
    /// <summary>
    /// Differs from SelfCharacterFilter only by the summoned units. Neither includes the base.
    /// </summary>
    public static readonly EntityClassifyFilter TargetFilter =
        Character(CharacterTypeFilter.Hero | CharacterTypeFilter.Building | CharacterTypeFilter.Summoner);
    public static readonly EntityClassifyFilter SelfCharacterFilter = Character(CharacterTypeFilter.Hero | CharacterTypeFilter.Building);
    public static readonly EntityClassifyFilter JumpSkillFilter = Skill(SkillTypeFilter.Jump1);
    public static readonly EntityClassifyFilter RushSkillFilter = Skill(SkillTypeFilter.Rush);
    /// <summary>
    /// ConstructionCheckingJob finds the skill that brings a building to its next level with this
    /// filter.
    /// </summary>
    public static readonly EntityClassifyFilter EvolutionSkillFilter = Skill(SkillTypeFilter.Evolution);
    public static readonly EntityClassifyFilter RestoreSkillFilter = Skill(SkillTypeFilter.Cure);
    public static readonly EntityClassifyFilter PassiveSkillFilter = Skill(SkillTypeFilter.Passive);
    public static readonly EntityClassifyFilter MonsterFilter = Character(Monsters);
    public static readonly EntityClassifyFilter BossFilter = Character(CharacterTypeFilter.Boss);
    public static readonly EntityClassifyFilter DropFilter =
        Accept(Type(EntityTypeFilter.Trigger), new TriggerTypeFilterSegment { Value = TriggerTypeFilter.Goods });

    private static EntityClassifyFilter Character(CharacterTypeFilter types) =>
        Accept(Type(EntityTypeFilter.Character), new CharacterTypeFilterSegment { Value = types });

    /// <summary>
    /// Three segments are needed because a skill is one kind of accessory: entity type, accessory
    /// type, then skill type.
    /// </summary>
    private static EntityClassifyFilter Skill(SkillTypeFilter types) =>
        Accept(Type(EntityTypeFilter.Accessory), Accessory(AccessoryTypeFilter.Skill), new SkillTypeFilterSegment { Value = types });

    private static EntityClassifyFilter Accept(params IClassifyFilterSegment[] segments) => ClassifyHelper.GetClassifyFilter(segments);

    private static EntityTypeFilterSegment Type(EntityTypeFilter type) => new() { Value = type };

    private static AccessoryTypeFilterSegment Accessory(AccessoryTypeFilter type) => new() { Value = type };
}
