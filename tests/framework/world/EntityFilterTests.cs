/*
 * Checks classifications and filters as packed 32-bit words, without a world. Segments are packed
 * into a word with a run of bits for each category; a filter is a word of accepted bits, and its
 * camps are read relative to the viewer. Combinations string several tests together, and
 * Pass_Simple runs them on plain values: classification, kind, type and the viewer's camp. Hero is
 * shared by the tests and only read.
 */
using Framework.Base;
using Framework.World;
using static Framework.World.EntityCamp;
using static Framework.World.EntityMatchType;

namespace Framework.Tests.World;

public class EntityFilterTests
{
    private static readonly EntityClassify Hero = ClassifyHelper.GetClassify([
        new EntityTypeSegment { Value = EntityType.Character },
        new CharacterTypeSegment { Value = CharacterType.Hero },
        new CharacterRaceSegment { Value = CharacterRace.Unknown },
        new CharacterCareerSegment { Value = CharacterCareer.Shooter },
        new EntityCampSegment { Value = CampB },
    ]);

    [Fact]
    public void A_category_sets_one_bit_for_each_classification_and_none_for_what_is_unknown()
    {
        // From the lowest bit up: 4 bits for the entity type, 12 for the character type, 6 for the
        // race, 6 for the career and 4 for the camp. The race is Unknown, so its six bits stay 0.
        Assert.Equal(0b0010_000010_000000_000000000010_0001u, Hero.Value.Value);
    }

    /// <summary>The bit before the run of kinds says that something is an accessory.</summary>
    [Fact]
    public void An_unknown_value_leaves_its_neighbour_alone()
    {
        var word = ClassifyHelper.GetClassify([
            new EntityTypeSegment { Value = EntityType.Accessory },
            new CharacterTypeSegment { Value = CharacterType.Unknown },
        ]);
        // Bit 3 is the accessory and bits 4 to 15 are cleared by the unknown character type. Race,
        // career and camp have no segment here, and a category that isn't named gets all its bits.
        Assert.Equal(0xFFFF0008, word.Value);
    }

    [Theory]
    [InlineData(CampA, 0x10000000, CampB)]
    [InlineData(CampB, 0x20000000, CampA)]
    [InlineData(Neutral, 0x40000000, Neutral)]
    public void A_camp_has_another_side(EntityCamp camp, uint word, EntityCamp inverse)
    {
        var classify = new EntityClassify(camp);
        Assert.Equal(word, classify.Value.Value);
        Assert.Equal(camp, classify.Camp);
        // The two sides swap, while Neutral is its own inverse.
        Assert.Equal(inverse, classify.CampInverse);
    }

    [Theory]
    [InlineData(EntityCampFilterRelative.CampA, CampA, CampA)]
    [InlineData(EntityCampFilterRelative.CampA, CampB, CampB)]
    [InlineData(EntityCampFilterRelative.CampA, Neutral, CampA)]
    [InlineData(EntityCampFilterRelative.CampB, CampB, CampA)]
    [InlineData(EntityCampFilterRelative.Neutral, CampB, Neutral)]
    public void A_filter_means_camps_as_its_viewer_sees_them(EntityCampFilterRelative camps, EntityCamp viewer, EntityCamp accepted)
    {
        EntityClassifyFilter filter = ClassifyHelper.GetClassifyFilter([new EntityCampFilterSegment { Value = camps }]);
        // Going through all camps shows that the expected one is accepted and the others are
        // refused. CampA in a filter means the viewer's own side and CampB the other; a neutral
        // viewer gets CampA as it is written.
        foreach (var camp in Enum.GetValues<EntityCamp>())
        {
            Assert.Equal(camp == accepted, filter.Have(viewer, new EntityClassify(camp)));
            Assert.Equal(camp == accepted, filter.HasCamp(viewer, camp));
        }
    }

    [Fact]
    public void A_filter_of_all_camps_or_none_is_the_same_for_every_viewer()
    {
        Assert.True(EntityClassifyFilter.Any.HasCamp(CampB, Neutral));
        // With the camp bits cleared no camp is left, so even the viewer's own is refused.
        Assert.False(new EntityClassifyFilter(~EntityClassifyFilter.CampBits).HasCamp(CampB, CampB));
        Assert.True(EntityClassifyFilter.Any.Have(Hero));
        Assert.False(EntityClassifyFilter.None.Have(Hero));
    }

    /// <summary>What is looked at is of kind 1 and type 2. "!" refuses, "&amp;" makes the next test count too.</summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("Id1", true)]
    [InlineData("Id9", false)]
    [InlineData("!Id9", true)]
    [InlineData("Id1& TypeId2", true)]
    [InlineData("Id1& TypeId9", false)]
    [InlineData("Id9& TypeId2", false)]
    [InlineData("Id1 TypeId9", false)]
    [InlineData("Id9 TypeId2", true)]
    public void The_last_test_decides_unless_one_that_must_pass_fails(string tests, bool passes)
    {
        var entries = tests.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(Read).ToArray();

        // "Id1 TypeId9" fails by its last test although the first passes, and "Id9 TypeId2" passes
        // by it. With "&" the failing Id9 settles the matter at once.
        Assert.Equal(passes, new EntityFilterCombination(0, entries).Pass_Simple(Hero, 1, 2, CampA));
        // An empty list is inverted too, so it is expected to fail here.
        Assert.Equal(!passes, new EntityFilterCombination(EntityFilterCombinationOption.Inverse, entries).Pass_Simple(Hero, 1, 2, CampA));

        static EntityFilterEntry Read(string test)
        {
            var name = test.Trim('!', '&');
            // The last character is the number, so tests can name only 0 to 9. "!Id9" becomes Id,
            // 9, excluded.
            return new(Enum.Parse<EntityMatchType>(name[..^1]), name[^1] - '0', test.StartsWith('!'), test.EndsWith('&'));
        }
    }

    [Fact]
    public void A_combination_holds_six_tests_at_most()
    {
        var combination = new EntityFilterCombination(0,
            new EntityFilterEntry(TypeId, 3), new EntityFilterEntry(LifeCycle, -8, exclude: true, andNext: true));
        // Match type, exclusion and link are packed into one number, 4 + 8 + 16 = 28, and the
        // negative value comes back with its sign.
        Assert.Equal(new EntityFilterEntry(4 | 8 | 16, -8), combination[1]);
        // The index is checked against the two entries given, not against the room for six.
        Assert.Throws<IndexOutOfRangeException>(() => combination[2]);
        Assert.Throws<ArgumentOutOfRangeException>(() => new EntityFilterCombination(0, new EntityFilterEntry[7]));
        // Type 3 passes the first test, so the life cycle is reached, which plain values can't
        // answer.
        Assert.Throws<NotImplementedException>(() => combination.Pass_Simple(Hero, 0, 3, CampA));
    }

    [Fact]
    public void A_plain_filter_makes_a_combination_that_knows_camps_by_its_viewer()
    {
        // Accepts anything in the other categories, but of the camps only CampA, the viewer's own.
        // Hero is in CampB and so passes only for a viewer from there.
        var own = EntityFilterCombination.CreateByClassifyFilter(~EntityClassifyFilter.CampBits | 1u << EntityCampFilterSegment.BitA);
        Assert.True(own.Pass_Simple(Hero, 0, 0, CampB));
        Assert.False(own.Pass_Simple(Hero, 0, 0, CampA));
    }
}
