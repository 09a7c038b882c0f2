using Engine.Objects;

namespace Engine.Content;

public enum AssetStatus { Pending, Succeeded, Failed }

/// <summary>
/// A request to the catalog. It may stay pending for many frames. It calls back once, on the main thread: at once where it has
/// already finished, and never after its release.
/// </summary>
public abstract class AssetHandle : IWaitable
{
    public AssetStatus Status => throw new NotImplementedException();

    /// <summary>Finished, well or not.</summary>
    public bool IsDone => Status != AssetStatus.Pending;

    /// <summary>From 0 to 1.</summary>
    public virtual float Progress => IsDone ? 1 : 0;

    public Exception? Exception => throw new NotImplementedException();

    /// <summary>False once the handle has been released.</summary>
    public bool IsValid => throw new NotImplementedException();

    public abstract object? UntypedResult { get; }

    public event Action<AssetHandle> Completed { add => throw new NotImplementedException(); remove => throw new NotImplementedException(); }

    /// <summary>Finishes the request before it returns, at the cost of a halting frame.</summary>
    public abstract void WaitForCompletion();
}

/// <summary>Where the address holds no asset of the type T, the request succeeds without a result.</summary>
public abstract class AssetHandle<T> : AssetHandle
{
    public T? Result => throw new NotImplementedException();

    public override object? UntypedResult => Result;
}
