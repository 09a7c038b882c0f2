using System.Diagnostics;
using Engine.Memory;

namespace Engine.Tests.Memory;

/// <summary>More threads than cores work on every container at once, so that some are also put aside in the middle of an operation.</summary>
public unsafe class ContainerHammerTests
{
    private static readonly int Workers = Environment.ProcessorCount * 2;

    private record struct Triple(long A, long B, long C);

    [Fact]
    public void Nothing_is_lost_doubled_or_torn_when_all_threads_work_at_once()
    {
        const int held = 4;
        var buffer = new UnmanagedBuffer<long>(1 << 20, AllocatorKind.Persistent);
        var ring = new UnmanagedRingBuffer<long>(1 << 20, AllocatorKind.Persistent);
        var pool = new UnmanagedPool<Triple>(Workers * held - 1, safety: true); // One too few for all.
        var map = new ParallelHashMap<int, Triple>(2, AllocatorKind.Persistent);
        var (appended, added, firsts, refused) = (new int[Workers], new int[Workers], new int[Workers], 0);

        var time = Stopwatch.StartNew();
        Run(worker =>
        {
            var mine = new Queue<VersionedIndex>();
            for (var n = 0; time.ElapsedMilliseconds < 1000; n++)
            {
                if (appended[worker] == n && buffer.Count < buffer.Capacity - Workers)
                {
                    buffer.Add(Stamp(worker, n));
                    ring.Add(Stamp(worker, n));
                    appended[worker]++;
                }

                try
                {
                    mine.Enqueue(pool.Add(new Triple(worker, n, 0)));
                }
                catch (OutOfMemoryException)
                {
                    Interlocked.Increment(ref refused);
                }
                if (mine.Count == held)
                {
                    var handle = mine.Dequeue();
                    Assert.Equal(worker, pool[handle]->A);
                    pool.RemoveAt(handle);
                }

                // Everybody adds the same keys, which stay, and keys of his own, which go.
                if (map.Add(n % 5000, new Triple(n, n, n)))
                    firsts[worker]++;
                map[n % 5000] = new Triple(n, n, n);
                Assert.True(map.TryGetValue(n * 7 % 5000, out var seen) || n < 5000);
                Assert.True(seen.A == seen.B && seen.B == seen.C);
                Assert.True(map.Add(-1 - worker, default));
                Assert.True(map.Remove(-1 - worker));
            }
            while (mine.TryDequeue(out var handle))
                pool.RemoveAt(handle);
        });

        AssertComplete(buffer.AsArray().AsSpan().ToArray(), appended);

        var slots = Enumerable.Range(0, Workers * held - 1).Select(_ => pool.Add().Index).ToHashSet();
        Assert.Equal(Workers * held - 1, slots.Count);
        Assert.Throws<OutOfMemoryException>(() => pool.Add());
        Assert.NotEqual(0, refused);

        Assert.Equal(firsts.Sum(), map.Count);
        Assert.Equal(Enumerable.Range(0, map.Count), Keys(map).Order());

        var fetched = new List<long>[Workers];
        Run(worker =>
        {
            fetched[worker] = [];
            while (ring.Fetch(out var value))
                fetched[worker].Add(value);
        });
        AssertComplete([.. fetched.SelectMany(values => values).Order()], appended);

        buffer.Dispose();
        ring.Dispose();
        pool.Dispose();
        map.Dispose();
    }

    private static long Stamp(int worker, int n) => ((long)worker << 32) | (uint)n;

    /// <summary>What each worker put in is there once, in the order in which it did so.</summary>
    private static void AssertComplete(long[] values, int[] counts)
    {
        foreach (var group in values.GroupBy(value => (int)(value >> 32)))
            Assert.Equal(Enumerable.Range(0, counts[group.Key]), group.Select(value => (int)value));
        Assert.Equal(counts.Sum(), values.Length);
    }

    private static List<int> Keys(ParallelHashMap<int, Triple> map)
    {
        var keys = new List<int>();
        foreach (var (key, _) in map)
            keys.Add(key);
        return keys;
    }

    private static void Run(Action<int> work) =>
        Task.WaitAll(Enumerable.Range(0, Workers).Select(worker => Task.Factory.StartNew(() => work(worker), TaskCreationOptions.LongRunning)).ToArray());
}
