using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Combat;

[RunsBehind(typeof(PhysicsCollectionSystemWrapper))]
public class CollisionSystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedCollisionSystem>;

/// <summary>
/// Updates the contacts of all triggers with detectable bodies. A contact lasts from the tick in which the trigger accepts the body to the
/// first one in which they don't touch any more. In that tick the contact is still listed with its end, and in the next it is removed.
/// </summary>
public unsafe struct UnmanagedCollisionSystem : IUnmanagedSystem
{
    public CollisionCollection Collisions;
    private EntityQuery _triggers;
    private BodyCircles _circles;
    private CollisionCheckJob _check;

    public void OnCreate(ref SystemState state)
    {
        Collisions = state.GetSingleton<CollisionCollection>();
        _triggers = state.Begin().Active().All<PhysicsTrigger, EntityClassify>().Finish(state);
        _circles = new(Collisions.Detectable.Capacity);
        _check = new(state, Collisions, _circles);
    }

    public void OnUpdate(ref SystemState state)
    {
        state.Dispatch(new BodyCirclesJob(_circles, Collisions.Bodies, Collisions.Detectable));
        state.Dispatch(_check, _triggers);
    }

    public void OnDestroy(ref SystemState state) => _circles.Dispose();
}

/// <summary>Finds the bodies that each trigger of a chunk touches, and updates its contacts.</summary>
public unsafe struct CollisionCheckJob(in SystemState state, CollisionCollection collisions, BodyCircles circles) : IBatchJob
{
    private const int Candidates = 32;
    private const float Thousandths = 1000;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly PlacementHandles _placement = new(state);
    private readonly ComponentHandle<PhysicsTrigger> _triggers = state.GetComponentHandle<PhysicsTrigger>(isReadOnly: true);
    private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
    private readonly ComponentHandle<PhysicsTriggerCounter> _counters = state.GetComponentHandle<PhysicsTriggerCounter>();
    private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>();
    private readonly BufferHandle<CollisionEvent> _events = state.GetBufferHandle<CollisionEvent>();

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var placements = new Placements(batch, _placement);
        var triggers = batch.Get(_triggers);
        var switches = batch.Get(_switches);
        var counters = batch.Get(_counters);
        var lived = batch.Get(_lived);
        var events = batch.Get(_events);
        var candidates = new UnmanagedList<Candidate>(Candidates, AllocatorKind.Temporary);
        var near = (ushort*)NativeMemory.Allocate(collisions.Detectable.Count * sizeof(ushort), sizeof(ushort), AllocatorKind.Temporary);
        for (var i = 0; i < entities.Length; i++)
        {
            ref var trigger = ref triggers[i];
            var node = _world->Nodes[entities[i]];
            var reach = new Reach { Node = node, Trigger = ref trigger, Near = near };
            if (switches[i].RequireAbility(EntitySwitchableAbility.PhysicsTrigger))
                Look(ref reach, placements.Place(i, trigger.Shape));

            var room = trigger.Capacity - GoOn(events[i], ref reach);
            var needed = Math.Min(room, counters[i].MaxApply - counters[i].Applied);
            // A full trigger needs no further search.
            if (needed < 1 || reach.Count == 0)
                continue;
            candidates.Count = 0;
            for (var k = 0; k < reach.Count; k++)
            {
                ref var body = ref FindBody(reach, k);
                if (Touches(reach, body, out var distanceSq))
                    candidates.Add(new Candidate { Entity = body.Entity, DistanceSq = distanceSq });
            }
            if (candidates.Count == 0)
                continue;
            SortNeeded(candidates, needed, node, ref trigger.Evaluator);
            needed = Math.Min(needed, candidates.Count);
            for (var k = 0; k < needed; k++)
                events[i].Add(new() { Enter = _world->Time.Frame, Exit = -1, To = candidates.Array[k].Entity });
            counters[i].Applied += (ushort)needed;
            if (counters[i].Applied >= counters[i].MaxApply)
                lived[i].Kill(0);
        }
    }

    /// <summary>Ends or continues the existing contacts, removes their bodies from the reach, and returns how many continue.</summary>
    private readonly int GoOn(DynamicBuffer<CollisionEvent> events, ref Reach reach)
    {
        var lasting = 0;
        for (var i = events.Length - 1; i >= 0; i--)
        {
            ref var contact = ref events[i];
            if (contact.Exit > 0)
                events.RemoveAt(i);
            else if (Take(ref reach, contact.To))
                lasting++;
            else
                contact.Exit = _world->Time.Frame;
        }
        return lasting;
    }

    private readonly bool Take(ref Reach reach, EntityAbbr entity)
    {
        for (var i = 0; i < reach.Count; i++)
        {
            ref var body = ref FindBody(reach, i);
            if (body.Entity != entity)
                continue;
            if (!Touches(reach, body, out _))
                return false;
            reach.RemoveAt(i);
            return true;
        }
        return false;
    }

    /// <summary>Finds the bodies that the trigger may touch.</summary>
    private readonly void Look(ref Reach reach, in CollisionBody placed)
    {
        var options = reach.Trigger.Options;
        reach.Count = circles.Find(placed, options, collisions.Detectable.Count, reach.Near);
        reach.Counted = new(
            (options & PhysicsTriggerOptions.IgnoreAxisX) == 0 ? 1 : 0,
            (options & PhysicsTriggerOptions.IgnoreAxisY) == 0 ? 1 : 0,
            (options & PhysicsTriggerOptions.IgnoreAxisZ) == 0 ? 1 : 0);
        reach.Placed = placed;
        reach.Placed.Position *= reach.Counted;
    }

    private readonly ref CollisionNode FindBody(in Reach reach, int place) =>
        ref collisions.Bodies.GetArray[collisions.Detectable.GetArray[reach.Near[place]]];

    private readonly bool Touches(in Reach reach, in CollisionNode body, out float distanceSq)
    {
        distanceSq = 0;
        if (body.Entity == reach.Node->Entity || !_world->Nodes.TryGet(body.Entity, out var target, EntityRequireLevel.NotNull) ||
            !reach.Trigger.Filter.Pass(reach.Node, target))
            return false;
        var placed = (reach.Trigger.Options & PhysicsTriggerOptions.IgnoreTargetVolume) == 0
            ? body.Body
            : new() { ShapeType = PhysicsShapeType.Point, Position = body.Body.Position };
        placed.Position *= reach.Counted;
        if (!TriggerCasters.Cast(reach.Placed, placed, out _))
            return false;
        var offset = placed.Position - reach.Placed.Position;
        distanceSq = Mathematics.Dot(offset, offset);
        return true;
    }

    /// <summary>
    /// Removes candidates that the evaluators reject, and moves the best ones to the front. Without evaluators these are the nearest. A
    /// candidate that was pushed back isn't compared again, so a better one than the last may be left out.
    /// </summary>
    private readonly void SortNeeded(UnmanagedList<Candidate> candidates, int needed, EntityNode* master, ref BlobEvaluators evaluators)
    {
        for (var i = candidates.Count - 1; i >= 0; i--)
        {
            ref var candidate = ref candidates.Array[i];
            if (evaluators.Count < 1)
            {
                candidate.Priority = long.MaxValue - (long)(candidate.DistanceSq * Thousandths);
                continue;
            }
            var target = _world->Nodes[candidate.Entity];
            var random = DeterministicRandom.Create(_world->Time.Frame, master->Instance, target->Instance);
            candidate.Priority = evaluators.Evaluate(master, target, &_world->Accessor, &random);
            if (candidate.Priority < 0)
                candidates.RemoveAt(i);
        }
        for (var i = needed; i < candidates.Count; i++)
        {
            ref var candidate = ref candidates.Array[i];
            for (var k = 0; k < needed; k++)
            {
                ref var before = ref candidates.Array[k];
                if (candidate.Priority < before.Priority)
                    continue;
                (candidate, before) = (before, candidate);
                break;
            }
        }
    }

    /// <summary>A trigger at its position, with the near bodies that it has no contact with.</summary>
    private ref struct Reach
    {
        public EntityNode* Node;
        public ref PhysicsTrigger Trigger;
        public CollisionBody Placed;

        /// <summary>The factor for each axis: 1 if its distances count, and 0 if not.</summary>
        public float3 Counted;

        /// <summary>The indexes of the bodies in the list of detectable ones, in ascending order.</summary>
        public ushort* Near;
        public int Count;

        public void RemoveAt(int place)
        {
            Count--;
            for (; place < Count; place++)
                Near[place] = Near[place + 1];
        }
    }

    private struct Candidate
    {
        public EntityAbbr Entity;
        public float DistanceSq;
        public long Priority;
    }
}
