using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>The body of an entity, which triggers and other bodies collide with.</summary>
public struct MiniPhysicsBody : IEntityComponent
{
    public PhysicsShape Shape;
    public PhysicsBodyFeatures Features;
    public float Weight;

    public readonly bool HasFeature(PhysicsBodyFeatures features) => (Features & features) != 0;
}

/// <summary>Detects the bodies within its shape.</summary>
public struct PhysicsTrigger : IEntityComponent
{
    public PhysicsShape Shape;
    public EntityFilterCombination Filter;

    /// <summary>Chooses among the bodies if there are more than the trigger can hold.</summary>
    public BlobEvaluators Evaluator;

    /// <summary>The number of bodies that the trigger holds at once.</summary>
    public int Capacity;
    public PhysicsTriggerOptions Options;

    public readonly bool HasOptions(PhysicsTriggerOptions options) => (Options & options) != 0;
}

/// <summary>Counts the contacts of a trigger, which is disposed after the last one.</summary>
public record struct PhysicsTriggerCounter(ushort MaxApply, ushort Applied) : IEntityComponent;

/// <summary>A contact of a trigger with a body.</summary>
public struct CollisionEvent : IEntityBufferElement
{
    public int Enter;

    /// <summary>The frame in which the contact ended; -1 while it lasts.</summary>
    public int Exit;
    public EntityAbbr To;
}

public enum RayStatus
{
    None,
    /// <summary>The shot has just bounced and needs a new test.</summary>
    WaitCheck,
    NoIntersection,
    HasIntersection,
}

/// <summary>The next bounce of a shot.</summary>
public struct PhysicsReflectionRay : IEntityComponent
{
    public RayStatus Status;
    public Ray In;

    /// <summary>The ray after the bounce.</summary>
    public Ray Out;
    public float3 Normal;

    /// <summary>The part of the speed that remains after a bounce.</summary>
    public float SpeedRate;
}

public struct PhysicsReflectionCounter : IEntityComponent
{
    /// <summary>The number of bounces after which the shot ends.</summary>
    public int MaxReflection;
    public int ReflectionNum;

    /// <summary>The frame of the last bounce.</summary>
    public int ReflectedFrame;
}
