/*
 * Lets shots fly at reflective walls and balls and checks when and how they bounce. The stage has
 * no movement system, so Fly moves the shot by its velocity between ticks, and the reflection
 * system then corrects place, velocity and counter. Shot sets the components that this system
 * needs.
 */
using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

public class PhysicsReflectionTests
{
    /// <summary>
    /// Two thick along x and centred, so a wall at 11 has its face at 10.
    /// </summary>
    private static readonly PhysicsShape Wall = PhysicsStage.Shape(PhysicsShapeType.Box, new(2, 2, 20));

    [Fact]
    public void A_shot_bounces_in_the_tick_in_which_it_has_reached_the_wall()
    {
        using var stage = PhysicsStage.Create();
        stage.Body(Wall, new(11, 0, 0), PhysicsBodyFeatures.Reflective);
        stage.Body(Wall, new(16, 0, 0), PhysicsBodyFeatures.Reflective);
        // This wall isn't reflective and the shot must pass through it.
        stage.Body(Wall, new(5, 0, 0));
        var shot = Shot(stage, default, new(0.8f, 0, 0.6f), new() { MaxReflection = 1 });

        // Four ticks hold three moves of 3.2 along x, up to 9.6. The fifth tick would bring it to
        // 12.8, past the face at 10, which it meets after 12.5 units, at z = 7.5.
        Fly(stage, shot, ticks: 4);
        Assert.Equal(0, Counter().ReflectionNum);
        Fly(stage, shot, ticks: 1);

        Assert.Equal(new PhysicsReflectionCounter { MaxReflection = 1, ReflectionNum = 1, ReflectedFrame = 5 }, Counter());
        Near(new(10, 0, 7.5f), stage.Get<Translation>(shot).Value);
        Near(new(-0.8f, 0, 0.6f), stage.Get<Velocity>(shot).Value.AsVector3());
        // Speed 4 times the rate of 0.5.
        Assert.Equal(2, stage.Get<Velocity>(shot).Value.W);
        // Its single permitted bounce is used up, and so its life ends.
        Assert.Equal(0, stage.Get<EntityLived>(shot).Timer);

        PhysicsReflectionCounter Counter() => stage.Get<PhysicsReflectionCounter>(shot);
    }

    [Fact]
    public void A_shot_looks_again_when_it_has_turned()
    {
        using var stage = PhysicsStage.Create();
        var shot = Shot(stage, default, new(1, 0, 0));
        Fly(stage, shot, ticks: 1);
        // Added after the first look has found nothing, so only a new look can discover it.
        stage.Body(Wall, new(101, 0, 0), PhysicsBodyFeatures.Reflective);

        // The angles count from the x axis. The second step turns the shot by just one degree
        // more, yet it looks again, so the turn is measured from the direction of the last look,
        // not from the last tick. Its speed is 0, so it stays in place.
        Assert.Equal(RayStatus.NoIntersection, After(degrees: 2));
        Assert.Equal(RayStatus.HasIntersection, After(degrees: 3));

        RayStatus After(float degrees)
        {
            var turned = Mathematics.Rotate(CombatUtility.Yaw2Quaternion(degrees), new(1, 0, 0));
            stage.Set(shot, new Velocity(new float4(turned, 0)));
            Fly(stage, shot, ticks: 1);
            return stage.Get<PhysicsReflectionRay>(shot).Status;
        }
    }

    [Fact]
    public void A_shot_that_grazes_a_ball_flies_on()
    {
        using var stage = PhysicsStage.Create();
        // The balls have radius 1 and stand from 0.995 to 1.0045 beside the path, so their
        // surfaces lie within 0.005 of it on either side.
        for (var i = 0; i < 20; i++)
            stage.Body(PhysicsStage.Sphere(2), new(10 + 3 * i, 0, 0.995f + 0.0005f * i), PhysicsBodyFeatures.Reflective);
        var shot = Shot(stage, default, new(1, 0, 0));
        Fly(stage, shot, ticks: 30);
        // 29 moves of 4 give 116, so neither direction nor speed has changed.
        Near(new(116, 0, 0), stage.Get<Translation>(shot).Value);
    }

    /// <summary>It keeps half of its speed of 4 in a bounce.</summary>
    private static Entity Shot(WorldStage stage, float3 at, float3 direction, PhysicsReflectionCounter counter = default)
    {
        var shot = stage.Stand(at);
        stage.Set(shot, new Velocity(new float4(direction, 4)));
        stage.Set(shot, new PhysicsReflectionRay { SpeedRate = 0.5f });
        // A default counter would allow no bounce, so it is replaced by a practically unlimited
        // one.
        stage.Set(shot, counter.MaxReflection == 0 ? new() { MaxReflection = int.MaxValue } : counter);
        return shot;
    }

    /// <summary>Moves the shot by its velocity before each tick but the first.</summary>
    private static void Fly(WorldStage stage, Entity shot, int ticks)
    {
        for (var i = 0; i < ticks; i++)
        {
            // The first tick sees the shot at its start. Velocity is read anew in each round,
            // because a bounce changes it.
            if (stage.World.Time.Frame > 0)
                stage.Move(shot, stage.Get<Translation>(shot).Value + stage.Get<Velocity>(shot).Vector);
            stage.Tick();
        }
    }

    private static void Near(float3 expected, float3 actual) =>
        Assert.True(Mathematics.Length(expected - actual) < 1e-3f, $"{expected}, {actual}");
}
