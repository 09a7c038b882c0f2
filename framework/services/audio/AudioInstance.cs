using Engine.Objects;
using Engine.Sound;
using Framework.Assets;
using Framework.Base;

namespace Framework.Services;

public enum AudioStatus { None, Playing, FadeIn, FadeOut, Failed }

/// <summary>One sound that is playing. The pool uses it again for the next one.</summary>
public class AudioInstance : IDestroyable, IReset
{
    /// <summary>The shortest fade in seconds. Shorter ones are ignored.</summary>
    private const float ShortestFade = 0.1f;

    /// <summary>Seconds that a clip's last sound may take to die away.</summary>
    private const float Tail = 0.1f;

    private readonly AudioSource _source;
    private ResProxy? _clips;
    private IResAsync? _request;
    private AudioStatus _status;

    /// <summary>The volume without any fade.</summary>
    private float _volume;
    private float _fade;

    public AudioInstance()
    {
        var host = new GameObject("AudioSource");
        Lifetime.KeepAcrossScenes(host);
        host.SetActive(false);
        _source = host.AddComponent<AudioSource>();
    }

    public int InstanceId { get; set; }
    public string Asset { get; private set; } = "";

    /// <summary>Seconds until the end; the largest number while it is not known, and for what loops.</summary>
    public float Duration { get; private set; }

    public bool Loops => _source.Loop;

    /// <summary>How many times the clip has been heard from beginning to end.</summary>
    public float Rounds => _source.Clip is { Length: > 0 } clip ? Time / clip.Length : 0;

    /// <summary>Seconds on its own clock, which runs back during a fade-out.</summary>
    public float Time { get; private set; }

    public IDummy? Dummy { get; private set; }

    public bool IsPlaying => _status is AudioStatus.Playing or AudioStatus.FadeIn or AudioStatus.FadeOut;

    public void Play(ResProxy clips, string asset, IDummy? dummy, AudioSetting setting, MixerGroup? group, float fadein)
    {
        _clips = clips;
        Asset = asset;
        Dummy = dummy;
        _volume = setting.Volume;
        _fade = fadein;
        _source.Loop = setting.Loop;
        _source.Pitch = setting.Pitch;
        _source.DopplerLevel = setting.DopplerLevel;
        _source.SpatialBlend = setting.TwoThree;
        _source.ReverbZoneMix = setting.ReverbZoneMix;
        _source.MinDistance = setting.MinDistance;
        _source.MaxDistance = setting.MaxDistance;
        _source.Group = group;
        Duration = float.MaxValue;
        Time = 0;
        _status = fadein > ShortestFade ? AudioStatus.FadeIn : AudioStatus.Playing;
        _source.Volume = _status == AudioStatus.FadeIn ? 0 : _volume;

        if (clips.TakeLoaded<AudioClip>(asset) is { } clip)
            Begin(clip, setting);
        else
            Load(clips, setting);
    }

    /// <summary>Ends the sound over so many seconds, or over what is left of it.</summary>
    public void FadeOut(float duration)
    {
        if (_status is not (AudioStatus.Playing or AudioStatus.FadeIn))
            return;
        _status = AudioStatus.FadeOut;
        _fade = Time = Math.Min(duration, Duration);
    }

    /// <summary>Whether the sound goes on.</summary>
    public bool Update(float delta)
    {
        switch (_status)
        {
            case AudioStatus.Playing or AudioStatus.FadeIn:
                Time += _source.Pitch * delta;
                if (Duration < Time)
                    return false;
                if (_status == AudioStatus.FadeIn)
                    FadeIn();
                break;
            case AudioStatus.FadeOut:
                Time -= _source.Pitch * delta;
                if (Time <= 0)
                    return false;
                _source.Volume = _volume * Time / _fade;
                break;
            case AudioStatus.Failed:
                return false;
        }
        if (Dummy != null)
            _source.Transform.Position = Dummy.Position;
        return true;
    }

    public void Stop()
    {
        _source.Stop();
        // Whatever stage the clip is at, it goes back.
        if (_request != null)
            _clips!.StopAsync(_request);
        else
            _clips?.RecycleRes(_source.Clip);
        _request = null;
        _clips = null;
        _status = AudioStatus.None;
        _source.Clip = null;
        _source.Group = null;
        _source.GameObject.SetActive(false);
    }

    public void OnTimeScale(float scale) => _source.Pitch = scale;

    public void Destroy()
    {
        Stop();
        Lifetime.Destroy(_source.GameObject);
    }

    public void Reset() => Stop();

    private void Load(ResProxy clips, AudioSetting setting)
    {
        var request = clips.GetResAsync<AudioClip>(Asset);
        _request = request;
        request.On(_ =>
        {
            if (request.Exception == null && request.GetResult() is { } clip)
            {
                Begin(clip, setting);
                return;
            }
            Duration = 0;
            _status = AudioStatus.Failed;
        });
    }

    private void Begin(AudioClip clip, AudioSetting setting)
    {
        _source.Clip = clip;
        Duration = setting.Loop ? float.MaxValue : clip.Length + Tail;
        if (setting.Duration > 0)
            Duration = Math.Min(Duration, setting.Duration);
        _source.GameObject.SetActive(true);
        _source.Time = Time;
        _source.Play();
    }

    private void FadeIn()
    {
        var part = Time / _fade;
        if (part >= 1)
            _status = AudioStatus.Playing;
        _source.Volume = Math.Min(part, 1) * _volume;
    }
}
