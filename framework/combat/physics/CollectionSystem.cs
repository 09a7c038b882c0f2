/*
 * Rebuilds the shared CollisionCollection from scratch in every update: one job stores a node for
 * each active body that is switched on and lists its index by feature, then another raises the
 * version of each list whose signature has changed. The wrapper hands its capacity over through a
 * static field, which OnCreate reads. The system owns the collection and publishes it on the
 * entity of the CombatTick singleton, so systems that fetch it in their own OnCreate must be
 * created later.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

public class PhysicsCollectionSystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedPhysicsCollectionSystem>
{
    /// <summary>The most bodies in the world.</summary>
    public int Capacity = UnmanagedPhysicsCollectionSystem.DefaultCapacity;

    /// <summary>
    /// OnCreate takes no capacity as an argument, so the value travels through the static field and
    /// must be set before OnCreate runs.
    /// </summary>
    protected override void InitializeParameter() => UnmanagedPhysicsCollectionSystem.CapacityOfNext = Capacity;

    /// <summary>
    /// Restores the default, so that this world's capacity doesn't carry over to the next system
    /// that is created.
    /// </summary>
    protected override void ClearParameter() =>
        UnmanagedPhysicsCollectionSystem.CapacityOfNext = UnmanagedPhysicsCollectionSystem.DefaultCapacity;
}

/// <summary>
/// Collects all bodies of a world into its <see cref="CollisionCollection"/>, in every tick. Other systems take the collection from the
/// singleton when they are created.
/// </summary>
public unsafe struct UnmanagedPhysicsCollectionSystem : IUnmanagedSystem
{
    public const int DefaultCapacity = 1024;

    internal static int CapacityOfNext = DefaultCapacity;

    public CollisionCollection Collisions;
    public int Capacity;
    private EntityQuery _bodies;
    private CollisionCollectJob _collect;

    public void OnCreate(ref SystemState state)
    {
        // Copied at once, because the static field only holds this world's value until
        // ClearParameter.
        Capacity = CapacityOfNext;
        Collisions = new(Capacity);
        _bodies = state.Begin().Active().All<MiniPhysicsBody, EntityClassify, Translation>().Finish(state);
        _collect = new(state, Collisions);
        state.EntityManager.Add(state.GetSingletonEntity<CombatTick>(), Collisions);
    }

    public void OnUpdate(ref SystemState state)
    {
        // Jobs that were dispatched earlier may still read the collection, so they must end before
        // it is cleared here.
        state.Dependency.Complete();
        Collisions.Clear();
        // Runs without parallel batches because all chunks add to the same buffers, and the index
        // that Add returns goes straight into the lists.
        state.Dispatch(_collect, _bodies, parallel: false);
        // Handles one list per index. Waiting for it means that lists and versions are complete
        // when the update returns.
        state.Dispatch(new CollisionVersionJob(Collisions), CollisionCollection.IndicesNum, run: 1).Complete();
    }

    /// <summary>
    /// Other systems and their jobs work with this same collection, so they must not use it after
    /// this.
    /// </summary>
    public void OnDestroy(ref SystemState state) => Collisions.Dispose();
}

/// <summary>Adds the bodies of a chunk, and their indexes to the lists that belong to their features.</summary>
public struct CollisionCollectJob(in SystemState state, CollisionCollection collisions) : IBatchJob
{
    public CollisionCollection Collisions = collisions;
    private PlacementHandles _placement = new(state);
    private ComponentHandle<MiniPhysicsBody> _bodies = state.GetComponentHandle<MiniPhysicsBody>(isReadOnly: true);
    private ComponentHandle<EntityClassify> _classifies = state.GetComponentHandle<EntityClassify>(isReadOnly: true);
    private ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
    private ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var placements = new Placements(batch, _placement);
        var bodies = batch.Get(_bodies);
        var classifies = batch.Get(_classifies);
        var switches = batch.Get(_switches);
        var statuses = batch.Get(_statuses);
        for (var i = 0; i < entities.Length; i++)
        {
            // A body that is switched off gets no node at all. Indexes can therefore shift from
            // tick to tick and must not be kept beyond one.
            if (!switches[i].RequireAbility(EntitySwitchableAbility.PhysicsBody))
                continue;
            ref var body = ref bodies[i];
            // The place of the node is what the lists store: an obstacle that is also static, at
            // place 7, puts 7 into both. As a ushort it can only tell 65,536 bodies apart, which
            // bounds a sensible Capacity.
            var place = (ushort)Collisions.Bodies.Add(new CollisionNode
            {
                Entity = entities[i],
                Classify = classifies[i],
                Body = placements.Place(i, body.Shape, body.Weight, body.Features),
            });
            if (body.HasFeature(PhysicsBodyFeatures.Reflective))
                Collisions.ReflectionIndices.Add(place);
            if (body.HasFeature(PhysicsBodyFeatures.Obstacle))
                Collisions.ObstacleIndices.Add(place);
            // The status hides the body from this list only. Its node and its entries in other
            // lists remain.
            if (body.HasFeature(PhysicsBodyFeatures.Visible) && !HasStatus(statuses, i, ActorStatusType.NotDetected))
                Collisions.VisibleIndices.Add(place);
            if (body.HasFeature(PhysicsBodyFeatures.Selectable))
                Collisions.SelectableIndices.Add(place);
            if (body.HasFeature(PhysicsBodyFeatures.Static))
                Collisions.StaticIndices.Add(place);
            // Triggers search this list alone, so a body that gains the status also loses its
            // existing contacts: the collision system no longer finds it and sets their exit.
            if (body.HasFeature(PhysicsBodyFeatures.Detectable) && !HasStatus(statuses, i, ActorStatusType.NotBeTriggerred))
                Collisions.Detectable.Add(place);
        }
    }

    /// <summary>
    /// Statuses are optional. A chunk without them gives an empty span, which must be checked
    /// before the row is read and counts as not having the status.
    /// </summary>
    private static bool HasStatus(Span<ActorStatusComponent> statuses, int row, ActorStatusType type) =>
        !statuses.IsEmpty && statuses[row].HasStatus(type);
}

/// <summary>
/// Increases the version of a list if its bodies have moved. This is detected by the length of the sum of their positions, in whole units.
/// </summary>
public readonly unsafe struct CollisionVersionJob(CollisionCollection collisions) : IJobFor
{
    /// <summary>
    /// Each index touches only its own entries in History and Versions. Bodies at (3, 0, 0) and (0,
    /// 0, 4) sum to (3, 0, 4), so the signature is 5. If the first moves to the origin it becomes
    /// 4, and the version goes up by one.
    /// </summary>
    public void Execute(int index)
    {
        var sum = default(float3);
        foreach (var place in collisions[index].AsArray())
            sum += collisions.Bodies[place]->Body.Position;
        var signature = Mathematics.ToInt(Mathematics.Length(sum));
        // An equal signature counts as no change, as with a list that stays empty and keeps 0.
        if (signature == collisions.History[index])
            return;
        collisions.History[index] = signature;
        collisions.Versions[index]++;
    }
}
