using Engine.Drawing;
using Framework.Assets;

namespace Game.Screens;

/// <summary>The skill of a unit in a list from which the player chooses. The chosen one is lit.</summary>
public class BuildSkillItemBusiness : BuildSkillItemBusinessBase<HeroSkillInfo>, IUIItemSelector
{
    private static readonly float4 Grey = new(0.6f, 0.6f, 0.6f, 1);

    public void SetUISelect(bool select) => m_SkillChoosedImg.Color = select ? Colour.White : Grey;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_SkillIcon.Asset = data!.SkillInfo!.Icon.AssetGuid();
        m_SkillName.Text = data.SkillInfo.Name;
    }
}
