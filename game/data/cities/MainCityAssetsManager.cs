/*
 * Turns the asset references configured for the city into integer identities while the manager
 * loads; until OnAsyncLoad has run, the map key is 0 and both lists are empty.
 */
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Game.Data;

/// <summary>The assets of the city.</summary>
public class MainCityAssetsDBSO : ScriptableAsset
{
    public MapNodeAssetReference? CityMapAsset;

    /// <summary>The buildings that can be built.</summary>
    public List<EntityDataAssetReference> BuildAssets = [];

    /// <summary>The entities of a new city.</summary>
    public List<EntityDataAssetReference> InitAssets = [];
}

public class MainCityAssetsManagerWrapper : ConfigurableComponentWrapper<MainCityAssetsManager>
{
    /// <summary>
    /// Must be assigned before the manager loads, since OnAsyncLoad reads all three of its
    /// references.
    /// </summary>
    public MainCityAssetsDBSO mainCityAssetsDbso = null!;
}

/// <summary>Provides the ids of the city's map and buildings.</summary>
public class MainCityAssetsManager : ConfigurableComponent<MainCityAssetsManagerWrapper>
{
    public int CityMapKey { get; private set; }
    /// <summary>
    /// The getter hands out the list itself, so a change by one caller is seen by the others.
    /// </summary>
    public List<int> MainCityBuildingInfos { get; } = [];
    public List<int> MainCityInitEntityInfos { get; } = [];

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        CityMapKey = data.mainCityAssetsDbso.CityMapAsset.GetAssetIdentity();
        Add(data.mainCityAssetsDbso.BuildAssets, MainCityBuildingInfos);
        Add(data.mainCityAssetsDbso.InitAssets, MainCityInitEntityInfos);
    }

    /// <summary>
    /// Keeps the order of first occurrence: identities 5, 7, 5 become 5, 7. Existing entries stay,
    /// so loading again repeats none.
    /// </summary>
    private static void Add(List<EntityDataAssetReference> assets, List<int> numbers)
    {
        foreach (var asset in assets)
        {
            if (!numbers.Contains(asset.GetAssetIdentity()))
                numbers.Add(asset.GetAssetIdentity());
        }
    }
}
