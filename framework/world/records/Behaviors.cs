using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>A behaviour tree that an entity runs.</summary>
public struct EntityBehavior : IEntityBufferElement
{
    /// <summary>The tree's config.</summary>
    public int Id;
    public VersionedIndex Instance;

    /// <summary>Frames from one update to the next.</summary>
    public int Frequency;

    /// <summary>Frames from the birth of the entity to the first update.</summary>
    public int Delay;

    /// <summary>Whether an entity that is so many frames old updates the tree.</summary>
    public readonly bool IsDue(int age) => age >= Delay && (Frequency <= 1 || (age - Delay) % Frequency == 0);
}

/// <summary>A tree of the novice guide that travels with an entity's template.</summary>
public struct NoviceGuideEntityBehavior : IEntityBufferElement
{
    public int Id;
    public VersionedIndex Instance;
    public int Frequency;
    public int Delay;
}
