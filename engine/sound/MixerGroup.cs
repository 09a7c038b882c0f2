using Engine.Content;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Sound;

/// <summary>Sounds that share their loudness and the number of voices that they may have.</summary>
public sealed class MixerGroup : ScriptableAsset
{
    private const float SecondsToStepBack = 0.1f;
    private const float SecondsToReturn = 0.8f;

    /// <summary>How long it takes to lose all of the loudness.</summary>
    private const float SecondsToSilence = 0.6f;

    /// <summary>The group above this one, whose gain counts here too.</summary>
    public MixerGroup? Parent;

    public float Gain = 1;

    /// <summary>How much of the gain is left while a sound that stands out is heard.</summary>
    public float GainBehind = 1;

    /// <summary>How many sounds play at once. Further ones are dropped, but never loops and vital ones.</summary>
    public int Voices = 32;

    /// <summary>How many of them may be the same.</summary>
    public int VoicesOfOneClip = 32;

    /// <summary>How much higher or lower a sound is at random, as a part of its pitch, so that many in a row don't tire the ear.</summary>
    public float PitchSpread;

    /// <summary>Whether a sound that already plays as often as it may begins anew instead of being dropped.</summary>
    public bool Restarts;

    public SoundRule[] Rules = [];

    [NonSerialized] private float _behind;
    [NonSerialized] private float _level = 1;
    [NonSerialized] private int _frame;

    /// <summary>How much of the gain is left at the moment, for whatever reason the game has. A change is heard as a short fade.</summary>
    public float Level { get; set; } = 1;

    /// <summary>How much of the gain is wanted at all.</summary>
    public float Volume { get; set; } = 1;

    internal float GainNow
    {
        get
        {
            if (_frame != GameTime.Frame)
            {
                _frame = GameTime.Frame;
                var change = AudioSource.IsAnyoneStandingOut ? GameTime.Delta / SecondsToStepBack : -GameTime.Delta / SecondsToReturn;
                _behind = Math.Clamp(_behind + change, 0, 1);
                var fade = GameTime.Delta / SecondsToSilence;
                _level = Math.Clamp(Level, _level - fade, _level + fade);
            }
            return (Parent?.GainNow ?? 1) * Gain * Volume * _level * float.Lerp(1, GainBehind, _behind);
        }
    }

    internal SoundRule RuleFor(AudioClip clip)
    {
        foreach (var rule in Rules)
        {
            if (Array.IndexOf(rule.Clips, clip) >= 0)
                return rule;
        }
        return SoundRule.Usual;
    }

    /// <summary>Whether another sound may begin. It may cost an older one its voice.</summary>
    internal bool MakeRoom(AudioSource source, AudioClip clip, SoundRule rule)
    {
        AudioSource? oldest = null;
        int all = 0, same = 0;
        foreach (var other in AudioSource.Playing)
        {
            if (other.Group != this || !other.IsPlaying)
                continue;
            all++;
            if (other.PlayingClip != clip)
                continue;
            oldest ??= other;
            same++;
        }
        if (same < (rule.Voices > 0 ? rule.Voices : VoicesOfOneClip))
            return all < Voices || source.Loop || rule.IsVital;
        if (Restarts)
            oldest?.Stop();
        return Restarts;
    }
}

/// <summary>Limits for some sounds of a group. They are loaded with it, so that they are heard without a delay.</summary>
[Authored]
public sealed class SoundRule
{
    internal static readonly SoundRule Usual = new();

    public AudioClip[] Clips = [];

    /// <summary>How many of each play at once; 0 for as many as the group allows.</summary>
    public int Voices;

    /// <summary>Seconds in which each starts at most once, since many at the same moment are only louder. Loops always start.</summary>
    public float Interval = 0.06f;

    /// <summary>Whether the sound plays even if the group is full.</summary>
    public bool IsVital;

    /// <summary>Whether other groups become quieter while this sound is heard.</summary>
    public bool StandsOut;
}
