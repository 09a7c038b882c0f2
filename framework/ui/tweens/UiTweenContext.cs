using Engine.Canvas;
using Engine.Machine;
using Engine.Objects;
using Framework.Actions;

namespace Framework.Ui;

/// <summary>May give a tween another time than the one that has passed.</summary>
public interface IUiTweenTimeEvaluator
{
    ActionTime Evaluate(ActionTime time);
}

/// <summary>Plays one tween over its targets, as often as one likes. Whoever owns it ticks it once a late frame.</summary>
public class UiTweenContext : CommonRootContext
{
    /// <summary>Seconds by which a step has to be overrun so that it ends.</summary>
    private const float Beyond = 0.01f;

    /// <summary>The enabled tracks, which are numbered without the others.</summary>
    private readonly List<IAction> _tracks;

    private readonly ActionParallel? _action;
    private readonly IUiTweenTimeEvaluator? _evaluator;
    private readonly UiTweenCallback? _callback;
    private FinishedCallback? _finished;
    private ActionTime _time = new(0, 0, 1);
    private ActionTime _evaluatedTime;
    private float _duration;
    private bool _playing;

    /// <summary>Whether the next play runs backwards.</summary>
    private bool _isInverse;

    /// <summary>Counts how often a play has ended, since a step may end it by switching off the object that plays it.</summary>
    private int _ended;

    public UiTweenContext(Transform?[] targets, ActionParallel? root, IUiTweenTimeEvaluator? evaluator, UiTweenCallback? listener)
        : base(root?.ActionCount ?? 0)
    {
        _action = root;
        _evaluator = evaluator;
        _callback = listener;
        _tracks = root?.Actions?.FindAll(track => track.Enabled) ?? [];
        Input.Write((int)UiTweenInputDefine.TargetNum, targets.Length);
        for (var i = 0; i < targets.Length; i++)
            Input.Write((int)UiTweenInputDefine.Targets + i, targets[i]);
        Runtime = root?.Runtime();
        Runtime?.Initialize();
    }

    /// <summary>The running tween; null if there is nothing to play.</summary>
    public IActionRuntime? Runtime { get; }

    /// <summary>The speed of the current play; below 0 it runs backwards.</summary>
    public float Speed { get; private set; }

    /// <summary>Whether the tween starts again at its end. The listener may still change it there.</summary>
    public bool Repeat { get; set; }

    public bool IsPlaying => _playing;

    /// <summary>Begins at the start, or at the end where it runs backwards. What was playing is stopped.</summary>
    public void Play(float speed, bool repeat, FinishedCallback? finished)
    {
        if (Runtime == null)
            return;
        Stop();
        if (_isInverse)
            speed = -speed;
        _isInverse = false;
        Speed = speed;
        Repeat = repeat;
        _finished = finished;
        _Play();
    }

    /// <summary>Brings the steps that are under way back to where they began, and ends.</summary>
    public void Stop()
    {
        if (Runtime == null || !_playing)
            return;
        // Also while the game's time stands.
        _time.time = _time.scale < 0 ? _duration + Beyond : -Beyond;
        _time.delta = Beyond;
        for (var i = 0; i < _tracks.Count; i++)
            Rewind(((IActionContainerRuntime)Runtime)[i], (UiTweenActionSequenceContext)GetTrackContext(i));
        _Stop();
    }

    /// <summary>Jumps to the end: all steps that are left leave their targets as they should be then.</summary>
    public void OverPlay()
    {
        if (Runtime == null || !_playing)
        {
            _time.scale = 1;
            return;
        }
        var ended = _ended;
        _time.time = _time.scale < 0 ? 0 : _duration;
        Runtime.Update(this, _time);
        if (ended != _ended)
            return;
        _time.scale = 1;
        _Stop();
    }

    /// <summary>Stops, and lets the next play run backwards.</summary>
    public void Inverse()
    {
        if (Runtime == null)
            return;
        Stop();
        _isInverse = true;
        _time = _time with { time = ActionHelper.Rpoint(_action!), scale = -Speed };
    }

    public override void Abort() => Stop();

    /// <param name="longest">Seconds by which it goes on at most.</param>
    public void Tick(float longest = float.MaxValue)
    {
        if (!_playing)
            return;
        var delta = MathF.Min(GameTime.Delta, longest);
        _time = _time with { time = _time.time + delta * _time.scale, delta = delta };
        _evaluatedTime = _evaluator?.Evaluate(_time) ?? _time;
        var ended = _ended;
        if (Runtime!.Update(this, _evaluatedTime) == ActionExecuteResult.Running || ended != _ended)
            return;
        if (!Repeat)
        {
            _Stop();
            return;
        }
        _callback?.Invoke(this, UiTweenCallbackEvent.OnReachLoopPoint);
        Play(Speed, Repeat, null);
    }

    public void Destroy() => Runtime?.Destroy();

    protected override IActionTrackContext createTrackContext(int track)
    {
        var target = (_tracks[track] as UiTweenActionSequence)?.TargetIndex ?? 0;
        return new UiTweenActionSequenceContext(this, Input.Read<Transform>((int)UiTweenInputDefine.Targets + target));
    }

    /// <summary>Sets the running steps to the current time one by one: their containers refuse a time before a step's own.</summary>
    private void Rewind(IActionRuntime runtime, UiTweenActionSequenceContext target)
    {
        if (runtime is IActionContainerRuntime container)
        {
            for (var i = 0; i < container.Count; i++)
                Rewind(container[i], target);
        }
        else if (ActionHelper.IsRunning(runtime) && !target.IsMissing)
            runtime.Update(target, _time);
    }

    private void _Play()
    {
        _duration = ActionHelper.Rpoint(_action!);
        _time = new(Speed < 0 ? _duration : 0, 0, Speed);
        _playing = true;
        _callback?.Invoke(this, UiTweenCallbackEvent.OnPlay);
    }

    private void _Stop()
    {
        _playing = false;
        _ended++;
        // The next play begins with the first step.
        ActionHelper.TryInterrupt(Runtime!, this);
        _callback?.Invoke(this, UiTweenCallbackEvent.OnStop);
        var finished = _finished;
        _finished = null;
        finished?.Invoke(this);
    }
}

/// <summary>One target of a tween.</summary>
public class UiTweenActionSequenceContext(IActionRootContext root, Transform? target) : CommonTrackContext(root), IUiTweenContext
{
    private readonly Graphic? _graphic = target?.GetComponent<Graphic>();
    private CanvasGroup? _canvas = target?.GetComponent<CanvasGroup>();

    public Transform Transform => target!;

    /// <summary>The colour of the target's graphic; white without one, and then it can't be set.</summary>
    public float4 Color
    {
        get => _graphic?.Colour ?? float4.One;
        set
        {
            if (_graphic != null)
                _graphic.Colour = value;
        }
    }

    /// <summary>The opacity of the target with everything below it. The first change adds a group.</summary>
    public float Alpha
    {
        get => _canvas?.Alpha ?? 1;
        set => RequestCanvasGroup().Alpha = value;
    }

    public bool Active
    {
        get => Transform.GameObject.IsActive;
        set => Transform.GameObject.SetActive(value);
    }

    internal bool IsMissing => Lifetime.IsMissing(target);

    private CanvasGroup RequestCanvasGroup() =>
        _canvas ??= Transform.GetComponent<CanvasGroup>() ?? Transform.GameObject.AddComponent<CanvasGroup>();
}
