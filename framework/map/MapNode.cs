using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>What a map is made of: its world, its scene, its ground, and what stands there from the beginning.</summary>
public class MapNodeInfo : ConfigurableNodeInfo
{
    public ConfigurableComponentList components = [];

    public override IList<IConfigurableComponentWrapper> Components => components;
}

public class MapNodeAsset : ConfigAsset<MapNodeInfo>;

public class MapNodeAssetReference(string guid = "") : ConfigAssetReference<MapNodeAsset>(guid);

/// <summary>A scene and the map that belongs to it.</summary>
[Authored]
public class MapSceneAsset
{
    public string Scene = "";
    public MapNodeAsset? Map;
}

/// <summary>
/// A map that is played: each fight, the city and each simulation run inside one. It starts once all its parts are loaded.
/// </summary>
public class MapNode(int uid, MapNodeInfo info, CombatRuntimeType type) : ConfigurableNode<MapNodeInfo>(uid, info)
{
    /// <summary>What its world is for.</summary>
    public CombatRuntimeType RuntimeType { get; } = type;

    /// <summary>Some parts are left out of some kinds.</summary>
    protected override IConfigurableComponent? CreateComponent(IConfigurableComponentWrapper? wrapper) =>
        wrapper is not ICombatRuntimeTypeFilter filter || filter.CanRun(RuntimeType) ? base.CreateComponent(wrapper) : null;
}
