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
        Decoding = Task.Run(() => Array.ForEach(recordings, recording => recording.Decode()));
    }

    /// <summary>Seconds of the longest recording.</summary>
    public float Length { get; }

    /// <summary>How many of it play at once; 0 for as many as its group lets any one sound play.</summary>
    public int Voices { get; set; }

    /// <summary>Seconds in which it starts at most once, since many at the same moment are only louder.</summary>
    public float Interval { get; set; } = 0.06f;

    /// <summary>Whether the player must hear it, also where its group is full.</summary>
    public bool IsVital { get; set; }

    /// <summary>Whether music steps back while it sounds.</summary>
    public bool StandsOut { get; set; }

    /// <summary>On the game's clock.</summary>
    internal double LastStart { get; set; } = double.NegativeInfinity;

    internal Task Decoding { get; }

    /// <summary>Never the same twice running.</summary>
    internal Recording Next()
    {
        if (_recordings.Length == 1)
            return _recordings[0];
        var next = Random.Shared.Next(_last < 0 ? _recordings.Length : _recordings.Length - 1);
        _last = _last >= 0 && next >= _last ? next + 1 : next;
        return _recordings[_last];
    }
}
