using System.Runtime.CompilerServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>Handles for all components that can be stored, by the index of the serialiser. Jobs can hold it as a value.</summary>
public struct DynamicTypeList
{
    public const int Capacity = 64;

    private Handles _handles;

    public DynamicTypeList(in SystemState state, ComponentSerializerManager serializers)
    {
        for (var i = 0; i < serializers.Count; i++)
            Add(state.GetDynamicHandle(serializers.GetSerializerByIndex(i).Type));
    }

    public int Length { get; private set; }

    public readonly DynamicHandle this[int index] => _handles[..Length][index];

    public void Add(DynamicHandle handle)
    {
        if (Length == Capacity)
            throw new OutOfMemoryException();
        _handles[Length++] = handle;
    }

    public void Clear() => Length = 0;

    [InlineArray(Capacity)]
    private struct Handles
    {
        private DynamicHandle _first;
    }
}
