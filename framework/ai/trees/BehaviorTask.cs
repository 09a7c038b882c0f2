using Engine.Content;

namespace Framework.Ai;

public enum TaskReturn { Inactive, Failure, Success, Running }

/// <summary>
/// A task of a behaviour tree that runs on the main thread. It starts, is ticked as long as it answers that it is running, and ends,
/// also when it is interrupted.
/// </summary>
[Authored]
public abstract class BehaviorTask
{
    /// <summary>Leaves the task out, and all below it.</summary>
    public bool Disabled;

    [NonSerialized] private BehaviorTree? _tree;

    /// <summary>Between its start and its end.</summary>
    internal bool IsRunning { get; private set; }

    internal virtual bool IsLeftOut => Disabled;

    /// <summary>The tree that runs the task, from the start on.</summary>
    protected BehaviorTree Tree => _tree ?? throw new InvalidOperationException($"{GetType().Name} isn't run by a tree.");

    /// <summary>A variable without which the task can't run. Whoever started the tree should have set it.</summary>
    protected T GetVariable<T>(string name) where T : SharedVariable =>
        Tree.GetVariable(name) as T
        ?? throw new NullReferenceException($"{GetType().Name} needs the variable {name} of its tree, a {typeof(T).Name}.");

    public virtual void OnStart() { }

    public virtual TaskReturn OnUpdate() => TaskReturn.Success;

    public virtual void OnEnd() { }

    internal TaskReturn Tick(BehaviorTree tree)
    {
        // A task can end its own run. Then no other one begins.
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

    /// <summary>Ends the task in the middle of its work, those below it first.</summary>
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
