namespace Framework.Actions;

/// <summary>The reason why an action is called. Only actions that last get Enter and Exit calls.</summary>
public enum NativeActionUpdateIntent { Update, Enter, Exit }

/// <summary>The result of a call.</summary>
public enum NativeActionNodeReturn { Inactive, Failed, Succeed, Running }

/// <summary>The state of a track or a routine. When it is over, the result is combined with <see cref="Exited"/>.</summary>
[Flags]
public enum NativeActionCode
{
    No = 0,
    NotStart = 1,
    Running = 2,
    /// <summary>The track's clock stands still.</summary>
    WaitingLocally = 4,
    /// <summary>The routine's clock stands still, and so do all its tracks.</summary>
    WaitingGlobally = 8,
    IsWaiting = WaitingLocally | WaitingGlobally,
    Succeed = 16,
    Failed = 32,
    Exited = 64,
    /// <summary>The owner must release the routine's memory.</summary>
    Disposed = 128,
}

public static class NativeActionCodeHelper
{
    /// <summary>Whether the code has any of these bits.</summary>
    public static bool Has(this NativeActionCode code, NativeActionCode bits) => (code & bits) != 0;
}
