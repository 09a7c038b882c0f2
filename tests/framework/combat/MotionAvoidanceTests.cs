/*
 * Tests how units are pushed away from obstacles and from each other. Each stage runs only the
 * systems that collect bodies and avoid collisions, so a change of place comes from avoidance or
 * from the test itself. Avoider makes the units, with a direction in the first three parts of
 * their velocity and the speed in W. Single pairs are compared with fixed numbers, and a crowd
 * with Plain, which works out the same rules slowly, pair by pair.
 */
using System.Numerics;
using Engine.Entities;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Combat;

public class MotionAvoidanceTests
{
    private const PhysicsBodyFeatures Unit = PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Obstacle;
    /// <summary>
    /// A static obstacle does not give way, so the unit takes the whole push, where two units share
    /// it by weight.
    /// </summary>
    private const PhysicsBodyFeatures Wall = PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Static | PhysicsBodyFeatures.Obstacle;

    /// <summary>A unit at the origin and one obstacle: how fast it is moved along x and z, standing or walking in a direction.</summary>
    [Theory]
    [InlineData(Unit, 1, 1, 0, 0, 0, -1.1510, 0)]
    [InlineData(Unit, 3, 1, 0, 0, 0, -1.7265, 0)]
    [InlineData(Unit, 0, 1, 0, 0, 0, 0, 0)]
    [InlineData(Wall, 1, 1, 0, 0, 0, -2.3020, 0)]
    [InlineData(Wall, 1, 0.1, 0, 0, 0, -16, 0)]
    [InlineData(Wall, 1, 1.61, 0, 0, 0, 0, 0)]
    [InlineData(Wall, 1, 0.01, 0, 0, 0, 0, 0)]
    [InlineData(Wall, 1, 1, 1.1, 0, 0, 0, 0)]
    [InlineData(Wall, 1, 1, 0, 1, 0, -0.6200, 1.8263)]
    [InlineData(Wall, 1, 1, 0, 0.8, 0.6, -0.6680, 1.6613)]
    [InlineData(Wall, 1, 1, 0, 0.8, -0.6, -0.6680, -1.6613)]
    [InlineData(Wall, 1, 1, 0, -1, 0, 0, 0)]
    public void Units_keep_away_from_obstacles(PhysicsBodyFeatures features, float weight, float x, float y,
        float directionX, float directionY, float speedX, float speedZ)
    {
        using var stage = new WorldStage(new PhysicsCollectionSystemWrapper(), new CollisionAvoidingSystemWrapper());
        // A unit with no direction along x stands still; the others walk at 3.
        var unit = Avoider(stage, default, 1, 1, new(directionX, directionY, 0, directionX == 0 ? 0 : 3));
        var obstacle = stage.Body(PhysicsStage.Sphere(1), new(x, y, 0), features);
        stage.Set(obstacle, stage.Get<MiniPhysicsBody>(obstacle) with { Weight = weight });

        stage.Tick();

        // Speeds become distances of one tick. Two bodies of size 1 reach 1.6, so at a distance of
        // 1 the strength is 1.21 / (1 / 1.6 + 0.1)², or 2.302. A wall gives all of it and a unit
        // of equal weight half, 1.151; a weight of 3 against 1 gives three quarters, 1.7265. At
        // 0.1 the strength is held at 16, while at 1.61, at 0.01 or with a height difference of
        // 1.1 there is no push.
        MotionStage.Near(new float3(speedX, 0, speedZ) * stage.World.Tick.Delta, stage.Get<Translation>(unit).Value);
    }

    /// <param name="behind">How far the second one is behind the first, in units.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(0.2f)]
    [InlineData(-0.2f)]
    public void Two_who_walk_side_by_side_part_and_neither_gets_faster(float behind)
    {
        const float Speed = 2.7f;
        using var stage = new WorldStage(new PhysicsCollectionSystemWrapper(), new CollisionAvoidingSystemWrapper());
        var walkers = new[] { float3.Zero, new(0.3f, 0, behind) }.Select(at => Avoider(stage, at, 1, 1, new(0, 0, 1, Speed))).ToArray();
        for (var tick = 0; tick < 60; tick++)
        {
            var before = walkers.Select(Place).ToArray();
            // No system here moves the walkers, so the test takes their step for them before the
            // tick adds its push.
            foreach (var walker in walkers)
                stage.Set(walker, new Translation { Value = Place(walker) + new float3(0, 0, Speed * stage.World.Tick.Delta) });
            stage.Tick();
            // The place before the step is the start, so step and push together may be no longer
            // than the step alone, apart from a small rounding error.
            for (var i = 0; i < walkers.Length; i++)
                Assert.InRange(float3.Distance(before[i], Place(walkers[i])), 0, Speed * stage.World.Tick.Delta + 1e-4f);
        }
        // Pushing ends at a distance of 1.6, which is why they part to about that and no further.
        Assert.InRange(float3.Distance(Place(walkers[0]), Place(walkers[1])), 1.5f, 2);

        float3 Place(Entity walker) => stage.Get<Translation>(walker).Value;
    }

    [Fact]
    public void Bodies_without_any_weight_share_the_way_and_one_that_is_switched_off_stays()
    {
        using var stage = new WorldStage(new PhysicsCollectionSystemWrapper(), new CollisionAvoidingSystemWrapper());
        var left = Avoider(stage, default, 1, 0, default);
        var right = Avoider(stage, new(1, 0, 0), 1, 0, default);
        // This one stands within reach of both others, so their pushes, straight along x, also
        // show that it does not push them while it is switched off.
        var off = Avoider(stage, new(0.5f, 0, 0.5f), 1, 0, default);
        stage.Set(off, new EntityAbilitySwitch());
        stage.Tick();
        // Two weights of 0 would give 0 / 0 as a share; each is expected to take half, 1.151, over
        // a tick of a thirtieth of a second.
        MotionStage.Near(new(-1.151f / 30, 0, 0), stage.Get<Translation>(left).Value);
        MotionStage.Near(new(1 + 1.151f / 30, 0, 0), stage.Get<Translation>(right).Value);
        Assert.Equal(new(0.5f, 0, 0.5f), stage.Get<Translation>(off).Value);
    }

    [Fact]
    public void A_crowd_moves_as_if_each_looked_at_every_other_and_allocates_nothing()
    {
        using var stage = new WorldStage(new PhysicsCollectionSystemWrapper(), new CollisionAvoidingSystemWrapper());
        // A fixed seed gives the same crowd on each run.
        var random = new Random(1);
        var crowd = new List<Entity>();
        for (var i = 0; i < 203; i++)
        {
            var place = new float3(random.NextSingle(), random.NextSingle() * 0.2f, random.NextSingle()) * 15;
            var direction = Vector3.Normalize(new(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f));
            // Weights go from 1 to 4 and speeds from 0 to 2, so about a third of the crowd stands.
            // No weight is 0, as Plain divides by the sum of two.
            crowd.Add(Avoider(stage, place, 0.5f + random.NextSingle(), random.Next(1, 5), new(direction, random.Next(3))));
        }
        // These ticks let the crowd spread and the systems settle before places are compared and
        // allocations are measured.
        stage.Tick(20);
        for (var tick = 0; tick < 5; tick++)
        {
            stage.Wind(1.0 / 30);
            // The expected places have to be worked out before the update, from the same places
            // that the systems will start from.
            var expected = crowd.Select(unit => Plain(stage, crowd, unit)).ToArray();
            Garbage.AssertNone(stage.World.Update);
            for (var i = 0; i < expected.Length; i++)
                MotionStage.Near(expected[i], stage.Get<Translation>(crowd[i]).Value);
        }
    }

    private static Entity Avoider(WorldStage stage, float3 at, float size, float weight, float4 velocity)
    {
        var entity = stage.Body(PhysicsStage.Sphere(size), at, Unit);
        stage.Set(entity, stage.Get<MiniPhysicsBody>(entity) with { Weight = weight });
        stage.Set(entity, new Avoidable());
        stage.Set(entity, new Velocity(velocity));
        return entity;
    }

    /// <summary>Where a unit comes in a tick, by the rules for each pair.</summary>
    private static Vector3 Plain(WorldStage stage, List<Entity> crowd, Entity unit)
    {
        var own = stage.Get<MiniPhysicsBody>(unit);
        var at = stage.Get<Translation>(unit).Value;
        var velocity = stage.Get<Velocity>(unit).Value;
        var direction = new Vector2(velocity.X, velocity.Z);
        var push = Vector2.Zero;
        foreach (var other in crowd)
        {
            var body = stage.Get<MiniPhysicsBody>(other);
            var offset = at - stage.Get<Translation>(other).Value;
            var away = new Vector2(offset.X, offset.Z);
            // Reach is half of both widths and 0.6 more. Height only decides whether a pair counts
            // at all; the push itself is flat.
            var reach = 0.6f + (own.Shape.Values.X + body.Shape.Values.X) / 2;
            if (other == unit || MathF.Abs(offset.Y) > (own.Shape.Values.Y + body.Shape.Values.Y) / 2 || away.Length() > reach)
                continue;
            var strength = MathF.Min(1.21f / MathF.Pow(away.Length() / reach + 0.1f, 2), 16) * body.Weight / (body.Weight + own.Weight);
            away = Vector2.Normalize(away);
            // A unit that stands or goes away from the other is pushed straight off. One that
            // walks towards it is pushed sideways, to get round it and not be stopped.
            if (velocity.W == 0 || Vector2.Dot(direction, away) >= 0)
                push += away * strength;
            else
                push += new Vector2(-away.Y, away.X) * (velocity.Y * away.X > velocity.X * away.Y ? strength : -strength);
        }
        var walk = direction * velocity.W;
        // A walking unit may be turned but not sped up. With a walk of (3, 0) and a push of (0,
        // 2.302) the sum is 3.78 long; cut back to 3 it is (2.38, 1.826), so the push becomes
        // (-0.62, 1.826).
        if (velocity.W > 0 && (walk + push).Length() > walk.Length())
            push = Vector2.Normalize(walk + push) * walk.Length() - walk;
        return at + new Vector3(push.X, 0, push.Y) / 30;
    }
}
