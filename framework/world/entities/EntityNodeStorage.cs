using System.Diagnostics.CodeAnalysis;
using Engine.Entities;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>The nodes of a world's entities by index, and the entities by instance id. Copies share the same memory.</summary>
public unsafe struct EntityNodeStorage : IEntityComponent
{
    private UnmanagedArray<EntityNode> _storage;

    /// <summary>The entities by instance id.</summary>
    public ParallelHashMap<int, Entity> IdEntities;

    /// <param name="capacity">The number of nodes, which must be above the index of every entity.</param>
    public EntityNodeStorage(int capacity)
    {
        _storage = new(capacity, AllocatorKind.Persistent);
        IdEntities = new(capacity, AllocatorKind.Persistent);
    }

    public readonly bool IsCreated => _storage.IsValidate;

    public readonly int Max => _storage.Count;

    /// <summary>The address of all nodes, for readers of stored components.</summary>
    public readonly nint GetIntPtr => _storage.GetIntPtr;

    /// <summary>The node of an entity; null for no entity. Throws if the entity was destroyed, but not if it was only disposed.</summary>
    public readonly EntityNode* this[EntityAbbr entity] => Get(entity);

    /// <inheritdoc cref="this[EntityAbbr]"/>
    public readonly EntityNode* this[Entity entity] => Get(entity);

    /// <summary>Access to the nodes at an address from <see cref="GetIntPtr"/>, without their instance ids.</summary>
    public static EntityNodeStorage FromIntPtr(nint address) => new() { _storage = new(address, -1) };

    /// <inheritdoc cref="this[EntityAbbr]"/>
    public readonly EntityNode* Get(EntityAbbr entity)
    {
        CheckCreated();
        if (entity.IsNull)
            return null;
        var node = _storage[entity.Index];
        if (entity != node->Entity)
            ThrowOther(entity, node->Entity);
        return node;
    }

    public readonly bool TryGet(Entity entity, out EntityNode* node, EntityRequireLevel level) =>
        TryGet((EntityAbbr)entity, out node, level);

    /// <summary>Finds the node of an entity that wasn't destroyed. The level says whether disposed ones count too.</summary>
    public readonly bool TryGet(EntityAbbr entity, out EntityNode* node, EntityRequireLevel level)
    {
        CheckCreated();
        node = null;
        if (entity.IsNull)
            return false;
        if (entity.Index >= Max)
            ThrowOutside(entity.Index);
        var found = _storage.GetArray + entity.Index;
        if (entity != found->Entity || !Meets(found, level))
            return false;
        node = found;
        return true;
    }

    /// <summary>Finds the node of an entity that was stored by its instance id.</summary>
    public readonly bool TryGet(EntitySerialized entity, out EntityNode* node, EntityRequireLevel level)
    {
        CheckCreated();
        node = null;
        if (entity.IsEntity)
            return TryGet(entity.Entity, out node, level);
        if (entity.InstanceId == 0)
            return false;
        if (IdEntities.TryGetValue(entity.InstanceId, out var found))
            return TryGet(found, out node, level);
        Log.Error($"{entity.InstanceId} doesn't exist");
        return false;
    }

    /// <summary>
    /// Finds the node at an index; false if there is no entity with an instance id. Unlike <see cref="TryGet(EntityAbbr, out EntityNode*,
    /// EntityRequireLevel)"/>, it skips entities that are about to be disposed.
    /// </summary>
    public readonly bool TryIterate(int index, out EntityNode* node, EntityRequireLevel level)
    {
        CheckCreated();
        if ((uint)index >= (uint)Max)
            throw new IndexOutOfRangeException();
        node = _storage.GetArray + index;
        if (node->Entity == Entity.Null || node->Entity.Index != index || node->Instance == 0)
            return false;
        return level switch
        {
            EntityRequireLevel.MustAlive => node->LiveState == EntityLiveState.Alive,
            EntityRequireLevel.NotDispose => !node->NeedDispose,
            _ => true,
        };
    }

    /// <summary>The first child with this config id, or null.</summary>
    public readonly EntityNode* FindChildren(EntityNode* node, int id)
    {
        CheckCreated();
        if (node == null)
            return null;
        var child = Get(node->ChildRoot);
        while (child != null && child->Id != id)
            child = Get(child->NextSibling);
        return child;
    }

    /// <summary>Sets up the node of a new entity. If its instance id is taken, that still finds the older entity.</summary>
    /// <param name="entity">The new entity.</param>
    /// <param name="id">The id of the entity's config.</param>
    /// <param name="instance">The instance id.</param>
    /// <param name="parent">The parent's node, or null.</param>
    /// <param name="group">The group's node, or null.</param>
    /// <param name="template">The template, which may be null if there is no parent.</param>
    public readonly EntityNode* Create(
        Entity entity, int id, int instance, EntityNode* parent, EntityNode* group, EntityTemplate* template)
    {
        CheckCreated();
        if (entity.Index >= Max)
            throw new OutOfMemoryException($"{entity.Index} is out of storage count {Max}");
        var node = _storage.GetArray + entity.Index;
        *node = new() { Entity = entity, Id = id, Instance = instance, Accessor = AccessorIndex.Null };
        if (template != null)
        {
            node->Classify = template->TemplateClassify;
            node->TypeId = template->TypeId;
            node->Options = template->Setting.Options;
        }
        IdEntities.Add(instance, entity);
        if (parent != null)
            parent->Add(node, node->HasOptions(EntityOptions.CachedInventory));
        if (group != null)
            group->AddMember(node, true);
        return node;
    }

    /// <summary>
    /// Clears the node of an entity that is being destroyed. It must have been removed from its parent and group before.
    /// </summary>
    public readonly void Remove(EntityAbbr entity)
    {
        CheckCreated();
        var node = _storage[entity.Index];
        // The instance id may belong to an older entity.
        if (IdEntities.TryGetValue(node->Instance, out var owner) && owner == node->Entity)
            IdEntities.Remove(node->Instance);
        *node = default;
    }

    public readonly void Remove(int instance)
    {
        CheckCreated();
        IdEntities.Remove(instance);
    }

    public void Dispose()
    {
        CheckCreated();
        _storage.Dispose();
        IdEntities.Dispose();
    }

    private static bool Meets(EntityNode* node, EntityRequireLevel level) => level switch
    {
        EntityRequireLevel.NotNull => true,
        EntityRequireLevel.MustAlive => !node->Disposed && node->LiveState == EntityLiveState.Alive,
        _ => !node->Disposed,
    };

    private readonly void CheckCreated()
    {
        if (!IsCreated)
            ThrowMissing();
    }

    // What throws stands apart, so that the lookups themselves stay short and fast. It may be inlined: else the compiler doesn't see that
    // it never returns, and keeps all values ready for what would come after it.
    [DoesNotReturn]
    private static void ThrowMissing()
    {
        Log.Error("EntityNode Storage Is Null");
        throw new NullReferenceException("EntityNode Storage Is Null");
    }

    [DoesNotReturn]
    private readonly void ThrowOutside(int index)
    {
        var message = $"EntityStorage {index} out of {Max}";
        Log.Error(message);
        throw new IndexOutOfRangeException(message);
    }

    [DoesNotReturn]
    private static void ThrowOther(EntityAbbr entity, Entity found) => throw new Exception($"{entity} doesn't match {found}");
}
