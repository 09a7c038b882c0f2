using Engine.Entities;
using Engine.Memory;

namespace Game.Modes;

/// <summary>Enumerates a copy of a query's entities, so that the loop can change them.</summary>
internal ref struct FoundEntities(EntityQuery query)
{
    private readonly UnmanagedArray<Entity> _entities = query.ToArray(AllocatorKind.Temporary);
    private int _next;

    public readonly Entity Current => _entities.Get(_next - 1);

    public readonly FoundEntities GetEnumerator() => this;

    public bool MoveNext() => _next++ < _entities.Count;

    public readonly void Dispose() => _entities.Dispose();
}
