using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Makes a body show its events and statuses, and the presentations of skills.</summary>
public class BodyPresentationWrapper : IActorBodyComponentWrapper, IAssetCollector
{
    public EventRpAssetReference? EventRpAsset;
    public StatusRpAssetReference? StatusRpAsset;

    public IActorBodyComponent Create() => new BodyPresentation(this);

    public void CollectAssets(List<AssetReference> assets)
    {
        if (EventRpAsset.NotNull())
            assets.Add(EventRpAsset);
        if (StatusRpAsset.NotNull())
            assets.Add(StatusRpAsset);
    }
}

/// <summary>
/// Runs the presentation steps of a body. It reads the events of the native part once a frame, and decides which steps are visible and
/// which have to wait.
/// </summary>
public class BodyPresentation(BodyPresentationWrapper data) : AbstractActorBodyComponent<BodyPresentationWrapper>(data)
{
    private const int Capacity = 4;
    private const int Statuses = (int)ActorStatusType.MAX_NONE;

    /// <summary>The seconds after a shown hit in which others aren't shown, so that a body under steady fire doesn't flicker.</summary>
    private const float HitRest = 0.2f;

    /// <summary>The running steps of each type, those with the highest priority first.</summary>
    private readonly List<RpInstance>?[] Running = new List<RpInstance>?[(int)RpType.MAX];
    private readonly List<(RpType Type, int Instance)>?[] StatusInstance = new List<(RpType, int)>?[Statuses];
    private EventRpData? EventRp;
    private StatusRpData? StatusRp;

    /// <summary>The statuses that are currently shown.</summary>
    private uint Status;

    /// <summary>The seconds until the next hit is shown.</summary>
    private float _hitRest;

    public override void OnInitialize()
    {
        base.OnInitialize();
        EventRp = ConfigsManager.Instance.Read<EventRpData>(data.EventRpAsset.GetAssetIdentity());
        StatusRp = ConfigsManager.Instance.Read<StatusRpData>(data.StatusRpAsset.GetAssetIdentity());
    }

    public override void OnUpdate(float delta, float playSpeed)
    {
        base.OnUpdate(delta, playSpeed);
        _hitRest -= delta;
        ref var events = ref Body.Native.Events;
        for (var i = 0; i < events.Count; i++)
            ProcessEvent(events[i]);
        events.Clear();
        DoStatus(Body.Native.Status);
        foreach (var runs in Running)
        {
            // Game time already includes the speed of the world.
            if (runs is { Count: > 0 })
                Update(runs, delta, Body.PlaySpeed);
        }
    }

    public override void OnReset()
    {
        base.OnReset();
        StopAll();
        foreach (var runs in StatusInstance)
            runs?.Clear();
        Status = 0;
        _hitRest = 0;
    }

    /// <summary>Starts a step; null if it can't run now.</summary>
    /// <param name="step">The step to run.</param>
    /// <param name="instance">The number by which the step can be stopped; 0 for a new one.</param>
    /// <param name="speed">The initial speed.</param>
    /// <param name="target">The index of a second entity, such as a target.</param>
    /// <param name="duration">The duration; 0 for the step's own.</param>
    public RpInstance? DoPresentation(IRpAction? step, int instance, float speed, int target, float duration)
    {
        if (step == null)
            return null;
        var runs = Running[(int)step.Type] ??= new(Capacity);
        if (runs.Count > 0 && step.Overlap == RpOverlapType.Replace && step.Priority < runs[0].Static.Priority)
            return null;
        if (step.Overlap == RpOverlapType.ToTop)
            return PutOnTop(runs, step, instance, speed, target, duration);
        if (step.Overlap == RpOverlapType.Replace)
            Clear(runs);
        var run = Start(step, true, instance, speed, target, duration);
        if (run != null)
            runs.Add(run);
        return run;
    }

    public void Stop(IRpAction step)
    {
        var runs = Running[(int)step.Type];
        for (var i = (runs?.Count ?? 0) - 1; i >= 0; i--)
        {
            if (runs![i].Static == step)
                RemoveRuntime(runs, i);
        }
    }

    public void Stop(RpInstance run) => Stop(run.Static.Type, run.InstanceId);

    public void Stop(int instance)
    {
        for (var type = RpType.AnimatorTrigger; type < RpType.MAX && !Stop(type, instance); type++) { }
    }

    public void StopAll()
    {
        for (var i = Running.Length - 1; i >= 0; i--)
            Clear(Running[i]);
    }

    public void ProcessEvent(PresentationEvent happened)
    {
        if (happened.IsActorEvent)
            DoEvent(happened.EventType);
        else if (Body.System.RpRegister?[happened.Index] is not { } step)
            return;
        else if (happened.IsRun)
            DoPresentation(step, happened.Instance, happened.Speed / (float)PresentationEvent.NormalSpeed, happened.Target, 0);
        else
            Stop(step.Type, happened.Instance);
    }

    public void DoEvent(EntityEventType type)
    {
        if (EventRp?.GetActions(type) is not { } steps || (type == EntityEventType.ON_STURCT && _hitRest > 0))
            return;
        if (type == EntityEventType.ON_STURCT)
            _hitRest = HitRest;
        for (var i = 0; i < steps.Count; i++)
        {
            if (steps[i].Enabled)
                DoPresentation(steps[i], 0, 1, 0, 0);
        }
    }

    public void DoStatus(uint status)
    {
        var changed = status ^ Status;
        Status = status;
        for (var i = 0; changed != 0 && i < Statuses; i++)
        {
            if ((changed >> i & 1) == 0)
                continue;
            if ((status >> i & 1) != 0)
                ShowStatus(i);
            else
                HideStatus(i);
        }
    }

    /// <summary>Starts the steps of a status, which run until the status ends.</summary>
    private void ShowStatus(int status)
    {
        if (StatusRp?.GetActions((ActorStatusType)status) is not { Count: > 0 } steps)
            return;
        var runs = StatusInstance[status] ??= new(steps.Count);
        for (var i = 0; i < steps.Count; i++)
        {
            if (DoPresentation(steps[i], 0, 1, -1, float.MaxValue) is { } run)
                runs.Add((run.Static.Type, run.InstanceId));
        }
    }

    private void HideStatus(int status)
    {
        if (StatusInstance[status] is not { Count: > 0 } runs)
            return;
        foreach (var (type, instance) in runs)
            Stop(type, instance);
        runs.Clear();
    }

    private bool Stop(RpType type, int instance)
    {
        var runs = Running[(int)type];
        for (var i = (runs?.Count ?? 0) - 1; i >= 0; i--)
        {
            if (runs![i].InstanceId != instance)
                continue;
            RemoveRuntime(runs, i);
            SetEffect(runs);
            return true;
        }
        return false;
    }

    private void Update(List<RpInstance> runs, float delta, float playSpeed)
    {
        for (var i = runs.Count - 1; i >= 0; i--)
        {
            if (!runs[i].Update(delta, Body.RealDelta, playSpeed))
                RemoveRuntime(runs, i);
        }
        SetEffect(runs);
    }

    private RpInstance? PutOnTop(List<RpInstance> runs, IRpAction step, int instance, float speed, int target, float duration)
    {
        var isEffect = runs.Count == 0 || step.Priority >= runs[0].Static.Priority;
        if (isEffect && runs.Count > 0)
            runs[0].IntoEffect(false);
        var run = Start(step, isEffect, instance, speed, target, duration);
        if (run == null)
        {
            SetEffect(runs);
            return null;
        }
        var place = 0;
        while (place < runs.Count && run.CompareTo(runs[place]) < 0)
            place++;
        runs.Insert(place, run);
        return run;
    }

    private RpInstance? Start(IRpAction step, bool isEffect, int instance, float speed, int target, float duration)
    {
        var run = Body.System.GetRpInstance(step, instance);
        run.Runtime.OverrideDuration = duration;
        if (run.Start(Body, isEffect, speed, target))
            return run;
        run.Stop();
        Body.System.RecycleRpInstance(run);
        return null;
    }

    private void RemoveRuntime(List<RpInstance> runs, int place)
    {
        var run = runs[place];
        runs.RemoveAt(place);
        run.Stop();
        Body.System.RecycleRpInstance(run);
    }

    private void Clear(List<RpInstance>? runs)
    {
        for (var i = (runs?.Count ?? 0) - 1; i >= 0; i--)
            RemoveRuntime(runs!, i);
    }

    /// <summary>Makes the first waiting step visible. Steps that have ended meanwhile are removed.</summary>
    private void SetEffect(List<RpInstance> runs)
    {
        while (runs.Count > 0 && !runs[0].IsEffect && !runs[0].IntoEffect(true))
            RemoveRuntime(runs, 0);
    }
}
