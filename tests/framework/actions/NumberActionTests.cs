/*
 * Plays number and vector actions from their authored text and compares what they leave behind.
 * Most tests hand the text to ActionStage, which answers with the written cells as "[index]
 * value", with "Failed", or with an empty text. DrawOfSkill instead builds a world of its own and
 * runs a RoutineStage in it, because there the place of the skill among the entities matters.
 */
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Actions;

/// <summary>Results stand on the blackboard of the track.</summary>
public sealed class NumberActionTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each case and disposes it afterwards, so no case
    /// sees cells that another has written.
    /// </summary>
    private readonly ActionStage _stage = new();

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// Cells that hold zero are missing from the expected text: [0, 5] normalized gives just "[1]
    /// 1", and a zero result gives "". Fields that are left out count as zero, but a missing
    /// CalculateType multiplies. Some rows fix an edge: Mod by 0 gives A back, -3.9 is cut to -3,
    /// and a vector without length normalizes to SafeValue. Vector4ToVector3 scales by W, so 0.6 *
    /// 10 = 6. Angles are in degrees.
    /// </summary>
    [Theory]
    [InlineData("SkillCalculateIntAction", """ "A": 7, "CalculateType": "Divide", "B": 2 """, "[0] 3")]
    [InlineData("SkillCalculateIntAction", """ "A": 7, "CalculateType": "Mod", "B": 0 """, "[0] 7")]
    [InlineData("SkillFloat2IntAction", """ "From": -3.9 """, "[0] -3")]
    [InlineData("SkillInt2FloatAction", """ "From": 3 """, "[0] 3")]
    [InlineData("MaxFloatActionWrapper", """ "A": 1.5, "B": 2.5 """, "[0] 2.5")]
    [InlineData("MinFloatActionWrapper", """ "A": 1.5, "B": 2.5 """, "[0] 1.5")]
    [InlineData("MaxIntActionWrapper", """ "A": 1, "B": 2 """, "[0] 2")]
    [InlineData("MinIntActionWrapper", """ "A": 1, "B": 2 """, "[0] 1")]
    [InlineData("Vector2CalculateActionWrapper", """ "A": [6, 8], "CalculateType": "Divide", "B": [2, 2], "Normalize": true """,
        "[0] 0.6, [1] 0.8")]
    [InlineData("Vector3CalculateActionWrapper", """ "A": [6, 8, 1], "CalculateType": "Plus", "B": [1, 2, 3] """, "[0] 7, [1] 10, [2] 4")]
    [InlineData("Vector3CalculateActionWrapper", """ "A": [1, 2, 3], "CalculateType": "Minus", "B": [1, 2, 3], "Normalize": true """, "")]
    [InlineData("Vector4CalculateActionWrapper", """ "A": [1, 2, 3, 4], "B": [2, 2, 2, 2] """, "[0] 2, [1] 4, [2] 6, [3] 8")]
    [InlineData("Vector2DistanceActionWrapper", """ "B": [3, 4] """, "[0] 5")]
    [InlineData("Vector3DistanceActionWrapper", """ "A": [1, 1, 1], "B": [4, 5, 1], "Mode": "DistanceSq" """, "[0] 25")]
    [InlineData("Vector4DistanceActionWrapper", """ "B": [1, 1, 1, 1] """, "[0] 2")]
    [InlineData("LengthVector2ActionWrapper", """ "Vector": [3, 4] """, "[0] 5")]
    [InlineData("LengthVector3ActionWrapper", """ "Vector": [0, 3, 4], "Mode": "DistanceSq" """, "[0] 25")]
    [InlineData("LengthVector4ActionWrapper", """ "Vector": [0, 0, 3, 4] """, "[0] 5")]
    [InlineData("Vector2DotActionWrapper", """ "A": [1, 2], "B": [3, 4] """, "[0] 11")]
    [InlineData("Vector3DotActionWrapper", """ "A": [1, 2, 3], "B": [3, 4, 5] """, "[0] 26")]
    [InlineData("Vector4DotActionWrapper", """ "A": [1, 2, 3, 4], "B": [3, 4, 5, 6] """, "[0] 50")]
    [InlineData("Vector2NormalizeActionWrapper", """ "Vector": [0, 5] """, "[1] 1")]
    [InlineData("Vector3NormalizeActionWrapper", """ "SafeValue": [0, 0, 1] """, "[2] 1")]
    [InlineData("Vector4NormalizeActionWrapper", """ "Vector": [3, 0, 4, 0] """, "[0] 0.6, [2] 0.8")]
    [InlineData("Vector2ScalarMultiplicationWrapper", """ "Vector": [1, 2], "Number": 2 """, "[0] 2, [1] 4")]
    [InlineData("Vector3ScalarMultiplicationWrapper", """ "Vector": [1, 2, 3], "Number": 2 """, "[0] 2, [1] 4, [2] 6")]
    [InlineData("Vector4ScalarMultiplicationWrapper", """ "Vector": [1, 0, 0, 3], "Number": 0.5 """, "[0] 0.5, [3] 1.5")]
    [InlineData("Vector2RotateActionWrapper", """ "Vector": [0, 2], "Angle": 180 """, "[1] -2")]
    [InlineData("Vector3RotateActionWrapper", """ "Vector": [0, 0, 1], "Angle": [90, 0, 0] """, "[1] -1")]
    [InlineData("Vector3CrossActionWrapper", """ "A": [1, 0, 0], "B": [0, 1, 0] """, "[2] 1")]
    [InlineData("Vector4ToVector3Wrapper", """ "Vector": [0.6, 0, 0.8, 10] """, "[0] 6, [2] 8")]
    [InlineData("ForwardToQuaternionWrapper", """ "Forward": [0, 0, 1] """, "[3] 1")]
    [InlineData("ForwardToQuaternionWrapper", "", "[3] 1")]
    [InlineData("QuaternionToForwardWrapper", """ "Quaternion": [0, 180, 0] """, "[2] -1")]
    public void An_action_calculates(string action, string fields, string written) =>
        Assert.Equal(written, _stage.PlayOne(action, fields));

    /// <summary>
    /// An empty result means success, as a comparison writes no cell. "Equal, Greater" holds if one
    /// of the two does, so 2 against 2 passes. In the second row A is left out and counts as 0.
    /// </summary>
    [Theory]
    [InlineData("""{ "$type": "SkillIntegerCompareAction", "A": 2, "Compare": "Equal, Greater", "B": 2 }""", "")]
    [InlineData("""{ "$type": "SkillIntegerCompareAction", "B": 1 }""", "Failed")]
    [InlineData("""{ "$type": "SkillEmptySkillMoveAction" }""", "")]
    public void An_action_compares(string action, string result) => Assert.Equal(result, _stage.Play(action));

    /// <summary>Otherwise all shots of a tick would be critical, or none.</summary>
    [Fact]
    public void Two_skills_draw_differently_in_one_tick() => Assert.NotEqual(DrawOfSkill(1), DrawOfSkill(2));

    /// <summary>In one tick a skill always draws the same.</summary>
    [Fact]
    public void Draws_keep_their_limits_and_begin_alike()
    {
        // The Write indexes leave room for the whole vectors: cells 0, 1 to 2, 3 to 5, 6 to 9, 10,
        // and 11 to 13. Zero cells such as 6 and 7 don't appear in the text.
        var drawn = _stage.Play("""
            { "$type": "SkillRandomFloatAction", "Min": 5, "Max": 6, "Write": { "Scope": "Track", "Index": 0 } },
            { "$type": "SkillRandomVector2Action", "Min": [5, 2], "Max": [6, 2], "Write": { "Scope": "Track", "Index": 1 } },
            { "$type": "SkillRandomVector3Action", "Min": [5, 2, 3], "Max": [6, 2, 3], "Write": { "Scope": "Track", "Index": 3 } },
            { "$type": "SkillRandomVector4Action", "Min": [0, 0, 3, 4], "Max": [0, 0, 3, 4], "Normalized": true,
              "Write": { "Scope": "Track", "Index": 6 } },
            { "$type": "SkillRandomIntAction", "Min": 7, "Max": 8, "Write": { "Scope": "Track", "Index": 10 } },
            { "$type": "SkillRandomRotationAction", "Min": [0, 90, 0], "Max": [0, 90, 0],
              "WriteForward": { "Scope": "Track", "Index": 11 } }
            """).Split(", ");
        // The first draw is kept as text and must come back in cells 1 and 3. That works because
        // these actions share the limits 5 and 6 for their first number, so equal draws give equal
        // values.
        var first = drawn[0]["[0] ".Length..];
        Assert.InRange(float.Parse(first), 5, 6);
        Assert.Equal([$"[0] {first}", $"[1] {first}", "[2] 2", $"[3] {first}", "[4] 2", "[5] 3"], drawn[..6]);
        // [0, 0, 3, 4] has length 5 and becomes 0.6 and 0.8. The 7 fits an upper limit that isn't
        // drawn itself, and 90 degrees around Y turn forward to X.
        Assert.Equal(["[8] 0.6", "[9] 0.8", "[10] 7", "[11] 1"], drawn[6..]);

        var turned = _stage.Play("""
            { "$type": "SkillRandomQuaternionAction", "Min": [0, 180, 0], "Max": [0, 180, 0], "Write": { "Scope": "Track" } }
            """);
        // Half a turn around Y is the quaternion (0, 1, 0, 0), so one cell remains.
        Assert.Equal("[1] 1", turned);
    }

    /// <summary>What a fighter's first or second skill draws in the same tick.</summary>
    private static unsafe int DrawOfSkill(int number)
    {
        var world = new WorldStage();
        var master = world.Create(new EntityBlackboard());
        var skill = master;
        // Creates as many children of the master as asked for and keeps the last. Skills 1 and 2
        // thus differ in their place among the entities, while the routine and the frame are the
        // same.
        for (var i = 0; i < number; i++)
            skill = world.Create(parent: master);
        world.Set(skill, new EntityBlackboard());
        using var routines = new RoutineStage(world, master, skill);
        // With a million possible numbers, two skills are unlikely to draw the same one by chance.
        var routine = routines.Launch(RoutineStage.Read(
            """{ "$type": "SkillRandomIntAction", "Min": 0, "Max": 1000000, "Write": { "Scope": "Track", "Index": 0 } }"""));
        routines.Run();
        return routines.GetTrack(routine, 0)->Blackboard.Get<int>(0);
    }
}
