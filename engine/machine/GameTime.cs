using System.Diagnostics;

namespace Engine.Machine;

/// <summary>Where time comes from. A test replaces it and plays ten minutes in a second.</summary>
public interface IClock
{
    /// <summary>The seconds since some fixed moment. They never go back.</summary>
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

    /// <summary>After a halt the game goes on from where it stood instead of catching up.</summary>
    private const double LongestFrame = 1.0 / 3;

    private static IClock? _lastClock;
    private static double _lastReading;
    private static double _sceneStart;
    private static double _fixedSeconds;

    public static IClock Clock { get; set; } = new SystemClock();

    /// <summary>Seconds of game time since the start. Stands still while the program is minimised.</summary>
    public static float Time => (float)Seconds;

    public static float Delta { get; private set; }

    /// <summary>Game time as a multiple of real time.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>Seconds of game time since the last scene was added.</summary>
    public static float SinceSceneLoad => (float)(Seconds - _sceneStart);

    public static int Frame { get; private set; }

    /// <summary><see cref="Time"/> without the rounding that grows with the hours.</summary>
    internal static double Seconds { get; private set; }

    internal static void BeginFrame(bool paused)
    {
        var reading = Clock.Seconds;
        if (Clock != _lastClock)
        {
            _lastClock = Clock;
            _lastReading = reading;
            _fixedSeconds = Seconds;
        }
        var passed = paused ? 0 : Math.Min(reading - _lastReading, LongestFrame) * Scale;
        _lastReading = reading;
        Delta = (float)passed;
        Seconds += passed;
        Frame++;
    }

    /// <summary>Whether another fixed step is due in this frame.</summary>
    internal static bool TakeFixedStep()
    {
        if (Seconds - _fixedSeconds < FixedDelta)
            return false;
        _fixedSeconds += FixedDelta;
        return true;
    }

    internal static void MarkSceneStart() => _sceneStart = Seconds;
}
