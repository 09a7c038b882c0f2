/*
 * Answers queries from lists of matching archetypes, one list for each distinct set of conditions.
 * FindQuery fills a list from the existing archetypes when it first meets the conditions; from
 * then on FindArchetype passes each new archetype to JoinQueries, so lists stay current without
 * another scan. Archetypes stay listed while they have no chunks, so whoever walks a list must
 * expect empty ones. Singletons go through the same lists, with a cache by type number in front.
 * Dispose sets the world number to 0 before it frees the lists, and FindQuery throws from then on.
 */
using Engine.Memory;

namespace Engine.Entities;

public sealed unsafe partial class EntityManager
{
    private readonly List<KnownQuery> _queries = [];
    /// <summary>For each type number, the query for the entities that have the type.</summary>
    private EntityQuery[] _holders = [];

    public EntityQuery GetQuery(QueryDescription description) =>
        FindQuery(Normalize(description.Required), Normalize(description.Alternatives), Normalize(description.Excluded));

    /// <summary>The only entity that has the type.</summary>
    public Entity GetSingletonEntity<T>()
    {
        var holders = FindHolders(ComponentRegistry.IndexOf<T>());
        if (holders.Count != 1)
            throw new InvalidOperationException($"{holders.Count} entities have {typeof(T).Name}, not one.");
        // The walk needs no bound: a count of 1 means that some listed archetype has a chunk, and
        // a chunk that loses its last row leaves its archetype, so row 0 of that chunk is the
        // entity.
        var archetype = (Archetype**)holders.Archetypes.Array;
        while ((*archetype)->LastChunk == null)
            archetype++;
        return *Chunk.Entities((*archetype)->LastChunk);
    }

    public T GetSingleton<T>() where T : unmanaged, IEntityComponent => Get<T>(GetSingletonEntity<T>());

    public void SetSingleton<T>(T value) where T : unmanaged, IEntityComponent => Set(GetSingletonEntity<T>(), value);

    public EntityHandle GetEntityHandle() => default;

    public ComponentHandle<T> GetComponentHandle<T>(bool isReadOnly = false) where T : unmanaged, IEntityComponent =>
        new() { Untyped = GetDynamicHandle(isReadOnly ? ComponentType.ReadOnly<T>() : ComponentType.ReadWrite<T>()) };

    public BufferHandle<T> GetBufferHandle<T>(bool isReadOnly = false) where T : unmanaged, IEntityBufferElement =>
        new() { Untyped = GetDynamicHandle(isReadOnly ? ComponentType.ReadOnly<T>() : ComponentType.ReadWrite<T>()) };

    /// <summary>
    /// Takes the world's version as it is now. A writable handle stamps it on each chunk whose
    /// array it fetches, even if the caller only reads, so a handle that is kept needs Refresh.
    /// </summary>
    public DynamicHandle GetDynamicHandle(ComponentType type) => new(type, _world.Version);

    private EntityQuery FindHolders(int typeIndex)
    {
        // Registering another assembly raises the count of types, so the cache may have to grow
        // later too.
        if (typeIndex >= _holders.Length)
            Array.Resize(ref _holders, ComponentRegistry.Count);
        if (_holders[typeIndex] == default)
            _holders[typeIndex] = FindQuery([typeIndex], [], []);
        return _holders[typeIndex];
    }

    /// <summary>
    /// The arrays must be sorted and free of duplicates, since known queries are compared element
    /// by element.
    /// </summary>
    private EntityQuery FindQuery(int[] required, int[] alternatives, int[] excluded)
    {
        ThrowIfEnded();
        foreach (var known in _queries)
        {
            if (known.Required.AsSpan().SequenceEqual(required) &&
                known.Alternatives.AsSpan().SequenceEqual(alternatives) &&
                known.Excluded.AsSpan().SequenceEqual(excluded))
                return new(known.Archetypes, _worldNumber);
        }
        // The list itself lies in native memory, so queries given out earlier point to the same
        // list and see archetypes that join later.
        var archetypes = NativeMemory.AllocateZeroed<UnmanagedList<nint>>(1, AllocatorKind.Persistent);
        *archetypes = new(4, AllocatorKind.Persistent);
        var query = new KnownQuery(required, alternatives, excluded, archetypes);
        for (var i = 0; i < _archetypes.Count; i++)
            query.Join((Archetype*)_archetypes.Array[i]);
        _queries.Add(query);
        return new(archetypes, _worldNumber);
    }

    private void JoinQueries(Archetype* archetype)
    {
        foreach (var query in _queries)
            query.Join(archetype);
    }

    private void FreeQueries()
    {
        foreach (var query in _queries)
        {
            query.Archetypes->Dispose();
            NativeMemory.Free(query.Archetypes, AllocatorKind.Persistent);
        }
        _queries.Clear();
        _holders = [];
    }

    /// <summary>
    /// Gives equal sets one form: 5, 3, 5 and 3, 5 both become 3, 5 and share a query.
    /// </summary>
    private static int[] Normalize(List<int> types)
    {
        var distinct = types.Distinct().ToArray();
        Array.Sort(distinct);
        return distinct;
    }

    private sealed class KnownQuery(int[] required, int[] alternatives, int[] excluded, UnmanagedList<nint>* archetypes)
    {
        public readonly int[] Required = required;
        public readonly int[] Alternatives = alternatives;
        public readonly int[] Excluded = excluded;
        public readonly UnmanagedList<nint>* Archetypes = archetypes;

        public void Join(Archetype* archetype)
        {
            // With 3 and 5 required, an archetype that has only 3 counts 1 of 2 and stays out.
            // Empty conditions restrict nothing.
            if (Count(archetype, Required) == Required.Length &&
                (Alternatives.Length == 0 || Count(archetype, Alternatives) > 0) &&
                Count(archetype, Excluded) == 0)
                Archetypes->Add((nint)archetype);
        }

        /// <summary>How many of the types it has. New kinds come in the midst of a fight, so this leaves no garbage.</summary>
        private static int Count(Archetype* archetype, int[] types)
        {
            var count = 0;
            foreach (var type in types)
                count += archetype->Has(type) ? 1 : 0;
            return count;
        }
    }
}
