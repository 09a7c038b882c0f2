namespace Engine.Entities;

public sealed unsafe partial class EntityManager
{
    /// <summary>
    /// The managed components. Entities hold an index into the list; 0 stands for none, since new components are zeroed.
    /// </summary>
    private readonly List<object?> _managed = [null];
    private readonly Stack<int> _freeManaged = [];
    private readonly List<object?> _shared = [null];
    private readonly Dictionary<object, int> _sharedIndexes = [];

    public T? GetManaged<T>(Entity entity) where T : class, IManagedEntityComponent =>
        (T?)_managed[*(int*)FindValue<T>(entity, out _)];

    /// <summary>Adds the type when the entity lacks it.</summary>
    public void SetManaged<T>(Entity entity, T? value) where T : class, IManagedEntityComponent
    {
        Add<T>(entity);
        var index = (int*)FindValue<T>(entity, out _);
        if (*index == 0 && !_freeManaged.TryPop(out *index))
        {
            *index = _managed.Count;
            _managed.Add(null);
        }
        _managed[*index] = value;
    }

    /// <summary>The value with the index that a chunk names.</summary>
    public T GetShared<T>(int sharedValue) where T : ISharedEntityComponent =>
        (T)(_shared[sharedValue] ?? throw new ArgumentException("The chunk has no shared value.", nameof(sharedValue)));

    /// <summary>Puts the entity into a chunk whose entities have an equal value, and adds the type when the entity lacks it.</summary>
    public void SetShared<T>(Entity entity, T value) where T : ISharedEntityComponent
    {
        Add<T>(entity);
        if (!_sharedIndexes.TryGetValue(value, out var index))
        {
            index = _shared.Count;
            _shared.Add(value);
            _sharedIndexes.Add(value, index);
        }
        Find(entity, out var chunk, out var row);
        if (chunk->Archetype->SharedValue == index)
            return;
        BeginChange();
        // Both archetypes have the same types, so their chunks are laid out alike.
        MoveRow(entity, chunk, row, FindArchetype([.. chunk->Archetype->AllTypes], index), chunk->Archetype->Move);
    }

    private void RemoveManaged(int index)
    {
        if (index == 0)
            return;
        _managed[index] = null;
        _freeManaged.Push(index);
    }
}
