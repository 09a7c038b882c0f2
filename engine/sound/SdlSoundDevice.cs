using Engine.Machine;
using SDL;
using static SDL.SDL3;

namespace Engine.Sound;

/// <summary>The system's sound output. A thread of its own keeps it fed, so that a long frame is not heard.</summary>
internal sealed unsafe class SdlSoundDevice : ISoundDevice
{
    private const int BytesPerMillisecond = Mixer.Rate / 1000 * 2 * sizeof(float);

    /// <summary>What lies ready: enough for a short pause of the garbage collector, and a click is still heard at once.</summary>
    private const int BytesAhead = 50 * BytesPerMillisecond;

    /// <summary>What lies ready once the thread came nearly too late. While a place loads, longer pauses follow.</summary>
    private const int MostBytesAhead = 200 * BytesPerMillisecond;

    /// <summary>Less than a sound card takes at once.</summary>
    private const int NearlyNothing = 10 * BytesPerMillisecond;

    /// <summary>How much less lies ready after each rest: after five seconds without a delay, a click is heard at once again.</summary>
    private const int Calming = (MostBytesAhead - BytesAhead) / 1000;

    /// <summary>Milliseconds.</summary>
    private const int Rest = 5;

    private readonly Mixer _mixer;
    private readonly SDL_AudioStream* _stream;
    private readonly Thread _thread;
    private volatile bool _isClosing;

    private SdlSoundDevice(Mixer mixer, SDL_AudioStream* stream)
    {
        _mixer = mixer;
        _stream = stream;
        _thread = new(Feed) { Name = "Sound", IsBackground = true, Priority = ThreadPriority.AboveNormal };
        _thread.Start();
    }

    /// <summary>Null where the machine has no sound output.</summary>
    public static SdlSoundDevice? Open(Mixer mixer)
    {
        // Without a card, ALSA writes a page of complaints of its own.
        if (OperatingSystem.IsLinux() && !Directory.Exists("/dev/snd"))
            SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "pipewire,pulseaudio");
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        var stream = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)
            ? SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, null, 0)
            : null;
        if (stream != null && SDL_ResumeAudioStreamDevice(stream))
            return new(mixer, stream);
        ConsoleLog.Message($"The game plays without sound: {SDL_GetError()}.");
        SDL_DestroyAudioStream(stream);
        return null;
    }

    public void BeginFrame() { }

    public void Dispose()
    {
        _isClosing = true;
        _thread.Join();
        SDL_DestroyAudioStream(_stream);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    private void Feed()
    {
        Span<float> block = stackalloc float[Mixer.BlockLength];
        var ahead = MostBytesAhead;
        while (!_isClosing)
        {
            ahead = SDL_GetAudioStreamQueued(_stream) < NearlyNothing ? MostBytesAhead : Math.Max(BytesAhead, ahead - Calming);
            while (SDL_GetAudioStreamQueued(_stream) is >= 0 and var queued && queued < ahead)
            {
                _mixer.Render(block);
                fixed (float* samples = block)
                {
                    if (!SDL_PutAudioStreamData(_stream, (nint)samples, block.Length * sizeof(float)))
                        break;
                }
            }
            Thread.Sleep(Rest);
        }
    }
}
