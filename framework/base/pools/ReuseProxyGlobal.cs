namespace Framework.Base;

/// <summary>
/// The one pool of a factory, which all owners share. It counts how often each role is taken and not yet released, and destroys
/// the role when nothing is left of that.
/// </summary>
public class ReuseProxyGlobal<TRole, TKey, TParameter>(IReuseFactory<TRole, TKey, TParameter> factory)
    where TRole : class, IReset where TKey : notnull
{
    private readonly ReuseWarehouse<TRole, TKey> warehouse = new();
    private readonly ReferenceSet<TRole> refrence = new(1024);

    /// <summary>The shared roles that are in use.</summary>
    private readonly Dictionary<TKey, TRole> dicShared = [];

    public IReuseFactory<TRole, TKey, TParameter> Factory { get; } = factory;

    public virtual TRole? Get(TKey key, TParameter expar)
    {
        if (!dicShared.TryGetValue(key, out var role))
        {
            role = warehouse.Get(key) ?? Factory.Create(key, expar);
            if (role == null)
                return null;
            if (role is ISharedAsset)
                dicShared.Add(key, role);
        }
        refrence.Get(role, 1);
        return role;
    }

    /// <summary>Lays a role aside for the next one who asks. It stays counted; a shared one stays out.</summary>
    public virtual void Recycle(TRole? role)
    {
        // One that isn't counted has been destroyed.
        if (role is not (null or ISharedAsset) && refrence.TryGet(role, out _))
            warehouse.Recycle(Factory.IdentifyKey(role), role);
    }

    public virtual void Release(TRole role, int refNum)
    {
        if (!refrence.TryGet(role, out var item))
        {
            Log.Error("RELEASE {0} ERROR CANNOT FIND REFERENCE IN GLOBAL", role);
            return;
        }
        item.GetNum -= refNum;
        if (item.GetNum > 0)
            return;
        refrence.Remove(role);
        var key = Factory.IdentifyKey(role);
        if (role is ISharedAsset)
        {
            dicShared.Remove(key);
            role.Reset();
        }
        // It lies there as often as it was given back, and nobody may get it any more.
        while (warehouse.Release(key, role)) { }
        // The owner has more roles to give back.
        try { Factory.Destroy(role); }
        catch (Exception exception) { Log.Exception(exception); }
    }
}
