using Engine.Machine;

namespace Engine.Tests;

/// <summary>Goes on by a sixtieth of a second with each look, so that every frame lasts that long.</summary>
public sealed class FastClock : IClock, IDisposable
{
    private readonly IClock _before = GameTime.Clock;
    private double _seconds;

    public FastClock() => GameTime.Clock = this;

    public double Seconds => _seconds += 1.0 / 60;
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(_seconds);

    public void Dispose() => GameTime.Clock = _before;
}
