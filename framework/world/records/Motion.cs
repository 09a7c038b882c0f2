using System.Numerics;
using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>Around which axes something turns by itself: its body, and its head or weapon.</summary>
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

/// <summary>Who steers.</summary>
public enum MotionInstructor { None, Input, Ai, Skill, Pathfinding }

/// <summary>Where an entity wants to go and to look. An intent holds for one frame; the last one of a frame counts.</summary>
public struct MotionSteering : IEntityComponent
{
    private const MotionOptions Body = MotionOptions.RotatableX | MotionOptions.RotatableY | MotionOptions.RotatableZ;
    private const MotionOptions Head = MotionOptions.StareX | MotionOptions.StareY | MotionOptions.StareZ;

    public MotionOptions Options;

    /// <summary>Reserved.</summary>
    public float3 StareLimitation;

    /// <summary>In radians per second.</summary>
    public float RotationSpeed;

    /// <summary>How fast the head turns, in radians per second.</summary>
    public float StareSpeed;

    /// <summary>The frame for which <see cref="Running"/> holds.</summary>
    public int RunTime;
    public MotionInstructor RunInstructor;

    /// <summary>The direction, and the speed as w; with speed 0 it only turns.</summary>
    public float4 Running;
    public MotionInstructor StareInstructor;

    /// <summary>The frame for which <see cref="Staring"/> holds.</summary>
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

    /// <summary>Who can't turn its head turns its body.</summary>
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

/// <summary>How an entity moves: the direction, and the speed in units per second as w.</summary>
public record struct Velocity(float4 Value) : IEntityComponent
{
    public readonly float3 Vector => Value.AsVector3() * Value.W;
}

/// <summary>What pushes an entity in this frame, in units per second squared.</summary>
public record struct Acceleration(float3 Value) : IEntityComponent;

/// <summary>How an entity's head or weapon is turned in the world.</summary>
public record struct Facing(Quaternion Value) : IEntityComponent;

/// <summary>How the speed of a mover is limited and braked.</summary>
[Flags]
public enum MovementOptions
{
    ReceiveGravity = 1,
    /// <summary>The highest speed follows one of the entity's numbers.</summary>
    DynamicSpeed = 2,
    /// <summary>Holds wherever neither of the next two is set.</summary>
    ConstantResistance = 4,
    LinerResistance = 8,
    SquareResistance = 16,
}

/// <summary>What an entity can do when it moves.</summary>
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
    /// What makes one velocity of another within some seconds, together with what the resistance of the next frame will take from it.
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
