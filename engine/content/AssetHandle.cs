using Engine.Machine;
using Engine.Objects;

namespace Engine.Content;

public enum AssetStatus { Pending, Succeeded, Failed }

/// <summary>
/// A request to the catalog. It may stay pending for many frames. It calls back once, on the main thread: at once where it has
/// already finished, and never after its release.
/// </summary>
public abstract class AssetHandle : IWaitable
{
    private Action<AssetHandle>? _completed;

    public AssetStatus Status { get; private set; }

    /// <summary>Whether the request has finished, successfully or not.</summary>
    public bool IsDone => Status != AssetStatus.Pending;

    /// <summary>The progress from 0 to 1.</summary>
    public float Progress => IsDone ? 1 : 0;

    public Exception? Exception { get; private set; }

    /// <summary>False once the handle has been released.</summary>
    public bool IsValid { get; private set; } = true;

    public abstract object? UntypedResult { get; }

    /// <summary>What the catalog does to finish the request now.</summary>
    public Action? CompleteNow { get; init; }

    public event Action<AssetHandle> Completed
    {
        add
        {
            if (!IsValid)
                return;
            if (IsDone)
                value(this);
            else
                _completed += value;
        }
        remove => _completed -= value;
    }

    /// <summary>Blocks until the request has finished. The frame stalls for as long.</summary>
    public void WaitForCompletion()
    {
        if (!IsDone)
            CompleteNow?.Invoke();
    }

    /// <summary>Lets the request fail. Only the catalog calls it.</summary>
    public void Fail(Exception cause)
    {
        if (IsDone)
            return;
        Exception = cause;
        Finish(AssetStatus.Failed);
    }

    /// <summary>Marks the request as released, so that nobody is called back. Only the catalog calls it.</summary>
    public void MarkReleased()
    {
        IsValid = false;
        _completed = null;
    }

    private protected void Finish(AssetStatus status)
    {
        Status = status;
        var listeners = _completed;
        _completed = null;
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            // A listener may release the request.
            if (!IsValid)
                return;
            try { listener(this); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }
}

/// <summary>A request for an asset of the type T. Where the address holds none, it succeeds without a result.</summary>
public sealed class AssetHandle<T> : AssetHandle
{
    public T? Result { get; private set; }

    public override object? UntypedResult => Result;

    /// <summary>Completes the request. Only the catalog calls it.</summary>
    public void Succeed(T? result)
    {
        if (IsDone)
            return;
        Result = result;
        Finish(AssetStatus.Succeeded);
    }
}
