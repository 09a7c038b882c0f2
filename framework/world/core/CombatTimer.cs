using Engine.Machine;

namespace Framework.World;

/// <summary>
/// Counts how many ticks of a world are due. It uses whole units of time, so that nothing drifts. Time beyond the longest frame is
/// dropped: after a halt the world goes on instead of catching up.
/// </summary>
public sealed class CombatTimer
{
    /// <summary>The number of time units in a second.</summary>
    private const long Frequency = TimeSpan.TicksPerSecond;
    private const float SlowestSpeed = 0.001f;

    private readonly long _tickLength;
    private readonly long _maxDelta;
    private float _playSpeed;
    private float _stopSpeed;

    /// <summary>The real time that had passed while the timer ran, up to its last start.</summary>
    private long _elapsedBefore;
    private double _startedAt;
    private long _lastTicks;
    private long _time;
    private long _lastExecuted;

    public CombatTimer(int fixedRate, float playSpeed, float maxDelta)
    {
        PlaySpeed = playSpeed;
        _stopSpeed = _playSpeed;
        _tickLength = fixedRate == 0 ? 0 : Frequency / fixedRate;
        _maxDelta = (long)(Frequency * maxDelta);
    }

    public bool IsRunning { get; private set; }

    /// <summary>Game time as a multiple of real time. Values below 0.001 count as 0.</summary>
    public float PlaySpeed { get => _playSpeed; set => _playSpeed = value < SlowestSpeed ? 0 : value; }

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

    /// <summary>Goes on at the speed that the timer had when it was last stopped.</summary>
    public void Start()
    {
        if (!IsRunning)
            _startedAt = GameTime.Clock.Seconds;
        IsRunning = true;
        PlaySpeed = _stopSpeed;
    }

    public void Pause()
    {
        _elapsedBefore = Elapsed;
        IsRunning = false;
    }

    /// <summary>Pauses, and keeps the speed for the next start. A second stop doesn't change the kept speed.</summary>
    public void Stop()
    {
        if (IsRunning || _playSpeed > 0)
            _stopSpeed = _playSpeed;
        Pause();
        _playSpeed = 0;
    }

    /// <summary>Starts a frame and returns the number of ticks that are due in it.</summary>
    public int Tick()
    {
        var now = Elapsed;
        UnlimitedDelta = now - _lastTicks;
        _lastTicks = now;
        Delta = (long)(Math.Min(UnlimitedDelta, _maxDelta) * (double)_playSpeed);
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
