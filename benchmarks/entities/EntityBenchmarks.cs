/*
 * Measures two costs of the entity store: running over components in chunks, and changing the
 * structure of single entities. MovementBenchmarks applies the same movement to 100,000 entities
 * in three ways, with two plain native arrays as the baseline for the two chunk jobs.
 * StructureBenchmarks creates and destroys entities, and adds and removes a component, in a world
 * that holds 1000 of them. Both take their archetype from Mover, so their entities have the same
 * three components.
 */
using BenchmarkDotNet.Attributes;
using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Benchmarks.Entities;

/// <summary>
/// A component that Mover's archetype does not contain, so that adding it really changes an
/// entity's structure.
/// </summary>
public struct Marked : IEntityComponent
{
    public int Frame;
}

internal static class Mover
{
    /// <summary>
    /// Rotation is not touched by the movement jobs; it makes the chunks hold more than the loops
    /// read.
    /// </summary>
    public static EntityArchetype CreateArchetype(EntityManager manager) => manager.CreateArchetype(
        ComponentType.ReadWrite<Translation>(), ComponentType.ReadWrite<Velocity>(), ComponentType.ReadWrite<Rotation>());
}

/// <summary>
/// position += direction × speed × time over the chunks of a world, beside the same loop over two plain native arrays.
/// </summary>
public unsafe class MovementBenchmarks
{
    private const int Entities = 100_000;

    /// <summary>The seconds of a tick.</summary>
    private const float Time = 1 / 30f;

    private readonly EntityWorld _world = new("benchmark");
    /// <summary>
    /// Both arrays start as zeros and the velocities stay so, which means the positions remain 0
    /// however often the loop runs.
    /// </summary>
    private readonly Translation* _positions = NativeMemory.AllocateZeroed<Translation>(Entities, AllocatorKind.Persistent);
    private readonly Velocity* _velocities = NativeMemory.AllocateZeroed<Velocity>(Entities, AllocatorKind.Persistent);
    private EntityQuery _moving;
    private Move _move;
    private MoveAsVectors _moveAsVectors;

    [GlobalSetup]
    public void Fill()
    {
        // The component types are registered before an archetype is made from them.
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        var manager = _world.EntityManager;
        var archetype = Mover.CreateArchetype(manager);
        for (var i = 0; i < Entities; i++)
            manager.Create(archetype);
        _moving = manager.GetQuery(new QueryDescription().All(ComponentType.ReadWrite<Translation>(), ComponentType.ReadOnly<Velocity>()));
        // The handles match the query: Translation is written, while Velocity is fetched for
        // reading only.
        _move = new(manager.GetComponentHandle<Translation>(), manager.GetComponentHandle<Velocity>(true));
        _moveAsVectors = new(manager.GetComponentHandle<Translation>(), manager.GetComponentHandle<Velocity>(true));
    }

    [Benchmark(Baseline = true)]
    public void PlainArrays()
    {
        // The pointers are copied to locals so that the loop need not load the fields again in
        // each pass, which would make the baseline slower than plain arrays are.
        var positions = _positions;
        var velocities = _velocities;
        for (var i = 0; i < Entities; i++)
            positions[i].Value += velocities[i].Vector * Time;
    }

    /// <summary>
    /// The bound is relative: if the plain arrays take 100 µs, this may take 105 µs and the vector
    /// form below 60 µs.
    /// </summary>
    [Benchmark, Bound("move 100,000 entities, beside plain arrays", TimesBaseline = 1.05)]
    public void Chunks() => _moving.RunBatches(_move);

    [Benchmark, Bound("the same as the game does it, several at once", TimesBaseline = 0.6)]
    public void ChunksAsVectors() => _moving.RunBatches(_moveAsVectors);

    private readonly struct Move(ComponentHandle<Translation> translation, ComponentHandle<Velocity> velocity) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            // Both spans come from the same chunk, so they are equally long and the same index
            // means the same entity.
            var positions = batch.Get(translation);
            var velocities = batch.Get(velocity);
            for (var i = 0; i < positions.Length; i++)
                positions[i].Value += velocities[i].Vector * Time;
        }
    }

    private readonly struct MoveAsVectors(ComponentHandle<Translation> translation, ComponentHandle<Velocity> velocity) : IBatchJob
    {
        public void Execute(ChunkView batch, int index) =>
            MotionLoops.Advance(batch.Get(translation), (ReadOnlySpan<Velocity>)batch.Get(velocity), Time);
    }
}

/// <summary>Structural changes, one entity at a time, in a world of a thousand.</summary>
[MemoryDiagnoser]
public class StructureBenchmarks
{
    private const int Entities = 1000;

    private readonly EntityWorld _world = new("benchmark");
    private readonly Entity[] _entities = new Entity[Entities];
    private EntityArchetype _archetype;

    [GlobalSetup]
    public void Fill()
    {
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        // Marked lives in the benchmarks' own assembly, not in that of Velocity, so both have to
        // be registered.
        ComponentRegistry.Register(typeof(Marked).Assembly);
        _archetype = Mover.CreateArchetype(_world.EntityManager);
        for (var i = 0; i < Entities; i++)
            _entities[i] = _world.EntityManager.Create(_archetype);
    }

    [Benchmark(OperationsPerInvoke = Entities), Bound("create and destroy an entity with three components", Nanoseconds = 20)]
    public void CreateAndDestroyWithThreeComponents()
    {
        var manager = _world.EntityManager;
        // Each entity is destroyed before the next is created, so the world stays at 1000 entities
        // and does not grow with the number of calls.
        for (var i = 0; i < Entities; i++)
            manager.Destroy(manager.Create(_archetype));
    }

    [Benchmark(OperationsPerInvoke = Entities), Bound("add a component and remove it", Nanoseconds = 40)]
    public void AddAndRemoveComponent()
    {
        var manager = _world.EntityManager;
        foreach (var entity in _entities)
        {
            manager.Add<Marked>(entity);
            // Removing the component at once brings the entity back to its first archetype, so
            // each call starts from the same state.
            manager.Remove<Marked>(entity);
        }
    }
}
