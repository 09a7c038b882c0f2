using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Sound;

/// <summary>Plays one clip at a time where its object stands.</summary>
public sealed class AudioSource : Behaviour
{
    private const float SpeedOfSound = 343;

    /// <summary>The speed, in units a second, above which a source has been moved at once and doesn't change its pitch.</summary>
    private const float FastestFlight = 100;

    /// <summary>How far a sound is panned at most, so that the other ear still hears it.</summary>
    private const float WidestPan = 0.7f;

    /// <summary>The playing sources in the order of their start. Some may have ended since the last frame.</summary>
    internal static readonly List<AudioSource> Playing = [];

    private Voice? _voice;

    /// <summary>The voice before, which may still be fading.</summary>
    private Voice? _lastVoice;
    private float _start;
    private float3 _lastPosition;
    private bool _standsOut;
    private float _ownPitch = 1;

    public AudioClip? Clip { get; set; }
    public MixerGroup? Group { get; set; }
    public bool Loop { get; set; }
    public float Volume { get; set; } = 1;

    /// <summary>The speed of playing, and with it the height of all tones.</summary>
    public float Pitch { get; set; } = 1;

    /// <summary>How much the source's position counts: at 0 it sounds alike everywhere, at 1 it sounds from its place.</summary>
    public float SpatialBlend { get; set; }

    /// <summary>The distance up to which the source has its full volume.</summary>
    public float MinDistance { get; set; } = 1;

    /// <summary>The distance from which on the source gets no quieter.</summary>
    public float MaxDistance { get; set; } = 500;

    /// <summary>How much a flying source changes its pitch. A camera that moves past changes nothing.</summary>
    public float DopplerLevel { get; set; } = 1;

    /// <summary>How much of the sound goes to a room's reverb. No place of the game has one.</summary>
    public float ReverbZoneMix { get; set; } = 1;

    public bool IsPlaying => PlayingClip != null && !_voice!.IsOver;

    /// <summary>Seconds from the clip's beginning. Set before playing, it is where that starts.</summary>
    public float Time
    {
        get => IsPlaying ? _voice!.Time : _start;
        set
        {
            if (IsPlaying)
                _voice!.Time = value;
            else
                _start = value;
        }
    }

    internal static bool IsAnyoneStandingOut { get; private set; }

    internal AudioClip? PlayingClip { get; private set; }

    /// <summary>Starts the clip from its beginning. The group may refuse it if too many sounds play.</summary>
    public void Play()
    {
        if (Lifetime.IsMissing(Clip) || !IsActiveAndEnabled)
            return;
        var now = GameTime.Clock.Seconds;
        var rule = Group?.RuleFor(Clip) ?? SoundRule.Usual;
        if (!Loop && now - Clip.LastStart < rule.Interval)
            return;
        Stop();
        if (Group?.MakeRoom(this, Clip, rule) == false)
            return;
        Clip.LastStart = now;
        PlayingClip = Clip;
        _standsOut = rule.StandsOut;
        Playing.Add(this);
        if (_voice is not { IsOver: true })
            (_voice, _lastVoice) = (_lastVoice is { IsOver: true } ? _lastVoice : new(), _voice);
        _lastPosition = Transform.Position;
        _ownPitch = 1 + (Group?.PitchSpread ?? 0) * (2 * Random.Shared.NextSingle() - 1);
        Steer();
        SoundOutput.Mixer.Begin(_voice, Clip.Next(), _start);
        _start = 0;
    }

    public void Stop()
    {
        if (PlayingClip == null)
            return;
        PlayingClip = null;
        Playing.Remove(this);
        _voice!.Stop();
    }

    internal static void SteerAll()
    {
        IsAnyoneStandingOut = false;
        for (var i = Playing.Count - 1; i >= 0; i--)
        {
            var source = Playing[i];
            if (!source.IsPlaying)
            {
                source.Stop();
                continue;
            }
            IsAnyoneStandingOut |= source._standsOut;
            source.Steer();
        }
    }

    protected override void OnDisabled() => Stop();

    private void Steer()
    {
        var (gain, pitch) = (Volume * (Group?.GainNow ?? 1), Pitch * _ownPitch);
        var (left, right) = (gain, gain);
        if (SpatialBlend > 0 && AudioListener.Current is { } listener)
        {
            var (position, ears) = (Transform.Position, listener.Transform);
            var way = position - ears.Position;
            var distance = Mathematics.Length(way);
            var direction = distance > 0 ? way / distance : default;
            var reach = MathF.Min(distance, MaxDistance);
            gain *= Mathematics.Lerp(1, reach <= MinDistance ? 1 : MinDistance / reach, SpatialBlend);
            var pan = Mathematics.Dot(direction, ears.Right) * SpatialBlend * WidestPan;
            left = gain * MathF.Min(1, 1 - pan);
            right = gain * MathF.Min(1, 1 + pan);

            var approach = GameTime.Delta > 0 ? -Mathematics.Dot(position - _lastPosition, direction) / GameTime.Delta : 0;
            if (MathF.Abs(approach) < FastestFlight)
                pitch *= SpeedOfSound / (SpeedOfSound - approach * DopplerLevel);
            _lastPosition = position;
        }
        _voice!.Steer(left, right, pitch, Loop);
    }
}
