using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>A list of wrappers with an id of its own.</summary>
public abstract class ComponentsData : SerializedIdentityData, IAssetCollector, INestedAssetCollector, IInitializable, IDestroyable
{
    /// <summary>The name that authors and error messages use.</summary>
    public string Name = "";

    public EntityComponentList components = [];

    /// <summary>The first wrapper of type T.</summary>
    public virtual T? Read<T>() where T : class => components.OfType<T>().FirstOrDefault();

    /// <summary>Removes the last wrapper of type T.</summary>
    public bool Remove<T>()
    {
        for (var i = components.Count - 1; i >= 0; i--)
        {
            if (components[i] is not T)
                continue;
            components.RemoveAt(i);
            return true;
        }
        return false;
    }

    public virtual void CollectAssets(List<AssetReference> assets)
    {
        foreach (var collector in components.OfType<IAssetCollector>())
            collector.CollectAssets(assets);
    }

    public virtual void CollectNestedAsset(List<ScriptableAsset> assets)
    {
        foreach (var collector in components.OfType<INestedAssetCollector>())
            collector.CollectNestedAsset(assets);
    }

    public void Initialize()
    {
        foreach (var wrapper in components.OfType<IInitializable>())
            wrapper.Initialize();
    }

    public void Destroy()
    {
        foreach (var wrapper in components.OfType<IDestroyable>())
            wrapper.Destroy();
    }
}

/// <summary>
/// Wrappers that several kinds of entities share. A kind that refers to the template inherits all of them, except for types that it has
/// itself.
/// </summary>
public class EntityDataTemplate : ComponentsData;

/// <summary>Defines a kind of entity: its components, and the children that are created with each entity.</summary>
public class EntityData : ComponentsData, ILaterInitializable
{
    public EntityDataTemplateAssetReference? Template;

    public EntityFixedSubData[] Children = [];

    /// <summary>Children that no other kind uses. They are authored in place.</summary>
    public EntityNestedSubDataList NestedChildren = [];

    /// <summary>The template; null if there is none, or if it isn't loaded.</summary>
    public EntityDataTemplate? FindTemplate() => ConfigsManager.Instance.Read<EntityDataTemplate>(Template.GetAssetIdentity());

    /// <summary>The first wrapper of type T, from the kind itself or else from its template.</summary>
    public override T? Read<T>() where T : class => base.Read<T>() ?? FindTemplate()?.Read<T>();

    public override void CollectAssets(List<AssetReference> assets)
    {
        if (Template.NotNull())
            assets.Add(Template);
        base.CollectAssets(assets);
        foreach (var child in Children)
        {
            if (child.Asset.NotNull())
                assets.Add(child.Asset);
        }
    }

    public override void CollectNestedAsset(List<ScriptableAsset> assets)
    {
        base.CollectNestedAsset(assets);
        NestedChildren.CollectNestedAsset(assets);
    }
}

public class EntityDataAsset : ConfigAsset<EntityData>;

public class EntityDataAssetReference(string guid = "") : ConfigAssetReference<EntityDataAsset>(guid);

public class EntityDataTemplateAsset : ConfigAsset<EntityDataTemplate>;

public class EntityDataTemplateAssetReference(string guid = "") : ConfigAssetReference<EntityDataTemplateAsset>(guid);

/// <summary>
/// A child that is created with each entity of a kind. So far only its kind is used: the child is created once, below that entity and
/// without a group.
/// </summary>
[Authored]
public abstract class EntitySubData
{
    public EntityFixedSubNodeSpawnOption Option = EntityFixedSubNodeSpawnOption.OnlySpawn;
    public EntityFixedSubNodeBelongs Parent = EntityFixedSubNodeBelongs.Self;
    public EntityFixedSubNodeBelongs Group = EntityFixedSubNodeBelongs.Null;
    public int Count = 1;

    /// <summary>The id of the child's kind, or 0 if none is set.</summary>
    public abstract int Id { get; }

    public EntityFixedSubNode Node => new(Option, Parent, Group, Count, Id);
}

public class EntityFixedSubData : EntitySubData
{
    public EntityDataAssetReference? Asset;

    public override int Id => Asset.GetAssetIdentity();
}

public class EntityNestedSubData : EntitySubData, INestedAssetCollector
{
    public EntityDataAsset? Asset;

    /// <summary>The id of the child's kind. A nested record has its own key; otherwise its id is that of the asset object.</summary>
    public override int Id => Asset == null ? 0 : Asset.data.Key != 0 ? Asset.data.Key : Asset.InstanceId;

    public void CollectNestedAsset(List<ScriptableAsset> assets)
    {
        if (Asset != null)
            assets.Add(Asset);
    }
}

public class EntityNestedSubDataList : PolySerializedList<EntityNestedSubData>, INestedAssetCollector
{
    public void CollectNestedAsset(List<ScriptableAsset> assets)
    {
        foreach (var child in this)
            child?.CollectNestedAsset(assets);
    }
}
