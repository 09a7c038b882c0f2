using System.Collections;

namespace Framework.Base;

public interface IReuseWarehouse<TRole, in TKey> : IEnumerable<TRole>
{
    TRole? Get(TKey key);
    void Recycle(TKey key, TRole? role);
    bool Release(TKey key, TRole? role);
    void Clear();
}

/// <summary>Keeps idle roles by key. They are reset when they come in, and the last one in is the first out.</summary>
public class ReuseWarehouse<TRole, TKey> : IReuseWarehouse<TRole, TKey> where TRole : class, IReset where TKey : notnull
{
    private readonly Dictionary<TKey, List<TRole>> _pools = [];

    public TRole? Get(TKey key)
    {
        if (!_pools.TryGetValue(key, out var idle) || idle.Count == 0)
            return null;
        var role = idle[^1];
        idle.RemoveAt(idle.Count - 1);
        return role;
    }

    public void Recycle(TKey key, TRole? role)
    {
        if (role == null)
            return;
        if (!_pools.TryGetValue(key, out var idle))
            _pools.Add(key, idle = ListPool<TRole>.Get());
        role.Reset();
        idle.Add(role);
    }

    /// <summary>Removes a certain role, if it is idle here.</summary>
    public bool Release(TKey key, TRole? role)
    {
        if (role == null || !_pools.TryGetValue(key, out var idle))
            return false;
        var found = idle.Remove(role);
        if (idle.Count == 0)
        {
            _pools.Remove(key);
            ListPool<TRole>.Recycle(idle);
        }
        return found;
    }

    /// <summary>Forgets the idle roles. Whoever wants them destroyed does it before.</summary>
    public void Clear()
    {
        foreach (var idle in _pools.Values)
            ListPool<TRole>.Recycle(idle);
        _pools.Clear();
    }

    public IEnumerator<TRole> GetEnumerator()
    {
        foreach (var idle in _pools.Values)
        {
            foreach (var role in idle)
                yield return role;
        }
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
