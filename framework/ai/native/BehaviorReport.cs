using System.Text;
using Engine.Entities;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>
/// Describes why a unit does what it does, for debugging: each node of its trees has a line with its result in the last update. Nodes
/// without a result were not reached.
/// </summary>
public static unsafe class BehaviorReport
{
    /// <summary>The description of a unit's trees; empty if it has none.</summary>
    public static string Describe(CombatWorld world, Entity unit)
    {
        var text = new StringBuilder();
        foreach (var (name, answer, depth, _) in ReadNodes(world, unit))
        {
            text.Append(' ', 2 * depth).Append(name);
            if (answer != NativeActionNodeReturn.Inactive)
                text.Append(": ").Append(answer);
            text.Append('\n');
        }
        return text.ToString();
    }

    /// <summary>Names the tasks of a unit's trees that run, and those that failed in the last update; empty if there are none.</summary>
    public static string Summarise(CombatWorld world, Entity unit) => string.Join('\n',
        from node in ReadNodes(world, unit)
        where node is { IsTask: true, Answer: NativeActionNodeReturn.Running or NativeActionNodeReturn.Failed }
        select $"{node.Name}: {node.Answer}");

    private static List<Node> ReadNodes(CombatWorld world, Entity unit)
    {
        var nodes = new List<Node>();
        var system = world.World.Find<BehaviorNativeSystem>();
        if (system == null || !world.EntityManager.Has<EntityBehavior>(unit))
            return nodes;
        foreach (ref var behavior in world.EntityManager.GetBuffer<EntityBehavior>(unit).AsSpan())
        {
            if (behavior.Instance.NotNull)
                Add(nodes, system->GetTree(behavior), 0, 0);
        }
        return nodes;
    }

    private static void Add(List<Node> nodes, in NativeBehaviorTree tree, int index, int depth)
    {
        var node = tree.GetAction(index);
        var (name, child, count) = node->TypeIndex switch
        {
            BehaviorNodeDefinition.Sequence => Read(*node->Body<NativeSequenceNode>()),
            BehaviorNodeDefinition.Repeater => ("Repeater", node->Body<NativeRepeaterNode>()->Child, 1),
            BehaviorNodeDefinition.Return => ("Return", node->Body<NativeReturnNode>()->Child, 1),
            BehaviorNodeDefinition.Until => ("Until", node->Body<NativeUntilNode>()->Child, 1),
            _ => (NativeActionHelper.GetName(*(NativeAction*)node), 0, 0),
        };
        var answer = IsRunning(tree, index, depth) ? NativeActionNodeReturn.Running : (NativeActionNodeReturn)tree.Answers[index];
        nodes.Add(new(name, answer, depth, IsTask: count == 0));
        for (var i = 0; i < count; i++)
            Add(nodes, tree, child + i, depth + 1);
    }

    private static (string, int, int) Read(NativeSequenceNode node) =>
        (node.Interruption == NativeActionNodeReturn.Failed ? "Sequence" : "Selector", node.Child, node.ChildCount);

    /// <summary>Whether a node is running. The running stack holds one node for each depth.</summary>
    private static bool IsRunning(in NativeBehaviorTree tree, int index, int depth) =>
        depth <= tree.Current && tree.RunningStack[depth].Index == index;

    /// <summary>A node of a tree with its result in the last update. Tasks are the nodes without children.</summary>
    private readonly record struct Node(string Name, NativeActionNodeReturn Answer, int Depth, bool IsTask);
}
