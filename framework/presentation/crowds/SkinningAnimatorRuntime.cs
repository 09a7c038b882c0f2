using Engine.Maths;
using Engine.Motion;
using Framework.Assets;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>A state with the frames of its clip.</summary>
public sealed class SkinningAnimatorStateRuntime(SkinningAnimatorState state, SkinningAnimationClip clip) : IComparable<SkinningAnimatorStateRuntime>
{
    private readonly TimeEase _ease = state.Ease;

    public SkinningAnimatorStateType Type { get; } = state.Type;
    public FlagsCondition<SkinningAnimatorStateCondition> Condition { get; } = state.Condition;
    public int Priority { get; } = state.Priority;
    public SkinningAnimationClip Clip { get; } = clip;
    public int Key { get; } = Animator.Id(state.Key);

    /// <summary>Of the trigger that ends it; 0 where none does.</summary>
    public int StopKey { get; } = state.StopEvent ? Animator.Id(state.Key + "_Stop") : 0;

    /// <summary>Seconds of the clip.</summary>
    public float Duration { get; } = clip.FrameStep * clip.Count;

    public float Fade { get; } = state.Fade;
    public bool Yields { get; } = state.Yields;

    /// <summary>The clip's time, from 0 to 1, at a part of the state's.</summary>
    public float Ease(float part) => Mathematics.Clamp(_ease.Convert(part), 0, 1);

    public int CompareTo(SkinningAnimatorStateRuntime? other) => other == null ? 1 : Priority.CompareTo(other.Priority);
}

/// <summary>Between which frames of a baked model a moment lies, and how near to the second one.</summary>
public readonly record struct SkinningMoment(int From, int To, float Part);

/// <summary>
/// Chooses the clip that one instance of a baked model plays: by what the unit does, or by a trigger. Time may pass at any pace. Where a
/// clip has a stride, the way that the unit has gone counts in place of time, so that feet keep to the ground.
/// </summary>
public sealed class SkinningAnimatorRuntime
{
    /// <summary>The last frame lasts until the end, not beyond it.</summary>
    private const float AlmostEnd = 0.999f;

    private SkinningAnimatorStateCondition _status;
    private List<SkinningAnimatorStateRuntime> _Roots = [];
    private List<SkinningAnimatorStateRuntime> _Subs = [];
    private SkinningAnimatorStateRuntime? _current;
    private float _timer;
    private float _walked;
    private float _fade;
    private float _fadeTime;

    /// <summary>The frame to draw.</summary>
    public int Frame { get; set; }

    /// <summary>The same more exactly.</summary>
    public SkinningMoment Moment { get; private set; }

    /// <summary>How much of the state is seen, from 0 to 1, before the pose from which it fades in.</summary>
    public float Fade => _fadeTime < _fade ? _fadeTime / _fade : 1;

    /// <summary>How often another state has begun.</summary>
    public int Changes { get; private set; }

    /// <summary>How fast clips play that no stride binds to the ground.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>States that are switched off or have no frames to show are left out.</summary>
    public void Initialize(SkinningAnimationClip[]? clips, SkinningAnimatorController? controller)
    {
        if (clips is not { Length: > 0 } || controller is not { States.Count: > 0 })
            return;
        (_Roots, _Subs) = ([], []);
        foreach (var state in controller.States)
        {
            if (!state.Enabled || Array.Find(clips, clip => clip.Name == state.Animation) is not { Count: > 0 } clip)
                continue;
            (string.IsNullOrEmpty(state.Key) ? _Roots : _Subs).Add(new(state, clip));
        }
        _Roots.Sort();
        _Subs.Sort();
        BackToRoot();
    }

    public void SetStatus(SkinningAnimatorStateCondition status)
    {
        if (status == _status)
            return;
        _status = status;
        // What a trigger has begun goes on as long as it may. Otherwise the first state that fits now is taken.
        if (_current is { Key: not 0 } ? !_current.Condition.Pass(status) : _current == null || FindRoot() != _current)
            BackToRoot();
    }

    /// <summary>The last of the states that it leads to is taken.</summary>
    public void SetTrigger(int id)
    {
        if (id == 0)
            return;
        if (_current != null && _current.StopKey == id)
        {
            BackToRoot();
            return;
        }
        var isBusy = _current is { Key: not 0 };
        foreach (var state in _Subs)
        {
            if (state.Key == id && state.Condition.Pass(_status) && !(state.Yields && isBusy))
                Enter(state);
        }
    }

    /// <summary>Triggers are used up at once.</summary>
    public void ResetTrigger(int id) { }

    /// <summary>Notes a way over the ground, in units of the model.</summary>
    public void Walk(float distance) => _walked += distance;

    public void Update(float delta)
    {
        var walked = _walked;
        _walked = 0;
        if (_current == null)
            return;
        _fadeTime += delta;
        var (clip, duration) = (_current.Clip, _current.Duration);
        _timer += clip.Stride > 0 ? walked * duration / clip.Stride : delta * Speed;
        if (_timer > duration)
        {
            switch (_current.Type)
            {
                case SkinningAnimatorStateType.Once:
                    BackToRoot();
                    return;
                case SkinningAnimatorStateType.StopFirst:
                    Stop(clip.Index);
                    return;
                case SkinningAnimatorStateType.StopLast:
                    Stop(clip.Index + clip.Count - 1);
                    return;
                default:
                    // After a halt it may have been several rounds.
                    _timer %= duration;
                    break;
            }
        }
        Sample(_current, _timer / duration);
    }

    /// <summary>Back to the state that fits what the unit does, at this part of its clip.</summary>
    public void Restart(float part)
    {
        BackToRoot();
        if (_current == null)
            return;
        _timer = part * _current.Duration;
        _fadeTime = _fade;
        Sample(_current, part);
    }

    /// <summary>What the unit does stays known.</summary>
    public void Reset()
    {
        _current = null;
        Stop(0);
    }

    private void BackToRoot()
    {
        _timer = 0;
        if (FindRoot() is { } state)
            Enter(state);
        else
            Stop(0);
    }

    private SkinningAnimatorStateRuntime? FindRoot()
    {
        foreach (var state in _Roots)
        {
            if (state.Condition.Pass(_status))
                return state;
        }
        return null;
    }

    private void Enter(SkinningAnimatorStateRuntime state)
    {
        _current = state;
        (_timer, _fade, _fadeTime) = (0, state.Fade, 0);
        Frame = state.Clip.Index;
        Moment = new(Frame, Frame, 0);
        Changes++;
    }

    private void Stop(int frame)
    {
        _current = null;
        Frame = frame;
        Moment = new(frame, frame, 0);
    }

    private void Sample(SkinningAnimatorStateRuntime state, float part)
    {
        var (clip, time) = (state.Clip, state.Ease(part));
        Frame = clip.Index + Mathematics.ToInt(Mathematics.Min(AlmostEnd, time) * clip.Count);
        // The frames of a loop stand for its beginning and what follows; those of other clips reach from beginning to end.
        var moment = time * (clip.Loops ? clip.Count : clip.Count - 1);
        var from = Math.Min((int)moment, clip.Count - 1);
        var to = from + 1 < clip.Count ? from + 1 : clip.Loops ? 0 : from;
        Moment = new(clip.Index + from, clip.Index + to, moment - from);
    }
}
