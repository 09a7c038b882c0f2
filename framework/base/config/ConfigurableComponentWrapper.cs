using System.Reflection;
using Engine.Content;

namespace Framework.Base;

/// <summary>The authored settings of one component, which make it when its node is initialised.</summary>
[Authored]
public interface IConfigurableComponentWrapper
{
    bool Enabled { get; }
    IConfigurableComponent Create();
}

public abstract class ConfigurableComponentWrapper : IConfigurableComponentWrapper
{
    /// <summary>Whether nodes get the component.</summary>
    public bool m_Enabled = true;

    public bool Enabled => m_Enabled;

    public void SetEnabled(bool enabled) => m_Enabled = enabled;

    public abstract IConfigurableComponent Create();
}

/// <summary>Makes a component and hands it these settings, if it takes any.</summary>
public abstract class ConfigurableComponentWrapper<T> : ConfigurableComponentWrapper where T : IConfigurableComponent, new()
{
    public override IConfigurableComponent Create()
    {
        var component = new T();
        (component as IConfigured)?.Configure(this);
        return component;
    }
}

/// <summary>The wrappers of a node's components.</summary>
public class ConfigurableComponentList : PolySerializedList<IConfigurableComponentWrapper>;

/// <summary>The wrappers of the configuration tables.</summary>
public class ExcelComponentList : PolySerializedList<IConfigurableComponentWrapper>;

[Flags]
public enum ConfigurableComponentUsage
{
    Nothing = 0,
    Everything = -1,
    App = 1,
    Scene = 2,
    Level = 4,
    Map = 8,
    World = 16,
}

/// <summary>Where authoring tools offer a wrapper, and for which kinds of node.</summary>
public class ConfigurableComponentAttribute(string groupName, string showDisplayName, ConfigurableComponentUsage usage, string description)
    : ClassDescriptionAttribute(groupName, showDisplayName, description)
{
    public ConfigurableComponentUsage Usage { get; } = usage;
}

/// <summary>Leaves only the wrappers that fit one kind of node.</summary>
public abstract class ConfigurableComponentUsageFilter : IPolySerializedFilter
{
    public abstract ConfigurableComponentUsage Usage { get; }

    public bool Pass(Type type) => type.GetCustomAttribute<ConfigurableComponentAttribute>() is { } offer && (offer.Usage & Usage) != 0;
}

public class ComponentForApp : ConfigurableComponentUsageFilter
{
    public override ConfigurableComponentUsage Usage => ConfigurableComponentUsage.App;
}

public class ComponentForScene : ConfigurableComponentUsageFilter
{
    public override ConfigurableComponentUsage Usage => ConfigurableComponentUsage.Scene;
}

public class ComponentForLevel : ConfigurableComponentUsageFilter
{
    public override ConfigurableComponentUsage Usage => ConfigurableComponentUsage.Level;
}

public class ComponentForCombat : ConfigurableComponentUsageFilter
{
    public override ConfigurableComponentUsage Usage => ConfigurableComponentUsage.Map;
}

public class ComponentForWorld : ConfigurableComponentUsageFilter
{
    public override ConfigurableComponentUsage Usage => ConfigurableComponentUsage.World;
}
