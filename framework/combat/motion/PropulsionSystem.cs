using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets a kind of entity accelerate itself.</summary>
public class IndividualSteeringAccelerationWrapper : SettingsComponentWrapper<Propulsion>
{
    /// <summary>The acceleration relative to the direction of movement, which is z, in units per second squared.</summary>
    public float3 LocalAcceleration;

    /// <summary>The acceleration along the axes of the world, in units per second squared.</summary>
    public float3 GlobalAcceleration;

    /// <summary>The factor for both accelerations at an age in seconds.</summary>
    public PiecewiseTimeVariate2 TimeVariate = PiecewiseTimeVariate2.Constant();

    protected override Propulsion Create(CombatTick tick) => new()
    {
        LocalAcceleration = LocalAcceleration,
        GlobalAcceleration = GlobalAcceleration,
        TimeVariate = TimeVariate,
    };
}

public class PropulsionSystemSystemWrapper : UnmanagedCombatSystemWrapper<PropulsionSystem>;

/// <summary>Accelerates entities that drive themselves, such as rockets.</summary>
public unsafe struct PropulsionSystem : IUnmanagedSystem
{
    private EntityQuery _driven;
    private SteeringAccelerationJob _job;

    public void OnCreate(ref SystemState state)
    {
        _driven = state.Begin().Active().All<Velocity, Propulsion, Acceleration>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _driven);

    public readonly struct SteeringAccelerationJob(in SystemState state) : IBatchJob
    {
        private const float Smallest = 0.0001f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<Acceleration> _accelerations = state.GetComponentHandle<Acceleration>();
        private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>(isReadOnly: true);
        private readonly ComponentHandle<Propulsion> _propulsions = state.GetComponentHandle<Propulsion>(isReadOnly: true);
        private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var accelerations = batch.Get(_accelerations);
            var velocities = batch.Get(_velocities);
            var propulsions = batch.Get(_propulsions);
            var lived = batch.Get(_lived);
            for (var i = 0; i < accelerations.Length; i++)
            {
                ref var propulsion = ref propulsions[i];
                var age = _world->Tick.Delta * (_world->Time.Frame - lived[i].Birth);
                var thrust = propulsion.GlobalAcceleration + Turn(propulsion.LocalAcceleration, velocities[i].Value.AsVector3());
                thrust *= propulsion.TimeVariate.Convert(age);
                // Some curves are undefined at some times.
                if (float.IsFinite(Mathematics.Dot(thrust, thrust)))
                    accelerations[i].Value += thrust;
            }
        }

        /// <summary>
        /// Rotates a local acceleration, whose z is forward, to the direction of movement. The result is zero if there is no movement.
        /// </summary>
        private static float3 Turn(float3 local, float3 direction)
        {
            var length = Mathematics.Length(direction);
            if (!(Mathematics.Length(local) > Smallest && length > Smallest))
                return default;
            var forward = direction / length;
            var isVertical = MathF.Abs(forward.X) < Smallest && MathF.Abs(forward.Z) < Smallest;
            var look = isVertical ? RotationJob.LookRotation(forward) : Mathematics.LookRotation(forward, CombatUtility.Up);
            return Mathematics.Rotate(look, local);
        }
    }
}
