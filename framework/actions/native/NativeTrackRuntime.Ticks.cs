using System.Runtime.CompilerServices;
using Engine.Memory;
using Framework.World;

namespace Framework.Actions;

public unsafe partial struct NativeTrackRuntime
{
    private const NativeActionCode Ended = NativeActionCode.Failed | NativeActionCode.Exited;

    /// <summary>Whether the track or its routine has ended.</summary>
    public readonly bool Exited => (Code | Root->Code).Has(Ended);

    private NativeTrackRuntime* Address => (NativeTrackRuntime*)Unsafe.AsPointer(ref this);

    private readonly bool HasActionsAhead => _executingIndex < Static.Nodes.Count;

    public void Enter()
    {
        Code = NativeActionCode.Running;
        _late = 0;
        _executingIndex = (ushort)Static.Start;
        _executingEnd = None;
    }

    public void Exit() => Code |= NativeActionCode.Exited;

    public void Interrupt() => Code = Ended;

    /// <summary>Runs the actions that are due in the routine's current frame, up to the first that goes on or has to wait.</summary>
    public void Tick(NativeActionEx* context)
    {
        if (_IsNewFrame(context))
            Run(context);
    }

    /// <summary>Calls the action for which the whole routine waits, and continues if the wait is over.</summary>
    public void TickWaiting(NativeActionEx* context) => Run(context);

    /// <summary>Sends the current action its Exit call, if it is running and lasts.</summary>
    public void TickExited(NativeActionEx* context)
    {
        var action = GetExecuting(context->Actions);
        if (action == null || !action->HasOptions(NativeActionOptions.PersistentAction))
            return;
        _executing = 0;
        StartTimeStack();
        NativeActionEx.Invoke(action, Address, context, NativeActionUpdateIntent.Exit);
    }

    /// <summary>The state of the track, as the routine counts it.</summary>
    public readonly NativeActionCode GetTrackCode()
    {
        if (Code.Has(NativeActionCode.Succeed) && HasActionsAhead)
            return NativeActionCode.Running;
        return Code.Has(NativeActionCode.Failed) && Static.HasOptions(ActionSequenceOptions.NotAffect) ? NativeActionCode.Succeed : Code;
    }

    /// <summary>The current action, or null if none is running.</summary>
    public readonly NativeAction* GetExecuting(UnmanagedList<NativeAction> actions) =>
        _executing != 0 && HasActionsAhead ? _GetAction(actions, _executingIndex) : null;

    /// <summary>The progress of an action from 0 to 1, by the clock of its track or container.</summary>
    public readonly float GetActionProgress(NativeAction* action)
    {
        var frame = TimeStack.Count > 1 ? TimeStack.Fetch() : Time;
        if (frame < action->Begin)
            return 0;
        return frame > action->End || action->Begin == action->End ? 1 : (float)(frame - action->Begin) / (action->End - action->Begin);
    }

    /// <summary>
    /// Prepares an action before it runs. One that lasts but is reached after its first frame gets no Enter call, so data that others have
    /// left there are cleared.
    /// </summary>
    public void Reach(NativeAction* action, int frame, bool isUnderWay)
    {
        if (!isUnderWay && frame > action->Begin && action->HasOptions(NativeActionOptions.PersistentAction))
            Stack.Clear(TimeStack.Count);
    }

    private void Run(NativeActionEx* context)
    {
        StartTimeStack();
        while (!Exited && _GetCurrent(context->Actions) is var action && action != null)
        {
            Reach(action, Time, _executing != 0 || Code.Has(NativeActionCode.IsWaiting));
            var result = NativeActionEx.TickAction(action, Address, context, Time);
            _executing = result == NativeActionNodeReturn.Running ? (byte)1 : (byte)0;
            NativeActionEx.ExecuteActionResult(Address, action, result);
            if (Code.Has(NativeActionCode.IsWaiting) || _executing != 0 && Time < _executingEnd)
                break;
            _executing = 0;
            _executingIndex += action->Header.NodeMemory;
        }
        Finished(context->Time.Frame);
    }

    private bool _IsNewFrame(NativeActionEx* context)
    {
        var now = Root->Time;
        if (now < 0 || Code.Has(NativeActionCode.Exited))
            return false;
        if (Code == NativeActionCode.NotStart)
        {
            Enter();
            Time = now - 1;
        }
        var passed = (short)(now - Time - _late);
        if (passed <= 0)
            return false;
        if (!Code.Has(NativeActionCode.WaitingLocally))
            Time += passed;
        else
        {
            Time += passed - 1;
            _late++;
        }
        if (Code == NativeActionCode.Running)
            _UpdateConditionActions(context);
        return true;
    }

    /// <summary>
    /// Tests the track's conditions. If one has to wait, all are tested again in every frame until an action has succeeded; if one fails
    /// for good, the track ends.
    /// </summary>
    private void _UpdateConditionActions(NativeActionEx* context)
    {
        StartTimeStack();
        for (var i = 0; i < Static.Start && !Exited;)
        {
            var action = _GetAction(context->Actions, i);
            var result = NativeActionEx.Invoke(action, Address, context, NativeActionUpdateIntent.Update);
            NativeActionEx.ExecuteActionResult(Address, action, result);
            i += action->Header.NodeMemory;
        }
        if (Code.Has(NativeActionCode.IsWaiting))
            Code = NativeActionCode.Running;
    }

    /// <summary>The current action; null if there is none left, or if it isn't due.</summary>
    private NativeAction* _GetCurrent(UnmanagedList<NativeAction> actions)
    {
        if (!HasActionsAhead)
            return null;
        var action = _GetAction(actions, _executingIndex);
        _executingEnd = (ushort)action->End;
        return Time >= action->Begin ? action : null;
    }

    private readonly NativeAction* _GetAction(UnmanagedList<NativeAction> actions, int index) =>
        (uint)index < (uint)Static.Nodes.Count ? actions.Array + Static.Nodes.Index + index : throw new IndexOutOfRangeException();

    private bool Finished(int frame)
    {
        if (!Code.Has(NativeActionCode.Failed) && (frame < _executingEnd || HasActionsAhead))
            return false;
        Exit();
        return true;
    }

    private void StartTimeStack()
    {
        TimeStack.Clear();
        TimeStack.Push(Time);
    }
}
