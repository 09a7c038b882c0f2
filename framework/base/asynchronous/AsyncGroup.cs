namespace Framework.Base;

/// <summary>
/// Joins operations into one. Add them, then call <see cref="End"/>; where nothing was added, <see cref="Destroy"/>.
/// One that had completed before it was added doesn't count, and a failure of it is only logged.
/// </summary>
public class AsyncGroup<TAwaiter> : AsyncAwaitable<TAwaiter>, IAsyncGroup, IAsyncCancelable, IDestroyable, IAsyncListener, IReset
    where TAwaiter : class, IAwaiter, new()
{
    /// <summary>The order of the group's listener: after all plain ones, so that the member's owner knows first.</summary>
    private const int ListenerOrder = 100;

    private HashSet<IAsync>? elements;
    private bool bEnded;

    /// <summary>Whether the group never had a member to wait for.</summary>
    public bool Empty { get; private set; } = true;

    public void AddAsync(IAsync ele)
    {
        if (ele.IsCompleted)
        {
            if (ele.Exception != null)
                AsyncGroupException.Report(ele.Exception, $"{State ?? this} joined what had already failed.");
            return;
        }
        Empty = false;
        elements ??= [];
        if (elements.Add(ele))
            ele.On(this, ListenerOrder);
    }

    public void RemoveAsync(IAsync ele)
    {
        if (elements?.Remove(ele) == true)
            ele.RemoveOn(this);
    }

    /// <summary>Says that no more members are expected. Later ones still count until the group has completed.</summary>
    public void End()
    {
        if (bEnded)
            return;
        bEnded = true;
        Check();
    }

    public void Destroy()
    {
        if (Empty)
            Completed();
    }

    public void OnAsyncCompleted(IAsync aAsync)
    {
        // An operation that runs again still calls the groups of its former runs.
        if (elements?.Remove(aAsync) != true)
            return;
        // What somebody gave up is not missing.
        if (aAsync.Exception is not (null or AsyncCanelException))
        {
            if (Exception is not AsyncGroupException failures)
                Exception = failures = new();
            failures.AddException(aAsync.Exception);
        }
        Check();
    }

    public void CancelAsync() => throw new NotImplementedException();

    public void Reset() => throw new NotImplementedException();

    private void Check()
    {
        if (bEnded && elements is not { Count: > 0 })
            Completed();
    }
}

public class AsyncGroup : AsyncGroup<Awaiter>;

/// <summary>The failures of a group's members, in the order in which they completed.</summary>
public class AsyncGroupException : Exception
{
    public readonly List<Exception> elementExceptions = [];

    /// <summary>Whether the causes are in the log.</summary>
    internal bool IsReported { get; set; }

    public void AddException(Exception exception) => elementExceptions.Add(exception);

    /// <summary>
    /// Logs each cause once, below the given headline. A group's failures travel up through the groups that joined it;
    /// only the first that reports them, which is nearest to the cause, writes them.
    /// </summary>
    internal static void Report(Exception failure, string headline)
    {
        if (failure is AsyncCanelException)
            return;
        if (failure is not AsyncGroupException group)
        {
            Log.Exception(new Exception(headline, failure));
            return;
        }
        if (group.IsReported)
            return;
        group.IsReported = true;
        foreach (var cause in group.elementExceptions)
            Report(cause, headline);
    }
}
