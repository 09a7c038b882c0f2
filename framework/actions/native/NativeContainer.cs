using Framework.World;

namespace Framework.Actions;

/// <summary>The common parts of actions that hold others.</summary>
internal static unsafe class NativeContainer
{
    /// <summary>
    /// Runs the actions in a number of slots one after another, each at its time, beginning with the current one. Succeeds when all have
    /// succeeded, and stops at the first one that is still running, has failed or isn't due.
    /// </summary>
    public static NativeActionNodeReturn Run(
        in NativeActionCall call, NativeAction* first, int slots, int frame, ref ushort current, ref ushort running)
    {
        var result = NativeActionNodeReturn.Succeed;
        call.Track->TimeStack.Push(frame);
        while (result == NativeActionNodeReturn.Succeed && current < slots && !call.Track->Exited)
        {
            var action = first + current;
            if (action->Begin > frame)
            {
                result = NativeActionNodeReturn.Running;
                break;
            }
            call.Track->Reach(action, frame, running != 0);
            result = NativeActionEx.TickAction(action, call.Track, call.Context, frame);
            running = result == NativeActionNodeReturn.Running ? (ushort)1 : (ushort)0;
            if (result == NativeActionNodeReturn.Succeed)
                current += action->Header.NodeMemory;
        }
        call.Track->TimeStack.Pop();
        return result;
    }

    /// <summary>Sends a running action its Exit call.</summary>
    public static void Exit(in NativeActionCall call, NativeAction* action, int frame)
    {
        call.Track->TimeStack.Push(frame);
        call.Invoke(action, NativeActionUpdateIntent.Exit);
        call.Track->TimeStack.Pop();
    }

    /// <summary>Calls a number of actions one after another, regardless of their times, until one fails or ends the track.</summary>
    public static NativeActionNodeReturn InvokeAll(in NativeActionCall call, NativeAction* first, int count)
    {
        for (var action = first; count > 0 && !call.Track->Exited; count--)
        {
            if (call.Invoke(action, call.Intent) == NativeActionNodeReturn.Failed)
                return NativeActionNodeReturn.Failed;
            action += action->Header.NodeMemory;
        }
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>The result of a container that lasts, after one of its actions has failed.</summary>
    public static NativeActionNodeReturn OfFailure(ContainerActionReturnType type) =>
        type is ContainerActionReturnType.Inverse or ContainerActionReturnType.AlwaysSucceed
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;

    /// <summary>The result of a container that runs in one frame, by the result of its actions.</summary>
    public static NativeActionNodeReturn OfResult(ContainerActionReturnType type, NativeActionNodeReturn result) => type switch
    {
        ContainerActionReturnType.AlwaysSucceed => NativeActionNodeReturn.Succeed,
        ContainerActionReturnType.AlwaysFailed => NativeActionNodeReturn.Failed,
        _ => result,
    };
}
