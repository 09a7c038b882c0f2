using System.Collections;
using Engine.Machine;

namespace Engine.Objects;

/// <summary>Something that a coroutine can wait for by yielding it.</summary>
public interface IWaitable
{
    bool IsDone { get; }
}

/// <summary>
/// Steps that are resumed once a frame. What a step yields decides when the next one runs: null in the next frame, another coroutine, its
/// bare steps or an <see cref="IWaitable"/> once that is done, the waits below at their time. A coroutine goes on while its host is
/// inactive, and ends with it.
/// </summary>
public sealed class Coroutine : IWaitable
{
    private readonly IEnumerator _steps;
    private IWaitable? _wait;
    private double _resumeTime;
    private int _resumeFrame;
    private bool _waitsForEndOfFrame;
    private bool _isStepping;

    /// <summary>A coroutine that was begun by yielding its steps. It ends with this one.</summary>
    private Coroutine? _inner;

    internal Coroutine(Behaviour host, IEnumerator steps) => (Host, _steps) = (host, steps);

    public bool IsDone { get; private set; }

    internal Behaviour Host { get; }

    internal bool Runs(IEnumerator steps) => _steps == steps;

    /// <summary>Runs the next step if its time has come.</summary>
    internal void Resume(bool endOfFrame)
    {
        if (IsDone || Host.IsDestroyed || endOfFrame != _waitsForEndOfFrame)
            return;
        if (GameTime.Frame < _resumeFrame || GameTime.Seconds < _resumeTime)
            return;
        try
        {
            if (_wait is { IsDone: false })
                return;
        }
        catch (Exception exception)
        {
            ConsoleLog.Exception(exception);
            Stop();
            return;
        }
        Step();
    }

    internal void Step()
    {
        _isStepping = true;
        try
        {
            if (_steps.MoveNext())
                WaitFor(_steps.Current);
            else
                End();
        }
        catch (Exception exception)
        {
            ConsoleLog.Exception(exception);
            End();
        }
        _isStepping = false;
        if (IsDone)
            Close();
    }

    internal void Stop()
    {
        if (IsDone)
            return;
        End();
        // Steps that stop themselves are closed when they return.
        if (!_isStepping)
            Close();
    }

    private void End()
    {
        IsDone = true;
        Host.RunningCoroutines!.Remove(this);
    }

    /// <summary>Runs the "finally" blocks around the step that it waits at.</summary>
    private void Close()
    {
        _inner?.Stop();
        try { (_steps as IDisposable)?.Dispose(); }
        catch (Exception exception) { ConsoleLog.Exception(exception); }
    }

    private void WaitFor(object? what)
    {
        if (IsDone)
            return;
        _wait = null;
        _inner = null;
        _resumeTime = 0;
        _waitsForEndOfFrame = false;
        _resumeFrame = GameTime.Frame + 1;
        switch (what)
        {
            case null:
                break;
            case WaitForSeconds wait:
                _resumeTime = GameTime.Seconds + wait.Seconds;
                break;
            case WaitForEndOfFrame:
                _waitsForEndOfFrame = true;
                _resumeFrame = Coroutines.IsEndOfFrame ? GameTime.Frame + 1 : GameTime.Frame;
                break;
            case IEnumerator steps:
                _inner = Coroutines.Start(Host, steps);
                WaitFor((IWaitable)_inner);
                break;
            case IWaitable wait:
                WaitFor(wait);
                break;
            default:
                throw new InvalidOperationException($"A coroutine can't wait for a {what.GetType()}.");
        }
    }

    /// <summary>Waits for something that may still end in this frame; then the next step runs in this frame too.</summary>
    private void WaitFor(IWaitable wait)
    {
        if (wait.IsDone)
            return;
        _wait = wait;
        _resumeFrame = GameTime.Frame;
    }
}

/// <summary>Waits in game time.</summary>
public sealed record WaitForSeconds(float Seconds);

/// <summary>Waits until this frame has been drawn.</summary>
public sealed class WaitForEndOfFrame
{
    public static readonly WaitForEndOfFrame Instance = new();
}

/// <summary>The coroutines that are under way, in the order of their start.</summary>
internal static class Coroutines
{
    private static readonly List<Coroutine> Running = [];

    public static bool IsEndOfFrame { get; private set; }

    public static Coroutine Start(Behaviour host, IEnumerator steps)
    {
        if (host.IsDestroyed)
            throw new InvalidOperationException($"{host} has been destroyed and can't start a coroutine.");
        var coroutine = new Coroutine(host, steps);
        (host.RunningCoroutines ??= []).Add(coroutine);
        Running.Add(coroutine);
        coroutine.Step();
        return coroutine;
    }

    public static void StopAll(Behaviour host)
    {
        while (host.RunningCoroutines is [var first, ..])
            first.Stop();
    }

    /// <summary>Runs the steps that are due. Those that wait for a coroutine which ends here follow at once.</summary>
    public static void Resume(bool endOfFrame = false)
    {
        IsEndOfFrame = endOfFrame;
        bool someEnded;
        do
        {
            someEnded = false;
            for (int i = 0, count = Running.Count; i < count; i++)
            {
                var coroutine = Running[i];
                var wasDone = coroutine.IsDone;
                coroutine.Resume(endOfFrame);
                someEnded |= coroutine.IsDone && !wasDone;
            }
        }
        while (someEnded);
        IsEndOfFrame = false;
        Running.RemoveAll(static coroutine => coroutine.IsDone);
    }
}
