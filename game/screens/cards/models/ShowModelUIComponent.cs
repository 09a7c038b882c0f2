using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>A screen that shows models.</summary>
public interface IGetRawImage
{
    /// <summary>The image that shows the models.</summary>
    TextureImage RawImage { get; }
}

public class ShowModelUIComponentWrapper : ConfigurableComponentWrapper<ShowModelUIComponent>
{
    /// <summary>The address of the platform's template.</summary>
    public string AssetName = "";
}

/// <summary>
/// Shows models in screens. They stand on a platform, whose camera draws them into a texture. Each model is kept until the component ends,
/// so that it is loaded only once.
/// </summary>
public class ShowModelUIComponent : ConfigurableComponent<ShowModelUIComponentWrapper>
{
    private const int UILAYER = 5;

    /// <summary>The loaded instances by address. They belong to the resource centre.</summary>
    private readonly Dictionary<string, GameObject> m_ModelsDic = [];

    /// <summary>The copies of loaded appearances, by address or GUID.</summary>
    private readonly Dictionary<string, GameObject> _appearances = [];

    /// <summary>The keys of the models to be shown. Some of them may still be loading.</summary>
    private readonly HashSet<string> _chosen = [];

    private ResourcesCenter? m_ResMgr;

    /// <summary>The last requests for an instance and for an appearance. A new request stops the last one.</summary>
    private ResAsync<GameObject>? m_ModelAsync;
    private ResAsync<AppearanceAsset>? m_AppearanceAssetAsync;

    private PlatformUIModelMount? m_ModelRenderMount;
    private RenderTexture? m_RenderTexture;

    /// <summary>The number of times that the component has ended. Models that were requested before the last end aren't shown.</summary>
    private int _ends;

    public string assetName => data.AssetName;

    /// <summary>The width and the height of the texture in pixels. Without a graphics card those have to do that most windows show.</summary>
    private static int Size => Pipeline.IsQuick ? 400 : 800;

    /// <summary>The texture into which the camera draws.</summary>
    private RenderTexture Target => m_RenderTexture ??= TakeTarget();

    private ResourcesCenter Center => m_ResMgr ??= Context.Require<ResourcesCenter>();

    public override void OnStart()
    {
        base.OnStart();
        m_ResMgr = Context.FindComponent<ResourcesCenter>(true);
        LoadModelAsset(assetName, SetModelMout, isModel: false);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        _ends++;
        ReleaseRenderTexture();
        ReleaseModelDic();
        if (m_ModelRenderMount != null)
            Center.RecycleRes(m_ModelRenderMount.GameObject);
        m_ModelRenderMount = null;
    }

    /// <summary>Shows the platform in a screen.</summary>
    public void SetModelDisplayPlatform(IGetRawImage raw)
    {
        if (m_ModelRenderMount == null)
            LoadModelAsset(assetName, SetModelMout, isModel: false);
        raw.RawImage.Texture = Target;
        m_ModelRenderMount?.SetRenderTexture(Target);
    }

    /// <summary>Turns the models by a drag.</summary>
    public void RotationHero(float delta) => m_ModelRenderMount?.Rotation(delta);

    public void SetInitPosition(float x, float y, float z) => m_ModelRenderMount!.Mount!.LocalPosition = new(x, y, z);

    /// <summary>Sets the rotation of the models in degrees.</summary>
    public void SetInitRotation(float x, float y, float z) =>
        m_ModelRenderMount!.Mount!.LocalRotation = Mathematics.FromEuler(new(x, y, z));

    /// <summary>Shows only the model with this address, facing the viewer.</summary>
    public void ShowModel(string address, Action<GameObject>? callBack = null)
    {
        if (m_ModelRenderMount != null)
        {
            SetInitPosition(0, 0, 0);
            SetInitRotation(0, 180, 0);
        }
        Clear();
        LoadModelAssetAsync(address, callBack);
    }

    /// <summary>Shows only this model. A model that is still loading isn't shown any more.</summary>
    public void ShowModel(AppearanceAssetReference asset, Action<GameObject>? callBack = null)
    {
        Clear();
        LoadModelAsset(asset, callBack);
    }

    public void ShowMultiModel(AppearanceAssetReference asset, Action<GameObject>? callBack = null) => ShowMultiModel([asset], callBack);

    /// <summary>Shows several models together. The callback is called for each of them.</summary>
    public void ShowMultiModel(List<AppearanceAssetReference> assets, Action<GameObject>? callBack = null)
    {
        Clear();
        foreach (var asset in assets)
            LoadModelAssetAsync(asset, callBack);
    }

    /// <summary>Hides all models, and the platform.</summary>
    public void HideCurrentModel()
    {
        _chosen.Clear();
        foreach (var model in m_ModelsDic.Values.Concat(_appearances.Values))
            model.SetActive(false);
        EnablePlatformHeroModelMount(false);
    }

    public void HideAllModel() => HideCurrentModel();

    public void EnablePlatformHeroModelMount(bool isShown) => m_ModelRenderMount?.GameObject.SetActive(isShown);

    public void ReleaseRenderTexture()
    {
        if (m_RenderTexture == null)
            return;
        if (m_ModelRenderMount?.RenderCamera is { } camera)
            camera.Target = null;
        RenderTexture.ReturnTemporary(m_RenderTexture);
        m_RenderTexture = null;
    }

    /// <summary>Loads an instance, which is a model to be shown or the platform.</summary>
    public void LoadModelAsset(string address, Action<GameObject>? callBack, bool isModel)
    {
        if (address.Length == 0 || TryShowLoaded(m_ModelsDic, address, callBack))
            return;
        if (m_ModelAsync != null)
            Center.StopAsync(m_ModelAsync);
        var request = Center.GetResAsync<GameObject>(address);
        var ends = _ends;
        m_ModelAsync = request;
        request.On(_ =>
        {
            // Stopped requests are completed, too.
            if (request == m_ModelAsync)
                m_ModelAsync = null;
            if (request.Exception != null || request.GetResult() is not { } instance)
                return;
            if (ends != _ends)
                Center.RecycleRes(instance);
            else if (!isModel)
                callBack?.Invoke(instance);
            else
            {
                m_ModelsDic.Add(address, instance);
                SetModel(instance, callBack);
            }
        });
    }

    /// <summary>Loads an appearance instead of the last requested one.</summary>
    public void LoadModelAsset(AppearanceAssetReference asset, Action<GameObject>? callBack)
    {
        if (asset.AssetGuid() is not { Length: > 0 } guid || TryShowLoaded(_appearances, guid, callBack))
            return;
        if (m_AppearanceAssetAsync != null)
            Center.StopAsync(m_AppearanceAssetAsync);
        ShowWhenLoaded(m_AppearanceAssetAsync = Center.GetResAsync<AppearanceAsset>(guid), guid, callBack);
    }

    public void LoadModelAssetAsync(AppearanceAssetReference asset, Action<GameObject>? callBack) =>
        LoadModelAssetAsync(asset.AssetGuid(), callBack);

    /// <summary>Loads an appearance in addition to all others.</summary>
    public void LoadModelAssetAsync(string address, Action<GameObject>? callBack)
    {
        if (address.Length > 0 && !TryShowLoaded(_appearances, address, callBack))
            ShowWhenLoaded(Center.GetResAsync<AppearanceAsset>(address), address, callBack);
    }

    private static RenderTexture TakeTarget()
    {
        var target = RenderTexture.TakeTemporary(new(Size, Size, DepthBits: 16, Samples: Pipeline.Samples));
        target.Name = "3DModelShow";
        return target;
    }

    private void Clear()
    {
        HideCurrentModel();
        EnablePlatformHeroModelMount(true);
    }

    private bool TryShowLoaded(Dictionary<string, GameObject> models, string key, Action<GameObject>? callBack)
    {
        _chosen.Add(key);
        if (!models.TryGetValue(key, out var model))
            return false;
        SetModel(model, callBack);
        return true;
    }

    private void ShowWhenLoaded(ResAsync<AppearanceAsset> request, string key, Action<GameObject>? callBack)
    {
        var ends = _ends;
        request.On(_ =>
        {
            // The request may have been stopped, or the component may have ended.
            if (request.Exception is AsyncCanelException || ends != _ends)
                return;
            // Another request may have brought the same model.
            if (!_appearances.TryGetValue(key, out var model))
            {
                var original = request.GetResult() ?? throw new Exception("Null asset to show is not allow");
                _appearances.Add(key, model = original.Clone().GameObject);
            }
            SetModel(model, callBack);
            // Another model may have been chosen since.
            model.SetActive(_chosen.Contains(key));
        });
    }

    private void SetModel(GameObject model, Action<GameObject>? callBack)
    {
        model.SetActive(true);
        SetLayer(model);
        model.Transform.SetParent(m_ModelRenderMount?.Mount, keepWorldPlace: false);
        model.Transform.LocalPosition = default;
        model.Transform.LocalRotation = Quaternion.Identity;
        callBack?.Invoke(model);
    }

    private static void SetLayer(GameObject model)
    {
        var parts = ListPool<Transform>.Get();
        model.GetComponentsInChildren(parts, includeInactive: true);
        foreach (var part in parts)
            part.GameObject.Layer = UILAYER;
        ListPool<Transform>.Recycle(parts);
    }

    private void SetModelMout(GameObject platform)
    {
        m_ModelRenderMount = platform.GetComponent<PlatformUIModelMount>();
        EnablePlatformHeroModelMount(false);
        m_ModelRenderMount?.SetRenderTexture(Target);
    }

    private void ReleaseModelDic()
    {
        foreach (var model in m_ModelsDic.Values)
            Center.RecycleRes(model);
        foreach (var model in _appearances.Values)
            Lifetime.Destroy(model);
        m_ModelsDic.Clear();
        _appearances.Clear();
    }
}
