/*
 * Runs behavior tasks on a TaskStage and compares the tree's status and the changes in the world
 * with an expected line of text. The theories hand one JSON fragment per case to the static Play,
 * which sets up a new stage, ticks the tree once and compares the whole line, so an unexpected
 * change fails a case as well. The other tests hold on to a stage over several trees or ticks, for
 * answers that depend on earlier state, on passing time or on entities that disappear. There the
 * tree and the world are ticked separately, and the order of those calls is part of what is
 * tested.
 */
using Engine.Entities;
using Engine.Navigation;
using Framework.Ai;
using Framework.Combat;
using Framework.Map;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Behaviors;

/// <summary>Each task once, with both of its answers where it has two. Behind the answer stands what has changed.</summary>
public sealed class TaskTests
{
    /// <summary>
    /// These fragments end in a comma so that another task can follow; TaskStage.Start cuts the
    /// comma off when none does. Without an Index the result goes to slot 0, which is why the
    /// expected texts say "[0] Near".
    /// </summary>
    private const string ChooseNear = """{ $SelectTargetBySensorNode, "Write": { "Scope": "Track" } }, """;
    private const string ChooseFar = """{ $SelectTargetFromHostilityNode, "Write": { "Scope": "Track" } }, """;
    /// <summary>
    /// Uses slot 1, so that a target chosen into slot 0 before it is kept and both can be handed to
    /// a later task.
    /// </summary>
    private const string ChooseSkill = """{ $SelectAvailableSkillNode, "Write": { "Scope": "Track", "Index": 1 } }, """;
    /// <summary>
    /// The launch reads slot 1, so the choice has to come first. If it failed, the sequence would
    /// end before the launch.
    /// </summary>
    private const string LaunchSkill = ChooseSkill + """{ $AiLaunchInputNode, "Skill": { "Scope": "Track", "Index": 1 } }, """;
    /// <summary>
    /// No target is named for the lock, which takes the one that ChooseNear left in slot 0.
    /// Afterwards Me and Near have each other as target, and slot 1 holds Near too.
    /// </summary>
    private const string LockNear = ChooseNear + """{ $SetAiLockNode, "Write": { "Scope": "Track", "Index": 1 } }, """;
    /// <summary>
    /// The stage fills slot 8 alone, so slot 9 holds no entity and a task that looks for one there
    /// has to fail.
    /// </summary>
    private const string Nobody = """ "Entity": { "Scope": "Track", "Index": 9 } """;

    /// <summary>What units do by themselves.</summary>
    [Theory]
    [InlineData(ChooseNear, "Success, [0] Near")]
    [InlineData("""{ $SelectTargetBySensorNode, "Write": { "Scope": "Track" }, "Filter": "3001" }""", "Success, [0] Far")]
    [InlineData(ChooseSkill + """{ $SelectTargetBySensorNode, "Vision": { "Scope": "Track", "Index": 1 } }""", "Failure, [1] Skill")]
    [InlineData(ChooseFar, "Success, [0] Far")]
    [InlineData("""{ $SelectTargetFromSensorAndHostilityNode, "Write": { "Scope": "Track" } }""", "Success, [0] Far")]
    [InlineData(ChooseSkill, "Success, [1] Skill")]
    [InlineData("""{ $SelectAvailableSkillNode, "Filter": "3001" }""", "Failure")]
    [InlineData(LaunchSkill, "Success, Launch Undetermined Skill, [1] Skill")]
    [InlineData(LaunchSkill + """{ $InterruptSkillNode }""", "Success, [1] Skill")]
    [InlineData(LaunchSkill + """{ $InterruptSkillNode, "Priority": 0 }""", "Failure, Launch Undetermined Skill, [1] Skill")]
    [InlineData(ChooseNear + ChooseSkill + """{ $InAttackRangeNode, "Skill": { "Scope": "Track", "Index": 1 } }""",
        "Success, [0] Near, [1] Skill")]
    [InlineData(ChooseFar + ChooseSkill + """{ $InAttackRangeNode, "Skill": { "Scope": "Track", "Index": 1 } }""",
        "Failure, [0] Far, [1] Skill")]
    [InlineData(ChooseFar + "{ $InVisionNode }", "Success, [0] Far")]
    [InlineData("""{ $InVisionNode, "Target": "Master" }""", "Failure")]
    [InlineData(ChooseNear + "{ $DistanceConditionNode }", "Success, [0] Near")]
    [InlineData(ChooseNear + """{ $DistanceConditionNode, "Value": 3 }""", "Failure, [0] Near")]
    [InlineData(ChooseNear + """{ $DistanceConditionNode, "Value": 3, "Compare": "Equal, Greater" }""", "Success, [0] Near")]
    [InlineData("{ $EntityFilterDetectNode }", "Success")]
    [InlineData("""{ $EntityFilterDetectNode, "Filter": "3001" }""", "Failure")]
    [InlineData("{ $HasTargetNode }", "Failure")]
    [InlineData(ChooseNear
        + """{ $SetEntityTargetNode, "Read": { "Scope": "Track" } }, { $HasTargetNode, "Write": { "Scope": "Track", "Index": 2 } }""",
        "Success, Target Near, [0] Near, [2] Near")]
    [InlineData(ChooseNear + """{ $SetEntityTargetNode, "Read": { "Scope": "Track" } }, { $ClearEntityTargetNode }""",
        "Success, [0] Near")]
    [InlineData("""{ $CheckSensorNode, "Filter": "3001" }""", "Success")]
    [InlineData(ChooseSkill + """{ $CheckSensorNode, "Entity": { "Scope": "Track", "Index": 1 } }""", "Failure, [1] Skill")]
    [InlineData(LockNear, "Success, Target Near, NearTarget Me, [0] Near, [1] Near")]
    [InlineData(ChooseFar + "{ $SetAiLockNode }", "Failure, [0] Far")]
    [InlineData("{ $IsLockingNode }", "Failure")]
    [InlineData(LockNear + """{ $IsLockingNode, "Write": { "Scope": "Track", "Index": 2 } }""",
        "Success, Target Near, NearTarget Me, [0] Near, [1] Near, [2] Near")]
    [InlineData(ChooseNear + """{ $SetEntityTargetNode, "Read": { "Scope": "Track" } }, { $IsLockedNode }""", "Failure, [0] Near")]
    [InlineData(LockNear + """{ $IsLockedNode, "Entity": { "Scope": "Track" }, "Write": { "Scope": "Track", "Index": 2 } }""",
        "Success, Target Near, NearTarget Me, [0] Near, [1] Near, [2] Me")]
    [InlineData("""{ $GetEntityAiLockActionNode, "Write": { "Scope": "Track" } }""", "Success, [0] 5")]
    [InlineData("""{ $GetEntityVisionActionNode, "Write": { "Scope": "Track" } }""", "Success, [0] 9")]
    [InlineData("""{ $SetAiStateNode, "State": "Fighting" }, { $IsAiStateNode, "Mask": "Patrol, Fighting" }""", "Success, State Fighting")]
    [InlineData("""{ $IsAiStateNode, "Mask": "Idle", "HaveType": "None" }""", "Failure")]
    [InlineData("{ $SetEntityPatrolStateNode }", "Success, State Patrol")]
    [InlineData("""{ $SetAiStateNode, "State": "Fighting" }, { $SetEntityPatrolStateNode, "State": "Disabled" }""", "Success")]
    [InlineData("{ $IsIdleNode }", "Success")]
    [InlineData(LaunchSkill + "{ $IsIdleNode }", "Failure, Launch Undetermined Skill, [1] Skill")]
    [InlineData(LaunchSkill + """{ $IsIdleNode, "IncludeAiLaunching": false }""", "Success, Launch Undetermined Skill, [1] Skill")]
    [InlineData("""{ $WanderActionNode, "Radius": 1, "Distance": 1, "Speed": 2 }""", "Success, Move (0 0 1 2)")]
    [InlineData("""{ $CheckIdealFollowPointActionNode, "Write": { "Scope": "Track" } }""", "Failure, [2] -3")]
    [InlineData(ChooseNear + """{ $CheckIdealFollowPointActionNode, "Following": { "Scope": "Track" } }""", "Success, [0] Near")]
    [InlineData("{ $WaitActionNode }", "Success")]
    [InlineData("""{ $WaitActionNode, "Time": 1 }""", "Running")]
    [InlineData("{ $WaitPathfindingOverNode }", "Success")]
    [InlineData("""{ $PathfindingNode, "Target": [1, 0, 2] }""", "Success, Way (1 0 2 3), Pace NaN")]
    [InlineData("""
        { $PathfindingToTargetNode, "Target": [1, 0, 2], "AllowError": 1, "Write": { "Scope": "Track" } },
        { $WaitPathfindingOverNode, "Task": { "Scope": "Track" } }
        """, "Failure, Way (1 0 2 1), Pace NaN, [0] 1")]
    public void A_unit_minds_itself(string tasks, string outcome) => Play(tasks, outcome);

    /// <summary>What skills can do, too. Each compiles and runs the right action.</summary>
    [Theory]
    [InlineData("Vector2Calculate", """ "A": [1, 2], "CalculateType": "Plus", "B": [3, 4] """, "Success, [0] 4, [1] 6")]
    [InlineData("Vector3Calculate", """ "A": [1, 2, 3], "B": [2, 2, 2] """, "Success, [0] 2, [1] 4, [2] 6")]
    [InlineData("Vector4Calculate", """ "A": [0, 0, 0, 7], "B": [1, 1, 1, 2], "CalculateType": "Divide" """, "Success, [3] 3.5")]
    [InlineData("Vector2Distance", """ "A": [3, 0], "B": [0, 4] """, "Success, [0] 5")]
    [InlineData("Vector3Distance", """ "A": [3, 0, 0], "B": [0, 0, 4], "Mode": "DistanceSq" """, "Success, [0] 25")]
    [InlineData("Vector4Distance", """ "A": [0, 0, 0, 3] """, "Success, [0] 3")]
    [InlineData("Vector2Dot", """ "A": [1, 2], "B": [3, 4] """, "Success, [0] 11")]
    [InlineData("Vector3Dot", """ "A": [1, 2, 3], "B": [1, 1, 1] """, "Success, [0] 6")]
    [InlineData("Vector4Dot", """ "A": [1, 2, 3, 4], "B": [0, 0, 0, 2] """, "Success, [0] 8")]
    [InlineData("Vector2Length", """ "Vector": [3, 4] """, "Success, [0] 5")]
    [InlineData("Vector3Length", """ "Vector": [0, 0, 2] """, "Success, [0] 2")]
    [InlineData("Vector4Length", """ "Vector": [0, 0, 0, 2] """, "Success, [0] 2")]
    [InlineData("Vector2Normalize", """ "Vector": [0, 4] """, "Success, [1] 1")]
    [InlineData("Vector3Normalize", """ "SafeValue": [0, 0, 2] """, "Success, [2] 2")]
    [InlineData("Vector4Normalize", """ "Vector": [0, 0, 0, 4] """, "Success, [3] 1")]
    [InlineData("GetEntityLevelAction", "", "Success, [0] 4")]
    [InlineData("GetEntityNumberAction", """ "Type": "Attack", "Value": 2 """, "Success, [0] 14")]
    [InlineData("GetEntityResourceAction", """ "Calculator": "Plus" """, "Success, [0] 50")]
    [InlineData("GetPositionAction", """ "Entity": { "Scope": "Track", "Index": 8 } """, "Success, [0] 3")]
    [InlineData("GetRotationAction", "", "Success, [3] 1")]
    [InlineData("GetRotationForwardAction", "", "Success, [2] 1")]
    [InlineData("GetOccupyWorkEntity", "", "Failure")]
    public void A_unit_calculates(string node, string fields, string outcome) => Play(
        $$"""{ ${{node}}Node, "Wrapper": { {{fields}}{{(fields.Length > 0 ? "," : "")}} "Write": { "Scope": "Track" } } }""", outcome);

    /// <summary>
    /// Unlike the calculations above, these cases get no Write added, so one that stores something
    /// names the place itself. Components that stay 0 are not reported: [0, 3] written from slot 0
    /// gives just "[1] 3". For the same reason the lived time, written into slot 0 at the start of
    /// the world, leaves a bare "Success". The resource cases rest on 50 of 100 Hp: with Times at
    /// 0.5 the comparison holds, and without it, it does not.
    /// </summary>
    [Theory]
    [InlineData("IntegerCompare", """ "A": 3, "B": 3 """, "Success")]
    [InlineData("IntegerCompare", """ "A": 3, "B": 3, "Compare": "Less", "options": "WaitingLocally" """, "Failure")]
    [InlineData("FloatCompare", """ "A": 3, "B": 2.5, "Compare": "Greater" """, "Success")]
    [InlineData("FloatCompare", """ "A": 3, "B": 2.5 """, "Failure")]
    [InlineData("ActorResourcesNumberComparer", """ "Times": 0.5 """, "Success")]
    [InlineData("ActorResourcesNumberComparer", "", "Failure")]
    [InlineData("SkillEntityExistenceAction", "", "Success")]
    [InlineData("SkillEntityExistenceAction", Nobody, "Failure")]
    [InlineData("ActorStatusCondition", """ "Have": "None", "StatusMask": "Dead" """, "Success")]
    [InlineData("ActorStatusCondition", """ "StatusMask": "Dead" """, "Failure")]
    [InlineData("SetActorStatusAction", """ "Value": 1 """, "Success, Dead Me")]
    [InlineData("SetCityWorkState", """ "State": "Worked" """, "Success, Work Worked")]
    [InlineData("GetEntityLivedTime", """ "WriteFrame": { "Scope": "Track" } """, "Success")]
    [InlineData("SetBlackboardIntAction", """ "Index": { "Scope": "Track" }, "Value": 3 """, "Success, [0] 3")]
    [InlineData("SetBlackboardFloatAction", """ "Index": { "Scope": "Track" }, "Value": 3 """, "Success, [0] 3")]
    [InlineData("SetBlackboardFloat2Action", """ "Index": { "Scope": "Track" }, "Value": [0, 3] """, "Success, [1] 3")]
    [InlineData("SetBlackboardFloat3Action", """ "Index": { "Scope": "Track" }, "Value": [0, 0, 3] """, "Success, [2] 3")]
    [InlineData("SetBlackboardFloat4Action", """ "Index": { "Scope": "Track" }, "Value": [0, 0, 0, 3] """, "Success, [3] 3")]
    public void A_unit_does_what_skills_do(string node, string fields, string outcome) =>
        Play($$"""{ ${{node}}Node, "Wrapper": { {{fields}} } }""", outcome);

    /// <summary>
    /// The three parts share one stage and build on each other: Near is first bound to another,
    /// then dead, and the blackboard keeps what earlier trees wrote.
    /// </summary>
    [Fact]
    public unsafe void A_unit_leaves_the_fallen_and_whom_another_holds_and_takes_its_best_skill()
    {
        using var stage = new TaskStage();
        // Near now has Far as his target, so Me may not lock him. In the LockNear cases the same
        // lock succeeds because Near has no target yet.
        stage.World.Set(stage.Near, new EntityTarget { Value = stage.Far });
        Assert.Equal("Failure", stage.Play("""{ $SetAiLockNode, "Target": { "Scope": "Track", "Index": 8 } }"""));
        // Near is still in the list that Me sees and is still the closer one, so only his death
        // can make the choice fall on Far.
        stage.World.Node(stage.Near)->LiveState = EntityLiveState.Dead;
        Assert.Equal("Success, [0] Far", stage.Play("""{ $SelectTargetBySensorNode, "Write": { "Scope": "Track" } }"""));

        // A second skill of the same master, with priority 6 against the 5 of the stage's own
        // skill.
        var best = stage.World.Create(9, stage.Me);
        stage.World.Set(best, new RoutineLauncher { Priority = 6 });
        stage.Play(ChooseSkill);
        // The new skill was not added under a name, so the text of Play could not tell which one
        // was chosen. The slot is compared with the entity instead.
        Assert.Equal((EntityAbbr)best, stage.Track->Blackboard.Get<EntityAbbr>(1));
    }

    /// <summary>
    /// Guards a launch under way: a second request for the same skill must not set its status back.
    /// </summary>
    [Fact]
    public void Who_is_on_his_way_to_launch_a_skill_does_not_begin_anew()
    {
        using var stage = new TaskStage();
        // Seeking is set by hand, as a launch that has already begun. From a fresh component the
        // same tasks lead to Undetermined, as the LaunchSkill cases show, so a restart would be
        // visible in the status.
        stage.World.Set(stage.Me, new AiLaunchComponent { Status = AiLaunchStatus.Seeking, Intent = stage.Skill });
        stage.Play(ChooseSkill + """{ $AiLaunchInputNode, "Skill": { "Scope": "Track", "Index": 1 } }""");
        Assert.Equal(AiLaunchStatus.Seeking, stage.World.Get<AiLaunchComponent>(stage.Me).Status);
    }

    /// <summary>What only trees of the main thread can do.</summary>
    [Theory]
    [InlineData("""{ $Vector3CalculateMonoNode, "A": { "Value": [1, 2, 3] }, "CalculateType": "Minus", "Write": { "$ref": "vector" } }""",
        "Success, SharedVector3 <1, 2, 3>")]
    [InlineData("""{ $Vector2DistanceMonoNode, "A": { "Value": [3, 4] }, "Write": { "$ref": "float" } }""", "Success, SharedFloat 5")]
    [InlineData(
        """{ $Vector4DotMonoNode, "A": { "Value": [1, 0, 0, 2] }, "B": { "Value": [1, 0, 0, 2] }, "Write": { "$ref": "float" } }""",
        "Success, SharedFloat 5")]
    [InlineData("""{ $Vector3LengthMonoNode, "Mode": "DistanceSq", "A": { "Value": [0, 0, 3] }, "Write": { "$ref": "float" } }""",
        "Success, SharedFloat 9")]
    [InlineData("""{ $Vector3NormalizeMonoNode, "SafeValue": { "Value": [0, 1, 0] }, "Write": { "$ref": "vector" } }""",
        "Success, SharedVector3 <0, 1, 0>")]
    [InlineData("{ $IntegerCompareMonoNode }", "Success")]
    [InlineData("""{ $IntegerCompareMonoNode, "A": { "Value": 1 } }""", "Failure")]
    [InlineData("""{ $FloatCompareMonoNode, "A": { "Value": 0.5 }, "Compare": "Greater" }""", "Success")]
    [InlineData("""{ $FloatCompareMonoNode, "Compare": "Greater" }""", "Failure")]
    [InlineData("""{ $ActorResourcesNumberComparerMonoNode, "Times": { "Value": 0.509 } }""", "Success")]
    [InlineData("{ $ActorResourcesNumberComparerMonoNode }", "Failure")]
    [InlineData("""{ $GetEntityByIdNode, "ID": { "Value": 77 } }""", "Failure")]
    [InlineData("""{ $GetEntityByIdNode, "ID": { "Value": 7 }, "Write": { "Scope": "Track" } }""", "Success, [0] Far")]
    [InlineData("""{ $GetEntityByAssetNode, "EntityAsset": "0007", "Write": { "Scope": "Track" } }""", "Success, [0] Far")]
    [InlineData("""{ $GetEntityByFilterNode, "Filter": "3001", "Write": { "Scope": "Track" } }""", "Success, [0] Far")]
    [InlineData("""{ $GetEntityNumByFilterNode, "EntityNum": { "$ref": "int" } }""", "Success, SharedInt 4")]
    [InlineData("""{ $GetEntityNumByFilterNode, "Filter": "3001", "EntityNum": { "$ref": "int" } }""", "Success, SharedInt 1")]
    [InlineData("""{ $SelectSubEntityNode, "Write": { "Scope": "Track" } }""", "Success, [0] Skill")]
    [InlineData("""{ $SelectSubEntityNode, "Includes": "Members" }""", "Failure")]
    [InlineData("""{ $SelectSubEntityByAssetNode, "EntityAsset": "0008", "Write": { "Scope": "Track" } }""", "Success, [0] Skill")]
    [InlineData("""{ $SelectSubEntityByAssetNode, "EntityAsset": "0007" }""", "Failure")]
    [InlineData("""{ $GetEntityNumberNode, "Type": "Attack", "Value": 2, "EntityNumber": { "$ref": "float" } }""",
        "Success, SharedFloat 14")]
    [InlineData("""{ $SetEntityNumberNode, "Type": "Attack", "NumberValue": { "Value": 3 } }""", "Success, Attack 3")]
    [InlineData("""{ $SetEntityPosNode, "Pos": { "Value": [1, 2, 3] } }, { $GetEntityPosNode, "Pos": { "$ref": "vector" } }""",
        "Success, Position (1 2 3), SharedVector3 <1, 2, 3>")]
    [InlineData("""{ $SetEntityResourceNode, "ResourceValue": { "Value": 5 } }""", "Success, Hp 5")]
    [InlineData("""{ $ConsumeEntityResourceNode, "ResourceValue": { "Value": 51 } }""", "Failure")]
    [InlineData("""{ $ConsumeEntityResourceNode, "ResourceValue": { "Value": 51 }, "FailedOption": "ConsumeRemain" }""", "Success, Hp 0")]
    [InlineData("""{ $SpawnEntityResourceNode, "ResourceValue": { "Value": 51 } }""", "Success, Hp 100")]
    [InlineData("""{ $SetEntityAiStatusNode, "State": "Patrol" }""", "Success, State Patrol")]
    [InlineData("""{ $SetSingleEntityActorStatusNode, "StatusValue": true }""", "Success, Dead Me")]
    [InlineData("""{ $SetEntityActorStatusNode, "StatusValue": true, "Filter": "3001" }""", "Success, Dead Far")]
    [InlineData(ChooseSkill + """{ $AiLaunchInputMonoNode, "Skill": { "Scope": "Track", "Index": 1 } }""",
        "Success, Launch Undetermined Skill, [1] Skill")]
    [InlineData("{ $EntityLaunchInputMonoNode }", "Failure")]
    [InlineData(ChooseSkill + """
        { $EntityLaunchInputMonoNode, "Skill": { "Scope": "Track", "Index": 1 },
          "Dir": { "Value": [1, 0, 0] }, "Distance": { "Value": 4 } }
        """, "Success, Input 1 Me 0 (1 0 0 4), [1] Skill")]
    [InlineData(ChooseSkill + """{ $EntityLaunchInputTargetMonoNode, "Skill": { "Scope": "Track", "Index": 1 } }""",
        "Success, Input 1 Me 1 (0 0 0 0), [1] Skill")]
    [InlineData("""{ $PathfindingMonoNode, "Target": { "Value": [1, 0, 2] } }""", "Running, Way (1 0 2 0), Pace NaN")]
    [InlineData("""{ $CombatTimeChangedNode, "Speed": { "Value": 0.0005 } }""", "Success, Speed 0")]
    [InlineData("""{ $CombatTimeChangedNode, "Speed": { "Value": 0.001 } }""", "Success, Speed 0.001")]
    [InlineData("""{ $TechnologyStatusStateCondition, "StatusMask": "Working" }""", "Success")]
    [InlineData("{ $TechnologyStatusStateCondition }", "Failure")]
    public void A_story_changes_the_world(string tasks, string outcome) => Play(tasks, outcome);

    /// <summary>
    /// Shows that the wait goes on counting while the world is paused, and that the frames of the
    /// world do not.
    /// </summary>
    [Fact]
    public void A_story_stops_the_world_and_waits_in_the_time_of_the_game()
    {
        using var stage = new TaskStage();
        var run = stage.Start("""{ $CombatTimePauseNode }, { $WaitMonoNode, "Time": { "Value": 1 } }, { $CombatTimeResumeNode }""");
        // The first tick pauses the world and enters the wait, so the time is counted from here.
        stage.Tick(run);
        // After 29 ticks the wait of 1 must not be over yet; the two more below bring it to 31,
        // and then it must be. The exact tick on which it ends is left open.
        stage.World.Tick(29);
        stage.Tick(run);
        Assert.Equal(TaskReturn.Running, run.Status);
        // The 29 ticks went by without moving the frame, because the world is paused.
        Assert.Equal(0, stage.World.World.Time.Frame);
        stage.World.Tick(2);
        // The world resumes only when the tree itself is ticked, as the resume task comes after
        // the wait in the sequence.
        stage.Tick(run);
        stage.World.Tick(2);
        Assert.Equal(TaskReturn.Success, run.Status);
        // Of the 33 ticks in all, just the two after the resume count as frames of the world.
        Assert.Equal(2, stage.World.World.Time.Frame);
    }

    /// <summary>
    /// Two trees can hold the world paused at once. A tree that fails gives up its own pause, and
    /// the world runs again when no other tree holds one.
    /// </summary>
    [Fact]
    public void A_story_that_breaks_off_lets_the_world_go_on_unless_another_one_has_stopped_it()
    {
        using var stage = new TaskStage();
        var other = stage.Start("{ $CombatTimePauseNode }, { $WaitMonoNode }, { $CombatTimeResumeNode }");
        // This tree now has the world paused and stands in its wait. It keeps that pause until it
        // is ticked again below.
        stage.Tick(other);
        // Here the pause succeeds, and the launch fails because no skill is given. The tree thus
        // ends without a resume task.
        Assert.Equal("Failure", stage.Play("{ $CombatTimePauseNode }, { $EntityLaunchInputMonoNode }"));
        Assert.False(stage.World.World.IsRunning);
        // One tick of the world is enough to end a wait with no time given, so the next tick of
        // the tree reaches its resume task.
        stage.World.Tick();
        stage.Tick(other);
        Assert.True(stage.World.World.IsRunning);
        // The same failing tree once more, but now nobody else holds a pause. The world must run
        // afterwards although no resume task was reached.
        Assert.Equal("Failure", stage.Play("{ $CombatTimePauseNode }, { $EntityLaunchInputMonoNode }"));
        Assert.True(stage.World.World.IsRunning);
    }

    /// <summary>
    /// A square with sides of 5, inside the 8 by 8 yard used below. The index of a corner is the
    /// digit that stands for it in the expected routes.
    /// </summary>
    private static readonly float3[] Corners = [new(1, 0, 1), new(6, 0, 1), new(6, 0, 6), new(1, 0, 6)];

    /// <summary>
    /// The sign of the speed gives the direction. The unit starts at (3, 0, 1), between corners 0
    /// and 1: at 4 it passes 1, 2 and 3 and is done, and at -4 it turns to corner 0, where the path
    /// ends. Corner 0 is the nearer one, 2 away against 3, so the first case also shows that
    /// direction decides and not distance.
    /// </summary>
    [Theory]
    [InlineData(4, "123")]
    [InlineData(-4, "0")]
    public void A_story_leads_a_unit_from_corner_to_corner_of_a_path(float speed, string corners)
    {
        // The ground to walk on is added to the static NavigationWorld and not to the stage, so
        // disposing the stage does not take it away and the end of the test has to remove it.
        var yard = NavigationWorld.Add(
            new() { Polygons = [new() { Points = [default, new(0, 0, 8), new(8, 0, 8), new(8, 0, 0)] }] }, default, Quaternion.Identity);
        // The task only asks for a way. These systems are needed to find it and to move the unit,
        // and without them the position would stay as it is.
        using var stage = new TaskStage(new PathFindingSystemWrapper(), new VelocitySystemWrapper(), new PhysicsMovementSystemWrapper(),
            new MapMovementSystemWrapper());
        using var path = new VertexPathData { Vertices = Array.ConvertAll(Corners, corner => (NativePathVertex)corner) }.Native;
        // The path hangs on Near because slot 8, which the task reads as its path, holds him. He
        // only carries it and is not the one who walks.
        stage.World.Entities.Add<VertexPathComponent>(stage.Near);
        stage.World.Entities.GetBuffer<VertexPathComponent>(stage.Near).Add(new() { Value = path });
        // Has to come before the tree starts, as a unit from the stage alone lacks the components
        // for walking. It also replaces the position at the origin.
        stage.LetWalk(new(3, 0, 1));
        var run = stage.Start(
            $$"""{ $MoveActorOnPath, "Path": { "Scope": "Track", "Index": 8 }, "PathIndex": 9, "PatrolSpeed": {{speed}} }""");
        var visited = "";
        foreach (var _ in Waiting.Until("The end of the path", () => run.Status == TaskReturn.Success))
        {
            // The tree goes first, so that what it asks for in this round is there when the
            // systems of the world run.
            stage.Tick(run);
            stage.World.Tick();
            // A corner counts as reached within 0.5 of it. Corners are 5 apart, so at most one can
            // match, and between them the index is -1.
            var near = Array.FindIndex(Corners, corner => float3.Distance(stage.World.Get<Translation>(stage.Me).Value, corner) < 0.5f);
            // The unit stays near a corner for several rounds, so its digit is added only if it is
            // not already the last one. Rounds near corner 1 and then 2 give "12" and not "1122".
            if (near >= 0 && !visited.EndsWith((char)('0' + near)))
                visited += near;
        }
        Assert.Equal(corners, visited);
        NavigationWorld.Remove(yard);
    }

    /// <summary>The corners of a path are freed with whoever has it.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public unsafe void Nobody_walks_on_when_he_or_his_path_is_gone(bool isPathGone)
    {
        // No systems are passed in, so the unit never gets anywhere and the task cannot end by
        // arriving.
        using var stage = new TaskStage();
        using var path = new VertexPathData { Vertices = Array.ConvertAll(Corners, corner => (NativePathVertex)corner) }.Native;
        stage.World.Entities.Add<VertexPathComponent>(stage.Near);
        stage.World.Entities.GetBuffer<VertexPathComponent>(stage.Near).Add(new() { Value = path });
        var run = stage.Start("""{ $MoveActorOnPath, "Path": { "Scope": "Track", "Index": 8 } }""");
        stage.Tick(run);
        // Makes sure that the walk was under way, so that the failure below comes from the loss
        // and not from a bad start.
        Assert.Equal(TaskReturn.Running, run.Status);
        // Marks either the carrier of the path or the walker as disposed between two ticks. The
        // task has to notice this on its next tick, before it uses corners that may be freed.
        stage.World.Node(isPathGone ? stage.Near : stage.Me)->SetDisposed(EntityNode.DISPOSED, EntityNode.DISPOSED_THRESHOLD);
        stage.Tick(run);
        Assert.Equal(TaskReturn.Failure, run.Status);
        // The failure must also be reported in the log, and reading the error takes it up as
        // expected.
        Assert.Contains("ERROR", stage.World.ReadError());
    }

    /// <summary>
    /// Takes the world from the builder variable only, while the scene variable still has it. A
    /// task that depends on the first fails, and one that does not goes on working.
    /// </summary>
    [Fact]
    public void A_task_of_a_world_fails_without_one()
    {
        // The initializer sets HasWorld after the constructor but before Play, which is when Start
        // reads it.
        using var stage = new TaskStage { HasWorld = false };
        Assert.Equal("Failure", stage.Play("{ $GetEntityPosNode }"));
        Assert.Equal("Success, Dead Me", stage.Play("""{ $SetSingleEntityActorStatusNode, "StatusValue": true }"""));
    }

    /// <summary>
    /// Covers tasks with native actions and tasks of the main thread in one endless tree, which
    /// must allocate nothing once it is running.
    /// </summary>
    [Fact]
    public void Trees_of_the_main_thread_leave_no_garbage()
    {
        using var stage = new TaskStage();
        var run = stage.Start("""
            { $RepeaterTask, "RepeatForever": { "Value": true }, "Children": [ { $SequenceTask, "Children": [
              { $SelectTargetBySensorNode, "Filter": "3001", "Write": { "Scope": "Track" } },
              { $IntegerCompareNode, "Wrapper": { "A": 0 } },
              { $GetEntityNumByFilterNode, "Filter": "3001", "EntityNum": { "$ref": "int" } }, { $Vector3DotMonoNode },
              { $ConsumeEntityResourceNode }, { $SelectSubEntityNode, "Write": { "Scope": "Track" } } ] } ] }
            """);
        // The first rounds may allocate what is set up once, so they are run before the
        // measurement.
        for (var i = 0; i < 100; i++)
            stage.Tick(run);
        // Measures the tick of the tree alone. TaskStage.Tick would add the refresh of the world,
        // and Play builds strings.
        Garbage.AssertNone(run.Tick);
        // A tree that had ended would have little left to allocate, so the check counts only if
        // this one is still repeating.
        Assert.Equal(TaskReturn.Running, run.Status);
    }

    /// <summary>
    /// A new stage for each case keeps the blackboard and the changes to entities from reaching the
    /// next one.
    /// </summary>
    private static void Play(string tasks, string outcome)
    {
        using var stage = new TaskStage();
        Assert.Equal(outcome, stage.Play(tasks));
    }
}
