using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>The acceleration of an entity that drives itself, in units per second squared.</summary>
public struct Propulsion : IEntityComponent
{
    /// <summary>The acceleration relative to the direction of movement, which is z.</summary>
    public float3 LocalAcceleration;
    public float3 GlobalAcceleration;

    /// <summary>The part of both accelerations that acts at an age in seconds.</summary>
    public PiecewiseTimeVariate2 TimeVariate;
}

/// <summary>Attracts or repels the movers around an entity.</summary>
public struct MagneticField : IEntityComponent
{
    /// <summary>The movers that are affected, as seen from camp A.</summary>
    public EntityClassifyFilter Filter;
    public TimeVibrate TimeVibrate;

    /// <summary>The squares of the inner and the outer radius of the affected ring.</summary>
    public float2 RangeSq;

    /// <summary>The strength at the lowest and at the highest point of the pulse. A negative strength attracts.</summary>
    public float2 Acceleration;

    /// <summary>The change of the strength with each unit of distance.</summary>
    public float Attenuation;

    /// <summary>The frames from the entity's birth until the field acts.</summary>
    public int Delay;
}

/// <summary>The number that gives the movers of a world their highest speed; <see cref="EntityNumberTypes.MAX_NONE"/> for none.</summary>
public record struct SpeedNumberComponent(EntityNumberTypes Key, float Factor) : IEntityComponent;

/// <summary>Marks an entity that avoids others.</summary>
public struct Avoidable : IEntityComponent;
