/*
 * Builds and owns the child runtimes of a container action. OnInitialize creates them from the
 * authored data in order, and derived classes reach them through Count and the indexer. OnDestroy
 * passes the end on to them and empties the list.
 */
using Framework.Base;

namespace Framework.Actions;

/// <summary>Holds the runtimes of the enabled actions. Disabled ones are not counted in the indexes.</summary>
public abstract class ActionContainerRuntime<TAction>(TAction data) : ActionRuntime<TAction>(data), IActionContainerRuntime
    where TAction : ActionContainer
{
    protected List<IActionRuntime> Actions { get; private set; } = [];

    public virtual int Count => Actions.Count;

    public virtual IActionRuntime this[int index] => Actions[index];

    /// <summary>
    /// The runtime is added as it is: unlike those built in OnInitialize, it isn't initialized
    /// here.
    /// </summary>
    public virtual void AddRuntime(IActionRuntime runtime) => Actions.Add(runtime);

    /// <summary>
    /// Later runtimes move down by one index, and the removed one isn't destroyed here.
    /// </summary>
    public virtual void RemoveRuntime(IActionRuntime runtime)
    {
        if (!Actions.Remove(runtime))
            Log.Error("RemoveRuntime Error!!");
    }

    protected override void OnInitialize()
    {
        base.OnInitialize();
        // A new list replaces the old one, so runtimes added before this call are dropped.
        Actions = new(data.ActionCount);
        foreach (var action in data.Actions ?? [])
        {
            if (!action.Enabled || action.Runtime() is not { } runtime)
                continue;
            runtime.Initialize();
            Actions.Add(runtime);
        }
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        foreach (var runtime in Actions)
            runtime.Destroy();
        Actions = [];
    }
}

public class ActionLoopRuntime(ActionLoopContainer data) : ActionContainerRuntime<ActionLoopContainer>(data)
{
    public override ActionExecuteResult Update(IActionContext? context, ActionTime local) => throw new NotImplementedException();
}

public class ActionSelectorRuntime(ActionSelectorContainer data) : ActionContainerRuntime<ActionSelectorContainer>(data)
{
    public override ActionExecuteResult Update(IActionContext? context, ActionTime local) => throw new NotImplementedException();
}
