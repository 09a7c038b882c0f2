/*
 * Carries the texts of one line about a building and draws them, switching between a normal look
 * and an upgrade look that adds UpgradeTip.
 */
namespace Game.Screens;

/// <summary>A line about a building's capacity or production.</summary>
public class FunctionInfoItem
{
    public string Icon = "";
    public string Desc = "";
    public string NormalTip = "";

    /// <summary>The gain of the next level.</summary>
    public string UpgradeTip = "";

    public bool IsUpgrade;
}

public class FunctionInfoItemBusiness : FunctionInfoItemBusinessBase<FunctionInfoItem>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            return;
        m_Icon.Asset = data.Icon;
        m_Desc.Text = data.Desc;
        m_FuntionInfo.Text = data.NormalTip;
        m_FuntionUpgrade.Active = m_UpgradeBg.Active = data.IsUpgrade;
        m_NormalBg.Active = !data.IsUpgrade;
        // Without an upgrade the label keeps its earlier text, which stays unseen because the
        // label was just switched off.
        if (data.IsUpgrade)
            m_FuntionUpgrade.Text = data.UpgradeTip;
    }
}
