/*
 * Builds kinds of entities from component wrappers, spawns them into a fight without waves and
 * checks how they move, touch and shoot. Add and Skill register the data and return its key;
 * Request asks for an entity of that key, and Spawn also waits a tick and looks the entity up.
 * Contacts are observed through child skills made by Ear, which append a number to an
 * EntityCustomData buffer that Notes reads back. The tests share these helpers and the field with
 * the fight, which Dispose checks for errors at the end.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Actions;
using Framework.Assets;
using Framework.Combat;
using Framework.Map;
using Framework.World;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

/// <summary>Kinds of shots, fields and squads that are made for these tests, in a running fight.</summary>
public sealed unsafe class ShotAndSquadTests : IDisposable
{
    private const int Runner = 3001, BoltTower = 2001, Bastion = 3800;
    private const float Height = 20;

    /// <summary>
    /// Stored as plain numbers in EntityCustomData and cast back in Notes, so both sides depend on
    /// these values.
    /// </summary>
    private enum Contact { Enters = 1, Lasts, Ends }

    /// <summary>
    /// xUnit makes a new instance of the class for each test, so no test sees the entities of
    /// another.
    /// </summary>
    private readonly Fight _fight = Fight.WithoutWaves("1-1");

    private int Frame => _fight.World.Time.Frame;

    public void Dispose()
    {
        // Runs after each test, so an error in the fight fails it although the test itself does
        // not ask.
        Assert.Empty(_fight.Errors);
        _fight.Dispose();
    }

    [Fact]
    public void A_squad_of_six_keeps_its_formation_round_the_corner_of_a_way()
    {
        // The same object goes into the leader's data and later tells the test where the seats
        // are.
        var layout = new CommonFormationWrapper { Coordinate = FormationCoordinate.Local };
        var gate = _fight.Find<VertexPathComponent>();
        var start = _fight.Ground.IndexCenter(new(3, 8));
        var leader = Add(Mover(4), new AiStateWrapper(), new VertexPathPatrolWrapper { Speed = 3 }, new GroupFormationWrapper(), layout);
        var squad = Spawn(leader, start, writer => writer.WriteRaw(new VertexPathRefComponent { RefEntity = gate }));
        // The members may go 6 while the leader walks at 3, so they can catch up after the corner.
        var kind = Add(Mover(6), new GroupFormationOccupierWrapper(), new GroupFormationFollowerWrapper(),
            new PhysicsBodyCylinderWrapper { Diameter = 0.4f, Features = PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Obstacle });
        // Members are made in the order of the seats, and the checks below rely on index i meaning
        // the same in both lists. Each Spawn takes a tick, so they come in one after another.
        var members = layout.formations.ConvertAll(seat => Spawn(kind, start + seat.Offset, group: squad));

        // Along x, and behind the corner along z.
        foreach (var (way, isThere) in new (float3, Func<float3, bool>)[]
            { (new(1, 0, 0), place => place.X > Tile(6, 8).X), (new(0, 0, -1), place => place.Z < Tile(7, 4).Z) })
        {
            foreach (var _ in Waiting.Until("The squad", () => isThere(Place(squad))))
            {
                Tick();
                // Compares each pair once in every tick. 0.4 is the diameter of a body, so a
                // smaller distance would mean that two overlap.
                for (var i = 0; i < members.Count; i++)
                    Assert.All(members.Take(i), other => Assert.True(float3.Distance(Place(other), Place(members[i])) > 0.4f));
            }
            Assert.Equal(way, Round(_fight.Get<Velocity>(squad).Value));
            // All are as far behind their seats, since they go as fast as these.
            var behind = Place(members[0]) - Place(squad);
            Assert.InRange(behind.Length(), 0, 2);
            var turn = _fight.Get<Rotation>(squad).Value;
            for (var i = 0; i < members.Count; i++)
            {
                // Offsets are relative to the leader, so they are turned with it before the common
                // lag is added. Without the turn the check would fail behind the corner.
                var seat = Place(squad) + Mathematics.Rotate(turn, layout.formations[i].Offset);
                Assert.InRange(float3.Distance(seat + behind, Place(members[i])), 0, 0.5f);
            }
        }

        float3 Tile(int x, int y) => _fight.Ground.IndexCenter(new(x, y));
    }

    [Fact]
    public void Each_shot_hits_on_its_own_way()
    {
        var body = new PhysicsBodyCylinderWrapper { Height = 2 };
        var enemy = Add(Mover(10), body);
        var sphere = new PhysicsTriggerSphereWrapper { CrispNum = 1 };

        var straight = (Target: Spawn(enemy, new(0, Height, 8)),
            Shot: Shoot(new(0, Height + 1, 0), new(0, 0, 1, 20), default, Mover(100), sphere));

        // The shot sets out along -x while its target walks along +x, so only steering can bring
        // it there. Its limit of 9 is above the walker's 4.
        var walker = Spawn(enemy, new(30, Height, 8), writer => writer.Write(new Velocity(new(1, 0, 0, 4))));
        var homing = (Target: walker, Shot: Shoot(new(30, Height + 1, 0), new(-1, 0, 0, 5), walker, Mover(9), new TargetTraceWrapper(),
            new TargetTriggerWrapper()));

        // Thrown at 45 degrees it comes down to the same height after 14.7 units.
        var ballistic = (Target: Spawn(enemy, new(60, Height, 14.7f)), Shot: Shoot(new(60, Height + 1, 0),
            new(Mathematics.Normalise(new float3(0, 1, 1)), 12), default, Mover(100, MovementOptions.ReceiveGravity), sphere));

        // The bouncing shot would pass the enemy, 10 to the side and 10 ahead, and comes back from the wall.
        var wall = Add(new PhysicsBodyBoxWrapper { Size = new(0.5f, 4, 30), Features = PhysicsBodyFeatures.Reflective });
        // The wall is 0.5 thick around x = 100.25, so its near face is at 100. From (90, 0) in x
        // and z the shot gets there at z = 10, turns back in x and reaches (98, 12), where the
        // enemy stands.
        Spawn(wall, new(100.25f, Height - 1, 6));
        var bouncing = (Target: Spawn(enemy, new(98, Height, 12)), Shot: Shoot(new(90, Height + 1, 0),
            new(Mathematics.Normalise(new float3(1, 0, 1)), 15), default, Mover(100), new PhysicsReflectionWrapper { MaxReflection = 2 },
            sphere));

        var highest = 0f;
        var bounces = 0;
        // All four shots fly at the same time. The targets are only awaited in turn, so one that
        // was struck during an earlier wait passes at once.
        foreach (var (target, shot) in new[] { straight, homing, ballistic, bouncing })
        {
            for (var ticks = 0; _fight.World.EntityManager.GetBuffer<EntityCustomData>(target).Length == 0; ticks++)
            {
                Assert.InRange(ticks, 0, 150);
                // A shot can be gone before the last target is struck, so its components are read
                // only while it exists.
                if (_fight.World.EntityManager.Exists(ballistic.Shot))
                    highest = Math.Max(highest, Place(ballistic.Shot).Y - Height - 1);
                if (_fight.World.EntityManager.Exists(bouncing.Shot))
                    bounces = _fight.Get<PhysicsReflectionCounter>(bouncing.Shot).ReflectionNum;
                Tick();
            }
            Assert.Equal([Contact.Enters], Notes(target));
        }
        Assert.Equal(1, bounces);
        // At 45 degrees a speed of 12 has 8.49 upwards, which gives 72 / (2 × 9.81) = 3.67 above
        // the start.
        Assert.Equal(3.67f, highest, 0.3f);
    }

    [Fact]
    public void Skills_hear_a_contact_begin_go_on_and_end()
    {
        EntityNestedSubData[] ears =
        [
            Ear(Contact.Enters, EntityEventMask.ON_COLLISION_ENTER),
            Ear(Contact.Lasts, EntityEventMask.ON_COLLISION_UPDATE),
            Ear(Contact.Ends, EntityEventMask.ON_COLLISION_EXIT),
        ];
        // The ears are children of the zone and listen to their parent, so the notes are about the
        // zone's contacts.
        var zone = Spawn(Add(ears, new PhysicsTriggerSphereWrapper { Diameter = 2 }), new(0, Height, 0));
        var kind = Add(Mover(100), new PhysicsBodySphereWrapper());
        var ticks = new List<string>();

        // The quick one goes 2 units in a tick, and touches from -1.5 to 1.5.
        var quick = Spawn(kind, new(-9.5f, Height, 0), writer => writer.Write(new Velocity(new(1, 0, 0, 60))));
        foreach (var _ in Waiting.Until("The end of its way", () => Place(quick).X >= 7))
            Listen();
        Assert.Equal("Lasts, Enters Lasts, Lasts Ends", string.Join(", ", ticks));

        ticks.Clear();
        var stays = Spawn(kind, new(0, Height, 0));
        Listen();
        Listen();
        // Takes the sphere away in the middle of the contact, without letting it leave the zone.
        _fight.World.Values->Nodes[stays]->SetDispose();
        for (var i = 0; i < 4; i++)
            Listen();
        // Nobody is there any more for the end of the contact.
        Assert.Equal("Lasts, Enters Lasts", string.Join(", ", ticks));
        // The contact itself must be gone too, not only the notes about it.
        Assert.Equal(0, _fight.World.EntityManager.GetBuffer<CollisionEvent>(zone).Length);

        void Listen()
        {
            Tick();
            var notes = Notes(zone);
            // Emptied after each tick, so that an entry in ticks holds the notes of one tick only.
            // Ticks without notes add no entry.
            _fight.World.EntityManager.GetBuffer<EntityCustomData>(zone).Clear();
            if (notes.Length > 0)
                ticks.Add(string.Join(" ", notes));
        }
    }

    [Fact]
    public void A_field_throws_runners_back_until_it_ends_and_the_end_of_the_fight_stops_them()
    {
        var gate = _fight.Find<VertexPathComponent>();
        var start = _fight.Ground.IndexCenter(new(3, 8));
        var near = _fight.Spawn(Runner, start, gate).Entity;
        // Stands where the near runner starts but is given no camp here, so the field's filter for
        // CampB should pass it over. It may not move at all.
        var friend = Spawn(Add(Mover(10)), start);
        var far = _fight.Spawn(Runner, start - new float3(6, 0, 0), gate).Entity;
        // Read after all three have come in, because the runners already walk during the ticks
        // that Spawn takes. The field is placed from this value: the near runner is 2 away from it
        // and the far one about 8, with a range up to 5.
        var before = (near: Place(near).X, far: Place(far).X);
        // The field lies ahead of the near runner and leaves the far one alone. Both walk towards it.
        Spawn(Add(new EntityStaticWrapper { LifeTime = 0.5f }, new MagneticFieldWrapper
        {
            Filters = [new EntityCampFilterSegment { Value = EntityCampFilterRelative.CampB }],
            Acceleration = new(300),
            Range = new(0, 5),
        }), new(before.near + 2, 0, start.Z), writer => writer.Write(new EntityClassify(EntityCamp.CampA)));
        // Shorter than the field's life of 0.5 seconds, so it still acts when the places are
        // compared. The 4 seconds further down go well past its end.
        _fight.Play(0.4f);
        Assert.InRange(Place(near).X, before.near - 5, before.near - 0.3f);
        Assert.True(Place(far).X > before.far + 0.3f);
        Assert.Equal(start, Place(friend));

        _fight.Play(4);
        Assert.True(Place(near).X > before.near + 3);
        _fight.SetHp(_fight.Units.Find(unit => unit.Kind == Bastion), 0);
        _fight.PlayUntil(() => _fight.Status == CombatStatus.End, 10);
        // One tick more after the end of the fight, before the places are taken that must then
        // stay exactly the same.
        Tick();
        var stood = (Place(near), Place(far));
        _fight.Play(1);
        Assert.Equal(stood, (Place(near), Place(far)));
    }

    [Fact]
    public void A_full_fight_leaves_nothing_to_the_garbage_collector()
    {
        _fight.Mute();
        // Each fighter gets five skills more. One of a tower's shoots every other tick.
        var idle = Skill(
            new SkillSetBlackboardAction { Index = new(RoutineScope.LauncherProperty, 0), Value = 1 }, EntityEventMask.ON_TIMER, 0.5f);
        var rivets = new SkillGroupActionRefWrapper { Asset = new("3a7a74d9d5d5435daf70c7e6856811bd") };
        var shooting = Skill(rivets, EntityEventMask.ON_COLLISION_UPDATE, 0.07f, NativeTrackBelongType.Target);
        var heart = _fight.Units.Find(unit => unit.Kind == Bastion).Place;
        // OrderBy reads the whole list of free tiles before the first tower is built, so building
        // does not disturb the choice. ToList builds the towers now and gives a list to which the
        // runners can be added.
        var fighters = FreeFields().OrderBy(tile => float3.Distance(_fight.Ground.IndexCenter(tile), heart)).Take(19)
            .Select(tile => _fight.Build(BoltTower, tile)).ToList();
        var gate = _fight.Find<VertexPathComponent>();
        for (var i = 0; i < 100; i++)
        {
            // Spreads the runners over columns 1 to 6 of row 8; number 7 comes to column 2, for
            // example.
            fighters.Add(_fight.Spawn(Runner, _fight.Ground.IndexCenter(new(1 + i % 6, 8)), gate));
            _fight.Heal(Runner);
        }
        foreach (var fighter in fighters)
        {
            // Request does not wait for a tick as Spawn does, so the 595 skills of 119 fighters
            // are all asked for without playing in between.
            for (var i = 0; i < 5; i++)
                Request(fighter.Kind == BoltTower && i == 0 ? shooting : idle, parent: fighter.Entity);
        }

        // The bastion's hit points are written on the screen, and each number's text is made once.
        for (var number = 0; number < 10_000; number++)
            Digits.Of(number);

        // Whatever is shown for the first time makes room for itself, here and there for minutes. What is left in each second never rests.
        var quiet = 0;
        for (var second = 0; quiet < 10; second++)
        {
            Assert.InRange(second, 0, 240);
            var garbage = 0L;
            for (var part = 0; part < 10; part++)
            {
                // Nobody falls, so that in the end all enemies stand around the bastion.
                _fight.Heal(Runner, BoltTower, Bastion);
                garbage += Garbage.Of(() => _fight.Play(0.1f));
            }
            // Any garbage sets the count back to 0, and the first 60 seconds do not count at all.
            // Ten quiet seconds in a row are needed, so the loop ends after second 69 at the
            // earliest.
            quiet = garbage > 0 || second < 60 ? 0 : quiet + 1;
        }
        // Shows that the load was still there in the quiet seconds: 19 towers, 100 runners and the
        // bastion make 120 units. Without these checks an emptied fight would pass as well.
        Assert.InRange(_fight.Units.Count, 115, 125);
        Assert.InRange(Count<TargetTrace>(), 50, 70);
        Assert.InRange(Count<RoutineLauncher>(), 800, 900);

        int Count<T>() where T : unmanaged => _fight.World.EntityManager.GetQuery(new QueryDescription().All<T>()).Count;
    }

    private List<int2> FreeFields()
    {
        var (ground, free) = (_fight.Ground, new List<int2>());
        for (var x = 0; x < ground.Cells.x; x++)
        {
            for (var y = 0; y < ground.Cells.y; y++)
            {
                var tile = ground[new int2(x, y)];
                // A tile qualifies only if its layer is Field and nobody occupies it, so the
                // result holds just for the moment of the call.
                if (tile->Layer == TileLayer.Field && tile->Occupied.IsNull)
                    free.Add(new(x, y));
            }
        }
        return free;
    }

    /// <summary>
    /// Copies the buffer into an array, which LINQ needs in place of a span, so the result outlasts
    /// a later Clear of the buffer.
    /// </summary>
    private Contact[] Notes(Entity entity) =>
        [.. _fight.World.EntityManager.GetBuffer<EntityCustomData>(entity).AsSpan().ToArray().Select(note => (Contact)note.Value)];

    /// <summary>A shot that notes on whom it strikes.</summary>
    private Entity Shoot(float3 from, float4 velocity, Entity target, params IComponentWrapper[] wrappers) =>
        Spawn(Add([Ear(Contact.Enters, EntityEventMask.ON_COLLISION_ENTER, NativeTrackBelongType.Target)], wrappers), from, writer =>
        {
            // X, Y and Z are the direction and W is the speed, so (0, 0, 1, 20) flies along z at
            // 20.
            writer.Write(new Velocity(velocity));
            // Written for each shot, with an empty entity for those that only fly ahead. The
            // homing shot finds its target here.
            writer.WriteRaw(new EntityTarget(new EntitySerialized(target)));
        });

    /// <summary>A skill that makes a note of each contact of its parent.</summary>
    private static EntityNestedSubData Ear(Contact note, EntityEventMask events, NativeTrackBelongType on = NativeTrackBelongType.Master)
    {
        // The last argument decides whose buffer gets the note. With Master it is the parent's, as
        // for the zone; with Target it is that of the one who was struck, so the note can still be
        // read when the shot is gone.
        var skill = Skill(new SkillAddEntityCustomDataAction { Value = (int)note }, events, 1 / 30f, on);
        // Skill has already registered the data, so it can be read back by its key and put into
        // the parent as a child.
        return new() { Asset = new() { data = ConfigsManager.Instance.Read<EntityData>(skill)! } };
    }

    private static int Skill(IAction action, EntityEventMask events, float timer, NativeTrackBelongType on = NativeTrackBelongType.Master)
    {
        var track = new NativeActionSequence { Apply2 = on, Actions = [action] };
        var skill = new EntityData
        {
            components =
            [
                new EntityStaticWrapper(), new EntityNumberWrapper(),
                new LauncherWrapper { data = new() { Action = { Actions = [track] } } },
                new LauncherEventListenerWrapper { Listen = EventSourcesType.Parent, Events = events, Timer = timer },
            ],
        };
        // Must come before the key is handed out, since callers read or spawn the skill by that
        // key.
        ConfigsManager.Instance.AddNested(skill);
        return skill.Key;
    }

    /// <summary>
    /// Leaves out W, the speed, so that only the direction is compared: (0.98, 0, -0.1, 3) becomes
    /// (1, 0, 0).
    /// </summary>
    private static float3 Round(float4 v) => new(MathF.Round(v.X), MathF.Round(v.Y), MathF.Round(v.Z));

    /// <summary>
    /// With an acceleration of 1000 an actor reaches a speed of 20 in 0.02 seconds, which is less
    /// than a tick, so starting up hardly affects the distances.
    /// </summary>
    private static PhysicsMovementWrapper Mover(float speed, MovementOptions options = 0) =>
        new() { MaxSpeed = speed, MaxAcceleration = 1000, Options = options };

    private float3 Place(Entity entity) => _fight.Get<Translation>(entity).Value;

    private void Tick()
    {
        var last = Frame;
        // Waits for the frame number to grow instead of playing a fixed time, and for 1 second at
        // most.
        _fight.PlayUntil(() => Frame > last, 1);
    }

    /// <summary>Makes a kind of actors with this besides.</summary>
    private static int Add(params IComponentWrapper[] wrappers) => Add([], wrappers);

    private static int Add(EntityNestedSubData[] children, params IComponentWrapper[] wrappers)
    {
        IComponentWrapper[] common = [new EntityStaticWrapper(), new ActorEntityWrapper { RotateSpeed = 3600 }];
        // Compares by type, so a wrapper from the caller replaces the common one. The field's
        // EntityStaticWrapper with its LifeTime is kept, for example, and no second one is added.
        var missing = common.ExceptBy(wrappers.Select(one => one.GetType()), one => one.GetType());
        var data = new EntityData { components = [.. missing, .. wrappers] };
        data.NestedChildren = [.. children];
        ConfigsManager.Instance.AddNested(data);
        return data.Key;
    }

    private Entity Spawn(int kind, float3 place, Action<EntitySnapWriter>? write = null, Entity group = default)
    {
        var instance = Request(kind, place, write, group);
        // The entity comes in only with the next tick, so the lookup by instance number has to
        // wait for it. Callers can then read its components at once.
        Tick();
        return _fight.World.Values->Nodes.IdEntities[instance];
    }

    /// <summary>Lets somebody come in the next tick.</summary>
    private int Request(
        int kind, float3 place = default, Action<EntitySnapWriter>? write = null, Entity group = default, Entity parent = default)
    {
        var request = _fight.World.Values->Spawner.Spawn(kind, parent, group);
        request.Writer.Write(new Translation { Value = place });
        // The caller's components are written after the place and before Finish, which closes the
        // request.
        write?.Invoke(request.Writer);
        request.Finish();
        // Only a number, as the entity does not exist yet; Spawn turns it into the entity after a
        // tick.
        return request.InstanceId;
    }
}
