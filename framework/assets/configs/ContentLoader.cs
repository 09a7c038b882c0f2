using Engine.Content;
using Framework.Base;

namespace Framework.Assets;

public class ContentLoaderWrapper : ConfigurableComponentWrapper<ContentLoader>;

/// <summary>Loads content for its node. The node's launchers add what they need, start it and wait until it has finished.</summary>
public class ContentLoader : FullyComponent, IInitializable, IConfigurableComponent
{
    private ContentLoaderAsync _async = null!;

    public bool Finished => _async.IsCompleted;

    public virtual void Initialize() =>
        _async = new(Context.FindComponent<ConfigsManager>(true)!, Context.FindComponent<ResourcesCenter>(true)!, autoStart: false);

    public void AddConfig(int id) => _async.AddConfig(id);

    public void AddAsset(AssetReference reference) => _async.AddAssetReference(reference);

    public void StartLoad() => _async.StartLoad();

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        _async.UnloadConfigs();
    }
}
