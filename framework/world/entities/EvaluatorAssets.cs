using Engine.Content;
using Framework.Base;

namespace Framework.World;

/// <summary>An authored test of how good a target an entity is.</summary>
[Authored]
public interface IEntityTargetEvaluatorWrapper
{
    EntityTargetEvaluator CreateEvaluator();
}

/// <summary>The first test decides, the next ones only between equals.</summary>
public class EntityTargetEvaluatorList : PolySerializedList<IEntityTargetEvaluatorWrapper>;

/// <summary>An authored choice of targets, of up to five tests.</summary>
public class EntityTargetEvaluatorData : IdentityData
{
    public EntityTargetEvaluatorList Evaluators = [];

    private BlobEvaluators? _native;

    /// <summary>It is made when it is first asked for.</summary>
    public BlobEvaluators Native => _native ??= new([.. Evaluators.Select(evaluator => evaluator.CreateEvaluator())]);
}

public class EntityTargetEvaluatorAsset : ConfigAsset<EntityTargetEvaluatorData>;

public class EntityTargetEvaluatorAssetReference(string guid = "") : ConfigAssetReference<EntityTargetEvaluatorAsset>(guid);
