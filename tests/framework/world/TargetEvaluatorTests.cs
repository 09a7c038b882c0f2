/*
 * Builds evaluators around a function that returns the score stored with it, and checks how up to
 * five scores are packed into one number, in which an earlier score outweighs a later one and -1
 * refuses the candidate.
 */
using Engine.Jobs;
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.World;

public unsafe class TargetEvaluatorTests
{
    private const int Full = int.MaxValue;

    /// <summary>The first evaluator weighs most.</summary>
    [Theory]
    [InlineData(new int[0], 0)]
    [InlineData(new[] { 7 }, 7)]
    [InlineData(new[] { -1 }, -1)]
    [InlineData(new[] { 1, 2 }, (1L << 32) + 2)]
    [InlineData(new[] { 1, -1 }, -1)]
    [InlineData(new[] { Full, Full, Full }, (1L << 60) + (1L << 40) + (1L << 20))]
    [InlineData(new[] { 0, 0, Full / 2, 0 }, 16383L << 15)]
    [InlineData(new[] { Full, 0, 0, 0, -1 }, -1)]
    public void Later_evaluators_decide_between_equals(int[] scores, long score)
    {
        // Two scores stand 32 bits apart, three 20 and four 15, with coarser steps: as the third
        // of four, Full / 2 counts as 16383, shifted by 15.
        var evaluators = Make(scores);
        Assert.Equal(score, evaluators.Evaluate(null, null, null, null));
    }

    [Fact]
    public void Of_three_or_more_the_first_refusal_ends_the_test()
    {
        var random = new XorShift { State = 0 };
        Make([1, -1, 3]).Evaluate(null, null, null, &random);
        // Answer adds one to the state per call, so 2 means that the third evaluator wasn't asked.
        Assert.Equal(2u, random.State);
    }

    [Fact]
    public void What_has_no_room_is_refused()
    {
        Assert.Throws<ArgumentOutOfRangeException>(() => Make(new int[6]));
        // 32 bytes are more than an evaluator can hold as its own data.
        Assert.Throws<ArgumentException>(() => EntityTargetEvaluator.Create(0, (1L, 2L, 3L, 4L)));
    }

    private static BlobEvaluators Make(int[] scores) =>
        new([.. scores.Select(score => EntityTargetEvaluator.Create(StaticFunction.GetPointer(Answer), score))]);

    /// <summary>Gives the score that it was made with, and counts the calls.</summary>
    private static int Answer(EntityTargetEvaluator* self, EntityNode* master, EntityNode* candidate,
        EntityAccessor* accessor, XorShift* random)
    {
        if (random != null)
            random->State++;
        return self->Read<int>();
    }
}
