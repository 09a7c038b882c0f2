using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Not the numbers that the worlds' own actions return.</summary>
public enum ActionExecuteResult { Succeed, Failed, Running, Waiting }

/// <summary>The local time of an update, how far it went on since the last one, and the speed, which is negative backwards.</summary>
public record struct ActionTime(float time, float delta, float scale);

/// <summary>Runs one action. It is updated once a frame until it has succeeded or failed, and can then run again.</summary>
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

/// <summary>What a whole run works on.</summary>
public interface IActionRootContext : IActionContext
{
    Blackboard Input { get; }
    Blackboard Blackboard { get; }
    IActionTrackContext GetTrackContext(int track);
}

/// <summary>What one track of a run works on.</summary>
public interface IActionTrackContext : IActionContext
{
    IActionRootContext Root { get; }
    Blackboard Blackboard { get; }
    T? GetVariable<T>(VariableInfoObject<T> variable) where T : class;
    void SetBlackboard<T>(BlackboardAccessor accessor, T value);
}
