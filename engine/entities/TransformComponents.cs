using Engine.Maths;

namespace Engine.Entities;

/// <summary>Where an entity stands in its world.</summary>
public struct Translation : IEntityComponent
{
    public float3 Value;
}

public struct Rotation : IEntityComponent
{
    public Quaternion Value;
}

/// <summary>The scale of an entity, the same in all directions.</summary>
public struct Scale : IEntityComponent
{
    public float Value;
}

/// <summary>The whole transform of an entity that is only drawn.</summary>
public struct WorldMatrix : IEntityComponent
{
    public float4x4 Value;
}
