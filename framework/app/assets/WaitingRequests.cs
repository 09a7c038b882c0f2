using Framework.Base;

namespace Framework.App;

/// <summary>The requests that wait for one load. The last that came is served first.</summary>
internal sealed class WaitingRequests
{
    private readonly List<Async> _waiting = new(4);

    public void Add(Async async) => _waiting.Add(async);

    /// <summary>Whether this was the last one.</summary>
    public bool Remove(Async async)
    {
        if (_waiting.Remove(async))
            return _waiting.Count == 0;
        Log.Error("Remove an Async which is not in this group");
        return false;
    }

    public void Fail(Exception exception)
    {
        foreach (var async in _waiting)
            async.Exception = exception;
        Complete();
    }

    public void Complete()
    {
        while (_waiting.Count > 0)
        {
            var async = _waiting[^1];
            _waiting.RemoveAt(_waiting.Count - 1);
            async.Completed();
        }
    }
}
