using Engine.Machine;

namespace Engine.Tests;

/// <summary>A clock that advances by 1/60 of a second each time that it is read, so that tests needn't wait.</summary>
public sealed class FastClock : IClock, IDisposable
{
    private readonly IClock _before = GameTime.Clock;
    private double _seconds;
    private int _frame;

    public FastClock() => GameTime.Clock = this;

    /// <summary>Whether the clock advances once a frame instead, however often it is read.</summary>
    public bool IsSteady { get; set; }

    public double Seconds
    {
        get
        {
            if (!IsSteady || _frame != GameTime.Frame)
                _seconds += 1.0 / 60;
            _frame = GameTime.Frame;
            return _seconds;
        }
    }

    /// <summary>The calendar time at which the clock started. Tests set it forwards or back.</summary>
    public TimeSpan Calendar { get; set; } = TimeSpan.FromDays(20_000);

    /// <summary>The calendar time, rounded so that the same frame always has the same one.</summary>
    public DateTime UtcNow => DateTime.UnixEpoch.Add(Calendar).AddSeconds(Math.Round(_seconds, 3));

    /// <summary>Lets time pass without a frame.</summary>
    public void Skip(double seconds) => _seconds += seconds;

    public void Dispose() => GameTime.Clock = _before;
}
