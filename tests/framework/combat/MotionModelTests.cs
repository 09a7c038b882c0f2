/*
 * Tests the motion systems with random and extreme input. One test runs each mover beside a
 * PlainMover, which states the same rules with plain vectors, and compares velocity and position
 * after each tick. The others look for numbers that aren't finite and for allocations. Pushes and
 * intents last for one tick, so they are set anew before each. Seeds are fixed and numbers are
 * drawn in a fixed order, so a failing run can be repeated.
 */
using System.Numerics;
using Engine.Entities;
using Framework.Combat;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Combat;

public class MotionModelTests
{
    /// <summary>
    /// A mover gets exactly one of these, because PlainMover.Resistance matches the whole value and
    /// would treat a combination as constant.
    /// </summary>
    private static readonly MovementOptions[] Resistances =
        [MovementOptions.ConstantResistance, MovementOptions.LinerResistance, MovementOptions.SquareResistance];

    /// <summary>
    /// Runs once with 0 and once with 4 workers, as sharing out the work mustn't change the
    /// outcome.
    /// </summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 4)]
    public void Random_motion_is_that_of_plain_objects(int seed, int workers)
    {
        using var stage = MotionStage.Create();
        Engine.Jobs.JobSystem.WorkerCount = workers;
        var random = new Random(seed);
        var movers = new List<(Entity Entity, PlainMover Plain)>();
        for (var i = 0; i < 60; i++)
        {
            var movement = new Movement
            {
                MaxAcceleration = random.Next(1, 80),
                MaxSpeed = random.Next(1, 20),
                ResistanceFactor = random.Next(3),
                Options = Resistances[random.Next(3)],
            };
            movers.Add((stage.Mover(movement: movement), new PlainMover { Limits = movement }));
        }
        for (var tick = 0; tick < 200; tick++)
        {
            foreach (var (entity, plain) in movers)
            {
                // About one tick in four brings a push, with up to 20 along each axis. That can
                // exceed MaxAcceleration, so the cap is tested too.
                plain.Push = random.Next(4) == 0 ? RandomVector() * 40 : default;
                plain.Intent = random.Next(3) == 0 ? null : Vector3.Normalize(RandomVector()) * random.Next(1, 12);
                plain.IsHeld = random.Next(20) == 0;
                stage.Set(entity, new Acceleration(plain.Push));
                stage.SetStatus(entity, ActorStatusType.CannotMove, plain.IsHeld);
                // Without an intent nothing needs to be cleared, since the one from the tick
                // before has lapsed.
                if (plain.Intent is { } intent)
                    stage.Move(entity, Vector3.Normalize(intent), intent.Length());
            }
            stage.Tick();
            foreach (var (entity, plain) in movers)
            {
                plain.Tick();
                MotionStage.Near(plain.Velocity, stage.Get<Velocity>(entity).Vector);
                MotionStage.Near(plain.Position, stage.Get<Translation>(entity).Value);
                // Rounding mustn't add up.
                plain.Velocity = stage.Get<Velocity>(entity).Vector;
                plain.Position = stage.Get<Translation>(entity).Value;
            }
        }

        Vector3 RandomVector() => new(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f);
    }

    [Fact]
    public void No_input_leaves_what_is_no_number()
    {
        using var stage = MotionStage.Create();
        var random = new Random(3);
        // Finite values can also lead to trouble: as floats, 1e-30 squared falls to 0 and 1e20
        // squared overflows to infinity.
        float[] odd = [0, 0, 1, -1, 0.00001f, 1e-30f, 3e38f, -3e38f, 1e20f, float.NaN, float.PositiveInfinity, float.NegativeInfinity];
        var movers = Enumerable.Range(0, 100).Select(_ => stage.Mover()).ToArray();
        for (var tick = 0; tick < 100; tick++)
        {
            foreach (var mover in movers)
            {
                stage.Set(mover, new Movement
                {
                    MaxAcceleration = Odd(),
                    MaxSpeed = Odd(),
                    ResistanceFactor = Odd(),
                    Options = (MovementOptions)random.Next(32),
                });
                stage.Set(mover, new EntityNumber(new() { Speed = Odd() }));
                stage.Set(mover, new Acceleration(new(Odd(), Odd(), Odd())));
                // Set only now and then, so that in other ticks the systems go on from their own
                // last result.
                if (random.Next(4) == 0)
                    stage.Set(mover, new Velocity(new(Odd(), Odd(), Odd(), Odd())));
                if (random.Next(4) == 0)
                    stage.Set(mover, new Rotation { Value = new(Odd(), Odd(), Odd(), Odd()) });
                // RunTime and StareTime name the tick about to run, as MotionStage.Move does, so
                // both intents are current each time.
                stage.Set(mover, new MotionSteering
                {
                    Options = (MotionOptions)random.Next(4096),
                    RotationSpeed = 2,
                    StareSpeed = 2,
                    RunTime = tick + 1,
                    Running = new(Odd(), Odd(), Odd(), Odd()),
                    StareTime = tick + 1,
                    Staring = new(Odd(), Odd(), Odd(), 1),
                });
            }
            stage.Tick();
            foreach (var mover in movers)
            {
                AssertNumbers(stage.Get<Velocity>(mover).Value);
                AssertNumbers(new(stage.Get<Translation>(mover).Value, 0));
                AssertNumbers(new(stage.Get<Acceleration>(mover).Value, 0));
                AssertNumbers(stage.Get<Rotation>(mover).Value.AsVector4());
                AssertNumbers(stage.Get<Facing>(mover).Value.AsVector4());
            }
        }

        float Odd() => odd[random.Next(odd.Length)];

        static void AssertNumbers(float4 value)
        {
            for (var i = 0; i < 4; i++)
                Assert.True(float.IsFinite(value[i]), value.ToString());
        }
    }

    [Fact]
    public void A_tick_of_many_movers_allocates_nothing()
    {
        using var stage = MotionStage.Create(new PropulsionSystemSystemWrapper(), new MagneticFieldSystemWrapper());
        for (var i = 0; i < 100; i++)
            stage.Set(stage.Mover(new(0, 0, 1, 1), steering: new() { Options = (MotionOptions)i }), new Propulsion());
        stage.Create(new MagneticField());
        // Whatever is allocated once in the first ticks is left out of the count.
        stage.Tick(10);
        var allocated = 0L;
        for (var i = 0; i < 20; i++)
        {
            // Winding the clock stays outside the measured call, so only World.Update is counted.
            stage.Wind(MotionStage.Delta);
            allocated += Garbage.Of(stage.World.Update);
        }
        // 10 ticks before and 20 measured. Without this check, updates that ran no tick would pass
        // with 0 bytes.
        Assert.Equal(30, stage.World.Time.Frame);
        Assert.Equal(0, allocated);
    }

    /// <summary>The rules of motion for one mover, with plain vectors.</summary>
    private sealed class PlainMover
    {
        public Movement Limits;
        public Vector3 Position;
        public Vector3 Velocity;
        public Vector3 Push;
        public Vector3? Intent;
        public bool IsHeld;

        public void Tick()
        {
            // A held mover keeps its place and its velocity. Its push is lost, as the test sets a
            // new one before the next tick.
            if (IsHeld)
                return;
            var acceleration = Push;
            if (Intent is { } intent)
            {
                // What it takes to reach the intent in one tick: from 2 to 3 that is 1 / 0.05 =
                // 20.
                var wanted = (intent - Velocity) / MotionStage.Delta;
                var resistance = Resistance();
                var next = Velocity.Length() < 0.01f ? wanted : Velocity + wanted * MotionStage.Delta;
                // Adds what resistance will take away, along the direction of the intent. It is
                // worked out from the old speed but the loss below from the new one, so the two
                // don't quite cancel.
                acceleration += resistance > 0.01f ? wanted + Vector3.Normalize(next) * resistance : wanted;
            }
            // The cap applies to push and intent together, so a strong push leaves less room for
            // the intent.
            if (acceleration.Length() > Limits.MaxAcceleration)
                acceleration = Vector3.Normalize(acceleration) * Limits.MaxAcceleration;
            Velocity += acceleration * MotionStage.Delta;
            // Below 0.01 a mover is at rest. The check that follows keeps a zero vector away from
            // Normalize, which would return NaN.
            if (Velocity.Length() < 0.01f)
                Velocity = default;
            if (Velocity != default)
            {
                // Resistance can stop a mover but not turn it back: at a speed of 0.05 a
                // resistance of 2 would take 0.1, and the clamp makes that 0.
                var speed = Math.Clamp(Velocity.Length() - Resistance() * MotionStage.Delta, 0, Limits.MaxSpeed);
                Velocity = Vector3.Normalize(Velocity) * speed;
            }
            // The new velocity moves it, so a push shows in the position within the same tick.
            Position += Velocity * MotionStage.Delta;
        }

        /// <summary>
        /// The switch binds tighter than the product, so the factor multiplies its result.
        /// </summary>
        private float Resistance() => Limits.ResistanceFactor * Limits.Options switch
        {
            MovementOptions.LinerResistance => Velocity.Length(),
            MovementOptions.SquareResistance => Velocity.LengthSquared(),
            _ => 1,
        };
    }
}
