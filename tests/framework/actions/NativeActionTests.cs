/*
 * Checks how authored actions are laid out as bodies in native memory and what those bodies do
 * when they are called. The early tests compare sizes, or create actions in slots on the stack and
 * read their headers and bodies back. Those that play something launch a routine on a
 * RoutineStage, which supplies the world, a master, a launcher and a live track, and hand it one
 * action at a time through Call. The effect is then read from the track's blackboard, from
 * components in the world or from ActionNotes. That list is static, so a test empties it with Read
 * before it compares notes.
 */
using System.Runtime.CompilerServices;
using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.Actions;
using Framework.Ai;
using Framework.Combat;
using Framework.Map;
using Framework.World;
using static Framework.Tests.Actions.RoutineStage;

namespace Framework.Tests.Actions;

/// <summary>
/// Unsafe because the tests hold raw pointers: to slots from stackalloc, which end with their
/// method, and to tracks from GetTrack, which are used before the stage is disposed. RoutineStage
/// is imported statically, so the bare calls to Read and Track are its methods.
/// </summary>
public unsafe class NativeActionTests
{
    /// <summary>Bodies lie side by side in native memory, and tracks step over them by their sizes. Each new action gets a row.</summary>
    [Theory]
    [InlineData(typeof(ActorResourcesNumberComparerAction), 36)]
    [InlineData(typeof(ActorStatusAction), 12)]
    [InlineData(typeof(AddCountAction), 16)]
    [InlineData(typeof(AddEntityCustomDataAction), 16)]
    [InlineData(typeof(BuildingEntityAction), 5)]
    [InlineData(typeof(CalculateFloatAction), 24)]
    [InlineData(typeof(CalculateIntAction), 24)]
    [InlineData(typeof(CheckDebrisPilesEntityAction), 6)]
    [InlineData(typeof(CityRobotOccupyAction), 10)]
    [InlineData(typeof(CityWorkStateCondition), 12)]
    [InlineData(typeof(ConsumeCountAction), 20)]
    [InlineData(typeof(ConsumeItemAction), 48)]
    [InlineData(typeof(ConsumeResourceAction), 24)]
    [InlineData(typeof(ConsumeWarehouseResourceAction), 20)]
    [InlineData(typeof(CoolDownCompare), 20)]
    [InlineData(typeof(CooldownAction), 20)]
    [InlineData(typeof(DebugAction), 4)]
    [InlineData(typeof(DisposeAction), 6)]
    [InlineData(typeof(EntityClassifyCondition), 12)]
    [InlineData(typeof(EntityExistConditionAction), 12)]
    [InlineData(typeof(EntityReadAction<GetPositionAction, float3>), 9)]
    [InlineData(typeof(FindAvailableFormationSeatAction), 9)]
    [InlineData(typeof(Float2IntAction), 12)]
    [InlineData(typeof(FloatCompareAction), 20)]
    [InlineData(typeof(ForLoopAction), 20)]
    [InlineData(typeof(ForwardToQuaternion), 36)]
    [InlineData(typeof(GetActorDummyAction), 24)]
    [InlineData(typeof(GetActorDummyOffsetAction), 16)]
    [InlineData(typeof(GetActorDummyPositionAction), 16)]
    [InlineData(typeof(GetActorForwardOffsetAction), 40)]
    [InlineData(typeof(GetDamageAction), 14)]
    [InlineData(typeof(GetEntityAction), 44)]
    [InlineData(typeof(GetEntityCountAction), 20)]
    [InlineData(typeof(GetEntityCustomDataAction), 24)]
    [InlineData(typeof(GetEntityLivedTimeAction), 13)]
    [InlineData(typeof(GetEntityNumberAction), 24)]
    [InlineData(typeof(GetEntityResourceAction), 24)]
    [InlineData(typeof(GetEntitySubCountAction), 48)]
    [InlineData(typeof(GetEntityTargetAction), 20)]
    [InlineData(typeof(GetEntityTimeAction), 24)]
    [InlineData(typeof(GetFormationOccupiedTRAction), 13)]
    [InlineData(typeof(GetFormationSeatPositionAction), 24)]
    [InlineData(typeof(GetFormationTRAction), 24)]
    [InlineData(typeof(GetOccupyWorkEntityAction), 9)]
    [InlineData(typeof(GroupAction), 8)]
    [InlineData(typeof(HasActorStatusCondition), 12)]
    [InlineData(typeof(Int2FloatAction), 12)]
    [InlineData(typeof(IntegerCompareAction), 20)]
    [InlineData(typeof(IsFormationMovedAction), 24)]
    [InlineData(typeof(KillAction), 12)]
    [InlineData(typeof(LoopAction), 28)]
    [InlineData(typeof(MovementAction), 36)]
    [InlineData(typeof(NumberChoiceAction<MaxFloatAction, float>), 20)]
    [InlineData(typeof(ParabolicAction), 56)]
    [InlineData(typeof(PlaySpeedAction), 8)]
    [InlineData(typeof(PredictPositionAction), 24)]
    [InlineData(typeof(PredictPositionFixedSpeedAction), 40)]
    [InlineData(typeof(QuaternionToForward), 24)]
    [InlineData(typeof(RandomCountByEntityDataAction), 28)]
    [InlineData(typeof(RandomEntitiesAction), 24)]
    [InlineData(typeof(RandomEntitiesByEntityDataAction), 24)]
    [InlineData(typeof(RandomEntityAction), 72)]
    [InlineData(typeof(RandomFloatAction), 20)]
    [InlineData(typeof(RandomIntAction), 20)]
    [InlineData(typeof(RandomQuaternionAction), 36)]
    [InlineData(typeof(RandomRotationAction), 44)]
    [InlineData(typeof(RandomVectorAction<float2>), 32)]
    [InlineData(typeof(RandomVectorAction<float3>), 40)]
    [InlineData(typeof(RandomVectorAction<float4>), 48)]
    [InlineData(typeof(RemoveEntityCustomDataAction), 16)]
    [InlineData(typeof(ResetEntityAction), 7)]
    [InlineData(typeof(ResetOccupierTiledRectAction), 32)]
    [InlineData(typeof(ResurgenceAction), 5)]
    [InlineData(typeof(ReturnAction), 4)]
    [InlineData(typeof(RotateByAction), 32)]
    [InlineData(typeof(RotateToAction), 36)]
    [InlineData(typeof(SearchDebrisPilesEntityAction), 5)]
    [InlineData(typeof(SelectConstructionTimerEntityCountAction), 13)]
    [InlineData(typeof(SearchTileRectAction), 484)]
    [InlineData(typeof(SearchTileRectInMapAction), 480)]
    [InlineData(typeof(SearchTileRectInMapAction.GetTileRectCenterAction), 24)]
    [InlineData(typeof(SelectEntityAssetAction), 52)]
    [InlineData(typeof(SelectSubEntityAction), 48)]
    [InlineData(typeof(SelectSubEntityByIdAction), 24)]
    [InlineData(typeof(SelectWarehouseEntityCountAction), 13)]
    [InlineData(typeof(SelectorAction), 44)]
    [InlineData(typeof(SetActorStatusAction), 20)]
    [InlineData(typeof(SetBlackboardAction<float2>), 12)]
    [InlineData(typeof(SetBlackboardAction<float3>), 16)]
    [InlineData(typeof(SetBlackboardAction<float4>), 20)]
    [InlineData(typeof(SetBlackboardAction<float>), 8)]
    [InlineData(typeof(SetBlackboardAction<int>), 8)]
    [InlineData(typeof(SetBuildActorStatusAction), 16)]
    [InlineData(typeof(SetCityWorkStateEntityAction), 12)]
    [InlineData(typeof(SetEntityLevelAction), 36)]
    [InlineData(typeof(SetEntityNumberAction), 20)]
    [InlineData(typeof(SetEntityRotationAction), 28)]
    [InlineData(typeof(SetEntityRotationByForwardAction), 24)]
    [InlineData(typeof(SetEntityTranslationAction), 24)]
    [InlineData(typeof(SetFormationPositionAction), 24)]
    [InlineData(typeof(SetLauncherStatusAction), 16)]
    [InlineData(typeof(SkillEmpty), 4)]
    [InlineData(typeof(SkillGetEntityById), 12)]
    [InlineData(typeof(SkillWaitingAction), 8)]
    [InlineData(typeof(SpawnEntityAction), 48)]
    [InlineData(typeof(SpawnResourceAction), 20)]
    [InlineData(typeof(SpawnWarehouseResourceAction), 28)]
    [InlineData(typeof(StatusConditionAction), 16)]
    [InlineData(typeof(Vector2RotateAction), 24)]
    [InlineData(typeof(Vector3CrossAction), 36)]
    [InlineData(typeof(Vector3RotateAction), 36)]
    [InlineData(typeof(Vector4ToVector3), 24)]
    [InlineData(typeof(VectorCalculateAction<float2>), 36)]
    [InlineData(typeof(VectorCalculateAction<float3>), 44)]
    [InlineData(typeof(VectorCalculateAction<float4>), 52)]
    [InlineData(typeof(VectorDistanceAction<float3>), 40)]
    [InlineData(typeof(VectorDotAction<float3>), 36)]
    [InlineData(typeof(VectorLengthAction<float3>), 24)]
    [InlineData(typeof(VectorNormalizeAction<float3>), 36)]
    [InlineData(typeof(VectorScalarMultiplication<float3>), 28)]
    [InlineData(typeof(WalkToEntityAction), 20)]
    [InlineData(typeof(WhileLoopAction), 8)]
    [InlineData(typeof(AiLaunchInputAction), 10)]
    [InlineData(typeof(CheckIdealFollowPointAction), 32)]
    [InlineData(typeof(CheckSensorAction), 40)]
    [InlineData(typeof(ClearEntityTargetAction), 5)]
    [InlineData(typeof(DistanceConditionAction), 24)]
    [InlineData(typeof(EntityFilterDetectAction), 40)]
    [InlineData(typeof(GetEntityAiLockAction), 9)]
    [InlineData(typeof(GetEntityVisionAction), 9)]
    [InlineData(typeof(HasTargetAction), 9)]
    [InlineData(typeof(InAttackRangeAction), 15)]
    [InlineData(typeof(InVisionAction), 10)]
    [InlineData(typeof(InterruptSkillAction), 12)]
    [InlineData(typeof(IsAiLockAction), 9)]
    [InlineData(typeof(IsAiLockedAction), 9)]
    [InlineData(typeof(IsAiStateAction), 16)]
    [InlineData(typeof(IsIdleAction), 12)]
    [InlineData(typeof(PathfindingAction), 32)]
    [InlineData(typeof(PathfindingToTargetAction), 36)]
    [InlineData(typeof(SelectAvailableSkillAction), 48)]
    [InlineData(typeof(SelectTargetBySensorAction), 224)]
    [InlineData(typeof(SelectTargetFromHostilityAction), 216)]
    [InlineData(typeof(SelectTargetFromSensorAndHostilityAction), 216)]
    [InlineData(typeof(SetAiLockAction), 14)]
    [InlineData(typeof(SetAiStateAction), 12)]
    [InlineData(typeof(SetEntityPatrolStateAction), 12)]
    [InlineData(typeof(SetEntityTargetAction), 10)]
    [InlineData(typeof(WaitAction), 4)]
    [InlineData(typeof(WaitPathfindingOverAction), 16)]
    [InlineData(typeof(WanderAction), 40)]
    // What a spawn adds:
    [InlineData(typeof(SpawnEntityPostprocessRecord), 12)]
    [InlineData(typeof(CityInheritPostprocessor<InheritedStore>), 5)]
    [InlineData(typeof(ConstructionStateDataPostprocessor), 8)]
    [InlineData(typeof(EntityCustomDataPostprocessor), 8)]
    [InlineData(typeof(EntityLevelDataPostprocessor), 8)]
    [InlineData(typeof(EntityPositionPostprocessor), 16)]
    [InlineData(typeof(EntityRotationByForwardPostprocessor), 16)]
    [InlineData(typeof(EntityRotationPostprocessor), 20)]
    [InlineData(typeof(EntityTiledRectPostprocessor), 24)]
    [InlineData(typeof(EntityTimeDataPostprocessor), 24)]
    [InlineData(typeof(EntityVelocityPostprocessor), 28)]
    // What runs them:
    [InlineData(typeof(NativeTrackRuntime), NativeTrackRuntime.Bytes)]
    [InlineData(typeof(TrackTimeStack), TrackTimeStack.SIZE)]
    [InlineData(typeof(TrackDataStack), TrackDataStack.SIZE)]
    [InlineData(typeof(NativeRoutineContext), NativeRoutineContext.SIZE)]
    [InlineData(typeof(NativeRoutine), 420)]
    public void Every_body_has_its_size(Type type, int bytes) => Assert.Equal(bytes, RuntimeHelpers.SizeOf(type.TypeHandle));

    /// <summary>
    /// Times are authored in seconds and laid out in frames. The essential carries 30 frames a
    /// second, so a time of 0.5 becomes frame 15 and a time of 1 becomes frame 30.
    /// </summary>
    [Fact]
    public void A_wrapper_tells_when_its_action_runs_and_how_it_waits()
    {
        // Four slots are just enough for the three actions below: one for each note, and two for
        // the float4 action, which starts at slot 2 and covers slot 3 as well.
        var slots = stackalloc NativeAction[4];
        // The last argument points behind the last slot. It is the limit for the creation, not a
        // place to write to.
        var essential = new NativeActionCreateEssential(new(30), CombatRuntimeType.Normal, slots + 4);

        new Note { Time = 0.5f, options = SkillConditionOptions.WaitingGlobally, Id = 7 }.CreateNative(slots, essential);
        // No duration is set here, so the end that is checked below comes from the wrapper's
        // default: 45 - 30 = 15 frames, or half a second.
        new LastingNote { Time = 1, Id = 8 }.CreateNative(slots + 1, essential);
        new SkillSetBlackboardFloat4Action { Value = new(1, 2, 3, 4) }.CreateNative(slots + 2, essential);

        // A note is a condition without a duration, so it begins and ends in the same frame.
        Assert.Equal(15, slots->Begin);
        Assert.Equal(15, slots->End);
        // The way of waiting has its own place in the header, apart from the option flags, which
        // stay 0 for this note.
        Assert.Equal(NativeActionWaiting.Global, slots->Header.Waiting);
        Assert.Equal((NativeActionOptions)0, slots->Header.Options);
        Assert.Equal(30, slots[1].Begin);
        Assert.Equal(45, slots[1].End);
        Assert.Equal(NativeActionOptions.PersistentAction, slots[1].Header.Options);
        // NodeMemory is the number of slots that an action takes, and so the step to the one
        // behind it. The 20 bytes of the float4 body don't fit into the single slot that is enough
        // for a note, hence the 2.
        Assert.Equal([1, 1, 2], [slots->Header.NodeMemory, slots[1].Header.NodeMemory, slots[2].Header.NodeMemory]);
        Assert.Equal(7, slots->Body<NoteAction>()->Id);
        Assert.Equal(8, slots[1].Body<LastingNoteAction>()->Id);
        // W is the last of the four floats and lies in the part of the body that spills into the
        // second slot, so this also shows that the spilled part was written.
        Assert.Equal(4, slots[2].Body<SetBlackboardAction<float4>>()->Value.W);
        // This action needs two slots, but slot 3 is the last one before the limit. The creation
        // has to throw instead of writing behind the block.
        Assert.Throws<InvalidOperationException>(() => new SkillSetBlackboardFloat4Action().CreateNative(slots + 3, essential));
        // Twenty needed items are too many even when the creation may start at the first slot and
        // use the whole block.
        var needs = new SkillConsumeWarehouseResourcesAction { NeedItems = [.. new NeedItem[20]] };
        Assert.Throws<InvalidOperationException>(() => needs.CreateNative(slots, essential));
    }

    /// <summary>
    /// The header of a container counts the container itself and what is nested in it, so one step
    /// leads past the whole of it.
    /// </summary>
    [Fact]
    public void A_container_counts_the_slots_of_all_it_holds()
    {
        // This loop needs 5 slots: 2 for itself, 2 for the float4 action, none for the disabled
        // note and 1 for the last note.
        var loop = new NativeLoopContainer { Actions = [new SkillSetBlackboardFloat4Action(), new Note { Enabled = false }, new Note()] };
        var slots = stackalloc NativeAction[255];
        var essential = new NativeActionCreateEssential(new(30), CombatRuntimeType.Normal, slots + 255);

        // The outer loop adds 2 slots for itself and 1 for its own note: 2 + 5 + 1 = 8.
        new NativeLoopContainer { Actions = [loop, new Note()] }.CreateNative(slots, essential);
        // The indexes are the slots where an action starts: the outer loop at 0, the inner loop at
        // 2, the float4 action at 4, the inner note at 6 and the outer note at 7. If the disabled
        // note took a slot, the notes behind it would be shifted by one.
        Assert.Equal([8, 5, 2, 1, 1], new[] { 0, 2, 4, 6, 7 }.Select(i => (int)slots[i].Header.NodeMemory));

        // 51 inner loops need 2 + 51 * 5 = 257 slots, two more than the block has, while fifty
        // would need 252.
        var huge = new NativeLoopContainer { Actions = [.. Enumerable.Repeat(loop, 51)] };
        Assert.Throws<InvalidOperationException>(() => huge.CreateNative(slots, essential));
    }

    /// <summary>
    /// An author may write a bare value where a variable is expected, or an object with Scope and
    /// Index where the value is to be read from a blackboard. Nothing is launched here; the test
    /// looks at the objects that come from the text.
    /// </summary>
    [Fact]
    public void Plain_values_can_be_authored_plainly()
    {
        var routine = Read("""
            { "$type": "SkillKillAction", "Entity": "Master", "Delta": 2, "m_Time": 1 },
            { "$type": "SkillCalculateFloatAction", "A": 5, "CalculateType": "Plus", "B": { "Scope": "MasterNumber", "Index": 2 },
              "Write": { "Scope": "Track", "Index": 3 } },
            { "$type": "SkillGroupActionWrapper", "Bodies": [{ "$type": "SkillWaitingActionWrapper", "Value": 3 }] }
            """);
        // The objects in the text become the actions of one track, in the order in which they are
        // written, so they are found by index in the first sequence.
        var actions = ((NativeActionSequence)routine.Action.Actions![0]).Actions!;

        // The declared type makes the authored field convert to the variable that is used at run
        // time. The bare word sets the type of the selector, and the relation that is left out
        // becomes Self.
        Variable<EntitySelector> entity = ((SkillKillAction)actions[0]).Entity;
        Assert.Equal(TrackTargetType.Master, entity.Value.Type);
        Assert.Equal(EntityRelation.Self, entity.Value.Relation);
        var sum = (SkillCalculateFloatAction)actions[1];
        // The conversions are checked by their texts, because these tell the kinds apart: a
        // constant shows just its value, a variable read from a blackboard shows scope and index,
        // and an address to write to stands in brackets.
        Assert.Equal(["Single 5", "Single MasterNumber 2", "[Track:3]"],
            [((Variable<float>)sum.A).ToString(), ((Variable<float>)sum.B).ToString(), ((BlackboardAccessor)sum.Write).ToString()]);
        Assert.Equal(3, ((SkillWaitingActionWrapper)((SkillGroupActionWrapper)actions[2]).Bodies[0]).Value.Value);

        // A word in place of a number has to be refused while the text is read, and the message
        // must name the field so that an author can find it.
        var refused = Assert.Throws<ContentException>(() => Read("""{ "$type": "SkillKillAction", "Delta": "soon" }"""));
        Assert.Contains("Delta", refused.Message);
    }

    /// <summary>
    /// The columns are the scope, the index, the number that a read must give and whether the scope
    /// can be written. A null number means that the read itself must throw. TrackProperty and
    /// TrackNumber give the master's values, 15 and 12.9, because the track targets the master
    /// here.
    /// </summary>
    [Theory]
    [InlineData(RoutineScope.Track, 0, 11f, true)]
    [InlineData(RoutineScope.Routine, 0, 12f, true)]
    [InlineData(RoutineScope.RoutineInput, 2, 3f, false)]
    [InlineData(RoutineScope.World, 0, 13f, false)]
    [InlineData(RoutineScope.LauncherProperty, 0, 14f, true)]
    [InlineData(RoutineScope.MasterProperty, 0, 15f, true)]
    [InlineData(RoutineScope.TrackProperty, 0, 15f, true)]
    [InlineData(RoutineScope.MasterNumber, 2, 12.9f, false)]
    [InlineData(RoutineScope.TrackNumber, 2, 12.9f, false)]
    [InlineData(RoutineScope.MasterOriginNumber, 2, null, false)]
    public void An_action_reads_and_writes_where_its_address_says(RoutineScope scope, int index, float? value, bool writable)
    {
        using var stage = new RoutineStage();
        // The places that are filled here get different numbers, so a read that goes astray is
        // noticed. Attack is what index 2 of the number scopes gives. The 3 expected from
        // RoutineInput isn't set here; it comes with the launch.
        stage.World.Set(stage.Master, new EntityNumber(new() { Attack = 12.9f }));
        stage.System.SetProperty(0, 13f);
        SetProperty(stage.Launcher, 14);
        SetProperty(stage.Master, 15);
        var routine = stage.Launch(Track(new Note()));
        var track = stage.GetTrack(routine, 0);
        // The blackboards of the track and of its root, which is the Routine scope, get different
        // values at the same index, so mixing up the two scopes can't pass.
        track->Blackboard.Set(0, 11f);
        track->Root->Blackboard.Set(0, 12f);

        // The read is tested through an addition whose B is left out and adds nothing, so the sum
        // is the value at the address. It goes to cell 1, because cell 0 is itself the source in
        // the Track case and must stay as it is.
        var read = new SkillCalculateFloatAction
        {
            A = VariableInfo<float>.Blackboard(index, scope),
            CalculateType = NumberCalculationType.Plus,
            Write = new(RoutineScope.Track, 1),
        };
        if (value == null)
            Assert.Equal($"Get Blackboard from {scope} ERROR", Assert.Throws<Exception>(() => stage.Call(read, routine)).Message);
        else
        {
            stage.Call(read, routine);
            Assert.Equal(value, track->Blackboard.Get<float>(1));
        }

        // The same address is now the target. Where a write is refused, the test ends after the
        // exception, as there is nothing to read back.
        var write = new SkillSetBlackboardFloatAction { Index = new(scope, index), Value = 99 };
        if (!writable)
        {
            Assert.Equal($"write to {scope} isn't allowed", Assert.Throws<Exception>(() => stage.Call(write, routine)).Message);
            return;
        }
        stage.Call(write, routine);
        // Cell 1 still holds the first value. Reading again carries the 99 from the address to
        // cell 1, so a write that went elsewhere would leave the old number there.
        stage.Call(read, routine);
        Assert.Equal(99, track->Blackboard.Get<float>(1));

        // Replaces the blackboard of the entity with a new one in which just property 0 is set.
        void SetProperty(Entity entity, float number)
        {
            var blackboard = new EntityBlackboard();
            blackboard.SetProperty(0, number);
            stage.World.Set(entity, blackboard);
        }
    }

    /// <summary>
    /// Converting a float variable to int drops the fraction. 2.9 gives two rounds, where rounding
    /// would give three, and -3.7 gives a negative count.
    /// </summary>
    [Fact]
    public void A_whole_number_is_cut_from_a_fighters_number()
    {
        using var stage = new RoutineStage();
        stage.World.Set(stage.Master, new EntityNumber(new() { Attack = -3.7f }));
        var routine = stage.Launch(Track(new Note()));
        var attack = VariableInfo<int>.Blackboard(2, RoutineScope.MasterNumber);
        // The count is looked up in the master's numbers when the loop is called, so this one loop
        // gives other results after the world has changed.
        var loop = new ForLoopActionWrapper { Count = attack, Bodies = { new Note() } };

        ActionNotes.Read();
        // A count below zero is no error: the loop succeeds without calling its body.
        Assert.Equal(NativeActionNodeReturn.Succeed, stage.Call(loop, routine));
        Assert.Equal("", ActionNotes.Read());
        stage.World.Set(stage.Master, new EntityNumber(new() { Attack = 2.9f }));
        stage.Call(loop, routine);
        // Both rounds run in one call and thus in one frame: 1000 is the stage's frame, and 0 is
        // the Id that the note was left with.
        Assert.Equal("1000:0 1000:0", ActionNotes.Read());
    }

    /// <summary>
    /// The last column names the entity that must change. The launcher's parent is the master, so
    /// that row ends at the master. Null stands for a selector that finds nobody, and the call then
    /// throws.
    /// </summary>
    [Theory]
    [InlineData(TrackTargetType.My, EntityRelation.Self, "Master")]
    [InlineData(TrackTargetType.Launcher, EntityRelation.Self, "Launcher")]
    [InlineData(TrackTargetType.Launcher, EntityRelation.Parent, "Master")]
    [InlineData(TrackTargetType.Launcher, EntityRelation.Group, null)]
    [InlineData(TrackTargetType.None, EntityRelation.Self, null)]
    public void An_action_changes_the_entity_that_it_names(TrackTargetType type, EntityRelation relation, string? changed)
    {
        using var stage = new RoutineStage();
        var routine = stage.Launch(Track(new Note()));
        var kill = new SkillKillAction { Entity = VariableEntitySelector.Constant(type, relation), Delta = 3 };
        if (changed == null)
            Assert.Throws<NullReferenceException>(() => stage.Call(kill, routine));
        else
            stage.Call(kill, routine);
        // Both entities are checked in each row, also after an exception, so a change to the wrong
        // one fails the test as well. A Timer of 3 is the Delta from above.
        Assert.Equal(changed == "Master", stage.World.Get<EntityLived>(stage.Master).Timer == 3);
        Assert.Equal(changed == "Launcher", stage.World.Get<EntityLived>(stage.Launcher).Timer == 3);
    }

    /// <summary>
    /// The loop runs its rounds inside a single call, so one that never ends would hang the caller.
    /// It has to give up with an exception.
    /// </summary>
    [Fact]
    public void A_loop_whose_condition_always_holds_is_broken_off()
    {
        using var stage = new RoutineStage();
        var routine = stage.Launch(Track(new Note()));
        // A ReturnActionWrapper without a Return succeeds, which makes it a condition that holds
        // in every round.
        var loop = new WhileLoopActionWrapper { Condition = new ReturnActionWrapper(), Bodies = { new ReturnActionWrapper() } };
        Assert.Throws<InvalidOperationException>(() => stage.Call(loop, routine));

        ActionNotes.Read();
        // A failing condition is the sign to stop, not a failure of the loop: the loop succeeds,
        // and its body isn't called.
        loop = new() { Condition = new ReturnActionWrapper { Return = ENativeActionNodeReturn.Failed }, Bodies = { new Note() } };
        Assert.Equal(NativeActionNodeReturn.Succeed, stage.Call(loop, routine));
        Assert.Equal("", ActionNotes.Read());
        // DO_WHILE calls the body before it asks the condition, so the same failing condition now
        // lets one round through.
        loop.Type = WhileLoopType.DO_WHILE;
        stage.Call(loop, routine);
        Assert.Equal("1000:0", ActionNotes.Read());
    }

    [Fact]
    public void A_new_entity_finds_its_values_one_behind_the_other()
    {
        var point = new VariableDefinitionVector3 { Value = new(1, 2, 3) };
        VariableDefinition[] values = [new VariableDefinitionInt { Value = 7 }, point, new VariableDefinitionEntityAsset()];
        // Dimension counts cells of four bytes. With the values one behind the other, the int
        // takes cell 0, the vector cells 1 to 3 and the asset cell 4.
        Assert.Equal([1, 3, 1], values.Select(value => value.Dimension));
        // Two floats of four bytes come before Z, so it starts at byte 8.
        Assert.Equal(3f, BitConverter.ToSingle(point.GetValue()[8..]));
    }
}
