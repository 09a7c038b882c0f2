using Framework.World;

namespace Framework.Actions;

/// <summary>Repeats its actions, with a clock that restarts each time.</summary>
public unsafe struct LoopAction : INativeAction
{
    public ContainerActionReturnType ReturnType;
    public Variable<int> Loop;

    /// <summary>The frames from one start of the actions to the next; with 0 the next one follows directly.</summary>
    public int Step;

    /// <summary>The number of slots that the actions take.</summary>
    public int Nodes;

    /// <summary>The number of slots that the loop itself takes.</summary>
    public int BodySize;
    public LoopFailedOperation FailedOperation;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var record = call.Intent == NativeActionUpdateIntent.Enter ? default : call.ReadData<RecordData>();
        var frame = call.Track->TimeStack.Fetch() - call.Action->Begin;
        if (call.Intent == NativeActionUpdateIntent.Exit)
        {
            if (record.Running != 0)
                NativeContainer.Exit(call, call.Action + BodySize + record.CurrentActionIndex, frame - Step * record.CurrentLoop);
            return NativeActionNodeReturn.Succeed;
        }
        // This also reserves the place for a loop that was reached too late for an Enter call: the actions store their data behind it.
        if (record == default)
            call.KeepData(record);
        return call.Intent == NativeActionUpdateIntent.Enter ? NativeActionNodeReturn.Succeed : Update(call, frame, record);
    }

    private readonly NativeActionNodeReturn Update(in NativeActionCall call, int frame, RecordData record)
    {
        var loops = Math.Min(call.Get(Loop), ushort.MaxValue);
        var open = Step >= 1 ? Math.Min(loops, frame / Step + 1) : loops;
        var result = NativeActionNodeReturn.Succeed;
        while (result == NativeActionNodeReturn.Succeed && record.CurrentLoop < open)
        {
            result = NativeContainer.Run(call, call.Action + BodySize, Nodes, frame - Step * record.CurrentLoop,
                ref record.CurrentActionIndex, ref record.Running);
            if (call.Track->Exited)
                return NativeActionNodeReturn.Succeed;
            if (result == NativeActionNodeReturn.Failed && FailedOperation == LoopFailedOperation.Continue)
                result = NativeActionNodeReturn.Succeed;
            if (result != NativeActionNodeReturn.Succeed)
                break;
            record.CurrentLoop++;
            record.CurrentActionIndex = 0;
        }
        call.KeepData(record);
        if (result == NativeActionNodeReturn.Failed)
            return NativeContainer.OfFailure(ReturnType);
        return record.CurrentLoop < loops ? NativeActionNodeReturn.Running : NativeActionNodeReturn.Succeed;
    }

    /// <summary>The progress of the loop.</summary>
    public record struct RecordData
    {
        public ushort CurrentLoop;
        public ushort CurrentActionIndex;
        public ushort Running;
    }
}

public unsafe class NativeLoopContainer : ActionLoopContainer, INativeActionWrapper
{
    public void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        const int own = 2;
        essential.CheckRoom(action, own);
        var (slots, _) = NativeActionHelper.CreateAll(Actions, action + own, essential);
        *action->Body<LoopAction>() = new()
        {
            ReturnType = m_Return,
            Loop = Loop,
            Step = essential.Tick.Convert2Frame(m_Duration / Loop),
            Nodes = slots,
            BodySize = own,
            FailedOperation = failedOperation,
        };
        NativeActionEntry<LoopAction>.WriteHeader(action, own + slots, this, m_Duration, essential.Tick);
        action->Header.Options = NativeActionOptions.PersistentAction;
    }
}
