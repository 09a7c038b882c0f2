/*
 * Builds worlds and movers for the motion tests and sets their input between ticks. Create lists
 * extra force systems ahead of velocity, movement and rotation, so that a force acts in the tick
 * that makes it. Move, Aim and SetStatus read a component, change one part and write it back,
 * which keeps what earlier calls have set.
 */
using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>Worlds with 20 ticks a second, in which entities move.</summary>
public static class MotionStage
{
    /// <summary>
    /// Must stay 1 / TickRate of the world in Create, as expected values are worked out with it.
    /// </summary>
    public const float Delta = 0.05f;

    public static WorldStage Create(params ICombatSystemWrapper[] before)
    {
        var group = new CombatSimulationGroupWrapper();
        foreach (var system in before)
            group.systems.Add(system);
        // With this factor a speed number of 8 means 4 units a second.
        group.systems.Add(new VelocitySystemWrapper { SpeedKey = EntityNumberTypes.Speed, SpeedFactor = 0.5f });
        group.systems.Add(new PhysicsMovementSystemWrapper());
        group.systems.Add(new RotationSystemWrapper());
        return new(CombatRuntimeType.Normal, new() { Name = "Motion", TickRate = 20, groups = { group } });
    }

    public static Entity Mover(this WorldStage stage, float4 velocity = default, Movement? movement = null,
        MotionSteering steering = default)
    {
        var entity = stage.Create();
        stage.Set(entity, new Translation());
        stage.Set(entity, new Rotation { Value = Quaternion.Identity });
        stage.Set(entity, new Facing());
        stage.Set(entity, new Velocity(velocity));
        stage.Set(entity, new Acceleration());
        // Wide enough to stay out of the way, whereas a default Movement would have limits of 0.
        stage.Set(entity, movement ?? new Movement { MaxAcceleration = 1000, MaxSpeed = 1000 });
        stage.Set(entity, steering);
        stage.Set(entity, new ActorStatusComponent());
        return entity;
    }

    /// <summary>An intent for the next tick.</summary>
    public static void Move(this WorldStage stage, Entity entity, float3 forward, float speed)
    {
        var steering = stage.Get<MotionSteering>(entity);
        // Marked for the next frame, so it must be called again before each further tick.
        steering.Move(forward, speed, stage.World.Time.Frame + 1, MotionInstructor.Ai);
        stage.Set(entity, steering);
    }

    public static void Aim(this WorldStage stage, Entity entity, float3 forward)
    {
        var steering = stage.Get<MotionSteering>(entity);
        steering.Aim(forward, stage.World.Time.Frame + 1, MotionInstructor.Ai);
        stage.Set(entity, steering);
    }

    public static void SetStatus(this WorldStage stage, Entity entity, ActorStatusType status, bool on = true)
    {
        var statuses = stage.Get<ActorStatusComponent>(entity);
        statuses.Set(status, on);
        stage.Set(entity, statuses);
    }

    /// <summary>Degrees from z towards x.</summary>
    public static float Heading(Quaternion rotation) => Mathematics.ToEuler(rotation).Y;

    public static void Near(float3 expected, float3 actual)
    {
        // 0.0005 up to a length of 1, then in proportion: 0.005 at 10. NaN fails, as no comparison
        // with it holds.
        var tolerance = 0.0005f * Math.Max(1, expected.Length());
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"Expected {expected}, not {actual}.");
    }
}
