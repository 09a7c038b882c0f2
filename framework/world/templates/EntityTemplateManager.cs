using Engine.Entities;
using Engine.Memory;
using Framework.Assets;

namespace Framework.World;

public unsafe partial struct EntityTemplateManager
{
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

public unsafe partial struct EntityTemplate
{
    /// <summary>Frees the initial values, and lets the kind's wrappers release their resources.</summary>
    public void Destroy()
    {
        NativeMemory.Free(StaticDataBuffer.Value, AllocatorKind.Persistent);
        StaticDataBuffer = default;
        // The content may be unloaded before the world.
        foreach (var wrapper in ConfigsManager.Instance?.Read<EntityData>(Id)?.components ?? [])
        {
            if (wrapper is { Enabled: true })
                wrapper.DestroyTemplate(default);
        }
    }
}
