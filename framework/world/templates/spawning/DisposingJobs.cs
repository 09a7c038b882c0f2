using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// Removes disposed entities from the lists of their parents and groups. Their own links stay, because neighbours that are removed next
/// still need them.
/// </summary>
public readonly unsafe struct DisposingJob(EntityNodeStorage nodes) : IBatchJob
{
    public void Execute(ChunkView batch, int index)
    {
        foreach (var entity in batch.Get(default(EntityHandle)))
        {
            if (!nodes.TryGet(entity, out var node, EntityRequireLevel.NotNull))
                continue;
            var parent = Find(entity, node->Parent, "parent");
            if (parent != null)
                parent->Remove(node, node->HasOptions(EntityOptions.CachedInventory));
            var group = Find(entity, node->Group, "group");
            if (group != null)
                group->RemoveMember(node, true);
        }
    }

    private EntityNode* Find(Entity entity, EntityAbbr owner, string relation)
    {
        if (!nodes.TryGet(owner, out var found, EntityRequireLevel.NotNull) && owner.NotNull)
            Log.Error($"Disposing{entity} it's {relation} {owner} get Null");
        return found;
    }
}

/// <summary>Clears the nodes of disposed entities, after all of them were removed from the lists.</summary>
public readonly struct DisposingClearJob(EntityNodeStorage nodes) : IBatchJob
{
    public void Execute(ChunkView batch, int index)
    {
        foreach (var entity in batch.Get(default(EntityHandle)))
            nodes.Remove(entity);
    }
}
