using Engine.Machine;
using SDL;
using static SDL.SDL3;

namespace Engine.Sound;

/// <summary>One sound of a file. What is short is decoded when it is first heard, and kept.</summary>
internal sealed class Recording : ISamples
{
    private const float LongestKept = 5;

    private readonly ArraySegment<byte> _file;
    private Task? _decoding;
    private short[] _samples = [];
    private volatile int _ready;

    private Recording(int rate, int channels, int count, ArraySegment<byte> file = default)
    {
        if (channels is not (1 or 2))
            throw new InvalidDataException($"A sound has one or two channels, not {channels}.");
        Rate = rate;
        Channels = channels;
        Count = count;
        _file = file;
    }

    public int Rate { get; }
    public int Channels { get; }

    /// <summary>Samples of each channel.</summary>
    public int Count { get; }

    public float Seconds => (float)Count / Rate;

    /// <summary>Takes WAV files and Ogg Vorbis files, in which several recordings may stand one after the other.</summary>
    public static Recording[] Read(byte[] file)
    {
        if (!file.AsSpan().StartsWith("OggS"u8))
            return [ReadWave(file)];
        return [.. OggFile.Split(file).Select(one => new Recording(one.Rate, one.Channels, one.Count, one.File))];
    }

    /// <summary>What one voice reads from.</summary>
    public ISamples Open() => _file.Count > 0 && Seconds > LongestKept ? new MusicStream(_file, Channels, Count) : this;

    /// <summary>Throws where the file can't be decoded.</summary>
    public void Check()
    {
        if (_file.Count > 0)
            _ = new VorbisDecoder(_file);
    }

    ReadOnlySpan<short> ISamples.Read(int from, int count)
    {
        var end = Math.Min(from + count, Count);
        if (_ready < end)
        {
            _decoding ??= Task.Run(Decode);
            return [];
        }
        return _samples.AsSpan(from * Channels, (end - from) * Channels);
    }

    private void Decode()
    {
        _samples = new short[Count * Channels];
        try { new VorbisDecoder(_file).Read(_samples); }
        // What is missing stays silent, so that nobody waits for what will never come.
        catch (Exception exception) { ConsoleLog.Exception(exception); }
        _ready = Count;
    }

    private static unsafe Recording ReadWave(byte[] file)
    {
        SDL_AudioSpec spec;
        byte* raw = null, converted = null;
        uint rawLength;
        int length;
        // Half a sound is none.
        SDL_SetHint(SDL_HINT_WAVE_TRUNCATION, "verystrict");
        try
        {
            fixed (byte* bytes = file)
            {
                if (!SDL_LoadWAV_IO(SDL_IOFromConstMem((nint)bytes, (nuint)file.Length), true, &spec, &raw, &rawLength))
                    throw new InvalidDataException($"This is no sound file that can be read: {SDL_GetError()}.");
            }
            var wanted = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = Math.Min(spec.channels, 2), freq = spec.freq };
            if (!SDL_ConvertAudioSamples(&spec, raw, (int)rawLength, &wanted, &converted, &length))
                throw new InvalidDataException($"The sound can't be converted: {SDL_GetError()}.");
            var samples = new ReadOnlySpan<short>(converted, length / sizeof(short)).ToArray();
            var count = samples.Length / wanted.channels;
            return new(wanted.freq, wanted.channels, count) { _samples = samples, _ready = count };
        }
        finally
        {
            SDL_free(raw);
            SDL_free(converted);
        }
    }
}
