namespace Framework.Base;

/// <summary>Hears of single records.</summary>
public interface IDataObserver<in T>
{
    bool CanNotify(T data);
    void NofityDATA(T data);
}

/// <summary>Hears that a set of records has changed.</summary>
public interface IDatasetObserver<TMgr> where TMgr : class
{
    void NotifySET(TMgr? dataMgr, DatasetChangeArgs<TMgr> args);
}

public record struct DatasetChangeArgs<T>(DatasetChangeType Type, int Extra = 0)
{
    public static implicit operator DatasetChangeArgs<T>(DatasetChangeType type) => new(type);
}

/// <summary>Registers whoever listens, for whatever it listens to.</summary>
public interface IAutoRegister
{
    /// <summary>With bNotifyImminently, an observer of the set hears of it at once.</summary>
    void AutoRegist(object observer, bool bNotifyImminently);
    void AutoUnRegist(object observer);
}

/// <summary>
/// Tells observers of changes, inside the change. Observers of single records hear in the order of their registration, observers of
/// the set in the opposite order and first. One that throws is logged. Each derived manager names itself as TMgr.
/// </summary>
public class ObservableDataManager<TKey, Tdata, TMgr> : DataManager<TKey, Tdata>, IAutoRegister
    where TKey : notnull where Tdata : IDataElement<TKey> where TMgr : class
{
    private readonly List<IDataObserver<Tdata>> dataObservers = new(64);
    private readonly List<IDatasetObserver<TMgr>> setObervers = new(32);

    public void AddElementObserver(IDataObserver<Tdata> observer) => dataObservers.Add(observer);

    public void RemoveElementObserver(IDataObserver<Tdata> observer) => dataObservers.Remove(observer);

    public void AddDatasetObserver(IDatasetObserver<TMgr> observer, bool bNotifyImminently)
    {
        setObervers.Add(observer);
        if (bNotifyImminently)
            observer.NotifySET(this as TMgr, DatasetChangeType.Extra);
    }

    public void RemoveDatasetObserver(IDatasetObserver<TMgr> observer) => setObervers.Remove(observer);

    public void ClearObservers()
    {
        dataObservers.Clear();
        setObervers.Clear();
    }

    public virtual void AutoRegist(object observer, bool bNotifyImminently)
    {
        if (observer is IDataObserver<Tdata> dataObserver)
            AddElementObserver(dataObserver);
        if (observer is IDatasetObserver<TMgr> setObserver)
            AddDatasetObserver(setObserver, bNotifyImminently);
    }

    public virtual void AutoUnRegist(object observer)
    {
        if (observer is IDataObserver<Tdata> dataObserver)
            RemoveElementObserver(dataObserver);
        if (observer is IDatasetObserver<TMgr> setObserver)
            RemoveDatasetObserver(setObserver);
    }

    protected override void Notify(int nType, bool bNotify)
    {
        if (!bNotify || setObervers.Count == 0)
            return;
        // Observers come and go while they are told: the new ones wait for the next change, and nobody hears of this one twice.
        var observers = ListPool<IDatasetObserver<TMgr>>.Get();
        observers.AddRange(setObervers);
        for (var i = observers.Count - 1; i >= 0; i--)
        {
            if (!setObervers.Contains(observers[i]))
                continue;
            try { observers[i].NotifySET(this as TMgr, (DatasetChangeType)nType); }
            catch (Exception exception) { Log.Exception(exception); }
        }
        ListPool<IDatasetObserver<TMgr>>.Recycle(observers);
    }

    /// <summary>An observer that removes itself makes the one behind it miss the change.</summary>
    protected override void Notify(Tdata data, bool bNotify)
    {
        if (!bNotify)
            return;
        for (var i = 0; i < dataObservers.Count; i++)
        {
            var observer = dataObservers[i];
            try
            {
                if (observer.CanNotify(data))
                    observer.NofityDATA(data);
            }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }
}
