/*
 * Launches small routines on a RoutineStage with room for four and compares what they noted, as
 * frame:id, with a text worked out by hand. The stage begins at frame 1000, so an action at time 2
 * is expected at 1002. ActionNotes are shared by all stages and are emptied before each test,
 * while the stage is new for each test and gives its memory back in Dispose.
 */
using Framework.Actions;
using Framework.World;
using Tests.Shared;
using static Framework.Tests.Actions.RoutineStage;

namespace Framework.Tests.Actions;

public sealed unsafe class RoutineTests : IDisposable
{
    private readonly RoutineStage _stage = new(capacity: 4);

    public RoutineTests() => ActionNotes.Read();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void A_track_runs_for_each_target_that_is_left()
    {
        // The first track runs once for each target. One target goes after frame 1000, so the note
        // at time 2 comes once and not twice, and the routine still succeeds.
        _stage.Targets = [_stage.World.Create(), _stage.World.Create()];
        var hits = new NativeActionSequence
        {
            Apply2 = NativeTrackBelongType.Target,
            options = ActionSequenceOptions.ForExecuting | ActionSequenceOptions.NotAffect,
            Actions = [new SkillKillAction { Delta = 5 }, new Note { Time = 2, Id = 1 }],
        };
        var routine = _stage.Launch(hits, Track(new Note { Time = 3, Id = 2 }));
        _stage.Run();
        Assert.All(_stage.Targets, target => Assert.Equal(5, _stage.World.Get<EntityLived>(target).Timer));

        _stage.World.Node(_stage.Targets[0])->SetDisposed(EntityNode.DISPOSED, int.MaxValue);
        _stage.Run(3);
        Assert.Equal("1002:1 1003:2", ActionNotes.Read());
        Assert.True(_stage.Get(routine)->HasCode(NativeActionCode.Succeed));
    }

    [Fact]
    public void A_wait_of_the_whole_routine_goes_on_once_in_a_frame_and_what_is_owed_runs_at_once()
    {
        // The wait begins in frame 1000 and ends in 1003. The second track's notes for times 1, 2
        // and 3 are held back until then and run together in 1003, while those for 4 and 5 come in
        // their own frames, so its clock was not put back.
        _stage.Launch(
            Track(new SkillWaitingActionWrapper { Value = 3, options = SkillConditionOptions.WaitingGlobally }, new Note { Id = 1 }),
            Track([.. Enumerable.Range(0, 6).Select(i => new Note { Time = i, Id = 10 + i })]));
        _stage.Run(6);
        Assert.Equal("1000:10 1003:1 1003:11 1003:12 1003:13 1004:14 1005:15", ActionNotes.Read());
    }

    [Fact]
    public void A_condition_that_waits_is_asked_again_and_holds_up_nothing()
    {
        // The condition is asked in 1000, 1001 and 1002, where Until lets it pass. The second note
        // keeps its time 4 and comes in 1004, not two frames later.
        _stage.Launch(new NativeActionSequence
        {
            ConditionNodes = 1,
            Actions = [new Note { Id = 1, Until = 1002, options = SkillConditionOptions.WaitingLocally }, new Note { Id = 2, Time = 4 }],
        });
        _stage.Run(6);
        Assert.Equal("1000:1 1001:1 1002:1 1004:2", ActionNotes.Read());
    }

    [Fact]
    public void An_action_that_throws_ends_its_routine_and_gives_everything_back()
    {
        // The second track breaks in frame 1001, while the first is in the middle of its lasting
        // note. That note must still get its Exit, and the solo task must be free again.
        var broken = new Routine
        {
            SoloPriority = 5,
            Action =
            {
                Actions =
                [
                    Track(new LastingNote { Id = 1, m_Duration = 9 }),
                    Track(new SkillGroupActionWrapper { Time = 1, Bodies = { new SkillPlaySpeedAction() } }),
                ],
            },
        };
        var routine = _stage.Launch(broken);
        // A second routine, launched after the broken one, shows that the failure stays with its
        // own routine: it still writes its note in frame 1001.
        var other = _stage.Launch(Track(new Note { Id = 2, Time = 1 }));
        Assert.Equal((int)routine.GetRaw, _stage.World.Get<SoloTaskComponent>(_stage.Master).SoloInstance);
        Assert.True(_stage.Launch(broken).GetRaw == 0, "The master is busy.");

        _stage.Run(2);
        Assert.Equal("1000:1Enter1 1000:1Update1 1001:1Update1 1001:1Exit1 1001:2", ActionNotes.Read());
        var error = _stage.World.ReadError();
        Assert.Contains("Routine 0", error);
        Assert.Contains("track 1: PlaySpeedAction has failed", error);
        Assert.True(_stage.World.Get<SoloTaskComponent>(_stage.Master).IsIdle);
        Assert.True(_stage.Get(other)->HasCode(NativeActionCode.Succeed));

        // All places are free again.
        _stage.Run();
        // Run releases what ended in the frame before, so the stage is empty here. Four launches
        // fill it to its capacity and would fail if one place had been kept.
        for (var i = 0; i < 4; i++)
            Assert.True(_stage.Launch(Track(new Note())).NotNull);
    }

    [Fact]
    public void A_launch_without_room_takes_nothing()
    {
        var routine = new Routine { SoloPriority = 1, Action = { Actions = [.. Enumerable.Repeat(Track(new Note()), 10)] } };
        _stage.Launch(routine);
        for (var i = 0; i < 9; i++)
        {
            // With an equal priority a busy master would only give a null index, as in the test
            // above. A rising one gets the launch as far as looking for room, where it throws.
            routine.SoloPriority++;
            Assert.Throws<OutOfMemoryException>(() => _stage.Launch(routine));
            Assert.True(_stage.World.Get<SoloTaskComponent>(_stage.Master).IsIdle);
        }
        // Nothing is run here, so the first routine still has its place. The other three must be
        // free after nine failed launches.
        for (var i = 0; i < 3; i++)
            Assert.True(_stage.Launch(Track(new Note())).NotNull);
    }

    [Fact]
    public void A_routine_ends_with_its_master()
    {
        // The master goes after frame 1000. In 1001 the lasting note gets its Exit without another
        // Update, and the routine counts as succeeded.
        var routine = _stage.Launch(Track(new LastingNote { Id = 1, m_Duration = 9 }));
        _stage.Run();
        _stage.World.Node(_stage.Master)->SetDisposed(EntityNode.DISPOSED, int.MaxValue);
        _stage.Run();
        Assert.Equal("1000:1Enter1 1000:1Update1 1001:1Exit1", ActionNotes.Read());
        Assert.True(_stage.Get(routine)->HasCode(NativeActionCode.Succeed));
    }

    /// <summary>In a container an action's frames count from the container's own beginning.</summary>
    [Theory]
    [InlineData(15, null, 0.5f)]
    [InlineData(9, null, 0f)]
    [InlineData(21, null, 1f)]
    [InlineData(21, 12, 0.2f)]
    public void An_action_knows_how_far_it_is(int frame, int? inContainer, float progress)
    {
        // The top of the time stack is what counts, held between 0 and 1: 15 gives (15 - 10) / (20
        // - 10) = 0.5, 9 gives 0 and 21 gives 1. With 12 pushed on top of 21 it is 0.2.
        var track = new NativeTrackRuntime { Time = frame };
        track.TimeStack.Clear();
        track.TimeStack.Push(frame);
        if (inContainer != null)
            track.TimeStack.Push(inContainer.Value);
        var action = new NativeAction { Header = { Begin = 10, End = 20 } };
        Assert.Equal(progress, track.GetActionProgress(&action));
    }

    /// <summary>Half an hour and some more.</summary>
    [Fact]
    public void What_stands_behind_a_long_wait_comes_at_its_time()
    {
        // The wait is 65545 frames, more than 16 bits can count. It puts its track back by its
        // whole length, so the note at 5 comes in frame 1000 + 65545 + 5 = 66550.
        const int Frames = ushort.MaxValue + 10;
        var wait = new SkillWaitingActionWrapper { Value = Frames, options = SkillConditionOptions.WaitingLocally };
        _stage.Launch(Track(wait, new Note { Id = 1, m_Time = 5 }));
        _stage.RunOnly(Frames + 9);
        Assert.Equal($"{1000 + Frames + 5}:1", ActionNotes.Read());
    }

    [Fact]
    public void Running_routines_allocate_nothing()
    {
        _stage.Launch(
            Track(new NativeLoopContainer { m_Duration = 900, Loop = 900, Actions = [new SkillCalculateFloatAction()] }),
            Track(new SkillWaitingActionWrapper { Value = 900, options = SkillConditionOptions.WaitingLocally }));
        // The first hundred frames are not measured, so that what is made only once is there
        // already. RunOnly is needed because Run itself allocates when it looks for ended
        // routines, and the wait of 900 keeps the routine alive throughout.
        _stage.RunOnly(100);
        Garbage.AssertNone(() => _stage.RunOnly(100));
    }
}
