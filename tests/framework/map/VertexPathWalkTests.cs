/*
 * Lets enemies walk along the paths of a gate in a small world and checks where they get to and
 * what their VertexPathRefComponent says. A test registers kinds with AddGate and AddEnemy, spawns
 * the gate first, and passes a reference made by To when it spawns the enemy. The initialize
 * system binds that reference to a native path, and the patrol, velocity and movement systems then
 * move the enemy tick by tick. Thirty ticks make a second, so at Speed an enemy walks 0.2 in each.
 * Spawn itself ticks once, which also moves those who are already there.
 */
using System.Text;
using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.Base;
using Framework.Combat;
using Framework.Map;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Map;

/// <summary>Enemies that walk along the paths of a gate.</summary>
public sealed unsafe class VertexPathWalkTests : IDisposable
{
    private const int Gate = 1001;
    private const int Enemy = 1002;
    private const int Path = 1003;
    private const float Speed = 6;

    /// <summary>A square with sides of 10.</summary>
    private static readonly float3[] Square = [new(0, 0, 0), new(10, 0, 0), new(10, 0, 10), new(0, 0, 10)];

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage = new(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 64 },
        new EntityVertexPathInitializeSystemWrapper(), new VertexPathPatrolSystemWrapper(), new VelocitySystemWrapper(),
        new PhysicsMovementSystemWrapper());

    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
    }

    [Theory]
    [InlineData(Speed, false, false, "123")]
    [InlineData(Speed, true, false, "123")]
    [InlineData(Speed, false, true, "1230123")]
    [InlineData(-Speed, false, false, "0")]
    [InlineData(-Speed, true, true, "0321032")]
    [InlineData(0.005f, false, true, "")]
    public void A_unit_walks_from_corner_to_corner(float speed, bool closed, bool loops, string corners)
    {
        AddGate(VertexPathType.StaticGlobal, new VertexPathData { ClosedLoop = closed, Vertices = Corners(Square) });
        AddEnemy(speed, loops);
        var gate = Spawn(Gate, default);
        var enemy = Spawn(Enemy, new(3, 0, 1), To(gate));

        var visited = "";
        // Twelve seconds are 72 units at full speed. From 3 along the first side, the corners come
        // at 7, 17, 27, 37, 47, 57 and 67, which gives 1230123; the next would come at 77. A loop
        // also walks the side from corner 3 back to 0 when the path isn't closed.
        for (var i = 0; i < 30 * 12; i++)
        {
            _stage.Tick();
            var near = Array.FindIndex(Square, corner => Mathematics.Length(PlaceOf(enemy) - corner) < 0.3f);
            // An enemy is near a corner for several ticks, so a corner counts once until another
            // one follows.
            if (near >= 0 && !visited.EndsWith((char)('0' + near)))
                visited += near;
        }

        Assert.Equal(corners, visited);
        var way = _stage.Get<VertexPathRefComponent>(enemy);
        // Only who doesn't loop reaches an end. The slowest case neither arrives nor gets
        // anywhere.
        Assert.Equal(!loops, way.Iterator.IsEnd);
        if (!loops)
        {
            // At the end this is the length of the three sides, also for those who began in the
            // middle or walked backwards, and a closed path doesn't add its fourth side.
            Assert.Equal(30, way.Moved);
            Assert.Equal(0, way.Remain);
        }
        // W holds the speed without its sign, so walking backwards also gives 6. It is 0 at the
        // end and for the enemy that is too slow to move.
        Assert.Equal(loops && corners != "" ? Speed : 0, _stage.Get<Velocity>(enemy).Value.W, 1e-3f);
    }

    /// <summary>Who reaches nobody from where he stands comes nearer than one who is fighting there.</summary>
    [Theory]
    [InlineData(6, false, 0.6f)]
    [InlineData(6, true, 2.1f)]
    [InlineData(1.5f, false, 0.6f)]
    [InlineData(1.5f, true, 1.5f)]
    public void Whoever_is_pushed_away_from_the_end_comes_back(float away, bool isFighting, float left)
    {
        AddGate(VertexPathType.StaticGlobal, new VertexPathData { Vertices = Corners(new(0, 0, 0), new(10, 0, 0)) });
        AddEnemy(Speed);
        var enemy = Spawn(Enemy, default, To(Spawn(Gate, default)));
        // Three seconds are enough for 18 units, so the enemy has reached the end at 10 before it
        // is pushed.
        _stage.Tick(30 * 3);
        _stage.Set(enemy, new Translation { Value = new(10, 0, away) });
        var statuses = new ActorStatusComponent();
        statuses.Set(ActorStatusType.Fighting, isFighting);
        _stage.Set(enemy, statuses);
        _stage.Tick(30 * 3);

        // Who isn't fighting comes back to within 0.6, and a fighter only to within 2.1. A fighter
        // at 1.5 is near enough already and stays where he is.
        Assert.InRange(Mathematics.Length(new float3(10, 0, 0) - PlaceOf(enemy)), left - 0.3f, left);
        Assert.Equal(0, _stage.Get<VertexPathRefComponent>(enemy).Remain);
    }

    [Fact]
    public void A_local_path_lies_around_its_owner_and_goes_with_it()
    {
        var line = new VertexPathData { Vertices = Corners(new(0, 0, 0), new(0, 0, 10)) };
        AddGate(VertexPathType.StaticLocal, line);
        AddEnemy(Speed);
        // Turned by 90 degrees the line runs along x, and with scale 2 it is 20 long in the world.
        var gate = Spawn(Gate, new(100, 0, 0), degrees: 90, scale: 2);
        var enemy = Spawn(Enemy, new(100, 0, 0), To(gate));
        _stage.Tick(30);

        // The enemy has walked for 30 ticks, and the length of its way stays the authored one.
        var way = _stage.Get<VertexPathRefComponent>(enemy);
        // The speed isn't scaled: 30 ticks give 6 units in the world.
        Assert.True(Mathematics.Length(new float3(106, 0, 0) - PlaceOf(enemy)) < 0.01f, $"{PlaceOf(enemy)}");
        Assert.Equal(10, way.Ref.Distance);
        Assert.Equal(10, way.Moved + way.Remain);
        // Moved is counted in authored units and is one tick behind the place: 29 steps of 0.2 are
        // 5.8, halved by the scale 2.9.
        Assert.Equal(2.9f, way.Moved, 1e-3f);
        // Placing the path around its gate must not change the authored points, which other owners
        // may share.
        Assert.Equal(new(0, 0, 10), line.Native.GetPoint(1));

        _stage.Node(gate)->SetDispose();
        _stage.Tick(2);
        // A local path belongs to its gate, so the reference has to be emptied when the gate goes.
        Assert.True(_stage.Get<VertexPathRefComponent>(enemy).Ref.Vertices.IsNull);
    }

    [Fact]
    public void Who_fights_stands_still_and_goes_on_along_his_way_afterwards()
    {
        AddGate(VertexPathType.StaticGlobal, new VertexPathData { Vertices = Corners(Square) });
        AddEnemy(Speed);
        var enemy = Spawn(Enemy, default, To(Spawn(Gate, default)));
        _stage.Tick(10);
        // The whole component is kept, so that afterwards the enemy gets back the state that it
        // had on its way.
        var patrol = _stage.Get<AiStateComponent>(enemy);
        _stage.Set(enemy, patrol with { State = AiStateType.Fighting });
        // Two ticks let the enemy come to a stop before its place is noted.
        _stage.Tick(2);
        var place = PlaceOf(enemy);
        _stage.Tick(10);
        Assert.Equal(place, PlaceOf(enemy));
        _stage.Set(enemy, patrol);
        _stage.Tick(10);
        Assert.True(PlaceOf(enemy).X > place.X + 1);
    }

    [Fact]
    public void Whatever_was_stored_a_reference_leads_to_the_path_of_its_owner_or_nowhere()
    {
        AddGate(VertexPathType.StaticGlobal, Line(1), Line(2), Line(3));
        AddEnemy(Speed);
        var gate = Spawn(Gate, default);
        // A path that belongs to nobody here. Each reference below is stored with it or without
        // any, and binding has to replace it with the path of the owner or with null.
        var foreign = new NativeVertexPath(VertexPathSpace.xyz, 9, false, new NativePathVertex[3]);

        // The singleton exists but has no paths, so there is nothing to bind to and an error is
        // logged.
        Assert.True(Bind(To(_stage.World.Singleton) with { Ref = foreign }).Ref.IsNull);
        Assert.Contains("doesn't exit or have none path component!", _stage.ReadError());
        Assert.True(Bind(new() { RefIndex = -1, Ref = foreign }).Ref.IsNull);

        var far = Bind(To(gate, 7) with { Ref = foreign, Iterator = new(99, 100, 0.5f) });
        Assert.EndsWith("Index3 out of count = 3", _stage.ReadError());
        // Index 7 is past the end, so the last of the three paths is taken. The stored iterator
        // doesn't belong to that path and is dropped.
        Assert.Equal(2, far.RefIndex);
        Assert.Equal(3, far.Ref.GetPoint(1).X);
        Assert.True(far.Iterator.IsNull);
        // With a valid index the progress survives: iterator and distance stay, and only the path
        // is replaced.
        var restored = Bind(To(gate, 1) with { Ref = foreign, Iterator = new(0, 1, 0.5f), Moved = 1 });
        Assert.Equal(1, restored.RefIndex);
        Assert.Equal(2, restored.Ref.GetPoint(1).X);
        Assert.False(restored.Iterator.IsNull);
        Assert.Equal(1, restored.Moved);
        var any = Bind(To(gate, -1));
        // With -1 one of the paths is chosen, whichever it is. Path i has the length i + 1, so the
        // end point tells whether index and path agree.
        Assert.Equal(any.RefIndex + 1, any.Ref.GetPoint(1).X);
        // Binding doesn't take over the foreign path, so the test has to free it.
        foreign.Dispose();

        static VertexPathData Line(int length) => new() { Vertices = Corners(default, new(length, 0, 0)) };

        VertexPathRefComponent Bind(VertexPathRefComponent stored) => _stage.Get<VertexPathRefComponent>(Spawn(Enemy, default, stored));
    }

    [Fact]
    public void Who_refers_to_a_walker_takes_his_way_from_there_even_when_the_gate_has_gone()
    {
        AddGate(VertexPathType.StaticGlobal, new VertexPathData { Vertices = Corners(Square) });
        AddEnemy(Speed);
        var gate = Spawn(Gate, default);
        var leader = Spawn(Enemy, default, To(gate));
        // A global path doesn't go with its gate, unlike a local one, so the leader can walk on.
        _stage.Node(gate)->SetDispose();
        _stage.Tick(60);

        var follower = Spawn(Enemy, PlaceOf(leader), To(leader));
        _stage.Node(leader)->SetDispose();
        _stage.Tick(90);
        // The leader had walked about 12 units. The follower goes on from there with 90 ticks,
        // another 18, and so comes to the end of the way at 30.
        Assert.InRange(Mathematics.Length(PlaceOf(follower) - Square[3]), 0, 0.3f);
    }

    [Fact]
    public void Those_who_stand_in_a_scene_take_the_way_that_it_shows_them()
    {
        AddGate(VertexPathType.StaticGlobal, new VertexPathData { Vertices = Corners(Square) });
        AddEnemy(Speed);
        var gate = new GameObject("gate").AddComponent<ActorProvider>();
        var enemy = new GameObject("enemy").AddComponent<ActorProvider>();
        enemy.GameObject.AddComponent<VertexPathRefModifier>().Target = new() { Entity = gate };
        (gate.Entity, enemy.Entity) = (EntityKinds.Reference(Gate), EntityKinds.Reference(Enemy));
        // The ids are given by hand before anything is created, because the enemy's reference is
        // written as an id.
        gate.AssignInstanceId(51);
        enemy.AssignInstanceId(52);

        using var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Persistent, _stage.World.Values->Serializers);
        // The enemy is created before the gate that it refers to. The reference must still be
        // resolved when both arrive in the same tick.
        enemy.Create(writer, _stage.World.EntitySystem.Spawner);
        gate.Create(writer, _stage.World.EntitySystem.Spawner);
        _stage.Tick();
        var way = _stage.Get<VertexPathRefComponent>(_stage.World.Values->Nodes.IdEntities[52]);
        Assert.Equal(0, way.RefIndex);
        Assert.Equal(4, way.Ref.NumPoints);
    }

    [Fact]
    public void Paths_are_authored_as_points_and_measured()
    {
        const string json = """
            { "$type": "VertexPathAsset", "data": { "Vertices": [[0, 0, 0], [0, 0, 3], { "Position": [4, 0, 3], "Normal": [1, 0, 0] }] } }
            """;
        var asset = new RecordReader(new NoAssets()).ReadAsset(AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "way.json"));
        var path = ((VertexPathAsset)Lifetime.Instantiate(asset)).data;
        path.SetKey(Path);
        // The lookup answers with the id under which the path is registered, so "way" in the kind
        // below leads to it. Both have to be in place before the kind is added.
        ConfigAssetIds.Find = _ => Path;
        Framework.Assets.ConfigsManager.Instance.Update(path, false);
        var kind = _kinds.Add(Gate, new EntityStaticWrapper(), new VertexPathComponentWrapper { Items = [new() { Path = new("way") }] });

        var paths = _stage.Entities.GetBuffer<VertexPathComponent>(Spawn(Gate, default));
        // The gate uses the vertices of the asset itself and not a copy, so the pointers are the
        // same.
        Assert.Equal(path.Native.Vertices.GetIntPtr, Assert.Single(paths.AsSpan().ToArray()).Value.Vertices.GetIntPtr);
        Assert.Equal(7, path.Native.Distance);
        // Time is the share of the length: the sides are 3 and 4 long, so the middle point is at 3
        // of 7. A vertex given only as three numbers gets the normal that points up.
        Assert.Equal(3 / 7f, path.Vertices[1].Time);
        Assert.Equal(1, path.Vertices[2].Time);
        Assert.Equal(float3.UnitY, path.Vertices[1].Normal);
        Assert.Equal(float3.UnitX, path.Vertices[2].Normal);
    }

    [Fact]
    public void Walking_leaves_no_garbage()
    {
        AddGate(VertexPathType.StaticLocal, new VertexPathData { Vertices = Corners(Square) });
        AddEnemy(Speed, loops: true);
        var gate = Spawn(Gate, default);
        for (var i = 0; i < 20; i++)
            Spawn(Enemy, new(i, 0, 0), To(gate));
        // The first ticks may allocate what is kept afterwards, so they run before the measured
        // ones.
        _stage.Tick(10);
        Garbage.AssertNone(() => _stage.Tick(10));
    }

    private static NativePathVertex[] Corners(params float3[] points) => Array.ConvertAll(points, point => (NativePathVertex)point);

    private void AddGate(VertexPathType type, params VertexPathData[] paths) => _kinds.Add(
        Gate, new EntityStaticWrapper(), new ActorEntityWrapper(), new VertexPathInternalComponentWrapper
        {
            Items = [.. paths.Select(path => new VertexPathInternalComponentWrapper.PathItem { Type = type, Path = path })],
        });

    /// <summary>
    /// The very high acceleration lets an enemy reach its speed almost at once, so the tests can
    /// work out places from ticks.
    /// </summary>
    private void AddEnemy(float speed, bool loops = false) => _kinds.Add(Enemy, new EntityStaticWrapper(), new ActorEntityWrapper(),
        new PhysicsMovementWrapper { MaxAcceleration = 10_000, ResistanceFactor = 300, Options = 0 }, new AiStateWrapper(),
        new VertexPathPatrolWrapper { Speed = speed, Options = loops ? VertexPathPatrolOptions.Loopable : 0 });

    /// <summary>
    /// Refers to the owner by its instance id, as stored data does; the entity is looked up only
    /// when the reference is bound.
    /// </summary>
    private VertexPathRefComponent To(Entity owner, int index = 0) =>
        new() { RefEntity = new EntitySerialized(_stage.Node(owner)->Instance), RefIndex = index };

    /// <summary>
    /// Everything has to be written before Finish, which ends the request. The entity can be looked
    /// up by its instance id only after the tick.
    /// </summary>
    private Entity Spawn(int kind, float3 place, VertexPathRefComponent? way = null, float degrees = 0, float scale = 1)
    {
        var request = _stage.World.EntitySystem.Spawner.Spawn(kind);
        request.Writer.Write(new Translation { Value = place });
        request.Writer.Write(new Rotation { Value = Mathematics.FromEuler(new(0, degrees, 0)) });
        request.Writer.Write(new Scale { Value = scale });
        if (way is { } path)
            request.Writer.WriteRaw(path);
        request.Finish();
        _stage.Tick();
        Assert.True(_stage.World.Values->Nodes.TryGet(new EntitySerialized(request.InstanceId), out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    private float3 PlaceOf(Entity entity) => _stage.Get<Translation>(entity).Value;
}
