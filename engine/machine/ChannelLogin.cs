using Engine.Objects;

namespace Engine.Machine;

public sealed record LoginUser(string Error, string UserId, string UserName, string Token);

/// <summary>What a channel is told about the player's figure. All are texts, as its service wants them.</summary>
public sealed class RoleInformation
{
    public string? ServerId, ServerName, RoleName, RoleId, RoleBalance, VipLevel, RoleLevel, PartyName, RoleCreateTime;
    public string? FightPower, Profession, RoleGender, RolePower, PartyId, ProfessionId, PartyRoleId, PartyRoleName, FriendList;
}

/// <summary>Hears what the channel's account service answers, always on the main thread.</summary>
public abstract class ChannelLoginListener : Behaviour
{
    public virtual void OnInitialiseFailed(string error) { }
    public virtual void OnLoginSucceeded(LoginUser user) { }
    public virtual void OnLoginFailed(string error) { }
    public virtual void OnLogoutSucceeded() { }
}

/// <summary>
/// Stands in for the account service of a distribution channel: it answers in a later frame, with this device as the account.
/// The setting "LoginRefusal" makes it refuse with that text, as the real ones do when they can't reach their server.
/// </summary>
public sealed class ChannelLogin
{
    public static ChannelLogin Instance { get; } = new();

    private ChannelLoginListener? _listener;
    private bool _initialised;

    private ChannelLogin() { }

    /// <summary>The role that last entered the game.</summary>
    public RoleInformation? Role { get; private set; }

    public void SetListener(ChannelLoginListener? listener) => _listener = listener;

    public void Initialise() => Answer(_ => _initialised = true);

    public void Login()
    {
        var refusal = Settings.Get("LoginRefusal");
        Answer(listener =>
        {
            if (!_initialised)
                listener.OnLoginFailed("The login service has not been initialised.");
            else if (refusal.Length > 0)
                listener.OnLoginFailed(refusal);
            else
                listener.OnLoginSucceeded(new("", Device.Identifier, Environment.UserName, Guid.NewGuid().ToString("N")));
        });
    }

    public void EnterGame(RoleInformation role) => Role = role;

    private void Answer(Action<ChannelLoginListener> answer) => FrameLoop.Post(() =>
    {
        if (!Lifetime.IsMissing(_listener))
            answer(_listener);
    });
}
