/*
 * Drives movement, targeting, triggers and formations together on a shooting range and checks that
 * the outcome stays a number. The first test makes random kinds, then in each frame spawns or
 * disposes, changes targets, ticks and checks the survivors, all drawn from one seeded random
 * source. The list of entities is shared with the helpers that pick a target or a group, so the
 * dead are cleared from it before each pick. The second test builds fixed squads that shoot at one
 * target and asserts that an update allocates nothing.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Framework.Combat;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Combat;

/// <summary>All that moves, in a heap and with the strangest values.</summary>
public sealed unsafe class OddMotionTests : IDisposable
{
    /// <summary>
    /// Zero stands here three times out of nine, so a third of the draws are zero. The extremes
    /// strain squares: 1e-20 squared is below the smallest normal float, while 1e18 squared is 1e36
    /// and still finite.
    /// </summary>
    private static readonly float[] Numbers = [0, 0, 0, 1, -1, 0.0001f, 1e-20f, 30, 1e18f];

    private readonly ShootingRange _range = new();
    private readonly List<Entity> _entities = [];

    public void Dispose() => _range.Dispose();

    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 0)]
    [InlineData(3, 4)]
    public void Whatever_comes_together_nobody_gets_lost(int seed, int workers)
    {
        // The count is static, so each case sets it and doesn't depend on what an earlier test
        // left.
        JobSystem.WorkerCount = workers;
        var random = new Random(seed);
        var kinds = new List<int>();
        // Next(3) > 0 keeps a component in two cases of three. Wrappers is lazy, so its draws
        // alternate with those of the filter, and reordering the yields changes the kinds that a
        // seed gives.
        for (var i = 0; i < 12; i++)
            kinds.Add(_range.Add([.. Wrappers(random).Where(_ => random.Next(3) > 0)]));
        for (var frame = 0; frame < 400; frame++)
        {
            // Without this the dead would fill the list up to 60, and nothing new would be
            // spawned.
            _entities.RemoveAll(entity => !_range.Lives(entity));
            if (_entities.Count < 60)
            {
                var velocity = new float4(Vector(random), Number(random));
                _entities.Add(_range.Spawn(kinds[random.Next(12)], Place(), velocity, Any(random), AnyGroup(random)));
            }
            else
            {
                // A full list loses a random entity instead. The same one may be drawn again in a
                // later frame while it is still there.
                _range.Stage.Node(Any(random))->SetDispose();
            }
            // About one in eight gets a new target, which may be the entity itself, since both
            // come from the same list.
            foreach (var entity in _entities.Where(entity => _range.Lives(entity) && random.Next(8) == 0))
                _range.Stage.Set(entity, new EntityTarget(Any(random)));
            _range.Stage.Tick();
            // The tick may have removed some, so life is asked again before components are read.
            foreach (var entity in _entities.Where(_range.Lives))
                CheckNumbers(entity);
        }

        // Next leaves out its upper bound, so there are 4 * 2 * 4 = 32 spots for up to 60
        // entities, and many start exactly on top of each other.
        float3 Place() => new(random.Next(4), random.Next(2), random.Next(4));
    }

    [Fact]
    public void A_tick_leaves_no_garbage()
    {
        var target = _range.Spawn(_range.Add(ShootingRange.Mover(), new PhysicsBodyCylinderWrapper()), new(0, 0, 50), new(1, 0, 0, 1));
        var squads = _range.Add(ShootingRange.Mover(), new GroupFormationWrapper(), new CommonFormationWrapper
        {
            Coordinate = FormationCoordinate.Local,
        });
        var members = _range.Add(
            ShootingRange.Mover(), new PhysicsBodyCylinderWrapper { Features = PhysicsBodyFeatures.Obstacle },
            new TargetTraceWrapper(), new TargetAimingWrapper(), new TargetTriggerWrapper(),
            new GroupFormationOccupierWrapper(), new GroupFormationFollowerWrapper());
        // Four squads of six members, all with the same target.
        for (var i = 0; i < 4; i++)
        {
            var squad = _range.Spawn(squads, new(5 * i, 0, 0), new(0, 0, 1, 9));
            for (var k = 0; k < 6; k++)
                _range.Spawn(members, new(5 * i, 0, k), target: target, group: squad);
        }
        // Twenty ticks run before the measured update, so that what is allocated at first use
        // doesn't count as garbage.
        _range.Stage.Tick(20);
        _range.Stage.Wind(_range.Stage.World.Tick.Delta);
        Garbage.AssertNone(_range.Stage.World.Update);
    }

    /// <summary>
    /// While nobody has been spawned yet, as in the first frame, the answer is the default entity.
    /// </summary>
    private Entity Any(Random random) => _entities.Count > 0 ? _entities[random.Next(_entities.Count)] : default;

    /// <summary>Who is about to go, with its own group too, can't get members any more.</summary>
    private Entity AnyGroup(Random random)
    {
        var entity = Any(random);
        var nodes = _range.Stage.World.Values->Nodes;
        // Climbs from the entity to its group and on to the group's group until a lookup gives
        // null. One timer below 1 anywhere in the chain is enough to refuse it.
        for (var node = nodes[entity]; node != null; node = nodes[node->Group])
        {
            if (_range.Stage.Get<EntityLived>(node->Entity).Timer < 1)
                return default;
        }
        return entity;
    }

    private static float Number(Random random) => Numbers[random.Next(Numbers.Length)];

    private static float3 Vector(Random random) => new(Number(random), Number(random), Number(random));

    /// <summary>
    /// Flags are cast from random integers: Next(32), for example, gives 0 to 31, which is each
    /// combination of the five lowest bits.
    /// </summary>
    private static IEnumerable<IComponentWrapper> Wrappers(Random random)
    {
        yield return new PhysicsMovementWrapper
        {
            MaxSpeed = Number(random),
            Options = (MovementOptions)random.Next(32),
            ResistanceFactor = random.Next(3),
        };
        yield return new IndividualSteeringAccelerationWrapper { GlobalAcceleration = Vector(random), LocalAcceleration = Vector(random) };
        yield return new MagneticFieldWrapper { Attenuation = Number(random) };
        yield return new PhysicsBodyCylinderWrapper
        {
            Diameter = Number(random),
            Features = (PhysicsBodyFeatures)random.Next(256),
            Weight = Number(random),
        };
        yield return new PhysicsTriggerSphereWrapper { Diameter = Number(random) };
        yield return new PhysicsReflectionWrapper { SpeedRate = Number(random) };
        yield return new TargetTraceWrapper { Options = (TargetTraceOptions)random.Next(16) };
        yield return new TargetAimingWrapper { Options = (TargetAimingOptions)random.Next(4), LeadSpeed = Number(random) };
        yield return new TargetTriggerWrapper { Range = Number(random), Options = (TargetTriggerOptions)random.Next(2) };
        yield return new GroupFormationWrapper { Capacity = random.Next(8), Options = (GroupFormationOptions)random.Next(4) };
        // The slice keeps 0 to 5 of the default formations, so an empty formation is tried too.
        // The default must hold at least five, or the range throws.
        yield return new CommonFormationWrapper
        {
            Coordinate = (FormationCoordinate)random.Next(2),
            formations = new CommonFormationWrapper().formations[..random.Next(6)],
        };
        yield return new GroupFormationOccupierWrapper();
        yield return new GroupFormationFollowerWrapper { Type = (FollowType)random.Next(3) };
    }

    private void CheckNumbers(Entity entity)
    {
        // A kind may have been made without movement, and then there is no velocity to read.
        var velocity = _range.Stage.Entities.Has<Velocity>(entity) ? _range.Stage.Get<Velocity>(entity).Value : default;
        var rotation = _range.Stage.Get<Rotation>(entity).Value;
        var facing = _range.Stage.Get<Facing>(entity).Value;
        Assert.False(CombatUtility.IsNaN(_range.Place(entity)) || CombatUtility.IsNaN(velocity), $"{_range.Place(entity)} {velocity}");
        // Squares can't cancel each other out, so a single NaN or infinity in either quaternion
        // spoils the sum.
        Assert.True(float.IsFinite(Mathematics.Dot(rotation, rotation) + Mathematics.Dot(facing, facing)), $"{rotation} {facing}");
    }
}
