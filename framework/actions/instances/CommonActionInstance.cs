using Framework.Base;

namespace Framework.Actions;

/// <summary>One run of a common action, with its own clock. The instance can be reused.</summary>
public class CommonActionInstance : IReset
{
    /// <summary>The difference in seconds up to which two times belong to the same frame.</summary>
    private const float FrameTolerance = 0.001f;

    private IActionRuntime behavior = null!;
    private ActionTime _time;
    private IActionRootContext _context = null!;

    public int InstanceId { get; set; }
    public ActionTime Time => _time;
    public bool Running { get; private set; }
    public CommonAction Action { get; private set; } = null!;
    public int Id => Action.Key;
    public bool Interrupted { get; private set; }

    /// <summary>The engine's time at the last update.</summary>
    public float Ticked { get; private set; } = float.MinValue;

    protected IActionRootContext Context => _context;

    public virtual void Initialize(CommonAction record)
    {
        Action = record;
        behavior = record.Action.Runtime();
        behavior.Initialize();
        _context = CreateContext(record.Action);
    }

    /// <summary>Starts the clock and runs the actions that are due at once. Returns whether more follow.</summary>
    public bool Start(float time, float speed)
    {
        _time = new(0, 0, speed);
        Ticked = float.MinValue;
        Running = true;
        Interrupted = false;
        Running = Update(time, 0) == ActionExecuteResult.Running;
        return Running;
    }

    /// <summary>Updates the run. A second update in the same frame does nothing.</summary>
    public ActionExecuteResult Update(float time, float delta)
    {
        if (Ticked + delta - FrameTolerance > time)
            return ActionExecuteResult.Running;
        Ticked = time;
        if (!Running)
            return ActionExecuteResult.Failed;
        var scaled = _time.scale * delta;
        _time = _time with { time = _time.time + scaled, delta = scaled };
        if (Interrupted)
        {
            Stop();
            return ActionExecuteResult.Failed;
        }
        var result = behavior.Update(_context, _time);
        if (result != ActionExecuteResult.Running)
            Stop();
        return result;
    }

    public virtual void Stop()
    {
        ActionHelper.TryInterrupt(behavior, _context);
        Running = false;
    }

    public virtual void Reset()
    {
        if (Running)
            Stop();
    }

    /// <summary>Makes the next update fail.</summary>
    public void Abort() => Interrupted = true;

    protected virtual IActionRootContext CreateContext(ActionParallel root) => new CommonRootContext(root.ActionCount);
}
