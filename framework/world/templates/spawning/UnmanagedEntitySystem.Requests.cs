using Engine.Entities;
using Framework.Base;

namespace Framework.World;

// This part answers the requests for new entities. Each request is checked as a whole, with all children that belong to it, before
// anything is created: an entity is created completely or not at all.
public unsafe partial struct UnmanagedEntitySystem
{
    /// <summary>
    /// Answers all requests; false if nothing has changed. The requests for children are added meanwhile, and answered in the same loop.
    /// </summary>
    private bool _ApplySpawner(EntityManager entities)
    {
        var requests = _world->Spawner.Snaps;
        var asked = requests.SnapCount;
        var hasChanged = false;
        _free = _world->Nodes.Max - _everything.Count;
        _promised = 0;
        for (var i = 0; i < requests.SnapCount; i++)
        {
            try { hasChanged |= Answer(entities, requests[i], requests.GetOffset(i), isPromised: i >= asked); }
            catch (Exception exception) { Log.Error($"An entity of the kind {requests[i].Id} isn't spawned. {exception}"); }
        }
        return hasChanged;
    }

    private bool Answer(EntityManager entities, EntitySnap request, int offset, bool isPromised)
    {
        if (request.Type == EntitySnapType.WorldSingleton)
        {
            RestoreSingleton(entities, request, offset);
            return true;
        }
        var template = _world->Templates.GetById(request.Id);
        if (template == null)
            throw new InvalidOperationException("There is no template of this kind.");
        if (!TryFindOwner(request, ComponentSerializerConstant.EntityParent, out var parent)
            || !TryFindOwner(request, ComponentSerializerConstant.EntityGroup, out var group))
            return false;

        EntityNode* replaced = null;
        if (template->Setting.Exclusion != EntityExclusion.Independent)
        {
            if (parent == null)
                return false;
            replaced = FindChild(parent, request.Id);
            if (replaced != null && !IsReplaced(entities, template->Setting.Exclusion, replaced))
                return false;
        }
        if (!isPromised)
            Promise(template);
        _Spawn(entities, template, request.InstanceId, offset, parent, group);
        if (replaced != null)
            replaced->SetDispose();
        return true;
    }

    private readonly void RestoreSingleton(EntityManager entities, EntitySnap request, int offset)
    {
        var node = _world->Nodes[_singletonEntity];
        if (node->Instance != request.InstanceId)
        {
            _world->Nodes.Remove(node->Instance);
            _world->Nodes.IdEntities.Add(request.InstanceId, _singletonEntity);
        }
        node->Instance = request.InstanceId;
        node->Id = request.Id;
        entities.Add(_singletonEntity, new EntitySpawning(-1, offset));
        entities.Add<EntityLived>(_singletonEntity);
    }

    /// <summary>
    /// Finds the parent or group of a request, if it has one. False if that entity is gone, since nobody needs the new one then.
    /// </summary>
    private readonly bool TryFindOwner(EntitySnap request, int serializer, out EntityNode* owner)
    {
        owner = null;
        if (!request.TryFind(serializer, out var stored))
            return true;
        var entity = *(EntitySerialized*)stored.Data;
        return entity.IsNull || _world->Nodes.TryGet(entity, out owner, EntityRequireLevel.NotDispose);
    }

    /// <summary>The existing child of this kind, or null. One that was disposed in this tick doesn't count.</summary>
    private static EntityNode* FindChild(EntityNode* parent, int id)
    {
        foreach (EntityNode* child in parent->Children)
        {
            if (child->Id == id && !child->Disposed)
                return child;
        }
        return null;
    }

    /// <summary>
    /// Whether a new entity replaces the existing one. If not, the existing one may get a longer life, and no entity is created.
    /// </summary>
    private static bool IsReplaced(EntityManager entities, EntityExclusion exclusion, EntityNode* existing)
    {
        switch (exclusion)
        {
            case EntityExclusion.Replace:
                return true;
            case EntityExclusion.Exclude:
                return false;
            case EntityExclusion.Addition:
                throw new NotImplementedException();
        }
        var lived = entities.Get<EntityLived>(existing->Entity);
        // More time doesn't revive an entity that is dying.
        if (lived.State > EntityLiveState.Alive)
            return true;
        var life = entities.Get<EntityTimeData>(existing->Entity).Life;
        // The sum is limited, so that an endless life stays endless.
        lived.ResetTimer(exclusion == EntityExclusion.AdditionTime ? (int)Math.Min((long)lived.Timer + life, int.MaxValue) : life);
        entities.Set(existing->Entity, lived);
        return false;
    }

    /// <summary>Reserves room for an entity and all children that come with it. Throws if there isn't enough.</summary>
    private void Promise(EntityTemplate* template)
    {
        var count = CountWithChildren(template, _free);
        if (count > _free)
            throw new OutOfMemoryException($"There is no room for it and its children: {_free} of {_world->Nodes.Max} entities are free.");
        if (!_world->Spawner.Snaps.HasRoom(_promised + count - 1, EntitySnap.SnapHead + ComponentSnap.HeadSize + sizeof(EntitySerialized)))
            throw new OutOfMemoryException("There is no room for the requests of its children in this tick.");
        _free -= count;
        _promised += count - 1;
    }

    /// <summary>Counts an entity and its children. It stops above the limit, since a kind may contain itself.</summary>
    private readonly int CountWithChildren(EntityTemplate* template, int limit)
    {
        var count = 1;
        for (var i = 0; i < template->Subs.Count && count <= limit; i++)
        {
            var id = _world->Templates.SubNodes[template->Subs.Index + i]->Id;
            var child = _world->Templates.GetById(id);
            if (child == null)
                throw new InvalidOperationException($"There is no template of its child {id}.");
            count += CountWithChildren(child, limit - count);
        }
        return count;
    }

    private void _Spawn(EntityManager entities, EntityTemplate* template, int instance, int offset, EntityNode* parent, EntityNode* group)
    {
        var entity = entities.Create(template->Archetype);
        entities.Set(entity, new EntitySpawning(template->Index, offset));
        _world->Nodes.Create(entity, template->Id, instance, parent, group, template);
        _world->Spawner.TaskIdentityGetter.Pass(instance);
        if (template->Setting.HasOptions(EntityOptions.RaiseSpawningSystemEvent))
            _world->Events.Raise(SystemEventType.EntitySpawn, entity);
        for (var i = 0; i < template->Subs.Count; i++)
        {
            var child = _world->Templates.SubNodes[template->Subs.Index + i]->Id;
            _writer.Spawn(child, _world->Spawner.TaskIdentityGetter.Get(), entity, EntitySerialized.Null);
            _world->Spawner.AddSnap(_writer.Snap, EntitySnapType.Create);
            _promised--;
        }
    }
}
