/*
 * Measures one world tick while 200 units find ways over a navigation mesh, first on unchanging
 * ground and then with a house added or removed before each tick. Fill builds the mesh and the
 * world, spawns houses and then walkers, and runs 100 ticks; both benchmarks go on with that same
 * world, so its state carries over from call to call. Inside the tick, WanderSystem hands the
 * units that have a path component to WanderJob, which sends on those whose path task has ended.
 * Empty disposes the world before it removes the mesh.
 */
using BenchmarkDotNet.Attributes;
using Benchmarks.World;
using Engine.Entities;
using Engine.Maths;
using Engine.Navigation;
using Framework.Combat;
using Framework.Map;
using Framework.World;

namespace Benchmarks.Map;

/// <summary>A field of 96 by 96 with 40 houses, over which 200 units go to and fro.</summary>
public class PathBenchmarks
{
    private const int Walker = 1001;
    private const int House = 1002;
    private const int Units = 200;
    /// <summary>
    /// Must stay a multiple of 8: Fill divides it by the cell size in whole numbers, so 100 would
    /// still give 12 cells a side and cover only 96.
    /// </summary>
    public const int Side = 96;

    /// <summary>
    /// The fixed seed gives the same places in each run, as long as the draws keep their order.
    /// </summary>
    private readonly Random _random = new(7);
    private BenchmarkWorld _world = null!;
    private int _field;
    private int _house;

    [GlobalSetup]
    public void Fill()
    {
        // 96 / 8 makes 12 cells a side, 144 squares in all. Neighbours repeat the same corner
        // points, so the squares meet without gaps.
        var pieces =
            from x in Enumerable.Range(0, Side / 8)
            from z in Enumerable.Range(0, Side / 8)
            let corner = new float3(x * 8, 0, z * 8)
            select new NavMeshPolygon
            {
                Points = [corner, corner + new float3(0, 0, 8), corner + new float3(8, 0, 8), corner + new float3(8, 0, 0)],
            };
        _field = NavigationWorld.Add(new() { Polygons = [.. pieces] }, default, Quaternion.Identity);
        _world = new(
            [
                new()
                {
                    Id = Walker,
                    components =
                    {
                        new EntityStaticWrapper(), new ActorEntityWrapper(), new MapMovementWrapper(),
                        new PhysicsMovementWrapper { MaxAcceleration = 10_000, ResistanceFactor = 300, Options = 0 },
                    },
                },
                new()
                {
                    Id = House,
                    components =
                    {
                        new EntityStaticWrapper(), new ActorEntityWrapper(),
                        new GroundHoleWrapper { Shape = NavMeshObstacleShape.Box, Size = new(4, 2, 4) },
                    },
                },
            ],
            new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 512 }, new WanderSystemWrapper(),
            new PathFindingSystemWrapper(), new VelocitySystemWrapper(), new PhysicsMovementSystemWrapper(), new GroundHoleSystemWrapper(),
            new MapMovementSystemWrapper());
        // Seven houses a row, 13 apart in x and 14 in z: number 39 stands at (4 * 13 + 8, 5 * 14 +
        // 8) = (60, 78), still inside the field.
        for (var i = 0; i < 40; i++)
            Spawn(House, new(i % 7 * 13 + 8, 0, i / 7 * 14 + 8));
        // Lets the world take up the houses before any walker is asked for.
        _world.Tick();
        for (var i = 0; i < Units; i++)
            Spawn(Walker, new(_random.NextSingle() * Side, 0, _random.NextSingle() * Side));
        for (var i = 0; i < 100; i++)
            _world.Tick();
    }

    [GlobalCleanup]
    public void Empty()
    {
        _world.Dispose();
        NavigationWorld.Remove(_field);
    }

    [Benchmark, Bound("a tick of 200 units that find their ways", Nanoseconds = 150_000)]
    public void Tick() => _world.Tick();

    /// <summary>By turns a house comes in their way, and goes.</summary>
    [Benchmark, Bound("the same in which the ground changes", Nanoseconds = 2_000_000)]
    public unsafe void TickWithHole()
    {
        // Zero means that no extra house stands. Otherwise this is the id of its spawn request,
        // which IdEntities turns into the entity; the tick at the end of the call before has
        // already handled that request.
        if (_house == 0)
            _house = Spawn(House, new(_random.NextSingle() * Side, 0, _random.NextSingle() * Side));
        else
        {
            _world.World.Values->Nodes[_world.World.Values->Nodes.IdEntities[_house]]->SetDispose();
            _house = 0;
        }
        _world.Tick();
    }

    private int Spawn(int kind, float3 place)
    {
        var request = _world.Spawn(kind);
        request.Writer.Write(new Translation { Value = place });
        request.Finish();
        return request.InstanceId;
    }
}

public class WanderSystemWrapper : UnmanagedCombatSystemWrapper<WanderSystem>;

/// <summary>Sends whoever has arrived on, as minds do: they ask in every tick.</summary>
public struct WanderSystem : IUnmanagedSystem
{
    private EntityQuery _units;
    private WanderJob _job;

    public void OnCreate(ref SystemState state)
    {
        _units = state.Begin().Active().All<PathFindingComponent>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _units);
}

public readonly struct WanderJob(in SystemState state) : IBatchJob
{
    private readonly ComponentHandle<PathFindingComponent> _paths = state.GetComponentHandle<PathFindingComponent>();

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var paths = batch.Get(_paths);
        for (var i = 0; i < paths.Length; i++)
        {
            // A unit whose current task still runs keeps its target.
            if (paths[i].IsExecuting(paths[i].Task.Id))
                continue;
            // Seeded by task and entity, so the job needs no shared generator and the result
            // doesn't depend on the order of the batches. A new task id gives the same unit
            // another target; draws of 0.5 and 0.25 lead to (48, 0, 24).
            var random = DeterministicRandom.Create(-paths[i].Task.Id, entities[i].Index, 0);
            var target = new float3(random.NextFloat(), 0, random.NextFloat()) * PathBenchmarks.Side;
            paths[i].FindPath(new(target, 6), 4, new(float.NaN));
        }
    }
}
