using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>
/// The base of the tasks that this program brings along. A new one works in <see cref="OnNodeUpdate"/>, or in OnUpdate if it needs nothing
/// of the tree's world.
/// </summary>
public abstract unsafe class MonoBehaviorNode : BehaviorTask
{
    public override TaskReturn OnUpdate() => OnNodeUpdate(RequireContext());

    protected virtual TaskReturn OnNodeUpdate(in BehaviorCall call) => TaskReturn.Success;

    /// <summary>What the variables of the tree give. They must all be there.</summary>
    protected BehaviorCall RequireContext() => new(
        &GetVariable<SharedBehaviorContext>(SharedBehaviorHelper.ContextKey).Data->Track,
        GetVariable<SharedBehaviorEx>(SharedBehaviorHelper.ExKey).Data,
        GetVariable<SharedBuildBehaviorContext>(SharedBehaviorHelper.BuilderKey).World,
        GetVariable<SharedRunnableNode>(SharedBehaviorHelper.SceneKey).Context);
}

/// <summary>One call of a task, and what it can reach.</summary>
public readonly unsafe ref struct BehaviorCall(
    NativeTrackRuntime* track, NativeActionEx* context, CombatWorld? world, RunnableNode? sceneNode)
{
    /// <summary>As native actions see it: entities, their components, and the tree's blackboard.</summary>
    public readonly NativeActionCall Native = new(null, track, context, NativeActionUpdateIntent.Update);

    /// <summary>Null in a tree that was started without one.</summary>
    public readonly CombatWorld? World = world;

    /// <summary>The node that started the tree.</summary>
    public readonly RunnableNode? SceneNode = sceneNode;

    /// <summary>Does what skills do with such an action.</summary>
    public TaskReturn Run<T>(T action) where T : unmanaged, INativeAction => (TaskReturn)action.Execute(Native);

    /// <summary>The same with an action as content has it.</summary>
    public TaskReturn Run(INativeActionWrapper action)
    {
        var room = stackalloc NativeAction[byte.MaxValue];
        new Span<NativeAction>(room, byte.MaxValue).Clear();
        action.CreateNative(room, new(Native.Tick, World?.RuntimeType ?? default, room + byte.MaxValue));
        return (TaskReturn)Native.Invoke(room, NativeActionUpdateIntent.Update);
    }
}

/// <summary>A task about the entities of a world. Without a world it fails.</summary>
public abstract class WorldTask : MonoBehaviorNode
{
    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        call.World == null ? TaskReturn.Failure : OnWorldUpdate(call, call.World);

    protected abstract TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world);
}
