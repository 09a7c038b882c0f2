using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>The drive of an entity that pushes itself, in units per second squared.</summary>
public struct Propulsion : IEntityComponent
{
    /// <summary>Turned as the entity moves: z is forward.</summary>
    public float3 LocalAcceleration;
    public float3 GlobalAcceleration;

    /// <summary>The part of both that acts at an age in seconds.</summary>
    public PiecewiseTimeVariate2 TimeVariate;
}

/// <summary>Pulls or pushes the movers around an entity.</summary>
public struct MagneticField : IEntityComponent
{
    /// <summary>Written as for an entity of camp A.</summary>
    public EntityClassifyFilter Filter;
    public TimeVibrate TimeVibrate;

    /// <summary>The squares of the inner and the outer radius of the ring in which it acts.</summary>
    public float2 RangeSq;

    /// <summary>The strength at the lowest and at the highest point of the pulse; below 0 it pulls.</summary>
    public float2 Acceleration;

    /// <summary>How the strength changes with each unit of distance.</summary>
    public float Attenuation;

    /// <summary>In frames from its birth.</summary>
    public int Delay;
}

/// <summary>The number from which the movers of a world have their highest speed, or <see cref="EntityNumberTypes.MAX_NONE"/>.</summary>
public record struct SpeedNumberComponent(EntityNumberTypes Key, float Factor) : IEntityComponent;

/// <summary>Marks who keeps away from others.</summary>
public struct Avoidable : IEntityComponent;
