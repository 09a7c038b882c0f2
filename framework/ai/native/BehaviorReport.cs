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
        var system = world.World.Find<BehaviorNativeSystem>();
        if (system == null || !world.EntityManager.Has<EntityBehavior>(unit))
            return "";
        var text = new StringBuilder();
        foreach (ref var behavior in world.EntityManager.GetBuffer<EntityBehavior>(unit).AsSpan())
            text.Append(system->Describe(behavior));
        return text.ToString();
    }

    internal static string Describe(NativeBehaviorTree tree)
    {
        var text = new StringBuilder();
        Append(text, tree, 0, 0);
        return text.ToString();
    }

    private static void Append(StringBuilder text, NativeBehaviorTree tree, int index, int depth)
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
        text.Append(' ', 2 * depth).Append(name);
        if (answer != NativeActionNodeReturn.Inactive)
            text.Append(": ").Append(answer);
        text.Append('\n');
        for (var i = 0; i < count; i++)
            Append(text, tree, child + i, depth + 1);
    }

    private static (string, int, int) Read(NativeSequenceNode node) =>
        (node.Interruption == NativeActionNodeReturn.Failed ? "Sequence" : "Selector", node.Child, node.ChildCount);

    /// <summary>Whether a node is running. The running stack holds one node for each depth.</summary>
    private static bool IsRunning(NativeBehaviorTree tree, int index, int depth) =>
        depth <= tree.Current && tree.RunningStack[depth].Index == index;
}
