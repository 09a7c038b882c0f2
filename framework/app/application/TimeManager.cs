using Framework.Base;

namespace Framework.App;

[ConfigurableComponent("App", "时间管理", ConfigurableComponentUsage.Scene, "")]
public class TimeManagerWrapper : ConfigurableComponentWrapper<TimeManager>;

/// <summary>Calls back after a delay, and again and again if asked to.</summary>
public class TimeManager : RunnableNode, IUpdate, IConfigurableComponent
{
    private readonly List<TimeAction> m_TimeActionList = [];

    /// <summary>Makes an action that begins when it is run.</summary>
    public TimeAction CreateTimeAction(
        float delayTime, float interval, int loop, Action? onStart, Action<int>? onUpdate, Action? onComplete) =>
        new TimeAction().Init(this, delayTime, interval, loop, onStart, onUpdate, onComplete);

    public void RegisterTimeAction(TimeAction action) => m_TimeActionList.Add(action);

    public void RemoveTimeAction(TimeAction action) => m_TimeActionList.Remove(action);

    /// <summary>
    /// Updates the actions. The one behind an action that ends has its turn in the next frame, and one that throws holds up no other.
    /// </summary>
    public void Update()
    {
        for (var i = 0; i < m_TimeActionList.Count; i++)
        {
            try { m_TimeActionList[i].OnUpdate(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        m_TimeActionList.Clear();
    }
}

public class TimeAction
{
    private TimeManager m_TimeManager = null!;

    /// <summary>Game time at which the delay began or the next tick is due.</summary>
    private float m_CurrRunTime;
    private int m_CurrLoop;
    private float m_DelayTime;
    private float m_Interval;
    private int m_Loop;
    private Action? m_OnStart;
    private Action<int>? m_OnUpdate;
    private Action? m_OnComplete;
    private bool _isStopped;

    public bool IsRuning { get; private set; }

    /// <summary>
    /// Sets the action up. With a loop of 0 or less it never ends. Each tick is told how many are left, itself included.
    /// </summary>
    public TimeAction Init(
        TimeManager manager, float delayTime, float interval, int loop, Action? onStart, Action<int>? onUpdate, Action? onComplete)
    {
        m_TimeManager = manager;
        m_DelayTime = delayTime;
        m_Interval = interval;
        m_Loop = loop;
        m_OnStart = onStart;
        m_OnUpdate = onUpdate;
        m_OnComplete = onComplete;
        m_CurrLoop = 0;
        return this;
    }

    public void SetContext(TimeManager manager) => m_TimeManager = manager;

    public void Run()
    {
        _isStopped = false;
        m_TimeManager.RegisterTimeAction(this);
        m_CurrRunTime = DriverHelper.time;
    }

    /// <summary>Halts the action, which goes on by itself once its delay has passed again.</summary>
    public void Pause() => IsRuning = false;

    /// <summary>Completes the action, once for each run.</summary>
    public void Stop()
    {
        if (_isStopped)
            return;
        _isStopped = true;
        try { m_OnComplete?.Invoke(); }
        finally
        {
            IsRuning = false;
            m_TimeManager.RemoveTimeAction(this);
        }
    }

    public void OnUpdate()
    {
        var now = DriverHelper.time;
        if (!IsRuning)
        {
            if (now <= m_CurrRunTime + m_DelayTime)
                return;
            IsRuning = true;
            m_CurrRunTime = now;
            m_OnStart?.Invoke();
        }
        if (now <= m_CurrRunTime)
            return;
        m_CurrRunTime = now + m_Interval;
        var left = m_Loop - m_CurrLoop;
        // Before the call: a tick that throws counts too.
        if (m_Loop >= 1)
            m_CurrLoop++;
        try { m_OnUpdate?.Invoke(left); }
        finally
        {
            if (m_Loop >= 1 && left <= 1)
                Stop();
        }
    }
}
