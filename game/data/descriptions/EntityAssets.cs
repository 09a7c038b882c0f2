using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Game.Data;

public class HeroAssetsManagerWrapper : ConfigurableComponentWrapper<HeroAssetsManager>
{
    public List<EntityDataAssetReference> HeroAssets = [];
}

/// <summary>Loads heroes together with its node, and describes them.</summary>
public class HeroAssetsManager : AssetLoadingComponent<HeroAssetsManagerWrapper>
{
    /// <summary>The heroes by the ids of their configs.</summary>
    public Dictionary<int, CombatHeroInfo> HeroInfos { get; } = [];

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        foreach (var asset in data.HeroAssets)
        {
            var hero = new CombatHeroInfo(asset.GetAssetIdentity()) { heroAsset = asset };
            if (HeroInfos.TryAdd(hero.Key, hero))
                Load(asset, group, kind => hero.Describe(kind.data));
        }
    }
}

public class BuildAssetsManagerWrapper : ConfigurableComponentWrapper<BuildAssetsManager>
{
    public List<EntityDataAssetReference> BuildAssets = [];

    /// <summary>Drops that are loaded only when they are needed.</summary>
    public List<EntityDataAssetReference> DynamicDrops = [];
}

/// <summary>Loads buildings together with its node, and describes them.</summary>
public class BuildAssetsManager : AssetLoadingComponent<BuildAssetsManagerWrapper>
{
    /// <summary>The buildings by the ids of their configs.</summary>
    public Dictionary<int, BuildingInfo> BuildingInfos { get; } = [];

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        foreach (var asset in data.BuildAssets)
        {
            var building = new BuildingInfo(asset.GetAssetIdentity()) { buildAsset = asset };
            if (BuildingInfos.TryAdd(building.Key, building))
                Load(asset, group, kind => building.Describe(kind.data));
        }
    }
}

public class MapAssetsManagerWrapper : ConfigurableComponentWrapper<MapAssetsManager>
{
    public List<MapNodeAssetReference> MapAssets = [];
}

/// <summary>Loads maps together with its node.</summary>
public class MapAssetsManager : AssetLoadingComponent<MapAssetsManagerWrapper>
{
    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        data.MapAssets.ForEach(map => Load(map, group));
    }
}
