/*
 * Ties the nodes of a tree to the life of its config record by handing the tree to
 * BehaviorConverter, and does nothing while there is no tree.
 */
using Engine.Content;
using Framework.Base;

namespace Framework.Ai;

/// <summary>The record by which a tree is found. It is created by the tree's asset.</summary>
public class BehaviourAssetData : IdentityData, IInitializable, IDestroyable, IAssetCollector
{
    /// <summary>
    /// BehaviorTreeAsset.Data sets this when it first creates the record.
    /// </summary>
    public BehaviorTreeAsset? Behavior;

    public void Initialize()
    {
        if (Behavior != null)
            BehaviorConverter.InitializeBehaviorNodes(Behavior);
    }

    public void Destroy()
    {
        if (Behavior != null)
            BehaviorConverter.DestroyBehaviorNodes(Behavior);
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Behavior != null)
            BehaviorConverter.Collect(Behavior, assets);
    }
}

public class BehaviourAssetReference(string guid = "") : ConfigAssetReference<BehaviorTreeAsset>(guid);
