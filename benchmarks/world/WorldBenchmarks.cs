using BenchmarkDotNet.Attributes;
using Engine.Content;
using Engine.Machine;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Benchmarks.World;

/// <summary>A world in which a thousand entities live, with nothing but the systems that lead their lives.</summary>
public class WorldBenchmarks : IClock
{
    private const int Resident = 1001;
    private const int Passer = 1002;

    /// <summary>So many that those who come in the last one hardly count.</summary>
    private const int Ticks = 50;

    private readonly Root _root = new();
    private CombatWorld _world = null!;

    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    [GlobalSetup]
    public void Fill()
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        GameTime.Clock = this;
        FrameLoop.Run();
        var configs = new ConfigsManager();
        configs.Update(new EntityData { Id = Resident, components = { new EntityStaticWrapper(), new ActorEntityWrapper() } }, false);
        var shortLife = new EntityStaticWrapper { LifeTime = 0.05f };
        configs.Update(new EntityData { Id = Passer, components = { shortLife, new ActorEntityWrapper() } }, false);
        var systems = new CombatInitializeGroupWrapper
        {
            systems = { new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { Capacity = 512, MaxCount = 2048 } },
        };
        _world = new(1, new() { Name = "Benchmark", groups = { systems } }, CombatRuntimeType.Normal);
        _root.AddComponent(_world);
        _root.Initialize();
        LoadableHelper.LoadAsync(_root);
        _root.runner.Restore();
        Spawn(Resident, 1000);
        Tick();
    }

    [GlobalCleanup]
    public void Empty()
    {
        _root.runner.Active = false;
        _root.Destroy();
        ConfigsManager.Instance.Destroy();
    }

    [Benchmark, Bound("a tick of a world with 1,000 entities", Nanoseconds = 100_000)]
    public void Tick()
    {
        Seconds += 1.0 / _world.Tick.Rate;
        FrameLoop.Run();
        _world.Update();
    }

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
        var spawner = _world.EntitySystem.Spawner;
        for (var i = 0; i < count; i++)
            spawner.Spawn(kind, spawner.TaskIdentityGetter.Get(), default, default).Finish();
    }

    private sealed class Root : RunnableNode, IRootNode;
}
