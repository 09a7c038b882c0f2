/*
 * Fixes with plain numbers what Mathematics, XorShift and SharedRandom must return. Rotations are
 * judged by where they take an axis or by the angles read back from them, mostly through
 * AssertNear, which allows a small distance. Integer conversion, minimum, maximum and random draws
 * are compared exactly. SharedRandom keeps its state between calls, so its draws repeat only if
 * the seed is set again first.
 */
using Engine.Maths;

namespace Engine.Tests.Maths;

/// <summary>What every room relies on: which way things turn, and what becomes of numbers at their limits.</summary>
public class ConventionTests
{
    private const float NaN = float.NaN;
    private const float Infinity = float.PositiveInfinity;

    [Theory]
    [InlineData(0, 90, 0, 1, 0, 0)]
    [InlineData(90, 0, 0, 0, -1, 0)]
    [InlineData(0, 0, 90, 0, 0, 1)]
    [InlineData(30, 90, 0, 0.8660254f, -0.5f, 0)]
    // z goes first: it leaves forward where it is, and what follows doesn't notice it.
    [InlineData(90, 90, 45, 0, -1, 0)]
    public void Angles_turn_forward(float x, float y, float z, float toX, float toY, float toZ)
    {
        // Turning forward, (0, 0, 1), shows the order z, x, y: for (30, 90, 0), x first tips it
        // down to (0, -0.5, 0.866), then y swings it to (0.866, -0.5, 0).
        AssertNear(new(toX, toY, toZ), Mathematics.Rotate(Mathematics.FromEuler(new(x, y, z)), new(0, 0, 1)));
    }

    /// <summary>The nearest numbers to the true sines and cosines, which the system's own single-precision functions miss.</summary>
    [Theory]
    [InlineData(26, 0.22495104f, 0.97437006f)]
    [InlineData(85, 0.67559016f, 0.7372773f)]
    [InlineData(93, 0.72537434f, 0.68835455f)]
    public void A_turn_is_right_to_the_last_bit(float degrees, float sine, float cosine)
    {
        // A quaternion holds the sine and cosine of half the angle, so 26 degrees gives those of
        // 13. There is no tolerance here, so a result one bit off fails.
        Assert.Equal(new Quaternion(0, sine, 0, cosine), Mathematics.FromEuler(new(0, degrees, 0)));
    }

    [Theory]
    [InlineData(0, 0, 0, 0, 0, 0)]
    [InlineData(0, -90, 0, 0, 270, 0)]
    [InlineData(-20, 200, 350, 340, 200, 350)]
    [InlineData(100, 0, 0, 80, 180, 180)]
    [InlineData(90, 30, 0, 90, 30, 0)]
    // Straight down, a turn by z is a turn the other way by y.
    [InlineData(90, 30, 10, 90, 20, 0)]
    [InlineData(-90, 30, 10, 270, 40, 0)]
    [InlineData(90, 360, 0, 90, 0, 0)]
    [InlineData(0, -0.001f, 0, 0, 0, 0)]
    public void Angles_are_read_back_from_0_to_360(float x, float y, float z, float readX, float readY, float readZ)
    {
        // A pitch beyond 90 comes back as its equal within reach: 100 reads as (80, 180, 180). At
        // the poles y and z merge and z reads as 0: 30 - 10 = 20 looking down, 30 + 10 = 40
        // looking up.
        var read = Mathematics.ToEuler(Mathematics.FromEuler(new(x, y, z)));
        AssertNear(new(readX, readY, readZ), read, 0.05f);
    }

    [Fact]
    public void Both_signs_of_a_rotation_read_alike()
    {
        // A quaternion and its negative are the same rotation. Subtracting from 0 keeps zero parts
        // at +0, where a unary minus would make them -0.
        foreach (var degrees in new float3[] { new(0, 0, 0), new(90, 0, 0), new(-90, 120, 0), new(10, 350, 20) })
        {
            var q = Mathematics.FromEuler(degrees);
            AssertNear(Mathematics.ToEuler(q), Mathematics.ToEuler(new(0 - q.X, 0 - q.Y, 0 - q.Z, 0 - q.W)), 0.01f);
        }
    }

    [Theory]
    [InlineData(0, 0, 1)]
    [InlineData(0, 0, -1)]
    [InlineData(1, 0, 0)]
    [InlineData(-0.6f, 0, -0.8f)]
    [InlineData(0.48f, 0.6f, 0.64f)]
    [InlineData(0.48f, -0.6f, -0.64f)]
    public void Looking_somewhere_turns_forward_there_and_keeps_upright(float x, float y, float z)
    {
        var q = Mathematics.LookRotation(new(x, y, z), new(0, 1, 0));
        // The inputs have length 1, as the turned forward axis does; otherwise the two could not
        // match. Upright means that the right axis stays level and the up axis doesn't point below
        // the horizon.
        AssertNear(new(x, y, z), Mathematics.Rotate(q, new(0, 0, 1)));
        Assert.Equal(0, Mathematics.Rotate(q, new(1, 0, 0)).Y, 1e-5f);
        Assert.True(Mathematics.Rotate(q, new(0, 1, 0)).Y > 0);
    }

    [Fact]
    public void Looking_straight_up_has_no_rotation()
    {
        // The direction is parallel to up, which leaves no right axis to build from. The result is
        // NaN, not an exception, so a caller has to test for it.
        Assert.True(float.IsNaN(Mathematics.LookRotation(new(0, 1, 0), new(0, 1, 0)).X));
    }

    [Theory]
    [InlineData(2.9f, 2)]
    [InlineData(-2.9f, -2)]
    [InlineData(3e9f, int.MaxValue)]
    [InlineData(-3e9f, int.MinValue)]
    [InlineData(NaN, 0)]
    [InlineData(Infinity, int.MinValue)]
    [InlineData(-Infinity, int.MinValue)]
    public void A_number_becomes_an_integer(float value, int expected)
    {
        // Fractions are cut towards zero and finite numbers out of range stop at the nearest
        // limit, but both infinities become int.MinValue and NaN becomes 0.
        Assert.Equal(expected, Mathematics.ToInt(value));
    }

    [Theory]
    [InlineData(1, 2, 1, 2)]
    [InlineData(2, 1, 1, 2)]
    [InlineData(1, NaN, 1, 1)]
    [InlineData(NaN, 1, 1, 1)]
    public void The_smaller_and_the_larger_are_numbers_if_there_is_one(float a, float b, float smaller, float larger)
    {
        Assert.Equal(smaller, Mathematics.Min(a, b));
        Assert.Equal(larger, Mathematics.Max(a, b));
    }

    [Fact]
    public void Random_draws_return_the_state_before_the_step()
    {
        // Seed 1 steps to 270369 at once; the numbers that follow are those of shifts by 13, 17 and 5.
        var random = new XorShift(1);
        Assert.Equal([270369u, 67634689u, 2647435461u, 307599695u], new[] { random.Next(), random.Next(), random.Next(), random.Next() });

        // The state is set anew before each draw, since drawing steps it. The largest state gives
        // 9, so the upper bound 10 is never reached. As a fraction it gives 1 - 2^-23, and 511,
        // the largest number of nine bits, gives 0: the low nine bits don't count.
        random.State = uint.MaxValue;
        Assert.Equal(9, random.Next(-10, 10));
        random.State = uint.MaxValue;
        Assert.Equal(1 - MathF.Pow(2, -23), random.NextFloat());
        random.State = 511;
        Assert.Equal(0, random.NextFloat());
    }

    [Fact]
    public void The_shared_generator_repeats_itself_for_a_seed_and_differs_for_the_next()
    {
        // 61 hashes to 0, where the generator would stay.
        var draws = Enumerable.Range(50, 20).Select(Draw).ToList();
        Assert.Equal(draws, Enumerable.Range(50, 20).Select(Draw));
        Assert.True(draws.Distinct().Count() > 15);
        Assert.All(draws, draw => Assert.InRange(draw, 0, 999));
        Assert.Equal(0, SharedRandom.Next(0));

        static int Draw(int seed)
        {
            SharedRandom.SetSeed(seed);
            return SharedRandom.Next(1000);
        }
    }

    [Fact]
    public void Turning_takes_the_shorter_way()
    {
        var (from, to) = (Mathematics.FromEuler(new(0, 350, 0)), Mathematics.FromEuler(new(0, 30, 0)));
        // From 350 to 30 the short way is 40 degrees through 0, with 10 in the middle; the long
        // way would pass 190.
        AssertNear(new(0, 10, 0), Mathematics.ToEuler(Mathematics.Slerp(from, to, 0.5f)), 0.01f);
    }

    private static void AssertNear(float3 expected, float3 actual, float tolerance = 1e-5f)
    {
        // Angles are compared as plain numbers, so 360 is not near 0. A NaN in either value fails
        // too, because no comparison with it is true.
        Assert.True((expected - actual).Length() < tolerance, $"{expected} was expected, {actual} is there");
    }
}
