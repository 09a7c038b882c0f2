using Engine.Content;
using Engine.Objects;

namespace Framework.Base;

/// <summary>What a wrapper can make and a node can hold: components and child nodes.</summary>
public interface IConfigurableComponent : IComponent;

public abstract class ConfigurableNode : RunnableNode, IConfigurableComponent;

/// <summary>A node that is built from a description in the content, which all nodes of this kind share.</summary>
public class ConfigurableNode<T>(int uid, T info) : ConfigurableNode where T : ConfigurableNodeInfo
{
    public T Info { get; } = info;

    /// <summary>The node's id, chosen by whoever makes it.</summary>
    public int InstanceId { get; } = uid;

    public int Key => Info.Key;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        for (var i = 0; i < Info.Components.Count; i++)
            AddComponent(CreateComponent(Info.Components[i]));
    }

    /// <summary>Makes a wrapper's component; null if the wrapper gives nothing to this node.</summary>
    protected virtual IConfigurableComponent? CreateComponent(IConfigurableComponentWrapper? wrapper) =>
        wrapper is { Enabled: true } ? wrapper.Create() : null;
}

/// <summary>What a node is made of: the wrappers of its components, in order.</summary>
public abstract class ConfigurableNodeInfo : SerializedIdentityData, IAssetCollector, INestedAssetCollector
{
    public abstract IList<IConfigurableComponentWrapper> Components { get; }

    /// <summary>The first wrapper that is a T.</summary>
    public T? GetWrapper<T>() where T : class
    {
        for (var i = 0; i < Components.Count; i++)
        {
            if (Components[i] is T found)
                return found;
        }
        return null;
    }

    public virtual void CollectAssets(List<AssetReference> assets)
    {
        for (var i = 0; i < Components.Count; i++)
            (Components[i] as IAssetCollector)?.CollectAssets(assets);
    }

    public void CollectNestedAsset(List<ScriptableAsset> assets)
    {
        for (var i = 0; i < Components.Count; i++)
            (Components[i] as INestedAssetCollector)?.CollectNestedAsset(assets);
    }
}

/// <summary>A component that a wrapper can make.</summary>
public abstract class ConfigurableComponent : FullyComponent, IConfigurableComponent;

/// <summary>Takes its settings from the wrapper that made it.</summary>
public interface IConfigured
{
    void Configure(IConfigurableComponentWrapper settings);
}

/// <summary>A component that reads its settings from the wrapper that made it.</summary>
public abstract class ConfigurableComponent<Tdata> : ConfigurableComponent, IConfigured
{
    public Tdata data = default!;

    void IConfigured.Configure(IConfigurableComponentWrapper settings) => data = (Tdata)settings;
}
