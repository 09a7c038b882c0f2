/*
 * Manages the lifetime of formations and the seats that members hold in them. A group owns the
 * formation in its component, and each seated member keeps a handle to the same formation along
 * with its seat index. OnUpdate creates formations first, then seats new members and frees the
 * seats of disposed ones. If groups end, their formations are cleared, members are disconnected,
 * and only then is the memory released. This order keeps members from holding a handle to a
 * disposed formation.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets the members of an entity move as a formation.</summary>
public class GroupFormationWrapper : SettingsComponentWrapper<GroupFormationComponent>, ICombatRuntimeTypeFilter
{
    /// <summary>The number of seats; at most <see cref="GroupFormationComponent.MaxCapacity"/>.</summary>
    public int Capacity = 16;
    public GroupFormationOptions Options;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    /// <summary>
    /// The template only carries the capacity and options. The formation itself is made by
    /// FormationCreateJob when a group spawns.
    /// </summary>
    protected override GroupFormationComponent Create(CombatTick tick) => GroupFormationComponent.CreateTemplate(Capacity, Options);
}

/// <summary>Gives an entity a seat in the formation of its group.</summary>
public class GroupFormationOccupierWrapper : SettingsComponentWrapper<GroupFormationOccupier>, ICombatRuntimeTypeFilter
{
    /// <summary>The priority for the seat when the entity is restored. A new entity has the priority 0.</summary>
    public int Priority;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    /// <summary>
    /// The index -1 means that there is no seat. MemberSpawnJob also takes it as the sign of a new
    /// member, so it must not be 0, which is a valid seat.
    /// </summary>
    protected override GroupFormationOccupier Create(CombatTick tick) => new() { Index = -1, Priority = Priority };
}

public class GroupFormationSystemWrapper : UnmanagedCombatSystemWrapper<GroupFormationSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;
}

/// <summary>
/// Creates the formations of new groups, gives their members seats, and releases the seats and formations of disposed ones.
/// </summary>
public struct GroupFormationSystem : IUnmanagedSystem
{
    private EntityQuery _newGroups;
    private EntityQuery _newMembers;
    private EntityQuery _leavingMembers;
    private EntityQuery _endingGroups;
    private EntityQuery _allMembers;
    private EntityQuery _allGroups;
    private FormationCreateJob _create;
    private MemberSpawnJob _seat;
    private MemberDisposeJob _leave;
    private FormationClearJob _clear;
    private MemberReleaseJob _release;
    private FormationDisposingJob _dispose;

    public void OnCreate(ref SystemState state)
    {
        _newGroups = state.Begin().Spawning().All<GroupFormationComponent>().Finish(state);
        _newMembers = state.Begin().Spawning().All<GroupFormationOccupier>().Finish(state);
        _leavingMembers = state.Begin().Disposing().All<GroupFormationOccupier>().Finish(state);
        _endingGroups = state.Begin().Disposing().All<GroupFormationComponent>().Finish(state);
        _allMembers = state.Begin().All<GroupFormationOccupier>().Finish(state);
        _allGroups = state.Begin().All<GroupFormationComponent>().Finish(state);
        _create = new(state);
        _seat = new(state);
        _leave = new(state);
        _clear = new(state);
        _release = new(state);
        _dispose = new(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        // Comes before the seating, so that members that spawn in the same update as their group
        // find a finished formation.
        state.Dispatch(_create, _newGroups);
        // Several members change the same formation, so one worker does it.
        state.Dispatch(_seat, _newMembers, parallel: false);
        state.Dispatch(_leave, _leavingMembers, parallel: false);
        // The remaining jobs go through all members, which is only needed when a group ends.
        if (_endingGroups.IsEmpty)
            return;
        // Members may outlive their group, and must not keep a disposed formation.
        state.Dispatch(_clear, _endingGroups);
        // Looks members up in the formations that were just cleared, so it must run after the
        // clearing and before the memory is released.
        state.Dispatch(_release, _allMembers);
        state.Dispatch(_dispose, _endingGroups);
    }

    /// <summary>
    /// Groups that still exist at the end never reach the disposing stage, so their formations are
    /// released here, whatever stage they are in.
    /// </summary>
    public void OnDestroy(ref SystemState state) => _allGroups.RunBatches(_dispose);

    public readonly struct FormationCreateJob(in SystemState state) : IBatchJob
    {
        private readonly ComponentHandle<GroupFormationComponent> _formations = state.GetComponentHandle<GroupFormationComponent>();

        public void Execute(ChunkView batch, int index)
        {
            // The loop variable is a reference, so Create changes the component itself. With a
            // copy, the new formation would be lost.
            foreach (ref var formation in batch.Get(_formations))
                formation.Create();
        }
    }

    public readonly unsafe struct MemberSpawnJob(in SystemState state) : IBatchJob
    {
        /// <summary>The radius of members without a body.</summary>
        private const float Radius = 0.5f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<GroupFormationOccupier> _occupiers = state.GetComponentHandle<GroupFormationOccupier>();
        private readonly ComponentHandle<MiniPhysicsBody> _bodies = state.GetComponentHandle<MiniPhysicsBody>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            var occupiers = batch.Get(_occupiers);
            var bodies = batch.Get(_bodies);
            for (var i = 0; i < entities.Length; i++)
            {
                ref var occupier = ref occupiers[i];
                // A restored member had a seat, and requests one with the same priority.
                var priority = occupier.Index < 0 ? 0 : occupier.Priority;
                // Both fields are reset before the search, because a restored member may carry an
                // index and a handle from its former formation. If no seat is found, it is left
                // cleanly without one.
                occupier.Index = -1;
                occupier.Group = default;
                var formation = FindFormation(entities[i]);
                if (formation.IsNull)
                    continue;
                // The radius is half of the first value of the shape, so 1.2 gives 0.6. The array
                // is empty if the entities of the batch have no body.
                occupier.Index = formation.Request(entities[i], bodies.IsEmpty ? Radius : bodies[i].Shape.Values.X / 2, priority);
                // The handle is kept only together with a seat. The other jobs rely on this and
                // take a member without a group as one that has nothing to follow or release.
                if (occupier.Index >= 0)
                    occupier.Group = formation;
            }
        }

        private GroupFormation FindFormation(Entity member)
        {
            // A group that is already being disposed is refused, so that no member joins a
            // formation that is about to be released.
            if (!_world->Nodes.TryGet(_world->Nodes[member]->Group, out var group, EntityRequireLevel.NotDispose))
                return default;
            // A group doesn't need to have a formation. The result is null then, and the member
            // simply gets no seat.
            var component = _world->Accessor.Get<GroupFormationComponent>(group, safety: true);
            return component == null ? default : component->Formation;
        }
    }

    public readonly struct MemberDisposeJob(in SystemState state) : IBatchJob
    {
        private readonly ComponentHandle<GroupFormationOccupier> _occupiers = state.GetComponentHandle<GroupFormationOccupier>();

        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            var occupiers = batch.Get(_occupiers);
            for (var i = 0; i < entities.Length; i++)
            {
                ref var occupier = ref occupiers[i];
                // A member with a higher claim may hold the seat by now. Without this check, the
                // seat of that other member would be released.
                if (!occupier.Group.IsNull && occupier.Group.Verify(ref occupier.Index, entities[i], out _))
                    occupier.Group.Restore(occupier.Index, entities[i]);
                occupier.Leave();
            }
        }
    }

    /// <summary>
    /// Empties the seats but keeps the memory, because MemberReleaseJob still has to search these
    /// formations.
    /// </summary>
    public readonly struct FormationClearJob(in SystemState state) : IBatchJob
    {
        private readonly ComponentHandle<GroupFormationComponent> _formations = state.GetComponentHandle<GroupFormationComponent>();

        public void Execute(ChunkView batch, int index)
        {
            foreach (ref var component in batch.Get(_formations))
            {
                if (!component.Formation.IsNull)
                    component.Formation.Clear();
            }
        }
    }

    /// <summary>Disconnects members from formations in which they have no seat any more.</summary>
    public readonly struct MemberReleaseJob(in SystemState state) : IBatchJob
    {
        private readonly ComponentHandle<GroupFormationOccupier> _occupiers = state.GetComponentHandle<GroupFormationOccupier>();

        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            var occupiers = batch.Get(_occupiers);
            for (var i = 0; i < entities.Length; i++)
            {
                // Searches by entity and doesn't trust the stored index. Members of other groups
                // are still found in their formations and stay connected.
                if (!occupiers[i].Group.IsNull && occupiers[i].Group.Find(entities[i]) < 0)
                    occupiers[i].Leave();
            }
        }
    }

    /// <summary>
    /// Used for ending groups during updates, and for all groups when the system is destroyed. No
    /// member may use the formation after this.
    /// </summary>
    public readonly struct FormationDisposingJob(in SystemState state) : IBatchJob
    {
        private readonly ComponentHandle<GroupFormationComponent> _formations = state.GetComponentHandle<GroupFormationComponent>();

        public void Execute(ChunkView batch, int index)
        {
            foreach (ref var formation in batch.Get(_formations))
                formation.Dispose();
        }
    }
}
