using Engine.Content;
using Engine.Maths;

namespace Framework.Actions;

/// <summary>An authored step at a certain time of a run. Its state while running is kept in the runtime that it creates.</summary>
[Authored]
public interface IAction
{
    /// <summary>The start in seconds.</summary>
    float Time { get; }

    bool Enabled { get; }

    IActionRuntime? Runtime();
}

public interface IActionInstant;

public interface IActionPersistence
{
    /// <summary>The duration in seconds.</summary>
    float Duration { get; set; }
}

public interface IActionEase
{
    TimeEase Ease { get; }
}

public interface IActionWaiting
{
    WaitingAffectType AffectType { get; }
    WaitingContinueType ContinueType { get; }

    /// <summary>The longest wait in seconds; 0 for no limit.</summary>
    float Timeout { get; }

    WaitingAbortAction AbortAction { get; }
}

public interface IActionContainer
{
    List<IAction>? Actions { get; }
}

public interface IActionSubContainer : IActionContainer;

public interface IActionParallel;

/// <summary>The tracks that stand still during a wait.</summary>
public enum WaitingAffectType { AllTrack, OnlyThisTrack }

/// <summary>Whether a wait postpones the steps behind it.</summary>
public enum WaitingContinueType { LocalTime, GlobalTime }

public enum WaitingAbortAction { ExitAndFail, ExitAndContinue }

/// <summary>
/// What a container makes of the result of its actions. Inverse turns only the failure of loops and selectors round; groups and for-loops
/// pass their result on as with Normal.
/// </summary>
public enum ContainerActionReturnType { Normal, Inverse, AlwaysSucceed, AlwaysFailed }

public enum LoopFailedOperation { Break, Continue }
