using Engine.Machine;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>Plays one clip on its object. At the end the parts stay as the clip leaves them.</summary>
[FrameOrder(Animator.Order)]
public sealed class ClipPlayer : Behaviour
{
    [NonSerialized] private Puppet? _puppet;
    [NonSerialized] private float _time;
    private AnimationClip? _clip;

    public AnimationClip? Clip
    {
        get => _clip;
        set => (_clip, _puppet, IsPlaying) = (value, null, false);
    }

    public bool PlaysWhenEnabled { get; set; } = true;

    public float Speed { get; set; } = 1;

    /// <summary>Whether the clip is playing. A looping one never ends by itself.</summary>
    public bool IsPlaying { get; private set; }

    /// <summary>Begins at the first moment.</summary>
    public void Play()
    {
        if (_clip == null || !IsActiveAndEnabled)
            return;
        IsPlaying = true;
        Show(0);
    }

    public void Stop() => IsPlaying = false;

    /// <summary>Poses the object as it is at one moment of the clip.</summary>
    public void Show(float time)
    {
        if (_clip == null)
            return;
        _time = time;
        if (_puppet == null)
        {
            _puppet = new(Transform);
            _puppet.Add(_clip);
        }
        _puppet.Show(_clip, time);
    }

    protected override void OnEnabled()
    {
        if (PlaysWhenEnabled)
            Play();
    }

    protected override void OnLateFrame()
    {
        if (!IsPlaying || _clip == null)
            return;
        var time = _time + GameTime.Delta * Speed;
        if (time >= _clip.Seconds)
        {
            IsPlaying = _clip.Loops;
            time = _clip.Loops ? time % _clip.Seconds : _clip.Seconds;
        }
        Show(time);
    }

    protected override void OnDisabled() => Stop();
}
