/*
 * Checks how shots trace, touch and lead their targets. The stage tests spawn a target and a shot
 * on the ShootingRange, tick its Stage and read components such as MotionSteering or Velocity
 * back. The range belongs to one test case, since xUnit makes a new object for each, and goes with
 * Dispose. The last two tests need no ticks: they call TargetPrediction directly and compare its
 * time and point with known numbers.
 */
using Engine.Maths;
using Framework.Combat;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Combat;

/// <summary>Homing shots, weapons that aim, and shots that hit when they are near enough.</summary>
public sealed unsafe class TargetTests : IDisposable
{
    private const TargetTraceOptions Lead = TargetTraceOptions.LeadTrace;

    private readonly ShootingRange _range = new();

    public void Dispose() => _range.Dispose();

    [Fact]
    public void A_shot_without_its_target_ends_where_that_was()
    {
        // The walker stands 10 from the origin (6, 8 and 10 make a right triangle), so a shot at
        // speed 10 is still on its way when the walker goes.
        var walker = _range.Spawn(_range.Add(ShootingRange.Mover()), new(6, 0, 8));
        var shots = _range.Add(ShootingRange.Mover(speed: 10), new TargetTraceWrapper { Dummy = ActorStaticDummyType.ROOT });
        var shot = _range.Spawn(shots, default, target: walker);
        var rash = _range.Spawn(
            _range.Add(ShootingRange.Mover(speed: 10), new TargetTraceWrapper { Options = TargetTraceOptions.LostDispose }),
            target: walker);
        _range.Stage.Tick(3);
        _range.Stage.Node(walker)->SetDispose();
        var late = _range.Spawn(shots, default, target: walker);
        _range.Stage.Tick(3);
        Assert.True(_range.Lives(shot));
        Assert.False(_range.Lives(rash));

        var last = default(float3);
        foreach (var _ in Waiting.Until("The shot's end", () => !_range.Lives(shot)))
        {
            // Read before the tick, because after the last one there is no shot to ask.
            last = _range.Place(shot);
            _range.Stage.Tick();
        }

        Assert.InRange(Mathematics.Length(last - new float3(6, 0, 8)), 0, 1);
        // This one has never seen its target.
        Assert.False(_range.Lives(late));
    }

    /// <summary>The speed towards the target, "stop", "end" or nothing at all.</summary>
    [Theory]
    [InlineData(10, (TargetTraceOptions)0, "8")]
    [InlineData(10.01, (TargetTraceOptions)0, "")]
    [InlineData(10.01, TargetTraceOptions.LostStop | TargetTraceOptions.Lost2History, "stop")]
    [InlineData(10.01, TargetTraceOptions.LostStop | TargetTraceOptions.LostDispose, "end")]
    [InlineData(0.5, Lead, "2")]
    [InlineData(0.05, Lead, "stop")]
    [InlineData(0, Lead, "stop")]
    public void A_shot_follows_slows_down_and_loses_its_target(float distance, TargetTraceOptions options, string expected)
    {
        var target = _range.Spawn(_range.Add(), new(0, 0, distance));
        var shot = _range.Spawn(
            _range.Add(ShootingRange.Mover(speed: 8), new TargetTraceWrapper { Options = options, MaxRange = 10 }), target: target);
        _range.Stage.Tick();

        // Steering counts only if it was written in this very frame; otherwise the trace left the
        // shot alone and the answer is empty. A written default means stop, and else Z times W is
        // the speed along z: 1 * 8 = 8 at distance 10, which still lies within MaxRange.
        var steering = _range.Stage.Get<MotionSteering>(shot);
        var wanted = steering.RunTime != _range.Frame ? ""
            : steering.Running == default ? "stop"
            : $"{steering.Running.Z * steering.Running.W}";
        Assert.Equal(expected, _range.Stage.Get<EntityLived>(shot).Timer == 0 ? "end" : wanted);
    }

    [Theory]
    [InlineData((TargetTraceOptions)0, 5)]
    [InlineData(TargetTraceOptions.LostStop, 0)]
    public void A_shot_without_resistance_stops_if_it_should(TargetTraceOptions options, float speed)
    {
        // At 20 the target is beyond MaxRange from the first tick. Nothing else slows the shot, so
        // the speed of 5 set below stays unless LostStop takes it away.
        var target = _range.Spawn(_range.Add(), new(0, 0, 20));
        var shot = _range.Spawn(
            _range.Add(ShootingRange.Mover(speed: 8), new TargetTraceWrapper { Options = options, MaxRange = 10 }), target: target);
        _range.Stage.Set(shot, new Velocity(new(0, 0, 1, 5)));
        _range.Stage.Tick(2);
        Assert.Equal(speed, _range.Stage.Get<Velocity>(shot).Value.W, 0.01f);
    }

    /// <summary>
    /// Only the distance on the ground counts: 0.9 away hits though the target is 10 higher, 1.1
    /// away at the same height doesn't.
    /// </summary>
    [Theory]
    [InlineData(0.9f, 10, 0, 1)]
    [InlineData(1.1f, 0, 0, 0)]
    // It lies dead for some frames, in which it doesn't hit again.
    [InlineData(0.9f, 0, 0.5f, 1)]
    public void A_shot_hits_once_when_its_target_is_near_on_the_ground(float away, float above, float delay, int hits)
    {
        var target = _range.Spawn(_range.Add(), new(away, above, 0));
        var shot = _range.Spawn(_range.Add(new EntityStaticWrapper { Delay = delay }, new TargetTriggerWrapper()), target: target);
        _range.Stage.Tick(2);
        Assert.Equal(hits, _range.Contacts(shot).Length);
        _range.Stage.Tick();
        // Without a delay the shot may be gone by now, so its contacts are read again only where
        // it stays.
        if (delay > 0)
            Assert.Equal(hits, _range.Contacts(shot).Length);
    }

    [Theory]
    [InlineData(TargetTriggerOptions.DisposeWhileNoTarget, false)]
    [InlineData((TargetTriggerOptions)0, true)]
    public void A_shot_without_a_target_ends_if_it_should(TargetTriggerOptions options, bool stays)
    {
        var shot = _range.Spawn(_range.Add(new TargetTriggerWrapper { Options = options }));
        _range.Stage.Tick(4);
        Assert.Equal(stays, _range.Lives(shot));
    }

    /// <summary>The target is 10 away along x and runs along x; the time until a shot meets it, or 0 if it never does.</summary>
    [Theory]
    [InlineData(5, 10, 2)]
    [InlineData(-5, 10, 0.6666667)]
    [InlineData(-10, 10, 0.5)]
    [InlineData(10, 10, 0)]
    [InlineData(11, 10, 0)]
    // The shot is slower: it goes to meet the target, not to where that will catch up with it.
    [InlineData(-15, 10, 0.4)]
    public void A_shot_meets_its_target_at_the_first_moment(float run, float speed, float expected)
    {
        // The shot flies speed * t while the target gets to 10 + run * t. With run 5 that is 10 +
        // 5t = 10t, so t = 2 at x = 20; with run 10 the gap stays. With run -15 there are two such
        // moments, 0.4 and 2, and the first is wanted.
        var meets = TargetPrediction.AimAlgorithm(default, new(10, 0, 0), new(run, 0, 0), speed, out var time, out var point);
        Assert.Equal(expected > 0, meets);
        Assert.Equal(expected, time);
        if (meets)
            Assert.Equal(10 + run * expected, point.X, 0.0001f);
    }

    [Fact]
    public void Who_follows_a_path_is_met_on_the_path()
    {
        using var path = new NativeVertexPath(VertexPathSpace.xyz, 20, false,
        [
            new() { Position = new(0, 0, 10) },
            new() { Position = new(10, 0, 10), Time = 0.5f },
            new() { Position = new(10, 0, 20), Time = 1 },
        ]);
        // The follower is 0.8 along the first leg, at x = 8. In a time of 6 at speed 1 it goes 2
        // to the corner and 4 up the second leg, to z = 14; straight on it would be at x = 14. The
        // component refers to path, which has to live until the call is over.
        var follower = new VertexPathRefComponent { Ref = path, Iterator = new(0, 1, 0.8f) };
        // As slow as most enemies are.
        var velocity = new Velocity(new(1, 0, 0, 1));
        var isMet = TargetPrediction.PredictIntersection(
            default, new(8, 0, 10), &velocity, 6, true, &follower, out var time, out var predicted);
        Assert.True(isMet);
        Assert.Equal(6, time);
        Assert.Equal(new float3(10, 0, 14), predicted);
    }
}
