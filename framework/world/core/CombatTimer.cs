using Engine.Machine;

namespace Framework.World;

/// <summary>
/// Counts how many ticks of a world are due. It uses whole units of time, so that nothing drifts. Time beyond the longest frame is
/// dropped: after a halt the world goes on instead of catching up. Whoever holds the timer names himself, and only he ends that: the
/// timer goes on when nobody is left, at the speed that was set last.
/// </summary>
public sealed class CombatTimer
{
    /// <summary>The number of time units in a second.</summary>
    private const long Frequency = TimeSpan.TicksPerSecond;
    private const float SlowestSpeed = 0.001f;

    private readonly long _tickLength;
    private readonly long _maxDelta;

    /// <summary>Those for whom the clock stands, and those for whom the speed is 0. Who has stopped the timer is in both.</summary>
    private readonly HashSet<object> _clockHolders = [], _speedHolders = [];

    private float _playSpeed;

    /// <summary>The real time that had passed while the timer ran, up to its last start.</summary>
    private long _elapsedBefore;
    private double _startedAt;
    private long _lastTicks;
    private long _time;
    private long _lastExecuted;

    public CombatTimer(int fixedRate, float playSpeed, float maxDelta)
    {
        PlaySpeed = playSpeed;
        _tickLength = fixedRate == 0 ? 0 : Frequency / fixedRate;
        _maxDelta = (long)(Frequency * maxDelta);
    }

    /// <summary>Whether the clock runs, at any speed.</summary>
    public bool IsRunning { get; private set; }

    /// <summary>
    /// Game time as a multiple of real time. Values below 0.001 count as 0. While somebody holds the speed it is 0, and one that is set
    /// then comes into force afterwards.
    /// </summary>
    public float PlaySpeed
    {
        get => _speedHolders.Count > 0 ? 0 : _playSpeed;
        set => _playSpeed = value < SlowestSpeed ? 0 : value;
    }

    /// <summary>The game time of the world in seconds.</summary>
    public float fTime => Seconds(_time);

    /// <summary>The game time of the last frame in units.</summary>
    public long Delta { get; private set; }

    public float fDelta => Seconds(Delta);

    /// <summary>The real time of the last frame in units.</summary>
    public long UnlimitedDelta { get; private set; }

    public float fUnlimitedDelta => Seconds(UnlimitedDelta);

    /// <summary>How much of the time to the next tick has passed: from 0 up to, but not including, 1.</summary>
    public double Interpolate { get; private set; }

    private long Elapsed => _elapsedBefore + (IsRunning ? (long)Math.Round((GameTime.Clock.Seconds - _startedAt) * Frequency) : 0);

    /// <summary>Ends whatever this holder has begun. Does nothing for others.</summary>
    public void Start(object holder)
    {
        _speedHolders.Remove(holder);
        _clockHolders.Remove(holder);
        if (IsRunning || _clockHolders.Count > 0)
            return;
        IsRunning = true;
        _startedAt = GameTime.Clock.Seconds;
    }

    /// <summary>Holds the clock. The speed stays, so that effects are still seen to move.</summary>
    public void Pause(object holder)
    {
        _clockHolders.Add(holder);
        _elapsedBefore = Elapsed;
        IsRunning = false;
    }

    /// <summary>Holds the speed at 0. The clock runs on, and with it the input systems.</summary>
    public void Freeze(object holder) => _speedHolders.Add(holder);

    /// <summary>Holds both the clock and the speed.</summary>
    public void Stop(object holder)
    {
        Pause(holder);
        Freeze(holder);
    }

    /// <summary>Starts a frame and returns the number of ticks that are due in it.</summary>
    public int Tick()
    {
        var now = Elapsed;
        UnlimitedDelta = now - _lastTicks;
        _lastTicks = now;
        Delta = (long)(Math.Min(UnlimitedDelta, _maxDelta) * (double)PlaySpeed);
        _time += Delta;
        if (_tickLength == 0)
            return 0;
        var due = (_time - _lastExecuted) / _tickLength;
        _lastExecuted += due * _tickLength;
        Interpolate = (double)(_time - _lastExecuted) / _tickLength;
        return (int)due;
    }

    private static float Seconds(long units) => (float)((double)units / Frequency);
}
