/*
 * Advances one tree by one tick, looping over a running stack that lives in the tree's own memory,
 * so a run can stop at a node and continue there in a later tick. Each turn visits the top node
 * and gets a Step: a child is pushed and visited next, while a result is recorded, the node popped
 * and its parent visited with that result in code. Running ends the tick and leaves the stack as
 * it is.
 */
using Engine.Jobs;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>Runs compiled behaviour trees.</summary>
public static unsafe class BehaviorDriver
{
    /// <summary>
    /// Runs one node after another, until a leaf needs another frame, a loop has started its child in this frame, or the tree is over.
    /// </summary>
    public static void Tick(in NativeBehaviorTree tree, NativeActionEx* context)
    {
        var frame = context->Time.Frame;
        tree.Context->Context.Time = frame;
        var answers = tree.Answers;
        // A tree that is already over keeps its Code, but its answers become Inactive here.
        answers.Clear();
        var code = tree.Code;
        // If a loop is on top of the stack from the start, it isn't returning from its child but continues after a pause.
        var hasPaused = true;
        while (tree.Current >= 0)
        {
            var item = tree.GetCurrent();
            var node = tree.GetAction(item->Index);
            var step = node->TypeIndex switch
            {
                BehaviorNodeDefinition.Sequence => Visit(item, node->Body<NativeSequenceNode>(), code),
                BehaviorNodeDefinition.Repeater => Visit(item, node->Body<NativeRepeaterNode>(), frame, hasPaused),
                BehaviorNodeDefinition.Return => Visit(item, node->Body<NativeReturnNode>(), code),
                BehaviorNodeDefinition.Until => Visit(item, node->Body<NativeUntilNode>(), frame, code),
                BehaviorNodeDefinition.Function => Visit(tree, item, node, context),
                _ => throw new NotSupportedException($"There is no node {node->TypeIndex}."),
            };
            hasPaused = false;
            if (step.Child != 0)
            {
                // Push overwrites the slot with a new item, so a child that a loop starts again
                // keeps no Status, SequenceIndex or count from its previous run.
                tree.Push(step.Child, frame);
                continue;
            }
            code = step.Result;
            if (code == NativeActionNodeReturn.Running)
                break;
            answers[item->Index] = (byte)code;
            tree.Pop();
        }
        tree.Code = code;
    }

    private static Step Visit(NativeBehaviorRunningStackItem* item, NativeSequenceNode* node, NativeActionNodeReturn code)
    {
        if (!item->Begin())
        {
            if (code == node->Interruption)
                return new(node->InterruptReturn);
            item->SequenceIndex++;
        }
        // Siblings have consecutive indices: with Child 4 and ChildCount 2 the visits give 4, then
        // 5, then PassedReturn. Without children, PassedReturn comes at once.
        return item->SequenceIndex < node->ChildCount ? new(node->Child + item->SequenceIndex) : new(node->PassedReturn);
    }

    private static Step Visit(NativeBehaviorRunningStackItem* item, NativeRepeaterNode* node, int frame, bool hasPaused)
    {
        if (item->Begin())
            return new(node->Child);
        // The visit after a pause isn't a return of the child, and counting it would count one run
        // twice.
        if (!hasPaused)
        {
            if (++item->Data0 >= node->RepeatCount)
                return new(NativeActionNodeReturn.Succeed);
            // A child started in frame 10 that ends in frame 10 waits for the next tick; if it
            // ends in frame 12, it is started again at once.
            if (item->Ticked == frame)
                return new(NativeActionNodeReturn.Running);
        }
        item->Ticked = frame;
        return new(node->Child);
    }

    private static Step Visit(NativeBehaviorRunningStackItem* item, NativeReturnNode* node, NativeActionNodeReturn code)
    {
        if (item->Begin())
            return new(node->Child);
        // Any result other than Succeed counts as a failure.
        return new(code == NativeActionNodeReturn.Succeed ? node->SuccessReturn : node->FailedReturn);
    }

    private static Step Visit(NativeBehaviorRunningStackItem* item, NativeUntilNode* node, int frame, NativeActionNodeReturn code)
    {
        if (!item->Begin())
        {
            // After a pause, code is the Running that the last tick saved, not a child's result,
            // so this needs no hasPaused.
            if (code == node->Until)
                return new(NativeActionNodeReturn.Succeed);
            // Without this pause, a child that ends at once with another result would be restarted
            // endlessly within one tick.
            if (item->Ticked == frame)
                return new(NativeActionNodeReturn.Running);
        }
        item->Ticked = frame;
        return new(node->Child);
    }

    private static Step Visit(
        in NativeBehaviorTree tree, NativeBehaviorRunningStackItem* item, NativeBehaviorNode* leaf, NativeActionEx* context)
    {
        var isTold = leaf->HasOptions(NativeBehaviorOptions.EnterAndExit);
        var result = NativeActionNodeReturn.Running;
        if (item->Begin() && isTold)
            result = Call(tree, leaf, context, NativeActionUpdateIntent.Enter);
        // Update follows in the same tick if Enter returns Running; another result skips it. Later
        // visits come straight here.
        if (result == NativeActionNodeReturn.Running)
            result = Call(tree, leaf, context, NativeActionUpdateIntent.Update);
        // Exit also follows an Enter or Update that threw. Its own result is dropped.
        if (result != NativeActionNodeReturn.Running && isTold)
            Call(tree, leaf, context, NativeActionUpdateIntent.Exit);
        return new(result);
    }

    /// <summary>Calls the action of a leaf. If it throws, it has failed.</summary>
    private static NativeActionNodeReturn Call(
        in NativeBehaviorTree tree, NativeBehaviorNode* leaf, NativeActionEx* context, NativeActionUpdateIntent intent)
    {
        try { return NativeActionEx.Invoke((NativeAction*)leaf, &tree.Context->Track, context, intent); }
        catch (Exception exception)
        {
            var master = tree.Context->Context.Master;
            var text = $"{NativeActionHelper.GetName(*(NativeAction*)leaf)} in the tree of {master} has failed.";
            JobSystem.Report(new InvalidOperationException(text, exception), (int)master.Value);
            // The parent handles this like any other failure, so the tick goes on.
            return NativeActionNodeReturn.Failed;
        }
    }

    /// <summary>What follows a visit: a child is entered, the node is left with its result, or Running ends the tick.</summary>
    private readonly struct Step
    {
        /// <summary>The index of the child, or 0 for none: nobody's child is the root.</summary>
        public readonly int Child;
        /// <summary>
        /// Only meaningful if Child is 0.
        /// </summary>
        public readonly NativeActionNodeReturn Result;

        public Step(int child) => Child = child;

        public Step(NativeActionNodeReturn result) => Result = result;
    }
}
