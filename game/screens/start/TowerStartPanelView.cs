using Engine.Machine;
using Framework.App;
using Framework.Services;
using Framework.Ui;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The title screen, in front of a picture of the city at dusk.</summary>
public class TowerStartPanelView : TowerStartPanelViewBase
{
    private const string ChapterKey = "ChapterStartSelectedIndex";

    private const int EmptyBackground = 2;
    private const int PlainBackground = 0;

    private CommonTipManger? _commonTipManger;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _commonTipManger = Context.FindComponent<CommonTipManger>(true);
    }

    public override void OnStart()
    {
        base.OnStart();
        // The background must be set on every opening, since the login changes it.
        UiRoot.Instance!.SetBackground(EmptyBackground);
        UiRoot.Instance.SetBackgroundVisible(true);
        UIEventSystemExtend.AddListener<LoginUser>(ChannelLoginManager.LoginSuccess, OnLoginSuccess);
        UIEventSystemExtend.AddListener<string>(ChannelLoginManager.LoginFail, OnLoginFailed);
        m_HeroFormation.Active = false;
        m_TowerFormation.Active = false;
        m_UID.Active = false;
        // The player may log out while the game is still loading.
        CombatLoading.Finish();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        UIEventSystemExtend.RemoveListener<LoginUser>(ChannelLoginManager.LoginSuccess, OnLoginSuccess);
        UIEventSystemExtend.RemoveListener<string>(ChannelLoginManager.LoginFail, OnLoginFailed);
    }

    protected override void OnDropDownSelected(int index) => Preferences.Current.SetInt(ChapterKey, index);

    protected override void OnStartClick() => ChannelLogin.Instance.Login();

    protected override void OnAgeBtnClick() => UIHelper.Show(Context, UIDefines.AgeTipsPanel);

    protected override void OnHeroFormationClick() => UIHelper.Show(Context, UIDefines.HeroFomation);

    private void OnLoginSuccess(LoginUser user)
    {
        UiRoot.Instance!.SetBackground(PlainBackground);
        PlayerDataManger.Instance.Login(user.UserId);
        UIHelper.Show(AppNode.Instance, UIDefines.CombatLoading);
        AppNode.Instance.SwitchDomain("Game");
    }

    /// <summary>Shows that the login has failed. The player can try again.</summary>
    private void OnLoginFailed(string error)
    {
        _commonTipManger?.ShowTip("登录失败，请检查网络后重试");
        throw new Exception(error);
    }
}
