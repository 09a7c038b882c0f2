/*
 * Tests how units without other work move about: along a path of corners, wandering freely, or
 * from tile to tile on a map. A test first registers kinds through Patrol, Lay or AddWalker, then
 * spawns them and sets an AiStateComponent, which starts the movement. After that it ticks the
 * stage and compares places. The navigation yard is added to NavigationWorld outside the stage, so
 * Dispose has to remove it separately. Times are counted at 30 ticks a second.
 */
using Engine.Entities;
using Engine.Maths;
using Engine.Navigation;
using Framework.Ai;
using Framework.Combat;
using Framework.Map;
using Framework.Tests.Map;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Ai;

/// <summary>Units on a yard of 20 by 20, with ten tiles on each side, that have nothing to do.</summary>
public sealed unsafe class AiPatrolTests : IDisposable
{
    private const int Gate = 1001;
    private const int Walker = 1002;
    private const int Tiles = 1003;
    private const float Speed = 6;

    /// <summary>
    /// The index of a corner is the digit that stands for it in the expected strings. The sides are
    /// 16 long.
    /// </summary>
    private static readonly float3[] Square = [new(2, 0, 2), new(18, 0, 2), new(18, 0, 18), new(2, 0, 18)];

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage = new(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 64 },
        new TiledMapInitializeSystemWrapper(), new EntityVertexPathInitializeSystemWrapper(), new AiPatrolSystemWrapper(),
        new AiPatrolToTileSystemWrapper(), new PathFindingSystemWrapper(), new VelocitySystemWrapper(), new PhysicsMovementSystemWrapper(),
        new RotationSystemWrapper(), new MapMovementSystemWrapper());

    private readonly int _yard = NavigationWorld.Add(
        new() { Polygons = [new() { Points = [default, new(0, 0, 20), new(20, 0, 20), new(20, 0, 0)] }] }, default, Quaternion.Identity);

    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
        NavigationWorld.Remove(_yard);
    }

    [Theory]
    [InlineData(Speed, false, 0, "123")]
    [InlineData(-Speed, false, 3, "210")]
    [InlineData(Speed, true, 0, "123012")]
    [InlineData(0.005f, true, 0, "")]
    public void A_unit_on_patrol_goes_from_corner_to_corner(float speed, bool closed, int start, string corners)
    {
        var unit = Patrol(new() { PatrolSpeed = speed, MoveRest = 0, RestFloat = 0 }, closed, Square[start]);
        var visited = "";
        // These are 17 seconds. At speed 6 the unit covers 102, which is six sides of 16 and a
        // bit, so on the closed path it reaches six corners: 123012. At 0.005 it moves less than
        // 0.1 and never leaves the first corner.
        for (var i = 0; i < 30 * 17; i++)
        {
            _stage.Tick();
            var near = Array.FindIndex(Square, corner => float3.Distance(PlaceOf(unit), corner) < 0.7f);
            // The start corner counts only once another has been visited. A unit stays near a
            // corner for several ticks, so a digit equal to the last one is not added again.
            if (near >= 0 && near != start || visited.Length > 0 && near >= 0)
                visited = visited.EndsWith((char)('0' + near)) ? visited : visited + near;
        }
        Assert.Equal(corners, visited);
        var way = _stage.Get<VertexPathRefComponent>(unit);
        if (!closed)
        {
            // An open path ends at its last corner, with its whole length walked and nothing left
            // over. This holds for a negative speed too.
            Assert.Equal(way.Ref.Distance, way.Moved);
            Assert.Equal(0, way.Remain);
        }
    }

    [Fact]
    public void It_rests_and_walks_in_turn_and_keeps_its_way()
    {
        var unit = Patrol(new() { PatrolSpeed = 1, MoveRest = 1, RestFloat = 0, MoveDuration = 2, DurationFloat = 0 }, false, Square[0]);
        // Holds the lengths of the turns in ticks, beginning with the time before the first step.
        // A change between walking and resting opens a new entry, and the current tick is counted
        // in the last one.
        var turns = new List<int> { 0 };
        var walked = false;
        for (var i = 0; i < 200; i++)
        {
            var before = PlaceOf(unit);
            _stage.Tick();
            // At speed 1 a tick moves the unit by about 0.033, well above this limit.
            var walks = float3.Distance(before, PlaceOf(unit)) > 0.01f;
            if (walks != walked)
                turns.Add(0);
            walked = walks;
            turns[^1]++;
        }
        // Leaves out the first entry, which depends on the start. A walk of 2 seconds shows as 61
        // ticks and a rest of 1 second as 30.
        Assert.Equal([61, 30, 61], turns[1..4]);
        // Still the first number after the rests, so the unit goes on with the same way and does
        // not ask for a new one.
        Assert.Equal(1, _stage.Get<AiPatrolComponent>(unit).PathFinding);
    }

    [Theory]
    [InlineData(AiStateType.Fighting, false)]
    [InlineData(AiStateType.Idle, false)]
    [InlineData(AiStateType.Disabled, true)]
    public void Who_has_something_to_do_leaves_its_way(AiStateType state, bool goesOn)
    {
        var unit = Patrol(new() { PatrolSpeed = 2, MoveRest = 0, RestFloat = 0 }, false, Square[0]);
        _stage.Tick(10);
        _stage.Set(unit, new AiStateComponent(state));
        _stage.Tick();
        var place = PlaceOf(unit);
        _stage.Tick(10);
        // At speed 2, ten ticks make about 0.67, so 0.5 tells a walking unit from one that has
        // stopped. The tick before the place was taken lets the new state take effect.
        Assert.Equal(goesOn, float3.Distance(place, PlaceOf(unit)) > 0.5f);
        Assert.Equal(goesOn, _stage.Get<AiPatrolComponent>(unit).PathFinding != 0);
    }

    [Fact]
    public void Who_wanders_takes_a_way_of_its_own_and_without_chance_straight_on()
    {
        var wrapper = new AiPatrolComponentWrapper { MoveRest = 0, RestFloat = 0, MoveDuration = 60 };
        var places = new float3[2];
        AddWalker(wrapper);
        Entity[] units = [Spawn(Walker, new(10, 0, 2)), Spawn(Walker, new(10, 0, 2))];
        // Both get the state only after both are spawned, so they start in the same tick from the
        // same place, and only chance can part them.
        Array.ForEach(units, unit => _stage.Set(unit, new AiStateComponent(AiStateType.Wander)));
        _stage.Tick(90);
        places = Array.ConvertAll(units, PlaceOf);
        Assert.All(places, place => Assert.InRange(float3.Distance(place, new(10, 0, 2)), 1, 6.1f));
        Assert.True(float3.Distance(places[0], places[1]) > 0.1f);

        // Takes away the jitter and the old wander target, so that the unit should go on along the
        // way it already looks, which the next line notes.
        var patrol = _stage.Get<AiPatrolComponent>(units[0]) with { WanderJitter = 0, WanderTarget = default };
        var ahead = Mathematics.Rotate(_stage.Get<Rotation>(units[0]).Value, float3.UnitZ);
        _stage.Set(units[0], patrol);
        _stage.Tick(15);
        Assert.Equal(1, float3.Dot(ahead, float3.Normalize(PlaceOf(units[0]) - places[0])), 0.01f);
    }

    [Fact]
    public void Over_tiles_it_goes_to_free_ones_rests_there_and_crosses_no_others()
    {
        string[] sketch =
        [
            "..........",
            ".########.",
            "..........",
            ".########.",
            "..........",
            ".########.",
            "..........",
            ".########.",
            "..........",
            "..........",
        ];
        var map = Lay(sketch);
        var unit = Spawn(Walker, new(1, 0, 1));
        _stage.Set(unit, new AiStateComponent(AiStateType.Patrol));
        var rests = new HashSet<int2>();
        for (var i = 0; i < 30 * 60; i++)
        {
            _stage.Tick();
            var tile = map.Local2Index(map.ToLocal(PlaceOf(unit)));
            // The sketch is drawn with its top row first while tile y counts upwards, so y 0 is
            // the last string.
            Assert.Equal('.', sketch[9 - tile.y][tile.x]);
            if (_stage.Get<AiTilePatrolComponent>(unit).Period.IsEnd)
                rests.Add(tile);
        }
        Assert.InRange(rests.Count, 4, 60);

        _stage.Set(unit, new AiStateComponent(AiStateType.Fighting));
        _stage.Tick();
        // Leaving the patrol state has to clear the tiles of the planned way.
        Assert.All(_stage.Entities.GetBuffer<TilePatrolPathIndex>(unit).AsSpan()
            .ToArray(), tile => Assert.Equal(TilePatrolPathIndex.None, tile));
    }

    [Fact]
    public void Over_tiles_it_turns_away_from_what_is_put_in_its_way()
    {
        var map = Lay([.. Enumerable.Repeat("..........", 10)]);
        var unit = Spawn(Walker, new(1, 0, 1));
        _stage.Set(unit, new AiStateComponent(AiStateType.Patrol));
        for (var turn = 0; turn < 20; turn++)
        {
            int2 ahead = default;
            // The callback also fills in the tile, so after the loop it holds the one found last.
            foreach (var _ in Waiting.Until("A free tile ahead", () => TryFindTileAhead(out ahead)))
                _stage.Tick();
            var rect = new TiledRect(map.Entity, TileDirection.Up, ahead, new(1, 1));
            map.Occupy(rect, _stage.Node(unit));
            for (var i = 0; i < 60; i++)
            {
                _stage.Tick();
                // The tile stays occupied for two seconds, and the unit may not enter it in any
                // tick of them.
                Assert.NotEqual(ahead, FindTile());
            }
            map.Restore(rect, _stage.Node(unit));
        }

        int2 FindTile() => map.Local2Index(map.ToLocal(PlaceOf(unit)));

        bool TryFindTileAhead(out int2 tile)
        {
            var period = _stage.Get<AiTilePatrolComponent>(unit).Period;
            // Looks two steps ahead, or at the end of the way if that is nearer. The tile under
            // the unit does not count, since blocking it would fail the check at once.
            var next = Math.Min(period.CurIndex + 2, period.EndIndex);
            tile = period.IsEnd ? default : _stage.Entities.GetBuffer<TilePatrolPathIndex>(unit).AsSpan()[next].Index;
            return !period.IsEnd && tile != FindTile();
        }
    }

    [Fact]
    public void Where_no_other_tile_is_free_it_stays()
    {
        // The map is two tiles high and centred on z 10, so it covers z from 8 to 12. Its top row
        // has its middle at 11, and the two free tiles lie at x 1 and 3, just where the units are
        // spawned.
        Lay(["..########", "##########"]);
        // Somebody else stands on the other one.
        Entity[] units = [Spawn(Walker, new(1, 0, 11)), Spawn(Walker, new(3, 0, 11))];
        _stage.Tick(2);
        Array.ForEach(units, unit => _stage.Set(unit, new AiStateComponent(AiStateType.Patrol)));
        _stage.Tick(60);
        Assert.Equal([new(1, 0, 11), new(3, 0, 11)], Array.ConvertAll(units, PlaceOf));
    }

    /// <summary>
    /// The corners belong to a Gate entity, and the walker only refers to it by its instance id.
    /// The gate therefore has to be spawned first, and the state is set last, when the unit already
    /// has its way.
    /// </summary>
    private Entity Patrol(AiPatrolComponentWrapper wrapper, bool closed, float3 at)
    {
        var path = new VertexPathData { ClosedLoop = closed, Vertices = Array.ConvertAll(Square, corner => (NativePathVertex)corner) };
        _kinds.Add(Gate, new EntityStaticWrapper(), new ActorEntityWrapper(),
            new VertexPathInternalComponentWrapper { Items = [new() { Path = path }] });
        AddWalker(wrapper);
        var way = new VertexPathRefComponent { RefEntity = new EntitySerialized(_stage.Node(Spawn(Gate, default))->Instance) };
        var unit = Spawn(Walker, at, way);
        _stage.Set(unit, new AiStateComponent(AiStateType.Patrol));
        return unit;
    }

    /// <summary>
    /// Registers the map and the walker but spawns only the map, in the middle of the yard. Tests
    /// spawn the walkers afterwards.
    /// </summary>
    private NativeTiledMap Lay(string[] sketch)
    {
        _kinds.Add(Tiles, new EntityStaticWrapper(), new ActorEntityWrapper(), new TiledMapWrapper { data = TileStage.Read(sketch) });
        AddWalker(new AiPatrolToTileComponentWrapper { MoveRest = 0.5f, RestVariate = 0.2f });
        return _stage.Get<TiledMap>(Spawn(Tiles, new(10, 0, 10))).Map;
    }

    private void AddWalker(IComponentWrapper patrol) => _kinds.Add(Walker, new EntityStaticWrapper(), new ActorEntityWrapper(),
        new MapMovementWrapper(), new PhysicsMovementWrapper { MaxAcceleration = 10_000, ResistanceFactor = 300, Options = 0 }, patrol);

    private Entity Spawn(int kind, float3 at, VertexPathRefComponent? way = null)
    {
        var request = _stage.World.EntitySystem.Spawner.Spawn(kind);
        request.Writer.Write(new Translation { Value = at });
        if (way is { } path)
            request.Writer.WriteRaw(path);
        request.Finish();
        // The request is only carried out by the tick, so the id can be turned into an entity no
        // earlier than this.
        _stage.Tick();
        return _stage.World.Values->Nodes.IdEntities[request.InstanceId];
    }

    private float3 PlaceOf(Entity entity) => _stage.Get<Translation>(entity).Value;
}
