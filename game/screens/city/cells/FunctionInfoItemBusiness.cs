namespace Game.Screens;

/// <summary>Something that a building holds or makes.</summary>
public class FunctionInfoItem
{
    public string Icon = "";
    public string Desc = "";
    public string NormalTip = "";

    /// <summary>What the next level adds.</summary>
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
        m_Desc.Text = data.Desc;
        m_FuntionInfo.Text = data.NormalTip;
        m_FuntionUpgrade.Active = m_UpgradeBg.Active = data.IsUpgrade;
        m_NormalBg.Active = !data.IsUpgrade;
        if (data.IsUpgrade)
            m_FuntionUpgrade.Text = data.UpgradeTip;
    }
}
