using Framework.Actions;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>
/// One run of a presentation step. If a step of the same type has priority, the run stays invisible while its time goes on.
/// </summary>
public class RpInstance(IRpAction step) : IRpContext, IReset, IDestroyable, IComparable<RpInstance>
{
    private float _rpSpeed;

    public int InstanceId { get; set; }
    public IRpAction Static { get; } = step;
    public IRpActionRuntime Runtime { get; } = (IRpActionRuntime)step.Runtime()!;
    public ActorBody Body { get; private set; } = null!;
    public ActorBodySystem System => Body.System;
    public int Target { get; private set; }

    /// <summary>The time since the start, at the run's own speed.</summary>
    public ActionTime Time { get; private set; }
    public float PlaySpeed => Time.scale;
    public bool IsRunning { get; private set; }

    /// <summary>Whether the run is currently visible.</summary>
    public bool IsEffect { get; private set; }

    public bool HasOptions(RpOptions options) => (Static.Options & options) != 0;

    /// <summary>Starts the run. False if the step can't run on this body.</summary>
    public bool Start(ActorBody body, bool isEffect, float speed, int target)
    {
        Body = body;
        Target = target;
        _rpSpeed = speed;
        Time = new(0, 0, HasOptions(RpOptions.IgnorePlaySpeed) ? 1 : _rpSpeed * body.PlaySpeed);
        IsRunning = true;
        IsEffect = isEffect;
        return UpdateRuntime();
    }

    /// <summary>Updates the run. False if it has ended.</summary>
    public bool Update(float delta, float realDelta, float playSpeed)
    {
        if (!IsRunning)
            return false;
        var (passed, scale) = HasOptions(RpOptions.IgnorePlaySpeed) ? (realDelta, 1) : (delta * playSpeed, playSpeed);
        Time = new(Time.time + passed, passed, scale);
        return UpdateRuntime();
    }

    /// <summary>Makes the run visible or invisible. False if it has ended.</summary>
    public bool IntoEffect(bool value)
    {
        if (IsEffect == value)
            return true;
        IsEffect = value;
        Runtime.Interrupt(this);
        return UpdateRuntime();
    }

    public void Stop()
    {
        if (IsRunning)
            Runtime.Interrupt(this);
        IsRunning = false;
        IsEffect = false;
    }

    public void Reset()
    {
        Body = null!;
        Runtime.OverrideDuration = 0;
    }

    public void Destroy() => Runtime.Destroy();

    public void Abort() { }

    /// <summary>By priority alone. The numbers of runs don't tell which is the later one: skills and statuses count separately.</summary>
    public int CompareTo(RpInstance? other) => other == null ? 1 : Static.Priority.CompareTo(other.Static.Priority);

    private bool UpdateRuntime()
    {
        if (Time.time < Static.Time)
            return true;
        return IsEffect ? Runtime.Update(this, Time) == ActionExecuteResult.Running : Time.time <= Static.Time + Runtime.Duration;
    }
}

/// <summary>Creates runs for steps. Each run always belongs to the same step.</summary>
public class RpInstanceFactory : IReuseFactory<RpInstance, int, IRpAction>
{
    public static RpInstanceFactory Instance { get; } = new();

    public RpInstance Create(int key, IRpAction step)
    {
        var run = new RpInstance(step);
        run.Runtime.Initialize();
        return run;
    }

    public void Destroy(RpInstance run) => run.Destroy();

    public int IdentifyKey(RpInstance run) => run.Static.Id;
}
