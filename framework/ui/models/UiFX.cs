using Engine.Drawing;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Ui;

/// <summary>How a model or an effect lies among the elements of the interface.</summary>
public enum UiFXType
{
    /// <summary>Below everything.</summary>
    AbsoluteBottom,

    /// <summary>Right below the screen that shows it.</summary>
    RelativeBottom,

    /// <summary>Right above the screen that shows it.</summary>
    RelativeTop,

    /// <summary>At the depth of its image.</summary>
    Normal,

    /// <summary>Above everything.</summary>
    AbsoluteTop,

    /// <summary>Its particles are parts of the canvas, like pictures: masks cut them, and later elements cover them.</summary>
    BakedMesh,

    /// <summary>In a texture: that of the picture around its image, or else the sheet that small ones share.</summary>
    RenderTexture,
}

/// <summary>Stands on the root of a model and says how much room that needs in the interface.</summary>
public class UiFxModel : Behaviour
{
    /// <summary>The width and the height in units of the world.</summary>
    public float2 UnitSize;

    /// <summary>The place of the model's own origin in this area, from 0 to 1.</summary>
    public float2 Pivot = new(0.5f);

    /// <summary>Seconds until nothing more is seen of it; 0 for what stays.</summary>
    public float LiftTime;

    public Renderer[] Renderers = [];
}

/// <summary>One model or effect of a <see cref="UiFXWorld"/>. It can be placed before it has loaded.</summary>
public class UiFX(string asset) : FullyComponent, IReset
{
    /// <summary>Lifts the model's materials over all that the scenes draw.</summary>
    private const int QueueStep = 600;

    private SortingGroup? _SortingGroup;

    /// <summary>Holds the loaded appearance, whose clips move its own root.</summary>
    private GameObject? _Model;

    private Transform? _Mount;
    private float3 _position;
    private Quaternion _rotation = Quaternion.Identity;
    private float3 _OriginalScale;
    private float _scaleRate = 1;
    private int _layer, _depth;
    private UiFXType _type;
    private ResAsync<AppearanceAsset>? _request;
    private Action<AppearanceAsset>? _listeners;

    /// <summary>The address or the GUID of the appearance.</summary>
    public string Asset { get; } = asset;

    /// <summary>The copy of the appearance that belongs to this effect; null until it has loaded.</summary>
    public AppearanceAsset? Appearance { get; private set; }

    public UiFxModel? Dummy { get; private set; }
    public float2 UnitSize => Dummy?.UnitSize ?? default;
    public float2 Pivot => Dummy?.Pivot ?? default;
    public float LiftTime => Dummy?.LiftTime ?? 0;

    public UiFXWorld? World { get; private set; }
    public Transform? Mount => _Mount;

    public UiFXType Type
    {
        get => _type;
        set
        {
            _type = value;
            Sort();
        }
    }

    /// <summary>Whether the model is drawn between the canvases, at its depth.</summary>
    private bool IsSorted => _type is not (UiFXType.BakedMesh or UiFXType.RenderTexture);

    public float3 Position
    {
        get => _position;
        set
        {
            if (Change(ref _position, value))
                Place();
        }
    }

    public Quaternion Rotation
    {
        get => _rotation;
        set
        {
            if (Change(ref _rotation, value))
                Place();
        }
    }

    /// <summary>The factor by which the model is larger than it was made.</summary>
    public float ScaleRate
    {
        get => _scaleRate;
        set
        {
            if (Change(ref _scaleRate, value))
                Place();
        }
    }

    public int Layer
    {
        get => _layer;
        set
        {
            if (Change(ref _layer, value))
                Sort();
        }
    }

    /// <summary>The order among the canvases.</summary>
    public int Depth
    {
        get => _depth;
        set
        {
            if (Change(ref _depth, value) && _SortingGroup != null)
                _SortingGroup.Order = value;
        }
    }

    /// <summary>Calls back with the model whenever it has loaded, and at once if it has.</summary>
    public void RegistOnloaded(Action<AppearanceAsset> listener)
    {
        _listeners += listener;
        if (Appearance != null)
            listener(Appearance);
    }

    public void UnRegistOnLoadedEvent(Action<AppearanceAsset> listener) => _listeners -= listener;

    public void SetMount(Transform? mount)
    {
        _Mount = mount;
        UpdateTransform();
    }

    public void SetModel(GameObject? model)
    {
        _Model = model;
        _SortingGroup = null;
        if (model == null)
            return;
        Sort();
        model.SetActive(runner.Started);
        SetModelShadow();
        _OriginalScale = model.Transform.LocalScale;
        UpdateTransform();
    }

    /// <summary>Gives the model its own copies of the materials that it was made with, in a later queue.</summary>
    public void SetModelShadow()
    {
        if (Appearance == null || _request?.GetResult() is not { } original)
            return;
        for (var i = 0; i < original.Meshes.Count; i++)
            Lift(Appearance.Meshes[i], original.Meshes[i]);
        for (var i = 0; i < original.Skins.Count; i++)
            Lift(Appearance.Skins[i], original.Skins[i]);

        static void Lift(Renderer part, Renderer original)
        {
            part.SharedMaterials = original.SharedMaterials;
            foreach (var material in part.Materials)
                material.RenderQueue += QueueStep;
        }
    }

    public void UpdateTransform()
    {
        if (_Model == null || _Mount == null)
            return;
        _Model.Transform.SetParent(_Mount, keepWorldPlace: false);
        Place();
    }

    /// <summary>Whoever shows the model next gets it without the colours that the last one gave to it.</summary>
    public void Reset() => SetModelShadow();

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        _request = ResManager.Instance.GetResAsync<AppearanceAsset>(Asset);
        _request.Join(group);
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        // The world, and the mount with it, may have gone while the effect loaded.
        if (loader.UnloadingAsync != null)
            return;
        if (_request is not { Exception: null } request || request.GetResult() is not { } original)
            return;
        var model = new GameObject(original.GameObject.Name);
        Lifetime.KeepAcrossScenes(model);
        Appearance = original.Clone();
        Appearance.Transform.SetParent(model.Transform, keepWorldPlace: false);
        Dummy = Appearance.GetComponent<UiFxModel>();
        SetModel(model);
        _listeners?.Invoke(Appearance);
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        Lifetime.Destroy(_Model);
        Appearance = null;
        Dummy = null;
        SetModel(null);
        if (_request != null)
            ResManager.Instance.StopAsync(_request);
        _request = null;
    }

    public override void OnStart()
    {
        base.OnStart();
        World = Context as UiFXWorld ?? throw new InvalidOperationException($"{Asset} can be shown by a {nameof(UiFXWorld)} only.");
        World.AddMapObject(this);
        _Model?.SetActive(true);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        _Model?.SetActive(false);
        World?.RemoveMapObject(this);
        World = null;
    }

    private static bool Change<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (value.Equals(field))
            return false;
        field = value;
        return true;
    }

    private void Place()
    {
        if (_Model == null || _Mount == null)
            return;
        _Model.Transform.Position = _position;
        _Model.Transform.Rotation = _rotation;
        _Model.Transform.LocalScale = _OriginalScale * _scaleRate;
    }

    /// <summary>Gives the model its place in the drawing order. Models are used again with other types.</summary>
    private void Sort()
    {
        if (_Model == null || !IsSorted && _SortingGroup == null)
            return;
        _SortingGroup ??= _Model.AddComponent<SortingGroup>();
        _SortingGroup.Enabled = IsSorted;
        _SortingGroup.Order = _depth;
        if (IsSorted)
            EngineUtility.SetLayer(_Model, _layer, recursive: true);
    }
}
