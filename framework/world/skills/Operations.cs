using Engine.Entities;

namespace Framework.World;

/// <summary>What a skill is aimed at.</summary>
public enum OperationType { Free, Direction, Point, Target, Rect }

/// <summary>What a unit does on its own to launch a skill.</summary>
[Flags]
public enum OperationAiOptions
{
    AutoTargeting = 1,
    MustHaveTarget = 2,
    PreferredTarget = 4,
    AutoSeeking = 8,
    AutoAiming = 16,
    PredictionSeeking = 32,
    PredictionAiming = 64,
    PredictionByFixedTimeApproach = 128,
}

public struct OperationAiSetting
{
    public OperationAiOptions Options;
    public float MaxSeekDistance;
    public float PreferredDistance;

    /// <summary>The cosine of the accepted aiming error.</summary>
    public float AllowJitter;
    public float ApproachValue;

    public readonly bool HasOptions(OperationAiOptions options) => (Options & options) != 0;
}

[Flags]
public enum OperationTargetingOptions
{
    /// <summary>Targets behind obstacles don't count.</summary>
    CheckOcclusion = 1,
    ExcludeSelf = 2,
}

public struct OperationTargeting
{
    public OperationTargetingOptions Options;
    public EntityFilterCombination Filter;
    public BlobEvaluators Evaluator;
    public int MaxTarget;

    public readonly bool HasOptions(OperationTargetingOptions options) => (Options & options) != 0;
}

[Flags]
public enum OperationPointingOptions { TerrainTest = 1 }

public struct OperationPointing
{
    public OperationPointingOptions Options;
    public float Size;
    public int AgentType;
    public int AreaMask;
    public bool AlwaysSucceed;

    public readonly bool HasOptions(OperationPointingOptions options) => (Options & options) != 0;
}

/// <summary>How the player or a unit's mind aims a skill.</summary>
public struct Operation
{
    public OperationType Type;
    public float MaxDistance;
    public float MinDistance;
    public OperationAiSetting Ai;

    /// <summary>The id of the indicator that is shown meanwhile, or 0.</summary>
    public int Indicator;

    // Only the setting that belongs to the type is filled.
    public OperationTargeting Targeting;
    public OperationPointing Pointing;
    public TiledPattern FitRequire;
}

/// <summary>Gives an entity the aiming settings that all entities of its config share.</summary>
public unsafe struct Operational(Operation* record) : IEntityComponent
{
    private readonly Operation* _record = record;

    public readonly ref readonly Operation Operation => ref *_record;
}
