using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The nodes of a world's entities by index, and the entities by instance id. Copies share the same memory.</summary>
public partial struct EntityNodeStorage : IEntityComponent
{
    private UnmanagedArray<EntityNode> _storage;

    /// <summary>The entities by instance id.</summary>
    public ParallelHashMap<int, Entity> IdEntities;
}
