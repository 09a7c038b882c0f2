/*
 * Shows which buffs the cards of the formation hold in the current run. The screen hands the run's
 * entry for each card to the outer list, and each item there looks up its card and hands the
 * counted buffs to an inner list.
 */
using Framework.Assets;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Lists the cards of the formation with the buffs that they have in the breach.</summary>
public class RogueGroupStateView : RogueGroupStateViewBase
{
    public override object? MakeExample(RunnableNode context)
    {
        RogueExample.Make(context);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        var run = Context.Require<RogueDataManager>();
        var cards = Context.Require<CardDataManager>().GetSelectedFormationIds();
        // A card without an entry comes back as null and is dropped here, so the list can be
        // shorter than the formation.
        m_RogueGroupMembeList.Datacontext = cards.ConvertAll(run.GetOrCreateRogueInfo).OfType<RogueInfo>().ToList();
    }

    protected override void OnCloseBtnClick() => Handle!.Close(false);

    protected override void OnBesideClick() => Handle!.Close(false);
}

/// <summary>A card with its buffs.</summary>
public class RogueGroupMemberBusiness : RogueGroupMemberBusinessBase<RogueInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        var card = Context!.Require<CardDataManager>().GetCardInfo(data!.Key)!.CardBaseInfo;
        m_Icon.Asset = card.IconAssets;
        m_CardName.Text = card.Name;
        var buffs = CountedBuff.Count(Context!.Require<RogueDataManager>().GetBuffs(data));
        // A card without buffs still keeps its row, and shows this mark above an empty list.
        m_None.Active = buffs.Count == 0;
        m_RogueGroupMemberStateList.Datacontext = buffs;
    }
}

/// <summary>A buff of a card, with how often the card has it.</summary>
public class RogueGroupMemberStateItemBusiness : RogueGroupMemberStateItemBusinessBase<CountedBuff>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Icon.Asset = data!.Buff.IconAssets.AssetGuid();
        m_BuffName.Text = data.Name;
        m_Desc.Text = data.Buff.Des;
    }
}
