using Framework.World;

namespace Framework.Map;

/// <summary>Beside a provider, it sends the entity along the path of another one.</summary>
public class VertexPathRefModifier : EntityProviderModifier
{
    /// <summary>Who has the path.</summary>
    public EntityProviderReference? Target;

    /// <summary>Which of its paths; below 0 any.</summary>
    public int PathIndex;

    public override void ModifyEntity(EntitySnapWriter writer)
    {
        if (Target != null)
            writer.WriteRaw(new VertexPathRefComponent { RefEntity = (EntitySerialized)Target, RefIndex = PathIndex });
    }
}
