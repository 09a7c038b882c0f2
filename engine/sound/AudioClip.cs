using Engine.Objects;

namespace Engine.Sound;

/// <summary>A sound or a piece of music. Several recordings of one sound take turns at random, so that it doesn't tire the ear.</summary>
public sealed class AudioClip : EngineObject
{
    private readonly Recording[] _recordings;
    private int _last = -1;

    internal AudioClip(Recording[] recordings)
    {
        _recordings = recordings;
        Length = recordings.Max(recording => recording.Seconds);
    }

    /// <summary>Seconds of the longest recording.</summary>
    public float Length { get; }

    /// <summary>When the clip was started last, by the game's clock.</summary>
    internal double LastStart { get; set; } = double.NegativeInfinity;

    /// <summary>Chooses a recording at random, never the same twice in a row.</summary>
    internal Recording Next()
    {
        if (_recordings.Length == 1)
            return _recordings[0];
        var next = Random.Shared.Next(_last < 0 ? _recordings.Length : _recordings.Length - 1);
        _last = _last >= 0 && next >= _last ? next + 1 : next;
        return _recordings[_last];
    }
}
