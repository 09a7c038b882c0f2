using System.Runtime.InteropServices;
using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>The phase of launching a skill.</summary>
public enum AiLaunchStatus { None, Undetermined, Seeking, Aiming, Launching }

/// <summary>The entity whose sensor finds the targets.</summary>
public enum AiVisionSources { Master, Parent, Group }

/// <summary>The skill that a unit is about to launch by itself.</summary>
public struct AiLaunchComponent : IEntityComponent
{
    /// <summary>The skill to launch, or null.</summary>
    public EntityAbbr Intent;
    public AiLaunchStatus Status;
    public AiVisionSources Vision;

    /// <summary>The target of this frame.</summary>
    public EntityAbbr Target;

    /// <summary>The point that the unit was told to aim at; NaN for none.</summary>
    public float3 TargetPoint;

    /// <summary>The point from which the unit will reach the target.</summary>
    public float3 Predicted;

    /// <summary>The direction to the target on the ground, with the distance as w.</summary>
    public float4 Aiming;

    /// <summary>The id of the path-finding task, or 0.</summary>
    public int PathFinding;

    public void Dispatch(EntityAbbr intent)
    {
        Clear();
        Intent = intent;
        Status = AiLaunchStatus.Undetermined;
    }

    public void Clear()
    {
        Intent = default;
        Status = AiLaunchStatus.None;
        TargetPoint = new(float.NaN);
        Target = default;
    }
}

[Flags]
public enum ActorSensorStatus
{
    Disabled = 1,
    /// <summary>The sensor looks in the next frame, whatever its rate.</summary>
    Immediate = 2,
}

/// <summary>Looks for other entities at regular intervals.</summary>
public struct ActorSensor(float radius, float angleDot, EntityFilterCombination filter, int updateRate, OperationTargetingOptions options,
    ActorSensorStatus status, int max) : IEntityComponent
{
    /// <summary>The frames from one look to the next.</summary>
    public short UpdateRate = (short)updateRate;

    /// <summary>Unused.</summary>
    public short RequestIndex = -1;
    private byte _status = (byte)status;
    private readonly byte _options = (byte)options;
    private readonly ushort _maxCount = (ushort)max;

    /// <summary>The radius of sight on the ground.</summary>
    public float Radius = radius;

    /// <summary>The cosine of half the angle of sight.</summary>
    public float AngleDot = angleDot;
    public EntityFilterCombination Filter = filter;

    /// <summary>The most entities that the sensor sees at once.</summary>
    public readonly int Max => _maxCount;

    public readonly float RadiusSq => Radius * Radius;

    public readonly bool HasStatus(ActorSensorStatus status) => (_status & (int)status) != 0;

    public readonly bool HasOptions(OperationTargetingOptions options) => (_options & (int)options) != 0;

    public void SetStatus(ActorSensorStatus status, bool value) =>
        _status = (byte)(value ? _status | (int)status : _status & ~(int)status);
}

/// <summary>An entity that the sensor saw when it last looked.</summary>
public record struct ActorSensorTarget(EntityAbbr Entity) : IEntityBufferElement
{
    public static ReadOnlySpan<EntityAbbr> GetEntities(Span<ActorSensorTarget> seen) =>
        MemoryMarshal.Cast<ActorSensorTarget, EntityAbbr>(seen);
}

/// <summary>Lets a unit wander about or walk along a path.</summary>
public struct AiPatrolComponent : IEntityComponent
{
    /// <summary>The speed along the path. Below 0 the unit walks backwards.</summary>
    public float PatrolSpeed;
    public float WanderRadius;
    public float WanderSpeed;
    public float WanderDistance;
    public float WanderJitter;
    public float3 WanderTarget;
    public AiMotionPeriod Period;

    /// <summary>The id of the task of walking to the path, or 0.</summary>
    public int PathFinding;
}

/// <summary>Lets a unit walk from tile to tile.</summary>
public struct AiTilePatrolComponent : IEntityComponent
{
    public float PatrolSpeed;
    public float WanderRadius;
    public float WanderSpeed;
    public float WanderDistance;
    public float WanderJitter;

    /// <summary>The distance from a tile's middle that counts as arrived.</summary>
    public float AllowError;
    public float3 WanderTarget;
    public AiTilePeriod Period;

    /// <summary>The id of the task of walking to the next tile, or 0.</summary>
    public int PathFinding;
}

/// <summary>A tile on the way of a unit; below 0 for none.</summary>
public record struct TilePatrolPathIndex(int2 Index) : IEntityBufferElement
{
    /// <summary>The number of entries, which is the same for every way.</summary>
    public const int Count = 64;

    public static TilePatrolPathIndex None => new(new int2(-1, -1));
}

[Flags]
public enum AiOptions
{
    /// <summary>The unit may lock others.</summary>
    Lockable = 1,
    BeLockable = 2,
}

/// <summary>An entity and its target.</summary>
public record struct EntityTargetPar(EntityAbbr Entity, EntityAbbr Target);

/// <summary>Whether units may lock each other. Two that are locked in a fight ignore all others.</summary>
public record struct AiSettingsComponent(AiOptions Option, float LockingRadius) : IEntityComponent
{
    public readonly bool CanLock => (Option & AiOptions.Lockable) != 0;

    public readonly bool CanBeLock => (Option & AiOptions.BeLockable) != 0;

    public readonly bool IsLocking(AiSettingsComponent targetSettings, EntityTargetPar master, EntityTargetPar target) =>
        CanLock && targetSettings.CanBeLock && Face(master, target);

    public readonly bool IsLocked(AiSettingsComponent targetSettings, EntityTargetPar master, EntityTargetPar target) =>
        CanBeLock && targetSettings.CanLock && Face(master, target);

    private static bool Face(EntityTargetPar a, EntityTargetPar b) => a.Target == b.Entity && b.Target == a.Entity;
}

/// <summary>What a unit does when it has no other task.</summary>
public enum AiStateType { Idle, Wander, Patrol, Fighting, Disabled }

[Flags]
public enum AiStateTypeMask
{
    Idle = 1 << AiStateType.Idle,
    Wander = 1 << AiStateType.Wander,
    Patrol = 1 << AiStateType.Patrol,
    Fighting = 1 << AiStateType.Fighting,
    Disabled = 1 << AiStateType.Disabled,
}

public record struct AiStateComponent(AiStateType State) : IEntityComponent;
