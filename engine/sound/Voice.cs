namespace Engine.Sound;

/// <summary>One recording that sounds. The main thread steers it, and the mixing thread moves it on.</summary>
internal sealed class Voice
{
    private const float Loudest = 4;
    private const float Fastest = 8;

    private ISamples? _samples;
    private int _rate = 1;
    private int _channels;
    private int _count;
    private float _seconds;
    private float _leftNow;
    private float _rightNow;
    private bool _hasBegun;
    private double _position;
    private double _jump;
    private volatile bool _isOver = true;
    private volatile bool _isStopping;
    private volatile bool _loops;
    private volatile float _left;
    private volatile float _right;
    private volatile float _pitch;

    /// <summary>Whether the voice has ended and can be used again.</summary>
    public bool IsOver => _isOver;

    /// <summary>Seconds from the recording's beginning.</summary>
    public float Time
    {
        get => (float)(Volatile.Read(ref _jump) is >= 0 and var jump ? jump : Volatile.Read(ref _position) / _rate);
        set => Volatile.Write(ref _jump, Math.Clamp(value, 0, _seconds));
    }

    public void Begin(Recording recording, float start)
    {
        _samples = recording.Open();
        _rate = recording.Rate;
        _channels = recording.Channels;
        _count = recording.Count;
        _seconds = recording.Seconds;
        _hasBegun = false;
        _isOver = false;
        _isStopping = false;
        Time = start;
    }

    /// <summary>Whatever callers compute, no nonsense gets into the mix, where it would stay.</summary>
    public void Steer(float left, float right, float pitch, bool loops)
    {
        _left = left > 0 ? MathF.Min(left, Loudest) : 0;
        _right = right > 0 ? MathF.Min(right, Loudest) : 0;
        _pitch = pitch > 0 ? MathF.Min(pitch, Fastest) : 0;
        _loops = loops;
    }

    public void Stop() => _isStopping = true;

    /// <summary>Lets go of the recording. The voice may wait long for its next one.</summary>
    public void Clear() => _samples = null;

    /// <summary>Advances the voice without mixing it.</summary>
    public void Pass(double seconds)
    {
        Jump();
        MoveTo(_position + seconds * _rate * _pitch, _isStopping);
    }

    /// <summary>Mixes the voice into a block of left and right samples.</summary>
    public void Mix(Span<float> block)
    {
        Jump();
        var isStopping = _isStopping;
        var step = (double)_rate / Mixer.Rate * _pitch;
        var position = _position;
        var samples = Read(position, block.Length / 2, step);
        // What isn't decoded yet is waited for: the first moment of a sound that has just been loaded.
        if (samples.IsEmpty && position < _count)
        {
            _isOver = isStopping;
            return;
        }

        // Loudness changes over a whole block, and a sound that breaks off fades in one, since steps click.
        var (left, right) = isStopping ? (0, 0) : (_left, _right);
        if (!_hasBegun && position == 0)
        {
            _leftNow = left;
            _rightNow = right;
        }
        _hasBegun = true;
        var (leftStep, rightStep) = ((left - _leftNow) * 2 / block.Length, (right - _rightNow) * 2 / block.Length);
        var first = (int)position;
        for (var i = 0; i < block.Length && !samples.IsEmpty; i += 2)
        {
            var at = ((int)position - first) * _channels;
            var next = Math.Min(at + _channels, samples.Length - _channels);
            var part = (float)(position - (int)position);
            // The last channel is the right one, or the only one.
            var (leftAt, leftNext) = (samples[at], samples[next]);
            var (rightAt, rightNext) = (samples[at + _channels - 1], samples[next + _channels - 1]);
            block[i] += (leftAt + (leftNext - leftAt) * part) * _leftNow * (1f / short.MaxValue);
            block[i + 1] += (rightAt + (rightNext - rightAt) * part) * _rightNow * (1f / short.MaxValue);
            _leftNow += leftStep;
            _rightNow += rightStep;
            position += step;
            if (position < _count)
                continue;
            if (!_loops)
                break;
            position %= _count;
            first = (int)position;
            samples = Read(position, (block.Length - i) / 2, step);
        }
        _leftNow = left;
        _rightNow = right;
        MoveTo(position, isStopping);
    }

    /// <summary>The samples for this many of the mix, and the one behind them.</summary>
    private ReadOnlySpan<short> Read(double position, int length, double step) =>
        position < _count ? _samples!.Read((int)position, (int)(length * step) + 2) : [];

    private void Jump()
    {
        var jump = Volatile.Read(ref _jump);
        if (jump < 0)
            return;
        Volatile.Write(ref _position, jump * _rate);
        // A newer one stays for the next block.
        Interlocked.CompareExchange(ref _jump, -1, jump);
        _leftNow = 0;
        _rightNow = 0;
    }

    private void MoveTo(double position, bool isStopping)
    {
        if (position >= _count)
            position = _loops && _count > 0 ? position % _count : _count;
        Volatile.Write(ref _position, position);
        _isOver = isStopping || position >= _count;
    }
}
