using Engine.Entities;
using Engine.Machine;

namespace Framework.World;

// How requests for new entities are answered. A request is looked at as a whole, with all children that come with it, before anything is
// made: an entity is there with everything that belongs to it, or not at all.
public unsafe partial struct UnmanagedEntitySystem
{
    /// <summary>False where nothing has changed. Those who come with others are asked for on the way, and made in the same walk.</summary>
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
            catch (Exception exception) { ConsoleLog.Error($"An entity of the kind {requests[i].Id} isn't spawned. {exception}"); }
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

    /// <summary>The parent or the group that a request names, if any. False for one that has gone: then nobody needs the entity.</summary>
    private readonly bool TryFindOwner(EntitySnap request, int serializer, out EntityNode* owner)
    {
        owner = null;
        if (!request.TryFind(serializer, out var stored))
            return true;
        var entity = *(EntitySerialized*)stored.Data;
        return entity.IsNull || _world->Nodes.TryGet(entity, out owner, EntityRequireLevel.NotDispose);
    }

    /// <summary>The child of this kind that a new one would meet. One that was disposed in this tick is as good as gone.</summary>
    private static EntityNode* FindChild(EntityNode* parent, int id)
    {
        foreach (EntityNode* child in parent->Children)
        {
            if (child->Id == id && !child->Disposed)
                return child;
        }
        return null;
    }

    /// <summary>Whether a new entity takes the place of the one that is there. Else that one may live longer, and none is made.</summary>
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
        // More time would bring nobody back to life.
        if (lived.State > EntityLiveState.Alive)
            return true;
        var life = entities.Get<EntityTimeData>(existing->Entity).Life;
        // Who lives without end stays so.
        lived.ResetTimer(exclusion == EntityExclusion.AdditionTime ? (int)Math.Min((long)lived.Timer + life, int.MaxValue) : life);
        entities.Set(existing->Entity, lived);
        return false;
    }

    /// <summary>Keeps room for an entity and all that come with it, or refuses them.</summary>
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

    /// <summary>It stops above the limit: a kind that comes with itself has no end.</summary>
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
