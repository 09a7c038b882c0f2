using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

public class RotationSystemWrapper : UnmanagedCombatSystemWrapper<RotationSystem>;

/// <summary>Rotates bodies towards their movement, and heads towards their aim.</summary>
public struct RotationSystem : IUnmanagedSystem
{
    private EntityQuery _turning;
    private RotationJob _job;

    public void OnCreate(ref SystemState state)
    {
        _turning = state.Begin().Active().All<Rotation, Facing>().All<ActorStatusComponent, MotionSteering>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _turning);
}

public readonly unsafe struct RotationJob(in SystemState state) : IBatchJob
{
    /// <summary>The component size below which a direction is ignored.</summary>
    private const float SmallestDirection = 0.0001f;

    /// <summary>The height of a normalised direction from which on it counts as vertical.</summary>
    private const float Steep = 0.95f;

    /// <summary>The squared length on the ground below which a normalised direction counts as nearly vertical.</summary>
    private const float SmallestHeadingSq = 0.002f;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>();
    private readonly ComponentHandle<Facing> _facings = state.GetComponentHandle<Facing>();
    private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
    private readonly ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);
    private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>(isReadOnly: true);

    /// <summary>The rotation that looks in a normalised direction, even a vertical one.</summary>
    public static Quaternion LookRotation(float3 forward)
    {
        var up = forward.Y > Steep ? new(0, 0, -1) : forward.Y < -Steep ? new(0, 0, 1) : CombatUtility.Up;
        return Mathematics.LookRotation(forward, up);
    }

    /// <summary>The rotation that comes closest to a direction if only some axes can be rotated.</summary>
    /// <param name="toward">The direction, which needn't be normalised.</param>
    /// <param name="options">The options, with the flags of the axes that can be rotated.</param>
    /// <param name="flagX">The flag of the x axis.</param>
    /// <param name="flagY">The flag of the y axis.</param>
    /// <param name="flagZ">The flag of the z axis.</param>
    /// <param name="to">The rotation, which is only valid if the result is true.</param>
    /// <returns>Whether there is anything to turn to.</returns>
    public static bool Toward(float3 toward, int options, int flagX, int flagY, int flagZ, out Quaternion to)
    {
        to = Quaternion.Identity;
        var all = flagX | flagY | flagZ;
        if ((options & all) == 0 || CombatUtility.IsZero(toward, SmallestDirection))
            return false;
        var forward = Mathematics.Normalise(toward);
        if ((options & all) == flagY && forward.X * forward.X + forward.Z * forward.Z > SmallestHeadingSq)
        {
            to = Heading(forward);
            return true;
        }
        var look = LookRotation(forward);
        if (!IsRotation(look))
            return false;
        to = look;
        if ((options & all) == all)
            return true;
        var angles = Mathematics.ToEuler(look);
        to = Mathematics.FromEuler(new(
            (options & flagX) != 0 ? angles.X : 0,
            (options & flagY) != 0 ? angles.Y : 0,
            (options & flagZ) != 0 ? angles.Z : 0));
        return true;
    }

    public void Execute(ChunkView batch, int index)
    {
        var rotations = batch.Get(_rotations);
        var facings = batch.Get(_facings);
        var steering = batch.Get(_steering);
        var statuses = batch.Get(_statuses);
        var velocities = batch.Get(_velocities);
        for (var i = 0; i < rotations.Length; i++)
        {
            if (statuses[i].HasStatus(ActorStatusType.CannotRotate))
                continue;
            ref var rotation = ref rotations[i].Value;
            if (!IsRotation(rotation))
                rotation = Quaternion.Identity;
            if (!velocities.IsEmpty)
                TurnBody(ref rotation, velocities[i].Value.AsVector3(), steering[i]);
            facings[i] = new(steering[i].Starable ? TurnHead(facings[i].Value, rotation, ref steering[i]) : rotation);
        }
    }

    /// <summary>The rotation around y alone, as nearly all units rotate. It is calculated without trigonometric functions.</summary>
    private static Quaternion Heading(float3 forward)
    {
        var length = MathF.Sqrt(forward.X * forward.X + forward.Z * forward.Z);
        var cosine = forward.Z / length;
        // These are the sine and the cosine of half the angle. Only the larger one is taken from a root, since the smaller one would lose
        // precision.
        var larger = MathF.Sqrt((1 + MathF.Abs(cosine)) / 2);
        var smaller = MathF.Abs(forward.X) / length / (2 * larger);
        var (y, w) = cosine < 0 ? (larger, smaller) : (smaller, larger);
        return new(0, y, 0, forward.X < 0 ? -w : w);
    }

    private void TurnBody(ref Quaternion rotation, float3 direction, in MotionSteering steering)
    {
        if (!Toward(direction, (int)steering.Options,
            (int)MotionOptions.RotatableX, (int)MotionOptions.RotatableY, (int)MotionOptions.RotatableZ, out var to))
            return;
        rotation = steering.HasOption(MotionOptions.InstantRotate)
            ? to
            : MathUtility.Rotate(rotation, to, steering.RotationSpeed, _world->Tick.Delta, out _);
    }

    private Quaternion TurnHead(Quaternion facing, Quaternion body, ref MotionSteering steering)
    {
        if (!IsRotation(facing))
            facing = body;
        if (steering.StareTime != _world->Time.Frame || !Toward(steering.Staring.AsVector3(), (int)steering.Options,
            (int)MotionOptions.StareX, (int)MotionOptions.StareY, (int)MotionOptions.StareZ, out var to))
            return facing;
        if (steering.HasOption(MotionOptions.InstantStare))
            return to;
        facing = MathUtility.Rotate(facing, to, steering.StareSpeed, _world->Tick.Delta, out var hasArrived);
        // The head continues in the next frame, until it has arrived.
        if (!hasArrived)
            steering.StareTime++;
        return facing;
    }

    /// <summary>Whether this is a valid rotation. That of a new entity is all zero, and a faulty one can be NaN.</summary>
    internal static bool IsRotation(Quaternion rotation) => Mathematics.Dot(rotation, rotation) is > 0.01f and < float.PositiveInfinity;
}
