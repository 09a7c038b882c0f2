namespace Framework.Actions;

/// <summary>Why an action is called. Only those that last are told of their first and last frame.</summary>
public enum NativeActionUpdateIntent { Update, Enter, Exit }

/// <summary>What an action says of itself after a call.</summary>
public enum NativeActionNodeReturn { Inactive, Failed, Succeed, Running }

/// <summary>How far a track or a routine is. One that is over has its outcome and <see cref="Exited"/>.</summary>
[Flags]
public enum NativeActionCode
{
    No = 0,
    NotStart = 1,
    Running = 2,
    /// <summary>The track's clock stands still.</summary>
    WaitingLocally = 4,
    /// <summary>The routine's clock stands still, and with it all its tracks.</summary>
    WaitingGlobally = 8,
    IsWaiting = WaitingLocally | WaitingGlobally,
    Succeed = 16,
    Failed = 32,
    Exited = 64,
    /// <summary>Whoever owns the routine takes its memory back.</summary>
    Disposed = 128,
}

public static class NativeActionCodeHelper
{
    /// <summary>Whether the code has any of these bits.</summary>
    public static bool Has(this NativeActionCode code, NativeActionCode bits) => (code & bits) != 0;
}
