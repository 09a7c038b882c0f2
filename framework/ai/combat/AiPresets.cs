using Framework.World;

namespace Framework.Ai;

/// <summary>Free: how far a unit locks others stands in its <see cref="EntityBehaviorWrapper"/>.</summary>
public class AiLockWrapper : ComponentSetterWrapper
{
    public float Radius = 5;

    protected override void Set(EntityTemplateBuildEssential build) { }
}

/// <summary>Beside a provider, it lets the entity aim at another one from the beginning.</summary>
public class EntityTargetModifier : EntityProviderModifier
{
    public EntityProviderReference? Target;

    public override void ModifyEntity(EntitySnapWriter writer)
    {
        if (Target != null)
            writer.WriteRaw(new EntityTarget((EntitySerialized)Target));
    }
}
