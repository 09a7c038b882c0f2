/*
 * Flattens an authored behaviour tree into one block of nodes and a table of their offsets.
 * GetTasks lists the enabled tasks level by level, and a task's index in this list is how its
 * parent refers to it. Convert lets Write compile each task into a shared buffer on the stack,
 * then appends the used part to the nodes, in the order of the list. Collecting assets,
 * initialising and destroying go through the same list by way of Visit. A tree that can't be
 * compiled ends in a BehaviorTaskException.
 */
using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>Compiles authored behaviour trees, and visits their tasks.</summary>
public static unsafe class BehaviorConverter
{
    /// <summary>The greatest depth of nested tasks.</summary>
    public const int MaxDepth = 24;

    /// <summary>The size unit of compiled nodes.</summary>
    private const int Unit = sizeof(ulong);

    /// <summary>Compiles a tree, which the caller must dispose.</summary>
    public static NativeBehaviorTreeStatic Convert(BehaviorTreeAsset source, CombatTick tick, CombatRuntimeType runtimeType)
    {
        var tasks = GetTasks(source);
        if (tasks.Count == 0)
            throw new BehaviorTaskException(null, "the tree has no task that is switched on");
        var nodes = new List<ulong>();
        // Offsets count units of 8 bytes, not bytes, so a ushort reaches up to 65535 * 8 = 524280
        // bytes.
        var offsets = new List<ushort>();
        // The memory is large enough for any action with those inside it.
        var room = stackalloc NativeAction[byte.MaxValue];
        // The last argument is the end of the room, one past its last action.
        var essential = new NativeActionCreateEssential(tick, runtimeType, room + byte.MaxValue);
        foreach (var task in tasks)
        {
            // The count is the offset at which this task will start. Only starts must fit into a
            // ushort, so the last node may end beyond the limit.
            if (nodes.Count > ushort.MaxValue)
                throw new BehaviorTaskException(task.Task, $"the tasks before it take more than {ushort.MaxValue * Unit} bytes");
            // The room is reused for each task. Without this, bytes that a node doesn't set would
            // keep values from the one before and get into the tree.
            new Span<NativeAction>(room, byte.MaxValue).Clear();
            var bytes = Write((NativeBehaviorNode*)room, task, essential);
            offsets.Add((ushort)nodes.Count);
            // Only the units that this node needs are copied, so the next one starts right behind
            // it.
            nodes.AddRange(new ReadOnlySpan<ulong>(room, NativeAction.Need(bytes, Unit)));
        }
        // The last task is one of the deepest, because the list is ordered by level.
        var tree = new NativeBehaviorTreeStatic(tasks.Count, tasks[^1].Depth, nodes.Count * Unit);
        offsets.CopyTo(new Span<ushort>(tree.Offsets, offsets.Count));
        nodes.CopyTo(new Span<ulong>(tree.Nodes, nodes.Count));
        return tree;
    }

    /// <summary>The enabled tasks of a tree, level by level.</summary>
    public static List<NodeInfo> GetTasks(BehaviorTreeAsset source)
    {
        var tasks = new List<NodeInfo>();
        var met = new HashSet<BehaviorTask>(ReferenceEqualityComparer.Instance);
        Add(source.Root, 0);
        // The list is also the queue: the loop adds to it and goes on until no task brings new
        // children.
        for (var i = 0; i < tasks.Count; i++)
        {
            if (tasks[i] is not { Task: ControlTask control } info)
                continue;
            var first = tasks.Count;
            foreach (var child in control.Children)
                Add(child, info.Depth + 1);
            // Siblings are added in a row, so the first index and a count describe them. If the
            // root has A and B, and A has C, the list is root, A, B, C: the root gets Child 1 and
            // ChildCount 2, A gets 3 and 1. With a count of 0, Child must not be followed.
            tasks[i] = info with { Child = first, ChildCount = tasks.Count - first };
        }
        return tasks;

        void Add(BehaviorTask? task, int depth)
        {
            // This also matches null. Tasks below one that is left out are not listed either, even
            // if they are enabled themselves.
            if (task is not { IsLeftOut: false })
                return;
            // Tasks are compared by reference, so equal copies may stand side by side. A task
            // inside itself is caught here too, and would otherwise keep the loop adding children.
            if (!met.Add(task))
                throw new BehaviorTaskException(task, "the task stands in its tree a second time");
            // Depths start at 0, so 0 to 23 are allowed, which makes 24 levels.
            if (depth == MaxDepth)
                throw new BehaviorTaskException(task, $"more than {MaxDepth} tasks stand inside each other");
            tasks.Add(new(task, depth, 0, 0));
        }
    }

    /// <summary>Collects the assets that the tasks refer to.</summary>
    public static void Collect(BehaviorTreeAsset source, List<AssetReference> assets) =>
        Visit<IAssetCollector>(source, task => task.CollectAssets(assets));

    public static void InitializeBehaviorNodes(BehaviorTreeAsset source) => Visit<IInitializable>(source, task => task.Initialize());

    public static void DestroyBehaviorNodes(BehaviorTreeAsset source) => Visit<IDestroyable>(source, task => task.Destroy());

    private static void Visit<T>(BehaviorTreeAsset source, Action<T> visit) where T : class
    {
        // The list is complete before the first visit, so a tree that GetTasks refuses throws
        // before any task is touched. Parents come before their children.
        foreach (var info in GetTasks(source))
        {
            if (info.Task is T task)
                visit(task);
        }
    }

    /// <summary>Writes a compiled node and returns the size of its body.</summary>
    private static int Write(NativeBehaviorNode* node, NodeInfo info, in NativeActionCreateEssential essential)
    {
        var child = (ushort)info.Child;
        // Child would point to a task that isn't its own, or past the end. An OrderedTask may be
        // empty, though.
        if (info is { Task: Decorator, ChildCount: 0 })
            throw new BehaviorTaskException(info.Task, "no task below it is switched on");
        switch (info.Task)
        {
            // A running tree counts the children in one byte.
            case OrderedTask when info.ChildCount > byte.MaxValue:
                throw new BehaviorTaskException(info.Task, $"{info.ChildCount} tasks stand below it, but {byte.MaxValue} are the most");
            case OrderedTask ordered:
                // Each kind of OrderedTask becomes the same type of node, and only these results
                // set them apart. One authored value fills both Interruption and InterruptReturn.
                return Write(node, BehaviorNodeDefinition.Sequence, new NativeSequenceNode
                {
                    Child = child,
                    ChildCount = (ushort)info.ChildCount,
                    Interruption = (NativeActionNodeReturn)ordered.Interruption,
                    InterruptReturn = (NativeActionNodeReturn)ordered.Interruption,
                    PassedReturn = (NativeActionNodeReturn)ordered.Passed,
                });
            case RepeaterTask repeater:
                // RepeatForever takes precedence, and Count is ignored then.
                var count = repeater.RepeatForever.Value ? NativeRepeaterNode.Forever : repeater.Count.Value;
                return Write(node, BehaviorNodeDefinition.Repeater, new NativeRepeaterNode { Child = child, RepeatCount = count });
            case UntilTask loop:
                return Write(node, BehaviorNodeDefinition.Until,
                    new NativeUntilNode { Child = child, Until = (NativeActionNodeReturn)loop.Until });
            case ReturnTask changed:
                return Write(node, BehaviorNodeDefinition.Return, new NativeReturnNode
                {
                    Child = child,
                    SuccessReturn = (NativeActionNodeReturn)changed.AfterSuccess,
                    FailedReturn = (NativeActionNodeReturn)changed.AfterFailure,
                });
            case INativeBehaviorNode leaf:
                // The leaf writes its body straight into the room. Its exceptions are wrapped to
                // tell which task failed.
                try { leaf.InitializeNative(node, essential); }
                catch (Exception exception) { throw new BehaviorTaskException(info.Task, exception.Message, exception); }
                // Set after the leaf has written, so that the type holds whatever it put there.
                node->TypeIndex = BehaviorNodeDefinition.Function;
                // This size must cover all that the leaf wrote, since Convert copies no more than
                // it calls for.
                return leaf.DataBytes;
            default:
                throw new BehaviorTaskException(info.Task, $"{info.Task.GetType().FullName} is not supported");
        }
    }

    private static int Write<T>(NativeBehaviorNode* node, BehaviorNodeDefinition type, T body) where T : unmanaged
    {
        node->TypeIndex = type;
        node->Write(body);
        return sizeof(T);
    }
}

/// <summary>An enabled task of a tree.</summary>
/// <param name="Task">The task.</param>
/// <param name="Depth">The number of tasks above it.</param>
/// <param name="Child">The index of its first child, which the others follow.</param>
/// <param name="ChildCount">The number of its enabled children.</param>
public readonly record struct NodeInfo(BehaviorTask Task, int Depth, int Child, int ChildCount);

/// <summary>The reason why a tree can't be compiled.</summary>
public class BehaviorTaskException(BehaviorTask? task, string message, Exception? cause = null) : NotSupportedException(message, cause)
{
    /// <summary>The faulty task; null if the whole tree is faulty.</summary>
    public BehaviorTask? Task { get; } = task;
}
