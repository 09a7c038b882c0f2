using Engine.Content;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;

namespace Framework.Map;

/// <summary>Something in a map's scene that code shows and hides by a key. Several can share one.</summary>
[Authored]
public class MapObject
{
    public string Key = "";
    public GameObject? Value;
}

/// <summary>Stands on a root of a map's scene.</summary>
public class MapRoot : Behaviour
{
    public MapObject[] m_Objects = [];

    public void ActiveObject(string key, bool on)
    {
        foreach (var entry in m_Objects)
        {
            if (entry.Key == key)
                entry.Value?.SetActive(on);
        }
    }

    public void HideAllObjects()
    {
        foreach (var entry in m_Objects)
            entry.Value?.SetActive(false);
    }
}

public class MapSceneWrapper : ConfigurableComponentWrapper<MapScene>, IAssetCollector
{
    public SceneAssetReference? Scene;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Scene]);
}

/// <summary>Shows a scene file as long as its node is loaded.</summary>
public class MapScene : ConfigurableComponent<MapSceneWrapper>
{
    private SceneObject? _scene;

    public MapRoot? Root { get; private set; }

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        if (data.Scene.AssetGuid() is not { Length: > 0 } scene)
            return;
        Log.Info("Start to load Scene {0}", scene);
        ResManager.Instance.GetResAsync<SceneObject>(scene).Then(request =>
        {
            _scene = request.GetResult();
            Log.Info("Scene loaded {0}", _scene);
            Root = GetMapRoot(_scene?.Scene);
        }).Join(group);
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        ResManager.Instance.RecycleRes(_scene);
        (_scene, Root) = (null, null);
    }

    public void ActiveObject(string key, bool on) => Root?.ActiveObject(key, on);

    /// <summary>The first one on the scene's roots.</summary>
    public static MapRoot? GetMapRoot(Scene? scene) => scene?.Roots.Select(root => root.GetComponent<MapRoot>()).FirstOrDefault(root => root != null);
}
