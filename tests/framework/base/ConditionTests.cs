/*
 * Checks the bit words with which things are classified and filtered, and the flag and logic
 * conditions beside them. A 32-bit word is divided into runs: a classification marks one bit in
 * each run that it names, a filter marks all the accepted ones, and bits outside the named runs
 * stay set. Expected words are written out in full, so a change of the layout shows up here.
 */
using Framework.Base;
using static Framework.Base.ClassifyFilterCombinationMode;
using static Framework.Base.FlagsConditionType;

namespace Framework.Tests.Base;

public class ConditionTests
{
    /// <summary>
    /// Start 4 and count 12 cover bits 4 to 15. Index 3 sets bit 7 (0x80), the other bits of the
    /// run are clear and those outside are set: 0xFFFF008F.
    /// </summary>
    [Theory]
    [InlineData(4, 12, 3, 0xFFFF008F)]
    [InlineData(28, 4, 0, 0x1FFFFFFF)]
    [InlineData(0, 32, 31, 0x80000000)]
    public void A_value_is_one_bit_of_its_run(int start, int count, int index, uint word)
    {
        Assert.Equal(word, ClassifyHelper.GetClassify([new Segment(start, count, index, 0)]).Value);
    }

    [Fact]
    public void A_filter_accepts_the_marked_values_of_the_runs_that_it_names()
    {
        // The first run accepts the values 0 and 2. The second keeps only the lowest four bits of
        // 0xFFF2, so it accepts 1, and the low byte becomes 0x25.
        var filter = ClassifyHelper.GetClassifyFilter([new Segment(0, 4, 0, 0b0101), new Segment(4, 4, 0, 0xFFF2)]);
        Assert.Equal(0xFFFFFF25, filter.Value);
        Assert.True(filter.Have(Word(0, 1)));
        Assert.True(filter.Have(Word(2, 1)));
        Assert.False(filter.Have(Word(1, 1)));
        Assert.False(filter.Have(Word(0, 0)));
        // Each bit of the tested word must be set in the filter too, so a word with all bits
        // fails. For the same reason None accepts 0 but not 1.
        Assert.False(filter.Have(uint.MaxValue));

        Assert.Equal(ClassifyFilter.Any, ClassifyHelper.GetClassifyFilter([]));
        Assert.True(ClassifyFilter.None.Have(0));
        Assert.False(ClassifyFilter.None.Have(1));

        static Classify Word(int first, int second) =>
            ClassifyHelper.GetClassify([new Segment(0, 4, first, 0), new Segment(4, 4, second, 0)]);
    }

    [Theory]
    [InlineData(Include, 0b0001, true)]
    [InlineData(Include, 0b0010, true)]
    [InlineData(Include, 0b0011, false)]
    [InlineData(Exclude, 0b0010, false)]
    [InlineData(Exclude, 0b0100, true)]
    public void Filters_include_or_exclude_together(ClassifyFilterCombinationMode mode, uint word, bool passes)
    {
        // The filters are the bits 1 and 2. Include needs one filter that accepts the word on its
        // own, so 3 fails, as it fits in neither. Exclude passes what no filter accepts, such as
        // 4.
        Assert.Equal(passes, new ClassifyFilterCombination(mode, 1, 2).Pass(word));
        // Without filters there is nothing to fail, so the word passes in both modes.
        Assert.True(new ClassifyFilterCombination(mode).Pass(word));
    }

    [Fact]
    public unsafe void A_combination_is_a_plain_record_of_32_bytes()
    {
        Assert.Equal(32, sizeof(ClassifyFilterCombination));
    }

    /// <summary>
    /// The values 0 to 4 are tested against the flags. HasAll asks whether all bits of the tested
    /// value lie within the flags, so with 3 the value 0 passes and 4 does not; NotAll is its
    /// opposite. A type outside the enum passes nothing.
    /// </summary>
    [Theory]
    [InlineData(AlwaysTrue, 0, "0 1 2 3 4")]
    [InlineData(AlwaysFalse, 0, "")]
    [InlineData(HasAny, 3, "1 2 3")]
    [InlineData(HasAny, 0, "")]
    [InlineData(HasAll, 3, "0 1 2 3")]
    [InlineData(NotAny, 3, "0 4")]
    [InlineData(NotAll, 3, "4")]
    [InlineData((FlagsConditionType)6, 3, "")]
    public void Flags_pass(FlagsConditionType type, int flags, string passing)
    {
        var condition = new FlagsCondition<Colours> { Type = type, Value = (Colours)flags };
        var passed = Enumerable.Range(0, 5).Where(tested => condition.Pass((Colours)tested));
        Assert.Equal(passing, string.Join(" ", passed));
    }

    [Fact]
    public void Two_answers_make_one()
    {
        Assert.True(LogicCombinationHelper.Combination(LogicCombination.Or, false, true));
        Assert.False(LogicCombinationHelper.Combination(LogicCombination.And, true, false));
    }

    /// <summary>
    /// Backed by a byte, so the condition is also tried on an enum narrower than int.
    /// </summary>
    [Flags]
    private enum Colours : byte
    {
        Red = 1,
        Green = 2,
        Blue = 4,
    }

    /// <summary>
    /// Serves both interfaces: classifications use BitIndex and leave BitValue at 0, filters do the
    /// reverse.
    /// </summary>
    private sealed record Segment(int BitStart, int BitCount, int BitIndex, uint BitValue) : IClassifySegment, IClassifyFilterSegment;
}
