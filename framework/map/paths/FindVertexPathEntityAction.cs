/*
 * Scans the entity nodes for one whose first path passes within a range of a master entity, and
 * stores it on the blackboard. The wrapper turns the authored settings into plain data beforehand:
 * it squares the range, hashes the key and reads the filter and the evaluator from the configs.
 * Execute then resolves the master and leaves the scan to Find; if nothing fits, it fails and
 * writes nothing.
 */
using Engine.Content;
using Engine.Maths;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>Finds an entity whose first path is near enough to another entity: the best by its rating, or else the first one.</summary>
public unsafe struct FindVertexPathEntityAction : INativeAction
{
    public int CacheKey;
    public Variable<EntitySelector> Master;
    public EntityFilterCombination Filter;
    public BlobEvaluators Evaluator;
    public float MaxRangeSq;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (CacheKey == 0)
            Log.Warn("find entity by iterate all word may slow the execution! please prebuild some reasonable cache");
        var found = Find(call, call.GetEntity(Master));
        if (found == null)
            return NativeActionNodeReturn.Failed;
        call.Set(Write, new EntitySerialized(found));
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>
    /// Goes through the nodes by rising index. The master isn't skipped, so the filter must reject
    /// it if it has a path of its own and isn't wanted.
    /// </summary>
    private readonly EntityNode* Find(in NativeActionCall call, EntityNode* master)
    {
        var accessor = call.Context->Accessor;
        var nodes = call.Context->Nodes;
        var place = accessor.GetTranslation(master)->Value;
        var random = call.GetRandom();
        // A score must be above 0 to win, so a candidate rated 0 or less isn't returned even if it
        // is the only one.
        var best = 0L;
        EntityNode* found = null;
        for (var i = 1; i < nodes.Max; i++)
        {
            if (!nodes.TryIterate(i, out var node, EntityRequireLevel.NotDispose) || !Filter.Pass(master, node))
                continue;
            var paths = accessor.GetBuffer<VertexPathComponent>(node, safety: true);
            if (paths.IsNull || paths[0]->Value.IsNull)
                continue;
            // The range is measured to the closest point of the path, not to the entity that owns
            // it.
            var offset = paths[0]->Value.GetClosestVertexOnPath(place).Position - place;
            if (Mathematics.Dot(offset, offset) > MaxRangeSq)
                continue;
            // With nothing to rate by, the match with the lowest index wins and ends the scan.
            if (Evaluator.Count == 0)
                return node;
            var score = Evaluator.Evaluate(master, node, &accessor, &random);
            // Ties keep the earlier node: scores of 3, 5 and 5 return the second.
            if (score <= best)
                continue;
            best = score;
            found = node;
        }
        return found;
    }
}

public class SkillFindVertexPathEntityAction : NativeInstantWrapper<FindVertexPathEntityAction>, IAssetCollector
{
    public string CacheKey = "";
    public VariableEntitySelector Master = VariableEntitySelector.ConstantMySelf;
    public EntityFilterCombinationAssetReference? FilterAsset;
    public EntityTargetEvaluatorAssetReference? EvaluatorAsset;
    public float MaxRange = 10;
    public BlackboardIndexEntityAbbr Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [FilterAsset, EvaluatorAsset]);

    protected override void SetNativeData(ref FindVertexPathEntityAction data, in NativeActionCreateEssential essential)
    {
        data.CacheKey = CacheKey.Length == 0 ? 0 : DeterministicRandom.Hash(CacheKey);
        data.Master = Master;
        data.Filter = ConfigsManager.Instance.Read<EntityFilterCombinationInfo>(FilterAsset.GetAssetIdentity())?.Data ?? default;
        data.Evaluator = ConfigsManager.Instance.Read<EntityTargetEvaluatorData>(EvaluatorAsset.GetAssetIdentity())?.Native ?? default;
        // Find compares squared distances, so 10 becomes 100, and an offset of (6, 0, 8) just
        // passes.
        data.MaxRangeSq = MaxRange * MaxRange;
        data.Write = Write;
    }
}
