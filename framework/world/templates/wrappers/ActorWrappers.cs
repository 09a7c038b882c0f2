using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.Base;

namespace Framework.World;

/// <summary>Gives a kind of entity a place in the world, and lets it turn, look around and have statuses.</summary>
public class ActorEntityWrapper : ComponentWrapper
{
    /// <summary>The speed in degrees per second from which on a rotation is instant.</summary>
    private const float InstantSpeed = 3599;
    private const int HeadShift = 8;

    /// <summary>The axes around which the entity turns its body.</summary>
    public AxisMask RotationAxis = AxisMask.Y;

    /// <summary>The axes around which the entity turns its head or weapon.</summary>
    public AxisMask HeadAxis;

    /// <summary>The range of the head in degrees. Not used yet.</summary>
    public float HeadRange = 360;

    /// <summary>The initial statuses.</summary>
    public ActorStatusMask StatusMask;

    /// <summary>The rotation speed in degrees per second.</summary>
    public float RotateSpeed = 720;
    public float HeadRotatedSpeed = 3600;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<Translation>();
        types.Attach<Rotation>();
        types.Attach<Scale>();
        types.Attach<ActorStatusComponent>();
        types.Attach<EntityTarget>();
        types.Attach<Facing>();
        types.Attach<MotionSteering>();
        types.Attach<SoloTaskComponent>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        build.AddComponent(new Translation());
        build.AddComponent(new Rotation { Value = Quaternion.Identity });
        build.AddComponent(new Scale { Value = 1 });
        build.AddComponent(new Facing(Quaternion.Identity));
        build.AddComponent(new MotionSteering
        {
            Options = (MotionOptions)((int)RotationAxis | ((int)HeadAxis << HeadShift))
                | (RotateSpeed > InstantSpeed ? MotionOptions.InstantRotate : 0)
                | (HeadRotatedSpeed > InstantSpeed ? MotionOptions.InstantStare : 0),
            RotationSpeed = CombatUtility.ToRadian(RotateSpeed),
            StareSpeed = CombatUtility.ToRadian(HeadRotatedSpeed),
        });
        if (StatusMask == 0)
            return;
        var statuses = default(ActorStatusComponent);
        for (var type = ActorStatusType.Dead; type < ActorStatusType.MAX_NONE; type++)
            statuses.Set(type, ((int)StatusMask & (1 << (int)type)) != 0);
        build.AddComponent(statuses);
    }
}

/// <summary>Gives a kind of entity a rotation without making it an actor.</summary>
public class ActorRotateWrapper : SettingsComponentWrapper<Rotation>
{
    protected override Rotation Create(CombatTick tick) => new() { Value = Quaternion.Identity };
}

/// <summary>The points of an actor that others aim at or shoot from.</summary>
public class ActorStaticDummiesWrapper : SettingsComponentWrapper<ActorStaticDummies>
{
    public DummyItem Head = new() { Offset = new(0, 2, 0), Follow = ActorStaticDummyFollowType.Facing, Read = DummyId.HEAD };
    public DummyItem Chest = new() { Offset = new(0, 1, 0), Follow = ActorStaticDummyFollowType.Rotation, Read = DummyId.CHEST };
    public DummyItem Shoot = new() { Offset = new(0, 1, 1), Follow = ActorStaticDummyFollowType.Facing, Read = DummyId.SHOOT };

    protected override ActorStaticDummies Create(CombatTick tick) => new() { Head = Head.Dummy, Chest = Chest.Dummy, Shoot = Shoot.Dummy };
}

[Authored]
public class DummyItem
{
    /// <summary>The position relative to the actor's foot.</summary>
    public float3 Offset;
    public ActorStaticDummyFollowType Follow;

    /// <summary>The point of the model from which an authoring tool takes the offset.</summary>
    public DummyId Read;

    internal ActorStaticDummy Dummy => new() { Offset = Offset, Follow = Follow };
}
