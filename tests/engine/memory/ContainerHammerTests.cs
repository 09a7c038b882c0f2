/*
 * Lets many threads work on UnmanagedBuffer, UnmanagedRingBuffer, UnmanagedPool and
 * ParallelHashMap for about a second, then checks on one thread what is left in them. Run starts
 * the workers and waits for them, so the checks after it see finished work. Stamp marks each
 * appended value with its worker and number, from which AssertComplete finds losses, doubles and
 * wrong order. A second test lets all threads race to release the same handle, round by round.
 */
using System.Diagnostics;
using Engine.Memory;

namespace Engine.Tests.Memory;

/// <summary>
/// More threads than cores work on every container at once, so that some are also put aside in the middle of an operation.
/// </summary>
public unsafe class ContainerHammerTests
{
    private static readonly int Workers = Environment.ProcessorCount * 2;

    /// <summary>
    /// Three longs are too large for one plain write, so a value mixed from two writers shows as
    /// parts that differ.
    /// </summary>
    private record struct Triple(long A, long B, long C);

    [Fact]
    public void Nothing_is_lost_doubled_or_torn_when_all_threads_work_at_once()
    {
        var buffer = new UnmanagedBuffer<long>(1 << 20, AllocatorKind.Persistent);
        var ring = new UnmanagedRingBuffer<long>(1 << 20, AllocatorKind.Persistent);
        var pool = new UnmanagedPool<Triple>(Workers * 4, safety: true);
        // Starting this small forces the map to grow while other threads are using it.
        var map = new ParallelHashMap<int, Triple>(2, AllocatorKind.Persistent);
        var (appended, firsts) = (new int[Workers], new int[Workers]);

        var time = Stopwatch.StartNew();
        Run(worker =>
        {
            var mine = new Queue<VersionedIndex>();
            for (var n = 0; time.ElapsedMilliseconds < 1000; n++)
            {
                // All workers may pass this check at the same moment and add one value each, so as
                // many places are kept free. A worker that skips a round never appends again,
                // because its count stays behind n; its numbers therefore run from 0 without a
                // gap.
                if (appended[worker] == n && buffer.Count < buffer.Capacity - Workers)
                {
                    buffer.Add(Stamp(worker, n));
                    ring.Add(Stamp(worker, n));
                    appended[worker]++;
                }

                // Now and then somebody takes every slot that is left, until he is refused.
                try
                {
                    do
                        mine.Enqueue(pool.Add(new Triple(worker, n, 0)));
                    while (n % 1000 == 999);
                }
                catch (OutOfMemoryException)
                {
                }
                while (mine.Count > 2)
                    Release(mine.Dequeue());

                // Everybody adds the same keys, which stay, writes and reads one of them, and has a key of his own, which comes and goes.
                if (map.Add(n % 5000, new Triple(n, n, n)))
                    firsts[worker]++;
                // Whichever worker wrote last, the three parts read back must agree.
                map[0] = new Triple(n, n, n);
                Assert.True(map[0] is var (a, b, c) && a == b && b == c);
                // This worker has already added the halved number as a key on its way up from 0,
                // and those keys are never removed.
                Assert.True(map.ContainsKey(n % 5000 / 2));
                // Negative keys can't meet the shared ones. Each is gone again by the end of the
                // round, so the final count covers shared keys alone.
                Assert.True(map.Add(-1 - worker, default));
                Assert.True(map.Remove(-1 - worker));
            }
            while (mine.TryDequeue(out var last))
                Release(last);

            void Release(VersionedIndex handle)
            {
                // If the slot had been given out twice, the other worker's number could stand
                // here.
                Assert.Equal(worker, pool[handle]->A);
                pool.RemoveAt(handle);
            }
        });

        AssertComplete(buffer.AsArray().AsSpan().ToArray(), appended);

        // The query runs once, when Order reads it below. It takes as many slots as the pool has,
        // which works only if all were released, and each index must come up once.
        var slots = Enumerable.Range(0, Workers * 4).Select(_ => pool.Add().Index);
        Assert.Equal(Enumerable.Range(0, Workers * 4), slots.Order());

        // Each shared key was reported as new to exactly one worker. As all count up from 0, the
        // keys present form an unbroken range.
        Assert.Equal(firsts.Sum(), map.Count);
        Assert.Equal(Enumerable.Range(0, map.Count), Keys(map).Order());

        var fetched = new List<long>[Workers];
        Run(worker =>
        {
            fetched[worker] = [];
            while (ring.Fetch(out var value))
                fetched[worker].Add(value);
        });
        // The workers drain the ring together, so its order is lost; sorting restores it by worker
        // and number, and the check is for losses and doubles.
        AssertComplete(fetched.SelectMany(values => values).Order(), appended);

        buffer.Dispose();
        ring.Dispose();
        pool.Dispose();
        map.Dispose();
    }

    [Fact]
    public void Of_many_threads_that_release_one_handle_one_succeeds_and_the_slot_stays_sound()
    {
        const int rounds = 1000;
        var pool = new UnmanagedPool<int>(1, safety: true);
        var (handle, released) = (pool.Add(), 0);
        // The barrier runs this action once, when all workers have arrived and before it lets any
        // go on, so each round starts with one new handle for all. With a single slot, Add
        // succeeds only if the last round really freed it.
        using var round = new Barrier(Workers, _ => handle = pool.Add());
        Run(_ =>
        {
            for (var i = 0; i < rounds; i++)
            {
                // Those who come too late get an exception, which must not end their loop: the
                // others would wait at the barrier forever.
                try
                {
                    pool.RemoveAt(handle);
                    Interlocked.Increment(ref released);
                }
                catch (Exception)
                {
                    // Another thread was first.
                }
                round.SignalAndWait();
            }
        });
        Assert.Equal(rounds, released);
        pool.Dispose();
    }

    /// <summary>
    /// The worker fills the upper 32 bits and n the lower: worker 1 with n = 2 gives 4294967298.
    /// The cast to uint keeps a sign from spreading into the upper half.
    /// </summary>
    private static long Stamp(int worker, int n) => ((long)worker << 32) | (uint)n;

    /// <summary>What each worker put in is there once, in the order in which it did so.</summary>
    private static void AssertComplete(IEnumerable<long> values, int[] counts)
    {
        var next = new int[Workers];
        foreach (var value in values)
        {
            var worker = (int)(value >> 32);
            // The counter has moved on by the time the message is built, hence the - 1 there.
            if ((int)value != next[worker]++)
                Assert.Fail($"Value {(int)value} of worker {worker} stands where {next[worker] - 1} was expected.");
        }
        Assert.Equal(counts, next);
    }

    private static List<int> Keys(ParallelHashMap<int, Triple> map)
    {
        var keys = new List<int>();
        foreach (var (key, _) in map)
            keys.Add(key);
        return keys;
    }

    /// <summary>
    /// LongRunning asks for a thread per worker instead of a place in the pool, where waiting
    /// workers could hold up those not yet started. WaitAll passes on a failed assertion.
    /// </summary>
    private static void Run(Action<int> work) =>
        Task.WaitAll(Enumerable.Range(0, Workers)
            .Select(worker => Task.Factory.StartNew(() => work(worker), TaskCreationOptions.LongRunning)).ToArray());
}
