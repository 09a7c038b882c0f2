using Engine.Entities;
using Framework.World;

namespace Game.Modes;

/// <summary>
/// Notices that the enemies who are left neither get anywhere nor strike or are struck. Whatever holds them there, nobody can reach them.
/// </summary>
internal sealed unsafe class Standstill(CombatWorld world, EntityQuery bodies)
{
    /// <summary>The seconds in which something must happen, and how far somebody has to get in them, in units.</summary>
    private const float Patience = 20, Step = 1;

    private readonly Dictionary<Entity, float3> _places = [];
    private int _since;

    /// <summary>Looks at the last tick. It must be called in every one.</summary>
    public bool Lasts()
    {
        var frame = world.Time.Frame;
        if (_since == 0 || WasAnybodyStruck() || frame % world.Tick.Rate == 0 && IsAnybodyElsewhere())
            _since = frame;
        return frame - _since > Patience * world.Tick.Rate;
    }

    private bool WasAnybodyStruck()
    {
        var hits = world.Values->Hits.GetHistories(world.Time.Frame);
        for (var i = 0; i < hits.Count; i++)
        {
            if (HitClassifyHelper.IsClassify(hits[i]->Result.Classify, HitClassifyFilter.Damages))
                return true;
        }
        return false;
    }

    /// <summary>Whether an enemy is new, or away from where he was when this was last true.</summary>
    private bool IsAnybodyElsewhere()
    {
        var isElsewhere = false;
        foreach (var entity in new FoundEntities(bodies))
        {
            if (world.EntityManager.Get<EntityClassify>(entity).Camp != EntityCamp.CampB)
                continue;
            var place = world.EntityManager.Get<Translation>(entity).Value;
            if (_places.TryGetValue(entity, out var before) && float3.Distance(place, before) < Step)
                continue;
            _places[entity] = place;
            isElsewhere = true;
        }
        return isElsewhere;
    }
}
