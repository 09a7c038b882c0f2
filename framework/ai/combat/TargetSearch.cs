using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

/// <summary>Finds the best target for somebody among candidates. Of equals it is the first.</summary>
/// <param name="master">For whom.</param>
/// <param name="nodes">Those of the world.</param>
/// <param name="accessor">That of the world.</param>
/// <param name="frame">The current one.</param>
public unsafe ref struct TargetSearch(EntityNode* master, EntityNodeStorage nodes, EntityAccessor* accessor, int frame)
{
    private readonly uint _seed = DeterministicRandom.CreateSeed(frame, master->Instance);
    private long _score = BlobEvaluators.Rejected;

    /// <summary>Null while there is none.</summary>
    public EntityNode* Best { get; private set; }

    /// <summary>Whoever is dead, or doesn't pass the filter, is passed over.</summary>
    public void Consider(EntityAbbr candidate, in EntityFilterCombination filter, in BlobEvaluators evaluators)
    {
        if (!nodes.TryGet(candidate, out var target, EntityRequireLevel.MustAlive) || !filter.Pass(master, target))
            return;
        // A pair draws the same in a frame, in whatever order the candidates come.
        var random = DeterministicRandom.Create(_seed, target->Instance);
        var score = evaluators.Evaluate(master, target, accessor, &random);
        if (score <= _score)
            return;
        _score = score;
        Best = target;
    }
}
