using Engine.Content;
using Engine.Entities;
using Engine.Objects;
using Framework.Assets;

namespace Framework.World;

/// <summary>
/// An object in a map's scene that stands for entities. The collector of all providers assigns the instance ids, and then has each create
/// its requests.
/// </summary>
public abstract class AbstractEntityProvider : Behaviour
{
    private int _instanceId;

    public abstract int EntityCount { get; }

    /// <summary>Appends the requests for the provider's entities.</summary>
    public abstract void Create(EntitySnapWriter writer, EntitySpawner spawner);

    public virtual bool Available => IsActiveAndEnabled && EntityCount > 0;

    /// <summary>Appends the kinds of the provider's entities.</summary>
    public abstract void CollectAsset(List<EntityDataAssetReference> assets);

    /// <summary>Sets the instance id of the first entity. The others have the ids that follow.</summary>
    public void AssignInstanceId(int instance) => _instanceId = instance;

    public int GetInstanceId(int index) => index < EntityCount
        ? _instanceId + index
        : throw new ArgumentOutOfRangeException(null, $"{index} Is Out Of {EntityCount}");
}

/// <summary>A reference to an entity of another provider.</summary>
[Authored]
public class EntityProviderReference
{
    public AbstractEntityProvider? Entity;

    /// <summary>The index among the provider's entities.</summary>
    public int Index;

    public static implicit operator EntitySerialized(EntityProviderReference? reference) =>
        reference == null || Lifetime.IsMissing(reference.Entity) ? default : new(reference.Entity.GetInstanceId(reference.Index));
}

/// <summary>Provides one entity. Its parent comes from the nearest provider above the object.</summary>
public class StandardEntityProvider : AbstractEntityProvider
{
    public EntityDataAssetReference? Entity;
    public EntityCamp Camp = EntityCamp.Neutral;

    /// <summary>The provider of the entity's group, if it has one.</summary>
    public EntityProviderReference? Group;

    /// <summary>Unused; for authors only.</summary>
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

    /// <summary>Writes further components of the entity.</summary>
    protected virtual void OnInitializeEntity(EntitySnapWriter writer) { }
}

/// <summary>Provides an entity at the object's position, rotation and scale.</summary>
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

/// <summary>A behaviour beside a provider that adds components to the provided entity.</summary>
public interface IEntityProviderModifier
{
    void ModifyEntity(EntitySnapWriter writer);
}

public abstract class EntityProviderModifier : Behaviour, IEntityProviderModifier
{
    public abstract void ModifyEntity(EntitySnapWriter writer);
}

/// <summary>A reference to a kind of entity, for fields that accept only assets.</summary>
public class EntityAssetReferenceSO : ScriptableAsset
{
    public EntityDataAssetReference? Asset;
}
