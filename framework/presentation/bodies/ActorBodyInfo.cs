using Engine.Content;
using Engine.Entities;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>What the bodies of one kind consist of.</summary>
public class ActorBodyInfo : IdentityData, IAssetCollector
{
    /// <summary>What of its entity the body follows.</summary>
    public AppearanceOptions Mask = AppearanceOptions.FX;

    /// <summary>Seconds of game time for which the body stays when its entity has gone.</summary>
    public float DelayDispose;

    /// <summary>In the order in which they start and update: the appearance comes before all that need it.</summary>
    public ActorBodyComponentList components = [];

    /// <summary>The first wrapper that is a T.</summary>
    public T? GetComponent<T>() where T : class => components.OfType<T>().FirstOrDefault();

    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var collector in components.OfType<IAssetCollector>())
            collector.CollectAssets(assets);
    }
}

public class ActorBodyComponentList : PolySerializedList<IActorBodyComponentWrapper>;

public class ActorBodyInfoAsset : ConfigAsset<ActorBodyInfo>;

public class ActorBodyInfoAssetReference(string guid = "") : ConfigAssetReference<ActorBodyInfoAsset>(guid);

/// <summary>Gives the entities of a kind bodies by which they are seen. Simulations show nothing.</summary>
public class CommonBodyWrapper : ComponentWrapper, ICombatRuntimeTypeFilter, IAssetCollector, IDestroyable
{
    public ActorBodyInfo data = new();

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<ActorBodyComponent>();
        types.Attach<TransformHistory>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        ConfigsManager.Instance.AddNested(data);
        build.AddComponent(new ActorBodyComponent { BodyId = data.Key });
    }

    public void CollectAssets(List<AssetReference> assets) => data.CollectAssets(assets);

    /// <summary>The kind is no longer loaded.</summary>
    public void Destroy() => ConfigsManager.RemoveNested(data);
}
