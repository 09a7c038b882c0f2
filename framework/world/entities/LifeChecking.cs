/*
 * Ages each entity in a chunk by one tick, copies the resulting state into its EntityNode and
 * raises the events that the entity's options ask for. Execute then reads the node's disposal
 * counter, which takes in both expired lives and requests made elsewhere: above 0 it uses up one
 * of a stack or disposes of the whole tree, below 0 it records a reset. DisposeNode and Follow
 * work through children and members with an explicit stack. The job only appends to its three
 * lists, so whoever runs it has to read and empty them between runs, and call Dispose at the end.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// Advances the life of all entities by a tick, and disposes of those that are due, together with their children and members. Its lists
/// tell the entity system which ones to destroy in the next tick. It must run on one worker, since a disposal reaches into other chunks.
/// </summary>
public unsafe struct LifeCheckingJob : IBatchJob
{
    private readonly WorldValues* _world;
    private readonly ComponentHandle<EntityLived> _lived;
    private readonly ComponentHandle<EntityCount> _counts;
    private readonly ComponentHandle<EntityTimeData> _times;
    private readonly ComponentHandle<EntitySetting> _settings;
    private readonly ComponentHandle<EntityAbilitySwitch> _switches;
    private readonly ComponentHandle<ActorStatusComponent> _statuses;

    /// <summary>The entities that were disposed, each once.</summary>
    public UnmanagedList<Entity> Disposing;

    /// <summary>The instance ids of <see cref="Disposing"/>, in the same order.</summary>
    public UnmanagedList<int> DisposingInstance;

    /// <summary>The entities that were reset.</summary>
    public UnmanagedList<Entity> Resets;

    public LifeCheckingJob(in SystemState state, int capacity)
    {
        _world = WorldValues.Of(state);
        _lived = state.GetComponentHandle<EntityLived>();
        _counts = state.GetComponentHandle<EntityCount>();
        _times = state.GetComponentHandle<EntityTimeData>(isReadOnly: true);
        _settings = state.GetComponentHandle<EntitySetting>(isReadOnly: true);
        _switches = state.GetComponentHandle<EntityAbilitySwitch>();
        _statuses = state.GetComponentHandle<ActorStatusComponent>();
        // The lists outlive a single run, hence the persistent allocation that Dispose has to
        // release.
        Disposing = new(capacity, AllocatorKind.Persistent);
        DisposingInstance = new(capacity, AllocatorKind.Persistent);
        Resets = new(capacity / 8, AllocatorKind.Persistent);
    }

    public void Dispose()
    {
        Disposing.Dispose();
        DisposingInstance.Dispose();
        Resets.Dispose();
    }

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var lived = batch.Get(_lived);
        var counts = batch.Get(_counts);
        var times = batch.Get(_times);
        var settings = batch.Get(_settings);
        var switches = batch.Get(_switches);
        var statuses = batch.Get(_statuses);
        for (var i = 0; i < entities.Length; i++)
        {
            var node = _world->Nodes[entities[i]];
            var options = settings[i].Options;
            // The state must advance before anything below reads it. With a DelayDispose of 3, an
            // entity that turns Dying in tick t is Dead in t+1 and t+2, and Disposing in t+3.
            lived[i].UpdateState((options & EntityOptions.Resuscitable) != 0, times[i]);
            var state = node->LiveState = lived[i].State;
            Announce(state, options, entities[i], ref switches[i]);

            // An expired life is turned into a request, so that it takes the same path as a
            // disposal asked for from outside.
            if (state == EntityLiveState.Disposing)
                node->SetDispose();
            if (node->NeedDispose)
            {
                // An entity that was disposed with its parent is gone, whatever its count.
                if ((options & EntityOptions.MinusAndResetTime) != 0 && counts[i].Value > 1 && !node->Disposed)
                {
                    counts[i].Value--;
                    // The next UpdateState turns Born straight into Alive, so Announce never sees
                    // this rebirth: no birth event is raised, and the abilities must be switched
                    // back on here. A count of 3 becomes 2, and clearing the counter drops all
                    // requests made so far.
                    lived[i].Born(_world->Time.Frame, times[i].Life);
                    switches[i].Value |= switches[i].DeadLimitation;
                    node->SetAlive();
                    continue;
                }
                DisposeNode(node);
            }
            else if (node->IsReset)
            {
                // Clearing the counter merges repeated requests: at -3 the entity is still listed
                // once. Without the Resetable option the request is dropped.
                node->SetAlive();
                if ((options & EntityOptions.Resetable) != 0)
                    Resets.Add(entities[i]);
            }
            // The span is empty for chunks whose entities lack this component. Writing the flag
            // each tick also clears it after a resurgence.
            if (!statuses.IsEmpty)
                statuses[i].Set(ActorStatusType.Dead, state is EntityLiveState.Dying or EntityLiveState.Dead or EntityLiveState.Disposing);
        }
    }

    /// <summary>Raises the events of a new state, and switches the abilities that an entity has only while it lives.</summary>
    private readonly void Announce(EntityLiveState state, EntityOptions options, Entity entity, ref EntityAbilitySwitch abilities)
    {
        // Born, Resurgence and Dying each last a single tick, so their events aren't repeated.
        // Alive, Dead and Disposing need nothing here.
        switch (state)
        {
            case EntityLiveState.Born:
                abilities.Value |= abilities.DeadLimitation;
                Raise(SystemEventType.EntityBirth, EntityOptions.RaiseBirthSystemEvent, options, entity);
                break;
            case EntityLiveState.Resurgence:
                abilities.Value |= abilities.DeadLimitation;
                Raise(SystemEventType.EntityResurgence, EntityOptions.RaiseResurgenceSystemEvent, options, entity);
                break;
            case EntityLiveState.Dying:
                Raise(SystemEventType.EntityDie, EntityOptions.RaiseDeathSystemEvent, options, entity);
                abilities.Value &= ~abilities.DeadLimitation;
                break;
        }
    }

    private readonly void Raise(SystemEventType type, EntityOptions wanted, EntityOptions options, Entity entity)
    {
        if ((options & wanted) != 0)
            _world->Events.Raise(type, entity);
    }

    /// <summary>
    /// Lists a node before whatever is reached through it. The stack is passed to Follow by value,
    /// which works only because copies of the list share their contents and count.
    /// </summary>
    private readonly void DisposeNode(EntityNode* root)
    {
        var pending = new UnmanagedList<nint>(128, AllocatorKind.Temporary);
        pending.Add((nint)root);
        while (pending.Count > 0)
        {
            var node = (EntityNode*)pending.Array[--pending.Count];
            // A requested reset must not prevent the disposal.
            if (node->IsReset)
                node->SetAlive();
            // A counter of 8 goes to 65544 and passes. A second visit would reach 131080, above
            // the threshold of 131072, so it is undone and the node skipped. That keeps entries
            // unique if a node is both child and member or was disposed in an earlier tick, and it
            // ends cycles.
            if (!node->SetDisposed(EntityNode.DISPOSED, EntityNode.DISPOSED_THRESHOLD))
                continue;
            Disposing.Add(node->Entity);
            DisposingInstance.Add(node->Instance);
            // The options come from the node, because a child or member may lie in another chunk
            // than the one being processed.
            Raise(SystemEventType.EntityDispose, EntityOptions.RaiseDisposingSystemEvent, node->Options, node->Entity);
            Follow(node, node->ChildRoot, areMembers: false, pending);
            Follow(node, node->MemberRoot, areMembers: true, pending);
        }
        pending.Dispose();
    }

    private readonly void Follow(EntityNode* node, EntityAbbr next, bool areMembers, UnmanagedList<nint> pending)
    {
        while (next.NotNull)
        {
            // NotNull also accepts disposed nodes, whose links are still needed to reach the
            // entries behind them. A broken link ends the walk, and the rest of that list isn't
            // followed.
            if (!_world->Nodes.TryGet(next, out var found, EntityRequireLevel.NotNull))
            {
                Log.Error($"Dispose {node->Entity} Disposing={node->Disposing} {(areMembers ? "Member" : "Child")} {next} Is Null");
                return;
            }
            pending.Add((nint)found);
            next = areMembers ? found->NextMate : found->NextSibling;
        }
    }
}
