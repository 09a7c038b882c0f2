using System.Runtime.InteropServices;

namespace Gallery.Tests;

/// <summary>
/// The work in a frame, which other programs don't change as they do its length: that of the main thread, and then that of as many others
/// as there are processors.
/// </summary>
public static partial class FrameCost
{
    /// <summary>As Linux numbers its clocks.</summary>
    private const int ProcessTime = 2, ThreadTime = 3;

    private const int FewestRounds = 5, MostRounds = 40, Frames = 10;

    /// <summary>In milliseconds, of the quietest moment. Where it is above the bound, a quieter one is waited for.</summary>
    public static double Measure(Action frame, double bound)
    {
        var least = double.MaxValue;
        for (var round = 0; round < FewestRounds || least > bound && round < MostRounds; round++)
        {
            var (own, all) = (Read(ThreadTime), Read(ProcessTime));
            for (var i = 0; i < Frames; i++)
                frame();
            (own, all) = (Read(ThreadTime) - own, Read(ProcessTime) - all);
            least = Math.Min(least, (own + (all - own) / Environment.ProcessorCount) / Frames);
        }
        return least;
    }

    private static double Read(int clock)
    {
        Assert.Equal(0, ReadClock(clock, out var time));
        return time.Seconds * 1e3 + time.Nanoseconds / 1e6;
    }

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static partial int ReadClock(int clock, out TimeSpent time);

    private record struct TimeSpent(long Seconds, long Nanoseconds);
}
