using Engine.Memory;

namespace Framework.World;

public unsafe partial struct EntityNodeStorage
{
    /// <param name="capacity">Above every entity's index.</param>
    public EntityNodeStorage(int capacity)
    {
        _storage = new(capacity, AllocatorKind.Persistent);
        IdEntities = new(capacity, AllocatorKind.Persistent);
    }

    public readonly int Max => _storage.Count;

    public void Dispose()
    {
        _storage.Dispose();
        IdEntities.Dispose();
    }
}
