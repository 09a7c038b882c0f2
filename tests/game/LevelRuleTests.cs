/*
 * Checks two rules of a fight by tables: which filters of CommonFilterUtil let a kind of entity
 * pass, and how far the wave of a gate is at a given time. The first test builds the kind from
 * segments and a camp and finds the filters by reflection, so a new public filter is checked
 * without being listed. The second needs only a WaveInfo with two entries.
 */
using System.Reflection;
using Framework.Base;
using Framework.World;
using Game.Modes;

namespace Game.Tests;

public sealed class LevelRuleTests
{
    /// <summary>
    /// The names of the passing filters, without their ending, in the order in which reflection
    /// returns the fields. HeroCamp passes for CampA and for Neutral, but not for CampB.
    /// </summary>
    public static TheoryData<string, EntityCamp, IClassifySegment[]> Kinds => new()
    {
        { "HeroCamp Hero Target SelfCharacter", EntityCamp.CampA, Character(CharacterType.Hero) },
        { "HeroCamp Build BuildAndBase Target SelfCharacter", EntityCamp.CampA, Character(CharacterType.Building) },
        { "HeroCamp BuildAndBase Base", EntityCamp.CampA, Character(CharacterType.Base) },
        { "Summoner Target Monster", EntityCamp.CampB, Character(CharacterType.Summoner) },
        { "Monster Boss", EntityCamp.CampB, Character(CharacterType.Boss) },
        { "HeroCamp RushSkill", EntityCamp.CampA, Skill(SkillType.Rush) },
        { "HeroCamp SkillMainAttack", EntityCamp.Neutral, Skill(SkillType.MainAttack) },
        { "HeroCamp Drop", EntityCamp.Neutral, Trigger(TriggerType.Goods) },
        { "HeroCamp", EntityCamp.CampA, Trigger(TriggerType.Bullet) },
    };

    [Theory]
    [MemberData(nameof(Kinds), DisableDiscoveryEnumeration = true)]
    public void Each_kind_of_entity_passes_its_own_filters_only(string expected, EntityCamp camp, IClassifySegment[] segments)
    {
        // The camp bits that come from the segments are cleared first; otherwise they would mix
        // with those of the wanted camp.
        EntityClassify kind = (ClassifyHelper.GetClassify(segments).Value & ~EntityClassifyFilter.CampBits)
            | new EntityClassify(camp).Value.Value;
        var passed = typeof(CommonFilterUtil).GetFields(BindingFlags.Static | BindingFlags.Public)
            .Where(field => ((EntityClassifyFilter)field.GetValue(null)!).Have(kind))
            .Select(field => field.Name[..^"Filter".Length]);
        Assert.Equal(expected, string.Join(' ', passed));
    }

    [Theory]
    [InlineData(1, 1, false)]
    [InlineData(2, 0, true)]
    [InlineData(6, 1, true)]
    [InlineData(8, 1, false)]
    [InlineData(11, 0.25f, true)]
    public void A_gate_tells_how_far_its_wave_is(float time, float expected, bool isUnderWay)
    {
        // Each entry is a start and a length: the waves run from 2 to 6 and from 10 to 14. At 11
        // the second is (11 - 10) / 4 = 0.25 done; before, between and at the very end the
        // progress is 1, but only the end still counts as under way.
        var gate = new WaveInfo { timer = [new(2, 4), new(10, 4)] };
        Assert.Equal(isUnderWay, gate.GetProgress(time, out var progress));
        Assert.Equal(expected, progress);
    }

    private static IClassifySegment[] Character(CharacterType type) =>
        [new EntityTypeSegment { Value = EntityType.Character }, new CharacterTypeSegment { Value = type }];

    private static IClassifySegment[] Trigger(TriggerType type) =>
        [new EntityTypeSegment { Value = EntityType.Trigger }, new TriggerTypeSegment { Value = type }];

    /// <summary>
    /// A skill is a kind of accessory, so it takes three segments where characters and triggers
    /// take two.
    /// </summary>
    private static IClassifySegment[] Skill(SkillType type) =>
    [
        new EntityTypeSegment { Value = EntityType.Accessory },
        new AccessoryTypeSegment { Value = AccessoryType.Skill },
        new SkillTypeSegment { Value = type },
    ];
}
