namespace Framework.Base;

public interface IDataElement<out TKey>
{
    TKey Key { get; }
}

public interface IDataFilter<in Tdata>
{
    bool Pass(Tdata data);
}

/// <summary>Compares two records: below 0 if a comes first, above 0 if b does.</summary>
public interface IDatacompare<in Tdata>
{
    int Compare(Tdata a, Tdata b);
}

/// <summary>Sorts by the first comparer that tells two records apart.</summary>
public class DatacompareSequence<Tdata>(IDatacompare<Tdata>[]? compares) : IDatacompare<Tdata>
{
    private readonly List<IDatacompare<Tdata>> compareSequence = [.. compares ?? []];

    public int Compare(Tdata a, Tdata b)
    {
        foreach (var compare in compareSequence)
        {
            var result = compare.Compare(a, b);
            if (result != 0)
                return result;
        }
        return 0;
    }
}

/// <summary>What happened to a set of records. The framework itself sends Delete, Add, Renew and Extra; the rest is free.</summary>
public enum DatasetChangeType
{
    Delete = -1,
    Update = 0,
    Add = 1,
    Renew = 2,
    SingletonUpdate = 3,
    /// <summary>No change: sent once to an observer that asks for the set as soon as it is registered.</summary>
    Extra = 10,
    InitializedListener = 11,
}

public interface IDataManager;

public interface IDataManager<TKey, Tdata> : IDataManager;

/// <summary>
/// Keeps records by key and is found by its type up the tree. Queries walk the records in the order in which they came; one that
/// comes after a removal takes the freed place.
/// </summary>
public class DataManager<TKey, Tdata> : FullyComponent, IDataManager<TKey, Tdata>
    where TKey : notnull where Tdata : IDataElement<TKey>
{
    private readonly Dictionary<TKey, Tdata> datas = new(128);

    public int Count => datas.Count;

    /// <summary>The record of this key; null if there is none.</summary>
    public Tdata? this[TKey key] => datas.GetValueOrDefault(key);

    public Tdata? Find(IDataFilter<Tdata> filter)
    {
        foreach (var data in datas.Values)
        {
            if (filter.Pass(data))
                return data;
        }
        return default;
    }

    public int FindNum(IDataFilter<Tdata> filter)
    {
        var count = 0;
        foreach (var data in datas.Values)
        {
            if (filter.Pass(data))
                count++;
        }
        return count;
    }

    public bool Have(IDataFilter<Tdata> filter) => FindNum(filter) > 0;

    public bool Have(TKey key) => datas.ContainsKey(key);

    /// <summary>A new list of all records.</summary>
    public List<Tdata> GetAll() => [.. datas.Values];

    /// <summary>Fills the caller's list with the records that pass, sorted if a comparer is given.</summary>
    public void Select(IDataFilter<Tdata>? filter, IDatacompare<Tdata>? compare, List<Tdata>? lsRet)
    {
        if (lsRet == null)
            return;
        lsRet.Clear();
        foreach (var data in datas.Values)
        {
            if (filter == null || filter.Pass(data))
                lsRet.Add(data);
        }
        if (compare != null && lsRet.Count > 1)
            lsRet.Sort(compare.Compare);
    }

    /// <summary>Adds a record, or puts it in the place of the one with its key.</summary>
    public virtual void Update(Tdata data, bool notify)
    {
        var key = data.Key;
        if (datas.TryAdd(key, data))
            Notify((int)DatasetChangeType.Add, notify);
        else
            datas[key] = data;
        Notify(data, notify);
    }

    public virtual void Delete(TKey key, bool notify)
    {
        datas.Remove(key);
        Notify((int)DatasetChangeType.Delete, notify);
    }

    public virtual void Clear(bool notify)
    {
        datas.Clear();
        Notify((int)DatasetChangeType.Renew, notify);
    }

    /// <summary>Called after the set of records has changed; nType is a <see cref="DatasetChangeType"/>.</summary>
    protected virtual void Notify(int nType, bool bNotify) { }

    /// <summary>Called after a record was added or changed.</summary>
    protected virtual void Notify(Tdata data, bool bNotify) { }
}
