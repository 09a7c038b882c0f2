using Engine.Jobs;

namespace Framework.World;

/// <summary>
/// Writes a world down as it is between two ticks. Parents and groups come before those that need them, since a world is restored in the
/// order of its snapshot. Children that come with every entity of their parent's kind are left out, with all that belongs to them: there
/// they come again.
/// </summary>
internal sealed unsafe class SnapshotTaker(CombatWorld world)
{
    private readonly WorldValues* _world = world.Values;
    private readonly List<EntityAbbr> _entities = [world.Singleton];
    private readonly Dictionary<EntityAbbr, bool> _decisions = new() { [world.Singleton] = true };

    public Snapshot Take(EntityClassifyFilter filter)
    {
        JobSystem.CompleteAll();
        for (var i = 0; i < _world->Nodes.Max; i++)
        {
            if (_world->Nodes.TryIterate(i, out var node, EntityRequireLevel.NotDispose))
                Decide(node);
        }
        _entities.RemoveAll(entity => entity != world.Singleton && !filter.Have(_world->Nodes[entity]->Classify));
        using var instances = new EntityInstanceQuery(world.EntityManager.EntityCapacity);
        foreach (var entity in _entities)
            instances.Set(_world->Nodes[entity]->Entity, _world->Nodes[entity]->Instance);

        using var builder = new SnapshotBuilder();
        foreach (var entity in _entities)
        {
            builder.Writer.WriteLiving(world, _world->Nodes[entity], instances);
            builder.Add(entity == world.Singleton ? EntitySnapType.WorldSingleton : EntitySnapType.Create);
        }
        return builder.Finish();
    }

    /// <summary>Whether an entity belongs into the snapshot. If so, it is appended to the list behind its owners.</summary>
    private bool Decide(EntityNode* node)
    {
        if (node == null)
            return true;
        if (_decisions.TryGetValue(node, out var isTaken))
            return isTaken;
        var parent = _world->Nodes[node->Parent];
        isTaken = !node->NeedDispose && Decide(parent) && Decide(_world->Nodes[node->Group]) && !ComesWith(parent, node->Id);
        _decisions[node] = isTaken;
        if (isTaken)
            _entities.Add(node);
        return isTaken;
    }

    /// <summary>Whether each new entity of the parent's kind brings a child of this kind along.</summary>
    private bool ComesWith(EntityNode* parent, int id)
    {
        var template = parent == null ? null : _world->Templates.GetById(parent->Id);
        for (var i = 0; template != null && i < template->Subs.Count; i++)
        {
            if (_world->Templates.SubNodes[template->Subs.Index + i]->Id == id)
                return true;
        }
        return false;
    }
}
