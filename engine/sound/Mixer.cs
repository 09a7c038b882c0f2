namespace Engine.Sound;

/// <summary>Adds all voices up, and keeps the sum just below what a sound card can play.</summary>
internal sealed class Mixer
{
    public const int Rate = 44100;

    /// <summary>Left and right samples of one block, 6 ms.</summary>
    public const int BlockLength = 512;

    /// <summary>The highest level of the mix, 1 dB below full scale.</summary>
    private const float Ceiling = 0.89f;

    /// <summary>How much of the loudness comes back in one block after a peak or a pause.</summary>
    private const float Recovery = 0.02f;

    private readonly Lock _gate = new();
    private readonly List<Voice> _voices = [];
    private readonly float[] _coming = new float[BlockLength];
    private float _allowed = 1;
    private float _level = 1;
    private volatile bool _isPaused;

    /// <summary>While paused, all voices stand still.</summary>
    public bool IsPaused { get => _isPaused; set => _isPaused = value; }

    /// <summary>The voice has to be new or over.</summary>
    public void Begin(Voice voice, Recording recording, float start)
    {
        lock (_gate)
        {
            voice.Begin(recording, start);
            _voices.Add(voice);
        }
    }

    /// <summary>Advances all voices without mixing them.</summary>
    public void Pass(double seconds)
    {
        if (IsPaused)
            return;
        lock (_gate)
        {
            foreach (var voice in _voices)
                voice.Pass(seconds);
            RemoveEnded();
        }
    }

    /// <summary>
    /// The next block. It was mixed one call ago, so that it can already fade to what the block behind it needs: a peak is never met
    /// unprepared.
    /// </summary>
    public void Render(Span<float> block)
    {
        _coming.CopyTo(block);
        Array.Clear(_coming);
        var allowed = 0f;
        if (!IsPaused)
        {
            MixVoices();
            var peak = Ceiling;
            foreach (var sample in _coming)
                peak = MathF.Max(peak, MathF.Abs(sample));
            allowed = Ceiling / peak;
        }
        var level = MathF.Min(MathF.Min(_allowed, allowed), _level + Recovery);
        var step = (level - _level) / block.Length;
        for (var i = 0; i < block.Length; i++)
            block[i] *= _level + step * i;
        _allowed = allowed;
        _level = level;
    }

    private void MixVoices()
    {
        lock (_gate)
        {
            foreach (var voice in _voices)
                voice.Mix(_coming);
            RemoveEnded();
        }
    }

    private void RemoveEnded()
    {
        for (var i = _voices.Count - 1; i >= 0; i--)
        {
            if (!_voices[i].IsOver)
                continue;
            _voices[i].Clear();
            _voices.RemoveAt(i);
        }
    }
}
