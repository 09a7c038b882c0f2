using Framework.Base;

namespace Framework.Assets;

/// <summary>The requests that wait for one load. The last that came is served first.</summary>
internal sealed class WaitingRequests
{
    private readonly List<Async> _waiting = new(4);

    public void Add(Async async) => _waiting.Add(async);

    /// <summary>Removes a request and returns whether it was the last one.</summary>
    public bool Remove(Async async)
    {
        if (_waiting.Remove(async))
            return _waiting.Count == 0;
        Log.Error("Remove an Async which is not in this group");
        return false;
    }

    /// <summary>Completes all requests. Those that are added meanwhile wait for the next load.</summary>
    public void Complete(Exception? exception = null)
    {
        var served = _waiting.ToArray();
        for (var i = served.Length - 1; i >= 0; i--)
        {
            // One that was served before it may have given it up.
            if (!_waiting.Remove(served[i]))
                continue;
            served[i].Exception = exception;
            served[i].Completed();
        }
    }
}
