using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Framework.Ai;

/// <summary>Lets a kind of entity launch skills on its own.</summary>
public class AiLaunchWrapper : SettingsComponentWrapper<AiLaunchComponent>
{
    /// <summary>The entity whose sensor finds the targets.</summary>
    public AiVisionSources Vision;

    protected override AiLaunchComponent Create(CombatTick tick) => new() { Vision = Vision };
}

[RunsBehind(typeof(BehaviorSystemWrapper))]
[RunsBefore(typeof(SkillSystemWrapper))]
public class AiLaunchSystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedAiLaunchSystem>;

/// <summary>
/// Launches the skills that the minds of units have chosen: each unit finds a target, approaches it, turns and requests the launch. The
/// skill system reads the requests in the same tick.
/// </summary>
public struct UnmanagedAiLaunchSystem : IUnmanagedSystem
{
    private EntityQuery _units;
    private AiLaunchJob _launch;

    public void OnCreate(ref SystemState state)
    {
        _units = state.Begin().Active().All<AiLaunchComponent>().Finish(state);
        _launch = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_launch, _units);
}

/// <summary>Unused.</summary>
public class AiLaunchNewSystem;

/// <summary>Advances the launches of a chunk's units. A unit may pass several states in one tick.</summary>
public readonly unsafe struct AiLaunchJob(in SystemState state) : IBatchJob
{
    /// <summary>The part of a skill's range to which a unit approaches, so that its target doesn't escape at once.</summary>
    private const float SeekUntil = 0.9f;

    /// <summary>The accepted distance from the end of the way to the target.</summary>
    private const float SeekExtent = 0.25f;

    /// <summary>The distance between two bodies below which a unit aims at the target's current position, not ahead of it.</summary>
    private const float ShortestLead = 3;

    /// <summary>The speed below which no future position is predicted.</summary>
    private const float Standing = 0.1f;

    /// <summary>The distance to a target that touches the unit.</summary>
    private const float Touching = 0.01f;

    /// <summary>The distance below which the last aim has no direction.</summary>
    private const float NoDistance = 0.0001f;

    /// <summary>The cosine of an aim that can't be improved.</summary>
    private const float PerfectAim = 0.9999f;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<AiLaunchComponent> _launches = state.GetComponentHandle<AiLaunchComponent>();
    private readonly ComponentHandle<EntityTarget> _targets = state.GetComponentHandle<EntityTarget>();
    private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
    private readonly ComponentHandle<PathFindingComponent> _paths = state.GetComponentHandle<PathFindingComponent>();
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
    private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>(isReadOnly: true);
    private readonly ComponentHandle<Facing> _facings = state.GetComponentHandle<Facing>(isReadOnly: true);
    private readonly ComponentHandle<MiniPhysicsBody> _bodies = state.GetComponentHandle<MiniPhysicsBody>(isReadOnly: true);
    private readonly ComponentHandle<SoloTaskComponent> _solos = state.GetComponentHandle<SoloTaskComponent>(isReadOnly: true);
    private readonly ComponentHandle<Movement> _movements = state.GetComponentHandle<Movement>(isReadOnly: true);

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var launches = batch.Get(_launches);
        var targets = batch.Get(_targets);
        var steering = batch.Get(_steering);
        var paths = batch.Get(_paths);
        var translations = batch.Get(_translations);
        var rotations = batch.Get(_rotations);
        var facings = batch.Get(_facings);
        var bodies = batch.Get(_bodies);
        var solos = batch.Get(_solos);
        var movements = batch.Get(_movements);
        for (var i = 0; i < launches.Length; i++)
        {
            ref var launch = ref launches[i];
            if (launch.Status == AiLaunchStatus.None || launch.Intent.IsNull)
            {
                launch.Clear();
                continue;
            }
            var isOver = true;
            ref var path = ref paths.IsEmpty ? ref Unsafe.NullRef<PathFindingComponent>() : ref paths[i];
            try
            {
                isOver = !GoOn(new()
                {
                    Node = _world->Nodes[entities[i]],
                    Launch = ref launch,
                    Target = ref targets[i],
                    Steering = ref steering[i],
                    Path = ref path,
                    Position = translations[i].Value,
                    // A unit that can turn its head or weapon doesn't turn its body to aim.
                    Forward = Mathematics.Rotate(steering[i].Starable ? facings[i].Value : rotations[i].Value, new(0, 0, 1)),
                    Radius = bodies[i].Shape.Size.X / 2,
                    MaxSpeed = movements.IsEmpty ? 0 : movements[i].MaxSpeed,
                    Solo = solos[i],
                });
            }
            catch (Exception exception) { JobSystem.Report(exception, entities[i].Index); }

            if (!isOver && launch.Status == AiLaunchStatus.Seeking)
                continue;
            if (!paths.IsEmpty)
                path.Stop(ref launch.PathFinding);
            if (isOver)
                launch.Clear();
        }
    }

    /// <summary>Whether a skill is ready, and no solo skill with a higher priority is running.</summary>
    public static bool CanExecute(in RoutineLauncher launcher, in SoloTaskComponent solo) =>
        launcher.Active && (launcher.SoloPriority <= 0 || solo.Priority <= launcher.SoloPriority);

    /// <summary>Whether a skill can be launched only at a target.</summary>
    public static bool MustHaveTarget(OperationType type, OperationAiOptions options) =>
        type == OperationType.Target || (options & OperationAiOptions.MustHaveTarget) != 0;

    /// <summary>Whether a skill is launched at a target if there is one.</summary>
    public static bool PreferredTarget(OperationType type, OperationAiOptions options, float3 targetPoint) =>
        type == OperationType.Target || (CombatUtility.IsNaN(targetPoint) &&
            (options & (OperationAiOptions.MustHaveTarget | OperationAiOptions.PreferredTarget)) != 0);

    /// <summary>Whether a unit has to turn before it launches a skill.</summary>
    /// <param name="type">The type of the skill's operation.</param>
    /// <param name="vector">The direction to the target, with the distance as w.</param>
    /// <param name="forward">The direction in which the unit looks.</param>
    /// <param name="jitter">The cosine of the accepted aiming error.</param>
    /// <param name="aimed">The direction on the ground, with the distance as w; zero if the target is straight above or below.</param>
    public static bool NeedAiming(OperationType type, float4 vector, float3 forward, float jitter, out float4 aimed)
    {
        var onGround = new float3(vector.X, 0, vector.Z);
        var length = Mathematics.Length(onGround);
        aimed = length > 0 ? new(onGround / length, vector.W) : default;
        return type != OperationType.Rect && aimed.W > 0 &&
            Mathematics.Dot(forward, aimed.AsVector3()) <= Mathematics.Min(jitter, PerfectAim);
    }

    /// <summary>Advances the launch of a unit. Returns whether it continues in the next tick.</summary>
    private bool GoOn(in Unit unit)
    {
        ref var launch = ref unit.Launch;
        if (!_world->Nodes.TryGet(launch.Intent, out var skill, EntityRequireLevel.NotNull))
            throw new InvalidOperationException($"Ai Launcher Status is {launch.Status} but skill {launch.Intent} is null");
        var operational = _world->Accessor.GetOperational(skill, safety: true);
        var launcher = _world->Accessor.GetLauncher(skill, safety: true);
        if (operational == null || launcher == null)
        {
            throw new InvalidOperationException(
                $"{skill->Entity} cannot be launch operational:{operational != null} launcher:{launcher != null}");
        }
        ref readonly var operation = ref operational->Operation;
        var isNew = launch.Status == AiLaunchStatus.Undetermined;
        if (isNew && !CanExecute(*launcher, unit.Solo))
            return false;

        var target = default(EntityNode*);
        if (PreferredTarget(operation.Type, operation.Ai.Options, launch.TargetPoint))
        {
            target = _CheckTarget(unit, operation.Targeting);
            if (target == null && isNew && operation.Ai.HasOptions(OperationAiOptions.AutoTargeting))
                target = _SelectTarget(unit, operation.Targeting);
            if (target == null && MustHaveTarget(operation.Type, operation.Ai.Options))
                return false;
        }
        launch.Target = target;
        if (!_CheckTargetVector(unit, operation, target, out var vector, out var place))
            return false;
        if (isNew)
        {
            if (target != null)
                unit.Target = new(target);
            launch.Status = target == null && CombatUtility.IsNaN(launch.TargetPoint) ? AiLaunchStatus.Launching
                : vector.W > operation.MaxDistance ? AiLaunchStatus.Seeking
                : AiLaunchStatus.Aiming;
        }

        if (launch.Status == AiLaunchStatus.Seeking)
        {
            if (Unsafe.IsNullRef(ref unit.Path))
                return false;
            if (Seek(unit, operation, vector, place))
                return true;
            launch.Status = AiLaunchStatus.Aiming;
            unit.Path.Cancel();
        }
        if (launch.Status == AiLaunchStatus.Aiming)
        {
            if (vector.W > operation.MaxDistance)
                return false;
            if (NeedAiming(operation.Type, vector, unit.Forward, operation.Ai.AllowJitter, out launch.Aiming) &&
                operation.Ai.HasOptions(OperationAiOptions.AutoAiming))
            {
                unit.Steering.Aim(launch.Aiming.AsVector3(), _world->Time.Frame, MotionInstructor.Ai);
                return true;
            }
        }
        var hasAimed = MathF.Abs(launch.Aiming.W) >= NoDistance;
        _world->Accessor.GetInput(skill)->Launch(
            unit.Node, _world->Time.Frame, hasAimed ? launch.Aiming : new(unit.Forward, operation.MaxDistance), target);
        return false;
    }

    /// <summary>The unit's current target if it is still suitable, or null.</summary>
    private EntityNode* _CheckTarget(in Unit unit, in OperationTargeting targeting) =>
        _world->Nodes.TryGet(unit.Target.Value, out var target, EntityRequireLevel.MustAlive) && targeting.Filter.Pass(unit.Node, target)
            ? target
            : null;

    /// <summary>The best target among the seen entities, or null.</summary>
    private EntityNode* _SelectTarget(in Unit unit, in OperationTargeting targeting)
    {
        var eyes = unit.Launch.Vision switch
        {
            AiVisionSources.Master => unit.Node->Entity,
            AiVisionSources.Parent => unit.Node->Parent,
            AiVisionSources.Group => unit.Node->Group,
            _ => default,
        };
        if (!_world->Nodes.TryGet(eyes, out var source, EntityRequireLevel.NotDispose) ||
            _world->Accessor.Get<ActorSensor>(source, FastAccessorIndex.EntitySensor, safety: true) == null)
        {
            Log.Error($"Ai Vision Source Is {unit.Launch.Vision} But doesn't has senor component");
            return null;
        }
        var search = new TargetSearch(unit.Node, _world->Nodes, &_world->Accessor, _world->Time.Frame);
        search.Consider(ActorSensorTarget.GetEntities(_world->Accessor.GetSeen(source).AsSpan()), targeting.Filter, targeting.Evaluator);
        return search.Best;
    }

    /// <summary>
    /// Finds the direction to the target or point, with the distance between the bodies as w. It is zero if there is neither; the unit
    /// then acts where it stands. False if the distance is too large.
    /// </summary>
    /// <param name="unit">The unit.</param>
    /// <param name="operation">The operation of the skill.</param>
    /// <param name="target">The target; null to use the point.</param>
    /// <param name="vector">The direction and the distance.</param>
    /// <param name="place">The current position of the target, with the distance to which the unit must approach as w.</param>
    private bool _CheckTargetVector(in Unit unit, in Operation operation, EntityNode* target, out float4 vector, out float4 place)
    {
        vector = default;
        place = new(float.NaN);
        if (target == null && CombatUtility.IsNaN(unit.Launch.TargetPoint))
            return true;
        ref readonly var accessor = ref _world->Accessor;
        var radius = unit.Radius;
        var point = unit.Launch.TargetPoint;
        if (target != null)
        {
            var body = accessor.Get<MiniPhysicsBody>(target, FastAccessorIndex.PhysicsBody, safety: true);
            radius += body == null ? 0 : body->Shape.Size.X / 2;
            point = accessor.GetTranslation(target)->Value;
        }
        place = new(point, operation.MaxDistance + radius);
        var offset = point - unit.Position;
        var distance = Mathematics.Length(offset) - radius;
        if (target != null)
            Lead(unit, operation, target, radius, ref offset, ref distance);
        if (distance > operation.MaxDistance &&
            (!operation.Ai.HasOptions(OperationAiOptions.AutoSeeking) || distance > operation.Ai.MaxSeekDistance))
            return false;
        var length = Mathematics.Length(offset);
        vector = new(length > 0 ? offset / length : default, Mathematics.Max(distance, Touching));
        return true;
    }

    /// <summary>Changes the direction towards the point where the unit, or its shot, will meet a moving target.</summary>
    private void Lead(in Unit unit, in Operation operation, EntityNode* target, float radius, ref float3 offset, ref float distance)
    {
        ref readonly var ai = ref operation.Ai;
        if (distance > operation.MaxDistance && distance > ai.PreferredDistance && unit.MaxSpeed > Standing &&
            ai.HasOptions(OperationAiOptions.PredictionSeeking) && Predict(unit.Position, target, unit.MaxSpeed, false, out var meeting) &&
            Mathematics.Dot(offset, meeting) > 0)
        {
            offset = meeting;
            distance = Mathematics.Length(meeting) - radius;
        }
        if (distance <= operation.MaxDistance && distance > radius + ShortestLead && ai.ApproachValue > Standing &&
            ai.HasOptions(OperationAiOptions.PredictionAiming) &&
            Predict(
                unit.Position, target, ai.ApproachValue, ai.HasOptions(OperationAiOptions.PredictionByFixedTimeApproach), out meeting))
        {
            offset = meeting;
            distance = Mathematics.Length(meeting) - radius;
        }
    }

    /// <summary>Finds the way to the point where something with this speed, or after this time, will meet the target.</summary>
    private bool Predict(float3 position, EntityNode* target, float leadValue, bool isTime, out float3 way)
    {
        ref readonly var accessor = ref _world->Accessor;
        var meets = TargetPrediction.PredictIntersection(
            position,
            accessor.GetTranslation(target)->Value,
            accessor.GetVelocity(target, safety: true),
            leadValue,
            isTime,
            accessor.Get<VertexPathRefComponent>(target, FastAccessorIndex.VertexPathRef, safety: true),
            out _,
            out var predicted);
        way = predicted - position;
        return meets;
    }

    /// <summary>Makes the unit walk towards its target. False if it is near enough, or may not leave its place.</summary>
    private static bool Seek(in Unit unit, in Operation operation, float4 vector, float4 place)
    {
        if (!operation.Ai.HasOptions(OperationAiOptions.AutoSeeking) || vector.W < SeekUntil * operation.MaxDistance)
            return false;
        ref var launch = ref unit.Launch;
        launch.Predicted = unit.Position + vector.AsVector3() * vector.W;
        launch.PathFinding = unit.Path.FindPath(new(launch.Predicted, SeekExtent), float.NaN, place);
        return true;
    }

    /// <summary>The unit that launches a skill, with the components that the job needs.</summary>
    private ref struct Unit
    {
        public EntityNode* Node;
        public ref AiLaunchComponent Launch;
        public ref EntityTarget Target;
        public ref MotionSteering Steering;

        /// <summary>The unit's path-finding; a null reference if it has none.</summary>
        public ref PathFindingComponent Path;
        public float3 Position;
        public float3 Forward;
        public float Radius;
        public float MaxSpeed;
        public SoloTaskComponent Solo;
    }
}
