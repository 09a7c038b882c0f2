/*
 * Tests how a unit gets from being asked to launch a skill to launching it, giving it up, walking
 * nearer or turning first. The constructor spawns the unit, gives it one skill and ties that skill
 * to an operation in native memory, which the tests then change in place. Place puts a target into
 * the world, and Ask dispatches the skill and runs one tick. Results are read from Launch.Status,
 * from the skill's LauncherInput and from ActionNotes, which shows whether the skill ran and in
 * which frame.
 */
using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Ai;
using Framework.Tests.Actions;
using Framework.Tests.Combat;
using Framework.Tests.World;
using Framework.World;
using static Framework.World.OperationAiOptions;

namespace Framework.Tests.Ai;

/// <summary>
/// A unit at zero that looks along z, with a skill that reaches 5 and notes "frame:1". It sees up to 50 away, and all bodies are 1 wide.
/// </summary>
public sealed unsafe class AiLaunchTests : IDisposable
{
    private const int Body = 2000;
    private const int Walker = 2002;
    private const int Skill = 3000;

    private readonly SkillStage _skills = new(minds: [new ActorSensorSystemWrapper(), new AiLaunchSystemWrapper()]);
    /// <summary>
    /// The Operational component on the skill is built from this pointer, so a test that writes to
    /// the operation changes what the skill needs without setting the component again. The memory
    /// has to outlive the stage, which is why Dispose frees it last.
    /// </summary>
    private readonly Operation* _operation = (Operation*)NativeMemory.AllocateZeroed(sizeof(Operation), 8, AllocatorKind.Persistent);
    private readonly Entity _unit;
    private readonly Entity _skill;

    public AiLaunchTests()
    {
        const string body = """{ "$type": "ActorEntityWrapper" }, { "$type": "PhysicsBodySphereWrapper", "Features": "Visible" }""";
        _skills.Write(Body, body);
        // Only this kind, 2001, has a sensor and can launch. ExcludeSelf keeps the unit from
        // finding itself as a target.
        _skills.Write(Body + 1, body + """
            , { "$type": "ActorSensorWrapper", "VisionRadius": 50, "UpdateRate": 0, "Options": "ExcludeSelf" },
            { "$type": "AiLaunchWrapper" }
            """);
        _skills.Write(Walker, body + """, { "$type": "PhysicsMovementWrapper" }""");
        _unit = _skills.Spawn(Body + 1);
        _skill = _skills.Give(_unit, Skill, SkillStage.Track(SkillStage.Note(1)));
        *_operation = new()
        {
            Type = OperationType.Target,
            MaxDistance = 5,
            Ai = new()
            {
                Options = AutoTargeting | AutoSeeking | AutoAiming,
                MaxSeekDistance = 30,
                PreferredDistance = 4,
                AllowJitter = 0.985f,
            },
        };
        Stage.Set(_skill, new Operational(_operation));
        Stage.Tick();
    }

    private WorldStage Stage => _skills.Stage;

    /// <summary>
    /// Returns a reference into the world, so that Dispatch in Ask changes the component itself and
    /// not a copy.
    /// </summary>
    private ref AiLaunchComponent Launch => ref *Stage.World.Values->Accessor.Get<AiLaunchComponent>(Stage.Node(_unit));

    private ref LauncherInput Input => ref *Stage.World.Values->Accessor.GetInput(Stage.Node(_skill));

    public void Dispose()
    {
        _skills.Dispose();
        NativeMemory.Free(_operation, AllocatorKind.Persistent);
    }

    /// <summary>How a launch stands after its first tick. None of those that were given up has launched the skill.</summary>
    [Theory]
    [InlineData(OperationType.Target, AutoTargeting, 6, "launched")]
    [InlineData(OperationType.Target, AutoTargeting, 6.1, "given up")]
    [InlineData(OperationType.Target, AutoTargeting | AutoSeeking, 6.1, "Seeking")]
    [InlineData(OperationType.Target, AutoTargeting | AutoSeeking, 30.9, "Seeking")]
    [InlineData(OperationType.Target, AutoTargeting | AutoSeeking, 31.1, "given up")]
    [InlineData(OperationType.Target, AutoTargeting | AutoAiming, -3, "Aiming")]
    [InlineData(OperationType.Target, AutoTargeting, -3, "launched")]
    [InlineData(OperationType.Rect, AutoTargeting | PreferredTarget | AutoAiming, -3, "launched")]
    [InlineData(OperationType.Target, (OperationAiOptions)0, 3, "given up")]
    [InlineData(OperationType.Free, MustHaveTarget, 3, "given up")]
    [InlineData(OperationType.Free, PreferredTarget, 3, "launched")]
    [InlineData(OperationType.Free, AutoTargeting | AutoAiming, -3, "launched")]
    // Nobody is there.
    [InlineData(OperationType.Target, AutoTargeting, 99, "given up")]
    [InlineData(OperationType.Direction, AutoTargeting | PreferredTarget, 99, "launched")]
    public void A_unit_does_what_its_skill_needs(OperationType type, OperationAiOptions options, float distance, string expected)
    {
        // Distances run to the edge of the target, 1 before its middle. A reach of 5 therefore
        // allows 6 but not 6.1, and a seek distance of 30 allows 30.9 but not 31.1. A target at -3
        // stands behind the unit, and one at 99 is beyond the 50 that the sensor sees.
        _operation->Type = type;
        _operation->Ai.Options = options;
        LetItFindWays();
        Place(new(0, 0, distance));
        Ask();
        // The status is None both after a launch and after giving up, so the note tells the two
        // apart. It has to carry the current frame.
        Assert.Equal(expected, Launch.Status switch
        {
            AiLaunchStatus.None => ActionNotes.Read() == $"{_skills.Frame}:1" ? "launched" : "given up",
            var status => status.ToString(),
        });
    }

    [Fact]
    public void It_walks_until_it_is_a_little_nearer_than_needed_and_then_turns_and_launches()
    {
        LetItFindWays();
        var target = Place(new(0, 0, 12));
        Ask();
        var path = Stage.Get<PathFindingComponent>(_unit);
        Assert.Equal(Launch.PathFinding, path.Task.Id);
        Assert.Equal(new(0, 0, 11, 0.25f), path.Task.Preferred);
        // The 6 is the reach of 5 plus the 1 that the target's body adds.
        Assert.Equal(new(0, 0, 12, 6), path.Task.Finder1);

        // The target is now 5.6 away. That is within 6, yet the unit has to go on seeking, or a
        // target that steps back a little would be out of reach again.
        Stage.Move(_unit, new(0, 0, 6.4f));
        Stage.Tick();
        Assert.Equal(AiLaunchStatus.Seeking, Launch.Status);
        // From here the target is the root of 17, about 4.12, away. That is near enough to stop
        // walking, but the unit is turned away from it and has to aim first.
        Stage.Move(_unit, new(1, 0, 8));
        Stage.Set(_unit, new Rotation { Value = Mathematics.FromEuler(new(0, 1, 0)) });
        Stage.Tick();
        Assert.Equal(AiLaunchStatus.Aiming, Launch.Status);
        var steering = Stage.Get<MotionSteering>(_unit);
        Assert.Equal(_skills.Frame, steering.RunTime);
        Assert.Equal(0, steering.Running.W);
        Assert.Equal("", ActionNotes.Read());

        // The test does the turning itself: it makes the unit look where the steering points, and
        // the next tick launches.
        Stage.Set(_unit, new Rotation { Value = Mathematics.LookRotation(steering.Running.AsVector3(), CombatUtility.Up) });
        Stage.Tick();
        Assert.Equal($"{_skills.Frame}:1", ActionNotes.Read());
        Assert.Equal((EntityAbbr)_unit, Input.Master);
        Assert.Equal((EntityAbbr)target, Input[0]);
        Assert.Equal(AiLaunchStatus.None, Launch.Status);
        // The input holds the distance to the target's edge, about 4.12 less 1.
        Assert.Equal(MathF.Sqrt(17) - 1, Input.Vector.W, 3);
    }

    /// <summary>The shot and whoever walks past meet at the corner of a triangle with sides like 3, 4 and 5.</summary>
    [Fact]
    public void It_aims_at_where_even_a_slow_walker_will_be()
    {
        _operation->MaxDistance = 10;
        _operation->Ai.Options = AutoTargeting | PredictionAiming;
        _operation->Ai.ApproachValue = 2.5f;
        // The walker goes along x at 1.5 and the shot flies at 2.5. After 2.8 seconds he has gone
        // 4.2 and the shot 7, since 4.2, 5.6 and 7 are as 3, 4 and 5. The direction is thus (0.6,
        // 0, 0.8), and the distance is 7 less the 1 of his body.
        Stage.Set(Place(new(0, 0, 5.6f), Walker), new Velocity(new(1, 0, 0, 1.5f)));
        Ask();
        Assert.Equal(0, float4.Distance(new(0.6f, 0, 0.8f, 6), Input.Vector), 0.001f);
    }

    [Fact]
    public void It_walks_no_further_to_a_target_that_is_gone()
    {
        LetItFindWays();
        var target = Place(new(0, 0, 12));
        Ask();
        var path = Stage.Get<PathFindingComponent>(_unit);
        // Marks the walk as under way, so that there is something to cancel. Get returned a copy
        // here, which has to be set again.
        path.Execution.Status = PathFindingStatus.Moving;
        Stage.Set(_unit, path);
        Stage.Node(target)->SetDispose();
        Stage.Tick();
        Assert.Equal(PathFindingStatus.Canceling, Stage.Get<PathFindingComponent>(_unit).Execution.Status);
    }

    [Fact]
    public void Its_evaluators_choose_and_a_target_that_will_do_is_kept()
    {
        var far = Place(new(0, 0, 5));
        var near = Place(new(0, 0, 3));
        _operation->Targeting.Evaluator =
            new(new EntityTargetDistanceEvaluator { Options = EvaluatorByValueRangeOptions.MinFirst }.CreateEvaluator());
        Ask();
        Assert.Equal((EntityAbbr)near, Input[0]);
        Assert.Equal((EntityAbbr)near, Stage.Get<EntityTarget>(_unit).Value);

        // The evaluator would choose the nearer one again, but the target that the unit already
        // has is 5 away and in reach, so it stays.
        Stage.Set(_unit, new EntityTarget(far));
        Ask();
        Assert.Equal((EntityAbbr)far, Input[0]);
    }

    /// <summary>The unit is still turning when that happens.</summary>
    [Theory]
    [InlineData("dies")]
    [InlineData("leaves")]
    [InlineData("changes sides")]
    [InlineData("is gone")]
    public void A_target_is_let_go_in_the_tick_in_which_it_is_none_any_more(string change)
    {
        // Lets only type 0 be a target, so that the change to type 1 below makes this one unfit.
        _operation->Targeting.Filter = new(0, new EntityFilterEntry(EntityMatchType.TypeId, 0));
        var target = Place(new(0, 0, -3));
        Ask();
        Assert.Equal(AiLaunchStatus.Aiming, Launch.Status);
        switch (change)
        {
            case "dies":
                Stage.World.Values->Accessor.GetLived(Stage.Node(target))->Kill(0);
                break;
            case "leaves":
                // At 7 it is out of the reach of 6. The launch has to end, not turn into seeking,
                // in a test that has not called LetItFindWays.
                Stage.Move(target, new(0, 0, -7));
                break;
            case "changes sides":
                Stage.Node(target)->TypeId = 1;
                break;
            case "is gone":
                Stage.Node(target)->SetDispose();
                break;
        }
        Stage.Tick();
        Assert.Equal(AiLaunchStatus.None, Launch.Status);
        Assert.Equal(default, Launch.Target);
        // Further ticks show that the skill is not launched late either.
        Stage.Tick(5);
        Assert.Equal("", ActionNotes.Read());
    }

    [Fact]
    public void Who_only_prefers_a_target_launches_as_it_stands_when_that_dies()
    {
        _operation->Type = OperationType.Direction;
        _operation->Ai.Options |= PreferredTarget;
        var target = Place(new(0, 0, -3));
        Ask();
        Stage.Node(target)->SetDispose();
        Stage.Tick();
        // Without a target the input falls back to the way the unit looks, along z, and to the
        // full MaxDistance of 5. The note below must be from this tick alone, so the unit was
        // still turning when Ask returned.
        Assert.Equal(new float4(0, 0, 1, 5), Input.Vector);
        Assert.Equal(0, Input.Count);
        Assert.Equal($"{_skills.Frame}:1", ActionNotes.Read());
    }

    [Theory]
    [InlineData(true, 0, 0, 0, false)]
    [InlineData(false, 0, 0, 1, false)]
    [InlineData(false, 2, 3, 0, false)]
    [InlineData(false, 3, 3, 0, true)]
    [InlineData(false, 3, 0, 0, true)]
    public void A_skill_that_rests_or_counts_less_than_what_the_unit_does_is_given_up(
        bool isOff, int priority, int busy, int cooling, bool launches)
    {
        ref var launcher = ref *Stage.World.Values->Accessor.GetLauncher(Stage.Node(_skill));
        launcher.SoloPriority = priority;
        launcher.CoolingDown = cooling;
        launcher.SetStatus(RoutineLauncherStatus.Disabled, isOff);
        // Calls the check directly, without a tick. An equal priority is enough: 3 against 3
        // launches and 2 against 3 does not. One tick of cooling down or the Disabled status is
        // enough to refuse.
        Assert.Equal(launches, AiLaunchJob.CanExecute(launcher, new() { Priority = busy }));
    }

    [Fact]
    public void A_unit_whose_skill_can_not_be_aimed_is_named_and_harms_no_other()
    {
        Place(new(0, 0, 3));
        var other = _skills.Spawn(Body + 1);
        // Hands the other unit an entity that is no skill. Both launches are handled in the tick
        // within Ask, and the error must not keep the first unit from launching.
        Stage.World.Values->Accessor.Get<AiLaunchComponent>(Stage.Node(other))->Dispatch(_unit);
        Ask();
        Assert.Equal($"{_skills.Frame}:1", ActionNotes.Read());
        Assert.Contains("cannot be launch operational:False launcher:False", Stage.ReadError());
    }

    private void LetItFindWays()
    {
        // Seeking writes its task into this component, so tests that expect the unit to walk call
        // this before Ask.
        Stage.Set(_unit, new PathFindingComponent { QueryId = -1 });
        Stage.Tick();
    }

    private Entity Place(float3 at, int kind = Body)
    {
        var entity = _skills.Spawn(kind);
        Stage.Move(entity, at);
        // Gives the sensor time to find the target at its new place before Ask dispatches.
        Stage.Tick(2);
        return entity;
    }

    private void Ask()
    {
        // Drops older notes, so that what is read later comes from this launch.
        ActionNotes.Read();
        Launch.Dispatch(_skill);
        Stage.Tick();
    }
}
