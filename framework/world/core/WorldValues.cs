using Engine.Entities;

namespace Framework.World;

/// <summary>
/// What all systems of a world and their jobs read. It lies at one address as long as the world lives: a system takes the pointer when it
/// is created, hands it to its jobs, and never asks the singleton in a tick, since that waits for all jobs.
/// </summary>
/// <remarks>
/// The world sets time, tick, kind and tags. The system that makes one of the others puts it here in its create step, and into the
/// singleton's component of that type; until then it is empty.
/// </remarks>
public unsafe struct WorldValues
{
    public CombatTime Time;
    public CombatTick Tick;
    public CombatRuntimeType RuntimeType;

    /// <summary>A system with a tag does nothing in a tick in which the tag is switched off.</summary>
    public SystemEnabledComponent Enabled;

    /// <summary>From what movers have their highest speed.</summary>
    public SpeedNumberComponent SpeedNumber;

    /// <summary>When the ground last changed.</summary>
    public NavVersion NavVersion;
    public EntityNodeStorage Nodes;
    public EntityAccessor Accessor;
    public EntitySpawner Spawner;
    public SystemEventQueue Events;
    public EntityTemplateManager Templates;

    /// <summary>Taken in a tick, not when a system is created: the damage system comes behind those that hit.</summary>
    public DamageEventBuffer Hits;
    public ComponentSerializerManager Serializers;

    public static WorldValues* Of(in SystemState state) => state.GetSingleton<WorldValuesAddress>().Value;
}

/// <summary>Where systems find the values of their world when they are created.</summary>
internal unsafe struct WorldValuesAddress(WorldValues* value) : IEntityComponent
{
    public readonly WorldValues* Value = value;
}
