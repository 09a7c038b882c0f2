using Engine.Entities;

namespace Framework.World;

/// <summary>The settings of the entity system, which belongs behind the template system and before all others.</summary>
public class CombatSpawnSystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedEntitySystem>, ISingletonArchetypeBuilder
{
    /// <summary>How much may happen in a tick: so many events of each type, and 128 times as many new entities.</summary>
    public int Capacity = 256;

    /// <summary>How many entities there may be at a time.</summary>
    public int MaxCount = 1024;

    public void BuildArchetype(List<ComponentType> types)
    {
        types.Attach<EntityNodeStorage>();
        types.Attach<EntityAccessor>();
        types.Attach<EntitySpawner>();
        types.Attach<SystemEventQueue>();
    }

    protected override void InitializeParameter()
    {
        EntitySystemParameter.Capacity = Capacity;
        EntitySystemParameter.MaxCount = MaxCount;
    }
}

/// <summary>The settings of the entity system that is created next.</summary>
public static class EntitySystemParameter
{
    public static int Capacity;
    public static int MaxCount;
}
