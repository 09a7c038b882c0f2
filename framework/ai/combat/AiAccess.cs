using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

/// <summary>What minds read from entities.</summary>
internal static unsafe class AiAccess
{
    /// <summary>Whom an entity sees. Without a sensor that is nobody.</summary>
    public static DynamicReader<ActorSensorTarget> GetSeen(this EntityAccessor accessor, AccessorIndex entity) =>
        accessor.GetBuffer<ActorSensorTarget>(entity, FastAccessorIndex.EntitySensorTargets, safety: true);

    /// <summary>Who has hurt an entity.</summary>
    public static DynamicReader<HostilityRecord> GetHostile(this EntityAccessor accessor, AccessorIndex entity) =>
        accessor.GetBuffer<HostilityRecord>(entity, FastAccessorIndex.EntityHostilityTargets, safety: true);

    public static AiSettingsComponent GetAiSettings(this EntityAccessor accessor, AccessorIndex entity) =>
        *accessor.Get<AiSettingsComponent>(entity, FastAccessorIndex.AiSettingsComponent);

    /// <summary>The diameter of an entity's body.</summary>
    public static float GetWidth(this EntityAccessor accessor, AccessorIndex entity) =>
        accessor.Get<MiniPhysicsBody>(entity, FastAccessorIndex.PhysicsBody)->Shape.Size.X;

    public static float GetDistanceSq(this EntityAccessor accessor, AccessorIndex a, AccessorIndex b)
    {
        var offset = accessor.GetTranslation(a)->Value - accessor.GetTranslation(b)->Value;
        return Mathematics.Dot(offset, offset);
    }
}
