using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>Lends assets and takes them back.</summary>
public interface IResMgr
{
    ResAsync<T> GetResAsync<T>(string path) where T : EngineObject;
    ResAsync<T> GetResAsync<T>(AssetReference<T> reference) where T : EngineObject;

    /// <summary>Takes an object back. Null and destroyed objects are ignored; one that no front end handed out is an error.</summary>
    void RecycleRes(EngineObject? thing);

    /// <summary>Gives a request up, at whatever stage it is.</summary>
    void StopAsync(IResAsync? async);
}

/// <summary>A front end that parks what comes back, loaded and ready for the next request, whoever makes it.</summary>
public class ResProxy : IResMgr, IDestroyable
{
    private readonly ReuseProxy<IAssetAgent, string, Type> proxy = ReuseProxyCreator.Create<IAssetAgent, string, ResRoleFactory, Type>();

    /// <summary>The requests that have not completed yet.</summary>
    private readonly List<IResAsync> _pending = [];

    /// <summary>The agents of cloned assets that this front end has lent out.</summary>
    private readonly HashSet<IAssetAgent> _lent = [];

    private bool _isGone;

    public virtual ResAsync<T> GetResAsync<T>(string path) where T : EngineObject
    {
        if (_isGone)
            return Refuse<T>(path);
        var agent = Take(path, typeof(T));
        var request = agent.LoadAsync<T>();
        if (!request.IsCompleted)
            _pending.Add(request);
        request.On(_ =>
        {
            _pending.Remove(request);
            if (request.Exception == null)
                return;
            // Nobody can hand back what they never got.
            if (agent is ISharedAsset)
            {
                Park(agent);
                return;
            }
            // What serves one holder at a time is to try again for the next.
            agent.Stop(request);
            Discard(agent);
        });
        return request;
    }

    public virtual ResAsync<T> GetResAsync<T>(AssetReference<T> reference) where T : EngineObject =>
        GetResAsync<T>((string)reference.RuntimeKey);

    public ResAsync<T> GetResAsync<T>(AssetReference reference) where T : EngineObject => GetResAsync<T>((string)reference.RuntimeKey);

    /// <summary>Hands out an asset that is loaded already, without allocating a request; null if it isn't.</summary>
    public T? TakeLoaded<T>(string path) where T : EngineObject
    {
        if (_isGone)
            return null;
        var agent = Take(path, typeof(T));
        if (agent is { Status: AssetAgentStatus.Succeed, Object: T loaded })
            return loaded;
        Park(agent);
        return null;
    }

    public virtual void RecycleRes(EngineObject? thing)
    {
        if (FindAgent(thing, "Recyle Error CannotFindRole By Res {0}") is { } agent)
            Park(agent);
    }

    public virtual void StopAsync(IResAsync? async)
    {
        if (async == null)
        {
            Log.Fatal("StopAsync Error");
            return;
        }
        if (!async.IsCompleted)
            async.CancelAsync();
        else if (async.Exception == null)
            RecycleRes(async.Res.Object);
    }

    /// <summary>
    /// Ends the front end. Whoever still waits, or asks later, hears that nothing will come. An instance that another front end had parked
    /// lies ready again.
    /// </summary>
    public virtual void Destroy()
    {
        _isGone = true;
        foreach (var request in _pending.ToArray())
            request.CancelAsync();
        foreach (var agent in _lent.ToArray())
            Park(agent);
        Instantiation.Delete(proxy);
    }

    /// <summary>Hands an object back for good: it goes with the last one who holds it.</summary>
    public virtual void DisposeRes(EngineObject? thing)
    {
        if (FindAgent(thing, "Recycle Error CannotFindRole By Res {0}") is { } agent)
            Discard(agent);
    }

    private static ResAsync<T> Refuse<T>(string path) where T : EngineObject
    {
        var agent = Singleton<ResRoleFactory>.Instance.Create(path, typeof(T));
        var request = new ResAsync<T>(agent) { Exception = new AsyncCanelException() };
        request.Completed();
        return request;
    }

    private IAssetAgent Take(string path, Type type)
    {
        var agent = proxy.Get(path, type)!;
        if (agent is not ISharedAsset)
            _lent.Add(agent);
        return agent;
    }

    private void Park(IAssetAgent agent)
    {
        _lent.Remove(agent);
        proxy.Recycle(agent);
    }

    /// <summary>Releases an agent, whose asset is unloaded with its last holder.</summary>
    private void Discard(IAssetAgent agent)
    {
        _lent.Remove(agent);
        proxy.Destroy(agent);
    }

    private IAssetAgent? FindAgent(EngineObject? thing, string unknown)
    {
        // A front end that goes has given back everything.
        if (_isGone || Lifetime.IsMissing(thing) || thing is IReservedAsset)
            return null;
        var agent = AssetAgentRegistry.Instance.GetRoleByRes(thing.InstanceId, proxy);
        if (agent == null)
            Log.Fatal(unknown, thing);
        return agent;
    }
}

/// <summary>The application's front end. What comes back to it is let go at once.</summary>
public class ResManager : ResProxy
{
    private static ResManager? _instance;

    public static ResManager Instance => _instance ??= new();

    public override void RecycleRes(EngineObject? thing) => DisposeRes(thing);
}
