using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>A behaviour tree that an entity runs.</summary>
public struct EntityBehavior : IEntityBufferElement
{
    /// <summary>The id of the tree's config.</summary>
    public int Id;
    public VersionedIndex Instance;

    /// <summary>The frames from one update to the next.</summary>
    public int Frequency;

    /// <summary>The frames from the entity's birth to the first update.</summary>
    public int Delay;

    /// <summary>Whether the tree is updated when the entity is this many frames old.</summary>
    public readonly bool IsDue(int age) => age >= Delay && (Frequency <= 1 || (age - Delay) % Frequency == 0);
}

/// <summary>A tree of the novice guide that is stored in an entity's template.</summary>
public struct NoviceGuideEntityBehavior : IEntityBufferElement
{
    public int Id;
    public VersionedIndex Instance;
    public int Frequency;
    public int Delay;
}
