using Engine.Content;
using Engine.Entities;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>Gives a kind of entity its behaviour trees.</summary>
public class EntityBehaviorWrapper : ComponentWrapper, IAssetCollector
{
    /// <summary>The seconds from the birth of an entity to the first update.</summary>
    public float Delay;

    /// <summary>The seconds from one update to the next.</summary>
    public float UpdateRate = 0.1f;

    public AiOptions AiOptions = AiOptions.Lockable | AiOptions.BeLockable;
    public float LockingRadius = 5;

    /// <summary>The trees, which run side by side.</summary>
    public BehaviourAssetReference[]? Assets;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<EntityBehavior>();
        types.Attach<AiSettingsComponent>();
        types.Attach<AiStateComponent>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        if (Assets is not { Length: > 0 })
            return;
        build.AddComponent(new AiSettingsComponent(AiOptions, LockingRadius));
        build.AddBuffer(Array.ConvertAll(Assets, asset => new EntityBehavior
        {
            Id = asset.GetAssetIdentity(),
            Frequency = build.Tick.Convert2Frame(UpdateRate),
            Delay = build.Tick.Convert2Frame(Delay),
        }));
    }

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, Assets);
}
