/*
 * Pins down the results of the small number helpers, above all where C# itself would throw, wrap
 * or lose something. NumberHelper is checked for integers, fractions and vectors, then come
 * comparisons, seeded draws, short2, rays, turns and bit tricks. Most tests stand alone and share
 * nothing; the nested Near compares pairs of floats with a tolerance for the last one.
 */
using Engine.Drawing;
using Engine.Maths;
using static Engine.Maths.NumberCalculationType;

namespace Engine.Tests.Maths;

public class NumberTests
{
    [Theory]
    [InlineData(int.MaxValue, Times, 2, -2)]
    [InlineData(-7, Divide, 2, -3)]
    [InlineData(7, Divide, 0, 0)]
    [InlineData(int.MinValue, Divide, -1, int.MinValue)]
    [InlineData(int.MaxValue, Plus, 1, int.MinValue)]
    [InlineData(3, Minus, 5, -2)]
    [InlineData(-7, Mod, 3, -1)]
    [InlineData(7, Mod, 0, 7)]
    [InlineData(int.MinValue, Mod, -1, 0)]
    [InlineData(1, Set, 9, 9)]
    [InlineData(6, BitAnd, 3, 2)]
    [InlineData(6, BitOr, 3, 7)]
    [InlineData(6, BitXor, 3, 5)]
    [InlineData(6, BitInverse, 3, -7)]
    [InlineData(1, BitMoveL, 33, 2)]
    [InlineData(-8, BitMoveR, 33, -4)]
    public void Integers_are_calculated(int a, NumberCalculationType calc, int b, int expected)
    {
        // Nothing here may throw. Dividing by 0 gives 0 and the remainder by 0 gives the left
        // number, while int.MinValue by -1, which C# refuses with an exception, gives int.MinValue
        // and remainder 0. Overflow wraps. Shifts use the low five bits of the count, so 33 moves
        // by 1, and BitInverse ignores the right number: ~6 = -7.
        Assert.Equal(expected, NumberHelper.Calculate(a, calc, b));
    }

    [Theory]
    [InlineData(1, Divide, 0, float.PositiveInfinity)]
    [InlineData(-5.5f, Mod, 2, -1.5f)]
    [InlineData(5.5f, BitAnd, 3.9f, 1)]
    [InlineData(float.PositiveInfinity, BitOr, 0, int.MinValue)]
    public void Fractions_are_calculated(float a, NumberCalculationType calc, float b, float expected)
    {
        // Fractions follow floating-point rules for division, so 1 / 0 is infinity and not 0 as
        // with integers. Bit operations first turn both sides into integers: 5.5 and 3.9 become 5
        // and 3, and 5 & 3 = 1. Infinity becomes int.MinValue on that way.
        Assert.Equal(expected, NumberHelper.Calculate(a, calc, b));
    }

    [Fact]
    public void Vectors_are_calculated_part_by_part()
    {
        Assert.Equal(new(3, float.PositiveInfinity),
            NumberHelper.Calculate(new float2(6, 1), VectorCalculationType.Divide, new float2(2, 0)));
        Assert.Equal(new(4, -3, 9), NumberHelper.Calculate(new float3(6, 1, 9), VectorCalculationType.Minus, new float3(2, 4, 0)));
    }

    /// <summary>
    /// The expected 52 is 0.2 × 255 + 1. Blue and alpha are 0 here, so their weights are not
    /// covered.
    /// </summary>
    [Fact]
    public void A_texel_holds_a_number_in_its_four_channels() => Assert.Equal(52, Colour.DecodeFloatRGBA(new(0.2f, 1, 0, 0)), 1e-4f);

    [Fact]
    public void An_unknown_calculation_is_refused()
    {
        // 12 and 4 are cast to values that name no operation. The f suffix picks the overload for
        // fractions, so each of the three overloads is tried.
        Assert.Throws<NotImplementedException>(() => NumberHelper.Calculate(1, (NumberCalculationType)12, 1));
        Assert.Throws<NotImplementedException>(() => NumberHelper.Calculate(1f, (NumberCalculationType)12, 1f));
        Assert.Throws<NotImplementedException>(() => NumberHelper.Calculate(float3.One, (VectorCalculationType)4, float3.One));
    }

    [Theory]
    [InlineData(0, false, false, false)]
    [InlineData(3, false, true, true)]
    [InlineData(5, true, true, false)]
    [InlineData(6, true, false, true)]
    public void Marked_relations_hold(int marked, bool less, bool equal, bool greater)
    {
        // The relations are flags that can be joined: 1 is equal, 2 is greater, 4 is less. So 3 is
        // "at least", 5 is "at most", 6 is "not equal", and 0 never holds. The number passed in
        // stands on the left and Value on the right.
        var comparer = new NumberComparerFloat { Type = (NumberCompareType)marked, Value = 2 };
        Assert.Equal(less, comparer.CompareBy(1));
        Assert.Equal(equal, comparer.CompareBy(2));
        Assert.Equal(greater, comparer.CompareBy(3));
        Assert.Equal(less, NumberHelper.Compare(1, comparer.Type, 2));
    }

    [Fact]
    public void Draws_depend_on_the_frame_and_both_ids_alone()
    {
        // The arguments are the frame, two ids and the range. A repeated call must give the same
        // number, so no state may be carried from draw to draw. An empty range, 5 to 5, gives its
        // lower bound.
        var draw = DeterministicRandom.RandomInt(3, 10032, 0, 0, 1000000);
        Assert.Equal(draw, DeterministicRandom.RandomInt(3, 10032, 0, 0, 1000000));
        Assert.NotEqual(draw, DeterministicRandom.RandomInt(4, 10032, 0, 0, 1000000));
        Assert.NotEqual(draw, DeterministicRandom.RandomInt(3, 10064, 0, 0, 1000000));
        Assert.NotEqual(draw, DeterministicRandom.RandomInt(3, 10032, 1, 0, 1000000));
        Assert.Equal(5, DeterministicRandom.RandomInt(3, 10032, 0, 5, 5));
    }

    /// <summary>
    /// .NET seeds string.GetHashCode anew for each process, so a fixed number here holds only while
    /// Hash does not depend on it.
    /// </summary>
    [Fact]
    public void A_text_has_the_same_hash_in_every_run() => Assert.Equal(0x1A47E90B, DeterministicRandom.Hash("abc"));

    [Fact]
    public void Small_pairs_wrap_and_survive_a_division_by_nothing()
    {
        Assert.Equal(new short2(-32768, 0), new short2(32767, 0) + new short2(1, 0));
        // Each part is divided on its own, and a zero divisor gives 0 for that part alone: 7 / 0 =
        // 0, 9 / 2 = 4.
        Assert.Equal(new short2(0, 4), new short2(7, 9) / new short2(0, 2));
        Assert.Equal(new short2(4, 3), new int2(8, 9) / new short2(2, 3));
        Assert.Equal(new short2(-1, 0), 1 - new short2(2, 1));
        Assert.Equal(new int2(-1, 5), new short2(-1, 5));
        Assert.Equal("short2(-1,5)", new short2(-1, 5).ToString());
    }

    [Fact]
    public void A_ray_hits_the_ground()
    {
        var ray = new Ray(new(1, 4, 0), new(1, -2, 0));
        // The ray falls from height 4 to 1 in (1 - 4) / -2 = 1.5 lengths of its direction, which
        // takes x from 1 to 2.5.
        Assert.Equal(new(2.5f, 1, 0), CombatUtility.RayHit(ray, 1));
        Assert.False(new Ray(default, default).Validate());
        Assert.False(new Ray(default, new(float.NaN, 1, 0)).Validate());
        Assert.True(ray.Changed(default, 0, 100));
        // The origins lie 0.5 apart, yet 0.3 still counts as unchanged and 0.2 does not: the limit
        // is held against the squared distance, 0.25.
        Assert.False(ray.Changed(new(new(1.5f, 4, 0), ray.Direction), 0, 0.3f));
        Assert.True(ray.Changed(new(new(1.5f, 4, 0), ray.Direction), 0, 0.2f));
    }

    [Fact]
    public void A_turn_ends_at_its_aim_and_arrives_a_step_later()
    {
        var (from, to) = (CombatUtility.Yaw2Quaternion(0), CombatUtility.Yaw2Quaternion(90));
        // A step of π/8 is 22.5 degrees, but the yaw advances by 45: the step measures the angle
        // between the quaternions, which is half the angle of the turn.
        var half = MathUtility.Rotate(from, to, MathF.PI / 8, 1, out var arrived);
        Assert.Equal(45, CombatUtility.Quaternion2Yaw(half), 0.01f);
        Assert.False(arrived);

        // This step is far too long and stops exactly at the aim, still without reporting arrival.
        // The flag comes with the next call, which starts at the aim, so a caller that waits for
        // it needs one call more.
        var end = MathUtility.Rotate(half, to, MathF.PI, 1, out arrived);
        Assert.Equal(to, end);
        Assert.False(arrived);
        MathUtility.Rotate(end, to, 0, 1, out arrived);
        Assert.True(arrived);
    }

    [Fact]
    public void Sums_stop_at_a_limit_that_is_a_number()
    {
        Assert.Equal(5, CombatUtility.Plus(3, 4, 5));
        // NaN as the limit means that there is none, for Plus as an upper and for Minus as a lower
        // limit.
        Assert.Equal(7, CombatUtility.Plus(3, 4, float.NaN));
        Assert.Equal(0, CombatUtility.Minus(3, 4, 0));
        Assert.Equal(-1, CombatUtility.Minus(3, 4, float.NaN));
    }

    [Theory]
    [InlineData(0b01, 0, 1, 0b10)]
    [InlineData(0b11, 0, 1, 0b11)]
    [InlineData(0b01, 31, 0, 0x80000000)]
    [InlineData(0b01, 0, 0, 0b01)]
    public void Bits_change_places(uint value, int high, int low, uint expected)
    {
        // Equal bits, or a place exchanged with itself, leave the value as it is. Bit 31 is
        // included, hence the unsigned type.
        Assert.Equal(expected, BitUtility.BitSwap(value, high, low));
    }

    [Fact]
    public void Odd_jobs()
    {
        // Half of 65535 is 32767.5, and the fraction is dropped.
        Assert.Equal([65535, 32767], new[] { CombatUtility.Percentage2Ushort(100), CombatUtility.Percentage2Ushort(50) });
        BitUtility.Split(BitUtility.Pack(3, 7), out var high, out var low);
        Assert.Equal(3, high);
        Assert.Equal(7, low);
        // One direction along y, one along x and one slanted, since a cross product with a fixed
        // axis would vanish for a direction parallel to it. Lengths other than 1 must still give a
        // result of length 1.
        foreach (var direction in new float3[] { new(0, 2, 0), new(3, 0, 0), new(1, 1, 1) })
        {
            var across = CombatUtility.AnyPerpendicular(direction);
            Assert.Equal((0, 1), (Mathematics.Dot(across, direction), Mathematics.Length(across)), new Near());
        }
    }

    private sealed class Near : IEqualityComparer<(float, float)>
    {
        public bool Equals((float, float) a, (float, float) b) => MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) < 1e-5f;

        /// <summary>
        /// Pairs that are nearly equal count as equal and so must share a hash; a constant is the
        /// simple way to guarantee that.
        /// </summary>
        public int GetHashCode((float, float) pair) => 0;
    }
}
