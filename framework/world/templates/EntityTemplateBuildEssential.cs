using Engine.Entities;

namespace Framework.World;

/// <summary>The context in which a wrapper writes the initial values of its components.</summary>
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

    /// <summary>The state of the system that builds the templates.</summary>
    public SystemState State { get; }

    public static implicit operator EntityTemplateBuffer*(EntityTemplateBuildEssential build) => build.Value;

    public void AddComponent<T>(T value) where T : unmanaged, IEntityComponent => Value->AddComponent(Archetype, value);

    public void AddBuffer<T>(params ReadOnlySpan<T> elements) where T : unmanaged, IEntityBufferElement
    {
        fixed (T* first = elements)
            Value->AddBuffer(Archetype, first, elements.Length);
    }
}

/// <summary>The context in which a wrapper releases its resources. It is empty so far.</summary>
public readonly struct EntityTemplateDestroyEssential;
