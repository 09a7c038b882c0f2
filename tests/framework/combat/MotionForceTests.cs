/*
 * Checks the forces that feed a mover's Acceleration: propulsion, magnetic fields and gravity.
 * Tests of one system alone build a WorldStage with just that system, so the Acceleration it
 * writes can still be read after the tick. Tests of a course over time use MotionStage.Create,
 * where the velocity system turns forces into speed in steps of 0.05 seconds, and read Velocity or
 * Translation. A Velocity holds the direction in X, Y and Z and the speed in W.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

public class MotionForceTests
{
    /// <summary>
    /// Bits of a field's filter, counted from the field's own camp: without CampA it spares its own
    /// side, without CampB the other. The mover is in CampA, so ~CampA gives 0 from a field of
    /// CampA but 6 from one of CampB.
    /// </summary>
    private const uint CampA = 1u << 28;
    private const uint CampB = 1u << 29;
    private const uint Everybody = 0xFFFFFFFF;

    /// <summary>What a rocket gains in its first second, with a thrust of 2 ahead, 1 to its right and 0.5 up in the world.</summary>
    [Theory]
    [InlineData(0, 0, 1, 1, 0.5, 2)]
    [InlineData(1, 0, 0, 2, 0.5, -1)]
    [InlineData(0, 0.6, 0.8, 1, 1.7, 1.6)]
    [InlineData(0, 0, 3, 1, 0.5, 2)]
    [InlineData(0, 1, 0, 1, 2.5, 0)]
    [InlineData(0, -1, 0, 1, -1.5, 0)]
    [InlineData(0, 0, 0, 0, 0.5, 0)]
    public void Thrust_turns_with_the_way(float x, float y, float z, float accelerationX, float accelerationY, float accelerationZ)
    {
        // The length of the direction doesn't count: (0, 0, 3) gives the same as (0, 0, 1). Along
        // (0, 0.6, 0.8) the 2 ahead become (0, 1.2, 1.6), the 1 to the right stays on x, and the
        // world's 0.5 makes y 1.7. Without a direction only that 0.5 remains.
        using var stage = new WorldStage(new PropulsionSystemSystemWrapper());
        var rocket = stage.Mover(new(x, y, z, 1));
        stage.Set(rocket, new Propulsion
        {
            LocalAcceleration = new(1, 0, 2),
            GlobalAcceleration = new(0, 0.5f, 0),
            TimeVariate = PiecewiseTimeVariate2.Constant(),
        });
        stage.Tick();
        MotionStage.Near(new(accelerationX, accelerationY, accelerationZ), stage.Get<Acceleration>(rocket).Value);
    }

    [Fact]
    public void Thrust_follows_the_age_also_where_its_curve_has_no_value()
    {
        using var stage = MotionStage.Create(new PropulsionSystemSystemWrapper());
        var rocket = stage.Mover(new(0, 0, 1, 1));
        // The root of a negative number is no number, so this part must give no thrust instead of
        // spoiling the velocity.
        var root = new VariateSegment { Type = VariateSegmentType.Sqrt, Range = new(-1, 0) };
        var rising = new VariateSegment { Type = VariateSegmentType.Linear, Parameter = 4 };
        stage.Set(rocket, new Propulsion
        {
            LocalAcceleration = new(0, 0, 10),
            TimeVariate = new()
            {
                S1 = new() { Segment = root, Duration = 0.1f },
                S2 = new() { Segment = rising, Duration = 0.2f },
            },
        });
        var speeds = new List<float>();
        for (var i = 0; i < 7; i++)
        {
            stage.Tick();
            speeds.Add(MathF.Round(stage.Get<Velocity>(rocket).Value.W, 3));
        }
        // A factor of 1 adds 10 * 0.05 = 0.5 in a tick. The factors here are 0, 0, 1, 2, 3, 4 and
        // 4: nothing from the root, then a rise to 4 within 0.2 seconds, and the last value holds
        // after the end.
        Assert.Equal([1, 1, 1.5f, 2.5f, 4, 6, 8], speeds);
    }

    /// <summary>A field at the origin that acts from 1 to 10 units, and what it does to a mover along x.</summary>
    [Theory]
    [InlineData(2, 1, 10, 0, Everybody, EntityCamp.CampA, 6)]
    [InlineData(0.5, 1, 10, 0, Everybody, EntityCamp.CampA, 0)]
    [InlineData(10, 1, 10, 0, Everybody, EntityCamp.CampA, 0)]
    [InlineData(2, 1, 10, 0.5, Everybody, EntityCamp.CampA, 12)]
    [InlineData(2, 1, 10, 0.0005, Everybody, EntityCamp.CampA, 6)]
    [InlineData(2, 1, 10, 0, ~CampB, EntityCamp.CampA, 6)]
    [InlineData(2, 1, 10, 0, ~CampA, EntityCamp.CampA, 0)]
    [InlineData(2, 1, 10, 0, ~CampB, EntityCamp.CampB, 0)]
    [InlineData(2, 1, 10, 0, ~CampA, EntityCamp.CampB, 6)]
    public void A_field_pushes_whom_it_means_and_reaches(float x,
        float inner, float outer, float attenuation, uint filter, EntityCamp camp,
        float expected)
    {
        using var stage = new WorldStage(new MagneticFieldSystemWrapper());
        // The range is kept as squares. At exactly 10 the mover gets nothing, so the outer edge
        // lies outside. An attenuation of 0.0005 counts as none.
        Field(stage, new() { Filter = filter, RangeSq = new(inner * inner, outer * outer), Attenuation = attenuation }, camp);
        var mover = stage.Mover();
        stage.Set(mover, new EntityClassify(EntityCamp.CampA));
        stage.Set(mover, new Translation { Value = new(x, 0, 0) });
        stage.Tick();
        MotionStage.Near(new(expected, 0, 0), stage.Get<Acceleration>(mover).Value);
    }

    [Fact]
    public void A_field_waits_for_its_delay_and_pulses_and_its_centre_pushes_ahead()
    {
        using var stage = MotionStage.Create(new MagneticFieldSystemWrapper());
        // An inner bound of -1 is below the squared distance 0, so a mover right at the centre is
        // reached.
        Field(stage, new()
        {
            Filter = Everybody,
            RangeSq = new(-1, 100),
            Delay = 3,
            TimeVibrate = new() { Type = VibrateType.LinerInOut, Period = 0.1f },
        }, EntityCamp.CampA);
        // The offset makes this TimeVibrate differ from the default, so Field leaves its type
        // unset. The zeros of the first three ticks show that such a field adds nothing.
        Field(stage, new() { Filter = Everybody, RangeSq = new(-1, 100), TimeVibrate = new() { Offset = 1 } }, EntityCamp.CampA);
        var mover = stage.Mover();
        var gains = new List<float>();
        for (var i = 0; i < 6; i++)
        {
            // Back to rest at the centre, so that the speed after the tick, divided by Delta, is
            // the acceleration of this tick alone.
            stage.Set(mover, new Velocity());
            stage.Set(mover, new Translation());
            stage.Tick();
            gains.Add(MathF.Round(stage.Get<Velocity>(mover).Vector.Z / MotionStage.Delta, 3));
        }
        // Three ticks of delay, then 5, halfway between the 4 and 6 set in Field, then the full 6.
        Assert.Equal([0, 0, 0, 5, 6, 6], gains);
    }

    [Fact]
    public void Gravity_bends_the_way_of_those_that_receive_it()
    {
        using var stage = MotionStage.Create(new MagneticFieldSystemWrapper { Gravity = new(0, -10, 0) });
        var limits = new Movement { MaxAcceleration = 20, MaxSpeed = 100 };
        var straight = stage.Mover(new(0, 0.6f, 0.8f, 10), limits);
        // Movement is a value type, so the first mover keeps its copy without this option.
        limits.Options = MovementOptions.ReceiveGravity;
        var shell = stage.Mover(new(0, 0.6f, 0.8f, 10), limits);
        stage.Tick(20);
        MotionStage.Near(new(0, 6, 8), stage.Get<Translation>(straight).Value);
        // 0.5 less in each tick than in the one before.
        MotionStage.Near(new(0, 6 - 0.5f * MotionStage.Delta * 210, 8), stage.Get<Translation>(shell).Value);
    }

    private static void Field(WorldStage stage, MagneticField field, EntityCamp camp)
    {
        field.Acceleration = new(4, 6);
        // A TimeVibrate left at its default becomes Constant, which gives the full 6.
        if (field.TimeVibrate.Equals(default(TimeVibrate)))
            field.TimeVibrate.Type = VibrateType.Constant;
        var entity = stage.Create(field);
        stage.Set(entity, new EntityClassify(camp));
        stage.Set(entity, new Translation());
    }
}
