using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.Base;

namespace Framework.World;

/// <summary>Gives a kind a place in the world, and lets it turn, look and have statuses.</summary>
public class ActorEntityWrapper : ComponentWrapper
{
    /// <summary>Degrees a second from which on a turn takes no time.</summary>
    private const float InstantSpeed = 3599;
    private const int HeadShift = 8;

    /// <summary>Around which axes it turns by itself.</summary>
    public AxisMask RotationAxis = AxisMask.Y;

    /// <summary>Around which its head or its weapon does.</summary>
    public AxisMask HeadAxis;

    /// <summary>In degrees. Nothing limits the head yet.</summary>
    public float HeadRange = 360;

    /// <summary>What is the matter with it from the beginning.</summary>
    public ActorStatusMask StatusMask;

    /// <summary>In degrees a second, as the next one.</summary>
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

/// <summary>Lets a kind turn without being an actor.</summary>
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
    /// <summary>From the actor's foot.</summary>
    public float3 Offset;
    public ActorStaticDummyFollowType Follow;

    /// <summary>From which point of the model an authoring tool takes the offset.</summary>
    public DummyId Read;

    internal ActorStaticDummy Dummy => new() { Offset = Offset, Follow = Follow };
}
