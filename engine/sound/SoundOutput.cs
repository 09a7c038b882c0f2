using Engine.Objects;

namespace Engine.Sound;

/// <summary>
/// The end of the way of all sounds. Until it is opened, and on a machine without a sound card, nothing is heard, but every sound takes
/// its time.
/// </summary>
public sealed class SoundOutput : IDisposable
{
    internal static readonly Mixer Mixer = new();

    private static ISoundDevice _device = new SilentDevice(Mixer);

    static SoundOutput() => FrameLoop.Began += BeginFrame;

    private SoundOutput() { }

    /// <summary>Plays aloud until the result is disposed.</summary>
    public static SoundOutput Open() => Open(SdlSoundDevice.Open(Mixer));

    /// <summary>Plays on this device, if there is one.</summary>
    internal static SoundOutput Open(ISoundDevice? device)
    {
        _device = device ?? _device;
        return new();
    }

    public void Dispose()
    {
        _device.Dispose();
        _device = new SilentDevice(Mixer);
    }

    private static void BeginFrame()
    {
        Mixer.IsPaused = FrameLoop.IsPaused;
        _device.BeginFrame();
        AudioSource.SteerAll();
    }
}
