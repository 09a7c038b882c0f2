using Engine.Content;
using Engine.Maths;

namespace Framework.Actions;

/// <summary>An authored step with a moment on the clock of its run. What changes while it runs lives in the runtime that it makes.</summary>
[Authored]
public interface IAction
{
    /// <summary>Seconds.</summary>
    float Time { get; }

    bool Enabled { get; }

    IActionRuntime? Runtime();
}

public interface IActionInstant;

public interface IActionPersistence
{
    /// <summary>Seconds.</summary>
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

    /// <summary>Seconds; 0 waits for ever.</summary>
    float Timeout { get; }

    WaitingAbortAction AbortAction { get; }
}

public interface IActionContainer
{
    List<IAction>? Actions { get; }
}

public interface IActionSubContainer : IActionContainer;

public interface IActionParallel;

/// <summary>Who stands still during a wait.</summary>
public enum WaitingAffectType { AllTrack, OnlyThisTrack }

/// <summary>Whether the steps behind a wait come later by its length.</summary>
public enum WaitingContinueType { LocalTime, GlobalTime }

public enum WaitingAbortAction { ExitAndFail, ExitAndContinue }

public enum ContainerActionReturnType { Normal, Inverse, AlwaysSucceed, AlwaysFailed }

public enum LoopFailedOperation { Break, Continue }
