/*
 * Moves entities according to their AI state, once per update. The wrapper turns settings given in
 * seconds into a component counted in frames and attaches what the job reads; the system builds
 * its query and job once, then dispatches the job over the matching chunks. For each unit the job
 * first handles the states and switches that forbid walking, and stops the path there. Otherwise a
 * wandering unit is steered directly, while a patrolling one passes direction and speed to its
 * vertex path, which works through the path finding component. Both ways of walking share one
 * period, which scales the speed.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Map;
using Framework.World;

namespace Framework.Ai;

/// <summary>Lets a kind of entity wander about in the state Wander, and walk along its path in the state Patrol.</summary>
public class AiPatrolComponentWrapper : WanderingWrapper<AiPatrolComponent>
{
    /// <summary>The speed on the path in units per second. Below 0 the entity walks backwards.</summary>
    public float PatrolSpeed = 4;

    // The seconds of the alternating rests and walks, and by how much each may be longer or shorter.
    public float MoveRest = 2;
    public float RestFloat = 1;
    public float MoveDuration = 3;
    /// <summary>
    /// With the defaults a rest lasts 1 to 3 seconds and a walk 2 to 4.
    /// </summary>
    public float DurationFloat = 1;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        // The system's query asks only for AiPatrolComponent, yet the job indexes these two for
        // each unit it finds, so they have to be attached here.
        types.Attach<VertexPathRefComponent>();
        types.Attach<AiStateComponent>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        base.BuildTemplate(build);
        // The job tests Ref and doesn't walk the path while it is null.
        build.AddComponent(new VertexPathRefComponent { RefIndex = -1 });
    }

    /// <summary>
    /// The period takes the walk before the rest, each followed by its variation, unlike the order
    /// of the fields above. All four are frames, because the job passes an age in frames.
    /// </summary>
    protected override AiPatrolComponent Create(CombatTick tick) => new()
    {
        PatrolSpeed = PatrolSpeed,
        WanderRadius = WanderRadius,
        WanderSpeed = WanderSpeed,
        WanderDistance = WanderDistance,
        WanderJitter = WanderJitter,
        Period = new(
            tick.Convert2Frame(MoveDuration), tick.Convert2Frame(DurationFloat),
            tick.Convert2Frame(MoveRest), tick.Convert2Frame(RestFloat)),
    };
}

[RunsBehind(typeof(BehaviorSystemWrapper))]
[RunsBefore(typeof(PathFindingSystemWrapper))]
public class AiPatrolSystemWrapper : UnmanagedCombatSystemWrapper<AiPatrolSystem>;

/// <summary>Moves units that have no other task.</summary>
public struct AiPatrolSystem : IUnmanagedSystem
{
    private EntityQuery _units;
    private AiPatrolJob _patrol;

    public void OnCreate(ref SystemState state)
    {
        _units = state.Begin().Active().All<AiPatrolComponent>().Finish(state);
        _patrol = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_patrol, _units);

    /// <summary>Moves the units of a chunk.</summary>
    public readonly unsafe struct AiPatrolJob(in SystemState state) : IBatchJob
    {
        /// <summary>The number that separates this system's random numbers from those of others.</summary>
        private const int SystemId = 1;
        /// <summary>
        /// In units per second, compared with the amount of the patrol speed, so -0.005 counts as
        /// standing and -4 doesn't.
        /// </summary>
        private const float Standing = 0.01f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<AiPatrolComponent> _patrols = state.GetComponentHandle<AiPatrolComponent>();
        private readonly ComponentHandle<VertexPathRefComponent> _ways = state.GetComponentHandle<VertexPathRefComponent>();
        private readonly ComponentHandle<PathFindingComponent> _paths = state.GetComponentHandle<PathFindingComponent>();
        private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
        private readonly ComponentHandle<AiStateComponent> _states = state.GetComponentHandle<AiStateComponent>(isReadOnly: true);
        private readonly ComponentHandle<NavigationAgent> _agents = state.GetComponentHandle<NavigationAgent>(isReadOnly: true);
        private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
        private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>(isReadOnly: true);
        private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>(isReadOnly: true);
        private readonly ComponentHandle<EntityInstanceId> _instances = state.GetComponentHandle<EntityInstanceId>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var patrols = batch.Get(_patrols);
            var ways = batch.Get(_ways);
            var paths = batch.Get(_paths);
            var steering = batch.Get(_steering);
            var states = batch.Get(_states);
            var agents = batch.Get(_agents);
            var switches = batch.Get(_switches);
            var rotations = batch.Get(_rotations);
            var lived = batch.Get(_lived);
            var instances = batch.Get(_instances);
            // The spans come from the same chunk, so one index means the same unit in each of
            // them.
            for (var i = 0; i < patrols.Length; i++)
            {
                // Taken by reference, since the wander target, the period and the path finding
                // value must keep their changes until the next tick.
                ref var patrol = ref patrols[i];
                var state = states[i].State;
                if (state is AiStateType.Idle or AiStateType.Fighting || !switches[i].RequireAbility(EntitySwitchableAbility.Movement))
                {
                    paths[i].Stop(ref patrol.PathFinding);
                    continue;
                }
                // The seed depends only on frame, unit and system, so the same tick can be
                // computed again with the same result, while units differ from each other.
                var random = DeterministicRandom.Create(_world->Time.Frame, instances[i].Value, SystemId);
                // Frames since the unit's birth: at frame 500 a unit born at 380 has age 120.
                var age = _world->Time.Frame - lived[i].Birth;
                if (state == AiStateType.Wander)
                {
                    var forward = Mathematics.Rotate(rotations[i].Value, new(0, 0, 1));
                    var direction = Wandering.Steer(
                        ref patrol.WanderTarget, forward, patrol.WanderRadius, patrol.WanderDistance, patrol.WanderJitter, ref random);
                    // Steering has already drawn from the same generator, so swapping the two
                    // calls would change the numbers that both receive.
                    var speed = patrol.Period.Update(ref random, age) * patrol.WanderSpeed;
                    steering[i].Move(direction, speed, _world->Time.Frame, MotionInstructor.Ai);
                }
                else if (state == AiStateType.Patrol && !ways[i].Ref.IsNull && MathF.Abs(patrol.PatrolSpeed) >= Standing)
                {
                    // The sign goes into the direction alone: a patrol speed of -4 gives an amount
                    // of 4 and direction -1. Zero can't arrive here, as the condition above
                    // excludes it.
                    var speed = patrol.Period.Update(ref random, age) * MathF.Abs(patrol.PatrolSpeed);
                    var direction = patrol.PatrolSpeed > 0 ? 1 : -1;
                    ways[i].WalkOn(agents[i].Location.Position, direction, speed, ref paths[i], ref patrol.PathFinding);
                }
            }
        }
    }
}
