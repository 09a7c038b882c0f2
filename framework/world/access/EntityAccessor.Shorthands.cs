/*
 * Gives the most used components of an entity a short, typed way in. Nearly all methods pass the
 * component type and its FastAccessorIndex entry to Get or GetBuffer, and hand back a pointer or a
 * DynamicReader. Those for the body and the dummies do more: GetBody follows the component to its
 * native part, and GetDummyPosition adds the entity's translation to GetDummyOffset, which in turn
 * reads the rotation or the facing.
 */
using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

// Accessors for the components that are asked for most.
public unsafe partial struct EntityAccessor
{
    /// <summary>
    /// The type argument and the FastAccessorIndex entry have to name the same component, here and
    /// in the methods below, so change them together.
    /// </summary>
    public readonly EntityLived* GetLived(AccessorIndex index, bool safety = false) =>
        Get<EntityLived>(index, FastAccessorIndex.EntityLived, safety);

    /// <summary>
    /// Hands out the number itself instead of a pointer, so a caller can read the count here but
    /// not write it.
    /// </summary>
    public readonly int GetCount(AccessorIndex index, bool safety = false) =>
        Get<EntityCount>(index, FastAccessorIndex.EntityCount, safety)->Value;

    /// <summary>
    /// The reader holds the address of the buffer, so fetch it again after a structural change
    /// instead of keeping it.
    /// </summary>
    public readonly DynamicReader<EntityCustomData> GetCustomData(AccessorIndex index) =>
        GetBuffer<EntityCustomData>(index, FastAccessorIndex.EntityCustomData);

    /// <summary>
    /// Takes no safety flag, as GetSolo below, so the default of Get applies.
    /// </summary>
    public readonly EntityLevel* GetLevel(AccessorIndex index) => Get<EntityLevel>(index, FastAccessorIndex.EntityLevel);

    public readonly EntityResources* GetResources(AccessorIndex index, bool safety = false) =>
        Get<EntityResources>(index, FastAccessorIndex.EntityResources, safety);

    /// <summary>
    /// AddGain passes the target of this pointer by reference, so the gain is written through it
    /// and not into a local copy.
    /// </summary>
    public readonly EntityNumber* GetNumber(AccessorIndex index, bool safety = false) =>
        Get<EntityNumber>(index, FastAccessorIndex.EntityNumber, safety);

    /// <summary>Adds to one of a fighter's numbers for an accessory, or takes it away again.</summary>
    public readonly void AddGain(AccessorIndex index, EntityNumberTypes type, float amount) =>
        Get<EntityNumberGains>(index)->Add(ref *GetNumber(index), type, amount);

    public readonly EntityNumberOrigin* GetOrigin(AccessorIndex index, bool safety = false) =>
        Get<EntityNumberOrigin>(index, FastAccessorIndex.EntityNumberOrigin, safety);

    public readonly Translation* GetTranslation(AccessorIndex index, bool safety = false) =>
        Get<Translation>(index, FastAccessorIndex.Translation, safety);

    public readonly Rotation* GetRotation(AccessorIndex index, bool safety = false) =>
        Get<Rotation>(index, FastAccessorIndex.Rotation, safety);

    public readonly Facing* GetFacing(AccessorIndex index, bool safety = false) =>
        Get<Facing>(index, FastAccessorIndex.Facing, safety);

    public readonly Velocity* GetVelocity(AccessorIndex index, bool safety = false) =>
        Get<Velocity>(index, FastAccessorIndex.Velocity, safety);

    public readonly Acceleration* GetAcceleration(AccessorIndex index, bool safety = false) =>
        Get<Acceleration>(index, FastAccessorIndex.Acceleration, safety);

    public readonly Movement* GetMovement(AccessorIndex index, bool safety = false) =>
        Get<Movement>(index, FastAccessorIndex.Movement, safety);

    public readonly LauncherInput* GetInput(AccessorIndex index, bool safety = false) =>
        Get<LauncherInput>(index, FastAccessorIndex.LauncherInput, safety);

    public readonly EntityBlackboard* GetBlackboard(AccessorIndex index, bool safety = false) =>
        Get<EntityBlackboard>(index, FastAccessorIndex.EntityBlackboard, safety);

    public readonly RoutineLauncher* GetLauncher(AccessorIndex index, bool safety = false) =>
        Get<RoutineLauncher>(index, FastAccessorIndex.RoutineLauncher, safety);

    public readonly Operational* GetOperational(AccessorIndex index, bool safety = false) =>
        Get<Operational>(index, FastAccessorIndex.Operational, safety);

    public readonly ActorHit* GetHit(AccessorIndex index, bool safety = false) =>
        Get<ActorHit>(index, FastAccessorIndex.ActorHit, safety);

    public readonly ActorHurt* GetHurt(AccessorIndex index, bool safety = false) =>
        Get<ActorHurt>(index, FastAccessorIndex.ActorHurt, safety);

    /// <summary>The native part of the entity's body. It counts as missing until the body has been made.</summary>
    public readonly ActorBodyNative* GetBody(AccessorIndex index, bool safety = false)
    {
        // A missing component and a body that isn't made yet both end as a null body, so one test
        // covers them. With safety the caller gets that null and has to check it; without safety a
        // null body throws.
        var component = Get<ActorBodyComponent>(index, FastAccessorIndex.ActorBody, safety);
        var body = component == null ? null : component->Body;
        return body != null || safety ? body : throw new NullReferenceException("The entity's body hasn't been made yet.");
    }

    public readonly ActorStatusComponent* GetStatus(AccessorIndex index, bool safety = false) =>
        Get<ActorStatusComponent>(index, FastAccessorIndex.ActorStatus, safety);

    /// <summary>
    /// A reader without a header has length 0 and an empty span, so a loop over AsSpan simply does
    /// nothing for it.
    /// </summary>
    public readonly DynamicReader<HitModifer> GetHitModifiers(AccessorIndex index, bool safety = false) =>
        GetBuffer<HitModifer>(index, FastAccessorIndex.HitModifer, safety);

    public readonly DynamicReader<HurtModifer> GetHurtModifiers(AccessorIndex index, bool safety = false) =>
        GetBuffer<HurtModifer>(index, FastAccessorIndex.HurtModifer, safety);

    public readonly DynamicReader<CollisionEvent> GetCollisionEvent(AccessorIndex index, bool safety = false) =>
        GetBuffer<CollisionEvent>(index, FastAccessorIndex.CollisionEvent, safety);

    public readonly EntityTarget* GetTarget(AccessorIndex index, bool safety = false) =>
        Get<EntityTarget>(index, FastAccessorIndex.EntityTarget, safety);

    public readonly SoloTaskComponent* GetSolo(AccessorIndex index) => Get<SoloTaskComponent>(index, FastAccessorIndex.SoloTaskComponent);

    /// <summary>The offset from the entity to one of its points, turned as the entity is now. Zero for an entity without points.</summary>
    public readonly float3 GetDummyOffset(AccessorIndex index, ActorStaticDummyType id)
    {
        // The root is the entity's own position, so its offset is zero and no component is looked
        // up.
        if (id == ActorStaticDummyType.ROOT)
            return default;
        // Points are optional, so this asks with safety and treats null as an offset of zero.
        var dummies = Get<ActorStaticDummies>(index, FastAccessorIndex.Dummies, true);
        if (dummies == null)
            return default;
        var dummy = dummies->Get(id);
        // Offsets are stored unturned. With an offset of (1, 0, 0) and a half turn about the y
        // axis, None keeps (1, 0, 0), while a point that follows the turned component gives (-1,
        // 0, 0). Any follow type other than None and Rotation uses the facing. Only the chosen arm
        // fetches its component, and it does so without safety.
        return dummy.Follow switch
        {
            ActorStaticDummyFollowType.None => dummy.Offset,
            ActorStaticDummyFollowType.Rotation => Mathematics.Rotate(GetRotation(index)->Value, dummy.Offset),
            _ => Mathematics.Rotate(GetFacing(index)->Value, dummy.Offset),
        };
    }

    /// <summary>
    /// Adds the turned offset to the translation: an entity at (10, 0, 5) with an offset of (-1, 0,
    /// 0) gives (9, 0, 5). For ROOT, or an entity without points, the result is the translation
    /// itself, which is read without safety.
    /// </summary>
    public readonly float3 GetDummyPosition(AccessorIndex index, ActorStaticDummyType id) =>
        GetTranslation(index)->Value + GetDummyOffset(index, id);
}
