/*
 * Relays the callbacks of the channel's login service as broadcasts on UIEventSystemExtend.
 * OnCreated registers the object as listener and starts the service, whose replies then arrive in
 * the overrides. A login is also answered with EnterGame, which hands the service a role.
 * PlayerDataManger forgets its user on the Logout event.
 */
using Engine.Machine;
using Orvek.UIControls;

namespace Framework.Services;

/// <summary>Passes on what the channel's account service says, as events that screens and the player's store listen to.</summary>
public class ChannelLoginManager : ChannelLoginListener
{
    /// <summary>The event of a successful login, with the user.</summary>
    public static readonly string LoginSuccess = "Tavlin_LoginSuccess";

    /// <summary>The event of a failed login, with the reason.</summary>
    public static readonly string LoginFail = "Tavlin_LoginFail";

    public static readonly string Logout = "Tavlin_Logout";

    public static ChannelLoginManager? Instance { get; private set; }

    public override void OnInitialiseFailed(string error) => throw new Exception(error);

    public override void OnLoginSucceeded(LoginUser user)
    {
        // The role is handed over before the broadcast, so listeners run after EnterGame has
        // returned, and not at all if it throws.
        EnterGame(user);
        UIEventSystemExtend.Broadcast(LoginSuccess, user);
    }

    public override void OnLoginFailed(string error) => UIEventSystemExtend.Broadcast(LoginFail, error);

    public override void OnLogoutSucceeded() => UIEventSystemExtend.Broadcast(Logout);

    protected override void OnCreated()
    {
        Instance = this;
        // Registered before Initialise, so that a reply given during that call already finds its
        // receiver.
        ChannelLogin.Instance.SetListener(this);
        ChannelLogin.Instance.Initialise();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        // A newer object may have taken over Instance and the listener's place; the older one must
        // then leave both alone.
        if (Instance != this)
            return;
        Instance = null;
        ChannelLogin.Instance.SetListener(null);
    }

    private static void EnterGame(LoginUser user) => ChannelLogin.Instance.EnterGame(new()
    {
        ServerId = "114514",
        ServerName = "Kelvor服务器",
        RoleName = user.UserName,
        RoleId = "114514",
        RoleBalance = "0",
        VipLevel = "1",
        RoleLevel = "1",
        PartyName = "Kelvor",
        RoleCreateTime = "1145141141",
        Profession = "法师",
        RoleGender = "男",
        RolePower = "38",
        PartyId = "1100",
        ProfessionId = "11",
        PartyRoleId = "1",
        PartyRoleName = "帮主",
        FriendList = "无",
    });
}
