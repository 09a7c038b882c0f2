/*
 * Measures single operations on containers in unmanaged memory, with a Dictionary as the yardstick
 * for the map. SetUp allocates the containers and gives the map and the dictionary the same 1,024
 * entries; CleanUp must dispose of the three that the garbage collector doesn't free. Each
 * benchmark loops 65,536 times and says so in OperationsPerInvoke, so that its time is divided
 * down to one operation.
 */
using BenchmarkDotNet.Attributes;
using Engine.Memory;

namespace Benchmarks;

/// <summary>What jobs pay for the containers they share: an append, a slot of a pool, a lookup.</summary>
public class ContainerBenchmarks
{
    private const int Operations = 1 << 16;

    private UnmanagedBuffer<long> _buffer;
    private UnmanagedPool<long> _pool;
    private ParallelHashMap<int, long> _map;
    private readonly Dictionary<int, long> _dictionary = [];

    /// <summary>
    /// Takes the results of the lookups, so that the compiler can't drop them as unused.
    /// </summary>
    public long Sum { get; private set; }

    [GlobalSetup]
    public void SetUp()
    {
        _buffer = new UnmanagedBuffer<long>(Operations, AllocatorKind.Persistent);
        _pool = new UnmanagedPool<long>(1024, safety: true);
        _map = new ParallelHashMap<int, long>(1024, AllocatorKind.Persistent);
        for (var i = 0; i < 1024; i++)
        {
            _map.Add(i * 32, i);
            _dictionary.Add(i * 32, i);
        }
    }

    [GlobalCleanup]
    public void CleanUp()
    {
        _buffer.Dispose();
        _pool.Dispose();
        _map.Dispose();
    }

    /// <summary>
    /// The buffer is created with room for exactly one run, so the counter goes back to zero before
    /// each; otherwise a second run would append behind a full buffer.
    /// </summary>
    [Benchmark(OperationsPerInvoke = Operations), Bound("append to a shared buffer", Nanoseconds = 15)]
    public unsafe void Append()
    {
        *_buffer.Counter = 0;
        for (var i = 0; i < Operations; i++)
            _buffer.Add(i);
    }

    [Benchmark(OperationsPerInvoke = Operations), Bound("take a slot of a shared pool and release it", Nanoseconds = 100)]
    public void TakeAndReleaseSlot()
    {
        for (var i = 0; i < Operations; i++)
            _pool.RemoveAt(_pool.Add(i));
    }

    [Benchmark(OperationsPerInvoke = Operations), Bound("look up in a shared map, beside a dictionary", TimesBaseline = 1.65)]
    public void MapLookup()
    {
        // The mask keeps the index within the 1,024 entries: 1025 becomes 1, which asks for key
        // 32. So each lookup finds its key, as in DictionaryLookup.
        for (var i = 0; i < Operations; i++)
            Sum += _map[(i & 1023) * 32];
    }

    [Benchmark(Baseline = true, OperationsPerInvoke = Operations)]
    public void DictionaryLookup()
    {
        for (var i = 0; i < Operations; i++)
            Sum += _dictionary[(i & 1023) * 32];
    }
}
