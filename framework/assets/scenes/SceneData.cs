using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>What a scene is made of.</summary>
public class SceneData : ConfigurableNodeInfo
{
    /// <summary>The name by which the scene is run.</summary>
    public string Name = "";

    public ConfigurableComponentList components = [];

    public override IList<IConfigurableComponentWrapper> Components => components;
}

public class SceneDataAsset : ConfigAsset<SceneData>;

/// <summary>Names a scene file.</summary>
public class SceneAssetReference(string guid = "") : AssetReference(guid)
{
    public override Type AssetType => typeof(SceneRoots);

    public const string Extension = ".scene";

    public static bool ValidateAsset(string path) => path.EndsWith(Extension, StringComparison.Ordinal);
}

/// <summary>A scene of the engine that was loaded as an asset.</summary>
public class SceneObject : ScriptableAsset
{
    private readonly AssetHandle<Scene> _instance;

    public SceneObject(AssetHandle<Scene> instance)
    {
        _instance = instance;
        Name = instance.Result!.Name;
    }

    public Scene Scene => _instance.Result!;

    public static implicit operator Scene(SceneObject scene) => scene.Scene;
}
