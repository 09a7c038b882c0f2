using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Ui;

/// <summary>
/// Shows a model or an effect at its place in a screen. Models turn as this element does, and face the viewer while it isn't turned.
/// With a <see cref="TextureImage"/> around it and the type <see cref="UiFXType.RenderTexture"/> a camera of its own draws the model
/// into that.
/// </summary>
public class UiFXImage : UiRunnableComponent, IUiDepthElement, IAssetCollector
{
    /// <summary>The order of what lies above everything.</summary>
    private const int TopOrder = 32767;

    /// <summary>Width to height of the narrowest screen on which models have their full size.</summary>
    private const float NarrowestAspect = 0.5625f;

    /// <summary>The height of the screen in units of the world.</summary>
    private const float ScreenUnits = 14.4f;

    private static readonly Quaternion Facing = Mathematics.FromEuler(new(0, 180, 0));

    /// <summary>The particles of the model, as parts of the canvas.</summary>
    private readonly List<UiParticleRenderer> _backedRenderers = [];

    private UiFXWorld? _world;
    private UiFX? _fx;
    private ModelStage? _stage;
    private int _depth;

    /// <summary>What is shown from the start.</summary>
    public AppearanceAssetReference? Asset;

    public UiFXType Type = UiFXType.Normal;

    /// <summary>Whether models are smaller on screens that are narrower than 9 to 16.</summary>
    public bool AutoAdaptionScale;

    /// <summary>Whether the screen cuts the model off above the ground. Its shadow would lie beside it like a stain.</summary>
    public bool HidesShadow;

    /// <summary>Called with each model that has come.</summary>
    public Action<AppearanceAsset>? OnFXLoadComplete { get; set; }

    public int Depth
    {
        get => _depth;
        set
        {
            if (value == _depth)
                return;
            _depth = value;
            if (_fx != null)
                _fx.Depth = GetDepth();
        }
    }

    public int Priority { get; set; }
    public IUiDepthContainer? DepthParent { get; set; }

    private bool IsInTexture => Type is UiFXType.BakedMesh or UiFXType.RenderTexture;

    /// <summary>Shows the model with this GUID in place of the last one; none if it is empty.</summary>
    public void Play(string asset)
    {
        Stop();
        if (asset.Length == 0)
            return;
        _world = Context?.FindComponent<UiFXWorld>(true)
            ?? throw new InvalidOperationException($"{GameObject} shows no models: there is no {nameof(UiFXWorld)} above its screen.");
        if (Type == UiFXType.RenderTexture && GameObject.GetComponentInParent<TextureImage>() is { } picture)
            _stage = new(_world.FXRoot, picture, !HidesShadow);
        _fx = _world.Play(asset, Type, _stage?.Mount);
        _fx.Layer = GetLayer();
        _fx.Depth = GetDepth();
        SetScaleRate(1);
        Follow();
        _fx.RegistOnloaded(ShowLoaded);
    }

    public void Stop()
    {
        if (_fx == null)
            return;
        _fx.UnRegistOnLoadedEvent(ShowLoaded);
        _world!.Stop(_fx);
        _fx = null;
        foreach (var particles in _backedRenderers)
            Lifetime.Destroy(particles.GameObject);
        _backedRenderers.Clear();
        _stage?.Dispose();
        _stage = null;
    }

    /// <summary>Changes the size of the model that is shown.</summary>
    public void SetScaleRate(float scale)
    {
        if (_fx != null)
            _fx.ScaleRate = GetScaleRate() * scale;
    }

    public float GetScaleRate() =>
        AutoAdaptionScale ? MathF.Min(1, (float)Display.Width / Display.Height / NarrowestAspect) : 1;

    public int GetLayer() => IsInTexture ? Layers.Default : GameObject.Layer;

    /// <summary>The order in which the model is drawn among the canvases.</summary>
    public int GetDepth() => Type switch
    {
        UiFXType.RelativeBottom => DepthParent is IUiDepthElement screen ? screen.Depth - 1 : 0,
        UiFXType.RelativeTop => DepthParent is IUiDepthElement screen ? screen.Depth + 1 : 0,
        UiFXType.Normal => Depth,
        UiFXType.AbsoluteTop => TopOrder,
        _ => 0,
    };

    public void CollectAssets(List<AssetReference> assets)
    {
        if (!Asset.IsNull())
            assets.Add(Asset);
    }

    public override void OnStart()
    {
        base.OnStart();
        if (!Asset.IsNull())
            Play(Asset.AssetGuid());
    }

    public override void OnEnd()
    {
        Stop();
        base.OnEnd();
    }

    protected override void OnLateFrame()
    {
        if (_fx == null)
            return;
        Follow();
        if (_fx.Appearance != null)
            _stage?.FitTarget();
    }

    private void Follow()
    {
        _fx!.Rotation = Mathematics.Multiply(Transform.Rotation, Facing);
        if (_stage != null)
            _fx.Position = _stage.Mount.Position;
        // What is drawn into a sheet has its place there.
        if (Type == UiFXType.RenderTexture)
            return;
        _fx.Position = Transform.Position;
        foreach (var particles in _backedRenderers)
            particles.Transform.Position = particles.Source!.Position;
    }

    private void ShowLoaded(AppearanceAsset model)
    {
        _stage?.FitTarget();
        if (model.Effect is { } effect)
            AddParticles(model.GameObject).Play(effect, model.Transform);
        else if (Type == UiFXType.BakedMesh)
        {
            var systems = ListPool<ParticleSystem>.Get();
            model.GameObject.GetComponentsInChildren(systems, includeInactive: true);
            foreach (var system in systems)
            {
                if (IsShown(system.GameObject, model.GameObject))
                    AddParticles(system.GameObject).m_ParticleSystem = system;
            }
            ListPool<ParticleSystem>.Recycle(systems);
        }
        Follow();
        foreach (var particles in _backedRenderers)
            particles.GameObject.SetActive(true);
        OnFXLoadComplete?.Invoke(model);
    }

    /// <summary>Whether a part is active in its model, which may still be inactive itself.</summary>
    private static bool IsShown(GameObject part, GameObject model)
    {
        while (part != model && part.IsActive)
            part = part.Transform.Parent!.GameObject;
        return part == model;
    }

    /// <summary>Adds what shows the particles of an object; it is still inactive.</summary>
    private UiParticleRenderer AddParticles(GameObject source)
    {
        var shown = new GameObject(source.Name);
        shown.SetActive(false);
        shown.AddComponent<RectTransform>().SetParent(Transform, keepWorldPlace: false);
        shown.Layer = GameObject.Layer;
        var particles = shown.AddComponent<UiParticleRenderer>();
        particles.scale = UiRoot.Instance!.RootCanvas.RectTransform.Rect.Height / ScreenUnits * Transform.LocalScale.X;
        _backedRenderers.Add(particles);
        return particles;
    }
}
