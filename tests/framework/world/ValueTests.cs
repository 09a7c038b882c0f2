/*
 * Checks the small value types that a world passes around: collision shapes, packed hits, number
 * tables, curves, routines, weighted draws, event lists and motion periods. Each test stands alone
 * and builds its value by hand; those that need a random source start from a fixed XorShift, so
 * their results repeat.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.World;

public class ValueTests
{
    [Fact]
    public void A_scaled_sector_keeps_its_angle()
    {
        var shape = new PhysicsShape { Values = new(4, 2, 1.5f), offset = new(0.5f, 0, 0.5f), Type = PhysicsShapeType.Sector };
        var body = CollisionBody.Create(shape, new(1, 0, 0), Quaternion.Identity, 2, 3, PhysicsBodyFeatures.Visible);

        Assert.Equal(new float3(4, 2, 4), shape.Size);
        // The scale of 2 doubles the width and the height, but the third value is the angle and
        // stays.
        Assert.Equal(new float3(8, 4, 1.5f), body.ShapeValues);
        // The y offset of 0 puts the foot of the shape on the position, so the centre lies half of
        // the scaled height of 4 above it; 0.5 centres x and z.
        Assert.Equal(new float3(1, 2, 0), body.Position);
        // The first value is a diameter: 8 gives a radius of 4.
        Assert.Equal(4, ((CollisionBody<MiniSector>)body).To<MiniCylinder>().Shape.R);
        Assert.True(shape.AsSector(out var sector));
        Assert.Equal(1.5f, sector.Radian);
        Assert.False(shape.AsBox(out var box));
        Assert.Equal(default, box.Size);
    }

    [Fact]
    public void The_bottom_of_a_body_that_lies_down_is_still_below_its_centre()
    {
        var shape = new PhysicsShape { Values = new(1, 4, 1), offset = new(0.5f), Type = PhysicsShapeType.Cylinder };
        var turned = Mathematics.FromEuler(new(90, 0, 0));
        // Half the height of 4, straight down, although the cylinder was turned by 90 degrees
        // about x.
        Assert.Equal(new float3(0, -2, 0), shape.Bottom(default, turned, 1));
    }

    [Fact]
    public void A_hit_packs_what_it_does_into_bytes()
    {
        var result = new HitResult(HitClassify.Magic, HitOptions.NoHostility, HitFunctionType.MinusResources,
            EntityResourceType.Coin, HitStatus.Missed, 3);
        // Adds a flag to those that are set; the fields packed beside it must come through
        // unchanged.
        result.AddStatus(HitStatus.Killed);

        Assert.Equal(HitFunctionType.MinusResources, result.FunctionType);
        Assert.Equal(EntityResourceType.Coin, result.ResourceType);
        Assert.Equal(HitStatus.Missed | HitStatus.Killed, result.Status);
        Assert.True(result.HasOptions(HitOptions.NoHostility));
        Assert.False(result.HasStatus(HitStatus.Critical));
        Assert.True(HitClassifyHelper.IsClassify(result.Classify, HitClassifyFilter.Damages));
        Assert.False(HitClassifyHelper.IsClassify(HitClassify.Coin, HitClassifyFilter.Damages));
    }

    [Fact]
    public void Numbers_are_reached_by_type_and_keep_the_places_without_a_name()
    {
        // Places 13 and 15 have no name, so SetAll passes them by: 15 keeps its 8 and 13 its 0.
        var numbers = new EntityNumberElements { [15] = 8 };
        numbers.SetAll(1);
        numbers[EntityNumberTypes.Attack] = 5;
        var copy = numbers;

        Assert.Equal(5, copy.Attack);
        Assert.Equal(1, copy.RebornTime);
        Assert.Equal(0, copy[13]);
        Assert.Equal(8, copy[15]);
        Assert.Throws<IndexOutOfRangeException>(() => copy[16]);
    }

    /// <summary>Two segments of two seconds: a rise to 4, then a fall from 1 to 0.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 2)]
    [InlineData(2, 4)]
    [InlineData(3, 0.25f)]
    [InlineData(9, 0)]
    public void A_variate_runs_along_its_curves_and_stays_at_the_end(float time, float value)
    {
        // At 3 the second curve is half through: 0.5 on the way from 1 to 0, squared to 0.25. At
        // 2, where both meet, the first still decides and gives 4, not 1.
        var variate = new PiecewiseTimeVariate2
        {
            S1 = new() { Segment = new() { Parameter = 4 }, Duration = 2 },
            S2 = new() { Segment = new() { Type = VariateSegmentType.Pow, Parameter = 2, Range = new(1, 0) }, Duration = 2 },
        };
        Assert.Equal(value, variate.Convert(time));
        Assert.Equal(1, PiecewiseTimeVariate2.Constant().Convert(time));
    }

    [Theory]
    [InlineData(16, 1)]
    [InlineData(17, 2)]
    [InlineData(0, 1)]
    public void An_action_takes_as_many_slots_as_its_body_needs(int bytes, int slots)
    {
        // Rounds up, and a body without bytes still takes one slot.
        Assert.Equal(slots, NativeAction.Need(bytes, NativeAction.SIZE));
    }

    [Fact]
    public void A_routine_holds_32_tracks()
    {
        var routine = new NativeRoutineData();
        for (var i = 0; i < NativeRoutineData.MAX_TRACK; i++)
            routine.Add(new(i, 3, 1, NativeTrackBelongType.Launcher, EntityRelation.Group, ActionSequenceOptions.ForTesting, default));

        Assert.Throws<OutOfMemoryException>(() => routine.Add(default));
        var last = routine[31];
        Assert.Equal(31, last.Nodes.Index);
        Assert.Equal(3, last.Nodes.Count);
        Assert.Equal(1, last.Start);
        Assert.Equal(NativeTrackBelongType.Launcher, last.Belongs.Type);
        Assert.Equal(EntityRelation.Group, last.Belongs.Relation);
        Assert.False(last.CanExecute(LaunchIntent.Normal));
        Assert.True(last.CanExecute(LaunchIntent.Testing));
    }

    [Fact]
    public void A_weighted_draw_follows_the_weights_and_repeats_itself()
    {
        // Total is the running sum of the weights, 0, 5 and 20, which the list has to bring along.
        // Of 10000 draws, 8 gets about 10000 * 5 / 20 = 2500, and 7, which has no weight, gets
        // none.
        WeightedIntElement[] list = [
            new() { Value = 7 },
            new() { Value = 8, Weight = 5, Total = 5 },
            new() { Value = 9, Weight = 15, Total = 20 },
        ];
        var random = new XorShift(1);
        // A copy of the struct, so it draws the same numbers independently.
        var again = random;
        var counts = new int[10];
        for (var i = 0; i < 10000; i++)
        {
            var drawn = WeightedDraw.RandomInt(list, ref random);
            Assert.Equal(drawn, WeightedDraw.RandomInt(list, ref again));
            counts[drawn]++;
        }
        Assert.Equal(0, counts[7]);
        Assert.InRange(counts[8], 2300, 2700);
    }

    [Fact]
    public void A_list_without_weights_takes_no_draw()
    {
        var random = new XorShift(1);
        var before = random.State;
        Assert.Equal(-1, WeightedDraw.RandomIndex([], ref random));
        Assert.Equal(-1, WeightedDraw.RandomIndex([new() { Value = 1 }], ref random));
        Assert.Equal("Can't random any element", Assert.Throws<Exception>(() => WeightedDraw.RandomInt([], ref random)).Message);
        // Neither the index of -1 nor the exception used up a number, so later draws aren't
        // shifted.
        Assert.Equal(before, random.State);
    }

    [Fact]
    public void A_body_that_is_told_too_much_forgets_the_last()
    {
        var events = new PresentationEvents();
        events.Add(PresentationEvent.RunEvent(EntityEventType.ON_KILL));
        for (var i = 1; i < 20; i++)
            events.Add(PresentationEvent.Run(i, i, 100, 0));

        // Of 20 events the first 16 stay: the kill and the runs 1 to 15. A full list drops the
        // newcomer and keeps the old ones.
        Assert.Equal(16, events.Count);
        Assert.True(events[0].IsActorEvent);
        Assert.Equal(EntityEventType.ON_KILL, events[0].EventType);
        Assert.Equal(PresentationEvent.Run(15, 15, 100, 0), events[15]);
        Assert.False(PresentationEvent.Stop(15, 15).IsRun);
    }

    [Fact]
    public void A_unit_rests_and_walks_in_turn()
    {
        var random = new XorShift(1);
        var period = new AiMotionPeriod(40, 0, 10, 0);
        var walked = string.Concat(Enumerable.Range(1, 102).Select(age => period.Update(ref random, age)));

        // 10 gives ten ticks of rest and 40 gives 41 of walking, so two rounds take 102.
        Assert.Equal(new string('0', 10) + new string('1', 41) + new string('0', 10) + new string('1', 41), walked);
        Assert.Equal(new XorShift(1), random);
    }
}
