using Engine.Machine;
using Engine.Objects;

namespace Engine.Sound;

/// <summary>Sounds that share their loudness and the number of voices that they may have.</summary>
public sealed class MixerGroup : ScriptableAsset
{
    private const float SecondsToStepBack = 0.1f;
    private const float SecondsToReturn = 0.8f;

    /// <summary>What it is a part of. Its loudness counts here too.</summary>
    public MixerGroup? Parent;

    public float Gain = 1;

    /// <summary>How much of the gain is left while a sound that stands out is heard.</summary>
    public float GainBehind = 1;

    /// <summary>How many sounds play at once. Further ones are dropped, but never loops and what the player must hear.</summary>
    public int Voices = 32;

    /// <summary>How many of them may be the same.</summary>
    public int VoicesOfOneClip = 32;

    /// <summary>Whether a sound that already plays as often as it may begins anew instead of being dropped.</summary>
    public bool Restarts;

    [NonSerialized] private float _behind;
    [NonSerialized] private int _frame;

    internal float GainNow
    {
        get
        {
            if (_frame != GameTime.Frame)
            {
                _frame = GameTime.Frame;
                var change = AudioSource.IsAnyoneStandingOut ? GameTime.Delta / SecondsToStepBack : -GameTime.Delta / SecondsToReturn;
                _behind = Math.Clamp(_behind + change, 0, 1);
            }
            return (Parent?.GainNow ?? 1) * Gain * float.Lerp(1, GainBehind, _behind);
        }
    }

    /// <summary>Whether another sound may begin. It may cost an older one its voice.</summary>
    internal bool MakeRoom(AudioSource source, AudioClip clip)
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
        if (same >= (clip.Voices > 0 ? clip.Voices : VoicesOfOneClip))
        {
            if (!Restarts)
                return false;
            oldest?.Stop();
            return true;
        }
        return all < Voices || source.Loop || clip.IsVital;
    }
}
