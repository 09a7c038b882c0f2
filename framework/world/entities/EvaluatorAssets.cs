using Engine.Content;
using Framework.Base;

namespace Framework.World;

/// <summary>An authored test that rates how good a target an entity is.</summary>
[Authored]
public interface IEntityTargetEvaluatorWrapper
{
    EntityTargetEvaluator CreateEvaluator();
}

/// <summary>The tests in their order. Each decides only between entities that the ones before rate equal.</summary>
public class EntityTargetEvaluatorList : PolySerializedList<IEntityTargetEvaluatorWrapper>;

/// <summary>An authored choice of targets by up to five tests.</summary>
public class EntityTargetEvaluatorData : IdentityData
{
    public EntityTargetEvaluatorList Evaluators = [];

    private BlobEvaluators? _native;

    /// <summary>The compiled tests, made at the first access.</summary>
    public BlobEvaluators Native => _native ??= new([.. Evaluators.Select(evaluator => evaluator.CreateEvaluator())]);
}

public class EntityTargetEvaluatorAsset : ConfigAsset<EntityTargetEvaluatorData>;

public class EntityTargetEvaluatorAssetReference(string guid = "") : ConfigAssetReference<EntityTargetEvaluatorAsset>(guid);
