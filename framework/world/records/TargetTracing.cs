using Engine.Entities;

namespace Framework.World;

[Flags]
public enum TargetTraceOptions
{
    /// <summary>It flies to where it will meet a target that moves.</summary>
    LeadTrace = 1,
    /// <summary>It ends when the target is gone or too far.</summary>
    LostDispose = 2,
    /// <summary>It stops when the target is too far.</summary>
    LostStop = 4,
    /// <summary>When the target is gone it flies to where that was, and ends there.</summary>
    Lost2History = 8,
}

/// <summary>Flies after the entity's target.</summary>
public struct TargetTrace : IEntityComponent
{
    /// <summary>The square of the distance up to which it follows.</summary>
    public float MaxSq;
    public TargetTraceOptions Options;

    /// <summary>The point of the target that it flies to.</summary>
    public ActorStaticDummyType Dummy;

    /// <summary>Where it last flew to.</summary>
    public float3 History;

    public readonly bool HasOptions(TargetTraceOptions options) => (Options & options) != 0;
}

[Flags]
public enum TargetAimingOptions
{
    LeadTrace = 1,
    FixedLeadTime = 2,
    PathCalculation = 4,
    LineAiming = 8,
    HorizontalAiming = 16,
    ParabolicAiming = 32,
}

/// <summary>Turns an entity to its target.</summary>
public struct TargetAiming : IEntityComponent
{
    /// <summary>The speed of the shot that it aims for, or the time it takes.</summary>
    public float LeadValue;
    public TargetAimingOptions Options;

    public readonly bool HasOptions(TargetAimingOptions options) => (Options & options) != 0;
}

[Flags]
public enum TargetTriggerOptions { DisposeWhileNoTarget = 1 }

/// <summary>Makes a contact when the entity's target is near.</summary>
public struct TargetTrigger : IEntityComponent
{
    public TargetTriggerOptions Options;

    /// <summary>The square of the distance on the ground.</summary>
    public float RangeSq;

    public readonly bool HasOptions(TargetTriggerOptions options) => (Options & options) != 0;
}
