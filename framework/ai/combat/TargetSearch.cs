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

    /// <summary>Rates candidates. Dead ones, and those that don't pass the filter, are ignored.</summary>
    /// <remarks>Inlined into its callers, this would keep the compiler from inlining what it calls itself, which costs more.</remarks>
    [MethodImpl(MethodImplOptions.NoInlining)]
    public void Consider(scoped ReadOnlySpan<EntityAbbr> candidates, in EntityFilterCombination filter, in BlobEvaluators evaluators)
    {
        var passAll = filter.IsEmpty;
        var best = (nint)Best;
        var highest = _score;
        foreach (var candidate in candidates)
        {
            if (!nodes.TryGet(candidate, out var target, EntityRequireLevel.MustAlive) || !(passAll || filter.Pass(master, target)))
                continue;
            // The random numbers depend only on the frame and the two entities, not on the order of the candidates.
            var random = DeterministicRandom.Create(_seed, target->Instance);
            var score = evaluators.Evaluate(master, target, accessor, &random);
            // Without a branch, which the processor would often guess wrong: all bits are set if this candidate is better, or none.
            var isBetter = (highest - score) >> 63;
            best ^= (best ^ (nint)target) & (nint)isBetter;
            highest ^= (highest ^ score) & isBetter;
        }
        Best = (EntityNode*)best;
        _score = highest;
    }
}
