/*
 * Each update, a job goes through the active entities that have a target and aiming settings, and
 * asks their MotionSteering to face an aim. FindAim chooses this aim: the target's present
 * position, or the point at which TargetPrediction expects to meet it. The job writes only the
 * wished direction, stamped with the current frame; it doesn't turn the entity itself.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

public class TargetAimingSystemWrapper : UnmanagedCombatSystemWrapper<TargetAimingSystem>;

/// <summary>Turns heads, or bodies without one, towards their targets, or to where a shot will meet these.</summary>
public unsafe struct TargetAimingSystem : IUnmanagedSystem
{
    private EntityQuery _aiming;
    private AimingJob _job;

    public void OnCreate(ref SystemState state)
    {
        // The query and the job are built once and reused by each OnUpdate.
        _aiming = state.Begin().Active().All<EntityTarget, TargetAiming>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _aiming);

    public readonly struct AimingJob(in SystemState state) : IBatchJob
    {
        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
        private readonly ComponentHandle<TargetAiming> _aims = state.GetComponentHandle<TargetAiming>(isReadOnly: true);
        private readonly ComponentHandle<EntityTarget> _targets = state.GetComponentHandle<EntityTarget>(isReadOnly: true);
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
        private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var steering = batch.Get(_steering);
            var aims = batch.Get(_aims);
            var targets = batch.Get(_targets);
            var translations = batch.Get(_translations);
            var switches = batch.Get(_switches);
            for (var i = 0; i < aims.Length; i++)
            {
                // Entities that may not move, or whose target is gone or about to be disposed of,
                // get no new instruction. The target pointer may be used only after this test.
                if (!switches[i].RequireAbility(EntitySwitchableAbility.Movement) ||
                    !_world->Nodes.TryGet(targets[i].Value, out var target, EntityRequireLevel.NotDispose) || target->NeedDispose)
                    continue;
                var offset = FindAim(target, translations[i].Value, aims[i]) - translations[i].Value;
                // A unit that stands inside its target keeps its direction.
                if (CombatUtility.IsValidate(offset))
                    steering[i].Aim(Mathematics.Normalise(offset), _world->Time.Frame, MotionInstructor.Ai);
            }
        }

        /// <summary>
        /// Returns a point in the world, not a direction; Execute subtracts the entity's position.
        /// </summary>
        private float3 FindAim(EntityNode* target, float3 position, in TargetAiming aiming)
        {
            ref readonly var accessor = ref _world->Accessor;
            var place = accessor.GetTranslation(target)->Value;
            // Leading needs both the option and a positive LeadValue. Zero, negative and NaN
            // values aim at the target itself.
            if (!(aiming.LeadValue > 0) || !aiming.HasOptions(TargetAimingOptions.LeadTrace))
                return place;
            // FixedLeadTime decides how LeadValue is read. TraceJob passes false there, and a
            // speed as the value.
            var meets = TargetPrediction.PredictIntersection(
                position,
                place,
                accessor.GetVelocity(target, safety: true),
                aiming.LeadValue,
                aiming.HasOptions(TargetAimingOptions.FixedLeadTime),
                accessor.Get<VertexPathRefComponent>(target, FastAccessorIndex.VertexPathRef, safety: true),
                out _,
                out var predicted);
            // If no meeting point is found, the present position still gives a usable aim.
            return meets ? predicted : place;
        }
    }
}
