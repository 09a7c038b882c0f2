using Engine.Content;
using Engine.Entities;
using Engine.Objects;
using Framework.Assets;

namespace Framework.World;

/// <summary>
/// An object in a map's scene that stands for entities. Whoever gathers them gives each its ids, and lets it ask for them.
/// </summary>
public abstract class AbstractEntityProvider : Behaviour
{
    private int _instanceId;

    public abstract int EntityCount { get; }

    /// <summary>Appends the requests for its entities.</summary>
    public abstract void Create(EntitySnapWriter writer, EntitySpawner spawner);

    public virtual bool Available => IsActiveAndEnabled && EntityCount > 0;

    /// <summary>Appends the kinds of its entities.</summary>
    public abstract void CollectAsset(List<EntityDataAssetReference> assets);

    /// <summary>The id of its first entity. The others follow.</summary>
    public void AssignInstanceId(int instance) => _instanceId = instance;

    public int GetInstanceId(int index) => index < EntityCount
        ? _instanceId + index
        : throw new ArgumentOutOfRangeException(null, $"{index} Is Out Of {EntityCount}");
}

/// <summary>Names an entity of another provider.</summary>
[Authored]
public class EntityProviderReference
{
    public AbstractEntityProvider? Entity;

    /// <summary>Which of its entities.</summary>
    public int Index;

    public static implicit operator EntitySerialized(EntityProviderReference? reference) =>
        reference == null || Lifetime.IsMissing(reference.Entity) ? default : new(reference.Entity.GetInstanceId(reference.Index));
}

/// <summary>Stands for one entity. The next provider above it is that of its parent.</summary>
public class StandardEntityProvider : AbstractEntityProvider
{
    public EntityDataAssetReference? Entity;
    public EntityCamp Camp = EntityCamp.Neutral;

    /// <summary>The provider of its group, if it has one.</summary>
    public EntityProviderReference? Group;

    /// <summary>For authors only.</summary>
    public int Count = 1;

    public override int EntityCount => 1;

    public virtual EntityDataAssetReference? EntityAsset => Entity;

    public override void Create(EntitySnapWriter writer, EntitySpawner spawner)
    {
        var parent = Transform.Parent?.GameObject.GetComponentInParent<AbstractEntityProvider>();
        writer.Spawn(Entity.GetAssetIdentity(), GetInstanceId(0), parent?.GetInstanceId(0) ?? 0, Group, new(Camp));
        OnInitializeEntity(writer);
        var modifiers = new List<IEntityProviderModifier>();
        GameObject.GetComponents(modifiers);
        foreach (var modifier in modifiers)
            modifier.ModifyEntity(writer);
        spawner.AddSnap(writer.Snap, EntitySnapType.Create);
    }

    public override void CollectAsset(List<EntityDataAssetReference> assets)
    {
        if (Entity != null)
            assets.Add(Entity);
    }

    /// <summary>Writes what its kind of provider knows about the entity.</summary>
    protected virtual void OnInitializeEntity(EntitySnapWriter writer) { }
}

/// <summary>Stands for an entity that stands where the object does.</summary>
public class ActorProvider : StandardEntityProvider
{
    protected override void OnInitializeEntity(EntitySnapWriter writer)
    {
        base.OnInitializeEntity(writer);
        writer.Write(new Translation { Value = Transform.Position });
        writer.Write(new Rotation { Value = Transform.Rotation });
        writer.Write(new Scale { Value = Transform.LossyScale.X });
    }
}

/// <summary>Beside a provider, it adds components to the entity.</summary>
public interface IEntityProviderModifier
{
    void ModifyEntity(EntitySnapWriter writer);
}

public abstract class EntityProviderModifier : Behaviour, IEntityProviderModifier
{
    public abstract void ModifyEntity(EntitySnapWriter writer);
}

/// <summary>Names a kind of entity for those who can only refer to assets.</summary>
public class EntityAssetReferenceSO : ScriptableAsset
{
    public EntityDataAssetReference? Asset;
}
