using Engine.Entities;

namespace Framework.World;

[Flags]
public enum TargetTraceOptions
{
    /// <summary>The shot flies to the point where it will meet a moving target.</summary>
    LeadTrace = 1,
    /// <summary>The shot ends when the target is gone or too far away.</summary>
    LostDispose = 2,
    /// <summary>The shot stops when the target is too far away.</summary>
    LostStop = 4,
    /// <summary>When the target is gone, the shot flies to its last position and ends there.</summary>
    Lost2History = 8,
}

/// <summary>Makes an entity fly after its target.</summary>
public struct TargetTrace : IEntityComponent
{
    /// <summary>The square of the greatest distance to the target.</summary>
    public float MaxSq;
    public TargetTraceOptions Options;

    /// <summary>The point of the target that the entity flies to.</summary>
    public ActorStaticDummyType Dummy;

    /// <summary>The last position that the entity flew to.</summary>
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

/// <summary>Turns an entity towards its target.</summary>
public struct TargetAiming : IEntityComponent
{
    /// <summary>The speed of the shot that is aimed, or its flight time.</summary>
    public float LeadValue;
    public TargetAimingOptions Options;

    public readonly bool HasOptions(TargetAimingOptions options) => (Options & options) != 0;
}

[Flags]
public enum TargetTriggerOptions { DisposeWhileNoTarget = 1 }

/// <summary>Triggers a contact when the entity's target is near.</summary>
public struct TargetTrigger : IEntityComponent
{
    public TargetTriggerOptions Options;

    /// <summary>The square of the range on the ground.</summary>
    public float RangeSq;

    public readonly bool HasOptions(TargetTriggerOptions options) => (Options & options) != 0;
}
