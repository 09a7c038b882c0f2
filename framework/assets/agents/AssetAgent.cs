/*
 * Loads an asset from the catalog and serves the requests for it. LoadAsync completes a request at
 * once if the outcome is known; otherwise it queues the request, and the first one starts the
 * load. OnAsset takes the result, lets the subclass store it and tells those who wait.
 * SharedAssetAgent gives everyone the asset itself, while ClonedAssetAgent makes an instance and
 * keeps one waiting request. AssetAgentRegistry pairs the object handed out with its agent.
 */
using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>Loads one address from the catalog. Success and failure are final for the agent's life.</summary>
public abstract class AssetAgent(string path) : IAssetAgent
{
    /// <summary>The catalog's handle, which holds the asset until it is released.</summary>
    private AssetHandle? _catalogHandle;

    public virtual EngineObject? Object { get; private protected set; }
    public virtual string Path { get; } = path;
    public virtual AssetAgentStatus Status { get; private set; }

    public virtual ResAsync<T> LoadAsync<T>() where T : EngineObject
    {
        var request = new ResAsync<T>(this);
        // An instance that lay parked may have gone with what it hung in.
        if (Status == AssetAgentStatus.Succeed && Lifetime.IsMissing(Object))
            Destroy();
        // After the Destroy above, the status is None, so the request takes the default branch and
        // loads afresh. A failed agent isn't tried again until Destroy resets it.
        switch (Status)
        {
            case AssetAgentStatus.Failed:
                request.Exception = Missing();
                request.Completed();
                break;
            case AssetAgentStatus.Succeed:
                request.Completed();
                break;
            case AssetAgentStatus.Loading:
                _AddAsync(request);
                break;
            default:
                // Queued before the start, because a load that fails at once reports only to
                // requests that are already waiting.
                _AddAsync(request);
                Start<T>();
                break;
        }
        return request;
    }

    public void WaitForCompletion() => _catalogHandle?.WaitForCompletion();

    /// <summary>
    /// The request is removed whatever the status, but the load is given up only when nobody waits
    /// any more. With two requests on a shared agent, the first Stop leaves it loading, and the
    /// second releases the handle and goes back to None.
    /// </summary>
    public virtual void Stop(Async async)
    {
        // Those who are served before it may hold the asset already.
        if (!_RemoveAsync(async) || Status == AssetAgentStatus.Succeed)
            return;
        Status = AssetAgentStatus.None;
        ReleaseHandle();
    }

    public virtual void Reset() { }

    public virtual void Destroy()
    {
        ReleaseHandle();
        // Needs Object, so it comes before the field is cleared. Only an agent that made its own
        // instance destroys it; a shared asset belongs to the catalog, and releasing the handle is
        // enough.
        AssetAgentRegistry.Instance.UnRegistRes(Object, this);
        if (this is not ISharedAsset)
            Lifetime.Destroy(Object);
        Object = null;
        Status = AssetAgentStatus.None;
    }

    public void OnAsset(EngineObject? asset)
    {
        if (asset == null)
        {
            Status = AssetAgentStatus.Failed;
            _OnException(Missing());
            return;
        }
        // Storing can fail as well, for instance when no instance can be made. That counts as a
        // failed load, and those who wait get the exception.
        try { _SetAsset(asset); }
        catch (Exception exception)
        {
            Status = AssetAgentStatus.Failed;
            _OnException(exception);
            return;
        }
        // Set before anyone is told, so that a callback which asks for the asset again is served
        // at once.
        Status = AssetAgentStatus.Succeed;
        _InvokAsync();
    }

    public override string ToString() => Path;

    /// <summary>Asks the catalog for the asset.</summary>
    protected virtual AssetHandle Load<T>() where T : EngineObject => AssetCatalog.Current.Load<T>(Path);

    /// <summary>The delivered asset; null if there is none.</summary>
    protected virtual EngineObject? Read(AssetHandle handle) => handle.UntypedResult as EngineObject;

    protected virtual void Release(AssetHandle handle) => AssetCatalog.Current.Release(handle);

    protected abstract void _AddAsync(Async async);
    protected abstract void _OnException(Exception exception);
    protected abstract void _SetAsset(EngineObject asset);

    /// <summary>Removes a waiting request and returns whether nobody waits any more.</summary>
    protected abstract bool _RemoveAsync(Async async);

    protected abstract void _InvokAsync();

    private void Start<T>() where T : EngineObject
    {
        try
        {
            var handle = Load<T>();
            // Set before the handler is attached: should the handle call it at once, the status
            // from OnAsset must be the last one written.
            Status = AssetAgentStatus.Loading;
            _catalogHandle = handle;
            handle.Completed += _ => OnAsset(Read(handle));
        }
        catch (Exception exception)
        {
            Log.Error("Load Asset At {0} Exception \r\n {1}", Path, exception);
            // If Load itself threw, the status is still None, so a later request starts a new
            // attempt.
            _OnException(exception);
        }
    }

    /// <summary>
    /// Takes the catalog's own error as the inner exception, which is there only while the handle
    /// is held.
    /// </summary>
    private NullReferenceException Missing() => new("Asset at " + Path + " Is Null", _catalogHandle?.Exception);

    private void ReleaseHandle()
    {
        if (_catalogHandle != null)
            Release(_catalogHandle);
        // Cleared so that Stop followed by Destroy doesn't release the same handle twice.
        _catalogHandle = null;
    }
}

/// <summary>Hands the loaded asset itself to everyone who asks.</summary>
public class SharedAssetAgent(string path) : AssetAgent(path), ISharedAsset
{
    private readonly WaitingRequests asyncs = new();

    protected override void _AddAsync(Async async) => asyncs.Add(async);

    protected override void _OnException(Exception exception) => asyncs.Complete(exception);

    protected override void _SetAsset(EngineObject asset)
    {
        Object = asset;
        AssetAgentRegistry.Instance.RegistRes(asset, this);
    }

    protected override bool _RemoveAsync(Async async) => asyncs.Remove(async);

    protected override void _InvokAsync() => asyncs.Complete();
}

/// <summary>Hands out one instance of the loaded asset, to one holder at a time.</summary>
public class ClonedAssetAgent(string path) : AssetAgent(path)
{
    private Async? _async;

    /// <summary>Hides an instance that is parked.</summary>
    public override void Reset() => (Object as GameObject)?.SetActive(false);

    protected override void _AddAsync(Async async) => _async = async;

    protected override void _OnException(Exception exception)
    {
        if (_async == null)
            return;
        _async.Exception = exception;
        _InvokAsync();
    }

    protected override void _SetAsset(EngineObject asset)
    {
        Object = Lifetime.Instantiate(asset);
        // Registers the instance and not the asset it came from, since the instance is what the
        // holder has.
        AssetAgentRegistry.Instance.RegistRes(Object, this);
    }

    protected override bool _RemoveAsync(Async async)
    {
        _async = null;
        return true;
    }

    protected override void _InvokAsync()
    {
        var async = _async;
        // Emptied before the call, so that a request which the callback makes isn't wiped out
        // afterwards.
        _async = null;
        async?.Completed();
    }
}
