using BenchmarkDotNet.Attributes;
using Engine.Content;
using Engine.Machine;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Benchmarks.Combat;

/// <summary>The skills of a late fight. A third of them work out how hard they hit and hit somebody, in every tick.</summary>
public unsafe class SkillBenchmarks : IClock
{
    private const int Towers = 250;
    private const int Tower = 1001;
    private const int Bolt = 1002;
    private const int Ambush = 1003;

    private readonly Root _root = new();
    private readonly FightGroupWrapper _fight = new() { systems = { new SkillSystemWrapper(), new DamageSystemWrapper() } };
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
        ConfigAssetIds.Find = int.Parse;
        var numbers = new CombatRoleNumberWrapper { ReadExcel = false, data = new() { MAX_HP = 1e9f, Attack = 10 } };
        configs.Update(new EntityData
        {
            Id = Tower,
            components = { new EntityStaticWrapper(), new ActorEntityWrapper(), numbers },
            Children = [new() { Asset = new($"{Bolt}") }, new() { Asset = new($"{Ambush}") }, new() { Asset = new($"{Ambush}") }],
        }, false);
        var attack = VariableInfo<float>.Blackboard((int)EntityNumberTypes.Attack, RoutineScope.MasterNumber);
        var shot = new NativeLoopContainer
        {
            // One time in each frame.
            m_Duration = 2000,
            Loop = 59_000,
            Actions =
            [
                new FormulaV3ActionWrapper { Attack = new() { Number = attack }, CriticalRate = 0.2f },
                new HitActionWrapper { To = TrackTargetType.Master, Value = VariableInfo<float>.Blackboard(0, RoutineScope.Track) },
            ],
        };
        var routine = new Framework.Actions.Routine
        {
            MaxInstance = 1,
            Action = { Actions = [new NativeActionSequence { Actions = [shot] }] },
        };
        var listener = new LauncherEventListenerWrapper { Listen = EventSourcesType.Parent, Events = EntityEventMask.ON_TIMER, Timer = 1 };
        configs.Update(new EntityData
        {
            Id = Bolt,
            components = { new EntityStaticWrapper(), new LauncherWrapper { data = routine }, listener },
        }, false);

        configs.Update(new EntityData
        {
            Id = Ambush,
            components =
            {
                new EntityStaticWrapper(),
                new LauncherWrapper { data = new() },
                new LauncherEventListenerWrapper { Listen = EventSourcesType.Parent, Events = EntityEventMask.ON_KILL },
            },
        }, false);

        var systems = new CombatInitializeGroupWrapper { systems = { new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper() } };
        _world = new(1, new() { Name = "Benchmark", groups = { systems, _fight } }, CombatRuntimeType.Normal);
        _root.AddComponent(_world);
        _root.Initialize();
        LoadableHelper.LoadAsync(_root);
        _root.runner.Restore();
        var spawner = _world.EntitySystem.Spawner;
        for (var i = 0; i < Towers; i++)
        {
            var request = spawner.Spawn(Tower, spawner.TaskIdentityGetter.Get(), default, default);
            request.Writer.Write(new EntityResources { Hp = int.MaxValue });
            request.Finish();
        }
        for (var i = 0; i < 2 * _world.Tick.Rate; i++)
        {
            Seconds += 1.0 / _world.Tick.Rate;
            FrameLoop.Run();
            _world.Update();
        }
        if (_world.Values->Hits.GetHits(_world.Time.Frame).Count != Towers)
            throw new InvalidOperationException("Not all skills hit.");
    }

    [GlobalCleanup]
    public void Empty()
    {
        _root.runner.Active = false;
        _root.Destroy();
        ConfigsManager.Instance.Destroy();
        ConfigAssetIds.Find = null;
    }

    [Benchmark, Bound("a tick of 750 skills, of which 250 hit", Nanoseconds = 150_000)]
    public void Tick()
    {
        _world.Values->Time.Frame++;
        _fight.Group!.Update();
    }

    private sealed class Root : RunnableNode, IRootNode;

    /// <summary>Lets the benchmark update the systems of the fight alone.</summary>
    private sealed class FightGroupWrapper : CombatSystemGroupWrapper
    {
        public CombatSystemGroup? Group { get; private set; }

        public override CombatSystemGroup Create() => Group = new CombatSimulationGroup { data = this };
    }
}
