/*
 * Plays a list of actions one after another, each when the track time reaches it. Update first
 * serves a pending wait, then works through the list until an action isn't due yet, is still
 * running, waits or fails. _CurrIdx and _Step keep the position and direction between updates, and
 * _local_delay shifts the track time after a wait. OnEnter sets these values for each run, and
 * OnExit ends it.
 */
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Runs its actions by time, backwards if time runs backwards. All that are due run in one update.</summary>
public class ActionSequenceRuntime<TAction>(TAction data) : ActionContainerRuntime<TAction>(data), IActionRunning
    where TAction : ActionSequence
{
    private int _CurrIdx = -1;
    private int _Step = 1;
    private IActionRuntime? _Waiting;
    private IActionWaiting? _WaitingStatic;

    /// <summary>The seconds by which waits have postponed the rest of the track.</summary>
    private float _local_delay;
    private ActionTime TrackTime;

    public bool IsRunning { get; private set; }

    public virtual void Interrupt(IActionContext? context)
    {
        if (!IsRunning)
            return;
        if (_CurrIdx >= 0 && _CurrIdx < Count)
            ActionHelper.TryInterrupt(this[_CurrIdx], context);
        OnExit(context);
    }

    public override ActionExecuteResult Update(IActionContext? context, ActionTime local)
    {
        if (!IsRunning)
            OnEnter(context, local);
        if (_Waiting != null)
        {
            // The time of the wait stands still, but its limit goes on.
            var result = _RunAction(_Waiting, context, TrackTime with { delta = local.delta });
            if (!IsRunning)
                return ActionExecuteResult.Failed;
            if (result == ActionExecuteResult.Failed)
                return Fail(context);
            if (result == ActionExecuteResult.Waiting)
                return Wait();
            if (result == ActionExecuteResult.Running)
                Log.Error("WaitingAction Shouldn't return Running");
            // If a wait lasts from 2 s to 5 s, LocalTime sets the delay to 3 s, and an action due
            // at 3 s runs at 6 s. With other settings the delay is unchanged, so that action is
            // already due and runs in this update.
            if (_WaitingStatic!.ContinueType == WaitingContinueType.LocalTime)
                _local_delay = local.time - TrackTime.time;
            _CurrIdx += _Step;
            _Waiting = null;
        }
        TrackTime = local with { time = local.time - _local_delay };
        while (_CurrIdx >= 0 && _CurrIdx < Count)
        {
            var action = this[_CurrIdx];
            // Forwards an action is due once its left point is reached, backwards once time has
            // fallen to its right point. The list must be in time order, because the first action
            // that isn't due ends the search.
            if (_Step > 0 ? ActionHelper.Lpoint(action) > TrackTime.time : ActionHelper.Rpoint(action) < TrackTime.time)
                return ActionExecuteResult.Running;
            var result = _RunAction(action, context, TrackTime);
            // The action may have stopped the whole run.
            if (!IsRunning)
                return ActionExecuteResult.Failed;
            switch (result)
            {
                // A waiting container counts its own delay.
                case ActionExecuteResult.Waiting when action.Static is not IActionWaiting:
                    // _Waiting stays null, so the next update calls the container again with the
                    // time moving on instead of the frozen one.
                    return ActionExecuteResult.Waiting;
                case ActionExecuteResult.Waiting:
                    _Waiting = action;
                    _WaitingStatic = (IActionWaiting)action.Static;
                    return Wait();
                case ActionExecuteResult.Running:
                    return ActionExecuteResult.Running;
                case ActionExecuteResult.Failed:
                    return Fail(context);
            }
            _CurrIdx += _Step;
        }
        OnExit(context);
        return ActionExecuteResult.Succeed;
    }

    protected virtual void OnEnter(IActionContext? context, ActionTime local)
    {
        _local_delay = 0;
        // The direction is set once per run; a later change of the scale's sign doesn't turn the
        // sequence round.
        _Step = local.scale > 0 ? 1 : -1;
        _CurrIdx = local.scale > 0 ? 0 : Count - 1;
        IsRunning = true;
    }

    protected virtual void OnExit(IActionContext? context)
    {
        IsRunning = false;
        _Waiting = null;
    }

    /// <summary>
    /// Both waiting and ordinary actions are updated through this method, so an override can wrap
    /// each update.
    /// </summary>
    protected virtual ActionExecuteResult _RunAction(IActionRuntime runtime, IActionContext? context, ActionTime local) =>
        runtime.Update(context, local);

    /// <summary>
    /// AllTrack passes the wait on to the caller, while other settings hold up this sequence alone
    /// and report Running.
    /// </summary>
    private ActionExecuteResult Wait() =>
        _WaitingStatic!.AffectType == WaitingAffectType.AllTrack ? ActionExecuteResult.Waiting : ActionExecuteResult.Running;

    private ActionExecuteResult Fail(IActionContext? context)
    {
        OnExit(context);
        // NotAffect hides the failure from the caller, but the remaining actions are still not
        // run.
        return data.options.HasFlag(ActionSequenceOptions.NotAffect) ? ActionExecuteResult.Succeed : ActionExecuteResult.Failed;
    }
}
