namespace Framework.Behaviors;

public enum TaskReturn { Inactive, Failure, Success, Running }

/// <summary>A task of a behaviour tree that runs on the main thread. It starts, is ticked while it is running, and ends, also when it is interrupted.</summary>
public abstract class MonoBehaviorNode
{
    public virtual void OnStart() { }

    public virtual TaskReturn OnUpdate() => TaskReturn.Success;

    public virtual void OnEnd() { }
}
