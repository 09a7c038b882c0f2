/*
 * Keeps one combined delegate per channel name in a static table that all callers share. The typed
 * overloads for adding and removing pass their listener to Add or the private OnListenerRemoving,
 * which throw if its type differs from the one held. Broadcast looks the delegate up by the type
 * that its own arguments imply and invokes it. The first listener thus settles a channel's
 * delegate type, until the last one leaves.
 */
namespace Orvek.UIControls;

public delegate void CallBack();
public delegate void CallBack<in T>(T arg);
public delegate void CallBack<in T, in X>(T arg1, X arg2);
public delegate void CallBack<in T, in X, in Y>(T arg1, X arg2, Y arg3);
public delegate void CallBack<in T, in X, in Y, in Z>(T arg1, X arg2, Y arg3, Z arg4);
public delegate void CallBack<in T, in X, in Y, in Z, in W>(T arg1, X arg2, Y arg3, Z arg4, W arg5);
/// <summary>
/// Has the shape of the two-argument CallBack but is a type of its own, so the two can't share a
/// channel.
/// </summary>
public delegate void ExtendCallBack<in TKey, in TData>(TKey key, TData data);

/// <summary>
/// Named channels through which screens, managers and the start tell each other what happened. All listeners of a channel take the
/// same arguments; whoever comes or goes during a broadcast is heard from the next one on.
/// </summary>
public static class UIEventSystemExtend
{
    /// <summary>
    /// Names are compared ordinally, so case matters.
    /// </summary>
    private static readonly Dictionary<string, Delegate> m_EventTab = new(StringComparer.Ordinal);

    public static void AddListener(string channel, CallBack listener) => OnListenerAdding(channel, listener);
    public static void AddListener<T>(string channel, CallBack<T> listener) => OnListenerAdding(channel, listener);
    public static void AddListener<T, X>(string channel, CallBack<T, X> listener) => OnListenerAdding(channel, listener);
    public static void AddListener<T, X, Y>(string channel, CallBack<T, X, Y> listener) => OnListenerAdding(channel, listener);
    public static void AddListener<T, X, Y, Z>(string channel, CallBack<T, X, Y, Z> listener) => OnListenerAdding(channel, listener);
    public static void AddListener<T, X, Y, Z, W>(string channel, CallBack<T, X, Y, Z, W> listener) => OnListenerAdding(channel, listener);

    public static void RemoveListener(string channel, CallBack listener) => OnListenerRemoving(channel, listener);
    public static void RemoveListener<T>(string channel, CallBack<T> listener) => OnListenerRemoving(channel, listener);
    public static void RemoveListener<T, X>(string channel, CallBack<T, X> listener) => OnListenerRemoving(channel, listener);
    public static void RemoveListener<T, X, Y>(string channel, CallBack<T, X, Y> listener) => OnListenerRemoving(channel, listener);
    public static void RemoveListener<T, X, Y, Z>(string channel, CallBack<T, X, Y, Z> listener) => OnListenerRemoving(channel, listener);
    public static void RemoveListener<T, X, Y, Z, W>(string channel, CallBack<T, X, Y, Z, W> listener) =>
        OnListenerRemoving(channel, listener);

    /// <summary>
    /// Without listeners a broadcast does nothing. Listeners run in the order they were added, and
    /// an exception from one keeps the later ones from running.
    /// </summary>
    public static void Broadcast(string channel) => Find<CallBack>(channel)?.Invoke();
    public static void Broadcast<T>(string channel, T arg) => Find<CallBack<T>>(channel)?.Invoke(arg);

    /// <summary>
    /// Two arguments fit either delegate type. CallBack is tried with a plain type test, because
    /// Find would throw on a channel that holds an ExtendCallBack.
    /// </summary>
    public static void Broadcast<TKey, TData>(string channel, TKey key, TData data)
    {
        if (m_EventTab.GetValueOrDefault(channel) is CallBack<TKey, TData> pair)
            pair(key, data);
        else
            Find<ExtendCallBack<TKey, TData>>(channel)?.Invoke(key, data);
    }

    public static void Broadcast<T, X, Y>(string channel, T arg1, X arg2, Y arg3) =>
        Find<CallBack<T, X, Y>>(channel)?.Invoke(arg1, arg2, arg3);

    public static void Broadcast<T, X, Y, Z>(string channel, T arg1, X arg2, Y arg3, Z arg4) =>
        Find<CallBack<T, X, Y, Z>>(channel)?.Invoke(arg1, arg2, arg3, arg4);

    public static void Broadcast<T, X, Y, Z, W>(string channel, T arg1, X arg2, Y arg3, Z arg4, W arg5) =>
        Find<CallBack<T, X, Y, Z, W>>(channel)?.Invoke(arg1, arg2, arg3, arg4, arg5);

    /// <summary>Registers a listener that gets an item's key with its data.</summary>
    public static void OnListenerAdding<TKey, TData>(string item, ExtendCallBack<TKey, TData> listener) =>
        Add("Item:" + item, item, listener);

    /// <summary>
    /// The cast selects the private overload; without it this method would call itself endlessly.
    /// </summary>
    public static void OnListenerRemoving<TKey, TData>(string item, ExtendCallBack<TKey, TData> listener) =>
        OnListenerRemoving(item, (Delegate)listener);

    /// <summary>
    /// The prefix only goes into the error text; the table's key is the bare channel, as it is for
    /// items.
    /// </summary>
    private static void OnListenerAdding(string channel, Delegate listener) => Add("事件" + channel, channel, listener);

    private static void Add(string name, string channel, Delegate listener)
    {
        var held = m_EventTab.GetValueOrDefault(channel);
        // Checked first because Delegate.Combine would itself throw on unequal types, without
        // naming the channel.
        if (held != null && held.GetType() != listener.GetType())
            throw new Exception($"尝试为{name}添加不同的委托类型，当前事件所对应的委托类型为{held.GetType()}，要添加的委托类型为{listener.GetType()}");
        // Combine makes a new delegate, so a broadcast under way goes on with the old one. A
        // listener added twice is called twice.
        m_EventTab[channel] = Delegate.Combine(held, listener);
    }

    private static void OnListenerRemoving(string channel, Delegate listener)
    {
        // Removing a sole listener a second time throws here, since its channel went with it.
        if (!m_EventTab.TryGetValue(channel, out var held))
            throw new Exception($"移出监听错误：事件{channel}不存在");
        if (held.GetType() != listener.GetType())
            throw new Exception($"移出监听错误：尝试为事件{channel}移除不同类型的委托，当前委托类型为{held.GetType()}，要移除的委托类型为{listener.GetType()}");
        // Takes out the last occurrence only, so a listener added twice must be removed twice. One
        // that isn't registered leaves the others as they are.
        if (Delegate.Remove(held, listener) is { } left)
            m_EventTab[channel] = left;
        else
            m_EventTab.Remove(channel);
    }

    private static TCallBack? Find<TCallBack>(string channel) where TCallBack : Delegate
    {
        if (!m_EventTab.TryGetValue(channel, out var held))
            return null;
        // The delegates' parameters are contravariant: a CallBack<object> answers a broadcast of a
        // string, but a CallBack<long> doesn't answer one of an int, which throws.
        return held as TCallBack ?? throw new Exception($"广播错误：事件{channel}对应委托具有不同的类型");
    }
}
