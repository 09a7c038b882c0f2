/*
 * Tests the actions by which skills aim, turn and move. The aiming actions are written as JSON and
 * played on an action stage, which returns what they wrote on the track. The others are played on
 * units of a shooting range, whose body, head or place is read after some ticks. Durations are
 * multiples of Delta, the length of a tick, so expected values can be counted in frames.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Actions;
using Framework.Combat;
using Framework.Tests.Actions;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>What skills do to move and turn their entities, and to aim.</summary>
public sealed class MotionActionTests : IDisposable
{
    private readonly ShootingRange _range = new();

    private float Delta => _range.Stage.World.Tick.Delta;

    public void Dispose() => _range.Dispose();

    [Theory]
    [InlineData("""{ "$type": "ParabolicActionWrapper", "End": [3, 0, 4], "Mode": "FixedTime", "HorizontalSpeed": 1 }""",
        "[0] 0.429, [1] 0.7, [2] 0.571, [3] 7.001")]
    [InlineData("""{ "$type": "ParabolicActionWrapper", "End": [3, 0, 4] }""", "[0] 0.429, [1] 0.7, [2] 0.571, [3] 7.001")]
    [InlineData("""{ "$type": "ParabolicActionWrapper", "End": [0, 10, 0], "Gravity": 0 }""", "[1] 1, [3] 5")]
    [InlineData("""{ "$type": "ParabolicActionWrapper" }""", "")]
    [InlineData("""{ "$type": "SkillPredictPositionAction", "Delay": 2 }""", "[2] 8")]
    [InlineData("""{ "$type": "SkillPredictPositionFixedSpeedAction", "Speed": 5, "From": [0, 0, 18] }""", "[2] 8")]
    // The shot is too slow, and the fighter runs away.
    [InlineData("""{ "$type": "SkillPredictPositionFixedSpeedAction", "Speed": 3, "From": [0, 0, -9] }""", "")]
    public void An_action_finds_out_how_to_shoot(string action, string written)
    {
        // The parabola to (3, 0, 4) covers 5 units in one second. The flat speed is 5 and the
        // upward speed 4.9, half of a gravity of 9.8, which makes 7.001 along the direction in the
        // first three entries. The first two cases agree, so a horizontal speed has no effect with
        // a fixed time.
        using var stage = new ActionStage();
        // The fighter walks along z at 4. After 2 seconds it is at 8, and there a shot from 18
        // with a speed of 5 meets it, having gone 10.
        stage.World.Set(stage.Me, new Velocity(new(0, 0, 1, 4)));
        // The closing brace after a space is replaced to add where to write. That text may occur
        // only once in an action, at its end.
        Assert.Equal(written, stage.Play(action.Replace(" }", """, "Write": { "Scope": "Track" } }""")));
    }

    /// <summary>Where body and head look after each of some frames, in degrees.</summary>
    [Theory]
    [InlineData(RotateActionType.Body, RotationActionOption.ForceRotate, "9 18 27 36|0 0 0 0")]
    [InlineData(RotateActionType.Head, RotationActionOption.ForceRotate, "0 0 0 0|9 18 27 36")]
    // With its own speed of 3 degrees a frame it falls behind.
    [InlineData(RotateActionType.Body, (RotationActionOption)0, "3 6 9 12|0 0 0 0")]
    [InlineData(RotateActionType.Head, (RotationActionOption)0, "0 0 0 0|3 6 9 12")]
    public void A_skill_turns_a_body_or_a_head_while_it_lasts(RotateActionType type, RotationActionOption option, string expected)
    {
        // Ninety degrees in ten frames make 9 a frame, which a forced turn reaches and a unit with
        // its own speed of 3 does not.
        var span = 10 * Delta;
        var by = new SkillRotateByAction { Type = type, Option = option, Angles = new float3(0, 90, 0), m_Duration = span };
        var to = new SkillRotateAction { Type = type, Option = option, Rotation = CombatUtility.Yaw2Quaternion(90), m_Duration = span };
        // This one begins in its first frame where the unit looks.
        foreach (var (action, late) in new (IAction, int)[] { (by, 0), (to, 1) })
        {
            // Speeds are those of the quaternion, which turns half as far.
            var speed = 1.5f / Delta;
            var unit = _range.Spawn(_range.Add(
                ShootingRange.Mover(), new ActorEntityWrapper { HeadAxis = AxisMask.Y, RotateSpeed = speed, HeadRotatedSpeed = speed }));
            _range.Play(unit, default, action);
            // One extra tick for the second action lets both be compared frame by frame against
            // the same numbers.
            _range.Stage.Tick(late);
            var seen = new List<(double Body, double Head)>();
            for (var i = 0; i < 4; i++)
            {
                _range.Stage.Tick();
                seen.Add((Heading(_range.Stage.Get<Rotation>(unit).Value), Heading(_range.Stage.Get<Facing>(unit).Value)));
            }
            Assert.Equal(expected, $"{string.Join(' ', seen.Select(one => one.Body))}|{string.Join(' ', seen.Select(one => one.Head))}");
            if (option != RotationActionOption.ForceRotate)
                continue;
            // By now the span of ten frames is over, so this checks that a forced turn ends at
            // exactly 90 and does not run on.
            _range.Stage.Tick(10);
            var rotation = type == RotateActionType.Body ? _range.Stage.Get<Rotation>(unit).Value : _range.Stage.Get<Facing>(unit).Value;
            Assert.Equal(90, Heading(rotation));
        }

        static double Heading(Quaternion rotation) => Math.Round(MotionStage.Heading(rotation));
    }

    [Fact]
    public void A_turn_that_begins_while_the_track_is_busy_is_made_up_for()
    {
        var unit = _range.Spawn(_range.Add(ShootingRange.Mover()));
        // The move keeps the track until frame 5, while the turn is due from frame 2 to frame 10.
        // If it took its full eight frames from when the track is free, it would end at 13 and
        // still be short of 90 after twelve ticks.
        _range.Play(unit, default, new SkillMoveAction { m_Duration = 5 * Delta }, new SkillRotateAction
        {
            Option = RotationActionOption.ForceRotate,
            Rotation = CombatUtility.Yaw2Quaternion(90),
            m_Time = 2 * Delta,
            m_Duration = 8 * Delta,
        });
        _range.Stage.Tick(12);
        Assert.Equal(90, MotionStage.Heading(_range.Stage.Get<Rotation>(unit).Value), 0.01f);
    }

    /// <summary>How far a unit gets in eleven frames, in each of which a skill wants a speed of 2.</summary>
    [Theory]
    [InlineData(ManipulationOptions.None, true, 22)]
    [InlineData(ManipulationOptions.None, false, 0)]
    [InlineData(ManipulationOptions.ForceManipulate, true, 22)]
    [InlineData(ManipulationOptions.ForceManipulate, false, 22)]
    public void A_skill_pushes_who_can_move_and_shifts_whom_it_wants(ManipulationOptions options, bool canMove, float way)
    {
        var unit = _range.Spawn(_range.Add(ShootingRange.Mover()));
        _range.Stage.SetStatus(unit, ActorStatusType.CannotMove, !canMove);
        _range.Play(unit, default, new SkillMoveAction { Options = options, Forward = float3.UnitZ, Speed = 2, m_Duration = 10 * Delta });
        // A duration of ten frames gives eleven frames of movement, since the first and the last
        // both count. At a speed of 2 that makes 22 times Delta.
        _range.Stage.Tick(11);
        Assert.Equal(way * Delta, _range.Place(unit).Z, 0.0001f);
    }
}
