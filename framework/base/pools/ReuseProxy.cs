namespace Framework.Base;

/// <summary>
/// One owner's share in a pool. What it gives back can be reused at once, and is settled with the pool when memory is cleaned up or
/// the owner goes; the owner then gives back all that it ever took.
/// </summary>
public class ReuseProxy<TRole, TKey, TParameter> : IReuseProxy<TRole, TKey, TParameter>
    where TRole : class, IReset where TKey : notnull
{
    private ReuseProxyGlobal<TRole, TKey, TParameter> global = null!;
    private ReferenceSet<TRole> references = null!;

    public void Initialize(ReuseProxyGlobal<TRole, TKey, TParameter> global)
    {
        this.global = global;
        references = new(512);
    }

    public virtual TRole? Get(TKey key, TParameter parameter)
    {
        var role = global.Get(key, parameter);
        if (role != null)
            references.Get(role, 1);
        return role;
    }

    /// <summary>Whether the owner has taken a role more often than he gave it back.</summary>
    public bool Holds(TRole role) => references.TryGet(role, out var item) && item.GetNum > item.RecycleNum;

    public virtual void Recycle(TRole? role) => GiveBack(role, Log.Warn);

    /// <summary>Gives a role back for good: where it was the last one taken, it is destroyed as soon as nobody else has it.</summary>
    public void Destroy(TRole role)
    {
        var item = GiveBack(role, Log.Error);
        if (item == null || item.RecycleNum < item.GetNum)
            return;
        references.Remove(role);
        global.Release(role, item.GetNum);
    }

    public void Destroy()
    {
        foreach (var (role, item) in references)
        {
            if (item.GetNum > 0)
                global.Release(role, item.GetNum);
        }
        references.Clear();
    }

    /// <summary>Settles with the pool what was given back.</summary>
    public void Release()
    {
        foreach (var (role, item) in references)
        {
            // More may have been given back than was taken: the rest belongs to other owners.
            var settled = Math.Min(item.RecycleNum, item.GetNum);
            item.RecycleNum = 0;
            if (settled == 0)
                continue;
            item.GetNum -= settled;
            // An owner may live as long as the program, and see roles of many fights.
            if (item.GetNum == 0)
                references.Remove(role);
            global.Release(role, settled);
        }
    }

    private ReferenceItem? GiveBack(TRole? role, Action<string, object?[]> report)
    {
        if (role == null || !references.TryGet(role, out var item))
        {
            Log.Error("不能释放不属于自己的资源");
            return null;
        }
        item.RecycleNum++;
        if (item.GetNum < item.RecycleNum)
        {
            report("Reuse Type={0} Key={1} 的释放次数大于引用数{2}>{3}",
                [role.GetType().Name, global.Factory.IdentifyKey(role), item.RecycleNum, item.GetNum]);
        }
        global.Recycle(role);
        return item;
    }
}

public static class ReuseProxyCreator
{
    private static readonly Dictionary<object, object> dictionary = [];

    /// <summary>Makes an owner's share in the one pool of this factory.</summary>
    public static ReuseProxy<TRole, TKey, TParameter> Create<TRole, TKey, TFactory, TParameter>()
        where TRole : class, IReset
        where TKey : notnull
        where TFactory : class, IReuseFactory<TRole, TKey, TParameter>, new()
    {
        var factory = Singleton<TFactory>.Instance;
        if (!dictionary.TryGetValue(factory, out var global))
            dictionary.Add(factory, global = new ReuseProxyGlobal<TRole, TKey, TParameter>(factory));
        var proxy = Instantiation.New<ReuseProxy<TRole, TKey, TParameter>>();
        proxy.Initialize((ReuseProxyGlobal<TRole, TKey, TParameter>)global);
        return proxy;
    }
}
