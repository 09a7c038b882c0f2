using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>
/// Lets the player choose one of the buffs that a victory in the breach has brought. The parameter may be an action to run after the
/// choice.
/// </summary>
public class RogueBuffChooseView : RogueBuffChooseViewBase
{
    private RogueDataManager _run = null!;

    public Action? CombatCompleteCallBack { get; private set; }

    public override object? MakeExample(RunnableNode context)
    {
        RogueExample.Make(context).OfferedBuffs = [95001, 95014, 95018];
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        CombatCompleteCallBack = Parameter as Action;
        _run = Context.Require<RogueDataManager>();
        if (_run.OfferedBuffs.Count == 0)
            _run.OfferBuffs();
        var buffs = Context.Require<BuffSkillInfoDBModelGen>();
        m_Won.Active = _run.IsWon;
        m_BuffItemList.Extra = this;
        m_BuffItemList.Datacontext = _run.OfferedBuffs.ConvertAll(buffs.GetData);
    }

    /// <summary>Gives a buff to all cards, or asks which one gets it, depending on the run's settings.</summary>
    public void Choose(BuffSkillInfoEntityGen buff)
    {
        if (!_run.GroupShareAward)
        {
            UIHelper.Show(Context, UIDefines.RoleAddBuff, new object[] { buff, new Action(Finish) });
            return;
        }
        var cards = Context.Require<CardDataManager>().GetSelectedFormationIds();
        if (_run.Choose(buff.Id, cards.ConvertAll(card => _run[card]).OfType<RogueInfo>()))
            Finish();
    }

    private void Finish()
    {
        Handle!.Close(false);
        CombatCompleteCallBack?.Invoke();
    }
}

/// <summary>One of the offered buffs.</summary>
public class BuffItemBusiness : BuffItemBusinessBase<BuffSkillInfoEntityGen>
{
    private CommonResManger Icons => Context!.Require<CommonResManger>();

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Frame.Asset = Icons.Get("RogueBuffChoose", $"buff_bg_quality{data!.SkillQuality}");
        m_Pips.Asset = Icons.Get("TowerFormationPanel", $"big_bg_quality_line{data.SkillQuality}");
        m_Card.Asset = data.CardAsset.AssetGuid();
        m_Title.Text = data.Name;
        m_Desc.Text = data.Des;
    }

    protected override void OnMaskClick() => GetExtra<RogueBuffChooseView>()!.Choose(data!);
}
