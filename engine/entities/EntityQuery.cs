using Engine.Memory;

namespace Engine.Entities;

/// <summary>What a query asks for. Order and repetition change nothing, and neither does the access of the types.</summary>
public sealed class QueryDescription
{
    internal List<int> Required { get; } = [];
    internal List<int> Alternatives { get; } = [];
    internal List<int> Excluded { get; } = [];

    /// <summary>The entity must have all of these, but none of those whose access is "excluded".</summary>
    public QueryDescription All(params ReadOnlySpan<ComponentType> types)
    {
        foreach (var type in types)
            (type.Access == ComponentAccess.Excluded ? Excluded : Required).Add(type.TypeIndex);
        return this;
    }

    /// <summary>The entity must have at least one of all the types that were named as alternatives.</summary>
    public QueryDescription Any(params ReadOnlySpan<ComponentType> types)
    {
        foreach (var type in types)
            Alternatives.Add(type.TypeIndex);
        return this;
    }

    public QueryDescription None(params ReadOnlySpan<ComponentType> types)
    {
        foreach (var type in types)
            Excluded.Add(type.TypeIndex);
        return this;
    }
}

/// <summary>
/// The entities that fit a description, those of later archetypes too. It lives as long as its world, and an equal description gives
/// the same query; afterwards using it throws. Its chunks keep their order between structural changes.
/// </summary>
public readonly unsafe partial record struct EntityQuery
{
    private readonly nint _archetypes;
    internal readonly int World;

    internal EntityQuery(UnmanagedList<nint>* archetypes, int world)
    {
        _archetypes = (nint)archetypes;
        World = world;
    }

    public int Count
    {
        get
        {
            var count = 0;
            foreach (Archetype* archetype in Archetypes.AsArray())
                count += archetype->EntityCount;
            return count;
        }
    }

    public bool IsEmpty
    {
        get
        {
            foreach (Archetype* archetype in Archetypes.AsArray())
            {
                if (archetype->LastChunk != null)
                    return false;
            }
            return true;
        }
    }

    /// <summary>The archetypes that fit. Every use of a query begins with them, so one whose world has ended is refused here.</summary>
    internal UnmanagedList<nint> Archetypes
    {
        get
        {
            EntityWorld.At(World);
            return *(UnmanagedList<nint>*)_archetypes;
        }
    }

    /// <summary>A copy that outlives structural changes. The caller disposes it.</summary>
    public UnmanagedArray<Entity> ToArray(AllocatorKind allocator)
    {
        var entities = new UnmanagedArray<Entity>(Count, allocator);
        var chunks = new ChunkWalk(Archetypes);
        for (var i = 0; chunks.MoveTo(i); i++)
            chunks.Current.Get(default(EntityHandle)).CopyTo(new(entities.GetArray + chunks.FirstEntity, chunks.Current.Count));
        return entities;
    }
}
