/*
 * Turns the steering and the collected accelerations of a tick into velocities. The wrapper passes
 * its settings through static fields to OnCreate, which stores them in the world, where the job
 * finds them. In each update the job first refreshes the highest speeds, then takes and clears
 * each mover's acceleration and integrates it. A velocity is a float4 with the direction in its
 * first three components and the speed in W, so a mover can stand still and keep a direction.
 */
using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Framework.Map;
using Framework.World;

namespace Framework.Combat;

/// <summary>The settings for the next velocity system that is created.</summary>
public static class VelocitySystemParameter
{
    /// <summary>
    /// OnCreate reads both fields once, so a later change doesn't reach a system that already
    /// exists.
    /// </summary>
    public static EntityNumberTypes Key = EntityNumberTypes.MAX_NONE;
    public static float Factor = 1;
}

/// <summary>
/// These systems have to go first. PropulsionSystem, for one, adds to the same Acceleration that
/// the job reads and resets, so its thrust would otherwise act one tick late.
/// </summary>
[RunsBehind(
    typeof(VertexPathPatrolSystemWrapper), typeof(PathFindingSystemWrapper), typeof(GroupFormationFollowSystemWrapper),
    typeof(TargetTraceSystemWrapper), typeof(SkillSystemWrapper), typeof(PropulsionSystemSystemWrapper),
    typeof(MagneticFieldSystemWrapper))]
public class VelocitySystemWrapper : UnmanagedCombatSystemWrapper<VelocitySystem>, ISingletonArchetypeBuilder
{
    /// <summary>The number that gives movers with a dynamic speed their highest speed.</summary>
    public EntityNumberTypes SpeedKey = EntityNumberTypes.MAX_NONE;

    /// <summary>The units per second for each point of that number.</summary>
    public float SpeedFactor = 1;

    /// <summary>
    /// OnCreate sets this component on the singleton, so its archetype needs a place for it.
    /// </summary>
    public void BuildArchetype(List<ComponentType> types) => types.Attach<SpeedNumberComponent>();

    /// <summary>
    /// This has to happen before OnCreate of the system, which builds its speed settings from these
    /// values.
    /// </summary>
    protected override void InitializeParameter()
    {
        VelocitySystemParameter.Key = SpeedKey;
        VelocitySystemParameter.Factor = SpeedFactor;
    }
}

/// <summary>
/// Calculates the velocities of movers from their steering and the forces of this tick, within their limits. Whatever
/// steers or pushes later in the tick is lost, or waits for the next one.
/// </summary>
public unsafe struct VelocitySystem : IUnmanagedSystem
{
    private EntityQuery _movers;
    private VelocityJob _job;

    public void OnCreate(ref SystemState state)
    {
        var speed = new SpeedNumberComponent(VelocitySystemParameter.Key, VelocitySystemParameter.Factor);
        state.SetSingleton(speed);
        // LimitSpeeds reads this copy and not the singleton, so both have to be kept equal if the
        // settings ever change.
        WorldValues.Of(state)->SpeedNumber = speed;
        // EntityNumber isn't required here, so movers without numbers are handled too and keep the
        // MaxSpeed they have.
        _movers = state.Begin().Active().All<Acceleration, Velocity, Movement>().All<ActorStatusComponent, MotionSteering>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _movers);

    public readonly struct VelocityJob(in SystemState state) : IBatchJob
    {
        /// <summary>The smallest component of a direction or an acceleration that has an effect.</summary>
        private const float SmallestTurn = 0.0001f;
        private const float SmallestAcceleration = 0.01f;
        private const float SmallestSpeed = 0.01f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<Acceleration> _accelerations = state.GetComponentHandle<Acceleration>();
        private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>();
        private readonly ComponentHandle<Movement> _movements = state.GetComponentHandle<Movement>();
        private readonly ComponentHandle<ActorStatusComponent> _statuses =
            state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);
        private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>(isReadOnly: true);
        private readonly ComponentHandle<EntityNumber> _numbers = state.GetComponentHandle<EntityNumber>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var accelerations = batch.Get(_accelerations);
            var velocities = batch.Get(_velocities);
            var movements = batch.Get(_movements);
            var statuses = batch.Get(_statuses);
            var steering = batch.Get(_steering);
            // The limits come first because Integrate caps the speed with MaxSpeed.
            LimitSpeeds(movements, batch.Get(_numbers));
            for (var i = 0; i < velocities.Length; i++)
            {
                // The acceleration is reset even if the entity can't move. Otherwise pushes would
                // pile up and all act at once when it is free again. Its velocity stays as it was.
                var pushed = accelerations[i].Value;
                accelerations[i] = default;
                if (statuses[i].CanMove)
                    velocities[i] = new(Integrate(velocities[i].Value, pushed, steering[i], movements[i]));
            }
        }

        private void LimitSpeeds(Span<Movement> movements, Span<EntityNumber> numbers)
        {
            var (key, factor) = _world->SpeedNumber;
            if (key == EntityNumberTypes.MAX_NONE)
                return;
            // A batch without EntityNumber gives an empty span, so the loop does nothing.
            for (var i = 0; i < numbers.Length; i++)
            {
                if (!movements[i].HasOptions(MovementOptions.DynamicSpeed))
                    continue;
                // A number of 350 with a factor of 0.01 gives 3.5 units per second. NaN becomes 0,
                // which stops the mover.
                var speed = numbers[i].Value[key] * factor;
                movements[i].MaxSpeed = float.IsNaN(speed) ? 0 : speed;
            }
        }

        private float4 Integrate(float4 velocity, float3 acceleration, in MotionSteering steering, in Movement movement)
        {
            // Steering only counts in the frame it was given for, so it has to be renewed in each
            // frame. Without it, the mover coasts until resistance stops it.
            if (steering.RunTime == _world->Time.Frame)
            {
                // A positive W accelerates towards the wanted movement. Otherwise a direction
                // alone stops the mover at once but is kept, and RotationSystem can still turn the
                // body to it. If the direction is zero too, the velocity isn't touched.
                var wanted = steering.Running;
                if (wanted.W > 0)
                    acceleration += movement.CalculateIdealAcc(wanted, _world->Tick.Delta, velocity, _world->Tick);
                else if (!CombatUtility.IsZero(wanted.AsVector3(), SmallestTurn))
                    velocity = new(wanted.AsVector3(), 0);
            }
            // Skipping tiny accelerations also protects the direction of a standing mover, which
            // Accelerate would reset to zero.
            if (!CombatUtility.IsZero(acceleration, SmallestAcceleration))
                velocity = Accelerate(velocity, acceleration, movement.MaxAcceleration);

            // Resistance only lowers W and never the direction. With speed 6, resistance 10 and a
            // tick of 0.05 seconds, 5.5 remains, and a MaxSpeed of 5 then cuts it to 5.
            var speed = velocity.W - movement.GetResistance(velocity) * _world->Tick.Delta;
            if (speed > movement.MaxSpeed || float.IsNaN(speed))
                speed = movement.MaxSpeed;
            // This keeps strong resistance from driving the mover backwards, and also turns a
            // negative or NaN MaxSpeed into 0.
            velocity.W = speed > 0 ? speed : 0;

            // A velocity of NaN would last forever and make the position NaN too.
            var way = velocity.AsVector3() * velocity.W;
            return float.IsFinite(Mathematics.Dot(way, way)) ? velocity : default;
        }

        private float4 Accelerate(float4 velocity, float3 acceleration, float most)
        {
            var strengthSq = Mathematics.Dot(acceleration, acceleration);
            // An infinite or NaN acceleration is ignored as a whole, since it has no usable
            // direction to scale.
            if (!float.IsFinite(strengthSq))
                return velocity;
            // Only the strength is limited, not the direction. With a limit of 10, (30, 0, 40) has
            // strength 50 and becomes (6, 0, 8).
            if (strengthSq > most * most)
                acceleration *= most / MathF.Sqrt(strengthSq);
            var way = velocity.AsVector3() * velocity.W + acceleration * _world->Tick.Delta;
            var speed = Mathematics.Length(way);
            // Very slow movement becomes a full stop without a direction, which also avoids a
            // division by zero. From a standstill, (6, 0, 8) over half a second gives a way of (3,
            // 0, 4), so the direction is (0.6, 0, 0.8) and the speed 5.
            return speed < SmallestSpeed ? default : new(way / speed, speed);
        }
    }
}
