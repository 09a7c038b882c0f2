/*
 * Builds a combat world without the game around it and lets benchmarks step it by hand. The
 * constructor makes itself the game's clock, fills the configurations, and starts the world under
 * a root node; Tick then moves time, frame and world on together. The clock is shared by the whole
 * process, so a second world made meanwhile would take it over.
 */
using Engine.Content;
using Engine.Machine;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Benchmarks.World;

/// <summary>A running world with its kinds. It ticks when a benchmark says so.</summary>
internal sealed class BenchmarkWorld : IClock, IDisposable
{
    private readonly Root _root = new();

    /// <summary>
    /// Puts the systems into one simulation group, in the order given.
    /// </summary>
    public BenchmarkWorld(EntityData[] kinds, params ICombatSystemWrapper[] systems)
        : this(kinds, new CombatWorldData { Name = "Benchmark", groups = { new CombatSimulationGroupWrapper { systems = [.. systems] } } })
    {
    }

    public BenchmarkWorld(IEnumerable<IIdentityData> records, CombatWorldData data, CombatRuntimeType type = CombatRuntimeType.Normal)
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        ContentAssembly.Register(typeof(BenchmarkWorld).Assembly);
        GameTime.Clock = this;
        FrameLoop.Run();
        var configs = new ConfigsManager();
        // The records go in before the world is made and loaded.
        foreach (var record in records)
            configs.Update(record, false);
        World = new(1, data, type);
        _root.AddComponent(World);
        _root.Initialize();
        LoadableHelper.LoadAsync(_root);
        _root.runner.Restore();
    }

    public CombatWorld World { get; }

    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    public void Tick()
    {
        // One step of the world's own rate: at 20 ticks a second it adds 0.05 s. It goes first, so
        // that the frame and the update see the new time.
        Seconds += 1.0 / World.Tick.Rate;
        FrameLoop.Run();
        World.Update();
    }

    /// <summary>Begins a request for an entity.</summary>
    public EntitySpawnerSpawnHelper Spawn(int kind)
    {
        // The caller writes the components and must then call Finish on the result.
        return World.EntitySystem.Spawner.Spawn(kind);
    }

    public void Dispose()
    {
        _root.runner.Active = false;
        _root.Destroy();
        ConfigsManager.Instance.Destroy();
    }

    private sealed class Root : RunnableNode, IRootNode;
}

/// <summary>Lets a benchmark update some of a world's systems alone.</summary>
internal sealed class LoneGroupWrapper : CombatSystemGroupWrapper
{
    public CombatSystemGroup? Group { get; private set; }

    /// <summary>
    /// Keeps the group that the world makes from this wrapper, so that a benchmark can reach it;
    /// until then Group is null.
    /// </summary>
    public override CombatSystemGroup Create() => Group = new CombatSimulationGroup { data = this };
}
