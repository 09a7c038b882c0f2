using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>The body that others find and meet.</summary>
public struct MiniPhysicsBody : IEntityComponent
{
    public PhysicsShape Shape;
    public PhysicsBodyFeatures Features;
    public float Weight;

    public readonly bool HasFeature(PhysicsBodyFeatures features) => (Features & features) != 0;
}

/// <summary>Notices the bodies that come within its shape.</summary>
public struct PhysicsTrigger : IEntityComponent
{
    public PhysicsShape Shape;
    public EntityFilterCombination Filter;

    /// <summary>Chooses where there are more than it can hold.</summary>
    public BlobEvaluators Evaluator;

    /// <summary>How many it holds at once.</summary>
    public int Capacity;
    public PhysicsTriggerOptions Options;

    public readonly bool HasOptions(PhysicsTriggerOptions options) => (Options & options) != 0;
}

/// <summary>How many contacts a trigger may still have before it goes.</summary>
public record struct PhysicsTriggerCounter(ushort MaxApply, ushort Applied) : IEntityComponent;

/// <summary>A contact of a trigger with a body, from one frame to another.</summary>
public struct CollisionEvent : IEntityBufferElement
{
    public int Enter;

    /// <summary>-1 as long as it lasts.</summary>
    public int Exit;
    public EntityAbbr To;
}

public enum RayStatus
{
    None,
    /// <summary>It has just bounced and must look again.</summary>
    WaitCheck,
    NoIntersection,
    HasIntersection,
}

/// <summary>What a shot that bounces has before it.</summary>
public struct PhysicsReflectionRay : IEntityComponent
{
    public RayStatus Status;
    public Ray In;

    /// <summary>From where and to where it will bounce.</summary>
    public Ray Out;
    public float3 Normal;

    /// <summary>What a bounce leaves of the speed.</summary>
    public float SpeedRate;
}

public struct PhysicsReflectionCounter : IEntityComponent
{
    /// <summary>The bounce with which the shot ends.</summary>
    public int MaxReflection;
    public int ReflectionNum;

    /// <summary>The frame of the last bounce.</summary>
    public int ReflectedFrame;
}
