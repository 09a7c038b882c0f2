using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>Writes one type of component into the bytes of its entity, and reads it from there.</summary>
public unsafe partial struct ComponentSerializer
{
    /// <summary>The number under which the component is stored.</summary>
    public int Index;
    public ComponentType Type;

    /// <summary>The bytes of the component, or of one element of a buffer.</summary>
    public int TypeSize;

    /// <summary>The fewest and the most bytes that a component, or each element of a list, may have there.</summary>
    public int SmallestBody;
    public int LargestBody;

    /// <summary>Whether the component begins with an entity.</summary>
    public bool HasEntity;

    /// <summary>Writes the component, or the list that begins there, and gives the number of bytes.</summary>
    public delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer;

    /// <summary>Reads it, with the entities by their instance ids. <see cref="Read"/> looks at the size first.</summary>
    public delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer;
}

/// <summary>The components that can be stored, by the numbers that stand for them there. Copies are the same registry.</summary>
public partial struct ComponentSerializerManager : IEntityComponent
{
    public int Count;
    public UnmanagedArray<ComponentSerializer> Serializers;

    /// <summary>By the number that the running program gives the type.</summary>
    public ParallelHashMap<int, int> Type2Index;
}

/// <summary>Which components of an archetype can be stored.</summary>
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

    /// <summary>The number of a serialiser, by its place among those of the archetype.</summary>
    public readonly int GetSerializerIndex(int place) => _indices[..Count][place];

    [InlineArray(Capacity)]
    private struct Indices
    {
        private byte _first;
    }
}
