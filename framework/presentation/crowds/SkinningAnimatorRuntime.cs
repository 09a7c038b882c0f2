using Engine.Maths;
using Engine.Motion;
using Framework.Assets;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>A state of the animator, with the frames of its clip.</summary>
public sealed class SkinningAnimatorStateRuntime(SkinningAnimatorState state, SkinningAnimationClip clip)
    : IComparable<SkinningAnimatorStateRuntime>
{
    private readonly TimeEase _ease = state.Ease;

    public SkinningAnimatorStateType Type { get; } = state.Type;
    public FlagsCondition<SkinningAnimatorStateCondition> Condition { get; } = state.Condition;
    public int Priority { get; } = state.Priority;
    public SkinningAnimationClip Clip { get; } = clip;
    public int Key { get; } = Animator.Id(state.Key);

    /// <summary>The id of the trigger that ends the state; 0 for none.</summary>
    public int StopKey { get; } = state.StopEvent ? Animator.Id(state.Key + "_Stop") : 0;

    /// <summary>The duration of the clip in seconds.</summary>
    public float Duration { get; } = clip.FrameStep * clip.Count;

    public float Fade { get; } = state.Fade;
    public bool Yields { get; } = state.Yields;

    /// <summary>Converts the progress of the state to that of the clip, both from 0 to 1.</summary>
    public float Ease(float part) => Mathematics.Clamp(_ease.Convert(part), 0, 1);

    public int CompareTo(SkinningAnimatorStateRuntime? other) => other == null ? 1 : Priority.CompareTo(other.Priority);
}

/// <summary>A moment between two frames of a baked model, with the progress from one to the other.</summary>
public readonly record struct SkinningMoment(int From, int To, float Part);

/// <summary>
/// Chooses the clip that an instance of a baked model plays, by the unit's status or by a trigger. If a clip has a stride, it advances
/// with the distance walked and not with time, so that the feet don't slide.
/// </summary>
public sealed class SkinningAnimatorRuntime
{
    /// <summary>The greatest progress of a clip, just before its end, so that the last frame is never exceeded.</summary>
    private const float AlmostEnd = 0.999f;

    private SkinningAnimatorStateCondition _status;
    private List<SkinningAnimatorStateRuntime> _Roots = [];
    private List<SkinningAnimatorStateRuntime> _Subs = [];
    private SkinningAnimatorStateRuntime? _current;
    private float _timer;
    private float _walked;
    private float _fade;
    private float _fadeTime;

    /// <summary>The index of the frame to draw.</summary>
    public int Frame { get; set; }

    /// <summary>The exact moment to draw, between two frames.</summary>
    public SkinningMoment Moment { get; private set; }

    /// <summary>How far the state has faded in over the previous pose, from 0 to 1.</summary>
    public float Fade => _fadeTime < _fade ? _fadeTime / _fade : 1;

    /// <summary>The number of state changes so far.</summary>
    public int Changes { get; private set; }

    /// <summary>The number of times that a foot has touched the ground.</summary>
    public int Steps { get; private set; }

    /// <summary>The speed of clips without a stride.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Sets the clips and states. Disabled states and those without frames are skipped.</summary>
    public void Initialize(SkinningAnimationClip[]? clips, SkinningAnimatorController? controller)
    {
        if (clips is not { Length: > 0 } || controller is not { States.Count: > 0 })
            return;
        _Roots = [];
        _Subs = [];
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
        // A state that was started by a trigger continues while its condition is met. All others are replaced by the first state that
        // matches.
        if (_current is { Key: not 0 } ? !_current.Condition.Pass(status) : _current == null || FindRoot() != _current)
            BackToRoot();
    }

    /// <summary>Whether a trigger starts a state, or ends it.</summary>
    public bool HasTrigger(int id)
    {
        foreach (var state in _Subs)
        {
            if (state.Key == id || state.StopKey == id)
                return true;
        }
        return false;
    }

    /// <summary>Starts the last state that belongs to the trigger.</summary>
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

    /// <summary>Does nothing, because triggers are consumed at once.</summary>
    public void ResetTrigger(int id) { }

    /// <summary>Adds a distance that the unit has walked, in units of the model.</summary>
    public void Walk(float distance) => _walked += distance;

    public void Update(float delta)
    {
        var walked = _walked;
        _walked = 0;
        if (_current == null)
            return;
        _fadeTime += delta;
        var (clip, duration) = (_current.Clip, _current.Duration);
        var before = _timer;
        _timer += clip.Stride > 0 ? walked * duration / clip.Stride : delta * Speed;
        foreach (var step in clip.Steps)
            Steps += (int)MathF.Floor((_timer - step) / duration) - (int)MathF.Floor((before - step) / duration);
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
                    // After a long frame several loops may have passed.
                    _timer %= duration;
                    break;
            }
        }
        Sample(_current, _timer / duration);
    }

    /// <summary>Returns to the state that matches the unit's status, at a progress of its clip.</summary>
    public void Restart(float part)
    {
        BackToRoot();
        if (_current == null)
            return;
        _timer = part * _current.Duration;
        _fadeTime = _fade;
        Sample(_current, part);
    }

    /// <summary>Stops the current state, and keeps the unit's status.</summary>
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
        _timer = 0;
        _fade = state.Fade;
        _fadeTime = 0;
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
        var clip = state.Clip;
        var time = state.Ease(part);
        Frame = clip.Index + Mathematics.ToInt(Mathematics.Min(AlmostEnd, time) * clip.Count);
        // The last frame of a loop leads back to its first one. Other clips end with their last frame.
        var moment = time * (clip.Loops ? clip.Count : clip.Count - 1);
        var from = Math.Min((int)moment, clip.Count - 1);
        var to = from + 1 < clip.Count ? from + 1 : clip.Loops ? 0 : from;
        Moment = new(clip.Index + from, clip.Index + to, moment - from);
    }
}
