/*
 * Processes the hits that attackers registered during the current tick. For each attacker it takes
 * the indices from Write, modifies the hits in the shared buffer, adds fury, records them in
 * History for GetDamageAction and passes the indices to the targets. DamageSystem dispatches it
 * before HurtJob, which shares the fury limit.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

/// <summary>Applies the attackers' modifiers to their hits, and passes the hits on to their targets.</summary>
public unsafe struct HitJob(in SystemState state, int fightingCd) : IBatchJob
{
    private const int FuryOfHit = 100;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<ActorHit> _actors = state.GetComponentHandle<ActorHit>();
    private readonly ComponentHandle<EntityResources> _resources = state.GetComponentHandle<EntityResources>();
    private readonly ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>();
    private readonly BufferHandle<HitModifer> _modifers = state.GetBufferHandle<HitModifer>();

    public readonly void Execute(ChunkView batch, int index)
    {
        var hits = _world->Hits.GetHits(_world->Time.Frame);
        var actors = batch.Get(_actors);
        var resources = batch.Get(_resources);
        var statuses = batch.Get(_statuses);
        var modifers = batch.Get(_modifers);
        for (var i = 0; i < actors.Length; i++)
        {
            ref var actor = ref actors[i];
            // Cleared before the early exit, so that an actor without new hits doesn't keep
            // showing old ones.
            actor.History.Clear();
            if (actor.Write.Count == 0)
                continue;
            var made = actor.Write;
            // Indices left here would be looked up among the hits of another frame in the next
            // run.
            actor.Write.Clear();
            var isDamaging = false;
            for (var k = 0; k < made.Count; k++)
            {
                var hit = hits[made[k]];
                var classify = hit->Result.Classify;
                Modify(hit, classify, modifers[i]);
                // One physical or magic hit is enough to mark the whole tick as damaging.
                isDamaging |= classify is HitClassify.Physics or HitClassify.Magic;
                // Fury is given per hit, whatever its damage: three hits add 300, up to the limit.
                if (!hit->Result.HasOptions(HitOptions.NoHitFury))
                    resources[i].Fury = Math.Min(resources[i].Fury + FuryOfHit, HurtJob.MostFury);
                if (!hit->Result.HasOptions(HitOptions.NoHitEvent))
                    actor.History.Add(made[k]);
                // The target may belong to another batch, so this writes outside the entities that
                // Execute was given.
                _world->Accessor.GetHurt(hit->To)->Write.Add(made[k]);
            }
            KeepFighting(ref statuses[i], isDamaging, fightingCd);
        }
    }

    /// <summary>Updates the status Fighting, which lasts for some time after each hit.</summary>
    internal static void KeepFighting(ref ActorStatusComponent status, bool isDamaging, int fightingCd)
    {
        // A damaging hit restarts the full time instead of adding to it. Otherwise each call takes
        // one frame off.
        if (isDamaging)
            status.ForceSet(ActorStatusType.Fighting, fightingCd);
        else
            status.ForceSubtract(ActorStatusType.Fighting, 1);
    }

    private static void Modify(Hit* hit, HitClassify classify, DynamicBuffer<HitModifer> modifers)
    {
        // Neutral values, set even for a hit of unknown class, which no modifier may change.
        hit->HitPlus = 0;
        hit->HitTimes = 1;
        if (classify == HitClassify.Unknown)
            return;
        // Runs backwards because RemoveAt moves the later entries down, which would make a forward
        // loop skip one.
        for (var i = modifers.Length - 1; i >= 0; i--)
        {
            ref var modifer = ref modifers[i];
            // A modifier that doesn't fit the class is not consumed. One whose Modify returns
            // false is dropped.
            if (modifer.CanApply(classify) && !modifer.Modify(ref hit->HitPlus, ref hit->HitTimes, consume: true))
                modifers.RemoveAt(i);
        }
    }
}
