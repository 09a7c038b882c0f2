/*
 * Fills the run's shared data with sample values and returns it, so that a screen can be shown
 * without a played run.
 */
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>The example of a run, for showing the breach's screens alone.</summary>
internal static class RogueExample
{
    public static RogueDataManager Make(RunnableNode context)
    {
        var run = context.Require<RogueDataManager>();
        run.BaseHp = 1180;
        run.BaseHpMax = 1500;
        run.BaseAttack = 24;
        run.OfferedBuffs = [];
        run.SaveBaseHp = run.ResourceSaveToNext = true;
        run.IsFirst = false;
        var cards = context.Require<CardDataManager>().GetSelectedFormationIds();
        // Cards are read by index, so the formation must hold at least two.
        run.GetOrCreateRogueInfo(cards[0])!.Buffs = [95014, 95002, 95002];
        run.GetOrCreateRogueInfo(cards[1])!.NewBuffs = [95018];
        return run;
    }
}
