/*
 * Tests how a group hands out the seats of its formation, where these seats lie and how members
 * walk or jump to them. Each test adds kinds of entities to a shooting range, spawns a squad and
 * then members with that squad as their group, and runs ticks before it looks, since seats and
 * places are worked out there. Seat reads which seat a member holds, and Look puts its place and
 * heading into one short string. Two tests go deeper: one drives the search for free places
 * without a world, and one calls skills through a routine stage laid over the same range.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Actions;
using Framework.Combat;
using Framework.Tests.Actions;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>Groups whose members have seats, the places of these, and those who follow them.</summary>
public sealed unsafe class FormationTests : IDisposable
{
    private static readonly CommonFormationWrapper Local = new() { Coordinate = FormationCoordinate.Local };

    private readonly ShootingRange _range = new();

    public void Dispose() => _range.Dispose();

    [Fact]
    public void A_squad_of_six_keeps_its_formation_round_a_corner()
    {
        const float speed = 4;
        // The squad and its members start at the same seats they are meant to keep, so the test
        // sees how they hold the formation and not how they first gather.
        var squad = _range.Spawn(_range.Add(ShootingRange.Mover(), new GroupFormationWrapper(), Local), new(3, 0, 3));
        var kind = Member(FollowType.NaturalFollow, new PhysicsBodyCylinderWrapper
        {
            Diameter = 0.4f,
            Features = PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Obstacle,
        });
        var members = Local.formations.Select(seat => _range.Spawn(kind, new float3(3, 0, 3) + seat.Offset, group: squad)).ToArray();

        // The squad goes along z first and then turns off along x, which turns a formation with
        // local coordinates by 90 degrees.
        foreach (var direction in new float3[] { new(0, 0, 1), new(1, 0, 0) })
        {
            for (var i = 0; i < 150; i++)
            {
                _range.Stage.Move(squad, direction, speed);
                _range.Stage.Tick();
                // Skip(k + 1) pairs each member only with those after it, which gives 15 pairs for
                // six. Centres that are more than one diameter of 0.4 apart mean that no two
                // bodies overlap.
                foreach (var (one, other) in members.SelectMany((one, k) => members.Skip(k + 1).Select(other => (one, other))))
                    Assert.True(Mathematics.Length(_range.Place(one) - _range.Place(other)) > 0.4f, $"Two meet in frame {i}.");
            }
            // All are as far behind their seats, since they go as fast as these.
            var behind = _range.Place(squad) - _range.Place(members[0]);
            Assert.InRange(Mathematics.Length(behind), 1, 2);
            // The yaw is 0 for the way along z and 90 for the way along x, the same turn that the
            // local seats have made with their squad.
            var look = CombatUtility.Yaw2Quaternion(direction.X * 90);
            for (var i = 0; i < members.Length; i++)
            {
                var seat = _range.Place(squad) + Mathematics.Rotate(look, Local.formations[i].Offset);
                Assert.InRange(Mathematics.Length(seat - behind - _range.Place(members[i])), 0, 0.4f);
            }
        }
    }

    [Theory]
    [InlineData(FollowType.NaturalFollow, 0.3f, 0)]
    [InlineData(FollowType.NaturalFollow, 0.75f, 1)]
    [InlineData(FollowType.Predict, 3, 3)]
    public void A_member_hurries_when_it_is_behind(FollowType type, float behind, float speed)
    {
        // The velocity holds a direction in its first three parts and the speed in W, so this
        // squad goes along z at 2.
        var squad = _range.Spawn(_range.Add(ShootingRange.Mover(), new GroupFormationWrapper(), Local), velocity: new(0, 0, 1, 2));
        var member = _range.Spawn(Member(type), group: squad);
        _range.Stage.Tick();
        // The formation stays behind until its group has gone a third of a unit.
        _range.Stage.Set(squad, new Translation { Value = new(0, 0, 50) });
        // The member is put 9 units up as well. The expected direction is flat and the expected
        // speeds fit the distance along z alone, so height must not count.
        _range.Stage.Set(member, new Translation { Value = new(0, 9, 50 - behind) });
        _range.Stage.Tick();
        var intent = _range.Stage.Get<MotionSteering>(member);
        Assert.Equal(_range.Frame, intent.RunTime);
        Assert.Equal(MotionInstructor.Ai, intent.RunInstructor);
        Assert.Equal(speed, intent.Running.W, 0.0001f);
        // A member that has no need to hurry gets a zero direction together with its zero speed.
        Assert.Equal(speed > 0 ? new(0, 0, 1) : default, new float3(intent.Running.X, intent.Running.Y, intent.Running.Z));
    }

    [Fact]
    public void Seats_follow_a_group_that_has_gone_far_enough()
    {
        // The rotation of 90 degrees turns the offset (0, 0, 5) into (5, 0, 0), and the position
        // lifts it to (5, 1, 0). The headings add up: 90 of the formation and 45 of the seat make
        // 135.
        var squad = _range.Spawn(_range.Add(new GroupFormationWrapper(), new CommonFormationWrapper
        {
            Coordinate = FormationCoordinate.Local,
            Position = new(0, 1, 0),
            Rotation = new(0, 90, 0),
            formations = [new() { Offset = new(0, 0, 5), Rotated = new(0, 45, 0) }],
        }));
        // It starts well away from its seat, so the first look also shows that an instant follower
        // arrives within one tick.
        var member = _range.Spawn(Member(FollowType.Instant), new(9, 9, 9), group: squad);

        Assert.Equal("(5 1 0) 135", After(move: 0));
        Assert.Equal("(5 1 0) 135", After(move: 0.3f));
        // The last step is only 0.05, from 0.3 to 0.35. The formation moves all the same, because
        // the distance counts from where it last settled, not from the frame before.
        Assert.Equal("(5 1 0.35) 135", After(move: 0.35f));

        // The move is an absolute place on the z axis, not a step added to the last one.
        string After(float move)
        {
            _range.Stage.Set(squad, new Translation { Value = new(0, 0, move) });
            _range.Stage.Tick();
            return Look(member);
        }
    }

    [Fact]
    public void A_formation_in_the_world_stays_there_and_who_has_no_place_in_it_stays_too()
    {
        // No coordinate is set here, so the formation lies at (10, 0, 10) though its squad stands
        // at the origin. Its one seat is then at (11, 0, 10), and the second member finds no place
        // and stays at (2, 0, 0).
        var squad = _range.Spawn(_range.Add(ShootingRange.Mover(), new GroupFormationWrapper(), new CommonFormationWrapper
        {
            Position = new(10, 0, 10),
            formations = [new() { Offset = new(1, 0, 0) }],
        }));
        var kind = Member(FollowType.Instant);
        var members = new[] { 1, 2 }.Select(i => _range.Spawn(kind, new(i, 0, 0), group: squad)).ToArray();
        _range.Stage.Tick(2);
        Assert.Equal(["(11 0 10) 0", "(2 0 0) 0"], members.Select(Look));
    }

    [Fact]
    public void Seats_keep_away_from_walls_and_from_each_other()
    {
        var pillar = new PhysicsBodyCylinderWrapper { Diameter = 2, Features = PhysicsBodyFeatures.Static };
        _range.Spawn(_range.Add(pillar), new(0, 0, 20));
        var squad = _range.Spawn(_range.Add(new GroupFormationWrapper(), new CommonFormationWrapper
        {
            formations = [new(), new() { Offset = new(1.2f, 0, 0) }, new() { Offset = new(0, 0, 20) }],
        }));
        // The bodies of the members have no features, so what moves them apart is the choice of
        // their seats and not avoidance between bodies.
        var kind = Member(FollowType.Instant, new PhysicsBodyCylinderWrapper { Features = 0 });
        var members = new[] { 1, 2, 3 }.Select(_ => _range.Spawn(kind, group: squad)).ToArray();
        _range.Stage.Tick(2);
        // The second is 1.2 away and needs 1.5; the third has to leave the pillar and goes to the second ring.
        Assert.Equal(["(0 0 0) 0", "(1.2 0 1) 0", "(0 0 22.25) 0"], members.Select(Look));

        // A pillar now stands on the first seat, which was good until then, so seats have to be
        // checked again after they have been found.
        _range.Spawn(_range.Add(pillar), default);
        _range.Stage.Tick(2);
        Assert.True(Mathematics.Length(_range.Place(members[0])) >= 2);
    }

    [Fact]
    public void The_search_goes_round_in_widening_rings()
    {
        // The system is used as a bare value without a world, so the test has to create the list
        // it fills, and dispose of it after copying the offsets.
        var system = default(CommonFormationSystem);
        system.Search = new(1, Engine.Memory.AllocatorKind.Persistent);
        for (var round = 0; round < 8; round++)
            system.GenerateRoundSearch(round, 1.5f, 1.6f);
        var offsets = system.Search.AsArray().AsSpan().ToArray();
        system.Search.Dispose();
        // Offsets of one ring differ slightly in length, so these are rounded before they are
        // grouped. The counts are the whole part of 1.6 to the power of round + 1: 1.6 gives 1,
        // 2.56 gives 2, 4.096 gives 4, and so on up to 42.
        Assert.Equal([1, 2, 4, 6, 10, 16, 26, 42], offsets.CountBy(offset => MathF.Round(offset.Length(), 3)).Select(ring => ring.Value));
        // Three offsets belong to the first two rounds, so index 4 is the second one of round 2,
        // whose radius is 1.5 squared, or 2.25.
        MotionStage.Near(new(2.25f, 0, 0), offsets[4]);
    }

    [Fact]
    public void Members_get_seats_as_long_as_there_are_some_and_give_them_back()
    {
        var squad = _range.Spawn(_range.Add(new GroupFormationWrapper { Capacity = 3 }, Local));
        var kind = Member(FollowType.NaturalFollow);
        var members = Enumerable.Range(0, 4).Select(_ => _range.Spawn(kind, group: squad)).ToList();
        // Seats go out in order of arrival, and -1 stands for none once the capacity of 3 is used
        // up.
        Assert.Equal([0, 1, 2, -1], members.Select(Seat));

        _range.Stage.Node(members[0])->SetDispose();
        members.RemoveAt(0);
        // Giving back a seat takes some ticks after the disposal; a newcomer spawned at once could
        // find the group still full.
        _range.Stage.Tick(3);
        members.Add(_range.Spawn(kind, group: squad));
        _range.Stage.Tick();
        // Those behind the gap have moved up from 1 and 2 to 0 and 1, which frees seat 2 for the
        // newcomer. The member that was refused at first still has none.
        Assert.Equal([0, 1, -1, 2], members.Select(Seat));
        // Nobody's member, and one of a group without a formation.
        Assert.Equal(-1, Seat(_range.Spawn(kind)));
        Assert.Equal(-1, Seat(_range.Spawn(kind, group: members[0])));
    }

    [Fact]
    public void Nobody_keeps_the_formation_of_a_group_that_is_gone()
    {
        var squad = _range.Spawn(_range.Add(new GroupFormationWrapper(), Local));
        // Followers would notice it by themselves.
        var kind = _range.Add(new GroupFormationOccupierWrapper());
        var members = Enumerable.Range(0, 3).Select(_ => _range.Spawn(kind, group: squad)).ToArray();
        // Members go with their group. This one has left it before, and still has its seat.
        var deserter = _range.Stage.Node(members[1]);
        // The links to group and mates are cleared by hand after the removal, so that the deserter
        // outlives its squad while its occupier still points to the formation.
        _range.Stage.Node(squad)->RemoveMember(deserter, true);
        deserter->Group = default;
        deserter->PrevMate = default;
        deserter->NextMate = default;

        _range.Stage.Node(squad)->SetDispose();
        _range.Stage.Tick();
        // One tick is enough for the deserter to drop the formation, while the two others need
        // more ticks to go with their group.
        Assert.True(_range.Stage.Get<GroupFormationOccupier>(members[1]).Group.IsNull);
        _range.Stage.Tick(3);
        Assert.Equal([false, true, false], members.Select(_range.Lives));
    }

    [Fact]
    public void Who_has_lost_its_seat_follows_nobody()
    {
        // With KeepNullSeat an emptied seat stays where it is and nobody moves up, so the indices
        // below keep their meaning.
        var squad = _range.Spawn(_range.Add(new GroupFormationWrapper { Options = GroupFormationOptions.KeepNullSeat }, Local));
        var kind = Member(FollowType.Instant);
        var members = Enumerable.Range(0, 2).Select(_ => _range.Spawn(kind, group: squad)).ToArray();
        var formation = _range.Stage.Get<GroupFormationOccupier>(members[0]).Group;
        formation.Restore(0, members[0]);
        // Seat 0 passes from the first member to the second and is then given back, which leaves
        // it empty while the second still holds seat 1.
        Assert.Equal(0, formation.Request(members[1], 1, 0));
        formation.Restore(0, members[1]);

        _range.Stage.Tick(2);
        Assert.Equal([-1, 1], members.Select(Seat));
        _range.Stage.Node(members[0])->SetDispose();
        _range.Stage.Tick(3);
        // The first member has no seat any more when it goes, so the count must stay at 1 for the
        // second.
        Assert.Equal(1, formation.Count);
    }

    [Fact]
    public void Skills_ask_for_seats_and_move_the_formation()
    {
        var squad = _range.Spawn(_range.Add(
            new GroupFormationWrapper { Capacity = 4, Options = GroupFormationOptions.KeepNullSeat }, new CommonFormationWrapper()));
        var kind = Member(FollowType.NaturalFollow);
        var members = Enumerable.Range(0, 4).Select(_ => _range.Spawn(kind, group: squad)).ToArray();
        _range.Stage.Tick();
        // The squad is the master of the routine and the third member its launcher, so what is
        // asked of the launcher concerns seat 2.
        using var routines = new RoutineStage(_range.Stage, squad, members[2]);
        var routine = routines.Launch(RoutineStage.Track(new Note()));
        var track = routines.GetTrack(routine, 0);
        // The entries on the track start at 0, 4, 8 and, for Moved, 12, far enough apart that no
        // result overwrites another.
        var find = new SkillFindAvailableFormationSeatAction { Write = new(RoutineScope.Track, 0) };
        var look = new SkillGetFormationTRAction { Index = 2, WritePosition = new(RoutineScope.Track, 4) };
        var lookAtMine = new SkillGetFormationOccupiedTRAction
        {
            Entity = TrackTargetType.Launcher,
            WritePosition = new(RoutineScope.Track, 8),
        };
        var formation = _range.Stage.Get<GroupFormationComponent>(squad).Formation;

        // Four members fill the capacity of 4, so the search fails until seat 1 is given back.
        Assert.Equal(NativeActionNodeReturn.Failed, routines.Call(find, routine));
        formation.Restore(1, members[1]);
        Assert.Equal(NativeActionNodeReturn.Succeed, routines.Call(find, routine));
        Assert.Equal(1, track->Blackboard.Get<int>(0));

        Assert.Equal(NativeActionNodeReturn.Succeed, routines.Call(look, routine));
        Assert.Equal(NativeActionNodeReturn.Succeed, routines.Call(lookAtMine, routine));
        var place = formation.Array[2].Position;
        // A place other than zero makes the next two checks worth something, since an untouched
        // blackboard could match a zero.
        Assert.NotEqual(default, place);
        Assert.Equal(place, track->Blackboard.Get<float3>(4));
        Assert.Equal(place, track->Blackboard.Get<float3>(8));
        // One of the four seats has been given back by now, and index 3 is refused although the
        // capacity is 4.
        look.Index = 3;
        Assert.Equal("3 Is OutOf Formation Count", Assert.Throws<IndexOutOfRangeException>(() => routines.Call(look, routine)).Message);

        routines.Call(new SkillSetFormationPositionAction { Position = new float3(7) }, routine);
        Assert.Equal(new(7), formation.Position);

        // A mind learns once of each new place.
        Assert.Equal(NativeActionNodeReturn.Succeed, routines.Call(new Moved(), routine));
        Assert.Equal(NativeActionNodeReturn.Failed, routines.Call(new Moved(), routine));
        // Raising the version alone counts as a move, even though the place itself is the same.
        formation.Array[2].Version++;
        Assert.Equal(NativeActionNodeReturn.Succeed, routines.Call(new Moved(), routine));
        // This has to come last, since the calls before it need the launcher to hold its seat.
        formation.Restore(2, members[2]);
        Assert.Equal(NativeActionNodeReturn.Failed, routines.Call(lookAtMine, routine));
    }

    [Fact]
    public void A_formation_has_at_most_a_hundred_seats()
    {
        Assert.Throws<ArgumentOutOfRangeException>(() => GroupFormationComponent.CreateTemplate(101, 0));
        var component = GroupFormationComponent.CreateTemplate(100, GroupFormationOptions.Ordered);
        // The template holds only settings. The formation exists from Create until Dispose, after
        // which it is null again.
        Assert.True(component.Formation.IsNull);
        component.Create();
        Assert.False(component.Formation.IsNull);
        Assert.False(component.Formation.IsFull);
        component.Dispose();
        Assert.True(component.Formation.IsNull);
    }

    /// <summary>
    /// Returns the number of a kind, from which a test can spawn many members. Without a body of
    /// its own a member gets a sphere with default values.
    /// </summary>
    private int Member(FollowType type, PhysicsBodyWrapper? body = null) => _range.Add(
        ShootingRange.Mover(), new GroupFormationOccupierWrapper(), new GroupFormationFollowerWrapper { Type = type },
        body ?? new PhysicsBodySphereWrapper());

    private int Seat(Entity member) => _range.Stage.Get<GroupFormationOccupier>(member).Index;

    /// <summary>What a tree does with the seat of the launcher.</summary>
    private class Moved : NativeInstantWrapper<IsFormationMovedAction>
    {
        protected override void SetNativeData(ref IsFormationMovedAction data, in NativeActionCreateEssential essential) => data = new()
        {
            Entity = (VariableEntitySelector)TrackTargetType.Launcher,
            History = VariableInfo<float3>.Blackboard(12, RoutineScope.Track),
        };
    }

    /// <summary>Where somebody is and how it is turned.</summary>
    private string Look(Entity entity)
    {
        var place = _range.Place(entity);
        var heading = MotionStage.Heading(_range.Stage.Get<Rotation>(entity).Value);
        // Numbers are cut to two decimals without trailing zeros and the heading to whole degrees,
        // so small errors of rotation do not show in the strings that are compared.
        return FormattableString.Invariant($"({place.X:0.##} {place.Y:0.##} {place.Z:0.##}) {heading:0}");
    }
}
