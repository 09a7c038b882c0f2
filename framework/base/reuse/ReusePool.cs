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

    /// <summary>Destroys all idle roles.</summary>
    public void Release()
    {
        foreach (var role in _warehouse)
        {
            try { _factory.Destroy(role); }
            catch (Exception exception) { Log.Exception(exception); }
        }
        _warehouse.Clear();
    }

    public void Destroy() => Release();
}
