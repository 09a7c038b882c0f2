using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

/// <summary>Components that the minds of units read.</summary>
internal static unsafe class AiAccess
{
    /// <summary>The entities that an entity sees. Without a sensor there are none.</summary>
    public static DynamicReader<ActorSensorTarget> GetSeen(this in EntityAccessor accessor, AccessorIndex entity) =>
        accessor.GetBuffer<ActorSensorTarget>(entity, FastAccessorIndex.EntitySensorTargets, safety: true);

    /// <summary>The entities that have hurt an entity.</summary>
    public static DynamicReader<HostilityRecord> GetHostile(this in EntityAccessor accessor, AccessorIndex entity) =>
        accessor.GetBuffer<HostilityRecord>(entity, FastAccessorIndex.EntityHostilityTargets, safety: true);

    public static AiSettingsComponent GetAiSettings(this in EntityAccessor accessor, AccessorIndex entity) =>
        *accessor.Get<AiSettingsComponent>(entity, FastAccessorIndex.AiSettingsComponent);

    /// <summary>The diameter of an entity's body.</summary>
    public static float GetWidth(this in EntityAccessor accessor, AccessorIndex entity) =>
        accessor.Get<MiniPhysicsBody>(entity, FastAccessorIndex.PhysicsBody)->Shape.Size.X;

    public static float GetDistanceSq(this in EntityAccessor accessor, AccessorIndex a, AccessorIndex b)
    {
        var offset = accessor.GetTranslation(a)->Value - accessor.GetTranslation(b)->Value;
        return Mathematics.Dot(offset, offset);
    }
}
