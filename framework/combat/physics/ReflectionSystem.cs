using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Framework.Map;
using Framework.World;

namespace Framework.Combat;

[RunsBehind(typeof(PhysicsCollectionSystemWrapper))]
[RunsBefore(typeof(MapMovementSystemWrapper))]
public class PhysicsReflectionSystemWrapper : UnmanagedCombatSystemWrapper<PhysicsReflectionSystem>;

/// <summary>Lets the shots of a kind bounce off reflective bodies.</summary>
public class PhysicsReflectionWrapper : SettingsComponentWrapper<PhysicsReflectionRay>
{
    /// <summary>The number of bounces after which the shot ends; 0 for none.</summary>
    public int MaxReflection;

    /// <inheritdoc cref="PhysicsReflectionRay.SpeedRate"/>
    public float SpeedRate = 1;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<Velocity>();
        types.Attach<PhysicsReflectionCounter>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        base.BuildTemplate(build);
        build.AddComponent(new PhysicsReflectionCounter { MaxReflection = MaxReflection > 0 ? MaxReflection : int.MaxValue });
    }

    protected override PhysicsReflectionRay Create(CombatTick tick) => new() { SpeedRate = SpeedRate };
}

/// <summary>
/// Lets shots bounce off reflective bodies. A shot searches once for the next surface ahead, remembers it, and bounces in the tick in
/// which it reaches it. After a bounce or a turn it searches again.
/// </summary>
public struct PhysicsReflectionSystem : IUnmanagedSystem
{
    private EntityQuery _shots;
    private ReflectionMoveJob _move;

    public void OnCreate(ref SystemState state)
    {
        _shots = state.Begin().Active().All<PhysicsReflectionRay, Velocity, Translation>().Finish(state);
        _move = new(state, state.GetSingleton<CollisionCollection>());
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_move, _shots);
}

/// <summary>Lets the shots of a chunk bounce if they have reached a surface.</summary>
public readonly unsafe struct ReflectionMoveJob(in SystemState state, CollisionCollection collisions) : IBatchJob
{
    /// <summary>The distance before a surface at which a shot has reached it.</summary>
    private const float Reached = 0.001f;

    /// <summary>The cosine of the angle up to which the direction of a shot counts as unchanged.</summary>
    private const float SameDirection = 0.999f;

    /// <summary>
    /// The cosine of the angle to a surface's normal from which on a shot only grazes the surface. It must not bounce then: it would count
    /// as having reached the surface anywhere on its way, and would hit it again after each bounce.
    /// </summary>
    private const float Graze = -0.0001f;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<PhysicsReflectionRay> _rays = state.GetComponentHandle<PhysicsReflectionRay>();
    private readonly ComponentHandle<PhysicsReflectionCounter> _counters = state.GetComponentHandle<PhysicsReflectionCounter>();
    private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>();
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>();
    private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>();
    private readonly ComponentHandle<EntityAbilitySwitch> _switches = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);

    public void Execute(ChunkView batch, int index)
    {
        var rays = batch.Get(_rays);
        var counters = batch.Get(_counters);
        var velocities = batch.Get(_velocities);
        var translations = batch.Get(_translations);
        var lived = batch.Get(_lived);
        var switches = batch.Get(_switches);
        for (var i = 0; i < rays.Length; i++)
        {
            if (!switches[i].RequireAbility(EntitySwitchableAbility.PhysicsBody | EntitySwitchableAbility.Movement))
                continue;
            ref var ray = ref rays[i];
            if (ray.Status == RayStatus.HasIntersection &&
                Mathematics.Dot(ray.Normal, translations[i].Value - ray.Out.Origin) < Reached)
            {
                translations[i].Value = ray.Out.Origin;
                velocities[i] = new(new float4(ray.Out.Direction, velocities[i].Value.W * ray.SpeedRate));
                counters[i].ReflectionNum++;
                counters[i].ReflectedFrame = _world->Time.Frame;
                if (counters[i].ReflectionNum >= counters[i].MaxReflection)
                    lived[i].Kill(0);
                ray.In = ray.Out;
                ray.Status = RayStatus.WaitCheck;
            }

            var direction = velocities[i].Value.AsVector3();
            if (ray.Status == RayStatus.None || Mathematics.Dot(ray.In.Direction, direction) < SameDirection)
                Cast(ref ray, new(translations[i].Value, direction));
            else if (ray.Status == RayStatus.WaitCheck)
                Cast(ref ray, ray.In);
        }
    }

    /// <summary>Finds the nearest surface ahead.</summary>
    private void Cast(ref PhysicsReflectionRay ray, Ray along)
    {
        ray.In = along;
        ray.Status = RayStatus.NoIntersection;
        if (!along.Validate())
            return;
        var nearest = float.MaxValue;
        foreach (var place in collisions.ReflectionIndices.AsArray())
        {
            if (!RayCaster.CastAll(along, collisions.Bodies[place]->Body, nearest, out var reflected, out var distance, out var normal) ||
                Mathematics.Dot(along.Direction, normal) > Graze)
                continue;
            nearest = distance;
            ray.Out = reflected;
            ray.Normal = normal;
            ray.Status = RayStatus.HasIntersection;
        }
    }
}
