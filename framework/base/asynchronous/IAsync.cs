using System.Runtime.CompilerServices;

namespace Framework.Base;

public delegate void OnAsyncCompleted(IAsync aAsync);

/// <summary>Something that is going on and completes exactly once. Who listens later than that is called at once.</summary>
public interface IAsync
{
    bool IsCompleted { get; }

    /// <summary>Any object that whoever runs the operation wants to keep with it.</summary>
    object? State { get; set; }

    /// <summary>Why the operation failed; null if it did not.</summary>
    Exception? Exception { get; }

    IAsync On(OnAsyncCompleted? action);

    /// <summary>Listeners with an order below 0 are called before the plain ones, all others after them.</summary>
    IAsync On(IAsyncListener? listener, int order);

    IAsync RemoveOn(OnAsyncCompleted? action);
    IAsync RemoveOn(IAsyncListener? listener);
}

public interface IAsyncListener
{
    void OnAsyncCompleted(IAsync aAsync);
}

/// <summary>An operation that others join: it lasts until all of them have completed.</summary>
public interface IAsyncGroup : IAsync
{
    void AddAsync(IAsync ele);
    void RemoveAsync(IAsync ele);
}

/// <summary>An operation that looks at the outside world once a frame, from its construction until it completes.</summary>
public interface IAsyncChecker
{
    void UpdateAsync();
}

public interface IAsyncCancelable
{
    void CancelAsync();
}

/// <summary>The operation was given up: nothing went wrong.</summary>
public class AsyncCanelException() : Exception("Async Canceled");

public interface IAsyncResultable<out TResult>
{
    TResult? GetResult();
}

/// <summary>Lets <c>await</c> suspend a method until an operation completes.</summary>
public interface IAwaiter : INotifyCompletion
{
    void Completed(IAsync result);
}
