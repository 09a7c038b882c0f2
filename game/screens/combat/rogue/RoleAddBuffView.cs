/*
 * Gives one buff to one card. The screen takes the buff and a follow-up action from its parameters
 * and lists the cards. A tap on an item goes back to the screen through the list's Extra, and the
 * run then decides whether the card gets the buff.
 */
using Framework.Assets;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Lets the player choose the card that gets a buff. The parameters are the buff and an action to run after the choice.</summary>
public class RoleAddBuffView : RoleAddBuffViewBase
{
    public BuffSkillInfoEntityGen CurBuff { get; private set; } = null!;

    public Action? CombatCompleteCallBack { get; private set; }

    public override object MakeExample(RunnableNode context)
    {
        RogueExample.Make(context);
        return new object?[] { context.Require<BuffSkillInfoDBModelGen>().GetData(95014), null };
    }

    public override void OnStart()
    {
        base.OnStart();
        // The array needs two entries even without an action: the first must be a buff, while a
        // null second one means that nothing runs afterwards.
        if (Parameter is not object?[] { Length: >= 2 } parameters)
            throw new Exception("参数数目错误");
        CurBuff = parameters[0] as BuffSkillInfoEntityGen ?? throw new Exception("空buff");
        CombatCompleteCallBack = parameters[1] as Action;
        m_BuffIcon.Asset = CurBuff.IconAssets.AssetGuid();
        m_BuffName.Text = CurBuff.Name;
        m_BuffDesc.Text = CurBuff.Des;
        // The items read CurBuff through this when they refresh, and throw without it.
        m_FormationList.Extra = this;
        var cards = Context.Require<CardDataManager>();
        var bearers = cards.GetSelectedFormation();
        // Nobody could leave the choice without a card to choose.
        m_FormationList.Datacontext = bearers.Count > 0 ? bearers : cards.GetFormationCards().FindAll(card => card.PlayerData.HaveCard);
    }

    public void Choose(PlayerCardInfo card)
    {
        var run = Context.Require<RogueDataManager>();
        // If the run refuses the buff, the screen stays open and the action doesn't run, so
        // another card can be chosen.
        if (run.GetOrCreateRogueInfo(card.Key) is not { } bearer || !run.Choose(CurBuff.Id, [bearer]))
            return;
        Handle!.Close(false);
        CombatCompleteCallBack?.Invoke();
    }

    /// <summary>
    /// Closing without a choice skips the action, so the caller isn't told that the buff was given.
    /// </summary>
    protected override void OnCloseClick() => Handle!.Close(false);

    protected override void OnClose2Click() => Handle!.Close(false);
}

/// <summary>A card that can get the buff.</summary>
public class RogueRoleFormationItemBusiness : RogueRoleFormationItemBusinessBase<PlayerCardInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        var card = data?.CardBaseInfo ?? throw new Exception("空信息");
        var screen = GetExtra<RoleAddBuffView>() ?? throw new Exception("List未设置额外变量");
        m_Image_Icon.Asset = card.SmallIconAssets;
        m_Image_Quality.Asset = CardFace.FindSmallFrame(Context!, card.Quality);
        m_Txt_Cost.Text = Digits.Of(card.Cost);
        m_CardName.Text = card.Name;
        var run = Context!.Require<RogueDataManager>();
        m_Buffs.Text = run.NameBuffs(data!.Key);
        // This only marks the card. A tap on it still reaches Choose.
        m_Useless.Active = !run.IsOfUse(screen.CurBuff, data);
    }

    protected override void OnBtn_ClickClick() => GetExtra<RoleAddBuffView>()!.Choose(data!);
}
