/*
 * Checks ParallelHashMap on a single thread: the rules for adding, setting and removing, its
 * agreement with a Dictionary, its hashing and its reuse of slots. The keys are chosen to be
 * awkward, such as one whose hash throws, crowded pairs and longs with equal halves. Maps are
 * disposed at the end of each test, as their memory is not garbage collected.
 */
using Engine.Maths;
using Engine.Memory;
using Tests.Shared;

namespace Engine.Tests.Memory;

public class ParallelHashMapTests
{
    private readonly record struct Moody(int Number)
    {
        public override int GetHashCode() => Number >= 0 ? Number : throw new InvalidOperationException("no hash today");
    }

    [Fact]
    public void A_key_that_throws_does_not_lock_the_map()
    {
        var map = new ParallelHashMap<Moody, int>(4, AllocatorKind.Temporary);
        Assert.Throws<InvalidOperationException>(() => map.Remove(new(-1)));
        // Were a lock still held after the exception, this would hang rather than fail.
        Assert.True(map.Add(new(1), 1) && map.Remove(new(1)));
        map.Dispose();
    }

    [Fact]
    public void A_key_keeps_its_first_value_until_it_is_set_or_removed()
    {
        var map = new ParallelHashMap<long, int>(1, AllocatorKind.Temporary);
        Assert.True(map.Add(1L << 40, 1));
        // Add refuses a key that is present and leaves its value alone; the indexer overwrites it.
        // Reading a missing key throws, while removing one returns false.
        Assert.False(map.Add(1L << 40, 2));
        Assert.Equal(1, map[1L << 40]);
        map[1L << 40] = 3;
        Assert.Equal(3, map[1L << 40]);

        Assert.True(map.Remove(1L << 40));
        Assert.False(map.Remove(1L << 40));
        Assert.Throws<KeyNotFoundException>(() => map[1L << 40]);
        map.Dispose();
        // After Dispose the map can still be asked and answers no instead of throwing.
        Assert.False(map.IsCreated || map.ContainsKey(1));
    }

    [Fact]
    public void It_agrees_with_a_dictionary_through_growth_and_removals()
    {
        // The fixed seed makes a failure repeatable. The upper bounds are exclusive, so there are
        // 20 × 20 = 400 keys for 20,000 steps, and adding and removing often meet a key that is
        // present.
        var random = new XorShift(7);
        var map = new ParallelHashMap<int2, int>(4, AllocatorKind.Temporary);
        var expected = new Dictionary<int2, int>();
        for (var i = 0; i < 20_000; i++)
        {
            // The keys crowd together, so that long runs of full slots are cut by removals.
            var key = new int2(random.Next(0, 20), random.Next(0, 20));
            if (random.Next(0, 2) == 0)
                Assert.Equal(expected.TryAdd(key, i), map.Add(key, i));
            else
                Assert.Equal(expected.Remove(key), map.Remove(key));
        }

        var walked = new Dictionary<int2, int>();
        // Dictionary.Add throws on a key it has, so a walk that visits an entry twice fails here.
        foreach (var (key, value) in map)
            walked.Add(key, value);
        Assert.Equal(expected, walked);
        Assert.All(expected, pair => Assert.Equal(pair.Value, map[pair.Key]));
        Assert.Equal(expected.Count, map.Count);
        map.Dispose();
    }

    [Fact]
    public void Keys_packed_of_two_equal_halves_are_told_apart_as_quickly_as_others()
    {
        var map = new ParallelHashMap<long, int>(4, AllocatorKind.Temporary);
        Assert.InRange(Work.Of(() =>
        {
            // long.GetHashCode joins the two halves by exclusive or, which gives 0 for all these
            // keys. A map that used it unmixed would search one ever longer run, and the work
            // would grow with the square of the count.
            for (var tile = 0L; tile < 100_000; tile++)
                map.Add((tile << 32) | tile, 0);
        }), 0, 1000);
        map.Dispose();
    }

    [Fact]
    public void Removed_slots_are_used_again()
    {
        var map = new ParallelHashMap<int, int>(64, AllocatorKind.Temporary);
        for (var i = 0; i < 10_000; i++)
        {
            map.Add(i, i);
            // Until i reaches 63 this removes nothing. From then on the map holds 64 keys after
            // each Add and 63 after each Remove, so it fills to the last slot; without reuse it
            // would have to grow.
            map.Remove(i - 63);
        }
        Assert.Equal(63, map.Count);
        Assert.Equal(64, map.Capacity);
        map.Dispose();
    }
}
