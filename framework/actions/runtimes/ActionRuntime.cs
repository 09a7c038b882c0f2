using Engine.Maths;

namespace Framework.Actions;

public abstract class ActionRuntime<TAction>(TAction data) : IActionRuntime where TAction : IAction
{
    protected readonly TAction data = data;

    public IAction Static => data;

    public void Initialize() => OnInitialize();

    public void Destroy() => OnDestroy();

    public void Reset() => OnReset();

    public abstract ActionExecuteResult Update(IActionContext? context, ActionTime local);

    protected virtual void OnInitialize() { }

    protected virtual void OnDestroy() { }

    protected virtual void OnReset() { }
}

/// <summary>Does its work in one update. The context is null if it has the wrong type.</summary>
public abstract class ActionInstantRuntime<TAction, TContext>(TAction data) : ActionRuntime<TAction>(data)
    where TAction : IAction where TContext : class
{
    public override ActionExecuteResult Update(IActionContext? context, ActionTime local) =>
        Execute(context as TContext) ? ActionExecuteResult.Succeed : ActionExecuteResult.Failed;

    protected abstract bool Execute(TContext? context);
}

/// <summary>
/// Enters, works in every frame of its duration, and exits at the end of its time, or at the beginning if time runs backwards.
/// </summary>
public abstract class ActionPersistenceRuntime<TAction, TContext>(TAction data) : ActionRuntime<TAction>(data), IActionRunning
    where TAction : IAction, IActionPersistence where TContext : class
{
    /// <summary>The shortest duration in seconds. Anything shorter lasts until it is interrupted.</summary>
    private const float ShortestDuration = 0.001f;

    /// <summary>The part by which the progress may exceed its range, so that the last step reaches the end.</summary>
    private const float Margin = 0.00001f;

    private bool _Running;

    public virtual bool IsRunning => _Running;

    protected virtual float Duration => data.Duration;

    public virtual void Interrupt(IActionContext? context)
    {
        if (!_Running)
            return;
        _Running = false;
        OnExit(context as TContext);
    }

    public override ActionExecuteResult Update(IActionContext? context, ActionTime local)
    {
        var typed = context as TContext;
        if (!_Running)
        {
            if (!OnEnter(typed, local))
                return ActionExecuteResult.Failed;
            _Running = true;
        }
        var (time01, isOver) = (1f, false);
        if (Duration > ShortestDuration)
        {
            var elapsed = local.time - data.Time;
            time01 = Mathematics.Max(Mathematics.Min(elapsed, Duration + Margin), -Margin) / Duration;
            // The progress can't tell: after some minutes the margin is smaller than the rounding error.
            isOver = !(elapsed >= 0 && elapsed <= Duration);
        }
        var raw01 = time01;
        var curve01 = Evaluate(time01, local.delta);
        if (local.scale < 0)
        {
            raw01 = 1 - raw01;
            curve01 = 1 - curve01;
        }
        if (local.delta > 0 && !Execute(typed, local, raw01, curve01))
        {
            _Running = false;
            OnExit(typed);
            return ActionExecuteResult.Failed;
        }
        if (!isOver)
            return ActionExecuteResult.Running;
        _Running = false;
        return OnExit(typed) ? ActionExecuteResult.Succeed : ActionExecuteResult.Failed;
    }

    protected virtual float Evaluate(float time01, float delta01) => time01;

    protected abstract bool OnEnter(TContext? context, ActionTime local);

    /// <summary>Works for one frame, with the plain progress and the progress on the easing curve.</summary>
    protected abstract bool Execute(TContext? context, ActionTime local, float raw01, float curve01);

    protected abstract bool OnExit(TContext? context);
}

public abstract class ActionEaseRuntime<TAction, TContext>(TAction data) : ActionPersistenceRuntime<TAction, TContext>(data)
    where TAction : IAction, IActionPersistence, IActionEase where TContext : class
{
    protected EaseRuntime Ease { get; private set; } = null!;

    protected override void OnInitialize()
    {
        base.OnInitialize();
        Ease = new(data.Ease);
    }

    protected override float Evaluate(float time01, float delta01) => Ease.Evaluate(time01, delta01);

    protected override bool OnEnter(TContext? context, ActionTime local) => true;
}

public class EaseRuntime(TimeEase ease)
{
    public TimeEase Ease { get; } = ease;

    public float Evaluate(float time01, float delta01) => Ease.Convert(time01);
}

/// <summary>Waits until its condition is met or its time has run out.</summary>
public abstract class WaitingActionRuntime<TAction, TContext>(TAction data) : ActionRuntime<TAction>(data), IActionRunning
    where TAction : IAction, IActionWaiting where TContext : class
{
    private bool _Running;

    /// <summary>The seconds waited so far.</summary>
    private float _waited;

    public virtual bool IsRunning => _Running;

    /// <summary>Whether the last update ended the wait because its time had run out.</summary>
    public bool Aborted { get; private set; }

    public virtual void Interrupt(IActionContext? context)
    {
        _waited = 0;
        Exit(context as TContext);
    }

    public override ActionExecuteResult Update(IActionContext? context, ActionTime local)
    {
        var typed = context as TContext;
        Aborted = false;
        if (!_Running)
        {
            _Running = true;
            OnEnter(typed);
        }
        if (Execute(typed))
        {
            _waited = 0;
            Exit(typed);
            return ActionExecuteResult.Succeed;
        }
        if (data.Timeout > 0)
        {
            _waited += Math.Abs(local.delta);
            Aborted = _waited >= data.Timeout;
        }
        if (!Aborted)
            return ActionExecuteResult.Waiting;
        _waited = 0;
        Exit(typed);
        return data.AbortAction == WaitingAbortAction.ExitAndContinue ? ActionExecuteResult.Succeed : ActionExecuteResult.Failed;
    }

    protected virtual void OnEnter(TContext? context) { }

    protected virtual void OnExit(TContext? context) { }

    /// <summary>Whether the condition is met.</summary>
    protected abstract bool Execute(TContext? context);

    private void Exit(TContext? context)
    {
        _Running = false;
        OnExit(context);
    }
}
