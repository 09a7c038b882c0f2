using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The entity templates that a world has built so far. Copies share the same memory.</summary>
public unsafe struct EntityTemplateManager(int capacity) : IEntityComponent
{
    private const int Archetypes = 64;

    private UnmanagedList<EntityTemplate> _templates = new(capacity, AllocatorKind.Persistent);
    private UnmanagedList<ArchetypeSerializer> _archetypes = new(Archetypes, AllocatorKind.Persistent);

    /// <summary>The children of all templates. Those of one template lie side by side.</summary>
    public UnmanagedBuffer<EntityFixedSubNode> SubNodes = new(2 * capacity, AllocatorKind.Persistent);

    public readonly UnmanagedList<EntityTemplate> Templates => _templates;

    public readonly UnmanagedView<ArchetypeSerializer> ArchetypeSerializers => _archetypes.AsArray();

    /// <summary>A template by its index. The address is valid until the next template is built.</summary>
    public readonly EntityTemplate* this[int index] => _templates[index];

    public readonly bool TryGet(int id, out int index)
    {
        for (index = 0; index < _templates.Count; index++)
        {
            if (_templates.Array[index].Id == id)
                return true;
        }
        index = 0;
        return false;
    }

    /// <summary>The template of a kind, or null if the world hasn't built it yet.</summary>
    public readonly EntityTemplate* GetById(int id) => TryGet(id, out var index) ? _templates.Array + index : null;

    /// <summary>The index of the serialisers for an archetype, which kinds with the same components share.</summary>
    public readonly int GetArchetypeSerializerIndex(EntityArchetype archetype, ComponentSerializerManager serializers)
    {
        for (var i = 0; i < _archetypes.Count; i++)
        {
            if (_archetypes.Array[i].Archetype == archetype)
                return i;
        }
        _archetypes.Add(new ArchetypeSerializer(_archetypes.Count, archetype, serializers));
        return _archetypes.Count - 1;
    }

    public readonly void Add(EntityTemplate template) => _templates.Add(template);

    public void Dispose()
    {
        for (var i = 0; i < _templates.Count; i++)
            _templates.Array[i].Destroy();
        _templates.Dispose();
        _archetypes.Dispose();
        SubNodes.Dispose();
    }
}
