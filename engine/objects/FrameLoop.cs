using System.Collections.Concurrent;
using System.Diagnostics;
using Engine.Machine;

namespace Engine.Objects;

/// <summary>
/// One frame, always in this order: input and finished requests, frame callbacks, due fixed steps, routines, late callbacks,
/// layout, before canvases render, deferred destruction, drawing, end of frame.
/// </summary>
public static class FrameLoop
{
    private static readonly ConcurrentQueue<Action> Posted = new();
    private static readonly AutoResetEvent HasNews = new(false);
    private static readonly List<Behaviour> Starting = [];
    private static readonly MomentList Frames = new(Moments.Frame);
    private static readonly MomentList FixedSteps = new(Moments.FixedStep);
    private static readonly MomentList LateFrames = new(Moments.LateFrame);
    private static bool _isRunning;

    /// <summary>Input devices and finished requests hand in here what they have for this frame.</summary>
    public static event Action? Began;

    /// <summary>Called after all late callbacks, to compute the layouts that have changed.</summary>
    public static event Action? Layout;

    public static event Action? BeforeCanvasesRender;

    /// <summary>Called after deferred destruction, so that the canvases take in what has changed.</summary>
    internal static event Action? CanvasesRender;

    public static event Action? Draw;

    public static event Action? Ended;

    public static bool IsPaused { get; private set; }

    /// <summary>Runs one frame that lasts as long as the clock says, and at most a third of a second.</summary>
    public static void Run()
    {
        if (_isRunning)
            throw new InvalidOperationException("A frame can't run inside another.");
        _isRunning = true;
        try { RunParts(); }
        finally { _isRunning = false; }
    }

    /// <summary>Tells every behaviour. While paused, game time stands still.</summary>
    public static void SetPaused(bool paused)
    {
        if (paused == IsPaused)
            return;
        IsPaused = paused;
        TellAll(Moments.Paused);
    }

    /// <summary>Tells every behaviour that the program ends.</summary>
    public static void Quit() => TellAll(Moments.Quit);

    /// <summary>Runs an action on the main thread, at the latest at the start of the next frame. May be called from any thread.</summary>
    public static void Post(Action action)
    {
        Posted.Enqueue(action);
        HasNews.Set();
    }

    /// <summary>
    /// Waits for the next frame and runs what is posted meanwhile. Assets that need each other, a long row of them, would else take a frame
    /// each.
    /// </summary>
    public static void WaitFor(TimeSpan time)
    {
        var start = Stopwatch.GetTimestamp();
        while (time - Stopwatch.GetElapsedTime(start) is { TotalMilliseconds: >= 1 } left)
        {
            if (Posted.TryDequeue(out var action))
                Raise(action);
            else
                HasNews.WaitOne(left);
        }
    }

    internal static void Add(Behaviour behaviour, Moments moments)
    {
        if ((moments & ~behaviour.ListedMoments & Moments.Started) != 0)
        {
            behaviour.ListedMoments |= Moments.Started;
            Starting.Add(behaviour);
        }
        if ((moments & Moments.Frame) != 0)
            Frames.Add(behaviour);
        if ((moments & Moments.FixedStep) != 0)
            FixedSteps.Add(behaviour);
        if ((moments & Moments.LateFrame) != 0)
            LateFrames.Add(behaviour);
    }

    private static void RunParts()
    {
        GameTime.BeginFrame(IsPaused);
        RunPosted();
        Raise(Began);
        Start();
        Frames.Run();
        while (GameTime.TakeFixedStep())
        {
            Start();
            FixedSteps.Run();
        }
        Coroutines.Resume();
        Start();
        LateFrames.Run();
        Raise(Layout);
        Raise(BeforeCanvasesRender);
        Lifetime.BuryCondemned();
        Raise(CanvasesRender);
        Raise(Draw);
        Coroutines.Resume(endOfFrame: true);
        Raise(Ended);
    }

    /// <summary>Starts what has been enabled since the last time, and what that enables.</summary>
    private static void Start()
    {
        for (var i = 0; i < Starting.Count; i++)
        {
            var behaviour = Starting[i];
            behaviour.ListedMoments &= ~Moments.Started;
            if (behaviour is { IsLive: true, IsDestroyed: false })
                behaviour.RunMoment(Moments.Started);
        }
        Starting.Clear();
    }

    private static void TellAll(Moments moment)
    {
        var behaviours = new List<Behaviour>();
        foreach (var scene in Scenes.Loaded)
        {
            foreach (var root in scene.Roots)
                root.GetComponentsInChildren(behaviours);
        }
        foreach (var behaviour in behaviours)
        {
            if (behaviour is { IsLive: true, IsDestroyed: false })
                behaviour.RunMoment(moment);
        }
    }

    /// <summary>Runs the posted actions. What these post themselves waits for the next frame.</summary>
    private static void RunPosted()
    {
        for (var left = Posted.Count; left > 0 && Posted.TryDequeue(out var action); left--)
            Raise(action);
    }

    /// <summary>A listener that throws ends only itself.</summary>
    private static void Raise(Action? moment)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(moment))
        {
            try { listener(); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }
}
