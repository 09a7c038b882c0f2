using Engine.Content;

namespace Framework.Ai;

public enum TaskReturn { Inactive, Failure, Success, Running }

/// <summary>
/// A task of a behaviour tree on the main thread. It is started, updated as long as it returns Running, and ended. It is also ended when
/// it is interrupted.
/// </summary>
[Authored]
public abstract class BehaviorTask
{
    /// <summary>Whether the task is skipped, with all below it.</summary>
    public bool Disabled;

    [NonSerialized] private BehaviorTree? _tree;

    /// <summary>Whether the task was started and hasn't ended.</summary>
    internal bool IsRunning { get; private set; }

    internal virtual bool IsLeftOut => Disabled;

    /// <summary>The tree that runs the task, once it was started.</summary>
    protected BehaviorTree Tree => _tree ?? throw new InvalidOperationException($"{GetType().Name} isn't run by a tree.");

    /// <summary>A variable that the task needs. Throws if the one who started the tree hasn't set it.</summary>
    protected T GetVariable<T>(string name) where T : SharedVariable =>
        Tree.GetVariable(name) as T
        ?? throw new NullReferenceException($"{GetType().Name} needs the variable {name} of its tree, a {typeof(T).Name}.");

    public virtual void OnStart() { }

    public virtual TaskReturn OnUpdate() => TaskReturn.Success;

    public virtual void OnEnd() { }

    internal TaskReturn Tick(BehaviorTree tree)
    {
        // A task can end its own run. No other task may start then.
        if (tree.Status != TaskReturn.Running)
            return TaskReturn.Running;
        if (!IsRunning)
        {
            _tree = tree;
            IsRunning = true;
            OnStart();
        }
        var answer = OnUpdate();
        if (answer != TaskReturn.Running && IsRunning)
            End();
        return answer;
    }

    /// <summary>Ends the task early, after the running tasks below it.</summary>
    internal virtual void Interrupt()
    {
        if (IsRunning)
            End();
    }

    private void End()
    {
        IsRunning = false;
        OnEnd();
    }
}
