using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Describes a skill of a card, and in the breach what the card has won there.</summary>
public class PropUpgradeSkillInfoView : PropUpgradeSkillInfoViewBase
{
    /// <summary>The height above a platform up to which its card's model reaches, in units of the console's frame.</summary>
    private const float ModelHeight = 94;

    public override object MakeExample(RunnableNode context) => context.Require<CardSkillDBModelGen>().GetData(20011)!;

    public override void OnStart()
    {
        base.OnStart();
        RiseAboveConsole();
        if (Parameter is not CardSkillEntityGen skill)
            return;
        m_Icon.Asset = skill.IconAssets.AssetGuid();
        m_Name.Text = skill.Name;
        var card = CardPartIds.CardOf(skill.Id);
        m_Desc.Text = Context.Require<CardDataManager>().GetSkillNumberDesc(card, skill.Id, false);
        var buffs = IsInBreach ? Context.Require<RogueDataManager>().NameBuffs(card) : "";
        m_Buffs.Text = string.Format(m_Buffs.Format, buffs);
        m_Buffs.Active = buffs.Length > 0;
    }

    private bool IsInBreach => Context.FindComponent<LevelDataManger>(true) is { CurrentLevel.IsRogue: true };

    /// <summary>Moves the tip above the console, whose height on the screen depends on the window's shape.</summary>
    private void RiseAboveConsole()
    {
        if (!UniqueObjectQuery.Instance.GetComponent<RectTransform>("console/slot1", out var slot))
            return;
        var tip = m_Tip.Transform!;
        var top = tip.Parent!.ToLocal(slot.ToWorld(new(0, slot.Rect.Max.Y + ModelHeight, 0)));
        tip.LocalPosition = tip.LocalPosition with { Y = top.Y };
    }
}
