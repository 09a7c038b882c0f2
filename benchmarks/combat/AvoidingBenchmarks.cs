/*
 * Measures one job, AvoidingJob, over a crowd that is the same in every run. Fill creates the
 * entities and enters each one's body in a collision collection as well, then makes the query and
 * the job. Avoid only runs that job over that query. The entities and the collection describe the
 * same crowd twice, so shape, place, weight and features must agree in both.
 */
using BenchmarkDotNet.Attributes;
using Engine.Entities;
using Framework.Combat;
using Framework.World;

namespace Benchmarks.Combat;

/// <summary>A crowd in which everybody walks, and some stand in the way of the others.</summary>
public unsafe class AvoidingBenchmarks
{
    private const int Movers = 400;
    private const int Obstacles = 128;

    private readonly EntityWorld _world = new("benchmark");
    private EntityQuery _avoiding;
    private AvoidingJob _job;

    [GlobalSetup]
    public void Fill()
    {
        ComponentRegistry.Register(typeof(Avoidable).Assembly);
        var manager = _world.EntityManager;
        var archetype = manager.CreateArchetype(
            ComponentType.ReadWrite<Translation>(), ComponentType.ReadWrite<Velocity>(), ComponentType.ReadWrite<MiniPhysicsBody>(),
            ComponentType.ReadWrite<Avoidable>(), ComponentType.ReadWrite<EntityAbilitySwitch>());
        var body = new MiniPhysicsBody
        {
            Shape = new() { Type = PhysicsShapeType.Cylinder, Values = new(1, 2, 1), offset = new(0.5f, 0, 0.5f) },
            Features = PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Obstacle,
            Weight = 1,
        };
        var collisions = new CollisionCollection(Movers);
        // A fixed seed gives the same places each time the program runs, so that measurements can
        // be compared.
        var random = new Random(1);
        for (var i = 0; i < Movers; i++)
        {
            var entity = manager.Create(archetype);
            // Scattered over 40 by 40, which leaves an area of 4 for each of the 400 on average.
            var place = new float3(random.NextSingle() * 40, 0, random.NextSingle() * 40);
            manager.Set(entity, new Translation { Value = place });
            manager.Set(entity, new Velocity(new(0, 0, 1, 2)));
            manager.Set(entity, body);
            manager.Set(entity, new EntityAbilitySwitch(0, EntitySwitchableAbility.PhysicsBody));
            // One body is added in each pass, so the body of mover i has index i, which the
            // obstacle list below relies on.
            collisions.Bodies.Add(new CollisionNode
            {
                Entity = entity,
                Body = CollisionBody.Create(body.Shape, place, Quaternion.Identity, 1, body.Weight, body.Features),
            });
            // The first 128 movers are obstacles too. The indices are stored as ushort, so the
            // crowd can't grow beyond 65,536.
            if (i < Obstacles)
                collisions.ObstacleIndices.Add((ushort)i);
        }
        // Ticks so short that nobody gets anywhere: every run finds the same crowd.
        manager.Add(manager.Create(manager.CreateArchetype()), new CombatTick(int.MaxValue));
        // Finds the movers by a component that the entity holding the tick lacks.
        _avoiding = manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Avoidable>()));
        // Made last, when the collection already holds its bodies and obstacles.
        _job = new(_world.State, collisions) { CommGap = 0.6f, MaxExclusion = 16 };
    }

    [Benchmark, Bound("400 movers avoid 128 obstacles", Nanoseconds = 50_000)]
    public void Avoid() => _avoiding.RunBatches(_job);
}
