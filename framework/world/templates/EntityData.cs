using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>A list of wrappers that has its own number.</summary>
public abstract class ComponentsData : SerializedIdentityData, IAssetCollector, INestedAssetCollector, IInitializable, IDestroyable
{
    /// <summary>For authors, and for what is said about errors.</summary>
    public string Name = "";

    public EntityComponentList components = [];

    /// <summary>The first wrapper that is a T.</summary>
    public virtual T? Read<T>() where T : class => components.OfType<T>().FirstOrDefault();

    /// <summary>Takes the last wrapper out that is a T.</summary>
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

/// <summary>What kinds of entities have in common. A kind that names it has its wrappers too, but for those that it has itself.</summary>
public class EntityDataTemplate : ComponentsData;

/// <summary>What a kind of entity is made of, and which children come with it.</summary>
public class EntityData : ComponentsData, ILaterInitializable
{
    public EntityDataTemplateAssetReference? Template;

    public EntityFixedSubData[] Children = [];

    /// <summary>Children whose kinds nobody else needs: they are authored in their places.</summary>
    public EntityNestedSubDataList NestedChildren = [];

    /// <summary>Null where the kind names none, or one that isn't loaded.</summary>
    public EntityDataTemplate? FindTemplate() => ConfigsManager.Instance.Read<EntityDataTemplate>(Template.GetAssetIdentity());

    /// <summary>The first wrapper that is a T: an own one, or else one of the template.</summary>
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
/// A child that comes with each entity of a kind. Whatever its fields say, it comes once, under that entity and without a group: only the
/// kind counts so far.
/// </summary>
[Authored]
public abstract class EntitySubData
{
    public EntityFixedSubNodeSpawnOption Option = EntityFixedSubNodeSpawnOption.OnlySpawn;
    public EntityFixedSubNodeBelongs Parent = EntityFixedSubNodeBelongs.Self;
    public EntityFixedSubNodeBelongs Group = EntityFixedSubNodeBelongs.Null;
    public int Count = 1;

    /// <summary>The child's kind, or 0 where none is named.</summary>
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

    /// <summary>What is authored inside a record has its own number, or loaders store it under that of the object.</summary>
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
