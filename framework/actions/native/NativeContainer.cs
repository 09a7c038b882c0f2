using Framework.World;

namespace Framework.Actions;

/// <summary>What all actions do that hold others.</summary>
internal static unsafe class NativeContainer
{
    /// <summary>
    /// Runs the actions in so many slots one after another, each in its time, from the current one on. Succeeds once all have, and stops
    /// at the first that goes on, has failed or hasn't begun.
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

    /// <summary>Tells an action under way that it is over.</summary>
    public static void Exit(in NativeActionCall call, NativeAction* action, int frame)
    {
        call.Track->TimeStack.Push(frame);
        call.Invoke(action, NativeActionUpdateIntent.Exit);
        call.Track->TimeStack.Pop();
    }

    /// <summary>Calls so many actions one after another, whatever their time, until one fails or ends the track.</summary>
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

    /// <summary>What the failure of a body means for a container that lasts.</summary>
    public static NativeActionNodeReturn OfFailure(ContainerActionReturnType type) =>
        type is ContainerActionReturnType.Inverse or ContainerActionReturnType.AlwaysSucceed
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;

    /// <summary>What the result of the bodies means for a container of one moment.</summary>
    public static NativeActionNodeReturn OfResult(ContainerActionReturnType type, NativeActionNodeReturn result) => type switch
    {
        ContainerActionReturnType.AlwaysSucceed => NativeActionNodeReturn.Succeed,
        ContainerActionReturnType.AlwaysFailed => NativeActionNodeReturn.Failed,
        _ => result,
    };
}
