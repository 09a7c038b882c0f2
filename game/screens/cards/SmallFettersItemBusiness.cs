using Framework.Assets;
using Game.Data;

namespace Game.Screens;

/// <summary>A bond, which is lit while it is active. All bonds of a screen are animated together when one is touched.</summary>
public class SmallFettersItemBusiness : SmallFettersItemBusinessBase<FettersInfo>
{
    public static new readonly string Reset = "SmallFettersItemBusiness_Reset";
    public static readonly string Set = "SmallFettersItemBusiness_Set";

    private readonly SharedTriggers _triggers;

    public SmallFettersItemBusiness() : this(Reset, Set) { }

    protected SmallFettersItemBusiness(string resetChannel, string setChannel) => _triggers = new(resetChannel, setChannel);

    protected override void OnStart()
    {
        base.OnStart();
        _triggers.Begin(m_Animator);
    }

    protected override void OnEnd()
    {
        _triggers.End();
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Unlit.Active = !data!.IsActive;
        m_Icon.Asset = (data.IsActive ? data.Info.SmallIconLight : data.Info.SmallIconDark).AssetGuid();
    }
}
