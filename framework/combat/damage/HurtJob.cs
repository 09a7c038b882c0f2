/*
 * Settles the hits that entities have collected since the last run. For each entity, Execute takes
 * the indexes in the actor's Write list, looks them up among the hits of the current frame, and
 * passes each counting hit through Modify, ApplyHurt and, for damage, AddHostility. The steps
 * share the hit's Result by reference, so each one sees the value left by the one before, and
 * readers of History find the final value and flags there. Death is decided once per entity, after
 * its last hit.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

/// <summary>Applies the hits that each entity has taken, after its own modifiers. Entities without health die.</summary>
public unsafe struct HurtJob(in SystemState state, int fightingCd) : IBatchJob
{
    /// <summary>
    /// Serves as both the cap of fury and its scale: a hit worth the whole MAX_HP counts as 1000,
    /// before the limits for a single hit apply.
    /// </summary>
    internal const int MostFury = 1000;
    private const int MostEnergy = 100;
    private const int MostMoney = 1_000_000;
    private const float LeastFuryOfHurt = 10;
    private const float MostFuryOfHurt = 500;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<ActorHurt> _actors = state.GetComponentHandle<ActorHurt>();
    private readonly ComponentHandle<EntityNumber> _numbers = state.GetComponentHandle<EntityNumber>(isReadOnly: true);
    private readonly ComponentHandle<EntityResources> _resources = state.GetComponentHandle<EntityResources>();
    private readonly ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>();
    private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>();
    private readonly BufferHandle<HurtModifer> _modifers = state.GetBufferHandle<HurtModifer>();
    private readonly BufferHandle<HostilityRecord> _records = state.GetBufferHandle<HostilityRecord>();

    public readonly void Execute(ChunkView batch, int index)
    {
        var hits = _world->Hits.GetHits(_world->Time.Frame);
        var actors = batch.Get(_actors);
        var numbers = batch.Get(_numbers);
        var resources = batch.Get(_resources);
        var statuses = batch.Get(_statuses);
        var lived = batch.Get(_lived);
        var modifers = batch.Get(_modifers);
        var records = batch.Get(_records);
        for (var i = 0; i < actors.Length; i++)
        {
            ref var actor = ref actors[i];
            // History holds only the hits of this run, so it is emptied even for entities that
            // took none.
            actor.History.Clear();
            var isDamaging = false;
            if (actor.Write.Count > 0)
            {
                var taken = actor.Write;
                actor.Write.Clear();
                for (var k = 0; k < taken.Count; k++)
                {
                    var hit = hits[taken[k]];
                    ref var result = ref hit->Result;
                    // Hits that missed or have no class change nothing, but they still reach the
                    // two steps below. A missed physical hit therefore counts as damaging for the
                    // fighting state and is listed in History.
                    if (result.Classify != HitClassify.Unknown && !result.HasStatus(HitStatus.Missed))
                    {
                        Modify(hit, modifers[i]);
                        ApplyHurt(ref result, numbers[i].Value, ref resources[i], statuses[i]);
                        if (HitClassifyHelper.IsClassify(result.Classify, HitClassifyFilter.Damages)
                            && !result.HasOptions(HitOptions.NoHostility))
                            AddHostility(records[i], hit);
                    }
                    isDamaging |= result.Classify is HitClassify.Physics or HitClassify.Magic;
                    if (!result.HasOptions(HitOptions.NoHurtEvent))
                        actor.History.Add(taken[k]);
                }
            }
            // Checked for every entity, with or without hits, so health that was lost in another
            // way also leads to death. It stands behind the loop, so that a later hit can still
            // restore health.
            if (resources[i].Hp <= 0)
                Die(ref resources[i], ref lived[i]);
            HitJob.KeepFighting(ref statuses[i], isDamaging, fightingCd);
        }
    }

    /// <summary>Applies the modifiers first. The rest of the hit is absorbed by the shields, beginning with the newest.</summary>
    private static void Modify(Hit* hit, DynamicBuffer<HurtModifer> modifers)
    {
        ref var result = ref hit->Result;
        // The hit's own factors come first, then the sums of the modifiers. For example, 100 * 1.5
        // + 20 = 170, and with times 0.5 and plus 10 the result is 170 * 0.5 + 10 = 95.
        result.Value = result.Value * hit->HitTimes + hit->HitPlus;
        var plus = 0f;
        var times = 1f;
        // Runs backwards, so that RemoveAt doesn't move entries that are still to be visited. A
        // modifier that returns false is used up and removed; one that doesn't apply to this class
        // is kept.
        for (var i = modifers.Length - 1; i >= 0; i--)
        {
            if (modifers[i].CanApply(result.Classify) && !modifers[i].Modify(ref plus, ref times))
                modifers.RemoveAt(i);
        }
        result.Value = result.Value * times + plus;
        for (var i = modifers.Length - 1; i >= 0; i--)
        {
            if (modifers[i].CanAbsorb(result.Classify) && !modifers[i].Absorb(ref result))
                modifers.RemoveAt(i);
        }
    }

    private static void ApplyHurt(ref HitResult hit, in EntityNumberElements numbers, ref EntityResources resources,
        in ActorStatusComponent status)
    {
        var type = hit.ResourceType;
        // The cast is limited to the range of an int, so that infinite damage doesn't heal.
        long amount = (int)hit.Value;
        var isImmune = status.HasStatus(ActorStatusType.ImmuneDamage);
        if (isImmune)
            hit.AddStatus(HitStatus.Immune);
        // Immunity to damage blocks only the loss of resources. The sum is made with a long, so it
        // can't overflow before Regain limits it.
        if (hit.FunctionType == HitFunctionType.PlusResources)
            resources[type] = Regain(resources[type] + amount, GetMost(type, numbers));
        else if (!isImmune)
            resources[type] = Consume(ref hit, type, resources[type], amount, status);

        if (hit.HasOptions(HitOptions.NoHurtFury))
            return;
        // With 1000 MAX_HP, a hit of 200 gives 200 fury, a hit of 5 is raised to 10, and a hit of
        // 800 is cut to 500. The total stops at 1000.
        var fury = Mathematics.Min(hit.Value * MostFury / numbers.MAX_HP, MostFuryOfHurt);
        resources.Fury = Math.Min(resources.Fury + (int)Mathematics.Max(fury, LeastFuryOfHurt), MostFury);
    }

    private static int Regain(long sum, float most) => (int)(sum > most ? most : Math.Clamp(sum, int.MinValue, int.MaxValue));

    private static int Consume(ref HitResult hit, EntityResourceType type, int current, long amount, in ActorStatusComponent status)
    {
        // The subtraction is done with a long and stops at 0: 300 health less 450 leaves 0, not
        // -150.
        var left = (int)Math.Clamp(current - amount, 0, int.MaxValue);
        if (type != EntityResourceType.Hp || left > 0)
            return left;
        if (status.HasStatus(ActorStatusType.ImmuneDeath))
            return 1;
        // Only the hit that takes the last health is marked. With 50 health and hits of 60 and 40,
        // the first one gets the flag, and the second finds 0.
        if (current > 0)
            hit.AddStatus(HitStatus.Killed);
        return 0;
    }

    /// <summary>
    /// A type without its own case gets the limit of money, so a new resource with another limit
    /// needs a case here.
    /// </summary>
    private static float GetMost(EntityResourceType type, in EntityNumberElements numbers) => type switch
    {
        EntityResourceType.Hp => numbers.MAX_HP,
        EntityResourceType.Mp => numbers.MAX_MP,
        EntityResourceType.Fury => MostFury,
        EntityResourceType.Energy => MostEnergy,
        _ => MostMoney,
    };

    /// <summary>Adds the damage to the record of the attacker. If there is no room for another record, it is dropped.</summary>
    private readonly void AddHostility(DynamicBuffer<HostilityRecord> records, Hit* hit)
    {
        EntityAbbr attacker = hit->From;
        // This is the value after modifiers and shields, without its fraction, and not the health
        // actually lost: 500 damage to an entity with 80 health adds 500.
        var value = (int)hit->Result.Value;
        foreach (ref var record in records.AsSpan())
        {
            if (record.Entity != attacker)
                continue;
            record.Value += value;
            record.Timer = _world->Time.Frame;
            return;
        }
        // Reached only if the attacker has no record yet, which keeps one record per attacker.
        // When the buffer is full, known attackers are still updated above.
        if (records.Length < Hostility.Retention)
            records.Add(new(attacker, value, _world->Time.Frame));
    }

    /// <summary>Kills the entity. One that was just born or resurrected keeps 1 health instead.</summary>
    private static void Die(ref EntityResources resources, ref EntityLived lived)
    {
        if (lived.State is EntityLiveState.Born or EntityLiveState.Resurgence)
            resources.Hp = 1;
        else
            lived.Kill(0);
    }
}
