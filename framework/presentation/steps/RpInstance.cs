using Framework.Actions;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>One run of a step. Among those of its type it may have to wait; then its time goes on, but nothing is seen of it.</summary>
public class RpInstance(IRpAction step) : IRpContext, IReset, IDestroyable, IComparable<RpInstance>
{
    private float _rpSpeed;

    public int InstanceId { get; set; }
    public IRpAction Static { get; } = step;
    public IRpActionRuntime Runtime { get; } = (IRpActionRuntime)step.Runtime()!;
    public ActorBody Body { get; private set; } = null!;
    public ActorBodySystem System => Body.System;
    public int Target { get; private set; }

    /// <summary>Its own time since it began.</summary>
    public ActionTime Time { get; private set; }
    public float PlaySpeed => Time.scale;
    public bool IsRunning { get; private set; }

    /// <summary>Whether it is the one that is seen.</summary>
    public bool IsEffect { get; private set; }

    public bool HasOptions(RpOptions options) => (Static.Options & options) != 0;

    /// <summary>False where the step can't run on this body.</summary>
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

    /// <summary>False when it is over.</summary>
    public bool Update(float delta, float realDelta, float playSpeed)
    {
        if (!IsRunning)
            return false;
        var (passed, scale) = HasOptions(RpOptions.IgnorePlaySpeed) ? (realDelta, 1) : (delta * playSpeed, playSpeed);
        Time = new(Time.time + passed, passed, scale);
        return UpdateRuntime();
    }

    /// <summary>Lets it be seen, or wait. False when it is over.</summary>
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

    public int CompareTo(RpInstance? other)
    {
        if (other == null)
            return 1;
        var byPriority = Static.Priority.CompareTo(other.Static.Priority);
        return byPriority != 0 ? byPriority : InstanceId.CompareTo(other.InstanceId);
    }

    private bool UpdateRuntime()
    {
        if (Time.time < Static.Time)
            return true;
        return IsEffect ? Runtime.Update(this, Time) == ActionExecuteResult.Running : Time.time <= Static.Time + Runtime.Duration;
    }
}

/// <summary>Makes runs of steps. Each keeps its step for ever.</summary>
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
