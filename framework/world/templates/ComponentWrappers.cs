using Engine.Content;
using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>Authored settings that give some components to the entities of a kind.</summary>
[Authored]
public interface IComponentWrapper
{
    /// <summary>Adds the types of components that the wrapper needs.</summary>
    void BuildArchetypes(List<ComponentType> types);

    /// <summary>Whether the wrapper is used. If not, it also removes the inherited wrapper of the same type.</summary>
    bool Enabled { get; }

    /// <summary>Writes the initial values of the components. Those that are left out start as zeros.</summary>
    void BuildTemplate(EntityTemplateBuildEssential build);

    /// <summary>Releases the resources that the wrapper allocated for a world.</summary>
    void DestroyTemplate(EntityTemplateDestroyEssential destroy);
}

public class EntityComponentList : PolySerializedList<IComponentWrapper>;

public abstract class ComponentWrapper : IComponentWrapper
{
    public bool enabled = true;

    public virtual bool Enabled => enabled;

    public abstract void BuildArchetypes(List<ComponentType> types);

    public abstract void BuildTemplate(EntityTemplateBuildEssential build);

    public virtual void DestroyTemplate(EntityTemplateDestroyEssential destroy) { }
}

/// <summary>Gives a kind of entity a component that starts as zeros, or a buffer that starts empty.</summary>
public abstract class EmptyComponentWrapper<T> : ComponentWrapper where T : unmanaged
{
    public override void BuildArchetypes(List<ComponentType> types) => types.Attach<T>();

    public override void BuildTemplate(EntityTemplateBuildEssential build) { }
}

/// <summary>Gives a kind of entity a component that is created from the wrapper's settings.</summary>
public abstract class SettingsComponentWrapper<T> : EmptyComponentWrapper<T> where T : unmanaged, IEntityComponent
{
    public override void BuildTemplate(EntityTemplateBuildEssential build) => build.AddComponent(Create(build.Tick));

    /// <param name="tick">The tick rate, which converts the seconds of the settings to ticks.</param>
    protected abstract T Create(CombatTick tick);
}

/// <summary>Gives a kind of entity a component that is authored directly.</summary>
public abstract class ComponentWrapper<T> : SettingsComponentWrapper<T> where T : unmanaged, IEntityComponent
{
    public T data;

    protected override T Create(CombatTick tick) => data;
}

/// <summary>Changes a component that another wrapper of the same kind adds.</summary>
public abstract class ComponentSetterWrapper : ComponentWrapper
{
    public override void BuildArchetypes(List<ComponentType> types) { }

    public override void BuildTemplate(EntityTemplateBuildEssential build) => Set(build);

    protected abstract void Set(EntityTemplateBuildEssential build);
}

/// <inheritdoc/>
public abstract unsafe class ComponentSetterWrapper<T> : ComponentSetterWrapper where T : unmanaged, IEntityComponent
{
    protected override void Set(EntityTemplateBuildEssential build)
    {
        var entry = build.Value->Find<T>();
        var data = entry == null ? default : *entry->As<T>();
        Set(ref data, build);
        if (entry == null)
            build.AddComponent(data);
        else
            *entry->As<T>() = data;
    }

    protected abstract void Set(ref T data, EntityTemplateBuildEssential build);
}

/// <summary>Holds information about a kind of entity for other code, without adding components.</summary>
public abstract class ControllerWrapper : ComponentWrapper
{
    public override void BuildArchetypes(List<ComponentType> types) { }

    public override void BuildTemplate(EntityTemplateBuildEssential build) { }
}
