using Engine.Entities;

namespace Framework.World;

/// <summary>The body that shows an entity.</summary>
public unsafe struct ActorBodyComponent : IEntityComponent
{
    /// <summary>The number of the body's description.</summary>
    public int BodyId;

    /// <summary>Null until the body has been made.</summary>
    public ActorBodyNative* Body;
}

/// <summary>Where an entity stood a tick ago, so that its body moves smoothly between two ticks.</summary>
public struct TransformHistory : IEntityComponent
{
    public ActorTransform Value;
}
