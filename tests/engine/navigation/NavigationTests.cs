/*
 * Checks finding places on navigation meshes, searching ways between them and walking along the
 * ground, also while obstacles cut holes into it. Tests add meshes to the static NavigationWorld,
 * map points to locations and pass these to a query. A search goes through BeginFindPath,
 * UpdateFindPath and EndFindPath, in that order, before GetPath copies its polygons. Obstacles
 * change the ground when a frame runs, so the tests run frames before they look at it. The largest
 * test compares random points, mapped by parallel jobs, with the outlines of the obstacles.
 */
using System.Text;
using Engine.Content;
using Engine.Jobs;
using Engine.Maths;
using Engine.Navigation;
using Engine.Objects;
using Engine.Tests.Objects;

namespace Engine.Tests.Navigation;

public sealed class NavigationTests : Stage
{
    /// <summary>
    /// How far from a point ground is looked for, to either side on each axis: 1 up or down, but
    /// just 0.1 sideways.
    /// </summary>
    private static readonly float3 Near = new(0.1f, 1, 0.1f);

    /// <summary>Two rooms side by side, and a corridor behind both that only the right one opens to.</summary>
    private static readonly NavMeshData House = new()
    {
        AgentRadius = 0.5f,
        Polygons =
        [
            Room(0, 0, 10, 10),
            Room(10, 4, 20, 10, area: 1),
            Room(0, 10.5f, 15, 12),
            Room(15, 10, 20, 12),
        ],
    };

    private readonly NavMeshQuery _query = new(256);
    private readonly List<int> _maps = [];

    public override void Dispose()
    {
        // The world is static, so a mesh left in it would be ground for the next test too.
        _maps.ForEach(NavigationWorld.Remove);
        base.Dispose();
        FrameLoop.Run();
    }

    /// <summary>
    /// In turn: a height within reach and one beyond it, a point 0.05 beside the left room and one
    /// 0.2 beside it, and the right room with masks 1 and 2. Its area 1 is the bit with value 2, so
    /// mask 1 shuts it out. The last two use an agent without a mesh and a coordinate that is no
    /// number.
    /// </summary>
    [Theory]
    [InlineData(5, 0.5f, 5, 0, -1, true)]
    [InlineData(5, 1.5f, 5, 0, -1, false)]
    [InlineData(10.05f, 0, 2, 0, -1, true)]
    [InlineData(10.2f, 0, 2, 0, -1, false)]
    [InlineData(15, 0, 5, 0, 1, false)]
    [InlineData(15, 0, 5, 0, 2, true)]
    [InlineData(5, 0, 5, 7, -1, false)]
    [InlineData(float.NaN, 0, 5, 0, -1, false)]
    public void A_point_is_mapped_to_the_ground_near_it_where_agent_and_area_allow(
        float x, float y, float z, int agent, int areas, bool isThere)
    {
        Add(House);
        var place = _query.MapLocation(new(x, y, z), Near, agent, areas);
        Assert.Equal(isThere, _query.IsValid(place));
        // At x = 10.05 and z = 2 the nearest ground is the left room's edge at x = 10. The point
        // at x = 15 lies on the right room and stays.
        if (isThere)
            Assert.Equal(new float3(MathF.Min(x, x < 12 ? 10 : x), 0, z), place.Position);
    }

    [Fact]
    public void A_way_leads_through_rooms_whose_edges_meet_and_its_doors_have_a_left_and_a_right_side()
    {
        Add(House);
        var (start, end) = (Map(5, 5), Map(2, 11));
        Assert.Equal(NavMeshPathStatus.InProgress, _query.BeginFindPath(start, end));
        // Two steps are too few for a way through four polygons, so the search has to go on in the
        // next call.
        Assert.Equal(NavMeshPathStatus.InProgress, _query.UpdateFindPath(2));
        Assert.Equal(NavMeshPathStatus.Success, _query.UpdateFindPath(256));
        Assert.Equal(4, _query.EndFindPath());
        var way = new long[32];
        Assert.Equal(4, _query.GetPath(way));
        // The left room and the corridor lie 0.5 apart, so the way goes through the right room and
        // the short piece behind it.
        Assert.Equal([start.Polygon, Map(15, 5).Polygon, Map(17, 11).Polygon, end.Polygon], way[..4]);

        Assert.True(_query.GetPortalPoints(way[0], way[1], out var left, out var right));
        // Seen along +x, left is +z. The door is what both rooms share of the edge at x = 10: z
        // from 4 to 10, although the right room's side is split at z = 7. The way back swaps its
        // sides.
        Assert.Equal(new float3(10, 0, 10), left);
        Assert.Equal(new float3(10, 0, 4), right);
        Assert.True(_query.GetPortalPoints(way[1], way[0], out left, out _));
        Assert.Equal(new float3(10, 0, 4), left);
        // The first and last polygons of the way don't touch, so there is no door between them.
        Assert.False(_query.GetPortalPoints(way[0], way[3], out _, out _));

        // Without the right room's area there is only the place that comes nearest.
        _query.BeginFindPath(start, end, areaMask: 1);
        Assert.Equal(NavMeshPathStatus.Success | NavMeshPathStatus.PartialResult, _query.UpdateFindPath(256));
        // Two nodes can't hold a way of four polygons. The search must say so with a flag, which
        // may come with others.
        var small = new NavMeshQuery(2);
        small.BeginFindPath(start, end);
        Assert.True(small.UpdateFindPath(256).HasFlag(NavMeshPathStatus.OutOfNodes));
    }

    [Fact]
    public void Who_walks_stays_on_the_ground_and_slides_along_its_edge()
    {
        Add(House);
        var place = Map(8, 6);
        // Crosses from the left room into the right one, and the height 3 is brought down to the
        // ground.
        Assert.Equal(new(12, 0, 7), _query.MoveLocation(place, new(12, 3, 7)).Position);
        // The right room begins at z = 4, so the walk ends there, at the wanted x.
        Assert.Equal(new(13, 0, 4), _query.MoveLocation(place, new(13, 0, 2)).Position);
        // With mask 1 the right room is closed and the walk stops at the left room's edge.
        Assert.Equal(new(10, 0, 2), _query.MoveLocation(place, new(12, 0, 2), areaMask: 1).Position);
        // The target lies in the corridor, but a walk doesn't jump the gap between z = 10 and
        // 10.5.
        Assert.Equal(new(3, 0, 10), _query.MoveLocation(Map(3, 9), new(3, 0, 11)).Position);
        Assert.Equal(place.Position, _query.MoveLocation(place, new(float.NaN)).Position);
        NavigationWorld.Remove(_maps[0]);
        Assert.False(_query.IsValid(place));
        // Without its mesh the location is no longer valid, and moving it returns it where it was.
        Assert.Equal(place.Position, _query.MoveLocation(place, default).Position);
    }

    [Fact]
    public void What_pillars_leave_between_them_is_no_place_to_go_to()
    {
        Add(new NavMeshData { Polygons = [Room(0, 0, 10, 10)] });
        // The pillars are 1.6 wide and their centres 2 apart, which leaves gaps of 0.4 before any
        // agent radius. Ground enclosed in the middle must not count as ground.
        foreach (var place in new float3[] { new(4, 0, 4), new(6, 0, 4), new(4, 0, 6), new(6, 0, 6) })
        {
            var pillar = new GameObject("pillar").AddComponent<NavMeshObstacle>();
            pillar.Size = new(1.6f, 1, 1.6f);
            pillar.Transform.Position = place;
        }
        RunFrame();
        Assert.False(IsGround(5, 5));
        Assert.True(IsGround(5, 7.2f));
        // A search within 3 of the middle must find a place outside the pillars, or the way from
        // the corner would end as a partial result.
        var way = _query.MapLocation(new(5, 0, 5), new(3), 0);
        _query.BeginFindPath(Map(1, 1), way);
        Assert.Equal(NavMeshPathStatus.Success, _query.UpdateFindPath(256));
    }

    [Fact]
    public void What_is_left_beside_ground_that_was_removed_is_no_place_to_go_to_either()
    {
        Add(new NavMeshData { Polygons = [Room(0, 0, 10, 10)] });
        Add(new NavMeshData { Polygons = [Room(10, 4, 11, 6)] });
        // The piece of 1 by 2 counts while it adjoins the large room of the other mesh, and no
        // longer when it is left alone.
        Assert.True(IsGround(10.5f, 5));
        NavigationWorld.Remove(_maps[0]);
        Assert.False(IsGround(10.5f, 5));
    }

    [Fact]
    public void An_obstacle_cuts_a_hole_while_it_stands_and_ways_lead_round_it()
    {
        Add(House);
        var (start, end) = (Map(1, 5), Map(9, 5));
        var wall = new GameObject("wall").AddComponent<NavMeshObstacle>();
        wall.Shape = NavMeshObstacleShape.Box;
        // The box covers x from 4.5 to 5.5 and z from 0 to 8. The agent's radius of 0.5 widens the
        // hole to x from 4 to 6 and z up to 8.5, which the points below probe from both sides.
        wall.Size = new(1, 1, 8);
        wall.Transform.Position = new(5, 0, 4);
        // Begun before the hole is cut. The frame replaces the ground, which makes start invalid,
        // and the search must still arrive.
        _query.BeginFindPath(start, end);
        RunFrame();

        Assert.False(_query.IsValid(start));
        Assert.False(IsGround(5, 5));
        Assert.False(IsGround(5.9f, 8.4f));
        Assert.True(IsGround(6.1f, 5));
        Assert.True(IsGround(5, 8.6f));
        Assert.Equal(NavMeshPathStatus.Success, _query.UpdateFindPath(256));
        var way = new long[_query.EndFindPath()];
        _query.GetPath(way);
        Assert.True(way.Length >= 3);
        for (var i = 1; i < way.Length; i++)
        {
            Assert.True(_query.GetPortalPoints(way[i - 1], way[i], out var left, out var right));
            // The free strip runs from z = 8.5 to 10, so each door on the way must reach into it.
            Assert.True(MathF.Max(left.Z, right.Z) >= 8.5f);
        }

        wall.Transform.Position = new(3, 0, 4);
        RunFrame();
        // A moved obstacle first gives its old hole back without cutting a new one, so both places
        // are ground until it has stood still for a while.
        Assert.True(IsGround(5, 5) && IsGround(3, 5));
        RunFrame(0.3);
        RunFrame(0.3);
        Assert.False(IsGround(3, 5));
        Lifetime.Destroy(wall.GameObject);
        RunFrame();
        RunFrame();
        Assert.True(IsGround(3, 5));
    }

    [Theory, InlineData(0), InlineData(8)]
    public void Many_holes_leave_exactly_the_ground_between_them_also_for_many_jobs_at_once(int workers)
    {
        JobSystem.WorkerCount = workers;
        // A fixed seed gives both runs the same obstacles.
        var random = new XorShift(11);
        // With radius 0 the holes are as large as the obstacles, so Walk can compare them
        // directly. The seam at x = 20 lets holes cross two polygons.
        Add(new() { AgentRadius = 0, Polygons = [Room(0, 0, 20, 40), Room(20, 0, 40, 40)] });
        var obstacles = new List<NavMeshObstacle>();
        for (var round = 0; round < 6; round++)
        {
            for (var i = 0; i < 10; i++)
            {
                var obstacle = new GameObject("rock").AddComponent<NavMeshObstacle>();
                obstacle.Shape = (NavMeshObstacleShape)random.Next(0, 2);
                obstacle.Size = new(1 + random.NextFloat() * 3, 1, 1 + random.NextFloat() * 3);
                // Centres keep 3 away from the border. A corner of the largest box, 4 by 4, is
                // less than 2.83 from its centre, so no hole reaches the border.
                obstacle.Transform.Position = new(3 + random.NextFloat() * 34, 0, 3 + random.NextFloat() * 34);
                obstacle.Transform.LocalRotation = Mathematics.FromEuler(new(0, random.NextFloat() * 360, 0));
                obstacles.Add(obstacle);
            }
            // Each round adds ten obstacles and destroys one, so holes must also close again
            // beside others that stay.
            Lifetime.Destroy(obstacles[round * 3].GameObject);
            obstacles.RemoveAt(round * 3);
            RunFrame();
            RunFrame();

            var walker = new Walk(_query, obstacles, 1 + (uint)round, new int[2]);
            // Complete waits for all 2,000 points, so the counters are final when they are read.
            JobSystem.ScheduleParallelFor(walker, 2_000, 50).Complete();
            Assert.Equal(0, walker.Faults[0]);
            // At least half of the points must be ground, so the comparison also covers plenty of
            // open floor.
            Assert.True(walker.Faults[1] > 1_000);
        }
        JobSystem.WorkerCount = 0;

        // Walkers have no more nodes than these, and room for 32 pieces of the way.
        _query.BeginFindPath(Map(0.5f, 0.5f), Map(39.5f, 39.5f));
        Assert.Equal(NavMeshPathStatus.Success, _query.UpdateFindPath(10_000));
        Assert.InRange(_query.EndFindPath(), 2, 32);
    }

    /// <summary>
    /// The points are, in turn, just two, dented inwards at the third, all on one line, and with
    /// one corner 3 above the others.
    /// </summary>
    [Theory]
    [InlineData("[0,0,0], [1,0,0]", "polygon 0 isn't convex")]
    [InlineData("[0,0,0], [4,0,0], [1,0,1], [0,0,4]", "polygon 0 isn't convex")]
    [InlineData("[0,0,0], [2,0,0], [4,0,0]", "polygon 0 isn't convex")]
    [InlineData("[0,0,0], [4,0,0], [4,3,4], [0,0,4]", "polygon 0 isn't flat")]
    public void Data_that_is_no_ground_is_refused_with_its_field(string points, string problem)
    {
        var json = $$"""{ "$type": "NavMeshData", "Polygons": [ { "Points": [ {{points}} ] } ] }""";
        // The record refers to no other asset, so the reader gets by without a resolver.
        var refused = Assert.Throws<ContentException>(() =>
            new RecordReader(null!).ReadAsset(AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "yard.json")));
        Assert.Equal($"yard.json:1: Polygons: {problem}", refused.Message.Split(',')[0]);
    }

    /// <summary>
    /// The rectangle has an extra point in the middle of its left side. Points on a straight edge
    /// are allowed, and neighbours' edges meet in parts of different length.
    /// </summary>
    private static NavMeshPolygon Room(float left, float near, float right, float far, int area = 0) => new()
    {
        Area = area,
        Points = [new(left, 0, near), new(left, 0, (near + far) / 2), new(left, 0, far), new(right, 0, far), new(right, 0, near)],
    };

    private void Add(NavMeshData data) => _maps.Add(NavigationWorld.Add(data, default, Quaternion.Identity));

    private NavMeshLocation Map(float x, float z) => _query.MapLocation(new(x, 0, z), Near, 0);

    /// <summary>
    /// A reach of 0.01 asks about this very point, where Map would accept ground up to 0.1 beside
    /// it.
    /// </summary>
    private bool IsGround(float x, float z) => _query.IsValid(_query.MapLocation(new(x, 0, z), new(0.01f), 0));

    /// <summary>Counts the points that are ground inside an obstacle or none outside, and those that are ground.</summary>
    private readonly struct Walk(NavMeshQuery query, List<NavMeshObstacle> obstacles, uint seed, int[] faults) : IJobFor
    {
        /// <summary>
        /// The struct may be copied for the jobs, but the copies refer to this one array, so the
        /// counts of all workers meet here: faults first, ground second.
        /// </summary>
        public int[] Faults => faults;

        public void Execute(int index)
        {
            // Seeded by the index, so a point doesn't depend on which worker takes it or when.
            var random = DeterministicRandom.Create(index, (int)seed, 0);
            var point = new float3(random.NextFloat() * 40, 0, random.NextFloat() * 40);
            var isGround = query.IsValid(query.MapLocation(point, new(0.001f), 0));
            // Within a hand's breadth of an edge, either is right.
            if (isGround ? obstacles.Exists(one => IsIn(one, point, 0.97f)) : !obstacles.Exists(one => IsIn(one, point, 1.09f)))
                Interlocked.Increment(ref faults[0]);
            if (isGround)
                Interlocked.Increment(ref faults[1]);
        }

        private static bool IsIn(NavMeshObstacle obstacle, float3 point, float scale)
        {
            // Going into the obstacle's own space undoes its position and rotation. The scale
            // moves the edge: with a half size of 2, 0.97 puts it at 1.94 and 1.09 at 2.18.
            var (seen, half) = (obstacle.Transform.ToLocal(point), obstacle.Size / 2 * scale);
            if (obstacle.Shape == NavMeshObstacleShape.Box)
                return MathF.Abs(seen.X) < half.X && MathF.Abs(seen.Z) < half.Z;
            // The round shape is a circle with the larger half size as its radius; height plays no
            // part.
            return seen.X * seen.X + seen.Z * seen.Z < MathF.Pow(MathF.Max(half.X, half.Z), 2);
        }
    }
}
