using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>The components of a map: its world, its scene, its ground, and the entities that stand there from the start.</summary>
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

/// <summary>A running map. Each fight, the city and each simulation has one. It starts when all its components are loaded.</summary>
public class MapNode(int uid, MapNodeInfo info, CombatRuntimeType type) : ConfigurableNode<MapNodeInfo>(uid, info)
{
    /// <summary>The purpose of the map's world.</summary>
    public CombatRuntimeType RuntimeType { get; } = type;

    /// <summary>Creates a component, unless it is left out of this type of world.</summary>
    protected override IConfigurableComponent? CreateComponent(IConfigurableComponentWrapper? wrapper) =>
        wrapper is not ICombatRuntimeTypeFilter filter || filter.CanRun(RuntimeType) ? base.CreateComponent(wrapper) : null;
}
