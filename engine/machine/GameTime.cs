using System.Diagnostics;

namespace Engine.Machine;

/// <summary>Where time comes from. A test replaces it and plays ten minutes in a second.</summary>
public interface IClock
{
    /// <summary>Seconds since some fixed moment; never goes back.</summary>
    double Seconds { get; }

    DateTime UtcNow { get; }
}

public sealed class SystemClock : IClock
{
    private readonly long _start = Stopwatch.GetTimestamp();

    public double Seconds => Stopwatch.GetElapsedTime(_start).TotalSeconds;
    public DateTime UtcNow => DateTime.UtcNow;
}

/// <summary>The times of the frame that is running. Each has one value for the whole frame.</summary>
public static class GameTime
{
    public const float FixedDelta = 0.02f;

    public static IClock Clock { get; set; } = new SystemClock();

    /// <summary>Seconds of game time since the start. Stands still while the program is minimised.</summary>
    public static float Time { get; internal set; }

    public static float Delta { get; internal set; }

    /// <summary>Game time as a multiple of real time.</summary>
    public static float Scale { get; set; } = 1;

    public static float SinceSceneLoad { get; internal set; }

    public static int Frame { get; internal set; }
}
