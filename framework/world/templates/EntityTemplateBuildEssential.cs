using Engine.Entities;

namespace Framework.World;

/// <summary>Through this a wrapper writes the values with which the entities of its kind begin.</summary>
public readonly unsafe struct EntityTemplateBuildEssential
{
    public readonly CombatTick Tick;
    public readonly Archetype* Archetype;
    public readonly EntityTemplateBuffer* Value;
    public readonly CombatRuntimeType RuntimeType;

    public EntityTemplateBuildEssential(EntityTemplateBuffer* value, EntityArchetype archetype, in SystemState state)
    {
        var world = WorldValues.Of(state);
        Tick = world->Tick;
        Archetype = archetype.Record;
        Value = value;
        RuntimeType = world->RuntimeType;
        State = state;
    }

    /// <summary>That of the system that makes the templates.</summary>
    public SystemState State { get; }

    public static implicit operator EntityTemplateBuffer*(EntityTemplateBuildEssential build) => build.Value;

    public void AddComponent<T>(T value) where T : unmanaged, IEntityComponent => Value->AddComponent(Archetype, value);

    public void AddBuffer<T>(params ReadOnlySpan<T> elements) where T : unmanaged, IEntityBufferElement
    {
        fixed (T* first = elements)
            Value->AddBuffer(Archetype, first, elements.Length);
    }
}

/// <summary>What a wrapper gets when a template goes: nothing yet.</summary>
public readonly struct EntityTemplateDestroyEssential;
