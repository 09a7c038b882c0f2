/*
 * Tells an authored routine through nested iterators and writes the same kind of notes as the
 * native test actions. The caller sets the static Frame and then calls Run, which works out how
 * many ticks are due and moves each track one step per tick. A step runs the track's story up to
 * its next Pause, and the kind of pause decides whose time stands still. A Failure is thrown up
 * through the stories until a container or the track catches it. Disposing a story makes the
 * actions still running in it write their exit.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Tests.Actions;

/// <summary>
/// Plays an authored routine as its author would describe it: every track and every container is a story that is told a frame at a time,
/// on a clock of its own. Slow, without records, and only for the actions of these tests.
/// </summary>
public sealed class PlainRoutine(Routine routine, int start)
{
    private readonly List<Track> _tracks = [.. routine.Action.Actions!.Cast<NativeActionSequence>().Select(track => new Track(track))];
    private readonly bool _endsWithSuccess = routine.Action.Policy == ActionParallelPolicy.SuccessIfOneSucceed;
    /// <summary>
    /// Ticks that are finished. A tick in which a track still holds all others isn't counted.
    /// </summary>
    private int _played;
    private float _speed = 1;

    public static int Frame { get; set; }

    /// <summary>Null while it runs.</summary>
    public bool? Outcome { get; private set; }

    public void Run()
    {
        // The speed applies to the whole time since the start. With 4 ticks played and a speed of
        // 2 set in frame start + 3, the next frame has 2 * 5 - 4 = 6 ticks due. When the speed
        // drops, the number can be negative, and nothing runs until time has caught up.
        for (var due = (int)(_speed * (Frame - start + 1)) - _played; due > 0 && Outcome == null; due--)
        {
            // Asked before a track moves, so a global wait that begins in this tick doesn't stop
            // the tracks behind it until the next one.
            var stalled = _tracks.Exists(track => track.HoldsAll);
            foreach (var track in _tracks)
            {
                if (!stalled || track.HoldsAll)
                    track.Run(this);
                // The first track with the deciding outcome ends the routine, and those behind it
                // don't run in this tick. A null outcome decides nothing.
                if (track.Outcome != _endsWithSuccess)
                    continue;
                Outcome = track.Outcome;
                break;
            }
            // With no deciding track, the routine ends the other way: without a success under
            // SuccessIfOneSucceed it fails, and otherwise it succeeds.
            if (Outcome == null && _tracks.TrueForAll(track => track.IsOver))
                Outcome = !_endsWithSuccess;
            // Leaves before the tick is counted, so it is tried again in the next frame, and the
            // missed ticks are made up once the wait is over.
            if (_tracks.Exists(track => track.HoldsAll))
                break;
            _played++;
        }
        if (Outcome == null)
            return;
        foreach (var track in _tracks)
            track.Cut();
        _tracks.Clear();
    }

    private enum Pause { Frame, Local, Global }

    private sealed class Failure : Exception;

    private sealed class Track(NativeActionSequence sequence)
    {
        private IEnumerator<Pause>? _story;
        private int _clock;
        private bool _hasSucceeded;

        public bool IsOver { get; private set; }
        public bool? Outcome { get; private set; }
        public bool HoldsAll => !IsOver && _story?.Current == Pause.Global;

        public void Run(PlainRoutine routine)
        {
            if (IsOver)
                return;
            // The clock moves on just after a Frame pause. During a wait it stands still, so later
            // actions of the track are delayed too.
            if (_story != null && _story.Current == Pause.Frame)
                _clock++;
            _story ??= Tell(routine).GetEnumerator();
            try
            {
                if (_story.MoveNext())
                    return;
                // Stays null if no action succeeded. A Failure gives false, or true if the
                // sequence has NotAffect.
                Outcome = _hasSucceeded ? true : null;
            }
            catch (Failure) { Outcome = sequence.options.HasFlag(ActionSequenceOptions.NotAffect); }
            IsOver = true;
        }

        public void Cut()
        {
            if (!IsOver)
                _story?.Dispose();
        }

        private IEnumerable<Pause> Tell(PlainRoutine routine)
        {
            foreach (var action in sequence.Actions!)
            {
                while (_clock < (int)action.Time)
                    yield return Pause.Frame;
                if (action is SkillPlaySpeedAction speed)
                    routine._speed = speed.Value.Value;
                else if (action is Note note)
                {
                    while (!Call(note))
                    {
                        if (note.options == SkillConditionOptions.Once)
                            throw new Failure();
                        yield return note.options == SkillConditionOptions.WaitingLocally ? Pause.Local : Pause.Global;
                    }
                }
                else
                {
                    // Past its end an action is left to itself, and nobody tells it that it is over.
                    var story = Last(action, () => _clock).GetEnumerator();
                    var isLeft = false;
                    try
                    {
                        // An action that starts late can already be past its end. With its end at
                        // 5 and the clock at 7 it gets one step and is then left: it isn't
                        // disposed, so it writes no exit, and it doesn't count as a success.
                        while (story.MoveNext() && !(isLeft = _clock >= End(action)))
                            yield return Pause.Frame;
                    }
                    finally
                    {
                        if (!isLeft)
                            story.Dispose();
                    }
                    if (isLeft)
                        continue;
                }
                _hasSucceeded = true;
            }
        }
    }

    /// <summary>
    /// The sum is cut, not its parts: 1.5 + 1.5 ends at 3.
    /// </summary>
    private static int End(IAction action) => (int)(action.Time + ((IActionPersistence)action).Duration);

    private static bool Forgives(ActionSubContainer container) =>
        container.m_Return is ContainerActionReturnType.Inverse or ContainerActionReturnType.AlwaysSucceed;

    private static bool Call(Note note)
    {
        ActionNotes.All.Add($"{Frame}:{note.Id}");
        return Frame >= note.Until;
    }

    /// <summary>An action that lasts: it pauses once in each frame in which it goes on, and is over at its last.</summary>
    private static IEnumerable<Pause> Last(IAction action, Func<int> clock)
    {
        var story = action switch
        {
            LastingNote note => Tell(note, clock() == (int)note.Time),
            NativeLoopContainer loop => Tell(loop, clock),
            NativeSelectorContainer selector => Tell(selector, clock),
            _ => throw new NotSupportedException(),
        };
        using var told = story.GetEnumerator();
        while (told.MoveNext())
        {
            // Tests for the exact frame, after the step. An action from 2 to 5 thus updates at 2,
            // 3, 4 and 5, and one that starts behind its end isn't stopped here.
            if (clock() == End(action))
                yield break;
            yield return Pause.Frame;
        }
    }

    private static IEnumerable<Pause> Tell(LastingNote note, bool isOnTime)
    {
        // A note that starts late gets no Enter, so it has kept nothing and writes 0.
        var kept = isOnTime ? note.Id : 0;
        if (isOnTime)
            Write("Enter");
        try
        {
            while (true)
            {
                Write("Update");
                if (Frame >= note.Until)
                    break;
                yield return Pause.Frame;
            }
        }
        finally { Write("Exit"); }
        // Reached when the note ends by itself, after its exit is written. A note that is cut
        // doesn't fail.
        if (note.Result == NativeActionNodeReturn.Failed)
            throw new Failure();

        void Write(string intent) => ActionNotes.All.Add($"{Frame}:{note.Id}{intent}{kept}");
    }

    private static IEnumerable<Pause> Tell(NativeLoopContainer loop, Func<int> clock)
    {
        // Cut to whole frames: 10 frames in 3 rounds begin at 0, 3 and 6. A round that takes
        // longer delays the next.
        var step = (int)(loop.m_Duration / loop.Loop);
        for (var i = 0; i < loop.Loop; i++)
        {
            var begin = (int)loop.Time + i * step;
            while (clock() < begin)
                yield return Pause.Frame;
            using var round = TellAll(loop.Actions!, () => clock() - begin).GetEnumerator();
            while (true)
            {
                // Just the step is guarded, because C# allows no yield return in a try block with
                // a catch.
                try
                {
                    if (!round.MoveNext())
                        break;
                }
                catch (Failure)
                {
                    // Continue comes first and gives up this round alone, while a forgiving
                    // container ends the whole loop without failing.
                    if (loop.failedOperation == LoopFailedOperation.Continue)
                        break;
                    if (Forgives(loop))
                        yield break;
                    throw;
                }
                yield return Pause.Frame;
            }
        }
    }

    private static IEnumerable<Pause> Tell(NativeSelectorContainer selector, Func<int> clock)
    {
        var begin = (int)selector.Time;
        var branches = selector.Actions!.Cast<ActionSequence>();
        // Takes the first branch whose leading notes all pass. A failing note ends the check of
        // its branch, so the notes behind it aren't called.
        var branch = branches.FirstOrDefault(one => one.Actions!.Take(one.ConditionNodes).All(note => Call((Note)note)))
            ?? throw new Failure();
        // The branch counts its time from the authored start of the selector, even if the selector
        // began late.
        using var story = TellAll(branch.Actions!.Skip(branch.ConditionNodes), () => clock() - begin).GetEnumerator();
        while (true)
        {
            try
            {
                if (!story.MoveNext())
                    yield break;
            }
            catch (Failure) when (Forgives(selector)) { yield break; }
            yield return Pause.Frame;
        }
    }

    /// <summary>The actions inside a container. They can't wait, and go on past their end.</summary>
    private static IEnumerable<Pause> TellAll(IEnumerable<IAction> actions, Func<int> clock)
    {
        foreach (var action in actions)
        {
            while (clock() < (int)action.Time)
                yield return Pause.Frame;
            if (action is Note note)
            {
                if (!Call(note))
                    throw new Failure();
                continue;
            }
            using var story = Last(action, clock).GetEnumerator();
            // No check against the end here, so a late action goes on until it ends by itself or
            // is cut from outside.
            while (story.MoveNext())
                yield return Pause.Frame;
        }
    }
}
