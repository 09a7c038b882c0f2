/*
 * Gives each component that is looked up often a fixed slot number and pairs it with that
 * component's type index. The initializer writes the indexes into an array by slot, and
 * RandomAccessorJob passes such an array to EntityAccessor.Add, which resolves each slot once per
 * chunk. Later lookups by slot only index a table, so the array must be filled before chunks are
 * added.
 */
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// Slots for the components that are asked for most. Each chunk's record knows their places, which saves a search. The order is that of
/// <see cref="FastAccessorIndexInitializer"/>.
/// </summary>
public enum FastAccessorIndex
{
    EntityClassify,
    EntityLived,
    EntityCount,
    EntityCustomData,
    EntityLevel,
    EntityResources,
    EntityNumber,
    EntityNumberOrigin,
    Translation,
    Rotation,
    Facing,
    /// <summary>
    /// Holds ActorStaticDummies, so that is the T to ask for. EntityAccessor.Get casts the stored
    /// address to T without comparing types.
    /// </summary>
    Dummies,
    Velocity,
    Acceleration,
    Movement,
    Steering,
    PhysicsBody,
    LauncherInput,
    EntityBlackboard,
    RoutineLauncher,
    Operational,
    ActorHit,
    ActorHurt,
    ActorBody,
    ActorStatus,
    HitModifer,
    HurtModifer,
    CollisionEvent,
    EntityTarget,
    EntitySensor,
    EntitySensorTargets,
    EntityHostilityTargets,
    FormationOccupier,
    VertexPathRef,
    AiSettingsComponent,
    SoloTaskComponent,
    /// <summary>
    /// Equals the number of slots before it, 36. It must not exceed RandomAccessor.ELE, 40: slot 40
    /// of chunk 0 would land on column 40, which is slot 0 of chunk 1.
    /// </summary>
    MAX_NONE,
}

public static unsafe class FastAccessorIndexInitializer
{
    /// <summary>Writes the type index of each slot, in the order of the slots.</summary>
    public static void InitFastAccessorIndexArray(UnmanagedArray<int> types)
    {
        // An entry's position is its slot: ActorStaticDummies stands at 11, the value of Dummies.
        // An entry inserted in only one of the two lists would shift every later slot to another
        // component.
        ReadOnlySpan<int> indexes =
        [
            ComponentRegistry.IndexOf<EntityClassify>(),
            ComponentRegistry.IndexOf<EntityLived>(),
            ComponentRegistry.IndexOf<EntityCount>(),
            ComponentRegistry.IndexOf<EntityCustomData>(),
            ComponentRegistry.IndexOf<EntityLevel>(),
            ComponentRegistry.IndexOf<EntityResources>(),
            ComponentRegistry.IndexOf<EntityNumber>(),
            ComponentRegistry.IndexOf<EntityNumberOrigin>(),
            ComponentRegistry.IndexOf<Translation>(),
            ComponentRegistry.IndexOf<Rotation>(),
            ComponentRegistry.IndexOf<Facing>(),
            ComponentRegistry.IndexOf<ActorStaticDummies>(),
            ComponentRegistry.IndexOf<Velocity>(),
            ComponentRegistry.IndexOf<Acceleration>(),
            ComponentRegistry.IndexOf<Movement>(),
            ComponentRegistry.IndexOf<MotionSteering>(),
            ComponentRegistry.IndexOf<MiniPhysicsBody>(),
            ComponentRegistry.IndexOf<LauncherInput>(),
            ComponentRegistry.IndexOf<EntityBlackboard>(),
            ComponentRegistry.IndexOf<RoutineLauncher>(),
            ComponentRegistry.IndexOf<Operational>(),
            ComponentRegistry.IndexOf<ActorHit>(),
            ComponentRegistry.IndexOf<ActorHurt>(),
            ComponentRegistry.IndexOf<ActorBodyComponent>(),
            ComponentRegistry.IndexOf<ActorStatusComponent>(),
            ComponentRegistry.IndexOf<HitModifer>(),
            ComponentRegistry.IndexOf<HurtModifer>(),
            ComponentRegistry.IndexOf<CollisionEvent>(),
            ComponentRegistry.IndexOf<EntityTarget>(),
            ComponentRegistry.IndexOf<ActorSensor>(),
            ComponentRegistry.IndexOf<ActorSensorTarget>(),
            ComponentRegistry.IndexOf<HostilityRecord>(),
            ComponentRegistry.IndexOf<GroupFormationOccupier>(),
            ComponentRegistry.IndexOf<VertexPathRefComponent>(),
            ComponentRegistry.IndexOf<AiSettingsComponent>(),
            ComponentRegistry.IndexOf<SoloTaskComponent>(),
        ];
        // The list sets the length, so the array needs room for 36 entries. Further ones keep
        // their value, and FindComponent treats a 0 as a missing component.
        for (var i = 0; i < indexes.Length; i++)
            *types[i] = indexes[i];
    }
}
