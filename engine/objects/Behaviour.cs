using System.Collections;
using Engine.Machine;

namespace Engine.Objects;

/// <summary>
/// A component with a life of its own. Its moments come in the order in which they stand here; an exception that leaves one is
/// logged and ends only that one. Where a whole tree becomes active, all its behaviours are created before the first is enabled.
/// Only a template's behaviours, and those of objects that were never active, have no moments at all.
/// </summary>
public abstract class Behaviour : Component
{
    private readonly BehaviourKind _kind;
    private bool _isEnabled = true;
    private bool _isStarted;

    protected Behaviour() => _kind = BehaviourKind.Of(GetType());

    /// <summary>Whether the behaviour itself is switched on.</summary>
    public bool Enabled
    {
        get => _isEnabled;
        set
        {
            _isEnabled = value;
            UpdateLive();
        }
    }

    public bool IsActiveAndEnabled => _isEnabled && !IsDestroyed && GameObject.IsActiveInHierarchy;

    internal bool WasCreated { get; private set; }

    /// <summary>Whether the behaviour is enabled now, together with its object.</summary>
    internal bool IsLive { get; private set; }

    /// <summary>The lists of the frame loop that hold this behaviour.</summary>
    internal Moments ListedMoments { get; set; }

    internal int FrameOrder => _kind.Order;

    /// <summary>The running coroutines in the order of their start.</summary>
    internal List<Coroutine>? RunningCoroutines { get; set; }

    /// <summary>Starts a coroutine that ends with this behaviour. Its first step runs at once.</summary>
    public Coroutine StartCoroutine(IEnumerator steps) => Coroutines.Start(this, steps);

    public void StopCoroutine(Coroutine coroutine) => coroutine.Stop();

    public void StopCoroutine(IEnumerator steps) => RunningCoroutines?.Find(coroutine => coroutine.Runs(steps))?.Stop();

    /// <summary>Called once, when the object is first active.</summary>
    protected virtual void OnCreated() { }

    protected virtual void OnEnabled() { }

    /// <summary>Called once, before the first frame in which the behaviour is enabled.</summary>
    protected virtual void OnStarted() { }

    protected virtual void OnFrame() { }

    protected virtual void OnFixedStep() { }

    protected virtual void OnLateFrame() { }

    protected virtual void OnDisabled() { }

    protected virtual void OnPaused(bool paused) { }

    protected virtual void OnQuit() { }

    /// <summary>Called after children have come, gone or changed their order.</summary>
    protected virtual void OnChildrenChanged() { }

    internal void RunCreated()
    {
        if (WasCreated || IsDestroyed || !GameObject.IsActiveInHierarchy)
            return;
        WasCreated = true;
        RunMoment(Moments.Created);
    }

    /// <summary>Enables or disables it where its switch, its object or its end ask for that.</summary>
    internal void UpdateLive()
    {
        var runs = _isEnabled && WasCreated && !IsDestroyed && GameObject.IsAwake;
        if (runs == IsLive)
            return;
        IsLive = runs;
        MarkTree();
        if (runs)
            FrameLoop.Add(this, _isStarted ? _kind.Overridden & ~Moments.Started : _kind.Overridden);
        RunMoment(runs ? Moments.Enabled : Moments.Disabled);
    }

    /// <summary>Lets canvases look anew at what they show.</summary>
    private protected virtual void MarkTree() => RectTransform.MarkTree(Transform);

    internal void NoticeChildren()
    {
        if (IsLive && (_kind.Overridden & Moments.ChildrenChanged) != 0)
            RunMoment(Moments.ChildrenChanged);
    }

    internal void RunMoment(Moments moment)
    {
        try
        {
            switch (moment)
            {
                case Moments.Frame: OnFrame(); break;
                case Moments.LateFrame: OnLateFrame(); break;
                case Moments.FixedStep: OnFixedStep(); break;
                case Moments.Created: OnCreated(); break;
                case Moments.Enabled: OnEnabled(); break;
                case Moments.Started:
                    _isStarted = true;
                    OnStarted();
                    break;
                case Moments.Disabled: OnDisabled(); break;
                case Moments.Paused: OnPaused(FrameLoop.IsPaused); break;
                case Moments.Quit: OnQuit(); break;
                case Moments.ChildrenChanged: OnChildrenChanged(); break;
            }
        }
        catch (Exception exception)
        {
            ConsoleLog.Exception(exception);
        }
    }
}
