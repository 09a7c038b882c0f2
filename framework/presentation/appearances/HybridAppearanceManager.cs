using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

public class HybridAppearanceManagerWrapper : ConfigurableComponentWrapper<HybridAppearanceManager>, ICombatRuntimeTypeFilter
{
    /// <summary>Simulations have no appearances.</summary>
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>Provides appearances by the ids of their assets, and keeps returned ones for reuse.</summary>
public class HybridAppearanceManager : ConfigurableComponent<HybridAppearanceManagerWrapper>, IInitializable, IDestroyable, IRelease
{
    private InstancingRendererManager? _instancing;
    private ReusePool<IAppearance, int, object?>? _pools;
    private readonly HashSet<int> _missing = [];

    /// <summary>The kinds of bodies whose missing model was logged.</summary>
    internal HashSet<BodyAppearanceWrapper> WithoutModel { get; } = [];

    public void Initialize()
    {
        _instancing = Context.FindComponent<InstancingRendererManager>(true);
        _pools = new(new HybridAppearanceFactory(ConfigsManager.Instance, _instancing));
    }

    /// <summary>An appearance for an asset; null, with an error in the log the first time, if the asset isn't loaded.</summary>
    public IAppearance? RequireAppearance(int asset)
    {
        var appearance = _pools!.Get(asset, null);
        if (appearance is InstancingAppearance instance)
            _instancing!.Add(instance);
        if (appearance == null && _missing.Add(asset))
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

    /// <summary>Releases the returned appearances. Those in use belong to their users.</summary>
    public void Destroy() => Release();

    public void Release() => _pools?.Release();
}

/// <summary>Creates appearances: shared instances for models that consist only of meshes, and copies of all other templates.</summary>
public class HybridAppearanceFactory(ConfigsManager configs, InstancingRendererManager? instancing)
    : IReuseFactory<IAppearance, int, object?>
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
