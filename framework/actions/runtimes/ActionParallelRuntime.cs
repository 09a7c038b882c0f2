/*
 * Updates several actions in each frame and ends by a policy: FailIfOneFailed ends at the first
 * failure, and otherwise the first success ends the run. OnEnter sets up one result per action,
 * Update refreshes those still Running, and Decide compares the outcome with the policy. While one
 * action waits, Update serves that one alone and the track time stands still. Every way out goes
 * through OnExit, which empties the results, so IsRunning must be checked after calling an action
 * and before the results are touched.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>
/// Runs its actions side by side as tracks. A track that waits globally stops the others, and one that has ended keeps its result until
/// the policy decides.
/// </summary>
public class ActionParallelRuntime<TAction>(TAction data) : ActionContainerRuntime<TAction>(data), IActionRunning
    where TAction : ActionParallel
{
    private readonly List<ActionExecuteResult> _Results = [];
    /// <summary>
    /// The index of the action that holds up the others, or -1 if there is none.
    /// </summary>
    private int _WaitingIdx = -1;
    private float _local_delay;
    private ActionTime _TrackTime;

    public bool IsRunning { get; private set; }

    public virtual void Interrupt(IActionContext? context)
    {
        if (!IsRunning)
            return;
        for (var i = 0; i < Count; i++)
        {
            if (_Results[i] == ActionExecuteResult.Running && this[i] is IActionRunning running)
                running.Interrupt(Track(context, i));
        }
        OnExit();
    }

    public override ActionExecuteResult Update(IActionContext? context, ActionTime local)
    {
        if (!IsRunning)
            OnEnter();
        if (_WaitingIdx >= 0)
        {
            // The time stays frozen while delta is current, so a time limit in the waiting action
            // still counts on.
            var waited = this[_WaitingIdx].Update(Track(context, _WaitingIdx), _TrackTime with { delta = local.delta });
            if (!IsRunning)
                return ActionExecuteResult.Failed;
            if (waited == ActionExecuteResult.Waiting)
                return ActionExecuteResult.Running;
            if (Decide(waited, context) is { } decided)
                return decided;
            // If the track stood at 2 s and the wait ends at 5 s, the delay is 3 s, and an update
            // at 5.1 s continues at 2.1 s. Earlier delays are included, as the track time already
            // lacks them.
            _local_delay = local.time - _TrackTime.time;
            _Results[_WaitingIdx] = waited;
            _WaitingIdx = -1;
            return ActionExecuteResult.Running;
        }

        _TrackTime = local with { time = local.time - _local_delay };
        var anySucceeded = false;
        var anyFailed = false;
        var allDone = true;
        for (var i = 0; i < Count; i++)
        {
            var result = _Results[i];
            if (result == ActionExecuteResult.Running)
                result = this[i].Update(Track(context, i), _TrackTime);
            // The action may have stopped the whole run.
            if (!IsRunning)
                return ActionExecuteResult.Failed;
            if (result == ActionExecuteResult.Waiting)
            {
                // The stored result stays Running, so Interrupt also reaches the waiting action.
                // Actions after it get no update in this frame, but results gathered before it
                // still go to the policy.
                _WaitingIdx = i;
                allDone = false;
                break;
            }
            _Results[i] = result;
            anySucceeded |= result == ActionExecuteResult.Succeed;
            anyFailed |= result == ActionExecuteResult.Failed;
            allDone &= result != ActionExecuteResult.Running;
        }
        if (anySucceeded && Decide(ActionExecuteResult.Succeed, context) is { } success)
            return success;
        if (anyFailed && Decide(ActionExecuteResult.Failed, context) is { } failure)
            return failure;
        if (!allDone)
            return ActionExecuteResult.Running;
        OnExit();
        // Here no action gave the deciding result: without a failure FailIfOneFailed succeeds, and
        // without a success the other policy fails. A container with no actions ends here at once.
        return data.Policy == ActionParallelPolicy.FailIfOneFailed ? ActionExecuteResult.Succeed : ActionExecuteResult.Failed;
    }

    private static IActionContext? Track(IActionContext? context, int index) =>
        context is IActionRootContext root ? root.GetTrackContext(index) : context;

    /// <summary>Ends the run and interrupts the running tracks, if the policy is content with one such result.</summary>
    private ActionExecuteResult? Decide(ActionExecuteResult result, IActionContext? context)
    {
        var deciding = data.Policy == ActionParallelPolicy.FailIfOneFailed ? ActionExecuteResult.Failed : ActionExecuteResult.Succeed;
        if (result != deciding)
            return null;
        for (var i = 0; i < Count; i++)
            ActionHelper.TryInterrupt(this[i], Track(context, i));
        OnExit();
        return result;
    }

    private void OnEnter()
    {
        IsRunning = true;
        _Results.Clear();
        // The results are sized once per run, so an action added during the run would have no
        // entry.
        for (var i = 0; i < Count; i++)
            _Results.Add(ActionExecuteResult.Running);
        _WaitingIdx = -1;
        _local_delay = 0;
    }

    private void OnExit()
    {
        IsRunning = false;
        _Results.Clear();
        _WaitingIdx = -1;
        _local_delay = 0;
    }
}
