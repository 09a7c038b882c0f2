using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The nodes of a world's entities, by their indexes, and who has which instance id. Copies are the same storage.</summary>
public partial struct EntityNodeStorage : IEntityComponent
{
    private UnmanagedArray<EntityNode> _storage;

    /// <summary>By instance id.</summary>
    public ParallelHashMap<int, Entity> IdEntities;
}
