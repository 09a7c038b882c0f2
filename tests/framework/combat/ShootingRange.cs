using Engine.Entities;
using Framework.Actions;
using Framework.Assets;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>
/// A whole world with skills and with all that moves, aims and notices somebody, in the order of a fight. Its entities come as in a fight.
/// </summary>
public sealed unsafe class ShootingRange : IDisposable
{
    private readonly EntityKinds _kinds = new();
    private int _lastKind = 1000;

    public ShootingRange() => Stage = new([
        new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 256 }, new GroupFormationSystemWrapper(),
        new PhysicsCollectionSystemWrapper(), new CollisionSystemWrapper(), new TargetTriggerSystemWrapper(),
        new CommonFormationSystemWrapper(), new GroupFormationFollowSystemWrapper(),
        new TargetTraceSystemWrapper(), new TargetAimingSystemWrapper(), new SkillSystemWrapper { Capacity = 16 },
        new PropulsionSystemSystemWrapper(), new MagneticFieldSystemWrapper(),
        new VelocitySystemWrapper(), new PhysicsMovementSystemWrapper(), new RotationSystemWrapper(),
        new PhysicsReflectionSystemWrapper(), new CollisionAvoidingSystemWrapper()]);

    public WorldStage Stage { get; }

    public int Frame => Stage.World.Time.Frame;

    /// <summary>Who moves on as it is sent, without resistance.</summary>
    public static PhysicsMovementWrapper Mover(float speed = 100, MovementOptions options = 0) =>
        new() { MaxSpeed = speed, MaxAcceleration = 1000, Options = options };

    public void Dispose()
    {
        Stage.Dispose();
        _kinds.Dispose();
    }

    /// <summary>Makes a kind of actors with this besides.</summary>
    public int Add(params IComponentWrapper[] wrappers)
    {
        IComponentWrapper[] common = [new EntityStaticWrapper(), new ActorEntityWrapper()];
        _kinds.Add(++_lastKind, [.. common.ExceptBy(wrappers.Select(one => one.GetType()), one => one.GetType()), .. wrappers]);
        return _lastKind;
    }

    /// <summary>The same with a skill that does this to whomever its entities touch.</summary>
    public int AddWithSkill(IAction[] actions, params IComponentWrapper[] wrappers)
    {
        var skill = _kinds.Add(
            ++_lastKind,
            new EntityStaticWrapper(),
            new LauncherWrapper { data = new() { Action = { Actions = [Track(NativeTrackBelongType.Target, actions)] } } },
            new LauncherEventListenerWrapper { Listen = EventSourcesType.Parent, Events = EntityEventMask.ON_COLLISION_ENTER });
        var kind = Add(wrappers);
        ConfigsManager.Instance.Read<EntityData>(kind)!.Children = [new() { Asset = EntityKinds.Reference(skill.Id) }];
        return kind;
    }

    /// <summary>It begins to live in the tick that this one plays, and to act in the next.</summary>
    public Entity Spawn(int kind, float3 at = default, float4 velocity = default, Entity target = default, Entity group = default)
    {
        var request = Stage.World.EntitySystem.Spawner.Spawn(kind, default, group);
        request.Writer.Write(new Translation { Value = at });
        request.Writer.Write(new Velocity(velocity));
        request.Writer.WriteRaw(new EntityTarget(new EntitySerialized(target)));
        request.Finish();
        Stage.Tick();
        return Find(new(request.InstanceId));
    }

    public Entity Find(EntitySerialized entity)
    {
        Assert.True(Stage.World.Values->Nodes.TryGet(entity, out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    /// <summary>Lets somebody do this from the next tick on, as a skill of its own.</summary>
    public void Play(Entity master, Entity target, params IAction[] actions)
    {
        var routine = new Routine { Action = { Actions = [Track(NativeTrackBelongType.Master, actions)] } };
        var skill = Spawn(Add(new LauncherWrapper { data = routine }));
        var input = Stage.Get<LauncherInput>(skill);
        input.Launch(master, Frame + 1, default(float4), (EntityAbbr)target);
        Stage.Set(skill, input);
    }

    public float3 Place(Entity entity) => Stage.Get<Translation>(entity).Value;

    public bool Lives(Entity entity) => Stage.Entities.Exists(entity) && Stage.Entities.Has<EntityLived>(entity);

    private static NativeActionSequence Track(NativeTrackBelongType on, IAction[] actions) =>
        new() { Apply2 = on, Actions = [.. actions] };

    public CollisionEvent[] Contacts(Entity entity) => Stage.Entities.GetBuffer<CollisionEvent>(entity).AsSpan().ToArray();
}
