namespace Framework.Base;

/// <summary>A pool for a single user. Roles that are out are not tracked.</summary>
public class ReusePool<TRole, TKey, TParameter>(IReuseFactory<TRole, TKey, TParameter> factory) : IReuseProxy<TRole, TKey, TParameter>
    where TRole : class, IReset where TKey : notnull
{
    private readonly IReuseFactory<TRole, TKey, TParameter> _factory = factory;
    private readonly ReuseWarehouse<TRole, TKey> _warehouse = new();

    public TRole? Get(TKey key, TParameter parameter) => _warehouse.Get(key) ?? _factory.Create(key, parameter);

    public void Recycle(TRole? role)
    {
        if (role != null)
            _warehouse.Recycle(_factory.IdentifyKey(role), role);
    }

    /// <summary>Destroys a role that is idle.</summary>
    public void Destroy(TRole role)
    {
        if (_warehouse.Release(_factory.IdentifyKey(role), role))
            _factory.Destroy(role);
    }

    /// <summary>Destroys all idle roles, and those that come back from them.</summary>
    public void Release()
    {
        // One that gives itself back while it goes is not destroyed again.
        var gone = new HashSet<TRole>(ReferenceEqualityComparer.Instance);
        while (_warehouse.ToArray() is { Length: > 0 } idle)
        {
            _warehouse.Clear();
            foreach (var role in idle.Where(gone.Add))
            {
                try { _factory.Destroy(role); }
                catch (Exception exception) { Log.Exception(exception); }
            }
        }
    }

    public void Destroy() => Release();
}
