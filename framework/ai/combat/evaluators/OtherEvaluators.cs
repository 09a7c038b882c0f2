using Framework.World;

namespace Framework.Ai;

public unsafe struct EntityTargetEvaluatorByLockable : ITargetEvaluator
{
    public bool MustRequire;

    public readonly int Execute(in TargetEvaluation evaluation)
    {
        var accessor = evaluation.Accessor;
        var mayLock = accessor->GetAiSettings(evaluation.Master).CanLock && accessor->GetAiSettings(evaluation.Target).CanBeLock;
        var haveOneTarget = accessor->GetTarget(evaluation.Master)->Value == accessor->GetTarget(evaluation.Target)->Value;
        return TargetScore.Judge(mayLock && haveOneTarget, MustRequire);
    }
}

public struct EntityTargetEvaluatorByRandom : ITargetEvaluator
{
    public readonly unsafe int Execute(in TargetEvaluation evaluation) => (int)evaluation.Random->Next(BlobEvaluators.Best);
}

/// <summary>Prefers targets that the unit can lock and that have the same target as the unit, such as none.</summary>
public partial class EntityTargetLockableEvaluator : EntityTargetEvaluatorWrapper<EntityTargetEvaluatorByLockable>
{
    /// <summary>Whether all others are rejected.</summary>
    public bool MustRequire;
}

/// <summary>Rates targets randomly.</summary>
public partial class EntityTargetRandomEvaluator : EntityTargetEvaluatorWrapper<EntityTargetEvaluatorByRandom>;
