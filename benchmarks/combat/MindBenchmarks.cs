/*
 * Measures how long 512 towers take to sense enemies, pick a skill and give it launch input. Fill
 * builds the records in code, spawns the towers and 120 enemies, and ticks the whole world for a
 * second so that everything is in place. After that, Tick steps the frame counter and updates just
 * the _thinking group, which keeps spawning and physics collection out of the measured time. At
 * the end of Fill, CountLaunched must find 512 launched skills, since a setup in which nobody
 * launches would give a fast but meaningless result.
 */
using BenchmarkDotNet.Attributes;
using Benchmarks.World;
using Engine.Entities;
using Framework.Actions;
using Framework.Ai;
using Framework.Base;
using Framework.Combat;
using Framework.Presentation;
using Framework.World;

namespace Benchmarks.Combat;

/// <summary>Towers that look for somebody, choose one of their skills and launch it, all in every tick.</summary>
public unsafe class MindBenchmarks
{
    private const int Towers = 512;
    private const int Tower = 1001;
    private const int Skill = 1002;
    private const int Mind = 1003;
    private const int Nearest = 1004;
    private const int Enemies = 120;
    private const int Enemy = 1005;

    /// <summary>Ticks in a second.</summary>
    private const int Second = 30;

    /// <summary>The length of its sides.</summary>
    private const float Field = 40;

    /// <summary>
    /// The systems are listed in the order of the data flow: the sensor finds who is seen, the
    /// behavior tree turns that into a target and a skill, and the launch system acts on the
    /// result. The group is kept in a field because Tick updates it alone; its Group is there only
    /// once the world has been built.
    /// </summary>
    private readonly LoneGroupWrapper _thinking = new()
    {
        systems = { new ActorSensorSystemWrapper(), new BehaviorSystemWrapper { Capacity = Towers }, new AiLaunchSystemWrapper() },
    };

    private BenchmarkWorld _world = null!;

    /// <summary>Whether they keep their targets until these are lost, or choose among all whom they see in every tick.</summary>
    [Params("keep", "choose")]
    public string Targets { get; set; } = "";

    [GlobalSetup]
    public void Fill()
    {
        var records = new List<IIdentityData>();
        // The records refer to each other by number written as text, so int.Parse turns "1003"
        // back into key 1003, the mind. It must be set before the world resolves such references.
        ConfigAssetIds.Find = int.Parse;
        // Slot 0 of the Track scope carries the target from the node that selects it to the node
        // that sets it. Slot 1 does the same for the skill further down, so the two must stay
        // apart.
        var choose = new SequenceTask
        {
            Children =
            [
                new SelectTargetBySensorNode { Evaluator = new($"{Nearest}"), Write = new(RoutineScope.Track, 0) },
                new SetEntityTargetNode { Read = VariableEntitySelector.Blackboard(RoutineScope.Track, 0) },
            ],
        };
        // This sequence fails as soon as there is no target or the target is out of vision. In the
        // selector below it stands before choose, so a new target is searched for only after keep
        // has failed.
        var keep = new SequenceTask { Children = [new HasTargetNode { Write = new(RoutineScope.Track, 0) }, new InVisionNode()] };
        var mind = new BehaviorTreeAsset
        {
            Root = new RepeaterTask
            {
                RepeatForever = { Value = true },
                Children =
                [
                    new SequenceTask
                    {
                        Children =
                        [
                            Targets == "choose" ? choose : new SelectorTask { Children = [keep, choose] },
                            new SelectAvailableSkillNode { Write = new(RoutineScope.Track, 1) },
                            new AiLaunchInputNode { Skill = VariableEntitySelector.Blackboard(RoutineScope.Track, 1) },
                        ],
                    },
                ],
            },
        };
        mind.Data.SetKey(Mind);
        records.Add(mind.Data);
        var nearest = new EntityTargetEvaluatorData { Evaluators = { new EntityTargetDistanceEvaluator() } };
        nearest.SetKey(Nearest);
        records.Add(nearest);
        // MaxRange 20 is larger than the towers' VisionRadius of 12, so range does not rule out an
        // enemy that vision has let through.
        var operation = new OperationData { Type = OperationType.Target, MaxRange = 20, Ai = { Options = 0 } };
        records.Add(new EntityData
        {
            Id = Skill,
            components = { new EntityStaticWrapper(), new SkillWrapper(), new OperatableWrapper { Operation = operation } },
        });
        records.Add(new EntityData
        {
            Id = Enemy,
            components =
            {
                new EntityStaticWrapper { TypeId = Enemy }, new ActorEntityWrapper(),
                new PhysicsBodySphereWrapper { Features = PhysicsBodyFeatures.Visible },
            },
        });
        records.Add(new EntityData
        {
            Id = Tower,
            components =
            {
                new EntityStaticWrapper(), new ActorEntityWrapper(), new PhysicsBodySphereWrapper(),
                new ActorSensorWrapper { VisionRadius = 12 }, new AiLaunchWrapper(),
                new EntityBehaviorWrapper { UpdateRate = 0, Assets = [new($"{Mind}")] },
            },
            Children = [new() { Asset = new($"{Skill}") }],
        });

        // Each tower brings one skill entity with it, so the count has to cover 2 * 512 + 120 + 1
        // = 1145.
        var systems = new CombatInitializeGroupWrapper
        {
            systems =
            {
                new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 2 * Towers + Enemies + 1 },
                new PhysicsCollectionSystemWrapper(),
            },
        };
        _world = new(records, new() { Name = "Benchmark", groups = { systems, _thinking } });
        // The fixed seed gives the same places in each run, which keeps the number of enemies in
        // sight, and so the work, comparable.
        var random = new Random(1);
        for (var i = 0; i < Towers + Enemies; i++)
        {
            var request = _world.Spawn(i < Towers ? Tower : Enemy);
            request.Writer.Write(new Translation { Value = new(random.NextSingle() * Field, 0, random.NextSingle() * Field) });
            request.Finish();
        }
        for (var i = 0; i < Second; i++)
            _world.Tick();
        // Goes through the same path as the benchmark, so that the count below looks at the frame
        // this call has just begun.
        Tick();
        if (CountLaunched() != Towers)
            throw new InvalidOperationException($"{CountLaunched()} towers have launched a skill.");
    }

    [GlobalCleanup]
    public void Empty()
    {
        _world.Dispose();
        ConfigAssetIds.Find = null;
    }

    /// <summary>All look once in that time, and launch in every tick.</summary>
    [Benchmark(OperationsPerInvoke = Second), Bound("a tick of 512 minds that look, aim and launch", Nanoseconds = 300_000)]
    public void Play()
    {
        // One call plays 30 ticks and the result is divided by 30, so the bound of 300,000 ns for
        // a tick allows 9 ms for a call.
        for (var i = 0; i < Second; i++)
            Tick();
    }

    private void Tick()
    {
        // The world itself is not ticked here, so the frame has to be advanced by hand. Launch
        // input is looked up by frame, and without this step old input could not be told from new.
        _world.World.Values->Time.Frame++;
        _thinking.Group!.Update();
    }

    private int CountLaunched()
    {
        var world = _world.World;
        var nodes = world.Values->Nodes;
        var count = 0;
        for (var i = 0; i < nodes.Max; i++)
        {
            // The order of the conditions matters: node may be read only after TryIterate has
            // succeeded, and the launcher input is fetched only from entities that are skills.
            if (nodes.TryIterate(i, out var node, EntityRequireLevel.NotNull) && node->Id == Skill
                && world.EntityManager.Get<LauncherInput>(node->Entity).HasInput(world.Values->Time.Frame))
                count++;
        }
        return count;
    }

    private sealed class SkillWrapper : ComponentWrapper
    {
        public override void BuildArchetypes(List<ComponentType> types) => types.Attach<RoutineLauncher>();

        public override void BuildTemplate(EntityTemplateBuildEssential build) { }
    }
}
