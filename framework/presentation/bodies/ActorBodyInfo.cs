using Engine.Content;
using Engine.Entities;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The settings and components of one kind of body.</summary>
public class ActorBodyInfo : IdentityData, IAssetCollector
{
    /// <summary>The values of its entity that the body follows.</summary>
    public AppearanceOptions Mask = AppearanceOptions.FX;

    /// <summary>The seconds of game time for which the body remains after its entity is gone.</summary>
    public float DelayDispose;

    /// <summary>The components in the order in which they start and update. The appearance must come before those that need it.</summary>
    public ActorBodyComponentList components = [];

    /// <summary>
    /// Adds what follows from the model, so that nobody has to author it: the body shows whatever skills ask for, aims if its model has a
    /// joint for that, and is animated if its model has clips.
    /// </summary>
    internal void Complete()
    {
        if (GetComponent<BodyAppearanceWrapper>() is not { } model)
            return;
        Mask |= AppearanceOptions.Presentable | AppearanceOptions.HeadRotation | AppearanceOptions.Moving;
        if (!components.Any(component => component is BodyInstancingAnimatorWrapper or BodyAnimatorWrapper))
            components.Insert(components.IndexOf(model) + 1, new BodyInstancingAnimatorWrapper());
        if (GetComponent<BodyPresentationWrapper>() == null)
            components.Add(new BodyPresentationWrapper());
    }

    /// <summary>The first component of type T.</summary>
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

/// <summary>Gives a kind of entity visible bodies, except in simulations.</summary>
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
        data.Complete();
        ConfigsManager.Instance.AddNested(data);
        build.AddComponent(new ActorBodyComponent { BodyId = data.Key });
    }

    public void CollectAssets(List<AssetReference> assets) => data.CollectAssets(assets);

    /// <summary>Called when the kind is unloaded.</summary>
    public void Destroy() => ConfigsManager.RemoveNested(data);
}
