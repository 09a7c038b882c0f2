using BenchmarkDotNet.Attributes;
using Framework.World;

namespace Benchmarks.World;

/// <summary>A world in which a thousand entities live, with nothing but the systems that lead their lives.</summary>
public class WorldBenchmarks
{
    private const int Resident = 1001;
    private const int Passer = 1002;

    /// <summary>The ticks of a run, so many that the entities which come in the last one hardly count.</summary>
    private const int Ticks = 50;

    private BenchmarkWorld _world = null!;

    [GlobalSetup]
    public void Fill()
    {
        var shortLife = new EntityStaticWrapper { LifeTime = 0.05f };
        _world = new(
            [
                new() { Id = Resident, components = { new EntityStaticWrapper(), new ActorEntityWrapper() } },
                new() { Id = Passer, components = { shortLife, new ActorEntityWrapper() } },
            ],
            new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { Capacity = 512, MaxCount = 2048 });
        Spawn(Resident, 1000);
        Tick();
    }

    [GlobalCleanup]
    public void Empty() => _world.Dispose();

    [Benchmark, Bound("a tick of a world with 1,000 entities", Nanoseconds = 100_000)]
    public void Tick() => _world.Tick();

    [Benchmark(OperationsPerInvoke = Ticks), Bound("the same while 100 come and 100 go", Nanoseconds = 200_000)]
    public void TickWithChanges()
    {
        for (var i = 0; i < Ticks; i++)
        {
            Spawn(Passer, 100);
            Tick();
        }
    }

    private void Spawn(int kind, int count)
    {
        for (var i = 0; i < count; i++)
            _world.Spawn(kind).Finish();
    }
}
