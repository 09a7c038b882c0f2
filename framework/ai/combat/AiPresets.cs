using Framework.World;

namespace Framework.Ai;

/// <summary>Unused: the radius comes from the <see cref="EntityBehaviorWrapper"/>.</summary>
public class AiLockWrapper : ComponentSetterWrapper
{
    public float Radius = 5;

    protected override void Set(EntityTemplateBuildEssential build) { }
}

/// <summary>A behaviour beside a provider that gives the entity its first target.</summary>
public class EntityTargetModifier : EntityProviderModifier
{
    public EntityProviderReference? Target;

    public override void ModifyEntity(EntitySnapWriter writer)
    {
        if (Target != null)
            writer.WriteRaw(new EntityTarget((EntitySerialized)Target));
    }
}
