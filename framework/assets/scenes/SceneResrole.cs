using Engine.Content;
using Engine.Objects;

namespace Framework.Assets;

/// <summary>Loads one engine scene beside those that are loaded, for everyone who asks for it. What failed is tried again.</summary>
public class SceneResrole(string path) : SharedAssetAgent(path)
{
    private const int LoadPriority = 100;

    public override ResAsync<T> LoadAsync<T>()
    {
        if (Status == AssetAgentStatus.Failed)
            Destroy();
        return base.LoadAsync<T>();
    }

    public override void Destroy()
    {
        Lifetime.Destroy(Object);
        base.Destroy();
    }

    protected override AssetHandle Load<T>() => AssetCatalog.Current.LoadScene(Path, LoadPriority);

    protected override EngineObject? Read(AssetHandle handle) =>
        handle is AssetHandle<Scene> { Result: not null } scene ? new SceneObject(scene) : null;

    protected override void Release(AssetHandle handle) => AssetCatalog.Current.UnloadScene((AssetHandle<Scene>)handle);
}
