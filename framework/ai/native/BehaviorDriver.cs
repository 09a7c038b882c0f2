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
        tree.Answers.Clear();
        // If a loop is on top of the stack from the start, it isn't returning from its child but continues after a pause.
        var hasPaused = true;
        var goesOn = true;
        while (goesOn && tree.Current >= 0)
        {
            var item = tree.GetCurrent();
            var node = tree.GetAction(item->Index);
            goesOn = node->TypeIndex switch
            {
                BehaviorNodeDefinition.Sequence => Visit(tree, item, node->Body<NativeSequenceNode>(), frame),
                BehaviorNodeDefinition.Repeater => Visit(tree, item, node->Body<NativeRepeaterNode>(), frame, hasPaused),
                BehaviorNodeDefinition.Return => Visit(tree, item, node->Body<NativeReturnNode>(), frame),
                BehaviorNodeDefinition.Until => Visit(tree, item, node->Body<NativeUntilNode>(), frame),
                BehaviorNodeDefinition.Function => Visit(tree, item, node, context),
                _ => throw new NotSupportedException($"There is no node {node->TypeIndex}."),
            };
            hasPaused = false;
        }
    }

    private static bool Visit(in NativeBehaviorTree tree, NativeBehaviorRunningStackItem* item, NativeSequenceNode* node, int frame)
    {
        if (item->Begin())
            tree.Code = NativeActionNodeReturn.Running;
        else
            item->SequenceIndex++;
        if (tree.Code == node->Interruption)
            return Leave(tree, node->InterruptReturn);
        return item->SequenceIndex < node->ChildCount
            ? Enter(tree, node->Child + item->SequenceIndex, frame)
            : Leave(tree, node->PassedReturn);
    }

    private static bool Visit(
        in NativeBehaviorTree tree, NativeBehaviorRunningStackItem* item, NativeRepeaterNode* node, int frame, bool hasPaused)
    {
        if (item->Begin())
            return Enter(tree, node->Child, frame);
        if (!hasPaused)
        {
            if (++item->Data0 >= node->RepeatCount)
                return Leave(tree, NativeActionNodeReturn.Succeed);
            if (item->Ticked == frame)
                return false;
        }
        item->Ticked = frame;
        return Enter(tree, node->Child, frame);
    }

    private static bool Visit(in NativeBehaviorTree tree, NativeBehaviorRunningStackItem* item, NativeReturnNode* node, int frame)
    {
        if (item->Begin())
            return Enter(tree, node->Child, frame);
        return Leave(tree, tree.Code == NativeActionNodeReturn.Succeed ? node->SuccessReturn : node->FailedReturn);
    }

    private static bool Visit(in NativeBehaviorTree tree, NativeBehaviorRunningStackItem* item, NativeUntilNode* node, int frame)
    {
        if (!item->Begin())
        {
            if (tree.Code == node->Until)
                return Leave(tree, NativeActionNodeReturn.Succeed);
            if (item->Ticked == frame)
                return false;
        }
        item->Ticked = frame;
        return Enter(tree, node->Child, frame);
    }

    private static bool Visit(
        in NativeBehaviorTree tree, NativeBehaviorRunningStackItem* item, NativeBehaviorNode* leaf, NativeActionEx* context)
    {
        var isTold = leaf->HasOptions(NativeBehaviorOptions.EnterAndExit);
        if (item->Begin())
            tree.Code = isTold ? Call(tree, leaf, context, NativeActionUpdateIntent.Enter) : NativeActionNodeReturn.Running;
        if (tree.Code == NativeActionNodeReturn.Running)
            tree.Code = Call(tree, leaf, context, NativeActionUpdateIntent.Update);
        if (tree.Code == NativeActionNodeReturn.Running)
            return false;
        if (isTold)
            Call(tree, leaf, context, NativeActionUpdateIntent.Exit);
        return Leave(tree, tree.Code);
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
            return NativeActionNodeReturn.Failed;
        }
    }

    private static bool Enter(in NativeBehaviorTree tree, int child, int frame)
    {
        tree.Push(child, frame);
        return true;
    }

    private static bool Leave(in NativeBehaviorTree tree, NativeActionNodeReturn result)
    {
        tree.Code = result;
        tree.Answers[tree.GetCurrent()->Index] = (byte)result;
        tree.Pop();
        return true;
    }
}
