namespace Framework.Base;

/// <summary>An operation that the language's <c>await</c> can wait for. What follows runs inside the operation's completion.</summary>
public class AsyncAwaitable<TAwaiter> : Async where TAwaiter : class, IAwaiter, new()
{
    private TAwaiter? awaiter;

    public TAwaiter GetAwaiter()
    {
        if (awaiter == null)
        {
            awaiter = new();
            if (IsCompleted)
                awaiter.Completed(this);
        }
        return awaiter;
    }

    public override void Completed()
    {
        base.Completed();
        awaiter?.Completed(this);
    }
}

public class Awaiter : IAwaiter
{
    private Action? _continuation;

    public bool IsCompleted { get; private set; }

    public void OnCompleted(Action? continuation)
    {
        if (IsCompleted)
            continuation?.Invoke();
        else
            _continuation += continuation;
    }

    public virtual void Completed(IAsync async)
    {
        if (IsCompleted)
            return;
        IsCompleted = true;
        _continuation?.Invoke();
    }

    /// <summary>Does nothing, since the operation's own exception says whether it failed.</summary>
    public void GetResult() { }
}

public class AwaiterResultable<TResult> : Awaiter, IAsyncResultable<TResult>
{
    private TResult? _Result;

    public override void Completed(IAsync result)
    {
        if (result is IAsyncResultable<TResult> resultable)
            _Result = resultable.GetResult();
        base.Completed(result);
    }

    public new TResult? GetResult() => _Result;
}
