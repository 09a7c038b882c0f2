/*
 * Tests which bodies a sensor puts on its list, and in which frames. The constructor builds a
 * stage with one sensor entity at zero, and the tests place bodies around it. Watch replaces the
 * sensor's settings. See ticks the stage once and then reads the list, so a call to See is also a
 * step in time. One test uses a SkillStage instead, to check how authored values are converted.
 */
using Engine.Entities;
using Framework.Ai;
using Framework.Combat;
using Framework.Tests.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Ai;

/// <summary>A sensor at zero that sees up to 10 away, and bodies around it.</summary>
public sealed class ActorSensorTests : IDisposable
{
    private const int NoStatus = 0;

    private readonly WorldStage _stage = new(new PhysicsCollectionSystemWrapper(), new ActorSensorSystemWrapper());
    private readonly Entity _sensor;

    public ActorSensorTests()
    {
        _sensor = Body(default);
        _stage.Set(_sensor, new EntityAbilitySwitch(0, PhysicsStage.All | EntitySwitchableAbility.Sensor));
        _stage.Set(_sensor, new Rotation { Value = System.Numerics.Quaternion.Identity });
        _stage.Set(_sensor, new ActorStatusComponent());
        _stage.Entities.Add<ActorSensorTarget>(_sensor);
        Watch();
    }

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void It_sees_the_first_of_those_in_reach_whatever_their_height()
    {
        Body(new(8, 0, 8));
        var far = Body(new(6, 50, 8));
        var edge = Body(new(0, 0, 10));
        var near = Body(new(1, 0, 0));
        Body(new(2, 0, 0), PhysicsBodyFeatures.Detectable);
        // The body at (8, 0, 8) is about 11.3 away and left out. The one at (6, 50, 8) counts as
        // 10 away because its height is ignored, and exactly 10 is still in reach. A body that is
        // only Detectable is not seen.
        Assert.Equal([far, edge, near, _sensor], See());

        Watch(options: OperationTargetingOptions.ExcludeSelf, most: 2);
        Assert.Equal([far, edge], See());
        SetType(near, 7);
        Watch(filter: new(0, new EntityFilterEntry(EntityMatchType.TypeId, 7)));
        Assert.Equal([near], See());
    }

    /// <summary>Somebody comes into sight in frame 2. The numbers are the frames in which the sensor has him on its list.</summary>
    [Theory]
    [InlineData(1, NoStatus, "2 3 4 5 6 7 8")]
    [InlineData(0, NoStatus, "2 3 4 5 6 7 8")]
    [InlineData(3, NoStatus, "3 4 5 6 7 8")]
    [InlineData(3, (int)ActorSensorStatus.Disabled, "")]
    [InlineData(30, (int)ActorSensorStatus.Immediate, "")]
    public void It_looks_at_its_own_rate(int rate, int status, string frames)
    {
        Watch(rate, (ActorSensorStatus)status);
        var body = Body(new(100, 0, 0));
        _stage.Tick();
        // The body is still 100 away in the first tick. With Immediate at rate 30 the look is
        // spent there, and the next would fall after frame 8. At rate 3 the look in frame 3 finds
        // him, and the list is kept between looks.
        _stage.Move(body, new(5, 0, 0));
        var seen = new List<int>();
        for (var frame = 2; frame <= 8; frame++)
        {
            if (See().Contains(body))
                seen.Add(frame);
        }
        Assert.Equal(frames, string.Join(' ', seen));
    }

    [Fact]
    public void Who_asks_for_a_look_gets_one_even_from_a_sensor_that_is_off()
    {
        Watch(30, ActorSensorStatus.Disabled | ActorSensorStatus.Immediate);
        Assert.Equal([_sensor], See());
        Body(new(1, 0, 0));
        // The first look used up Immediate, so the new body does not get on the list.
        Assert.Single(See());
        Assert.True(_stage.Get<ActorSensor>(_sensor).HasStatus(ActorSensorStatus.Disabled));
    }

    [Fact]
    public void Without_the_ability_it_keeps_whom_it_saw_and_a_blinded_one_sees_nobody()
    {
        var body = Body(new(1, 0, 0));
        See();
        _stage.Move(body, new(50, 0, 0));
        _stage.Set(_sensor, new EntityAbilitySwitch(0, PhysicsStage.All));
        // The body is now 50 away but still listed, because no look was taken without the Sensor
        // ability.
        Assert.Equal([body, _sensor], See());

        var blind = default(ActorStatusComponent);
        blind.Set(ActorStatusType.InvalidateVision, true);
        _stage.Set(_sensor, blind);
        Assert.Empty(See());
    }

    [Fact]
    public void What_stands_between_hides_whom_it_stands_before()
    {
        Watch(options: OperationTargetingOptions.CheckOcclusion | OperationTargetingOptions.ExcludeSelf);
        var wall = Body(new(3, 0, 0), PhysicsBodyFeatures.Visible | PhysicsBodyFeatures.Reflective);
        Body(new(6, 0, 0));
        var beside = Body(new(0, 0, 6));
        Assert.Equal([wall, beside], See());
        // The sensor now has the same body component as the wall that hides others. The list must
        // not change, so a sensor's own body does not block its sight.
        _stage.Set(_sensor, _stage.Get<MiniPhysicsBody>(wall));
        Assert.Equal([wall, beside], See());
    }

    [Fact]
    public void A_kind_has_the_sensor_that_is_authored()
    {
        using var skills = new SkillStage();
        skills.Write(1, """{ "$type": "ActorSensorWrapper", "VisionRadius": 7, "UpdateRate": 0.5, "MaxCount": 3, "VisionAngle": 90 }""");
        var sensor = skills.Stage.Get<ActorSensor>(skills.Spawn(1));
        Assert.Equal(7f, sensor.Radius);
        // Half a second becomes 15 ticks, at 30 ticks a second.
        Assert.Equal(15, (int)sensor.UpdateRate);
        Assert.Equal(3, sensor.Max);
        // 0.7071 is the cosine of 45 degrees, half of the authored 90.
        Assert.Equal(0.7071, sensor.AngleDot, 4);
    }

    /// <summary>
    /// Replaces the whole component, so an argument left out goes back to its default here and does
    /// not carry over from an earlier call.
    /// </summary>
    private void Watch(
        int rate = 1, ActorSensorStatus status = 0, OperationTargetingOptions options = 0,
            int most = 16, EntityFilterCombination filter = default) =>
        _stage.Set(_sensor, new ActorSensor(10, -1, filter, rate, options, status, most));

    private Entity Body(float3 at, PhysicsBodyFeatures features = PhysicsBodyFeatures.Visible) =>
        _stage.Body(PhysicsStage.Sphere(1), at, features);

    private unsafe void SetType(Entity entity, int type) => _stage.Node(entity)->TypeId = type;

    private Entity[] See()
    {
        _stage.Tick();
        var seen = _stage.Entities.GetBuffer<ActorSensorTarget>(_sensor).AsSpan().ToArray();
        return Array.ConvertAll(seen, target => Find(target.Entity));
    }

    /// <summary>
    /// The list holds EntityAbbr values but the tests compare with what Body returned, so the full
    /// Entity is read from the node.
    /// </summary>
    private unsafe Entity Find(EntityAbbr entity) => _stage.World.Values->Nodes[entity]->Entity;
}
