/*
 * Plays 3000 random routines twice, once through the native dispatcher on a RoutineStage and once
 * through PlainRoutine, and demands the same notes and the same outcome after each frame. Author
 * writes the routine from the seed alone, so a failing seed can be played again. Both sides write
 * into the shared ActionNotes, and reading empties them, so the reads must stand between the two
 * runs.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Tests.Actions;

public unsafe class RandomRoutineTests
{
    private const int Frames = 80;

    /// <summary>Waits, late starts, containers and changes of speed: three clocks that must never drift apart.</summary>
    [Fact]
    public void Random_routines_play_as_their_authors_would_tell_them()
    {
        for (var seed = 0; seed < 3000; seed++)
        {
            using var stage = new RoutineStage();
            // Until is an absolute frame, so the author needs the stage's first frame, 1000, to
            // place it near the routine's beginning.
            var routine = new Author(new Random(seed), stage.Frame).WriteRoutine();
            var index = stage.Launch(routine);
            var plain = new PlainRoutine(routine, stage.Frame);
            ActionNotes.Read();
            for (var i = 0; i < Frames && plain.Outcome == null; i++)
            {
                // Run moves the stage on to its next frame, so the plain routine has to get the
                // number before that.
                PlainRoutine.Frame = stage.Frame;
                stage.Run();
                var played = ActionNotes.Read();
                plain.Run();
                Assert.True(ActionNotes.Read() is var told && told == played, $"Routine {seed}:\n{told}\n{played}");
                var native = stage.Get(index);
                // Both must end in the same frame: until the native routine has exited it counts
                // as null, like a plain one without outcome.
                Assert.Equal(plain.Outcome, native->HasCode(NativeActionCode.Exited) ? native->HasCode(NativeActionCode.Succeed) : null);
            }
        }
    }

    private sealed class Author(Random random, int start)
    {
        private int _id;

        public Routine WriteRoutine() => new()
        {
            Action =
            {
                Policy = (ActionParallelPolicy)random.Next(2),
                Actions = [.. Enumerable.Range(0, random.Next(1, 5)).Select(_ => WriteTrack())],
            },
        };

        private NativeActionSequence WriteTrack() => new()
        {
            Actions = Write(random.Next(1, 6), depth: 0),
            options = ActionSequenceOptions.ForExecuting | (random.Next(4) == 0 ? ActionSequenceOptions.NotAffect : 0),
        };

        /// <summary>
        /// Containers are written only at depths 0 to 2, so nesting stops after three of them.
        /// Times start at 0 again in each list and never fall: steps of 0, 4 and 0 give 0, 4, 4.
        /// </summary>
        private List<IAction> Write(int count, int depth)
        {
            var time = 0;
            var actions = new List<IAction>();
            for (var i = 0; i < count; i++)
            {
                time += random.Next(3) == 0 ? random.Next(6) : 0;
                // Of nine numbers three give a note, three a lasting note and one each a loop, a
                // selector and a speed. Below the top level the speed becomes a note.
                var action = random.Next(depth < 3 ? 9 : 6) switch
                {
                    < 3 => WriteNote(),
                    < 6 => new LastingNote
                    {
                        Id = ++_id,
                        m_Duration = random.Next(8),
                        Until = random.Next(2) == 0 ? int.MaxValue : start + random.Next(20),
                        Result = random.Next(5) == 0 ? NativeActionNodeReturn.Failed : NativeActionNodeReturn.Succeed,
                    },
                    6 => WriteLoop(depth),
                    7 => WriteSelector(depth),
                    _ => depth > 0 ? WriteNote() : (AbstractAction)new SkillPlaySpeedAction { Value = random.Next(1, 6) / 2f },
                };
                action.Time = time;
                actions.Add(action);
            }
            return actions;
        }

        private Note WriteNote() => new()
        {
            Id = ++_id,
            Until = start + random.Next(3) * random.Next(10),
            options = random.Next(4) == 0 ? SkillConditionOptions.Once : (SkillConditionOptions)random.Next(1, 3),
        };

        private NativeLoopContainer WriteLoop(int depth) => new()
        {
            m_Duration = random.Next(20),
            Loop = random.Next(1, 4),
            m_Return = (ContainerActionReturnType)random.Next(4),
            failedOperation = (LoopFailedOperation)random.Next(2),
            Actions = Write(random.Next(1, 4), depth + 1),
        };

        private NativeSelectorContainer WriteSelector(int depth) => new()
        {
            m_Duration = random.Next(12),
            m_Return = (ContainerActionReturnType)random.Next(4),
            Actions = [.. Enumerable.Range(0, random.Next(1, 4)).Select(_ =>
            {
                // The first ConditionNodes actions are the conditions, so the tests must stand
                // before the other actions and their number must match.
                var conditions = random.Next(3);
                List<IAction> tests = [.. Enumerable.Range(0, conditions).Select(_ => WriteNote())];
                return new ActionSubSequence { ConditionNodes = conditions, Actions = [.. tests, .. Write(random.Next(1, 3), depth + 1)] };
            })],
        };
    }
}
