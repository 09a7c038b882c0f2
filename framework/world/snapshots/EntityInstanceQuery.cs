using Engine.Entities;
using Engine.Maths;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// The instance ids of a world's entities, for storing references. Copies share the same memory. An empty one finds no ids.
/// </summary>
public unsafe struct EntityInstanceQuery(int capacity) : IDisposable
{
    private const int AbbrVersions = 0xFFF;

    /// <summary>The instance id and the version of each entity, by entity index.</summary>
    private UnmanagedArray<int2> _array = new(capacity, AllocatorKind.Persistent);

    public readonly void Set(Entity entity, int instance)
    {
        CheckIndex(entity.Index);
        *_array[entity.Index] = new(instance, entity.Version);
    }

    public readonly bool TryGet(Entity entity, out int instance)
    {
        var known = entity == Entity.Null ? default : Find(entity.Index);
        instance = known.x;
        return entity != Entity.Null && known.y == entity.Version;
    }

    public readonly bool TryGet(EntityAbbr entity, out int instance)
    {
        var known = entity.IsNull ? default : Find(entity.Index);
        instance = known.x;
        return entity.NotNull && (known.y & AbbrVersions) == entity.Version;
    }

    public void Dispose() => _array.Dispose();

    private readonly int2 Find(int index)
    {
        if (_array.IsNull)
            return default;
        CheckIndex(index);
        return _array.GetArray[index];
    }

    private readonly void CheckIndex(int index)
    {
        if ((uint)index >= (uint)_array.Count)
            throw new IndexOutOfRangeException($"{index} out of entity array count {_array.Count}");
    }
}
