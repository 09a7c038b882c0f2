using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Presentation;

public class InstancingRendererManagerWrapper : ConfigurableComponentWrapper<InstancingRendererManager>;

/// <summary>Draws crowds instanced: one draw call for each part of a model, however many instances there are.</summary>
public class InstancingRendererManager : ConfigurableComponent<InstancingRendererManagerWrapper>, IInitializable, ILateUpdate, IDestroyable
{
    private const int RendererCapacity = 32, BlockCapacity = 1024;

    /// <summary>The golden ratio, whose multiples spread evenly between 0 and 1.</summary>
    private const float GoldenPart = 0.618034f;

    /// <summary>The renderers. Parts know them by index, so a removed one leaves an empty place.</summary>
    private readonly List<InstancingRenderer?> _renderers = new(4);
    private readonly List<InstancingAppearance> _instances = new(32);
    private readonly List<InstancingAppearanceTemplate> _templates = new(4);
    private InstancingTransformBlock? _block;
    private int _made;

    public void Initialize()
    {
        _block = new(BlockCapacity);
        // The first shot or stone comes in the middle of a fight.
        Palette.Shared.Material.WarmUp(ShaderUse.Instanced);
        InstancingRendererStandard.MakeRimMaterial(Palette.Shared.Material, ShaderUse.Instanced);
    }

    public InstancingAppearance CreateInstance(AppearanceAsset asset)
    {
        // An asset that was unloaded and loaded again is another object.
        _templates.RemoveAll(known => Lifetime.IsMissing(known._asset));
        var template = _templates.Find(known => known._asset == asset);
        if (template == null)
            _templates.Add(template = new(asset, this));
        var instance = template.CreateInstance();
        instance.Phase = _made++ * GoldenPart % 1;
        return instance;
    }

    /// <summary>Adds an instance, which is drawn while it is visible.</summary>
    public void Add(InstancingAppearance instance) => _instances.Add(instance);

    public void Remove(InstancingAppearance instance) => _instances.Remove(instance);

    /// <summary>The index of the renderer for a mesh and a material. Their colours don't matter, since instances have their own.</summary>
    public int GetRenderer(Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer)
    {
        for (var i = _renderers.Count - 1; i >= 0; i--)
        {
            if (_renderers[i] is not { } renderer)
                continue;
            if (renderer.Material.IsDestroyed || renderer.Mesh.IsDestroyed)
                _renderers[i] = null;
            else if (renderer.Mesh == mesh && renderer.Material.Shader == material.Shader
                && renderer.Material.MainTexture == material.MainTexture)
                return i;
        }
        _renderers.Add(InstancingCreator.Create(mesh, material, castShadow, receiveShadows, layer, RendererCapacity));
        return _renderers.Count - 1;
    }

    public void LateUpdate()
    {
        if (_block == null)
            return;
        foreach (var renderer in _renderers)
            renderer?.Clear();
        _block.Clear();
        foreach (var instance in _instances)
        {
            if (!instance.Visible)
                continue;
            // Also one that is covered moves its points.
            instance.Pose();
            if (instance.IsCovered)
                continue;
            foreach (var entity in instance.Renderers)
                _renderers[entity.Index]?.Add(entity, _block, instance);
        }
        _block.Sync();
        var camera = CameraManager.Instance is { } manager && !Lifetime.IsMissing(manager) ? manager.Camera : null;
        foreach (var renderer in _renderers)
            renderer?.Draw(camera, _block);
    }

    public void Destroy()
    {
        _block?.Dispose();
        _block = null;
        _renderers.Clear();
        _instances.Clear();
        _templates.Clear();
    }
}
