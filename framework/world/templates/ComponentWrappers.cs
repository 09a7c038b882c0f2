using Engine.Content;
using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>Authored settings that give the entities of a kind some of their components.</summary>
[Authored]
public interface IComponentWrapper
{
    /// <summary>Adds the types that it needs to those of the kind.</summary>
    void BuildArchetypes(List<ComponentType> types);

    /// <summary>One that isn't takes no part, and takes away what the kind would inherit for it.</summary>
    bool Enabled { get; }

    /// <summary>Writes the values with which the components begin. Those that it leaves out begin with zeros.</summary>
    void BuildTemplate(EntityTemplateBuildEssential build);

    /// <summary>Releases what it made for a world that ends.</summary>
    void DestroyTemplate(EntityTemplateDestroyEssential destroy);
}

/// <summary>The wrappers of a kind.</summary>
public class EntityComponentList : PolySerializedList<IComponentWrapper>;

public abstract class ComponentWrapper : IComponentWrapper
{
    public bool enabled = true;

    public virtual bool Enabled => enabled;

    public abstract void BuildArchetypes(List<ComponentType> types);

    public abstract void BuildTemplate(EntityTemplateBuildEssential build);

    public virtual void DestroyTemplate(EntityTemplateDestroyEssential destroy) { }
}

/// <summary>Gives a kind a component that begins with zeros, or a list that begins empty.</summary>
public abstract class EmptyComponentWrapper<T> : ComponentWrapper where T : unmanaged
{
    public override void BuildArchetypes(List<ComponentType> types) => types.Attach<T>();

    public override void BuildTemplate(EntityTemplateBuildEssential build) { }
}

/// <summary>Gives a kind a component that is made from the wrapper's settings.</summary>
public abstract class SettingsComponentWrapper<T> : EmptyComponentWrapper<T> where T : unmanaged, IEntityComponent
{
    public override void BuildTemplate(EntityTemplateBuildEssential build) => build.AddComponent(Create(build.Tick));

    /// <param name="tick">Turns the seconds of the settings into frames.</param>
    protected abstract T Create(CombatTick tick);
}

/// <summary>Gives a kind a component that is authored as it is.</summary>
public abstract class ComponentWrapper<T> : SettingsComponentWrapper<T> where T : unmanaged, IEntityComponent
{
    public T data;

    protected override T Create(CombatTick tick) => data;
}

/// <summary>Changes a component that another wrapper of the same kind gives it.</summary>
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

/// <summary>Tells other code about a kind and gives it no components.</summary>
public abstract class ControllerWrapper : ComponentWrapper
{
    public override void BuildArchetypes(List<ComponentType> types) { }

    public override void BuildTemplate(EntityTemplateBuildEssential build) { }
}
