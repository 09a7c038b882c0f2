using Engine.Maths;

namespace Framework.World;

/// <summary>Whom a candidate attacks itself.</summary>
public enum EntityTargetAttackingTargetType { IsAny, IsNull, IsMySelf, IsClassify }

// What each kind of evaluator needs to know. None is larger than 24 bytes.

public struct EntityTargetEvaluatorByDistance
{
    public float MinSq;
    public float MaxSq;
    public EvaluatorByValueRangeOptions Options;
}

public struct EntityTargetDistanceCondition
{
    public float ValueSq;
    public NumberCompareType CompareType;
    /// <summary>Who fails is no target at all.</summary>
    public bool FailedExit;
}

/// <summary>Compares the distance with one of the numbers of the one who looks.</summary>
public struct EntityTargetDistanceNumberCondition
{
    public EntityNumberTypes Value;
    public NumberCompareType CompareType;
    public bool FailedExit;
}

public struct EntityTargetEvaluatorByResources
{
    public EntityResourceType Resource;
    public int Min;
    public int Max;
    public EvaluatorByValueRangeOptions Options;
}

/// <summary>Looks at how much of a resource there is for one of the candidate's numbers.</summary>
public struct EntityTargetResourcesRatioEvaluatorData
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public float Max;
    public EvaluatorByValueRangeOptions Options;
}

public struct EntityTargetResourcesRatioConditionEvaluatorData
{
    public EntityResourceType Resource;
    public EntityNumberTypes Ratio;
    public NumberCompareType Compare;
    public float Value;
    public EvaluatorByValueRangeOptions Options;
}

/// <summary>Up to four filters, the best first.</summary>
public unsafe struct EntityClassifyEvaluator
{
    public const int Capacity = 4;

    public EvaluatorByValueRangeOptions Options;
    public int Count;
    public fixed uint Filters[Capacity];
}

/// <summary>Up to four <see cref="ActorStatusMask"/>s, the best first.</summary>
public unsafe struct EntityTargetEvaluatorByState
{
    public const int Capacity = 4;

    public EvaluatorByValueRangeOptions Options;
    public int Count;
    public fixed uint Masks[Capacity];
}

/// <summary>Up to two kinds of victims, the best first: the type in the low half, the filter in the high one.</summary>
public unsafe struct EntityTargetAttackingTargetEvaluatorData
{
    public const int Capacity = 2;

    public EvaluatorByValueRangeOptions Options;
    public int Count;
    public fixed ulong Items[Capacity];
}

public struct EntityTargetEvaluatorByLockable
{
    public bool MustRequire;
}

public struct EntityTargetEvaluatorByRandom;

/// <summary>Looks at how far a candidate still has to go on its path.</summary>
public struct VertexPathPatrolEvaluator
{
    public float MinSq;
    public float MaxSq;
    public EvaluatorByValueRangeOptions Options;
}
