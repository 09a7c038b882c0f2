/*
 * Measures a tick of the skill and damage systems with 250 towers, each of which owns one Bolt
 * that hits and two Ambush skills that only wait. Fill builds the records, spawns the towers and
 * ticks the whole world for two seconds, until 250 hits land in a single frame. The benchmark then
 * steps the frame and updates the _fight group alone, so spawning is not measured.
 */
using BenchmarkDotNet.Attributes;
using Benchmarks.World;
using Framework.Actions;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Benchmarks.Combat;

/// <summary>The skills of a late fight. A third of them work out how hard they hit and hit somebody, in every tick.</summary>
public unsafe class SkillBenchmarks
{
    private const int Towers = 250;
    private const int Tower = 1001;
    private const int Bolt = 1002;
    private const int Ambush = 1003;

    private readonly LoneGroupWrapper _fight = new() { systems = { new SkillSystemWrapper(), new DamageSystemWrapper() } };
    private BenchmarkWorld _world = null!;

    [GlobalSetup]
    public void Fill()
    {
        var records = new List<IIdentityData>();
        ConfigAssetIds.Find = int.Parse;
        var numbers = new CombatRoleNumberWrapper { ReadExcel = false, data = new() { MAX_HP = 1e9f, Attack = 10 } };
        records.Add(new EntityData
        {
            Id = Tower,
            components = { new EntityStaticWrapper(), new ActorEntityWrapper(), numbers },
            Children = [new() { Asset = new($"{Bolt}") }, new() { Asset = new($"{Ambush}") }, new() { Asset = new($"{Ambush}") }],
        });
        var attack = VariableInfo<float>.Blackboard((int)EntityNumberTypes.Attack, RoutineScope.MasterNumber);
        // The hit takes its value from slot 0 of the Track scope, so the formula stands before it.
        // It goes to the skill's own master: each tower hits itself, no search for a target is
        // needed, and 250 towers give 250 hits in a frame.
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
        records.Add(new EntityData
        {
            Id = Bolt,
            components = { new EntityStaticWrapper(), new LauncherWrapper { data = routine }, listener },
        });

        // Waits for a kill, and its routine is empty. Two for each tower make 500 idle skills
        // beside the 250 bolts, which shows what waiting skills cost.
        records.Add(new EntityData
        {
            Id = Ambush,
            components =
            {
                new EntityStaticWrapper(),
                new LauncherWrapper { data = new() },
                new LauncherEventListenerWrapper { Listen = EventSourcesType.Parent, Events = EntityEventMask.ON_KILL },
            },
        });

        var systems = new CombatInitializeGroupWrapper { systems = { new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper() } };
        _world = new(records, new() { Name = "Benchmark", groups = { systems, _fight } });
        for (var i = 0; i < Towers; i++)
        {
            var request = _world.Spawn(Tower);
            // With 2,147,483,647 hit points against an Attack of 10, the towers last through the
            // many ticks of a measurement.
            request.Writer.Write(new EntityResources { Hp = int.MaxValue });
            request.Finish();
        }
        for (var i = 0; i < 2 * _world.World.Tick.Rate; i++)
            _world.Tick();
        // Checks for the exact number, since a bolt that had not started would make the tick look
        // cheaper than it is.
        if (_world.World.Values->Hits.GetHits(_world.World.Time.Frame).Count != Towers)
            throw new InvalidOperationException("Not all skills hit.");
    }

    [GlobalCleanup]
    public void Empty()
    {
        _world.Dispose();
        ConfigAssetIds.Find = null;
    }

    [Benchmark, Bound("a tick of 750 skills, of which 250 hit", Nanoseconds = 150_000)]
    public void Tick()
    {
        // Hits are kept by frame, and the world is not ticked here, so the frame must move on
        // before the group is updated.
        _world.World.Values->Time.Frame++;
        _fight.Group!.Update();
    }
}
