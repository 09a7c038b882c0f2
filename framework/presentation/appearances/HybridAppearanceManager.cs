using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

public class HybridAppearanceManagerWrapper : ConfigurableComponentWrapper<HybridAppearanceManager>, ICombatRuntimeTypeFilter
{
    /// <summary>Simulations show nothing.</summary>
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>Hands out appearances by the numbers of their assets, and keeps those that come back for the next one who asks.</summary>
public class HybridAppearanceManager : ConfigurableComponent<HybridAppearanceManagerWrapper>, IInitializable, IDestroyable, IRelease
{
    private InstancingRendererManager? _instancing;
    private ReusePool<IAppearance, int, object?>? _pools;

    public void Initialize()
    {
        _instancing = Context.FindComponent<InstancingRendererManager>(true);
        _pools = new(new HybridAppearanceFactory(ConfigsManager.Instance, _instancing));
    }

    /// <summary>Null, and an error, where the asset isn't loaded.</summary>
    public IAppearance? RequireAppearance(int asset)
    {
        var appearance = _pools!.Get(asset, null);
        if (appearance is InstancingAppearance instance)
            _instancing!.Add(instance);
        if (appearance == null)
            Log.Error("Get Appearance {0} Is Null", asset);
        return appearance;
    }

    public void RecycleAppearance(IAppearance? appearance)
    {
        if (appearance is InstancingAppearance instance)
            _instancing!.Remove(instance);
        if (appearance == null)
            Log.Error("Recycle a null Appearance");
        _pools!.Recycle(appearance);
    }

    /// <summary>Those that are out belong to whoever has them.</summary>
    public void Destroy() => Release();

    public void Release() => _pools?.Release();
}

/// <summary>Shares what has nothing but meshes, and copies all other templates.</summary>
public class HybridAppearanceFactory(ConfigsManager configs, InstancingRendererManager? instancing) : IReuseFactory<IAppearance, int, object?>
{
    public IAppearance? Create(int key, object? parameter)
    {
        if (configs.Read<AppearanceAsset>(key) is not { } asset)
            return null;
        if (asset.Effect is { } effect)
            return new EffectAppearance(asset, effect);
        return asset.Sharable && instancing != null ? instancing.CreateInstance(asset) : new CommonAppearance(asset.Clone());
    }

    public void Destroy(IAppearance role) => (role as IDestroyable)?.Destroy();

    public int IdentifyKey(IAppearance role) => role.Key;
}
