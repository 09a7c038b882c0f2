/*
 * Plays a tree in the simplest way, as the measure for the native one in NativeTreeTests. Tell
 * walks the tasks as nested iterators: an item means that the frame is over, and the end of an
 * iterator means that its task is done and has left its answer in _answer. Run sets the frame and
 * moves the outermost iterator on by one item, so each level continues where it stopped. Leaves
 * write to ActionNotes in the form of the native ones, so both records can be compared as text.
 */
using Framework.Actions;
using Framework.Ai;
using Framework.Tests.Actions;

namespace Framework.Tests.Behaviors;

/// <summary>
/// Plays an authored tree as its author would describe it: every task is a story that is told a frame at a time. Slow, without records,
/// and only for the leaves of these tests.
/// </summary>
public sealed class PlainTree
{
    private readonly IEnumerator<int> _story;
    /// <summary>
    /// The answer of the task that finished last. An iterator has no return value, so a parent
    /// reads it here right after its child, before another task overwrites it.
    /// </summary>
    private NativeActionNodeReturn _answer;
    private int _frame;

    /// <summary>
    /// Nothing is played yet, as the code of an iterator starts with the first MoveNext.
    /// </summary>
    public PlainTree(BehaviorTask root) => _story = Tell(root, isRoot: true).GetEnumerator();

    /// <summary>Null while it runs.</summary>
    public NativeActionNodeReturn? Outcome { get; private set; }

    public void Run(int frame)
    {
        _frame = frame;
        if (Outcome == null && !_story.MoveNext())
            Outcome = _answer;
    }

    /// <summary>
    /// Looks one level down only. A sequence whose sole child is an empty sequence takes part,
    /// finds no children in Tell and succeeds.
    /// </summary>
    private static bool TakesPart(BehaviorTask? task) =>
        task is { Disabled: false } && (task is not ControlTask control || control.Children.Exists(child => child is { Disabled: false }));

    /// <summary>Each item is the end of a frame.</summary>
    private IEnumerable<int> Tell(BehaviorTask task, bool isRoot = false)
    {
        var children = task is ControlTask control ? control.Children.FindAll(TakesPart) : [];
        switch (task)
        {
            case SequenceTask or SelectorTask:
                var isSequence = task is SequenceTask;
                var end = isSequence ? NativeActionNodeReturn.Failed : NativeActionNodeReturn.Succeed;
                foreach (var child in children)
                {
                    foreach (var pause in Tell(child!))
                        yield return pause;
                    if (_answer == end)
                        yield break;
                }
                _answer = isSequence ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
                break;
            case LoopTask:
                // A loop begins its child once a frame. A repeater at the root does so twice in its first.
                var begun = isRoot && task is RepeaterTask ? 0 : _frame;
                for (var runs = 1; ; runs++)
                {
                    foreach (var pause in Tell(children[0]!))
                        yield return pause;
                    if (IsEnough(task, runs))
                        break;
                    // begun is the frame in which the child last started. Take a root repeater
                    // over a leaf that answers at once, in frame 100: begun is 0, so a second run
                    // follows; then begun is 100 and the frame ends. A child that took several
                    // frames is begun again in the frame it ended in.
                    if (begun == _frame)
                        yield return _frame;
                    begun = _frame;
                }
                _answer = NativeActionNodeReturn.Succeed;
                break;
            case Decorator:
                foreach (var pause in Tell(children[0]!))
                    yield return pause;
                // A ReturnFailureTask matches neither part, so it fails whatever its child said.
                var isSuccess = task is ReturnSuccessTask || task is InverterTask && _answer != NativeActionNodeReturn.Succeed;
                _answer = isSuccess ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
                break;
            case AnswerTask leaf:
                // A told leaf is updated only if its answer to Enter is Running, and then in the
                // same frame. If leaf 2 runs in frame 100 and succeeds in 101, the notes are
                // 100:2Enter 100:2 101:2 101:2Exit.
                _answer = leaf.IsTold ? Call(leaf, NativeActionUpdateIntent.Enter) : NativeActionNodeReturn.Running;
                while (_answer == NativeActionNodeReturn.Running && (_answer = Call(leaf, 0)) == NativeActionNodeReturn.Running)
                    yield return _frame;
                // The answer to Exit is dropped, so _answer keeps the one that ended the leaf.
                if (leaf.IsTold)
                    Call(leaf, NativeActionUpdateIntent.Exit);
                break;
        }
    }

    /// <summary>
    /// Asked after a run, so a repeater with the count 0 has run once as well. A repeater doesn't
    /// look at the answer of its child.
    /// </summary>
    private bool IsEnough(BehaviorTask loop, int runs) => loop switch
    {
        RepeaterTask repeater => !repeater.RepeatForever.Value && runs >= repeater.Count.Value,
        UntilSuccessTask => _answer == NativeActionNodeReturn.Succeed,
        _ => _answer == NativeActionNodeReturn.Failed,
    };

    private NativeActionNodeReturn Call(AnswerTask leaf, NativeActionUpdateIntent intent)
    {
        ActionNotes.All.Add($"{_frame}:{leaf.Id}{(intent == NativeActionUpdateIntent.Update ? "" : intent)}");
        // The answer depends on id, frame and intent and comes from AnswerAction itself, so the
        // two trees can be held against each other.
        return AnswerAction.Guess(leaf.Id, _frame, intent);
    }
}
