using System.Runtime.CompilerServices;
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
    /// <remarks>Inlined into its callers, this would keep the compiler from inlining what it calls itself, which costs more.</remarks>
    [MethodImpl(MethodImplOptions.NoInlining)]
    public void Consider(EntityAbbr candidate, in EntityFilterCombination filter, in BlobEvaluators evaluators)
    {
        if (!nodes.TryGet(candidate, out var target, EntityRequireLevel.MustAlive) || !filter.Pass(master, target))
            return;
        // The random numbers depend only on the frame and the two entities, not on the order of the candidates.
        var random = DeterministicRandom.Create(_seed, target->Instance);
        var score = evaluators.Evaluate(master, target, accessor, &random);
        // Without a branch, which the processor would often guess wrong.
        var best = Best;
        Best = score > _score ? target : best;
        _score = Math.Max(score, _score);
    }
}
