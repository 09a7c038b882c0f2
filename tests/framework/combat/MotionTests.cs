/*
 * Pins down with worked numbers how movers gain speed, travel and turn. Each test builds a world
 * with MotionStage.Create, sets pushes, intents or statuses, runs ticks and reads the components
 * back. Within a tick, push and intent change the velocity, the velocity moves the Translation,
 * and its direction turns the Rotation. Facing follows the body unless the steering lets it stare.
 * As input counts for the next tick only, the order of setting and ticking matters.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.Combat;

public class MotionTests
{
    private const MotionOptions Body = MotionOptions.RotatableX | MotionOptions.RotatableY | MotionOptions.RotatableZ;
    private const MovementOptions Constant = MovementOptions.ConstantResistance;
    private const MovementOptions Linear = MovementOptions.LinerResistance;
    private const MovementOptions Square = MovementOptions.SquareResistance;

    /// <summary>All along x. An intent below 0 is none.</summary>
    [Theory]
    [InlineData(5, 0, -1, 100, 100, 2, Constant, 4.9)]
    [InlineData(0.05, 0, -1, 100, 100, 2, Constant, 0)]
    [InlineData(5, 0, -1, 100, 100, 2, Linear, 4.5)]
    [InlineData(5, 0, -1, 100, 100, 2, Square, 2.5)]
    [InlineData(5, 0, -1, 100, 100, 2, Linear | Square, 4.5)]
    [InlineData(5, 20, -1, 100, 100, 0, Constant, 6)]
    [InlineData(5, 20, -1, 10, 100, 0, Constant, 5.5)]
    [InlineData(5, 20, -1, 100, 5.5, 0, Constant, 5.5)]
    [InlineData(5, 0.009, -1, 100, 100, 0, Constant, 5)]
    [InlineData(5, -100, -1, 100, 100, 0, Constant, 0)]
    [InlineData(0, 0, 3, 100, 100, 0, Constant, 3)]
    [InlineData(0, 0, 3, 20, 100, 0, Constant, 1)]
    [InlineData(2, 0, 3, 100, 100, 4, Linear, 2.72)]
    [InlineData(5, 0, 0, 100, 100, 0, Constant, 0)]
    public void Speeds_follow_pushes_intents_and_resistance_within_limits(float speed, float push, float intent,
        float maxAcceleration, float maxSpeed, float resistance, MovementOptions options, float expected)
    {
        // Resistance takes factor * 0.05 from the speed, times the speed if linear or its square
        // if square: from 5 with factor 2 that leaves 4.9, 4.5 or 2.5. With both flags linear
        // wins. A push of 20 adds 1, or 0.5 under a cap of 10, and one of 0.009 is too small to
        // count.
        using var stage = MotionStage.Create();
        var mover = stage.Mover(new(1, 0, 0, speed), new Movement
        {
            MaxAcceleration = maxAcceleration,
            MaxSpeed = maxSpeed,
            ResistanceFactor = resistance,
            Options = options,
        });
        stage.Set(mover, new Acceleration(new(push, 0, 0)));
        // With speed 2, intent 3 and linear factor 4, the mover needs 20 and adds 8 against
        // resistance. That makes 2 + 28 * 0.05 = 3.4, of which 3.4 * 4 * 0.05 = 0.68 is lost
        // again, so 2.72 remains.
        if (intent >= 0)
            stage.Move(mover, new(1, 0, 0), intent);

        stage.Tick();

        Assert.Equal(expected, stage.Get<Velocity>(mover).Value.W, 0.0001f);
        // The way covered comes from the speed after the tick, not from the one before.
        MotionStage.Near(new(expected * MotionStage.Delta, 0, 0), stage.Get<Translation>(mover).Value);
        // A push is used up in its tick and has to be set again to go on.
        Assert.Equal(default, stage.Get<Acceleration>(mover));
    }

    [Fact]
    public void An_intent_holds_for_one_tick_and_without_speed_only_turns()
    {
        using var stage = MotionStage.Create();
        var mover = stage.Mover(new(1, 0, 0, 4));
        // A direction this short is no direction, so the intent is ignored altogether and doesn't
        // even stop the mover.
        stage.Move(mover, new(0, 0, 0.00005f), 0);
        stage.Tick();
        Assert.Equal(new(1, 0, 0, 4), stage.Get<Velocity>(mover).Value);

        // This one is long enough: it stops the mover and becomes its direction, with its length
        // of 2 kept as it is.
        stage.Move(mover, new(0, 0, 2), 0);
        stage.Tick();
        Assert.Equal(new(0, 0, 2, 0), stage.Get<Velocity>(mover).Value);

        stage.Move(mover, new(0, 0, 1), 6);
        stage.Tick();
        // Takes away the speed just reached. If the intent of 6 still held, the next tick would
        // bring it back.
        stage.Set(mover, new Velocity());
        stage.Tick();
        Assert.Equal(default, stage.Get<Velocity>(mover).Value);
    }

    [Fact]
    public void A_hit_knocks_a_walking_unit_back_and_it_finds_its_pace_again()
    {
        using var stage = MotionStage.Create();
        // The cap of 60 allows a change of 3 in speed per tick, which decides both how hard the
        // hit strikes and how fast the unit recovers.
        var unit = stage.Mover(movement: new Movement { MaxAcceleration = 60, MaxSpeed = 20, ResistanceFactor = 1, Options = Linear });
        for (var i = 0; i < 20; i++)
            Walk();
        Assert.Equal(2, stage.Get<Velocity>(unit).Value.W, 0.1f);
        var before = stage.Get<Translation>(unit).Value.Z;

        // Set before Walk, so that the hit and the intent meet in one tick. The hit of 500 is cut
        // to 60: a speed of about 2 becomes about -1, and the unit slips back a little.
        stage.Set(unit, new Acceleration(new(0, 0, -500)));
        Walk();
        Assert.True(stage.Get<Translation>(unit).Value.Z < before);
        // One tick regains up to 3, enough to get from about -1 to 2, and the rest make up for the
        // lost ground.
        for (var i = 0; i < 4; i++)
            Walk();
        Assert.True(stage.Get<Translation>(unit).Value.Z > before);
        Assert.Equal(2, stage.Get<Velocity>(unit).Value.W, 0.1f);

        void Walk()
        {
            stage.Move(unit, new(0, 0, 1), 2);
            stage.Tick();
        }
    }

    [Fact]
    public void Speed_follows_a_number_until_the_level_ends()
    {
        using var stage = MotionStage.Create();
        var options = MovementOptions.DynamicSpeed | Linear;
        // The unit has DynamicSpeed and the shot doesn't, so the same number changes only the
        // unit.
        var unit = stage.Mover(new(0, 0, 1, 9), new Movement { MaxAcceleration = 100, MaxSpeed = 20, Options = options });
        var shot = stage.Mover(new(0, 0, 1, 9), new Movement { MaxAcceleration = 100, MaxSpeed = 20 });
        stage.Set(unit, new EntityNumber(new() { Speed = 8 }));
        stage.Set(shot, new EntityNumber(new() { Speed = 8 }));
        stage.Tick();
        Assert.Equal(4, stage.Get<Velocity>(unit).Value.W);
        Assert.Equal(9, stage.Get<Velocity>(shot).Value.W);
        // The number is written into the limit itself: 8 * 0.5 = 4 replaces the 20 given above.
        Assert.Equal(4, stage.Get<Movement>(unit).MaxSpeed);

        // With 0 here the unit stays where it is, even with an intent of 4, while the shot flies
        // on at 9.
        stage.World.SetSingleton(new SpeedNumberComponent(EntityNumberTypes.Speed, 0));
        var place = stage.Get<Translation>(unit);
        stage.Move(unit, new(0, 0, 1), 4);
        stage.Tick();
        Assert.Equal(place, stage.Get<Translation>(unit));
        Assert.Equal(9, stage.Get<Velocity>(shot).Value.W);
    }

    [Theory]
    [InlineData(ActorStatusType.Dead)]
    [InlineData(ActorStatusType.CannotMove)]
    public void Who_cannot_move_stays_keeps_its_velocity_and_loses_what_pushes_it(ActorStatusType status)
    {
        using var stage = MotionStage.Create();
        var velocity = new float4(0, 0, 1, 2);
        var movers = Enumerable.Range(0, 9).Select(_ => stage.Mover(velocity)).ToArray();
        // The first, the last and two neighbours, so that free and held movers lie in runs of
        // different length.
        int[] held = [0, 3, 4, 8];
        foreach (var i in held)
        {
            stage.SetStatus(movers[i], status);
            stage.Set(movers[i], new Acceleration(new(5, 0, 0)));
        }

        stage.Tick();

        for (var i = 0; i < movers.Length; i++)
        {
            // Free movers go 2 * 0.05 = 0.1 in the tick.
            Assert.Equal(held.Contains(i) ? 0 : 0.1f, stage.Get<Translation>(movers[i]).Value.Z);
            Assert.Equal(velocity, stage.Get<Velocity>(movers[i]).Value);
            // Cleared for the held ones too, so a push can't pile up and strike once they are
            // free.
            Assert.Equal(default, stage.Get<Acceleration>(movers[i]));
        }
    }

    /// <summary>Where a unit looks that moves along a direction.</summary>
    [Theory]
    [InlineData(Body, 1, 0, 0, 1, 0, 0)]
    [InlineData(Body, 0, 1, 0, 0, 1, 0)]
    [InlineData(Body, 0, -1, 0, 0, -1, 0)]
    [InlineData(Body, 0, 0.5, 0, 0, 1, 0)]
    [InlineData(Body, 0, 3, 4, 0, 0.6, 0.8)]
    [InlineData(MotionOptions.RotatableY, 0.6, 0.8, 0, 1, 0, 0)]
    [InlineData(MotionOptions.RotatableY, 2, 0, 0, 1, 0, 0)]
    [InlineData(MotionOptions.RotatableY, -0.6, 0, -0.8, -0.6, 0, -0.8)]
    [InlineData(MotionOptions.RotatableY, -0.48, 0.6, 0.64, -0.6, 0, 0.8)]
    [InlineData(MotionOptions.RotatableY, 0, 1, 0, 0, 0, 1)]
    [InlineData(MotionOptions.RotatableX, 0, -0.6, 0.8, 0, -0.6, 0.8)]
    [InlineData(MotionOptions.RotatableX, 1, 0, 0, 0, 0, 1)]
    [InlineData(0, 1, 0, 0, 0, 0, 1)]
    [InlineData(Body, 0.00005, 0, 0, 0, 0, 1)]
    public void Bodies_look_where_they_move_as_far_as_their_axes_let_them(MotionOptions axes, float x, float y, float z,
        float lookX, float lookY, float lookZ)
    {
        using var stage = MotionStage.Create();
        // The speed is 0, so only the direction turns the body, and InstantRotate does it in one
        // tick. With RotatableY alone the height is dropped and the rest brought to length 1:
        // (-0.48, 0.6, 0.64) gives (-0.6, 0, 0.8). If nothing is left, as for (0, 1, 0), the unit
        // goes on looking along z.
        var unit = stage.Mover(new(x, y, z, 0), steering: new() { Options = axes | MotionOptions.InstantRotate });
        stage.Tick();
        var rotation = stage.Get<Rotation>(unit).Value;
        MotionStage.Near(new(lookX, lookY, lookZ), Mathematics.Rotate(rotation, new(0, 0, 1)));
        Assert.Equal(1, rotation.Length(), 0.0001f);
        // Without a stare option the head looks where the body does.
        Assert.Equal(rotation, stage.Get<Facing>(unit).Value);
    }

    [Fact]
    public void A_body_turns_with_its_speed_and_a_head_goes_on_by_itself()
    {
        using var stage = MotionStage.Create();
        // 9 degrees between the rotations in a tick are 18 degrees of the body.
        var speed = MathF.PI / 20 / MotionStage.Delta;
        var axes = MotionOptions.RotatableY | MotionOptions.StareY;
        var tower = stage.Mover(steering: new() { Options = axes, RotationSpeed = speed, StareSpeed = speed });
        // Both are set once, before the first tick. The body still turns on in later ticks,
        // because the velocity keeps the direction even at speed 0, and the head goes on towards
        // its last aim.
        stage.Move(tower, new(1, 0, 0), 0);
        stage.Aim(tower, new(-1, 0, 0));
        var seen = new List<(float Body, float Head)>();
        for (var i = 0; i < 7; i++)
        {
            stage.Tick();
            seen.Add((MathF.Round(MotionStage.Heading(stage.Get<Rotation>(tower).Value)),
                MathF.Round(MotionStage.Heading(stage.Get<Facing>(tower).Value))));
        }
        // The body takes five ticks for its 90 degrees. The head goes the other way by 18 a tick,
        // through 342 to 270, and the body's own turning doesn't carry it along.
        Assert.Equal([(18, 0), (36, 342), (54, 324), (72, 306), (90, 288), (90, 270), (90, 270)], seen);

        stage.SetStatus(tower, ActorStatusType.CannotRotate);
        // A new direction towards z would turn the body back to 0, but the status keeps it at 90.
        stage.Move(tower, new(0, 0, 1), 0);
        stage.Tick();
        Assert.Equal(90, MotionStage.Heading(stage.Get<Rotation>(tower).Value), 0.01f);
    }
}
