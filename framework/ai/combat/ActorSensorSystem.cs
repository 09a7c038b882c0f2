/*
 * Each tick, the system first dispatches a job that fills body circles from the visible bodies,
 * then a batch job that goes through the active sensors. For a sensor that is due, that job
 * narrows the bodies down through the circles, tests the candidates for distance, filter and
 * occlusion, and rewrites the entity's target buffer. The wrapper turns authored settings into the
 * sensor component and adds the buffer that receives the results. Both jobs share the circles and
 * the collision collection, so the circles must be filled before any sensor searches them.
 */
using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Framework.Ai;

/// <summary>Lets a kind of entity see others at regular intervals.</summary>
public class ActorSensorWrapper : SettingsComponentWrapper<ActorSensor>, IAssetCollector
{
    /// <summary>The radius of sight on the ground.</summary>
    public float VisionRadius = 10;

    /// <summary>The seconds from one look to the next.</summary>
    public float UpdateRate = 1;

    /// <summary>The angle of sight in degrees. Not used yet: the entity sees in all directions.</summary>
    public float VisionAngle = 360;
    /// <summary>
    /// Look honours ExcludeSelf, which drops the entity itself, and CheckOcclusion, which costs a
    /// ray test against the reflective bodies for each candidate left.
    /// </summary>
    public OperationTargetingOptions Options;

    /// <summary>
    /// The most entities that are seen at once; with 0 there are none. They are the first in the world's list, not the nearest.
    /// </summary>
    public int MaxCount = 16;

    /// <summary>The filter for the entities that are seen. Without it all are.</summary>
    public EntityFilterCombinationAssetReference? Filter;

    /// <summary>
    /// The sensor needs the target buffer beside it, because the job indexes both with the same i.
    /// </summary>
    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<ActorSensorTarget>();
    }

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    /// <summary>
    /// Half the angle is stored as a cosine: 360 degrees gives cos(180°) = -1. The interval becomes
    /// frames, capped at 32767, and MaxCount is kept within 0 to 65535.
    /// </summary>
    protected override ActorSensor Create(CombatTick tick) => new(
        VisionRadius,
        Mathematics.Cos(CombatUtility.ToRadian(VisionAngle) / 2),
        EntityFilterCombinationAssetHelper.Get(Filter),
        Math.Min(tick.Convert2Frame(UpdateRate), short.MaxValue),
        Options,
        default,
        Math.Clamp(MaxCount, 0, ushort.MaxValue));
}

[RunsBehind(typeof(PhysicsCollectionSystemWrapper))]
public class ActorSensorSystemWrapper : UnmanagedCombatSystemWrapper<ActorSensorSystem>;

/// <summary>Updates the entities that each sensor sees.</summary>
public struct ActorSensorSystem : IUnmanagedSystem
{
    private CollisionCollection _collisions;
    private EntityQuery _sensors;
    private BodyCircles _circles;
    private SensorJob _look;

    public void OnCreate(ref SystemState state)
    {
        _collisions = state.GetSingleton<CollisionCollection>();
        _sensors = state.Begin().Active().All<ActorSensor>().Finish(state);
        // Sized by the capacity of the visible list, not its present count, which changes as the
        // game runs.
        _circles = new(_collisions.VisibleIndices.Capacity);
        // Built once and dispatched again each tick; it must come after the circles, which it
        // takes as an argument.
        _look = new(state, _collisions, _circles);
    }

    public void OnUpdate(ref SystemState state)
    {
        state.Dispatch(new BodyCirclesJob(_circles, _collisions.Bodies, _collisions.VisibleIndices));
        state.Dispatch(_look, _sensors);
    }

    /// <summary>
    /// Only the circles are created here, so only they are released; the collision collection is a
    /// singleton obtained from the state.
    /// </summary>
    public void OnDestroy(ref SystemState state) => _circles.Dispose();

    /// <summary>
    /// Updates the sensors of a chunk that are due. Until then a sensor keeps the entities of its last look, even if they have died.
    /// </summary>
    public readonly unsafe struct SensorJob(in SystemState state, CollisionCollection collisions, BodyCircles circles) : IBatchJob
    {
        /// <summary>The squared distance below which two entities count as being in the same place.</summary>
        private const float SamePlaceSq = 0.01f;

        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<ActorSensor> _sensors = state.GetComponentHandle<ActorSensor>();
        private readonly BufferHandle<ActorSensorTarget> _targets = state.GetBufferHandle<ActorSensorTarget>();
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
        private readonly ComponentHandle<Rotation> _rotations = state.GetComponentHandle<Rotation>(isReadOnly: true);
        private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
        private readonly ComponentHandle<ActorStatusComponent> _statuses =
            state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);

        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            var sensors = batch.Get(_sensors);
            var targets = batch.Get(_targets);
            var translations = batch.Get(_translations);
            var rotations = batch.Get(_rotations);
            var switches = batch.Get(_switches);
            var statuses = batch.Get(_statuses);
            var count = collisions.VisibleIndices.Count;
            // One scratch list serves the whole chunk, and each look overwrites it. It has room
            // for all visible bodies, the most a search can find: 300 bodies take 600 bytes.
            var near = (ushort*)NativeMemory.Allocate(count * sizeof(ushort), sizeof(ushort), AllocatorKind.Temporary);
            for (var i = 0; i < sensors.Length; i++)
            {
                ref var sensor = ref sensors[i];
                // Skipped before anything is touched, so the buffer and a pending Immediate status
                // stay as they are.
                if (sensor.Max == 0)
                    continue;
                if (collisions.VisibleIndices.Count != count)
                    Log.Error($"ThreadError {count} != {collisions.VisibleIndices.Count}");
                // Clearing doesn't wait for the interval. It also bypasses IsDue, so a pending
                // Immediate status survives until the sensor can look again.
                if (count == 0 || statuses[i].HasStatus(ActorStatusType.InvalidateVision))
                    targets[i].Clear();
                else if (IsDue(ref sensor) && switches[i].RequireAbility(EntitySwitchableAbility.Sensor))
                    Look(sensor, _world->Nodes[entities[i]], translations[i].Value, rotations[i].Value, targets[i], near, count);
            }
        }

        /// <summary>
        /// Immediate forces one look, even on a disabled sensor, and is removed by this call.
        /// Otherwise the frame must be a multiple of the rate: with 30, frames 30, 60 and 90 are
        /// due. The minimum of 1 prevents a division by zero.
        /// </summary>
        private bool IsDue(ref ActorSensor sensor)
        {
            if (!sensor.HasStatus(ActorSensorStatus.Immediate))
                return !sensor.HasStatus(ActorSensorStatus.Disabled) && _world->Time.Frame % Math.Max((int)sensor.UpdateRate, 1) == 0;
            sensor.SetStatus(ActorSensorStatus.Immediate, false);
            return true;
        }

        private void Look(in ActorSensor sensor, EntityNode* master, float3 position, Quaternion rotation,
            DynamicBuffer<ActorSensorTarget> targets, ushort* near, int count)
        {
            targets.Clear();
            // The shape takes a diameter, so a radius of 10 gives 20. This search only yields
            // candidates; the exact distance is tested below.
            var reach = new CollisionBody
            {
                Position = position,
                Rotation = Quaternion.Identity,
                ShapeType = PhysicsShapeType.Sphere,
                ShapeValues = new(2 * sensor.Radius),
            };
            var found = circles.Find(reach, 0, count, near);
            for (var i = 0; i < found && targets.Length < sensor.Max; i++)
            {
                // Two lookups: near holds positions in the visible list, which holds positions in
                // Bodies. If near[i] is 2 and the visible list has 7 there, the body is Bodies[7].
                ref var body = ref collisions.Bodies.GetArray[collisions.VisibleIndices.GetArray[near[i]]];
                // Height is ignored and the body's centre counts: an offset of (3, 5, 4) gives a
                // squared distance of 25.
                var offset = (body.Body.Position - position) with { Y = 0 };
                var distanceSq = Mathematics.Dot(offset, offset);
                // TryGet must precede the filter, which needs the target it finds.
                if (distanceSq > sensor.RadiusSq ||
                    (sensor.HasOptions(OperationTargetingOptions.ExcludeSelf) && body.Entity == master->Entity) ||
                    !_world->Nodes.TryGet(body.Entity, out var target, EntityRequireLevel.NotNull) ||
                    !sensor.Filter.Pass(master, target))
                    continue;
                if (sensor.HasOptions(OperationTargetingOptions.CheckOcclusion))
                {
                    // Within 0.1 of each other the offset gives no reliable direction, so the ray
                    // has length 0 and points where the entity faces. This also avoids dividing by
                    // zero.
                    var distance = distanceSq > SamePlaceSq ? MathF.Sqrt(distanceSq) : 0;
                    var direction = distance > 0 ? offset / distance : Mathematics.Rotate(rotation, new(0, 0, 1));
                    if (Occluded(new(position, direction), distance, master->Entity, body.Entity))
                        continue;
                }
                targets.Add(new(body.Entity));
            }
        }

        /// <summary>Whether a reflective body stands between two entities. Their own bodies don't count.</summary>
        private bool Occluded(Ray ray, float distance, EntityAbbr from, EntityAbbr to)
        {
            // The ray starts at one entity and ends at the other, so their own bodies would
            // otherwise block it. The first hit settles the answer.
            foreach (var place in collisions.ReflectionIndices.AsArray())
            {
                ref var body = ref collisions.Bodies.GetArray[place];
                if (body.Entity != from && body.Entity != to && RayCaster.CastAll(ray, body.Body, distance, out _, out _, out _))
                    return true;
            }
            return false;
        }
    }
}
