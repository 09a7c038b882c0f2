using Engine.Entities;

namespace Framework.World;

/// <summary>
/// The values that all systems of a world and their jobs read. Their address never changes while the world lives: a system takes the
/// pointer when it is created and hands it to its jobs. Asking the singleton in a tick would wait for all jobs.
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

    /// <summary>The tags that are switched on. Systems with another tag do nothing in the tick.</summary>
    public SystemEnabledComponent Enabled;

    /// <summary>The number from which movers take their highest speed.</summary>
    public SpeedNumberComponent SpeedNumber;

    /// <summary>The version of the ground, which grows when the ground changes.</summary>
    public NavVersion NavVersion;
    public EntityNodeStorage Nodes;
    public EntityAccessor Accessor;
    public EntitySpawner Spawner;
    public SystemEventQueue Events;
    public EntityTemplateManager Templates;

    /// <summary>
    /// The buffer for hits. Systems read it in a tick, not when they are created: the damage system comes behind those that hit.
    /// </summary>
    public DamageEventBuffer Hits;
    public ComponentSerializerManager Serializers;

    public static WorldValues* Of(in SystemState state) => state.GetSingleton<WorldValuesAddress>().Value;
}

/// <summary>Holds the address of the world's values on the singleton, where systems find it when they are created.</summary>
internal unsafe struct WorldValuesAddress(WorldValues* value) : IEntityComponent
{
    public readonly WorldValues* Value = value;
}
