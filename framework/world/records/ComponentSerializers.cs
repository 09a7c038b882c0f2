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

    /// <summary>Takes the component, the bytes, and the entities' instance ids; gives the number of bytes written.</summary>
    public delegate*<void*, void*, void*, int> Serializer;

    /// <summary>Takes the component, the bytes, the entities by instance id, and the nodes; gives the number of bytes read.</summary>
    public delegate*<void*, void*, void*, void*, int> DeSerializer;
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
