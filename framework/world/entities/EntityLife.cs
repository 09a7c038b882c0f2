using Engine.Entities;

namespace Framework.World;

/// <summary>Marks the entities that have a node.</summary>
public struct EntityNodeComponent : IEntityComponent;

/// <summary>Marks an entity for one tick after it was reset.</summary>
public struct EntityReseting : IEntityComponent;

/// <summary>
/// Marks an entity in the tick that creates or restores it. It holds the index of the template and the offset of the request in the
/// spawner's bytes, each -1 for none.
/// </summary>
public record struct EntitySpawning(int TemplateIndex, int SnapIndex) : IEntityComponent;

/// <summary>How long an entity lives, in ticks.</summary>
/// <param name="Life">The ticks to live; <see cref="int.MaxValue"/> for no limit.</param>
/// <param name="DelayDispose">The ticks from the beginning of dying to the disposal.</param>
/// <param name="Resurgence">The ticks from the beginning of dying to the resurrection, if the entity can be resurrected.</param>
public record struct EntityTimeData(int Life, int DelayDispose, int Resurgence) : IEntityComponent;

[Flags]
public enum EntitySwitchableAbility
{
    PhysicsBody = 1,
    PhysicsTrigger = 2,
    Behavior = 4,
    Sensor = 8,
    Movement = 16,
    Visible = 32,
}

/// <summary>The abilities of an entity.</summary>
/// <param name="DeadLimitation">The abilities that the entity has only while it lives.</param>
/// <param name="Value">The current abilities.</param>
public record struct EntityAbilitySwitch(EntitySwitchableAbility DeadLimitation, EntitySwitchableAbility Value) : IEntityComponent
{
    /// <summary>Whether the entity has all of these abilities.</summary>
    public readonly bool RequireAbility(EntitySwitchableAbility abilities) => (Value & abilities) == abilities;
}
