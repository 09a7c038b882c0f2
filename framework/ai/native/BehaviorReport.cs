using System.Text;
using Engine.Entities;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>
/// Tells makers of the game why a unit does what it does: the nodes of its trees, a line each, with what each has answered when the unit
/// last thought. What has no answer wasn't reached.
/// </summary>
public static unsafe class BehaviorReport
{
    /// <summary>Empty for who has no mind.</summary>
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

    /// <summary>The running stack holds one node of each depth.</summary>
    private static bool IsRunning(NativeBehaviorTree tree, int index, int depth) =>
        depth <= tree.Current && tree.RunningStack[depth].Index == index;
}
