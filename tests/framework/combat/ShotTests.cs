/*
 * Sends shots of several sorts at somebody and waits, frame by frame, until the shot has a
 * contact. Each test adds its kinds to a fresh ShootingRange, spawns the target before the shot
 * that needs it, and ticks inside a loop whose range check fails the test if the shot misses.
 * Spawn plays a tick itself, so places and frames are read with that in mind. In the velocities
 * the first three numbers are the direction and the fourth is the speed.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Actions;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Combat;

/// <summary>Each way to hit somebody, from the shot's beginning to its contact.</summary>
public sealed class ShotTests : IDisposable
{
    private readonly ShootingRange _range = new();

    public void Dispose() => _range.Dispose();

    [Fact]
    public void A_homing_shot_hits_a_walker_that_turns_sooner_when_it_leads()
    {
        var walkers = _range.Add(ShootingRange.Mover());
        var frames = new List<int>();
        // Leading comes first, so frames[0] belongs to it and frames[1] to the shot that merely
        // follows.
        foreach (var options in new[] { TargetTraceOptions.LeadTrace, default })
        {
            var shots = _range.Add(ShootingRange.Mover(speed: 9), new TargetTraceWrapper { Options = options },
                new TargetTriggerWrapper());
            var walker = _range.Spawn(walkers, new(10, 0, 0));
            var shot = _range.Spawn(shots, default, target: walker);
            // Taken after Spawn has played its tick. The walker's course depends on the frames
            // since then, so both rounds see the same walk.
            var sent = _range.Frame;
            foreach (var _ in Waiting.Until("The hit", () => _range.Contacts(shot).Length > 0))
            {
                Assert.InRange(_range.Frame - sent, 0, 300);
                // The heading turns a little further every frame, so the walker goes in a curve
                // and a straight guess at its place would be wrong.
                _range.Stage.Move(walker, Mathematics.Rotate(CombatUtility.Yaw2Quaternion(0.5f * (_range.Frame - sent)), new(0, 0, 1)), 5);
                _range.Stage.Tick();
            }
            frames.Add(_range.Frame - sent);
            // There must be exactly one contact, entered in the frame in which it is first seen.
            Assert.Equal([new() { Enter = _range.Frame, Exit = -1, To = walker }], _range.Contacts(shot));
            _range.Stage.Tick(3);
            Assert.False(_range.Lives(shot));
        }
        Assert.True(frames[0] < frames[1], $"{frames[0]} frames, and {frames[1]} without leading");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_shot_still_strikes_when_its_contact_has_ended_it(bool isHoming)
    {
        var walker = _range.Spawn(_range.Add(ShootingRange.Mover(), new PhysicsBodyCylinderWrapper()), new(0, 0, 6), new(1, 0, 0, 2));
        IComponentWrapper[] homing = [new TargetTraceWrapper { Dummy = ActorStaticDummyType.ROOT }, new TargetTriggerWrapper()];
        // The skill listens to the shot's collision and acts on whom it touched. The shot without
        // homing flies straight: it needs about 0.6 seconds for the 6 ahead, while the walker gets
        // about 1.2 to the side, which a sphere with diameter 4 still reaches.
        var shots = _range.AddWithSkill(
            [new SkillAddEntityCustomDataAction { Value = 7 }],
            [ShootingRange.Mover(speed: 10), .. isHoming ? homing : [new PhysicsTriggerSphereWrapper { CrispNum = 1, Diameter = 4 }]]);
        var shot = _range.Spawn(shots, velocity: new(0, 0, 1, 10), target: walker);
        foreach (var _ in Waiting.Until("The hit", () => _range.Contacts(shot).Length > 0))
        {
            Assert.InRange(_range.Place(shot).Z, 0, 10);
            _range.Stage.Tick();
        }
        // After these ticks the shot is gone, yet its value is on the walker exactly once: the
        // skill was neither lost with the shot nor played twice.
        _range.Stage.Tick(5);
        Assert.False(_range.Lives(shot));
        Assert.Equal(7, Assert.Single(_range.Stage.Entities.GetBuffer<EntityCustomData>(walker).AsSpan().ToArray()).Value);
    }

    [Fact]
    public void A_tower_turns_its_head_so_that_its_straight_shots_hit_a_walker()
    {
        // Used for aiming and for the shots alike. With two different speeds the tower would lead
        // by the wrong distance.
        const float speed = 20;
        var walker = _range.Spawn(
            _range.Add(ShootingRange.Mover(), new PhysicsBodyCylinderWrapper { Height = 2 }), new(-10, 0, 12), new(1, 0, 0, 4));
        var tower = _range.Spawn(
            _range.Add(new ActorEntityWrapper { HeadAxis = AxisMask.Y }, new TargetAimingWrapper { LeadSpeed = speed }), target: walker);
        var shots = _range.Add(ShootingRange.Mover(), new PhysicsTriggerSphereWrapper { Diameter = 0.6f, CrispNum = 1 });
        for (var i = 0; i < 5; i++)
        {
            _range.Stage.Tick(10);
            // The aim is read before Spawn plays its tick, so the shot flies where the head looked
            // at that moment.
            var aim = Mathematics.Rotate(_range.Stage.Get<Facing>(tower).Value, new(0, 0, 1));
            var shot = _range.Spawn(shots, new(0, 1, 0), new(aim, speed));
            foreach (var _ in Waiting.Until("The hit", () => _range.Contacts(shot).Length > 0))
            {
                Assert.InRange(Mathematics.Length(_range.Place(shot)), 0, 40);
                _range.Stage.Tick();
            }
            Assert.Equal((EntityAbbr)walker, _range.Contacts(shot)[0].To);
        }
        // Only the head has turned; the body keeps its rotation.
        Assert.Equal(Quaternion.Identity, _range.Stage.Get<Rotation>(tower).Value);

        // It goes on looking where it looks when the walker stands on it.
        var facing = _range.Stage.Get<Facing>(tower);
        // The speed has to go as well as the distance. A walker that still moved would be ahead of
        // the tower again and give it a direction to turn to.
        _range.Stage.Set(walker, new Velocity());
        _range.Stage.Set(walker, new Translation());
        _range.Stage.Tick(2);
        Assert.Equal(facing, _range.Stage.Get<Facing>(tower));
    }

    [Fact]
    public void A_mortar_hits_who_walks_on()
    {
        const float flight = 1.5f;
        var delta = _range.Stage.World.Tick.Delta;
        // It covers 4.5 to the side in the 1.5 seconds of flight, so a shell aimed at where it
        // stands now would miss.
        var walker = _range.Spawn(
            _range.Add(ShootingRange.Mover(), new PhysicsBodyCylinderWrapper { Height = 2 }), new(-6, 0, 12), new(1, 0, 0, 3));
        var mortar = _range.Spawn(_range.Add());
        var shell = _range.Add(
            ShootingRange.Mover(options: MovementOptions.ReceiveGravity), new PhysicsTriggerSphereWrapper { CrispNum = 1 });
        // The actions run in this order and hand on their results through the track's blackboard:
        // the predicted place goes to slot 0, and the throw reads it as its end and writes from
        // slot 4. The prediction looks two frames further than the flight. With FixedTime,
        // HorizontalSpeed takes the flight time.
        _range.Play(mortar, walker,
            new SkillPredictPositionAction
            {
                Target = VariableEntitySelector.Blackboard(RoutineScope.RoutineInput, BlackboardInputConstant.Targets),
                Delay = flight + 2 * delta,
                Write = new(RoutineScope.Track, 0),
            },
            new ParabolicActionWrapper
            {
                End = VariableInfo<float3>.Blackboard(0, RoutineScope.Track),
                Mode = ParabolicCalculationMode.FixedTime,
                HorizontalSpeed = flight,
                Write = new(RoutineScope.Track, 4),
            },
            new SkillSpawnEntityAction
            {
                Entity = EntityKinds.Reference(shell),
                Parent = VariableEntitySelector.ConstantMaster,
                Write = new(RoutineScope.MasterProperty, 0),
                Postprocess =
                {
                    new EntityVelocityPostprocessorAction
                    {
                        // The throw writes a direction of three floats from slot 4, so the speed
                        // follows in slot 7.
                        Vector = VariableInfo<float3>.Blackboard(4, RoutineScope.Track),
                        Speed = VariableInfo<float>.Blackboard(7, RoutineScope.Track),
                    },
                },
            });
        // Play asks for the launch in the next frame, and the shell must exist before it can be
        // looked up. The spawn action has left it in the mortar's property 0.
        _range.Stage.Tick(2);
        var shot = _range.Find(_range.Stage.Get<EntityBlackboard>(mortar).GetProperty<EntitySerialized>(0));

        var highest = 0f;
        var begin = _range.Frame;
        for (; _range.Contacts(shot).Length == 0; _range.Stage.Tick())
        {
            highest = Math.Max(highest, _range.Place(shot).Y);
            Assert.InRange(_range.Frame - begin, 0, flight / delta);
        }
        Assert.Equal((EntityAbbr)walker, _range.Contacts(shot)[0].To);
        // A shell that lands at the height it left rises for half the flight, which gives g * t *
        // t / 8: 9.8 * 2.25 / 8 is about 2.76.
        Assert.Equal(9.8f * flight * flight / 8, highest, 0.3f);
    }

    [Fact]
    public void A_bouncing_shot_hits_who_stands_behind_a_corner()
    {
        var enemy = _range.Spawn(_range.Add(new PhysicsBodyCylinderWrapper { Height = 2 }), new(8, 0, 12));
        // The box is 0.5 wide around x = 10.25, so its near side is at x = 10. The shot meets it
        // at (10, 10) and comes back through (8, 12), where the enemy stands.
        var mirror = new PhysicsBodyBoxWrapper { Size = new(0.5f, 4, 30), Features = PhysicsBodyFeatures.Reflective };
        _range.Spawn(_range.Add(mirror), new(10.25f, 0, 6));
        var shots = _range.Add(
            ShootingRange.Mover(), new PhysicsReflectionWrapper { MaxReflection = 2 }, new PhysicsTriggerSphereWrapper { CrispNum = 1 });
        // It would pass the enemy, 10 to the side and 10 ahead, and comes back from the wall.
        var shot = _range.Spawn(shots, new(0, 1, 0), new(Mathematics.Normalise(new float3(1, 0, 1)), 15));
        foreach (var _ in Waiting.Until("The hit", () => _range.Contacts(shot).Length > 0))
        {
            Assert.InRange(_range.Place(shot).Z, 0, 13);
            _range.Stage.Tick();
        }
        Assert.Equal((EntityAbbr)enemy, _range.Contacts(shot)[0].To);
        // Two bounces were allowed, but the hit has to come after the first.
        Assert.Equal(1, _range.Stage.Get<PhysicsReflectionCounter>(shot).ReflectionNum);
    }
}
