/*
 * Each update, a job steers the active entities that have a target, trace settings and a movement.
 * While the target exists, Follow heads for it or for a predicted meeting point, and stores this
 * aim in the trace's History. Once the target is gone, GoOnWithout ends the shot, sends it on to
 * that History or leaves it alone, depending on the options. Both give their wishes to
 * MotionSteering through Move, and end a shot through EntityLived.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

public class TargetTraceSystemWrapper : UnmanagedCombatSystemWrapper<TargetTraceSystem>;

/// <summary>Makes shots fly after their targets, and decides what happens if a target is gone.</summary>
public unsafe struct TargetTraceSystem : IUnmanagedSystem
{
    private EntityQuery _tracing;
    private TraceJob _job;

    public void OnCreate(ref SystemState state)
    {
        _tracing = state.Begin().Active().All<EntityTarget, TargetTrace, Movement>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _tracing);

    public readonly struct TraceJob(in SystemState state) : IBatchJob
    {
        /// <summary>The squared distance to its last aim at which a shot without a target ends.</summary>
        private const float EndSq = 1;

        /// <summary>The squared distance below which the direction is undefined.</summary>
        private const float ArrivedSq = 0.01f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<TargetTrace> _traces = state.GetComponentHandle<TargetTrace>();
        private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
        private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>();
        private readonly ComponentHandle<EntityTarget> _targets = state.GetComponentHandle<EntityTarget>(isReadOnly: true);
        private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>();
        private readonly ComponentHandle<Movement> _movements = state.GetComponentHandle<Movement>(isReadOnly: true);
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
        private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var traces = batch.Get(_traces);
            var steering = batch.Get(_steering);
            var lived = batch.Get(_lived);
            var targets = batch.Get(_targets);
            var velocities = batch.Get(_velocities);
            var movements = batch.Get(_movements);
            var translations = batch.Get(_translations);
            var switches = batch.Get(_switches);
            for (var i = 0; i < traces.Length; i++)
            {
                if (!switches[i].RequireAbility(EntitySwitchableAbility.Movement))
                    continue;
                var (position, speed) = (translations[i].Value, movements[i].MaxSpeed);
                // A target that still exists but is marked for disposal already counts as gone.
                if (_world->Nodes.TryGet(targets[i].Value, out var target, EntityRequireLevel.NotDispose) && !target->NeedDispose)
                {
                    // Velocity isn't part of the query, so a chunk may lack it and the span may be
                    // empty. Only a shot that has just been told to stop gets past this line.
                    if (Follow(target, position, speed, ref traces[i], ref steering[i], ref lived[i]) || velocities.IsEmpty)
                        continue;
                    // Without resistance it would fly on, whatever it wants.
                    velocities[i] = default;
                }
                else
                    GoOnWithout(position, speed, traces[i], ref steering[i], ref lived[i]);
            }
        }

        /// <summary>False if the shot stops, since its target is too far away.</summary>
        private bool Follow(EntityNode* target, float3 position, float speed,
            ref TargetTrace trace, ref MotionSteering steering, ref EntityLived lived)
        {
            var aim = _world->Accessor.GetDummyPosition(target, trace.Dummy);
            var offset = aim - position;
            // Both sides are squared, so a range of 20 is a MaxSq of 400. The distance to the
            // target's present position counts, not that to a predicted one.
            if (Mathematics.Dot(offset, offset) > trace.MaxSq)
            {
                // LostDispose wins if both options are set. With neither, the method returns
                // without a new instruction, and History keeps its last aim.
                if (trace.HasOptions(TargetTraceOptions.LostDispose))
                    lived.Kill(0);
                else if (trace.HasOptions(TargetTraceOptions.LostStop))
                {
                    Move(ref steering, default, 0);
                    return false;
                }
                return true;
            }
            // Without a meeting point, the shot keeps heading for the target's present position.
            if (trace.HasOptions(TargetTraceOptions.LeadTrace) && TargetPrediction.PredictIntersection(
                position, aim, _world->Accessor.GetVelocity(target, safety: true), speed, false, null, out _, out var predicted))
            {
                aim = predicted;
                offset = aim - position;
            }
            // Measured anew, since the prediction may have moved the aim.
            var distanceSq = Mathematics.Dot(offset, offset);
            // Within a distance of 1 the shot slows with the square of the distance: at 0.5 it
            // wants a quarter of its speed. Below 0.1 it stops, which also avoids a division by
            // almost zero.
            if (distanceSq >= ArrivedSq)
                Move(ref steering, offset / MathF.Sqrt(distanceSq), speed * Mathematics.Min(distanceSq, 1));
            else
                Move(ref steering, default, 0);
            // Stores the aim actually used, which may be the predicted point. Out of range this
            // isn't reached, so History stays at the last aim within range.
            trace.History = aim;
            return true;
        }

        private void GoOnWithout(float3 position, float speed, in TargetTrace trace, ref MotionSteering steering, ref EntityLived lived)
        {
            if (trace.HasOptions(TargetTraceOptions.LostDispose))
            {
                lived.Kill(0);
                return;
            }
            // Without this option the steering isn't touched, and the shot isn't ended here.
            if (!trace.HasOptions(TargetTraceOptions.Lost2History))
                return;
            // History is where Follow last aimed. The shot flies there at full speed and ends once
            // it is less than 1 away, so the root below is never less than 1.
            var offset = trace.History - position;
            var distanceSq = Mathematics.Dot(offset, offset);
            // A shot that has never seen its target has nowhere to fly.
            if (distanceSq < EndSq || trace.History == default)
                lived.Kill(0);
            else
                Move(ref steering, offset / MathF.Sqrt(distanceSq), speed);
        }

        /// <summary>
        /// Stamps each wish with the current frame and names Ai as its source. A zero direction
        /// with zero speed is the wish to stand still.
        /// </summary>
        private void Move(ref MotionSteering steering, float3 direction, float speed) =>
            steering.Move(direction, speed, _world->Time.Frame, MotionInstructor.Ai);
    }
}
