namespace Engine.Sound;

/// <summary>One recording that sounds. The main thread steers it, and the mixing thread moves it on.</summary>
internal sealed class Voice
{
    private const float Loudest = 4;
    private const float Fastest = 8;

    private Recording? _recording;
    private int _rate = 1;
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
        _recording = recording;
        _rate = recording.Rate;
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

    /// <summary>Lets go of the recording. The voice may wait long for its next one, and music takes many megabytes.</summary>
    public void Clear() => _recording = null;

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
        var samples = _recording!.Ready;
        var (channels, count) = (_recording.Channels, _recording.Count);
        var step = (double)_rate / Mixer.Rate * _pitch;
        var position = _position;
        // What isn't decoded yet is waited for: the first moment of music that has just been loaded.
        if (Math.Min(position + (block.Length / 2 + 1) * step, count) * channels > samples.Length)
        {
            _isOver = isStopping;
            return;
        }

        // Loudness changes over a whole block, and a sound that breaks off fades in one, since steps click.
        var (left, right) = isStopping ? (0, 0) : (_left, _right);
        if (!_hasBegun && position == 0)
            (_leftNow, _rightNow) = (left, right);
        _hasBegun = true;
        var (leftStep, rightStep) = ((left - _leftNow) * 2 / block.Length, (right - _rightNow) * 2 / block.Length);
        for (var i = 0; i < block.Length && position < count; i += 2)
        {
            var at = (int)position;
            var next = at + 1 < count ? at + 1 : _loops ? 0 : at;
            var part = (float)(position - at);
            // The last channel is the right one, or the only one.
            var (leftAt, leftNext) = (samples[at * channels], samples[next * channels]);
            var (rightAt, rightNext) = (samples[at * channels + channels - 1], samples[next * channels + channels - 1]);
            block[i] += (leftAt + (leftNext - leftAt) * part) * _leftNow * (1f / short.MaxValue);
            block[i + 1] += (rightAt + (rightNext - rightAt) * part) * _rightNow * (1f / short.MaxValue);
            _leftNow += leftStep;
            _rightNow += rightStep;
            position += step;
            if (_loops && position >= count)
                position %= count;
        }
        (_leftNow, _rightNow) = (left, right);
        MoveTo(position, isStopping);
    }

    private void Jump()
    {
        var jump = Volatile.Read(ref _jump);
        if (jump < 0)
            return;
        Volatile.Write(ref _position, jump * _rate);
        // A newer one stays for the next block.
        Interlocked.CompareExchange(ref _jump, -1, jump);
        (_leftNow, _rightNow) = (0, 0);
    }

    private void MoveTo(double position, bool isStopping)
    {
        var count = _recording!.Count;
        if (position >= count)
            position = _loops && count > 0 ? position % count : count;
        Volatile.Write(ref _position, position);
        _isOver = isStopping || position >= count;
    }
}
