using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>Reads and writes one type of component in the stored bytes of its entity.</summary>
public unsafe partial struct ComponentSerializer
{
    /// <summary>The number under which the component is stored.</summary>
    public int Index;
    public ComponentType Type;

    /// <summary>The size of the component, or of one element of a buffer, in bytes.</summary>
    public int TypeSize;

    /// <summary>The smallest and the largest stored size of a component, or of each element of a buffer.</summary>
    public int SmallestBody;
    public int LargestBody;

    /// <summary>Whether the component begins with an entity.</summary>
    public bool HasEntity;

    /// <summary>Writes the component or buffer, and returns the number of bytes.</summary>
    public delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer;

    /// <summary>
    /// Reads the component, and finds the entities in it by their instance ids. <see cref="Read"/> checks the size first.
    /// </summary>
    public delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer;
}

/// <summary>The registry of components that can be stored, by their storage numbers. Copies share the same memory.</summary>
public partial struct ComponentSerializerManager : IEntityComponent
{
    public int Count;
    public UnmanagedArray<ComponentSerializer> Serializers;

    /// <summary>The index of each serialiser by the type index of its component.</summary>
    public ParallelHashMap<int, int> Type2Index;
}

/// <summary>The serialisers for the components of an archetype.</summary>
public partial struct ArchetypeSerializer
{
    public const int Capacity = 48;

    public int Index;
    public EntityArchetype Archetype;
    private readonly byte _count;
    private readonly Indices _indices;

    public ArchetypeSerializer(int index, EntityArchetype archetype, ComponentSerializerManager serializers)
    {
        Index = index;
        Archetype = archetype;
        foreach (var type in archetype.Types)
        {
            if (serializers.Type2Index.TryGetValue(type, out var serializer))
                _indices[_count++] = (byte)serializer;
        }
    }

    public readonly int Count => _count;

    /// <summary>The index of a serialiser, by its place among those of the archetype.</summary>
    public readonly int GetSerializerIndex(int place) => _indices[..Count][place];

    [InlineArray(Capacity)]
    private struct Indices
    {
        private byte _first;
    }
}
