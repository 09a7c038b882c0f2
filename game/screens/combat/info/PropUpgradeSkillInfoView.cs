using Framework.Assets;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Describes a skill of a card.</summary>
public class PropUpgradeSkillInfoView : PropUpgradeSkillInfoViewBase
{
    /// <summary>The factor between the id of a card and those of its skills, which have another digit.</summary>
    private const int SkillsOfCard = 10;

    public override object MakeExample(RunnableNode context) => context.FindComponent<CardSkillDBModelGen>(true)!.GetData(20011)!;

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not CardSkillEntityGen skill)
            return;
        m_Icon.Asset = skill.IconAssets.AssetGuid();
        m_Name.Text = skill.Name;
        m_Desc.Text = Context.FindComponent<CardDataManager>(true)!.GetSkillNumberDesc(skill.Id / SkillsOfCard, skill.Id, false);
    }
}
