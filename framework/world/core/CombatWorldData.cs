using Engine.Content;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>The authored settings and systems of a world.</summary>
public class CombatWorldData : ConfigurableNodeInfo
{
    public string Name = "";

    /// <summary>The number of ticks in a second of game time.</summary>
    public int TickRate = 30;

    /// <summary>Components of the world's node.</summary>
    public ConfigurableComponentList components = [];

    /// <summary>The systems, in the order in which they update.</summary>
    public CombatSystemGroupList groups = [];

    public override IList<IConfigurableComponentWrapper> Components => components;

    public override void CollectAssets(List<AssetReference> assets)
    {
        base.CollectAssets(assets);
        foreach (var group in groups)
        {
            (group as IAssetCollector)?.CollectAssets(assets);
            foreach (var system in group.Systems)
                (system as IAssetCollector)?.CollectAssets(assets);
        }
    }
}

public class CombatWorldAsset : ConfigAsset<CombatWorldData>;

public class CombatWorldAssetReference(string guid = "") : ConfigAssetReference<CombatWorldAsset>(guid);

/// <summary>Gives a map its world.</summary>
public class EcsWorldWrapper : ConfigurableComponentWrapper, ICombatRuntimeTypeFilter, IAssetCollector
{
    private CombatRuntimeType _runtimeType;

    /// <summary>The name that authors see.</summary>
    public string Name = "";

    public CombatWorldAssetReference WorldAsset = new();

    /// <summary>Nothing reads it: the world's own data says how often it ticks.</summary>
    public int FrameRate = 30;

    /// <summary>Nothing reads it: a frame never advances its world by more than 0.1 seconds.</summary>
    public float MaxDelta = 0.1f;

    /// <summary>Remembers the map's runtime type for the world. Maps of every type may have a world.</summary>
    public bool CanRun(CombatRuntimeType type)
    {
        _runtimeType = type;
        return true;
    }

    public override IConfigurableComponent Create()
    {
        var data = ConfigsManager.Instance.Read<CombatWorldData>(WorldAsset.GetKey())
            ?? throw new InvalidOperationException($"The world {WorldAsset.Guid} of the map isn't loaded.");
        return new CombatWorld(1, data, _runtimeType);
    }

    public void CollectAssets(List<AssetReference> assets) => assets.Add(WorldAsset);
}
