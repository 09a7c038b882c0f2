using Engine.Objects;

namespace Framework.Base;

/// <summary>
/// The base of every operation; routines wait for one by yielding it. Whoever runs it sets the exception, if any, and then calls
/// <see cref="Completed"/>.
/// </summary>
public class Async : IAsync, IWaitable
{
    private OnAsyncCompleted? completedAction;
    private List<ListenerKV>? completedList;
    private bool bNeedSort;

    public Async() => AsyncMonitor.Regest(this);

    public object? State { get; set; }
    public Exception? Exception { get; set; }

    /// <summary>Whether the operation is over. One that can run again clears this; its listeners stay.</summary>
    public bool IsCompleted { get; protected set; }

    bool IWaitable.IsDone => IsCompleted;

    public IAsync On(OnAsyncCompleted? action)
    {
        if (IsCompleted)
            action?.Invoke(this);
        else
            completedAction += action;
        return this;
    }

    public IAsync On(IAsyncListener? listener, int order)
    {
        if (listener == null)
            return this;
        if (IsCompleted)
        {
            listener.OnAsyncCompleted(this);
            return this;
        }
        completedList ??= new(4);
        completedList.Add(new(listener, order));
        bNeedSort |= order != 0;
        return this;
    }

    public IAsync RemoveOn(OnAsyncCompleted? action)
    {
        completedAction -= action;
        return this;
    }

    public IAsync RemoveOn(IAsyncListener? listener)
    {
        var index = completedList?.FindIndex(entry => entry.Listener == listener) ?? -1;
        if (index >= 0)
            completedList!.RemoveAt(index);
        return this;
    }

    /// <summary>Completes the operation and calls its listeners. One that throws is logged and keeps none of the others waiting.</summary>
    public virtual void Completed()
    {
        if (IsCompleted)
        {
            Log.Error("Connot Completed Again!!");
            return;
        }
        AsyncMonitor.UnRegest(this);
        IsCompleted = true;

        if (bNeedSort && completedList!.Count > 1)
            completedList.Sort(default(ListenerKV));
        var next = 0;
        for (; next < completedList?.Count && completedList[next].Order < 0; next++)
            Notify(completedList[next].Listener);
        foreach (var action in Delegate.EnumerateInvocationList(completedAction))
        {
            try { action(this); }
            catch (Exception exception) { Log.Exception(exception); }
        }
        for (; next < completedList?.Count; next++)
            Notify(completedList[next].Listener);
    }

    private void Notify(IAsyncListener listener)
    {
        try { listener.OnAsyncCompleted(this); }
        catch (Exception exception) { Log.Exception(exception); }
    }

    private readonly record struct ListenerKV(IAsyncListener Listener, int Order) : IComparer<ListenerKV>
    {
        public int Compare(ListenerKV x, ListenerKV y) => x.Order.CompareTo(y.Order);
    }
}
