using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>
/// The base of this project's own tasks. A new one overrides <see cref="OnNodeUpdate"/>, or OnUpdate if it needs nothing from the tree's
/// world.
/// </summary>
public abstract unsafe class MonoBehaviorNode : BehaviorTask
{
    public override TaskReturn OnUpdate() => OnNodeUpdate(RequireContext());

    protected virtual TaskReturn OnNodeUpdate(in BehaviorCall call) => TaskReturn.Success;

    /// <summary>The context from the tree's variables, all of which must be set.</summary>
    protected BehaviorCall RequireContext() => new(
        &GetVariable<SharedBehaviorContext>(SharedBehaviorHelper.ContextKey).Data->Track,
        GetVariable<SharedBehaviorEx>(SharedBehaviorHelper.ExKey).Data,
        GetVariable<SharedBuildBehaviorContext>(SharedBehaviorHelper.BuilderKey).World,
        GetVariable<SharedRunnableNode>(SharedBehaviorHelper.SceneKey).Context);
}

/// <summary>One call of a task, with its access to the world.</summary>
public readonly unsafe ref struct BehaviorCall(
    NativeTrackRuntime* track, NativeActionEx* context, CombatWorld? world, RunnableNode? sceneNode)
{
    /// <summary>The context of native actions: entities, their components, and the tree's blackboard.</summary>
    public readonly NativeActionCall Native = new(null, track, context, NativeActionUpdateIntent.Update);

    /// <summary>The world; null if the tree was started without one.</summary>
    public readonly CombatWorld? World = world;

    /// <summary>The node that started the tree.</summary>
    public readonly RunnableNode? SceneNode = sceneNode;

    /// <summary>Runs a native action.</summary>
    public TaskReturn Run<T>(T action) where T : unmanaged, INativeAction => (TaskReturn)action.Execute(Native);

    /// <summary>Runs an authored action.</summary>
    public TaskReturn Run(INativeActionWrapper action)
    {
        var room = stackalloc NativeAction[byte.MaxValue];
        new Span<NativeAction>(room, byte.MaxValue).Clear();
        action.CreateNative(room, new(Native.Tick, World?.RuntimeType ?? default, room + byte.MaxValue));
        return (TaskReturn)Native.Invoke(room, NativeActionUpdateIntent.Update);
    }
}

/// <summary>A task that works with a world. It fails if there is none.</summary>
public abstract class WorldTask : MonoBehaviorNode
{
    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        call.World == null ? TaskReturn.Failure : OnWorldUpdate(call, call.World);

    protected abstract TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world);
}
