using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The entity templates that a world has built so far. Copies share the same memory.</summary>
public partial struct EntityTemplateManager(int capacity) : IEntityComponent
{
    private const int Archetypes = 64;

    private UnmanagedList<EntityTemplate> _templates = new(capacity, AllocatorKind.Persistent);
    private UnmanagedList<ArchetypeSerializer> _archetypes = new(Archetypes, AllocatorKind.Persistent);

    /// <summary>The children of all templates. Those of one template lie side by side.</summary>
    public UnmanagedBuffer<EntityFixedSubNode> SubNodes = new(2 * capacity, AllocatorKind.Persistent);

    public readonly UnmanagedList<EntityTemplate> Templates => _templates;

    public readonly UnmanagedView<ArchetypeSerializer> ArchetypeSerializers => _archetypes.AsArray();
}
