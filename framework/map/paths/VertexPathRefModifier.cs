using Framework.World;

namespace Framework.Map;

/// <summary>A behaviour beside a provider that makes the entity follow the path of another one.</summary>
public class VertexPathRefModifier : EntityProviderModifier
{
    /// <summary>The entity that has the path.</summary>
    public EntityProviderReference? Target;

    /// <summary>The index of the path; below 0 for any of them.</summary>
    public int PathIndex;

    public override void ModifyEntity(EntitySnapWriter writer)
    {
        if (Target != null)
            writer.WriteRaw(new VertexPathRefComponent { RefEntity = (EntitySerialized)Target, RefIndex = PathIndex });
    }
}
