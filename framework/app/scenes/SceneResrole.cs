/*
 * Shares one load of an engine scene among its callers. LoadAsync queues a request in asyncs and
 * starts the catalog only when no load is running; OnLoaded or Fail then answers those waiting. A
 * finished scene is held in _scene and answers later requests at once, until Destroy gives it up.
 */
using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.App;

/// <summary>Loads one engine scene beside those that are loaded, for everyone who asks for it.</summary>
public class SceneResrole(string path) : IAssetAgent, ISharedAsset
{
    private const int LoadPriority = 100;

    private readonly WaitingRequests asyncs = new();
    private SceneObject? _scene;
    private AssetHandle<Scene>? _async;

    public virtual EngineObject? Object => _scene;
    public virtual string Path { get; } = path;
    public virtual AssetAgentStatus Status { get; private set; }

    public virtual ResAsync<T> LoadAsync<T>() where T : EngineObject
    {
        var request = new ResAsync<T>(this);
        if (!Lifetime.IsMissing(_scene))
        {
            request.Completed();
            return request;
        }
        // Queued before Start, because a throw from the catalog fails the waiting requests inside
        // that call, before this method returns.
        asyncs.Add(request);
        if (Status != AssetAgentStatus.Loading)
            Start();
        return request;
    }

    public virtual void Stop(Async async)
    {
        // Only when the last waiting request withdraws is the load given up; with two waiting, the
        // first Stop leaves it running.
        if (asyncs.Remove(async))
            Destroy();
    }

    public virtual void Reset() { }

    public virtual void Destroy()
    {
        if (_scene != null)
        {
            // Unregistered while the reference is still held, since the registry is given the
            // scene object itself.
            AssetAgentRegistry.Instance.UnRegistRes(_scene);
            Lifetime.Destroy(_scene);
            _scene = null;
        }
        if (_async is { IsValid: true })
            AssetCatalog.Current.UnloadScene(_async);
        _async = null;
        Status = AssetAgentStatus.None;
    }

    private void Start()
    {
        Status = AssetAgentStatus.Loading;
        try
        {
            _async = AssetCatalog.Current.LoadScene(Path, LoadPriority);
            _async.Completed += OnLoaded;
        }
        catch (Exception exception)
        {
            Log.Error("Load Asset At {0} Exception \r\n {1}", Path, exception);
            Fail(exception);
        }
    }

    private void OnLoaded(AssetHandle handle)
    {
        if (handle.Status != AssetStatus.Succeeded || handle.UntypedResult == null)
        {
            AssetCatalog.Current.Release(handle);
            _async = null;
            Fail(new NullReferenceException("Asset at " + Path + " Is Null", handle.Exception));
            return;
        }
        // Scene, registration and status are set before the requests complete, so their callbacks
        // already find Object filled.
        _scene = new((AssetHandle<Scene>)handle);
        AssetAgentRegistry.Instance.RegistRes(_scene, this);
        Status = AssetAgentStatus.Succeed;
        asyncs.Complete();
    }

    private void Fail(Exception exception)
    {
        Status = AssetAgentStatus.Failed;
        asyncs.Fail(exception);
    }
}
