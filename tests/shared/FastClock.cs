using Engine.Machine;

namespace Engine.Tests;

/// <summary>Each look at it is 1/60 of a second after the last, so that nobody waits.</summary>
public sealed class FastClock : IClock, IDisposable
{
    private readonly IClock _before = GameTime.Clock;
    private double _seconds;
    private int _frame;

    public FastClock() => GameTime.Clock = this;

    /// <summary>Then each frame is, however often it looks.</summary>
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

    /// <summary>Set by somebody, forwards or back.</summary>
    public TimeSpan Calendar { get; set; } = TimeSpan.FromDays(20_000);

    /// <summary>Rounded, so that the same frame always has the same time.</summary>
    public DateTime UtcNow => DateTime.UnixEpoch.Add(Calendar).AddSeconds(Math.Round(_seconds, 3));

    /// <summary>Lets time pass without a frame.</summary>
    public void Skip(double seconds) => _seconds += seconds;

    public void Dispose() => GameTime.Clock = _before;
}
