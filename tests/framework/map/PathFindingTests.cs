/*
 * Runs walkers and walls through the navigation and movement systems of a small WorldStage and
 * checks the places they pass. The constructor registers both kinds and adds the yard to
 * NavigationWorld, whose static calls reach beyond one test, so added ground is removed again at
 * the end. Spawn brings an entity, Send gives it a task and Follow ticks until the task is over. A
 * tick is a thirtieth of a second, so at Speed 5 a walker gets a sixth of a unit further.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Engine.Navigation;
using Engine.Tests;
using Framework.Base;
using Framework.Combat;
using Framework.Map;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Map;

/// <summary>Units that find their ways over a yard of 40 by 24, in pieces of 8, with a house of 8 by 16 at its near side.</summary>
public sealed unsafe class PathFindingTests : IDisposable
{
    private const int Walker = 1001;
    private const int Wall = 1002;
    private const float Speed = 5;

    private static readonly float4 NoFallback = new(float.NaN);

    private readonly EntityKinds _kinds = new();
    private readonly int _yard;
    private readonly WorldStage _stage = new(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 512 },
        new PathFindingSystemWrapper(), new VelocitySystemWrapper(), new PhysicsMovementSystemWrapper(), new GroundHoleSystemWrapper(),
        new MapMovementSystemWrapper());

    public PathFindingTests()
    {
        _kinds.Add(Walker, new EntityStaticWrapper(), new ActorEntityWrapper(), new MapMovementWrapper(),
            new PhysicsMovementWrapper { MaxAcceleration = 10_000, ResistanceFactor = 300, Options = 0 });
        // With the radius of the walkers the wall is 5 long and 3 thick.
        _kinds.Add(Wall, new EntityStaticWrapper(), new ActorEntityWrapper(),
            new GroundHoleWrapper { Shape = NavMeshObstacleShape.Box, Size = new(2, 2, 4) });
        // The middle column keeps only its last piece, which leaves a hole from x 16 to 24 and z 0
        // to 16: the house.
        _yard = Add(Pave((x, z) => x != 2 || z == 2));
    }

    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
        NavigationWorld.Remove(_yard);
    }

    [Fact]
    public void A_unit_walks_round_the_corners_of_a_house()
    {
        var walker = Spawn(Walker, new(4, 0, 4));
        var task = Send(walker, new(36, 0, 4));
        var way = Follow(walker, task);

        // The shortest way leads over both far corners of the house, which ends half a unit before the target.
        var shortest = MathF.Sqrt(12 * 12 + 12 * 12) * 2 + 8 - 0.5f;
        // From 4, 4 to the corner at 16, 16 is 16.97, along the house 8, down to 36, 4 again
        // 16.97: 41.94, less the half unit. The length walked is the sum of the steps between
        // neighbouring places, so a detour or a zigzag shows up here.
        Assert.InRange(way.Zip(way.Skip(1), (a, b) => Mathematics.Length(b - a)).Sum(), shortest - 0.5f, shortest + 0.5f);
        Assert.InRange(Mathematics.Length(way[^1] - new float3(36, 0, 4)), 0, 0.5f);
        Assert.Equal(16, way.Max(place => place.Z), 0.2f);
        Assert.All(way, place => Assert.False(place.X is > 16.01f and < 23.99f && place.Z < 15.99f, $"{place} is in the house"));
    }

    [Fact]
    public void A_wall_that_comes_or_goes_changes_the_ways_of_those_who_are_under_way()
    {
        var start = new float3(4, 0, 20);
        var (walker, target) = (Spawn(Walker, start), new float3(36, 0, 20));
        var task = Send(walker, target);
        _stage.Tick(30);
        Assert.Equal(20, Place(walker).Z, 1e-3f);

        var wall = Spawn(Wall, new(20, 0, 20));
        var changed = _stage.World.Time.Frame;
        Assert.Equal(changed, _stage.World.GetSingleton<NavVersion>().Value);
        _stage.Tick(3);
        // NavVersion holds the frame in which the ground last changed. The new wall sets it in the
        // frame it comes and once more in the next; the two ticks after that leave it alone.
        Assert.Equal(changed + 1, _stage.World.GetSingleton<NavVersion>().Value);
        _stage.Tick(20);
        // After some 54 ticks the walker has come 9 units at most, to x 13. It has to leave the
        // line z = 20 long before it touches the wall, whose near side is at 18.5.
        Assert.True(Place(walker).X < 15 && MathF.Abs(Place(walker).Z - 20) > 0.5f, $"{Place(walker)} still goes straight on");
        // Half the wall's size and a radius of 0.5 are kept clear, less a hundredth: 1 + 0.5 along
        // x and 2 + 0.5 along z.
        Assert.All(Follow(walker, task), place => Assert.False(
            MathF.Abs(place.X - 20) < 1.49f && MathF.Abs(place.Z - 20) < 2.49f, $"{place} is in the wall"));
        Assert.InRange(Mathematics.Length(Place(walker) - target), 0, 0.5f);

        task = Send(walker, start);
        _stage.Tick(30);
        _stage.Node(wall)->SetDispose();
        _stage.Tick();
        // Nobody has to wait for the next frame.
        var ground = _stage.Entities.GetManaged<NavMeshQueryComponent>(_stage.World.Singleton)!.Value;
        Assert.True(GroundCorrectionSystem.IsValidate(ground, 0, 1, new(20, 0, 20), new(0.1f), out _));
        _stage.Tick(19);
        // With the wall gone the rest must be straight. The cross product of a unit vector along
        // the line with the offset from start has the length of the distance from that line.
        var towards = Mathematics.Normalise(start - Place(walker));
        var rest = Follow(walker, task);
        Assert.All(rest, place => Assert.Equal(0, Mathematics.Length(Mathematics.Cross(towards, place - start)), 0.05f));
    }

    [Fact]
    public void A_wall_that_is_put_elsewhere_frees_its_place()
    {
        var wall = Spawn(Wall, new(20, 0, 20));
        // Only the Translation is written, and the hole has to follow it. The first walk then
        // leads right through the old place; the second starts where the first ended.
        _stage.Set(wall, new Translation { Value = new(32, 0, 5) });
        _stage.Tick(2);
        var walker = Spawn(Walker, new(4, 0, 20));
        Assert.All(Follow(walker, Send(walker, new(36, 0, 20))), place => Assert.Equal(20, place.Z, 0.01f));
        Assert.All(Follow(walker, Send(walker, new(28, 0, 5))), place => Assert.False(
            MathF.Abs(place.X - 32) < 1.49f && MathF.Abs(place.Z - 5) < 2.49f, $"{place} is in the wall"));
    }

    /// <summary>
    /// With the radius the untouched wall covers z 17.5 to 22.5 and so blocks a walk along z = 22.
    /// Each case changes one thing and brings the edge to 21.5: turned by 90, the thin side of 1 +
    /// 0.5 points along z; at half the scale or half the length the long side is 1 + 0.5 as well.
    /// </summary>
    [Theory]
    [InlineData(90, 1, 4)]
    [InlineData(0, 0.5f, 4)]
    [InlineData(0, 1, 2)]
    public void A_wall_that_turns_or_shrinks_frees_the_ground_beside_it(float turn, float scale, float length)
    {
        var wall = Spawn(Wall, new(20, 0, 20));
        _stage.Set(wall, new Rotation { Value = CombatUtility.Yaw2Quaternion(turn) });
        _stage.Set(wall, new Scale { Value = scale });
        _stage.Set(wall, _stage.Get<GroundHole>(wall) with { Size = new(2, 2, length) });
        _stage.Tick(2);
        var walker = Spawn(Walker, new(4, 0, 22));
        Assert.All(Follow(walker, Send(walker, new(36, 0, 22))), place => Assert.Equal(22, place.Z, 0.01f));
    }

    [Fact]
    public void Who_is_thrown_back_behind_a_corner_finds_a_new_way()
    {
        var (walker, target) = (Spawn(Walker, new(4, 0, 20)), new float3(36, 0, 4));
        var task = Send(walker, target);
        foreach (var _ in Waiting.Until("The walker", () => Place(walker).X >= 26))
            _stage.Tick();
        // At x 26 the walker had both corners behind it. From 14, 14 the house lies between it and
        // the target, so the rest of its way is no use and the same task has to search again.
        _stage.Set(walker, new Translation { Value = new(14, 0, 14) });
        Assert.InRange(Mathematics.Length(Follow(walker, task)[^1] - target), 0, 0.5f);
    }

    /// <summary>
    /// The first target is 0.42 from the start, within the error of 1, so there is nothing to walk.
    /// The second lies in the house and has no ground, which is logged; with a fallback at x 12 the
    /// walker goes there and is still busy after a tick. The last has ground, but on the island, so
    /// the task ends without an error.
    /// </summary>
    [Theory]
    [InlineData(4.3f, 0, 4.3f, float.NaN, "")]
    [InlineData(20, 0, 8, float.NaN, "Target location <20, 0, 8, 1> or = <NaN, NaN, NaN, NaN> isn't Validate, Pathfinding Failed")]
    [InlineData(20, 0, 8, 12, "")]
    [InlineData(60, 0, 4, float.NaN, "")]
    public void A_task_ends_where_it_can_not_be_done(float x, float y, float z, float fallbackX, string error)
    {
        // An island that nobody can reach.
        var island = Add(Pave((x, z) => x == 0 && z == 0), 56);
        var walker = Spawn(Walker, new(4, 0, 4));
        var task = Send(walker, new(x, y, z), float.IsNaN(fallbackX) ? null : new(fallbackX, 0, 4, 1));
        Assert.True(Path(walker).IsExecuting(task));
        _stage.Tick();
        Assert.Equal(float.IsNaN(fallbackX), Path(walker).IsMovingFinished(task));
        if (error != "")
            Assert.Equal(error, _stage.ReadError());
        Assert.Equal(task + 1, Send(walker, new(12, 0, 20)));
        NavigationWorld.Remove(island);
    }

    [Fact]
    public void Who_may_end_far_from_his_target_goes_as_near_as_he_can()
    {
        var island = Add(Pave((x, z) => x == 0 && z == 0), 56);
        var walker = Spawn(Walker, new(4, 0, 4));
        // An error of 100 covers the gap to the island. The yard ends at x = 40, so its nearest
        // point to 60, 6 is 40, 6.
        var way = Follow(walker, Send(walker, new(60, 0, 6), error: 100));
        Assert.InRange(Mathematics.Length(way[^1] - new float3(40, 0, 6)), 0, 0.3f);
        NavigationWorld.Remove(island);
    }

    [Fact]
    public void Four_search_at_a_time_and_whoever_goes_lets_the_next_begin()
    {
        // A search for the island looks at so many pieces that it takes more than a tick.
        var field = new NavMeshData { Polygons = [.. Enumerable.Range(0, 239).Select(i => Brick(i % 16, i / 16))] };
        var island = Pave((x, z) => x == 0 && z == 0);
        // The bricks reach to about x 133 and the island begins at 156. A search learns that there
        // is no way only when it runs out of bricks.
        int[] maps = [Add(field, 100), Add(island, 156)];
        var walkers = Array.ConvertAll(new Entity[6], _ => Spawn(Walker, new(101, 0, 0.1f)));
        var tasks = Array.ConvertAll(walkers, walker => Send(walker, new(160, 0, 4)));
        _stage.Tick();
        var statuses = string.Join(' ', walkers.Select(walker => Path(walker).Execution.Status));
        Assert.Equal("Finding Finding Finding Finding Waiting Waiting", statuses);

        foreach (var walker in walkers[..4])
            _stage.Node(walker)->SetDispose();
        var cancelled = Path(walkers[4]);
        cancelled.Cancel();
        _stage.Set(walkers[4], cancelled);
        _stage.Tick();
        Assert.True(Path(walkers[4]).IsMovingFinished(tasks[4]));
        Assert.Equal(PathFindingStatus.Finding, Path(walkers[5]).Execution.Status);
        _stage.Tick(2);
        Assert.True(Path(walkers[5]).IsMovingFinished(tasks[5]));

        // Who is sent elsewhere while he searches begins anew, and keeps no other from it.
        for (var i = 0; i < 5; i++)
        {
            // The target swings between z 4 and 4.6, so each round asks for something new. Five
            // rounds meet four places: if a search that is broken off kept its place, the fifth
            // would find none and read Waiting.
            Send(walkers[5], new(160, 0, 4 + i % 2 * 0.6f));
            _stage.Tick();
            Assert.Equal(PathFindingStatus.Finding, Path(walkers[5]).Execution.Status);
        }
        Array.ForEach(maps, NavigationWorld.Remove);
    }

    [Fact]
    public void Agents_stay_on_the_ground_where_they_can_move()
    {
        var walker = Spawn(Walker, new(4, 3, -0.5f));
        Assert.Equal(new(4, 0, 0), Place(walker));
        // A tick on good ground clears the Error of the correction at the start, so the count
        // below begins at 0.
        _stage.Tick();
        for (var i = 0; i < 3; i++)
        {
            _stage.Set(walker, new Translation { Value = new(4, 0, -1) });
            _stage.Tick();
        }
        Assert.Equal(new(4, 0, 0), Place(walker));
        // Error counts corrections in a row: three throws make 3, and a tick without one sets it
        // back to 0.
        Assert.Equal(3, _stage.Get<NavigationAgent>(walker).Error);
        _stage.Tick();
        Assert.Equal(0, _stage.Get<NavigationAgent>(walker).Error);

        // With an empty EntityAbilitySwitch the walker is no longer corrected: it stays off the
        // ground through the tick that the next Spawn takes.
        _stage.Set(walker, new EntityAbilitySwitch());
        _stage.Set(walker, new Translation { Value = new(4, 0, -1) });
        var lost = Spawn(Walker, new(4, 0, 90));
        Assert.Equal("System.InvalidOperationException: <4, 0, 90>Location Error!!!!", _stage.ReadError());
        Assert.Equal(new(4, 0, -1), Place(walker));
        Assert.Equal(new(4, 0, 90), Place(lost));

        // Nobody else is lost with it.
        var other = Spawn(Walker, new(4, 0, 4));
        _stage.Set(other, new Translation { Value = new(4, 0, -1) });
        _stage.Tick();
        Assert.Equal(new(4, 0, 0), Place(other));
        _stage.Errors.Clear();

        var query = _stage.Entities.GetManaged<NavMeshQueryComponent>(_stage.World.Singleton)!.Value;
        // The box searched reaches 1 up and down, so a point at 0.5 finds the ground and gets its
        // height of 0. In the house there is none within 0.1, and the result is default.
        Assert.True(GroundCorrectionSystem.IsValidate(query, 0, 1, new(4, 0.5f, 4), new(0.1f, 1, 0.1f), out var ground));
        Assert.Equal(new(4, 0, 4), ground);
        Assert.False(GroundCorrectionSystem.IsValidate(query, 0, 1, new(20, 0, 4), new(0.1f, 1, 0.1f), out ground));
        Assert.Equal(default, ground);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Everybody_arrives_among_walls_that_come_and_go(int seed)
    {
        var field = Add(Pave((_, _) => true), 100);
        // Walls, starts and targets draw from this one generator, so a change in the order of the
        // draws changes what a seed plays.
        var random = new Random(seed);
        float3[] corners = [new(101, 0, 1), new(101, 0, 23), new(139, 0, 23), new(139, 0, 1)];
        var walls = new Queue<Entity>(Enumerable.Range(0, 10).Select(_ => SpawnWall()));
        var walkers = Array.ConvertAll(new Entity[20], _ => Spawn(Walker, corners[random.Next(4)]));
        for (var round = 0; round < 6; round++)
        {
            var targets = Array.ConvertAll(walkers, _ => corners[random.Next(4)]);
            var tasks = walkers.Zip(targets, (walker, target) => Send(walker, target)).ToArray();
            for (var i = 0; i < 10; i++)
            {
                // A round has 10 * (40 + 1) ticks, as SpawnWall ticks too: 13.7 seconds or 68
                // units at speed 5. From corner to opposite corner it is 44, which leaves time for
                // detours.
                _stage.Tick(40);
                _stage.Node(walls.Dequeue())->SetDispose();
                walls.Enqueue(SpawnWall());
            }
            for (var i = 0; i < walkers.Length; i++)
            {
                Assert.True(Path(walkers[i]).IsMovingFinished(tasks[i]));
                Assert.InRange(Mathematics.Length(Place(walkers[i]) - targets[i]), 0, 0.5f);
            }
        }
        NavigationWorld.Remove(field);

        // Centres from z 4.5 to 19.5 and a half length of 2.5 leave a strip of 2 free at both
        // sides. The corners at z 1 and 23 lie in it, so no target is walled in.
        Entity SpawnWall() => Spawn(Wall, new(105 + random.NextSingle() * 30, 0, 4.5f + random.NextSingle() * 15));
    }

    [Fact]
    public void A_wall_changes_a_way_in_the_same_tick_however_long_the_frames_are()
    {
        // A frame of ticksInAFrame thirtieths of a second holds that many ticks. Both runs have
        // 60, in 60 frames or in 20, and must end at exactly the same place.
        Assert.Equal(Play(1), Play(3));

        static float3 Play(int ticksInAFrame)
        {
            using var yard = new PathFindingTests();
            var walker = yard.Spawn(Walker, new(4, 0, 20));
            yard.Send(walker, new(36, 0, 20));
            yard.Ask(Wall, new(5, 0, 20.5f)); // It pushes the walker aside.
            for (var i = 0; i < 60 / ticksInAFrame; i++)
                yard._stage.RunFrame(ticksInAFrame / 30.0);
            // Spawn took one tick, the frames took 60.
            Assert.Equal(61, yard._stage.World.Time.Frame);
            return yard.Place(walker);
        }
    }

    [Fact]
    public void A_map_has_its_ground_as_long_as_it_runs()
    {
        using var catalog = new TestCatalog();
        // This strip of 40 by 8 covers the place where the yard has its hole, so ground found at
        // 20, 4 can only be the map's.
        catalog.Provide("ground", Pave((x, z) => z == 0));
        var map = new Map();
        var navigation = new MapNavigation { data = new() { Asset = new("ground") } };
        map.AddComponent(navigation);
        map.Initialize();
        LoadableHelper.LoadAsync(map);
        Assert.Equal((default, new float3(40, 0, 8)), navigation.Bounds);
        Assert.False(IsGround());
        map.runner.Restore();
        Assert.True(IsGround());
        map.runner.Active = false;
        Assert.False(IsGround());
        map.Destroy();

        // Where the house of the yard stands.
        static bool IsGround() => GroundCorrectionSystem.IsValidate(new(1), 0, 1, new(20, 0, 4), new(1), out _);
    }

    [Theory, InlineData(0), InlineData(4)]
    public void A_crowd_under_way_leaves_no_garbage(int workers)
    {
        JobSystem.WorkerCount = workers;
        var walkers = Array.ConvertAll(new Entity[60], _ => Spawn(Walker, new(4, 0, 4)));
        for (var i = 0; i < 60; i++)
            Send(walkers[i], new(36, 0, i * 0.4f));
        _stage.Tick(10);
        Garbage.AssertNone(() => _stage.Tick(10));
        // Twenty ticks are 3.3 units and the targets are at least 32 away, so all must still be
        // walking; otherwise the ticks measured would have covered idle units.
        Assert.All(walkers, walker => Assert.Equal(PathFindingStatus.Moving, Path(walker).Execution.Status));
    }

    /// <summary>Bricks in rows that grow: the shorter way to one is often found after a longer one.</summary>
    private static NavMeshPolygon Brick(int x, int z)
    {
        // Row z is (2z + 1) * 0.2 deep: 0 to 0.2, 0.2 to 0.8, 0.8 to 1.8. Its near edge is the far
        // edge of the row before, so they touch, and odd rows are shifted by 1.3, so that bricks
        // border on two of the next row.
        var (left, near, far) = (x * 2 + z % 2 * 1.3f, z * z * 0.2f, (z + 1) * (z + 1) * 0.2f);
        return new() { Points = [new(left, 0, near), new(left, 0, far), new(left + 2, 0, far), new(left + 2, 0, near)] };
    }

    private static int Add(NavMeshData ground, float x = 0) => NavigationWorld.Add(ground, new(x, 0, 0), Quaternion.Identity);

    private static NavMeshData Pave(Func<int, int, bool> isGround) => new()
    {
        Polygons =
        [
            .. from x in Enumerable.Range(0, 5)
               from z in Enumerable.Range(0, 3)
               where isGround(x, z)
               let corner = new float3(x * 8, 0, z * 8)
               select new NavMeshPolygon
               {
                   Points = [corner, corner + new float3(0, 0, 8), corner + new float3(8, 0, 8), corner + new float3(8, 0, 0)],
               },
        ],
    };

    private Entity Spawn(int kind, float3 place)
    {
        // The id leads to an Entity only after a tick, so each Spawn costs one, and tests that
        // count frames have to reckon with it.
        var instance = Ask(kind, place);
        _stage.Tick();
        return _stage.World.Values->Nodes.IdEntities[instance];
    }

    /// <summary>Asks for an entity, which comes in the next tick.</summary>
    private int Ask(int kind, float3 place)
    {
        var request = _stage.World.EntitySystem.Spawner.Spawn(kind);
        request.Writer.Write(new Translation { Value = place });
        request.Finish();
        return request.InstanceId;
    }

    private int Send(Entity walker, float3 target, float4? fallback = null, float error = 1)
    {
        var path = _stage.Get<PathFindingComponent>(walker);
        // The fourth number of the target is how far from it the walker may stop. FindPath changes
        // the local component, so the Set below is what starts the task.
        var task = path.FindPath(new(target, error), Speed, fallback ?? NoFallback);
        _stage.Set(walker, path);
        return task;
    }

    private PathFindingComponent Path(Entity walker) => _stage.Get<PathFindingComponent>(walker);

    private float3 Place(Entity walker) => _stage.Get<Translation>(walker).Value;

    /// <summary>All places where it was until its task ended.</summary>
    private List<float3> Follow(Entity walker, int task)
    {
        var way = new List<float3> { Place(walker) };
        // The list holds the place before the first tick and the one where the task had ended. A
        // walker that doesn't arrive fails at the limit and doesn't hang the test.
        while (!Path(walker).IsMovingFinished(task))
        {
            Assert.InRange(way.Count, 0, 1_000);
            _stage.Tick();
            way.Add(Place(walker));
        }
        return way;
    }

    private sealed class Map : RunnableNode, IRootNode;
}
