namespace Framework.Base;

/// <summary>
/// Keeps one object running while it is active, loaded and its parent runs. A hook that throws is logged and stops nobody else.
/// </summary>
public class Runner(IRunnable ctx)
{
    private readonly IRunnable context = ctx;
    private bool _Active = true;

    public bool Active
    {
        set
        {
            if (_Active == value)
                return;
            _Active = value;
            Restore();
        }
    }

    public bool Started { get; private set; }

    /// <summary>Whether its last start threw. It runs all the same, unless whoever holds it stops it.</summary>
    public bool HasFailed { get; private set; }

    /// <summary>Starts or stops the object if the rule asks for it now. An unload alone doesn't stop it.</summary>
    public void Restore()
    {
        if (Started)
        {
            if (!_Active || !IsParentStarted())
                Stop();
        }
        else if (_Active && IsParentStarted() && LoadableHelper.IsLoaded(context as ILoadable))
            Start();
    }

    /// <summary>Starts the object. It is ticked only after everything that started below it.</summary>
    public void Start()
    {
        Started = true;
        HasFailed = false;
        try { context.OnStart(); }
        catch (Exception exception)
        {
            HasFailed = true;
            Log.Exception(exception);
        }
        // It may have been stopped by what it started.
        if (Started)
            DriverHelper.Register(context);
    }

    public void Stop()
    {
        DriverHelper.UnRegister(context);
        Started = false;
        try { context.OnEnd(); }
        catch (Exception exception)
        {
            Log.Exception(exception);
            // It may have thrown before it stopped them.
            (context as RunnableNode)?.RestoreComponents();
        }
    }

    private bool IsParentStarted() => context is IRootNode || context is IComponent { Context.runner.Started: true };
}

public static class RunnableHelper
{
    public static void Restore(IRunnable? runnable) => runnable?.runner.Restore();

    public static void SetActive(IRunnable? runnable, bool value)
    {
        if (runnable != null)
            runnable.runner.Active = value;
    }

    public static bool IsStarted(IRunnable? runnable) => runnable?.runner.Started == true;
}
