using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Asks a player who would go into a fight without cards, or with fewer than he could take.</summary>
internal static class FormationQuestion
{
    public static bool CanEdit => UIDefines.HasView(UIDefines.NewCardFormationPanel);

    /// <summary>Starts the fight, at once or after the player's answer, or else lets him choose his cards.</summary>
    public static void Ask(RunnableNode context, Action start, Action edit)
    {
        var cards = context.Require<CardDataManager>();
        if (cards.GetSelectedFormation().Count == 0)
            CommonConfirmPanelView.OpenConfirmPanelView(context, "当前队伍没有成员，请进行队伍编辑！", edit, null);
        else if (cards.IsCurrentFormationListFull)
            start();
        else
            CommonConfirmWithFunctionPanelView.OpenConfirmPanelView(
                context, "当前队伍未满员，确定进入战斗吗？", start, null, CanEdit ? "编辑队伍" : "", edit);
    }
}
