using System.Collections;
using System.Text;
using Engine.Machine;
using Framework.Base;
using Orvek.UIControls;

namespace Framework.Services;

/// <summary>What players do, as the analytics count it.</summary>
public enum GAType
{
    START_REPAIR_BUILDING = 1000,
    SUCCESS_REPAIR_BUILDING = 1001,
    START_GET_DEBRISPILE = 1002,
    SUCCESS_GET_DEBRISPILE = 1003,
    START_BUILD_BUILDING = 1004,
    START_UPGRADE_BUILDING = 1005,
    SUCCESS_NEW_BUILDING = 1006,
    START_STUDY_TECH = 1007,
    SUCCESS_STUDY_TECH = 1008,
    BASE_UPGRADE = 1009,
    START_GAME_LEVEL = 2000,
    SUCCESS_GAME_LEVEL = 2001,
    FAIL_GAME_LEVEL = 2002,
    MISSION_COMPLETE = 3000,
    CARD_UPGRADE = 4000,
    CARD_SKILL_UPGRADE = 4001,
    START_GAME = 5000,
}

public class PlayerDataMangerWrapper : ConfigurableComponentWrapper<PlayerDataManger>;

/// <summary>
/// Keeps the texts and numbers of each user apart, knows who is logged in, and reports play events. Before a login the keys belong
/// to nobody.
/// </summary>
public class PlayerDataManger : ConfigurableComponent<PlayerDataMangerWrapper>, IInitializable, IDestroyable
{
    private const string FirstLogin = "UIDTime";

    private string uid = "";

    /// <summary>The user and the moment of the first login on this device: the identity for the analytics.</summary>
    private string uidTime = "";
    private bool isLogin;

    /// <summary>The attributes of the event that is being sent.</summary>
    private readonly Dictionary<string, string> eventDatas = [];

    public static PlayerDataManger Instance { get; private set; } = null!;

    public string Uid => uid;

    public bool IsLogin => isLogin;

    public virtual void Initialize() => Instance = this;

    public virtual void Destroy()
    {
        if (Instance == this)
            Instance = null!;
    }

    public override void OnStart()
    {
        base.OnStart();
        Analytics.Service.Start(Settings.Get("AnalyticsKey"), Settings.Get("AnalyticsChannel"));
        UIEventSystemExtend.AddListener(ChannelLoginManager.Logout, Logout);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        UIEventSystemExtend.RemoveListener(ChannelLoginManager.Logout, Logout);
    }

    public void SetString(string key, string content) => Preferences.Current.SetString(Key(key), content);

    public void SetInt(string key, int content) => Preferences.Current.SetInt(Key(key), content);

    public string GetString(string key, string defaultValue = "") => Preferences.Current.GetString(Key(key), defaultValue);

    public int GetInt(string key, int defaultValue = 0) => Preferences.Current.GetInt(Key(key), defaultValue);

    public void DeleteKey(string key) => Preferences.Current.DeleteKey(Key(key));

    public void Login(string id)
    {
        uid = id;
        isLogin = true;
        var stamp = GetString(FirstLogin);
        if (stamp.Length == 0)
            SetString(FirstLogin, stamp = TimerTool.GetNowTimeStamp().ToString());
        uidTime = uid + stamp;
        Analytics.Service.SignIn(uidTime);
        Event(GAType.START_GAME);
    }

    /// <summary>Leaves the game for the title. Set by the application while it runs.</summary>
    public static Action? EndGame { private get; set; }

    /// <summary>The game ends while its user is still known: its managers save their last state on the way.</summary>
    public void Logout()
    {
        EndGame?.Invoke();
        uid = "";
        isLogin = false;
        uidTime = "";
        Analytics.Service.SignOff();
    }

    public void Event(GAType type, string[]? values = null)
    {
        eventDatas.Clear();
        if (values != null && Attribute(type) is { } attribute)
        {
            if (values.Length != 1)
                throw new Exception($"values error,{type} need 1 value");
            eventDatas.Add(attribute, values[0]);
        }
        var id = ((int)type).ToString();
        if (eventDatas.Count == 0)
            Analytics.Service.Event(id);
        else
            Analytics.Service.Event(id, eventDatas);
        SendToLog(id);
    }

    /// <summary>
    /// Where a file with nothing but this user's city belongs. The game writes none: his city stands among his other data, so that a save
    /// holds one moment.
    /// </summary>
    public string GetCityDataSavePath() => DataFolder.Path + "/" + EncodeFileName(uid) + "_playerAll.dat";

    private string Key(string key) => uid + "_" + key;

    private static string? Attribute(GAType type) => type switch
    {
        GAType.START_REPAIR_BUILDING or GAType.SUCCESS_REPAIR_BUILDING or GAType.START_BUILD_BUILDING => "BuildingType",
        GAType.START_UPGRADE_BUILDING or GAType.SUCCESS_NEW_BUILDING => "EntityId",
        GAType.START_STUDY_TECH or GAType.SUCCESS_STUDY_TECH => "TechnologyID",
        GAType.BASE_UPGRADE => "Level",
        GAType.START_GAME_LEVEL or GAType.SUCCESS_GAME_LEVEL or GAType.FAIL_GAME_LEVEL => "LevelID",
        GAType.MISSION_COMPLETE => "TaskID",
        GAType.CARD_UPGRADE => "CardNumberKey",
        GAType.CARD_SKILL_UPGRADE => "SkillLevel",
        _ => null,
    };

    /// <summary>
    /// Makes a file name of an id, which comes from outside and must not lead out of the folder. Plain ids stay as they are.
    /// </summary>
    private static string EncodeFileName(string id)
    {
        var name = new StringBuilder();
        foreach (var letter in Encoding.UTF8.GetBytes(id))
        {
            if (char.IsAsciiLetterOrDigit((char)letter) || letter is (byte)'-' or (byte)'_')
                name.Append((char)letter);
            else
                name.Append('%').Append(letter.ToString("X2"));
        }
        return name.ToString();
    }

    private void SendToLog(string id)
    {
        var endpoint = Settings.Get("LogEndpoint");
        if (endpoint.Length == 0)
            return;
        var date = GameTime.Clock.UtcNow.ToLocalTime().ToString();
        var url = new StringBuilder(endpoint).Append("/api/word/index/rlog?uid=").Append(Uri.EscapeDataString(uidTime))
            .Append("&platform=Android&date=").Append(Uri.EscapeDataString(date)).Append("&eventid=").Append(id);
        foreach (var (key, value) in eventDatas)
            url.Append('&').Append(Uri.EscapeDataString(key)).Append('=').Append(Uri.EscapeDataString(value));
        RoutineManager.Instance.Start(Get(url.ToString()));
    }

    private static IEnumerator Get(string url)
    {
        using var request = new WebRequest("GET", url);
        request.Send();
        yield return request;
        if (request.Error.Length == 0)
            // Behind the question mark stands who the player is.
            Log.Info("url:" + url[..url.IndexOf('?')] + " res:" + request.StatusCode);
        else
            Log.Error(request.Error);
    }
}
