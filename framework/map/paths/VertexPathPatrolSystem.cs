/*
 * Turns the patrol settings and the path reference of each unit into a steering command. The
 * system builds one job when it is created and dispatches it over the matching entities in every
 * update in which the AI tag is enabled. For each unit the job asks the path reference for the
 * corner to walk to, falls back to the end of the path if there is none, and steers there at the
 * patrol speed. The distance to the end is measured anew each time, so a unit that was pushed away
 * starts walking again.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Map;

[RunsBehind(typeof(EntityVertexPathInitializeSystemWrapper))]
public class VertexPathPatrolSystemWrapper : UnmanagedCombatSystemWrapper<VertexPathPatrolSystem>;

/// <summary>
/// Steers units along the paths that they refer to, straight from corner to corner. Whoever is pushed away from the end comes back to it.
/// </summary>
public unsafe struct VertexPathPatrolSystem : IUnmanagedSystem
{
    private WorldValues* _world;
    private EntityQuery _walkers;
    private PatrolJob _job;

    public void OnCreate(ref SystemState state)
    {
        _world = WorldValues.Of(state);
        _walkers = state.Begin().Active().All<VertexPathPatrol, VertexPathRefComponent, MotionSteering>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        if (_world->Enabled.IsEnabled(SystemTag.AiSystem))
            state.Dispatch(_job, _walkers);
    }
}

public readonly unsafe struct PatrolJob(in SystemState state) : IBatchJob
{
    /// <summary>
    /// A patrol speed below this, in either direction, counts as none, and the job gives the unit
    /// no steering.
    /// </summary>
    private const float Standing = 0.01f;

    /// <summary>So far from the end a fighting unit counts as pushed away. In a crowd, not all find room at the end itself.</summary>
    private const float Astray = 2;

    /// <summary>The same for a unit that doesn't fight: from where it stands it may reach nobody.</summary>
    private const float IdleAstray = 0.5f;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<VertexPathPatrol> _patrols = state.GetComponentHandle<VertexPathPatrol>(isReadOnly: true);
    private readonly ComponentHandle<AiStateComponent> _states = state.GetComponentHandle<AiStateComponent>(isReadOnly: true);
    private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
    private readonly ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);
    private readonly ComponentHandle<VertexPathRefComponent> _references = state.GetComponentHandle<VertexPathRefComponent>();
    private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();

    public void Execute(ChunkView batch, int index)
    {
        var patrols = batch.Get(_patrols);
        var states = batch.Get(_states);
        var switches = batch.Get(_switches);
        var translations = batch.Get(_translations);
        var statuses = batch.Get(_statuses);
        var references = batch.Get(_references);
        var steering = batch.Get(_steering);
        for (var i = 0; i < patrols.Length; i++)
        {
            // The sign of the speed only picks the direction: -4 means a speed of 4 towards the
            // first corner.
            var speed = MathF.Abs(patrols[i].Speed);
            if (states[i].State != AiStateType.Patrol || !switches[i].RequireAbility(EntitySwitchableAbility.Movement))
                continue;
            if (speed < Standing || references[i].Ref.IsNull)
                continue;
            var isLoopable = patrols[i].HasOptions(VertexPathPatrolOptions.Loopable);
            var position = translations[i].Value;
            var direction = patrols[i].Speed > 0 ? 1 : -1;
            var isUnderWay = references[i].FindCorner(position, direction, isLoopable, out var corner);
            // Without a corner ahead the target is the end in walking direction: the last point
            // forwards, point 0 backwards.
            if (!isUnderWay)
                corner = references[i].Ref.GetPoint(direction > 0 ? references[i].Ref.NumPoints - 1 : 0);
            // Height is left out, so a difference in height neither counts as distance nor tilts
            // the direction.
            var way = new float3(corner.X - position.X, 0, corner.Z - position.Z);
            // The query doesn't demand a status component; units of a batch without one count as
            // not fighting.
            var isFighting = !statuses.IsEmpty && statuses[i].HasStatus(ActorStatusType.Fighting);
            // Only the end can stop a unit, not a corner on the way. At 1.2 from the end a
            // fighting unit stays (1.2 < 2), while an idle one walks back (1.2 >= 0.5).
            if (!isUnderWay && Mathematics.Length(way) < (isFighting ? Astray : IdleAstray))
                continue;
            var forward = Mathematics.Normalise(way);
            steering[i].Move(forward, speed, _world->Time.Frame, MotionInstructor.Ai);
        }
    }
}
