/*
 * Holds a map's navigation mesh from loading to unloading. OnAsyncLoad fetches the data and its
 * bounds, OnStart adds the mesh to the navigation world, OnEnd removes it, and OnAsyncUnload gives
 * the data back. Loading must have finished before OnStart, since AddNavMesh adds nothing while
 * the data is null.
 */
using Engine.Content;
using Engine.Navigation;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;

namespace Framework.Map;

public class NavMeshAssetReference(string guid = "") : AssetReference<NavMeshData>(guid);

public class MapNavigationWrapper : ConfigurableComponentWrapper<MapNavigation>, IAssetCollector
{
    public NavMeshAssetReference? Asset;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

/// <summary>Loads the ground on which units find their paths, and adds it while the map runs.</summary>
public class MapNavigation : ConfigurableComponent<MapNavigationWrapper>
{
    private NavMeshData? _navMeshData;

    /// <summary>The handle of the added ground, or 0.</summary>
    private int m_NavMeshDataInstance;

    /// <summary>The lowest and the highest corner of the ground.</summary>
    public (float3 Lowest, float3 Highest) Bounds { get; private set; }

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        // Without an asset the data stays null, so the map runs without ground from here.
        if (data.Asset.AssetGuid() is not { Length: > 0 } ground)
            return;
        ResManager.Instance.GetResAsync<NavMeshData>(ground).Then(request =>
        {
            _navMeshData = request.GetResult();
            Bounds = _navMeshData?.Bounds ?? default;
        }).Join(group);
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        ResManager.Instance.RecycleRes(_navMeshData);
        _navMeshData = null;
    }

    public override void OnStart() => AddNavMesh();

    public override void OnEnd() => RemoveNavMesh();

    public void AddNavMesh()
    {
        // Removing the previous instance first keeps a repeated call from adding the ground twice
        // and losing the first handle.
        RemoveNavMesh();
        if (_navMeshData != null)
            m_NavMeshDataInstance = NavigationWorld.Add(_navMeshData, default, Quaternion.Identity);
    }

    public void RemoveNavMesh()
    {
        NavigationWorld.Remove(m_NavMeshDataInstance);
        // The reset keeps a second call, such as OnEnd after a manual removal, from passing on an
        // old handle.
        m_NavMeshDataInstance = 0;
    }
}
