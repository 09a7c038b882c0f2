using System.Numerics;
using System.Runtime.Intrinsics;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.Combat;

[RunsBehind(typeof(PhysicsCollectionSystemWrapper))]
[RunsBefore(typeof(MapMovementSystemWrapper))]
public class CollisionAvoidingSystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedCollisionAvoidingSystem>
{
    /// <summary>The gap between two bodies.</summary>
    public float CommGap = 0.6f;

    /// <summary>The strongest push from one obstacle in units per second.</summary>
    public float MaxExclusion = 16;

    protected override void UpdateData(ref UnmanagedCollisionAvoidingSystem system)
    {
        system.CommGap = CommGap;
        system.MaxExclusion = MaxExclusion;
    }
}

/// <summary>
/// Keeps units apart and steers them around obstacles. It changes their positions, not their velocities, and uses the positions of
/// obstacles at the time when the bodies were collected. It turns walkers aside, but makes nobody walk faster.
/// </summary>
public struct UnmanagedCollisionAvoidingSystem : IUnmanagedSystem
{
    public float CommGap;
    public float MaxExclusion;
    private EntityQuery _avoiding;
    private AvoidingJob _job;

    public void OnCreate(ref SystemState state)
    {
        _avoiding = state.Begin().Active().All<MiniPhysicsBody, Translation, Avoidable>().All<EntityAbilitySwitch>().Finish(state);
        _job = new(state, state.GetSingleton<CollisionCollection>());
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job with { CommGap = CommGap, MaxExclusion = MaxExclusion }, _avoiding);
}

public struct AvoidingJob(in SystemState state, CollisionCollection collection) : IBatchJob
{
    /// <summary>The squared distance below which two bodies are in the same place, and have no direction away from each other.</summary>
    private const float SamePlaceSq = 0.001f;
    private const float Standing = 0.01f;

    public CollisionCollection Collection = collection;
    public float CommGap;
    public float MaxExclusion;
    private readonly float _delta = state.GetSingleton<CombatTick>().Delta;
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>();
    private readonly ComponentHandle<MiniPhysicsBody> _bodies = state.GetComponentHandle<MiniPhysicsBody>(isReadOnly: true);
    private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
    private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>(isReadOnly: true);
    private readonly ComponentHandle<Scale> _scales = state.GetComponentHandle<Scale>(isReadOnly: true);

    /// <summary>The centre of a body, whose rotation is ignored.</summary>
    public static float3 GetCenter(float3 translation, in MiniPhysicsBody body, float scale) =>
        translation + (new float3(0.5f) - body.Shape.offset) * body.Shape.Size * scale;

    public static bool _Avoidable(PhysicsBodyFeatures features) =>
        (features & (PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Static)) == PhysicsBodyFeatures.Avoidable;

    /// <summary>The direction perpendicular to forward and up that is closer to the velocity.</summary>
    public static float3 getPerpendicular(float3 forward, float3 up, float3 velocity)
    {
        var side = Mathematics.Cross(forward, up);
        return Mathematics.Dot(velocity, side) > 0 ? side : -side;
    }

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var translations = batch.Get(_translations);
        var bodies = batch.Get(_bodies);
        var switches = batch.Get(_switches);
        var velocities = batch.Get(_velocities);
        var scales = batch.Get(_scales);
        var circles = new ObstacleCircles(Collection, CommGap);
        for (var i = 0; i < entities.Length; i++)
        {
            if (!switches[i].RequireAbility(EntitySwitchableAbility.PhysicsBody))
                continue;
            ref var body = ref bodies[i];
            var scale = scales.IsEmpty ? 1 : scales[i].Value;
            var place = translations[i].Value + CalculateAvoid(
                circles,
                entities[i],
                GetCenter(translations[i].Value, body, scale),
                velocities.IsEmpty ? default : velocities[i].Value,
                scale * body.Shape.Values.X * 0.5f,
                scale * body.Shape.Values.Y,
                body.Weight);
            if (CombatUtility.IsNaN(place))
                Log.Error($"ERROR{place}");
            else
                translations[i].Value = place;
        }
    }

    /// <summary>The offset by which a body moves in this tick to avoid all obstacles that are too near.</summary>
    private readonly float3 CalculateAvoid(in ObstacleCircles circles, EntityAbbr entity, float3 position, float4 velocity,
        float bodyRadius, float bodyH, float bodyWeight)
    {
        var push = default(float3);
        for (var i = 0; i < circles.Count; i += ObstacleCircles.AtOnce)
        {
            for (var near = circles.FindNear(i, position, bodyRadius, bodyH); near != 0; near &= near - 1)
            {
                ref var obstacle = ref circles[i + BitOperations.TrailingZeroCount(near)];
                if (obstacle.Entity != entity)
                    push += Push(obstacle.Body, position, velocity, bodyRadius, bodyWeight);
            }
        }
        return KeepSpeed(push, velocity) * _delta;
    }

    /// <summary>The part of a push that turns a walker without making him faster. Who stands is pushed with all of it.</summary>
    private static float3 KeepSpeed(float3 push, float4 velocity)
    {
        var walk = new float3(velocity.X, 0, velocity.Z) * velocity.W;
        var speed = Mathematics.Length(walk);
        var pushed = Mathematics.Length(walk + push);
        return speed > Standing && pushed > speed ? (walk + push) * (speed / pushed) - walk : push;
    }

    private readonly float3 Push(in CollisionBody obstacle, float3 position, float4 velocity, float bodyRadius, float bodyWeight)
    {
        var offset = new float3(position.X - obstacle.Position.X, 0, position.Z - obstacle.Position.Z);
        var distanceSq = offset.X * offset.X + offset.Z * offset.Z;
        if (!(distanceSq >= SamePlaceSq))
            return default;
        var distance = MathF.Sqrt(distanceSq);
        // The strength is 1 at the edge of the range, and 121 in the centre.
        var part = distance / (CommGap + obstacle.Radius + bodyRadius) + 0.1f;
        var strength = Mathematics.Min(1.21f / (part * part), MaxExclusion);
        if (_Avoidable(obstacle.Features))
            strength *= Share(obstacle.Weight, bodyWeight);

        var away = offset / distance;
        var direction = velocity.AsVector3();
        var isComing = velocity.W > Standing && direction.X * offset.X + direction.Z * offset.Z < 0;
        return strength * (isComing ? getPerpendicular(away, CombatUtility.Up, new(direction.X, direction.Z, direction.Y)) : away);
    }

    /// <summary>The part of the push that a body takes. The lighter one moves more; without weights both move equally.</summary>
    private static float Share(float other, float own) => other + own > 0 ? other / (other + own) : 0.5f;
}

/// <summary>
/// The obstacles of a tick as circles seen from above, which are compared eight at a time. They are valid for one batch.
/// </summary>
internal readonly unsafe ref struct ObstacleCircles
{
    public const int AtOnce = 8;

    private readonly CollisionCollection _collection;
    private readonly float* _x;
    private readonly float* _z;
    private readonly float* _reach;
    private readonly float* _y;
    private readonly float* _height;

    public ObstacleCircles(CollisionCollection collection, float gap)
    {
        _collection = collection;
        Count = collection.ObstacleIndices.Count;
        var room = (Count + AtOnce - 1) / AtOnce * AtOnce;
        _x = (float*)NativeMemory.Allocate(5L * room * sizeof(float), AtOnce * sizeof(float), AllocatorKind.Temporary);
        _z = _x + room;
        _reach = _z + room;
        _y = _reach + room;
        _height = _y + room;
        for (var i = 0; i < Count; i++)
        {
            ref var body = ref this[i].Body;
            _x[i] = body.Position.X;
            _z[i] = body.Position.Z;
            _reach[i] = gap + body.Radius;
            _y[i] = body.Position.Y;
            _height[i] = body.ShapeValues.Y;
        }
        // NaN never counts as near.
        new Span<float>(_x + Count, room - Count).Fill(float.NaN);
    }

    public int Count { get; }

    public ref CollisionNode this[int index] => ref _collection.Bodies.GetArray[_collection.ObstacleIndices.GetArray[index]];

    /// <summary>The obstacles among the eight from the first one on that a body may have to avoid, with a bit for each.</summary>
    public uint FindNear(int first, float3 position, float radius, float height)
    {
        var x = Vector256.Create(position.X) - Vector256.LoadAligned(_x + first);
        var z = Vector256.Create(position.Z) - Vector256.LoadAligned(_z + first);
        var reach = Vector256.Create(radius) + Vector256.LoadAligned(_reach + first);
        var y = Vector256.Abs(Vector256.Create(position.Y) - Vector256.LoadAligned(_y + first));
        var heights = Vector256.Create(height) + Vector256.LoadAligned(_height + first);
        var isNear = Vector256.LessThanOrEqual(x * x + z * z, reach * reach) & Vector256.LessThanOrEqual(y, heights * 0.5f);
        return isNear.ExtractMostSignificantBits();
    }
}
