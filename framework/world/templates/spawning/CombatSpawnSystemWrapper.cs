using Engine.Entities;

namespace Framework.World;

/// <summary>The settings of the entity system.</summary>
[RunsBehind(typeof(EntityTemplateSystemWrapper))]
[RunsBefore]
public class CombatSpawnSystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedEntitySystem>, ISingletonArchetypeBuilder
{
    /// <summary>The capacity for events of each type in a tick. There is room for 128 times as many requests for entities.</summary>
    public int Capacity = 256;

    /// <summary>The most entities that can exist at once.</summary>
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

/// <summary>The settings for the next entity system that is created.</summary>
public static class EntitySystemParameter
{
    public static int Capacity;
    public static int MaxCount;
}
