using Engine.Content;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>An object in a map's scene that code shows and hides by a key. Several objects can share a key.</summary>
[Authored]
public class MapObject
{
    public string Key = "";
    public GameObject? Value;
}

/// <summary>Holds the switchable objects of a map's scene. It stands on one of the scene's roots.</summary>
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

/// <summary>The settings for the visible part of a map, which only worlds of the type Normal have.</summary>
public abstract class MapArtWrapper<T, TReference> : ConfigurableComponentWrapper<T>, ICombatRuntimeTypeFilter, IAssetCollector
    where T : IConfigurableComponent, new() where TReference : AssetReference
{
    public TReference? Scene;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Scene]);
}

/// <summary>Loads and unloads the visible part of a map together with its node.</summary>
public abstract class MapArt<TWrapper, TArt> : ConfigurableComponent<TWrapper> where TArt : EngineObject
{
    protected TArt? _scene;

    public MapRoot? Root { get; private set; }

    protected abstract AssetReference? Asset { get; }

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        if (Asset.AssetGuid() is not { Length: > 0 } scene)
            return;
        Log.Info("Start to load Scene {0}", scene);
        ResManager.Instance.GetResAsync<TArt>(scene).Then(request =>
        {
            _scene = request.GetResult();
            Log.Info("Scene loaded {0}", _scene);
            Root = _scene == null ? null : FindRoot(_scene);
        }).Join(group);
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        ResManager.Instance.RecycleRes(_scene);
        _scene = null;
        Root = null;
    }

    public void ActiveObject(string key, bool on) => Root?.ActiveObject(key, on);

    protected abstract MapRoot? FindRoot(TArt art);
}

public class MapSceneWrapper : MapArtWrapper<MapScene, SceneAssetReference>;

/// <summary>Shows a map from a scene file.</summary>
public class MapScene : MapArt<MapSceneWrapper, SceneObject>
{
    public Scene? Scene => _scene?.Scene;

    protected override AssetReference? Asset => data.Scene;

    /// <summary>The first <see cref="MapRoot"/> on a root of the scene.</summary>
    public static MapRoot? GetMapRoot(Scene? scene) =>
        scene?.Roots.Select(root => root.GetComponent<MapRoot>()).FirstOrDefault(root => root != null);

    protected override MapRoot? FindRoot(SceneObject art) => GetMapRoot(art);
}

public class MapSceneObjectWrapper : MapArtWrapper<MapSceneObject, AssetReference<GameObject>>;

/// <summary>Shows a map as an object that is created from a template.</summary>
public class MapSceneObject : MapArt<MapSceneObjectWrapper, GameObject>
{
    protected override AssetReference? Asset => data.Scene;

    public override void OnStart()
    {
        base.OnStart();
        _scene?.SetActive(true);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        _scene?.SetActive(false);
    }

    protected override MapRoot? FindRoot(GameObject art) => art.GetComponent<MapRoot>();
}
