using Framework.Base;

namespace Framework.World;

/// <summary>Raises events among the parts of a node, by keys that they agree on.</summary>
public class CommonEvent : RunnableComponent, IDestroyable, IDisposable
{
    private readonly Dictionary<ushort, List<Action<object?>>> dic = [];

    /// <summary>Adds a handler. One that is added twice is called twice.</summary>
    public void AddEventListener(ushort key, Action<object?> handler)
    {
        if (!dic.TryGetValue(key, out var handlers))
            dic.Add(key, handlers = []);
        handlers.Add(handler);
    }

    public void RemoveEventListener(ushort key, Action<object?> handler)
    {
        if (dic.TryGetValue(key, out var handlers) && handlers.Remove(handler) && handlers.Count == 0)
            dic.Remove(key);
    }

    /// <summary>Calls the handlers of a key. If one is removed meanwhile, the next one may miss this call.</summary>
    public void Dispatch(ushort key, object? user = null)
    {
        if (!dic.TryGetValue(key, out var handlers))
            return;
        var count = handlers.Count;
        for (var i = 0; i < count && i < handlers.Count; i++)
            handlers[i](user);
    }

    public void Destroy() => dic.Clear();

    public void Dispose()
    {
        Destroy();
        GC.SuppressFinalize(this);
    }
}
