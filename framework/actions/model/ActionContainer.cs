using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Holds other actions. Their times are relative to the whole run, since containers have no clock of their own.</summary>
public abstract class ActionContainer : AbstractAction, IActionPersistence, IActionContainer
{
    public List<IAction>? _Actions;

    public int ActionCount => _Actions?.Count ?? 0;

    public abstract float Duration { get; set; }

    public virtual List<IAction>? Actions { get => _Actions; set => _Actions = value; }
}

/// <summary>Runs its actions at the same time. It ends with the last one.</summary>
public class ActionParallel : ActionContainer, IActionParallel
{
    public ActionParallelPolicy Policy;

    public override float Duration
    {
        get
        {
            var end = 0f;
            foreach (var action in _Actions ?? [])
                end = Mathematics.Max(end, ActionHelper.Rpoint(action));
            return end;
        }
        set { }
    }

    public override IActionRuntime Runtime() => new ActionParallelRuntime<ActionParallel>(this);
}

/// <summary>Runs its actions one after another, each at its own time.</summary>
public class ActionSequence : ActionContainer
{
    public ActionSequenceOptions options = ActionSequenceOptions.ForExecuting | ActionSequenceOptions.ForTesting;

    /// <summary>The number of actions at the beginning that are the track's conditions.</summary>
    public int ConditionNodes;

    public override float Duration
    {
        get => _Actions is [.., var last] ? ActionHelper.Rpoint(last) : 0;
        set { }
    }

    public override IActionRuntime Runtime() => new ActionSequenceRuntime<ActionSequence>(this);
}

/// <summary>A branch of a selector. It can run only in routines of worlds.</summary>
public class ActionSubSequence : ActionSequence, IActionSubContainer
{
    public float m_Duration = 1;

    public override float Duration { get => m_Duration; set => m_Duration = value; }

    public override IActionRuntime Runtime() => throw new NotImplementedException();
}

public abstract class ActionSubContainer : ActionContainer, IActionSubContainer
{
    public ContainerActionReturnType m_Return;
    public float m_Duration = 1;

    public ContainerActionReturnType Return => m_Return;

    public override float Duration { get => m_Duration; set => m_Duration = value; }
}

/// <summary>Runs one of its branches. It can run only in routines of worlds.</summary>
public class ActionSelectorContainer : ActionSubContainer, IActionParallel
{
    public override IActionRuntime Runtime() => new ActionSelectorRuntime(this);

    public virtual void AddTrack() => (_Actions ??= []).Add(new ActionSubSequence());
}

/// <summary>Repeats its actions. It can run only in routines of worlds.</summary>
public class ActionLoopContainer : ActionSubContainer
{
    public int Loop = 2;
    public LoopFailedOperation failedOperation;

    public override IActionRuntime Runtime() => new ActionLoopRuntime(this);
}
