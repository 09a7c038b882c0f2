using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

/// <summary>Finds the best target among some candidates. Among equal ones it is the first.</summary>
/// <param name="master">The entity that needs a target.</param>
/// <param name="nodes">The nodes of the world.</param>
/// <param name="accessor">The accessor of the world.</param>
/// <param name="frame">The current frame.</param>
public unsafe ref struct TargetSearch(EntityNode* master, EntityNodeStorage nodes, EntityAccessor* accessor, int frame)
{
    private readonly uint _seed = DeterministicRandom.CreateSeed(frame, master->Instance);
    private long _score = BlobEvaluators.Rejected;

    /// <summary>The best target so far, or null.</summary>
    public EntityNode* Best { get; private set; }

    /// <summary>Rates a candidate. Dead ones, and those that don't pass the filter, are ignored.</summary>
    public void Consider(EntityAbbr candidate, in EntityFilterCombination filter, in BlobEvaluators evaluators)
    {
        if (!nodes.TryGet(candidate, out var target, EntityRequireLevel.MustAlive) || !filter.Pass(master, target))
            return;
        // The random numbers depend only on the frame and the two entities, not on the order of the candidates.
        var random = DeterministicRandom.Create(_seed, target->Instance);
        var score = evaluators.Evaluate(master, target, accessor, &random);
        if (score <= _score)
            return;
        _score = score;
        Best = target;
    }
}
