namespace Framework.Base;

/// <summary>Polls the pending operations that have to look for their end themselves.</summary>
public static class AsyncMonitor
{
    private static readonly List<IAsyncChecker> _Checkers = new(128);

    public static void Regest(Async async)
    {
        if (async is IAsyncChecker checker)
            _Checkers.Add(checker);
    }

    public static void UnRegest(Async async)
    {
        if (async is IAsyncChecker checker)
            _Checkers.Remove(checker);
    }

    /// <summary>Polls all pending operations, once a frame. An operation behind one that completes waits for the next frame.</summary>
    public static void Update()
    {
        for (var i = 0; i < _Checkers.Count; i++)
        {
            try { _Checkers[i].UpdateAsync(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }
}
