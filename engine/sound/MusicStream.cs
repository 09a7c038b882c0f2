using Engine.Machine;

namespace Engine.Sound;

/// <summary>Music that is decoded while it plays: two minutes of it would take 20 MB.</summary>
internal sealed class MusicStream(ArraySegment<byte> file, int channels, int total) : ISamples
{
    private Task<VorbisDecoder>? _decoder;

    /// <summary>Stands at the beginning from the middle of the music on, so that a loop goes on without a gap.</summary>
    private Task<VorbisDecoder>? _next;

    private short[] _samples = [];
    private int _first;
    private int _end;
    private bool _isBroken;

    public ReadOnlySpan<short> Read(int from, int count)
    {
        // What is skipped over by less than a block is decoded on the way.
        if (_decoder == null || from < _first || from - _end >= Mixer.BlockLength)
            MoveTo(from);
        if (!_decoder!.IsCompleted)
            return [];
        var end = Math.Min(from + count, total);
        if (end > total / 2)
            _next ??= Open(0);
        try
        {
            if (!_isBroken && end > _end)
                Decode(from, end);
        }
        catch (Exception exception)
        {
            ConsoleLog.Exception(exception);
            _isBroken = true;
        }
        // Silence, so that nobody waits for what will never come.
        return _isBroken ? new short[(end - from) * channels] : _samples.AsSpan((from - _first) * channels, (end - from) * channels);
    }

    private void MoveTo(int from)
    {
        var isNear = from < Mixer.BlockLength;
        _decoder = isNear && _next != null ? _next : Open(isNear ? 0 : from);
        _next = null;
        _first = _end = isNear ? 0 : from;
    }

    private Task<VorbisDecoder> Open(int from) => Task.Run(() =>
    {
        var decoder = new VorbisDecoder(file);
        decoder.Skip(from * channels);
        return decoder;
    });

    private void Decode(int from, int end)
    {
        var first = Math.Min(from, _end);
        var kept = _samples.AsSpan((first - _first) * channels, (_end - first) * channels);
        var samples = _samples.Length < (end - first) * channels ? new short[(end - first) * channels] : _samples;
        kept.CopyTo(samples);
        _decoder!.GetAwaiter().GetResult().Read(samples.AsSpan(kept.Length, (end - _end) * channels));
        _samples = samples;
        _first = first;
        _end = end;
    }
}
