using System.Collections;

namespace Framework.Base;

public class ReferenceItem
{
    public int GetNum;

    /// <summary>How many were given back but not yet settled with the pool.</summary>
    public int RecycleNum;
}

/// <summary>Counts how often each role was taken.</summary>
public class ReferenceSet<T>(int capacity) : IEnumerable<KeyValuePair<T, ReferenceItem>> where T : class
{
    private readonly Dictionary<T, ReferenceItem> _dictionary = new(capacity);

    /// <summary>Returns how often the role has been taken by now.</summary>
    public int Get(T id, int count)
    {
        if (!_dictionary.TryGetValue(id, out var item))
            _dictionary.Add(id, item = new());
        return item.GetNum += count;
    }

    public bool TryGet(T id, out ReferenceItem item) => _dictionary.TryGetValue(id, out item!);

    public void Remove(T id) => _dictionary.Remove(id);

    public void Clear() => _dictionary.Clear();

    public IEnumerator<KeyValuePair<T, ReferenceItem>> GetEnumerator() => _dictionary.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
