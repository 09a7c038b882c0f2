using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>The run with which the screens of the breach are shown by themselves.</summary>
internal static class RogueExample
{
    public static RogueDataManager Make(RunnableNode context)
    {
        var run = context.FindComponent<RogueDataManager>(true)!;
        (run.BaseHp, run.BaseHpMax, run.BaseAttack) = (1180, 1500, 24);
        run.OfferedBuffs = [];
        run.SaveBaseHp = run.ResourceSaveToNext = true;
        var cards = context.FindComponent<CardDataManager>(true)!.GetSelectedFormationIds();
        (run.GetOrCreateRogueInfo(cards[0])!.Buffs, run.GetOrCreateRogueInfo(cards[1])!.NewBuffs) = ([95002, 95014, 95014], [95018]);
        return run;
    }
}
