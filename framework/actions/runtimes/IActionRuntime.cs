using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>The result of an update. Its values differ from those of native actions.</summary>
public enum ActionExecuteResult { Succeed, Failed, Running, Waiting }

/// <summary>The time of an update, the change since the last one, and the speed, which is negative backwards.</summary>
public record struct ActionTime(float time, float delta, float scale);

/// <summary>Runs one action. It is updated once a frame until it succeeds or fails, and can then be reused.</summary>
public interface IActionRuntime : IInitializable, IDestroyable, IReset
{
    IAction Static { get; }
    ActionExecuteResult Update(IActionContext? context, ActionTime local);
}

public interface IActionRunning
{
    bool IsRunning { get; }

    /// <summary>Ends the run at once, without a result.</summary>
    void Interrupt(IActionContext? context);
}

public interface IActionContainerRuntime
{
    int Count { get; }
    IActionRuntime this[int index] { get; }
    void AddRuntime(IActionRuntime runtime);
    void RemoveRuntime(IActionRuntime runtime);
}

public interface IActionContext
{
    void Abort();
}

/// <summary>The data that a whole run works on.</summary>
public interface IActionRootContext : IActionContext
{
    Blackboard Input { get; }
    Blackboard Blackboard { get; }
    IActionTrackContext GetTrackContext(int track);
}

/// <summary>The data that one track of a run works on.</summary>
public interface IActionTrackContext : IActionContext
{
    IActionRootContext Root { get; }
    Blackboard Blackboard { get; }
    T? GetVariable<T>(VariableInfoObject<T> variable) where T : class;
    void SetBlackboard<T>(BlackboardAccessor accessor, T value);
}
