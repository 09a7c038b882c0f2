using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

public class ResourcesCenterWrapper : ConfigurableComponentWrapper<ResourcesCenter>
{
    /// <summary>Templates of which one instance is made before the node starts.</summary>
    public AssetReference<GameObject>[] cacheTemplateObjects = [];
}

/// <summary>The front end of one node, a world or a screen. What it still holds goes with the node.</summary>
public class ResourcesCenter : ConfigurableComponent<ResourcesCenterWrapper>, IResMgr, IDestroyable, IInitializable
{
    private ResProxy _proxy = null!;
    private List<GameObject> _objects = null!;

    public virtual ResAsync<T> GetResAsync<T>(string path) where T : EngineObject => _proxy.GetResAsync<T>(path);

    public virtual ResAsync<T> GetResAsync<T>(AssetReference<T> reference) where T : EngineObject => _proxy.GetResAsync(reference);

    /// <summary>Hands out an asset that is loaded already; null if it isn't.</summary>
    public T? TakeLoaded<T>(string path) where T : EngineObject => _proxy.TakeLoaded<T>(path);

    public virtual void RecycleRes(EngineObject? thing) => _proxy.RecycleRes(thing);

    public virtual void StopAsync(IResAsync? async) => _proxy.StopAsync(async);

    /// <summary>Destroys the front end, if it was ever initialised.</summary>
    public virtual void Destroy() => _proxy?.Destroy();

    public virtual void Initialize()
    {
        _proxy = new();
        _objects = new(data.cacheTemplateObjects.Length);
    }

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        foreach (var reference in data.cacheTemplateObjects)
        {
            if (AssetReferenceUtility.IsNull(reference))
                continue;
            _proxy.GetResAsync(reference).Then(request =>
            {
                if (request.GetResult() is not { } instance)
                    return;
                instance.SetActive(false);
                _objects.Add(instance);
            }).Join(group);
        }
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        foreach (var instance in _objects)
            _proxy.RecycleRes(instance);
        _objects.Clear();
    }
}
