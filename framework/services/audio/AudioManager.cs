using Engine.Machine;
using Engine.Objects;
using Engine.Sound;
using Framework.Assets;
using Framework.Base;

namespace Framework.Services;

/// <summary>Plays every sound of the game. Sounds are known by the numbers that playing them returns; 0 is none.</summary>
public class AudioManager : Behaviour, IDummy
{
    private readonly List<AudioInstance> _playing = new(64);
    private static int _lastId;
    private IAudioInfoRegister? _register;

    /// <summary>Keeps the clips of the world's sounds, which come again and again, so that one that begins leaves no garbage.</summary>
    private ResProxy _worldClips = null!;

    /// <summary>The sound that counts as the music.</summary>
    private int _music;

    public static AudioManager? Instance { get; private set; }

    public AudioListener? Listener;
    public MixerGroup? Mixer;
    public MixerGroup? BgmMixer;
    public MixerGroup? MenuMixer;
    public MixerGroup? AmbienceMixer;
    public MixerGroup? FXMixer;

    public DummyId DummyId => DummyId.MAX;
    public float3 Position { get; private set; }
    public Quaternion Rotation { get; private set; }
    public float3 Scale => float3.One;
    public bool Visible => !IsDestroyed;

    public int Play(string? asset, IDummy? dummy, AudioType type, AudioSetting setting, float fadein)
    {
        if (string.IsNullOrEmpty(asset))
            return 0;
        var instance = ClassPool<AudioInstance>.Get();
        instance.InstanceId = ++_lastId;
        _playing.Add(instance);
        instance.Play(type == AudioType.FXEffect ? _worldClips : ResManager.Instance, asset, dummy, setting, GetMixer(type), fadein);
        return instance.InstanceId;
    }

    /// <summary>Changes the music. What is playing already goes on, unless it is to begin again.</summary>
    public int PlayBGM(string? asset, float volume, float fadein, bool loop, bool restart, float fadeout)
    {
        if (Find(_music) is { } current && (restart || current.Asset != asset))
            Stop(_music, fadeout);
        if (_music == 0)
            _music = Play(asset, null, AudioType.BackgroundMusic, new() { Volume = volume, Pitch = 1, Loop = loop }, fadein);
        return _music;
    }

    public int PlaySound(string? asset, float volume) => Play(asset, null, AudioType.MenuEffect, new() { Volume = volume, Pitch = 1 }, 0);

    public int PlayUI(string? asset, float volume) => PlaySound(asset, volume);

    public int PlayAmbience(string? asset, float volume) =>
        Play(asset, this, AudioType.Ambience, new() { Volume = volume, Pitch = 1, TwoThree = 1, Loop = true }, 0);

    public int Play3D(string? asset, IDummy? dummy, AudioSetting setting) => Play(asset, dummy, AudioType.FXEffect, setting, 0);

    public int PlayUIByEvent(string eventName, float volume) =>
        GetAudioInfo(eventName, out var info) ? PlayUI(info.Asset.Guid, info.Setting.Volume * volume) : 0;

    public int PlayByEvent(string eventName, IDummy? dummy, AudioType type, AudioSetting setting, float fadein) =>
        GetAudioInfo(eventName, out var info) ? Play(info.Asset.Guid, dummy, type, setting * info.Setting, fadein) : 0;

    /// <summary>Plays the sound of an event with the loudness and pitch that are registered for it.</summary>
    public int PlayByEvent(string eventName, IDummy? dummy, AudioType type) =>
        GetAudioInfo(eventName, out var info) ? Play(info.Asset.Guid, dummy, type, info.Setting, 0) : 0;

    public void SetAudioInfoRegister(IAudioInfoRegister register) => _register = register;

    public bool GetAudioInfo(string eventName, out AudioInfo info)
    {
        info = default;
        return _register?.GetAudioInfo(eventName, out info) == true;
    }

    public AudioInstance? Find(int id) => IndexOf(id) is >= 0 and var index ? _playing[index] : null;

    public bool IsPlaying(int id) => Find(id)?.IsPlaying == true;

    public bool IsPlaying(string eventName) =>
        GetAudioInfo(eventName, out var info) && _playing.Exists(sound => sound.Asset == info.Asset.Guid);

    public void Stop(int id, float fadeout)
    {
        var index = IndexOf(id);
        if (index < 0)
            return;
        if (fadeout <= 0)
        {
            RemoveAt(index);
            return;
        }
        _playing[index].FadeOut(fadeout);
        if (id == _music)
            _music = 0;
    }

    public void StopBGM(float fadeout) => Stop(_music, fadeout);

    /// <summary>Makes all sounds of these types so much quieter, those that play already too. 1 is as loud as authored.</summary>
    public void SetVolume(AudioTypeMask types, float volume)
    {
        foreach (var type in Enum.GetValues<AudioType>())
        {
            if (((int)types & (int)type) != 0 && GetMixer(type) is { } group)
                group.Volume = volume;
        }
    }

    public MixerGroup? GetMixer(AudioType type) => type switch
    {
        AudioType.BackgroundMusic => BgmMixer,
        AudioType.MenuEffect => MenuMixer,
        AudioType.Ambience => AmbienceMixer,
        AudioType.FXEffect => FXMixer,
        _ => null,
    };

    protected override void OnCreated()
    {
        Instance = this;
        _worldClips = new();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        while (_playing.Count > 0)
            RemoveAt(_playing.Count - 1);
        // Those that wait for their next sound have an object each.
        Singleton<ClassPool<AudioInstance>>.Instance.Release();
        _worldClips.Destroy();
        if (Instance == this)
            Instance = null;
    }

    protected override void OnLateFrame()
    {
        Position = Transform.Position;
        Rotation = Transform.Rotation;
        for (var i = _playing.Count - 1; i >= 0; i--)
        {
            if (!_playing[i].Update(GameTime.Delta))
                RemoveAt(i);
        }
    }

    /// <summary>Finds a sound's index. A search with a delegate would allocate in each frame.</summary>
    private int IndexOf(int id)
    {
        var index = _playing.Count - 1;
        while (index >= 0 && _playing[index].InstanceId != id)
            index--;
        return index;
    }

    private void RemoveAt(int index)
    {
        var instance = _playing[index];
        _playing.RemoveAt(index);
        if (instance.InstanceId == _music)
            _music = 0;
        ClassPool<AudioInstance>.Recycle(instance);
    }
}
