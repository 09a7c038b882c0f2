using Engine.Machine;

namespace Engine.Sound;

/// <summary>Where the mixed sound goes. It sets the pace of all voices.</summary>
internal interface ISoundDevice : IDisposable
{
    /// <summary>Called on the main thread at the beginning of each frame.</summary>
    void BeginFrame();
}

/// <summary>Plays to nobody, in the time of the game's clock: for machines without a sound card, and for tests.</summary>
internal sealed class SilentDevice(Mixer mixer) : ISoundDevice
{
    private IClock _clock = GameTime.Clock;
    private double _last = GameTime.Clock.Seconds;

    public void BeginFrame()
    {
        var now = GameTime.Clock.Seconds;
        if (GameTime.Clock == _clock)
            mixer.Pass(now - _last);
        _clock = GameTime.Clock;
        _last = now;
    }

    public void Dispose() { }
}
