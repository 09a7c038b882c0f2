using System.Numerics;
using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>The axes around which an entity turns its body, and its head or weapon.</summary>
[Flags]
public enum MotionOptions
{
    RotatableX = 1,
    RotatableY = 2,
    RotatableZ = 4,
    InstantRotate = 8,
    StareX = 256,
    StareY = 512,
    StareZ = 1024,
    InstantStare = 2048,
}

/// <summary>The source of a steering command.</summary>
public enum MotionInstructor { None, Input, Ai, Skill, Pathfinding }

/// <summary>The direction in which an entity wants to move and to look. A command holds for one frame, and the last one counts.</summary>
public struct MotionSteering : IEntityComponent
{
    private const MotionOptions Body = MotionOptions.RotatableX | MotionOptions.RotatableY | MotionOptions.RotatableZ;
    private const MotionOptions Head = MotionOptions.StareX | MotionOptions.StareY | MotionOptions.StareZ;

    public MotionOptions Options;

    /// <summary>Unused.</summary>
    public float3 StareLimitation;

    /// <summary>The rotation speed of the body in radians per second.</summary>
    public float RotationSpeed;

    /// <summary>The rotation speed of the head in radians per second.</summary>
    public float StareSpeed;

    /// <summary>The frame for which <see cref="Running"/> is valid.</summary>
    public int RunTime;
    public MotionInstructor RunInstructor;

    /// <summary>The direction, with the speed as w. With speed 0 the entity only turns.</summary>
    public float4 Running;
    public MotionInstructor StareInstructor;

    /// <summary>The frame for which <see cref="Staring"/> is valid.</summary>
    public int StareTime;
    public float4 Staring;

    public readonly bool Rotatable => HasOption(Body);

    public readonly bool Starable => HasOption(Head);

    public readonly bool HasOption(MotionOptions options) => (Options & options) != 0;

    public void Move(float3 forward, float speed, int frame, MotionInstructor instructor)
    {
        if (CombatUtility.IsNaN(forward))
            throw new ArgumentException("move input can't be Nan");
        Running = new(forward, speed);
        RunTime = frame;
        RunInstructor = instructor;
    }

    /// <summary>Turns the head in a direction, or the whole body if the head can't turn.</summary>
    public void Aim(float3 forward, int frame, MotionInstructor instructor)
    {
        if (CombatUtility.IsNaN(forward))
            throw new ArgumentException("aim input can't be Nan");
        if (!Starable)
        {
            Move(forward, 0, frame, instructor);
            return;
        }
        Staring = new(forward, 1);
        StareTime = frame;
        StareInstructor = instructor;
    }
}

/// <summary>The velocity of an entity: the direction, with the speed in units per second as w.</summary>
public record struct Velocity(float4 Value) : IEntityComponent
{
    public readonly float3 Vector => Value.AsVector3() * Value.W;
}

/// <summary>The acceleration of an entity in this frame, in units per second squared.</summary>
public record struct Acceleration(float3 Value) : IEntityComponent;

/// <summary>The rotation of an entity's head or weapon in the world.</summary>
public record struct Facing(Quaternion Value) : IEntityComponent;

/// <summary>How the speed of a mover is limited and slowed down.</summary>
[Flags]
public enum MovementOptions
{
    ReceiveGravity = 1,
    /// <summary>The highest speed comes from one of the entity's numbers.</summary>
    DynamicSpeed = 2,
    /// <summary>The default if neither of the next two is set.</summary>
    ConstantResistance = 4,
    LinerResistance = 8,
    SquareResistance = 16,
}

/// <summary>The limits of an entity's movement.</summary>
public struct Movement : IEntityComponent
{
    private const float Slow = 0.1f;
    private const float Standing = 0.01f;

    public float MaxAcceleration;
    public float MaxSpeed;
    public float ResistanceFactor;
    public MovementOptions Options;

    public readonly bool HasOptions(MovementOptions options) => (Options & options) != 0;

    public readonly float GetResistance(float4 velocity)
    {
        if (HasOptions(MovementOptions.LinerResistance))
            return velocity.W * ResistanceFactor;
        return HasOptions(MovementOptions.SquareResistance) ? velocity.W * velocity.W * ResistanceFactor : ResistanceFactor;
    }

    /// <summary>
    /// The acceleration that changes one velocity into another within some seconds, and makes up for the resistance of the next frame.
    /// </summary>
    public readonly float3 CalculateIdealAcc(float4 ideal, float inTime, float4 origin, CombatTick tick)
    {
        if (MathF.Abs(ideal.W) < Slow && MathF.Abs(origin.W) < Slow)
            return default;
        var current = origin.AsVector3() * origin.W;
        var acceleration = (ideal.AsVector3() * ideal.W - current) / inTime;
        var resistance = GetResistance(origin);
        if (!(resistance > Standing))
            return acceleration;
        var towards = origin.W < Standing ? acceleration : current + acceleration * tick.Delta;
        var lengthSq = Mathematics.Dot(towards, towards);
        return lengthSq < Standing ? default : acceleration + towards / MathF.Sqrt(lengthSq) * resistance;
    }
}
