using System.Runtime.InteropServices;

namespace Tests.Shared;

/// <summary>
/// Measures the work that something is for the processor. Other programs change it far less than the time it takes.
/// </summary>
internal static partial class Work
{
    /// <summary>The numbers that Linux gives to its clocks.</summary>
    private const int ProcessClock = 2, ThreadClock = 3;

    /// <summary>The milliseconds that this thread has worked so far.</summary>
    public static double Own => Read(ThreadClock);

    /// <summary>The milliseconds that all threads of this program have worked so far.</summary>
    public static double All => Read(ProcessClock);

    /// <summary>The milliseconds that this thread works.</summary>
    public static double Of(Action work) => Of(work, 1, out _);

    /// <summary>The milliseconds that this thread works each time, and what all others of this program do meanwhile.</summary>
    public static double Of(Action work, int times, out double byOthers)
    {
        var (own, all) = (Own, All);
        for (var i = 0; i < times; i++)
            work();
        own = Own - own;
        all = All - all;
        byOthers = (all - own) / times;
        return own / times;
    }

    private static double Read(int clock)
    {
        if (ReadClock(clock, out var time) != 0)
            throw new PlatformNotSupportedException("This system has no clock for a thread's work.");
        return time.Seconds * 1e3 + time.Nanoseconds / 1e6;
    }

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static partial int ReadClock(int clock, out TimeSpent time);

    private record struct TimeSpent(long Seconds, long Nanoseconds);
}
