using BenchmarkDotNet.Attributes;
using Benchmarks.World;
using Engine.Entities;
using Framework.Actions;
using Framework.Ai;
using Framework.Base;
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

    private readonly LoneGroupWrapper _thinking = new() { systems = { new BehaviorSystemWrapper { Capacity = Towers } } };
    private BenchmarkWorld _world = null!;

    [GlobalSetup]
    public void Fill()
    {
        var records = new List<IIdentityData>();
        ConfigAssetIds.Find = int.Parse;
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
                            new SelectTargetBySensorNode { Evaluator = new($"{Nearest}"), Write = new(RoutineScope.Track, 0) },
                            new SetEntityTargetNode { Read = VariableEntitySelector.Blackboard(RoutineScope.Track, 0) },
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
        records.Add(new EntityData { Id = Skill, components = { new EntityStaticWrapper(), new SkillWrapper() } });
        records.Add(new EntityData
        {
            Id = Tower,
            components =
            {
                new EntityStaticWrapper(), new ActorEntityWrapper(), new EyesWrapper(),
                new EntityBehaviorWrapper { UpdateRate = 0, Assets = [new($"{Mind}")] },
            },
            Children = [new() { Asset = new($"{Skill}") }],
        });

        var systems = new CombatInitializeGroupWrapper
        {
            systems = { new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 2 * Towers + 1 } },
        };
        _world = new(records, new() { Name = "Benchmark", groups = { systems, _thinking } });
        for (var i = 0; i < Towers; i++)
            _world.Spawn(Tower).Finish();
        for (var i = 0; i < 5; i++)
            _world.Tick();
        Tick();
        if (Count(AiLaunchStatus.Undetermined) != Towers)
            throw new InvalidOperationException($"{Count(AiLaunchStatus.Undetermined)} towers are about to launch a skill.");
    }

    [GlobalCleanup]
    public void Empty()
    {
        _world.Dispose();
        ConfigAssetIds.Find = null;
    }

    [Benchmark, Bound("a tick of 512 minds that look, choose and launch", Nanoseconds = 200_000)]
    public void Tick()
    {
        _world.World.Values->Time.Frame++;
        _thinking.Group!.Update();
    }

    private int Count(AiLaunchStatus status)
    {
        var nodes = _world.World.Values->Nodes;
        var count = 0;
        for (var i = 0; i < nodes.Max; i++)
        {
            if (nodes.TryIterate(i, out var node, EntityRequireLevel.NotNull) && node->Id == Tower
                && _world.World.EntityManager.Get<AiLaunchComponent>(node->Entity).Status == status)
                count++;
        }
        return count;
    }

    /// <summary>Somebody is always in sight.</summary>
    private sealed class EyesWrapper : ComponentWrapper
    {
        public override void BuildArchetypes(List<ComponentType> types)
        {
            types.Attach<ActorSensorTarget>();
            types.Attach<AiLaunchComponent>();
        }

        public override void BuildTemplate(EntityTemplateBuildEssential build) => build.AddBuffer(new ActorSensorTarget(new(1, 1)));
    }

    private sealed class SkillWrapper : ComponentWrapper
    {
        public override void BuildArchetypes(List<ComponentType> types) => types.Attach<RoutineLauncher>();

        public override void BuildTemplate(EntityTemplateBuildEssential build) { }
    }
}
