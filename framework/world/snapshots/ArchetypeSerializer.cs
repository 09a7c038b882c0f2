using System.Runtime.CompilerServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>The serialisers for the components of an archetype.</summary>
public struct ArchetypeSerializer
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
