using Engine.Entities;

namespace Framework.World;

/// <summary>The body that shows an entity.</summary>
public unsafe struct ActorBodyComponent : IEntityComponent
{
    /// <summary>The id of the body's config.</summary>
    public int BodyId;

    /// <summary>The native part of the body; null until the body has been made.</summary>
    public ActorBodyNative* Body;
}

/// <summary>The entity's transform in the last tick, so that its body moves smoothly between two ticks.</summary>
public struct TransformHistory : IEntityComponent
{
    public ActorTransform Value;
}
