/*
 * Drives single framework records as plain values, with no world around them: a path walker, a
 * mover, a steering, a shield, launcher input and status counts. Inside a fact the same record
 * goes through several calls, so later asserts rest on the state that earlier ones left behind and
 * the statements can't be reordered. Expected values are worked out by hand from the inputs.
 */
using Framework.World;

namespace Framework.Tests.World;

public unsafe class ComponentRecordTests
{
    private static readonly float4 Nowhere = new(float.NaN);

    [Fact]
    public void A_unit_walks_from_corner_to_corner_and_stops_before_the_end()
    {
        var walker = new PathFindingComponent { QueryId = -1 };
        // The path runs 4 along X and then 3 along Z. The corners lie on this method's stack, so
        // the pointer is good only until the method returns.
        var corners = stackalloc float3[] { default, new(4, 0, 0), new(4, 0, 3) };
        walker.SetWaypoints(corners, 3);

        Assert.True(walker.Move(new(1, 0, 0), out var towards, out var toEnd));
        // XYZ is the direction and W the distance to the next corner: from x = 1 to x = 4 is 3.
        Assert.Equal(new float4(1, 0, 0, 3), towards);
        Assert.False(toEnd);
        // At x = 4.5 the middle corner is passed, so the walker heads for the last one. The offset
        // (-0.5, 0, 3) has length 3.04, which gives Z = 0.99.
        Assert.True(walker.Move(new(4.5f, 0, 0), out towards, out toEnd));
        Assert.True(toEnd && towards.Z > 0.9f);
        Assert.False(walker.Move(new(4, 0, 2.9f), out _, out _));

        var first = walker.FindPath(new(4, 0, 3, 1), 5, Nowhere);
        // A goal only 0.1 away keeps the running request and its number. After Clear even the same
        // goal gets the next number.
        Assert.Equal(first, walker.FindPath(new(4.1f, 0, 3, 1), 5, Nowhere));
        Assert.True(walker.IsExecuting(first));
        walker.Clear();
        Assert.True(walker.IsMovingFinished(first));
        Assert.False(walker.Move(default, out _, out _));
        Assert.Equal(first + 1, walker.FindPath(new(4, 0, 3, 1), 5, Nowhere));
    }

    /// <summary>Resistance takes 0.5 for each unit of speed, and the mover makes up for what the next frame will take.</summary>
    [Theory]
    [InlineData(0.05f, 0.05f, 0)]
    [InlineData(4, 0, 41)]
    [InlineData(4, 2, 21)]
    public void A_mover_reaches_its_speed_against_resistance(float ideal, float current, float acceleration)
    {
        const MovementOptions both = MovementOptions.LinerResistance | MovementOptions.SquareResistance;
        var movement = new Movement { ResistanceFactor = 0.5f, Options = both };
        // This row runs on a mover with factor 1 and default options: 4 / 0.1 = 40, plus 1 for
        // resistance.
        if (current == 0)
            movement = new() { ResistanceFactor = 1 };
        var needed = movement.CalculateIdealAcc(new(1, 0, 0, ideal), 0.1f, new(1, 0, 0, current), new(10));
        // From 2 to 4 in 0.1 takes 20, and 0.5 * 2 = 1 comes on top. In the first row 0.5 * 0.05 =
        // 0.025 would exceed the tolerance, yet 0 is expected.
        Assert.Equal(acceleration, needed.X, 1e-4f);
    }

    [Fact]
    public void Who_cannot_turn_its_head_turns_its_body()
    {
        var steering = new MotionSteering();
        steering.Move(float3.UnitX, 3, 7, MotionInstructor.Ai);
        steering.Aim(float3.UnitZ, 7, MotionInstructor.Skill);
        // Without StareY the aim replaces the running direction and its speed of 3 becomes 0. With
        // StareY it touches only the stare, so RunTime stays 7.
        Assert.Equal(new float4(0, 0, 1, 0), steering.Running);
        Assert.Equal(0, steering.StareTime);

        steering.Options = MotionOptions.StareY;
        steering.Aim(float3.UnitX, 8, MotionInstructor.Ai);
        Assert.Equal(7, steering.RunTime);
        Assert.Equal(8, steering.StareTime);
        Assert.Throws<ArgumentException>(() => steering.Move(new(float.NaN, 0, 0), 1, 9, MotionInstructor.Ai));
    }

    [Fact]
    public void A_shield_takes_what_it_can_and_is_used_up()
    {
        var hit = new HitResult(HitClassify.Fire, 0, HitFunctionType.MinusResources, EntityResourceType.Hp, 0, 30);
        var shield = new HurtModifer(1, 0, HurtModiferType.Absorb, HitClassifyFilter.Damages, 50, 9);
        Assert.True(shield.CanAbsorb(HitClassify.Fire) && !shield.CanApply(HitClassify.Fire));
        Assert.True(shield.Absorb(ref hit));
        Assert.Equal(0, hit.Value);
        Assert.Equal(20, shield.Value);
        hit.Value = 30;
        // The second hit of 30 meets the 20 that are left, so 10 come through and the result is
        // false.
        Assert.False(shield.Absorb(ref hit));
        Assert.Equal(10, hit.Value);

        var (plus, times) = (1f, 2f);
        var curse = new HitModifer(1, 0, HitModiferType.Times, HitClassifyFilter.Damages, 3, 1);
        // The factor is changed, 2 * 3 = 6, although the call returns false.
        Assert.False(curse.Modify(ref plus, ref times, true));
        Assert.Equal(1, plus);
        Assert.Equal(6, times);
    }

    [Fact]
    public void A_launch_keeps_eight_targets_and_the_tiles_as_they_are()
    {
        var input = new LauncherInput();
        var rect = new TiledRect(new(1, 2), new(3, 4), new EntityAbbr(5, 1), TileDirection.Left);
        input.Launch(new(1, 1), 4, rect, [.. Enumerable.Range(1, 10).Select(i => new EntityAbbr(i, 1))]);
        Assert.Equal(8, input.Count);
        Assert.Equal(OperationType.Rect, input.Operation);
        // Indices start at 1, so the eighth target shows that the first eight are kept in order.
        // Launch drops the rest silently, while AddTarget throws when full.
        Assert.Equal(8, input[7].Index);
        Assert.Equal(rect, input.Rect);
        Assert.Throws<OutOfMemoryException>(() => input.AddTarget(default));
        input.Launch(new(1, 1), 5, float4.One, EntityAbbr.Null);
        Assert.Equal(0, input.Count);
        Assert.Equal(OperationType.Free, input.Operation);
        Assert.True(input.HasInput(5));
    }

    [Fact]
    public void Statuses_are_counted()
    {
        var status = new ActorStatusComponent();
        status.Add(ActorStatusType.CannotMove, 2);
        status.Set(ActorStatusType.Angry, true);
        // Taking 5 from a status that was set once just clears it.
        status.ForceSubtract(ActorStatusType.Angry, 5);
        Assert.Equal((uint)ActorStatusMask.CannotMove, status.GetMask());
        const ActorStatusMask both = ActorStatusMask.CannotMove | ActorStatusMask.Angry;
        Assert.True(status.HasAny(both) && !status.HasAll(both));
        status.Remove(1, ActorStatusType.CannotMove, 2);
        Assert.True(status.HasNone(ActorStatusType.CannotMove) && status.HasAll(0) && !status.HasAny(0));
    }
}
