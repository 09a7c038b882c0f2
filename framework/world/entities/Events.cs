using Engine.Entities;

namespace Framework.World;

/// <summary>The events of an entity that skills react to.</summary>
public enum EntityEventType
{
    ON_BIRTH,
    ON_DEATH,
    ON_HIT,
    /// <summary>The entity was hurt.</summary>
    ON_STURCT,
    ON_KILL,
    ON_COLLISION_ENTER,
    ON_COLLISION_UPDATE,
    ON_COLLISION_EXIT,
    ON_REFLECTION,
    ON_TIMER,
    ON_RESURGENCE,
    ON_RESET,
    MAX_NONE,
}

[Flags]
public enum EntityEventMask
{
    ON_BIRTH = 1 << EntityEventType.ON_BIRTH,
    ON_DEATH = 1 << EntityEventType.ON_DEATH,
    ON_HIT = 1 << EntityEventType.ON_HIT,
    ON_STURCT = 1 << EntityEventType.ON_STURCT,
    ON_KILL = 1 << EntityEventType.ON_KILL,
    ON_COLLISION_ENTER = 1 << EntityEventType.ON_COLLISION_ENTER,
    ON_COLLISION_UPDATE = 1 << EntityEventType.ON_COLLISION_UPDATE,
    ON_COLLISION_EXIT = 1 << EntityEventType.ON_COLLISION_EXIT,
    ON_REFLECTION = 1 << EntityEventType.ON_REFLECTION,
    ON_TIMER = 1 << EntityEventType.ON_TIMER,
    ON_RESURGENCE = 1 << EntityEventType.ON_RESURGENCE,
    ON_RESET = 1 << EntityEventType.ON_RESET,
}

/// <summary>The events of a world.</summary>
public enum SystemEventType
{
    CombatBegin,
    CombatEnd,
    RoundBegin,
    RoundEnd,
    EntitySpawn,
    EntityBirth,
    EntityDie,
    EntityResurgence,
    EntityDispose,
    MAX,
}

[Flags]
public enum SystemEventMask
{
    CombatBegin = 1 << SystemEventType.CombatBegin,
    CombatEnd = 1 << SystemEventType.CombatEnd,
    RoundBegin = 1 << SystemEventType.RoundBegin,
    RoundEnd = 1 << SystemEventType.RoundEnd,
    EntitySpawn = 1 << SystemEventType.EntitySpawn,
    EntityBirth = 1 << SystemEventType.EntityBirth,
    EntityDie = 1 << SystemEventType.EntityDie,
    EntityResurgence = 1 << SystemEventType.EntityResurgence,
    EntityDispose = 1 << SystemEventType.EntityDispose,
}

/// <summary>An event of a world, with the entity that it happened to.</summary>
public record struct SystemEvent(EntityAbbr Entity)
{
    public static implicit operator SystemEvent(EntityAbbr entity) => new(entity);

    public static implicit operator SystemEvent(Entity entity) => new(entity);
}

/// <summary>The entity whose events a launcher listens to.</summary>
public enum EventSourcesType { Parent, Self, Group, System }

/// <summary>The entity that acts on an event.</summary>
public enum EventExecutorType { Parent, Self, Group }

/// <summary>The state of a fight.</summary>
public enum CombatStatus { Prepare = 1, Combat, Succeed, Failed, End }

public record struct CombatMapMainComponent(CombatStatus Status) : IEntityComponent;
