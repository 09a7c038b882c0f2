using Engine.Entities;
using Engine.Memory;
using Framework.Assets;

namespace Framework.World;

public unsafe partial struct EntityTemplateManager
{
    /// <summary>By its place. The address lasts until the next template is made.</summary>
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

    /// <summary>Null for a kind that the world hasn't made yet.</summary>
    public readonly EntityTemplate* GetById(int id) => TryGet(id, out var index) ? _templates.Array + index : null;

    /// <summary>Kinds with the same components share one.</summary>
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
    /// <summary>Lets the wrappers of the kind release what they made for it.</summary>
    public void Destroy()
    {
        NativeMemory.Free(StaticDataBuffer.Value, AllocatorKind.Persistent);
        StaticDataBuffer = default;
        // Content may have gone before the world.
        foreach (var wrapper in ConfigsManager.Instance?.Read<EntityData>(Id)?.components ?? [])
        {
            if (wrapper is { Enabled: true })
                wrapper.DestroyTemplate(default);
        }
    }
}
