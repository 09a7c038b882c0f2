using Engine.Machine;
using NVorbis;
using SDL;
using static SDL.SDL3;

namespace Engine.Sound;

/// <summary>The samples of one sound file. It may play while the rest is still being decoded, so that long music starts at once.</summary>
internal sealed class Recording
{
    private readonly Lazy<Task> _decoding;
    private VorbisReader? _reader;
    private short[] _samples = [];
    private volatile int _ready;

    private Recording(int rate, int channels, int count, VorbisReader? reader = null)
    {
        Rate = rate;
        Channels = channels;
        Count = count;
        _reader = reader;
        _decoding = new(() => Task.Run(Decode));
        if (channels is not (1 or 2))
            throw new InvalidDataException($"A sound has one or two channels, not {channels}.");
    }

    public int Rate { get; }
    public int Channels { get; }

    /// <summary>Samples of each channel.</summary>
    public int Count { get; }

    public float Seconds => (float)Count / Rate;

    /// <summary>Ends when all samples are there. Whoever asks first starts it.</summary>
    public Task Decoding => _decoding.Value;

    /// <summary>What has been decoded, channel beside channel.</summary>
    public ReadOnlySpan<short> Ready
    {
        get
        {
            // Read first: the samples may appear in between.
            var ready = _ready;
            return _samples.AsSpan(0, ready * Channels);
        }
    }

    /// <summary>Takes WAV files and Ogg Vorbis files, in which several recordings may stand one after the other.</summary>
    public static Recording[] Read(byte[] file)
    {
        if (!file.AsSpan().StartsWith("OggS"u8))
            return [ReadWave(file)];
        return [.. OggFile.Split(file).Select(recording =>
        {
            var reader = new VorbisReader(recording);
            return new Recording(reader.SampleRate, reader.Channels, checked((int)reader.TotalSamples), reader);
        })];
    }

    /// <summary>Decodes the samples from the first to the last. Playing may start before the end.</summary>
    private void Decode()
    {
        if (_reader == null)
            return;
        try
        {
            _samples = new short[Count * Channels];
            var part = new float[16384 * Channels];
            for (int done = 0, read; done < Count; _ready = done += read)
            {
                read = Math.Min(_reader.ReadSamples(part, 0, part.Length) / Channels, Count - done);
                if (read <= 0)
                    throw new EndOfStreamException($"A sound of {Seconds:0.0} s breaks off after {(float)done / Rate:0.0} s.");
                for (var i = 0; i < read * Channels; i++)
                    _samples[done * Channels + i] = (short)Math.Clamp(part[i] * short.MaxValue, short.MinValue, short.MaxValue);
            }
        }
        catch (Exception exception)
        {
            ConsoleLog.Exception(exception);
            // Silence, so that nobody waits for what will never come.
            _ready = _samples.Length / Channels;
        }
        _reader.Dispose();
        _reader = null;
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
