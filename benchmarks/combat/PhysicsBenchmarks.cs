/*
 * Measures one collision check of 130 triggers against 470 bodies, without the rest of a world's
 * tick. Fill scatters the entities over a field, then drives two frames with itself as the clock,
 * so that the bodies are collected and TriggerSystem gets started. The benchmark then calls
 * TriggerSystem.Check directly, again and again on the same unmoving scene. Check depends on what
 * OnStartRunning has stored, so it can't be called before Fill is through.
 */
using BenchmarkDotNet.Attributes;
using Engine.Content;
using Engine.Entities;
using Engine.Machine;
using Engine.Objects;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Benchmarks.Combat;

/// <summary>A late moment of a fight: shots and towers look for the bodies of a crowd.</summary>
public unsafe class PhysicsBenchmarks : IClock
{
    private const int Bodies = 470;
    private const int Towers = 20;
    private const int Shots = 110;
    private const float Field = 60;

    private readonly Random _random = new(1);
    private CombatWorld _world = null!;
    private TriggerSystem _triggers = null!;

    /// <summary>
    /// Time stands still except where Fill adds to it, so the world sees exactly one tick pass,
    /// however long the setup really takes.
    /// </summary>
    public double Seconds { get; private set; }

    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    [GlobalSetup]
    public void Fill()
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        var group = new CombatSimulationGroupWrapper { systems = { new PhysicsCollectionSystemWrapper(), new TriggerSystemWrapper() } };
        _world = new(1, new() { Name = "Benchmark", groups = { group } }, CombatRuntimeType.Normal);
        var root = new Root();
        root.AddComponent(_world);
        root.Initialize();
        // Add enters each entity here, so this must come before the first Add. The scene needs 470
        // + 20 + 110 = 600 nodes.
        _world.Values->Nodes = new(1024);
        _triggers = _world.GetEcsSystem<TriggerSystem>()!;

        for (var i = 0; i < Bodies; i++)
            Add(new MiniPhysicsBody { Shape = Shape(PhysicsShapeType.Cylinder, 1), Features = PhysicsBodyFeatures.Detectable });
        for (var i = 0; i < Towers + Shots; i++)
        {
            // The first 20 triggers are wide and have room for one result, like towers that need a
            // single target; the other 110 are small and have room for four.
            var trigger = Add(new PhysicsTrigger
            {
                Shape = i < Towers ? Shape(PhysicsShapeType.Cylinder, 16) : Shape(PhysicsShapeType.Sphere, 0.5f),
                Filter = new(0, new EntityFilterEntry(EntityMatchType.LifeCycle, -1)),
                Capacity = i < Towers ? 1 : 4,
            });
            _world.EntityManager.Add(trigger, new PhysicsTriggerCounter(ushort.MaxValue, 0));
            _world.EntityManager.Add<CollisionEvent>(trigger);
        }

        // The clock is shared by the whole process, so the earlier one is kept and put back once
        // the two frames are done.
        var before = GameTime.Clock;
        GameTime.Clock = this;
        FrameLoop.Run();
        _world.OnStart();
        Seconds += 1.0 / _world.Tick.Rate;
        FrameLoop.Run();
        _world.Update();
        GameTime.Clock = before;
    }

    /// <summary>
    /// Calls Check itself rather than the world's Update, because OnUpdate is empty and collecting
    /// the bodies would be measured too.
    /// </summary>
    [Benchmark, Bound("test 470 bodies with 130 triggers", Nanoseconds = 50_000)]
    public void CheckTriggers() => _triggers.Check();

    private static PhysicsShape Shape(PhysicsShapeType type, float diameter) =>
        new() { Type = type, Values = new(diameter, 2, diameter), offset = new(0.5f, 0, 0.5f) };

    private Entity Add<T>(T component) where T : unmanaged, IEntityComponent
    {
        var manager = _world.EntityManager;
        var entity = manager.Create(manager.CreateArchetype(
            ComponentType.ReadWrite<EntityNodeComponent>(),
            ComponentType.ReadWrite<EntityLived>(), ComponentType.ReadWrite<EntityClassify>()));
        // A value of -1 has all bits set, so no ability is switched off by a missing flag.
        manager.Add(entity, new EntityAbilitySwitch(0, (EntitySwitchableAbility)(-1)));
        manager.Add(entity, new Translation { Value = new(_random.NextSingle() * Field, 0, _random.NextSingle() * Field) });
        manager.Add(entity, new Rotation { Value = Quaternion.Identity });
        manager.Add(entity, component);
        // Adding 1 keeps this number from being 0 for the entity with index 0.
        _world.Values->Nodes.Create(entity, 0, entity.Index + 1, null, null, null);
        return entity;
    }

    private sealed class Root : RunnableNode, IRootNode;

    private sealed class TriggerSystemWrapper : CombatSystemWrapper<TriggerSystem>;

    /// <summary>Does what the collision system does in a tick, when it is asked to.</summary>
    private sealed class TriggerSystem : CombatSystem
    {
        private CollisionCollection _collisions;
        private BodyCircles _circles;
        private CollisionCheckJob _check;
        private EntityQuery _query;

        public void Check()
        {
            // The circles are filled anew in each call, as that is part of the work to be
            // measured. The job was given _circles when it was made, so they are refilled and not
            // replaced.
            _circles.Fill(_collisions.Bodies, _collisions.Detectable);
            _query.RunBatches(_check);
        }

        protected override void OnStartRunning()
        {
            // The singleton has to exist by now, which is why PhysicsCollectionSystemWrapper
            // stands before this system in the group.
            _collisions = State.GetSingleton<CollisionCollection>();
            _circles = new(_collisions.Detectable.Capacity);
            _check = new(State, _collisions, _circles);
            _query = this.ActiveQueryRO<PhysicsTrigger>();
        }

        protected override void OnUpdate() { }
    }
}
