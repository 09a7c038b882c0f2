/*
 * Ends an entity as soon as its target is within range and records the contact for others to read.
 * OnCreate builds the query and the job once, and OnUpdate dispatches that job over the matching
 * chunks. For each entity the job checks the ability switch, looks up the target, compares squared
 * distances, then kills the entity and adds a CollisionEvent.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

public class TargetTriggerSystemWrapper : UnmanagedCombatSystemWrapper<TargetTriggerSystem>;

/// <summary>Makes shots hit and end when they are near enough to their targets. Heights are ignored.</summary>
public unsafe struct TargetTriggerSystem : IUnmanagedSystem
{
    private EntityQuery _triggers;
    private TriggerJob _job;

    public void OnCreate(ref SystemState state)
    {
        _triggers = state.Begin().Active().All<TargetTrigger, EntityTarget, CollisionEvent>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _triggers);

    public readonly struct TriggerJob(in SystemState state) : IBatchJob
    {
        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>();
        private readonly BufferHandle<CollisionEvent> _events = state.GetBufferHandle<CollisionEvent>();
        private readonly ComponentHandle<TargetTrigger> _triggers = state.GetComponentHandle<TargetTrigger>(isReadOnly: true);
        private readonly ComponentHandle<EntityTarget> _targets = state.GetComponentHandle<EntityTarget>(isReadOnly: true);
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
        private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var lived = batch.Get(_lived);
            var events = batch.Get(_events);
            var triggers = batch.Get(_triggers);
            var targets = batch.Get(_targets);
            var translations = batch.Get(_translations);
            var switches = batch.Get(_switches);
            for (var i = 0; i < triggers.Length; i++)
            {
                if (!switches[i].RequireAbility(EntitySwitchableAbility.PhysicsTrigger))
                    continue;
                // A target that is gone or being disposed can't be measured. The entity then ends
                // without a contact if its options ask for that, and otherwise stays as it is.
                if (!_world->Nodes.TryGet(targets[i].Value, out var target, EntityRequireLevel.NotDispose))
                {
                    if (triggers[i].HasOptions(TargetTriggerOptions.DisposeWhileNoTarget))
                        lived[i].Kill(0);
                    continue;
                }
                var offset = translations[i].Value - _world->Accessor.GetTranslation(target)->Value;
                // Squares are compared, so no root is needed. With RangeSq 4, an offset of (1, 5,
                // 1) gives 2 and hits despite the height, while (2, 0, 1) gives 5 and doesn't. The
                // negated test also skips an offset that is NaN.
                if (!(offset.X * offset.X + offset.Z * offset.Z <= triggers[i].RangeSq))
                    continue;
                lived[i].Kill(0);
                // LauncherEvents hears this contact as an enter event when the frame is Enter + 1.
                // Exit = -1 marks it as not ended, since no frame above 0 matches that in the exit
                // test.
                events[i].Add(new() { Enter = _world->Time.Frame, Exit = -1, To = targets[i].Value });
            }
        }
    }
}
