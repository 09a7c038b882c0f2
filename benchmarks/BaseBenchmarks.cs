/*
 * Measures what the shared building blocks cost: the update driver against a plain loop, and four
 * ways to take a reusable object and give it back. Fill registers the same objects with the driver
 * that BareCalls walks directly, so the two differ only in how Update is reached. The pool
 * benchmarks need no setup method: each call returns what it took, so one run leaves the pools
 * ready for the next.
 */
using BenchmarkDotNet.Attributes;
using Framework.Base;

namespace Benchmarks;

/// <summary>A tick of 10,000 registered objects beside the bare calls: at most a few times as long, and nothing allocated.</summary>
[MemoryDiagnoser]
public class TickBenchmarks
{
    private const int Objects = 10_000;

    private readonly UpdateDriver _driver = new();
    private readonly Unit[] _units = new Unit[Objects];

    [GlobalSetup]
    public void Fill()
    {
        for (var i = 0; i < Objects; i++)
        {
            // Two classes by turns: even indices walk and odd ones swim, so neither loop calls one
            // and the same Update throughout.
            _units[i] = i % 2 == 0 ? new Walker() : new Swimmer();
            _driver.Register(_units[i]);
        }
    }

    [Benchmark(Baseline = true)]
    public void BareCalls()
    {
        foreach (var unit in _units)
            unit.Update();
    }

    /// <summary>
    /// The bound is a ratio: the time of this method is divided by that of BareCalls, the baseline
    /// of the class.
    /// </summary>
    [Benchmark, Bound("tick 10,000 registered objects, beside bare calls", TimesBaseline = 5)]
    public void Driver() => _driver.Update();

    private abstract class Unit : IUpdate
    {
        protected int Distance;

        public abstract void Update();
    }

    private sealed class Walker : Unit
    {
        public override void Update() => Distance++;
    }

    private sealed class Swimmer : Unit
    {
        public override void Update() => Distance += 2;
    }
}

/// <summary>Taking a pooled object and giving it back: tens of nanoseconds.</summary>
[MemoryDiagnoser]
public class PoolBenchmarks
{
    private readonly IReuseProxy<Effect, int, int> _proxy = ReuseProxyCreator.Create<Effect, int, EffectFactory, int>();
    private readonly ManagedPool<Effect> _slots = new(128);
    private readonly Effect _effect = new();

    [Benchmark, Bound("take an object from the pool of its class and give it back", Nanoseconds = 15)]
    public void OfAClass() => ClassPool<Effect>.Recycle(ClassPool<Effect>.Get());

    [Benchmark, Bound("the same with a list", Nanoseconds = 15)]
    public void OfLists() => ListPool<Effect>.Recycle(ListPool<Effect>.Get());

    /// <summary>
    /// Write gives the index that RemoveAt needs, so the slot is free again before the next call.
    /// </summary>
    [Benchmark, Bound("the same with a slot", Nanoseconds = 15)]
    public void OfSlots() => _slots.RemoveAt(_slots.Write(_effect));

    [Benchmark, Bound("the same with an object that one holder has at a time", Nanoseconds = 100)]
    public void OfAnOwner() => _proxy.Recycle(_proxy.Get(1, 0));

    private sealed class Effect : IReset
    {
        public void Reset() { }
    }

    private sealed class EffectFactory : IReuseFactory<Effect, int, int>
    {
        public Effect Create(int key, int parameter) => new();

        public void Destroy(Effect role) { }

        /// <summary>
        /// Must agree with the key 1 that OfAnOwner passes to Get, since Recycle gets the object
        /// without a key.
        /// </summary>
        public int IdentifyKey(Effect role) => 1;
    }
}
