using System.Collections.Concurrent;
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Services;
using Framework.Ui;
using Game.Data;
using Game.Start;
using Orvek.UIControls;
using Tests.Shared;

namespace Game.Tests;

/// <summary>The whole game with its packed content, without a window.</summary>
public abstract class Journey : IDisposable
{
    private static readonly string Client = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release"));

    /// <summary>What files have become, for all journeys of this process: the first one prepares most of them.</summary>
    public static readonly ConcurrentDictionary<string, object> Prepared = [];

    /// <summary>Whether this process has loaded the game's assembly, which only the first journey does.</summary>
    private static bool _isLoaded;

    /// <summary>The steps at which the guide stands for players of the current journey, by the keys under which they are stored.</summary>
    private static IReadOnlyDictionary<string, int> _guide = GuideMarks.Told;

    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("journey");
    private readonly (int Width, int Height) _window = (Display.Width, Display.Height);

    protected Journey(IReadOnlyDictionary<string, int>? guide = null)
    {
        _guide = guide ?? GuideMarks.Told;
        ConsoleLog.Written += Write;
    }

    protected FastClock Clock { get; } = new();

    protected List<string> Errors { get; } = [];

    /// <summary>The preferences with which the game starts, by their keys.</summary>
    protected Dictionary<string, string> Saves { get; } = [];

    public virtual void Dispose()
    {
        // A test that fails may still hold a finger down, for which the next one would wait.
        InputQueue.LiftFinger(1);
        InputQueue.Resize(_window.Width, _window.Height);
        FrameLoop.Quit();
        WaitFor("the end", () => AppNode.Instance == null);
        while (Scenes.Loaded.Count > 1)
            Scenes.Unload(Scenes.Loaded[^1]);
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
        ConsoleLog.Written -= Write;
        Clock.Dispose();
        _data.Delete(recursive: true);
    }

    /// <summary>The steps of a player whom the guide has told everything but this.</summary>
    public static Dictionary<string, int> ToldBut(int guide) =>
        GuideMarks.Told.Where(step => step.Key != NoviceGuideBehaviorManager.GuideStepCursor(guide)).ToDictionary();

    public static LocalCatalog OpenCatalog() => new(Path.Combine(Client, "content", "catalog.json")) { Prepared = Prepared };

    /// <summary>
    /// Switches effects' sounds off, for tests that measure garbage: more sounds at once than before would allocate voices.
    /// </summary>
    public void Mute() => AudioManager.Instance!.SetAudioInfoRegister(new Silence());

    /// <summary>Records the sounds that are played from now on, by their events.</summary>
    public List<string> Listen()
    {
        var heard = new List<string>();
        var known = SceneManager.Instance!.FocusScene!.FindComponent<AudioInfoDBModelGen>(true)!;
        AudioManager.Instance!.SetAudioInfoRegister(new Ears(known, heard));
        return heard;
    }

    /// <summary>Starts the game up to its title screen.</summary>
    /// <param name="catalog">The packed content; by default that of the built game.</param>
    protected void Start(IAssetCatalog? catalog = null)
    {
        TakeRecord();
        DataFolder.Use(_data.FullName);
        Preferences.Current = new(Path.Combine(_data.FullName, "preferences.json"));
        foreach (var (key, text) in Saves)
            Preferences.Current.SetString(key, text);
        foreach (var user in new[] { Shortcut.User, Device.Identifier })
            SetGuide(user);
        AssetCatalog.RuntimePath = Path.Combine(Client, "content");
        AssetCatalog.Current = catalog ?? OpenCatalog();
        if (_isLoaded)
        {
            var engine = AssetCatalog.Current.Load<GameObject>("GameEngine");
            engine.WaitForCompletion();
            Lifetime.Instantiate(engine.Result!);
        }
        else
        {
            ContentAssembly.Register(typeof(GameApp).Assembly);
            AssetCatalog.Current.LoadScene("Start");
            _isLoaded = true;
        }
        WaitFor("the application", () => AppNode.Instance?.Active != null);
    }

    /// <summary>Logs a player in who has won the first level.</summary>
    protected static void Login(string user = "veteran")
    {
        var won = new LevelInfo { Key = LevelDataManger.FirstLevel, IsUnlock = true, PassCount = 1 };
        Preferences.Current.SetString($"{user}_{LevelDataManger.LocalSaveName}{won.Key}", won.ToString());
        SetGuide(user);
        UIEventSystemExtend.Broadcast(ChannelLoginManager.LoginSuccess, new LoginUser("", user, user, ""));
    }

    /// <summary>The place at which the guide points, in pixels.</summary>
    public static float2 See(UiNoviceMaskInfo.MaskTransform end) =>
        UniqueObjectQuery.Instance.GetComponent<RectTransform>(end.Key, out var area)
            ? ScreenSpace.ToScreen(area, area.Rect.Center)
            : ScreenSpace.ToScreen(UiRoot.Instance!.RootCanvas.RectTransform, end.PosOffset);

    protected static bool IsInCity() => SceneManager.Instance?.FocusScene is { Name: "City", runner.Started: true };

    protected static bool IsOpen(UIKey screen) =>
        UIHelper.GetWindow(AppNode.Instance, screen.IsGlobal)?.HasName(screen.Name, out var node) == true && node.runner.Started;

    /// <summary>Runs frames until a condition is met that depends on files, which are loaded in the background.</summary>
    public static void WaitFor(string what, Func<bool> isThere) => Assert.True(SpinWait.SpinUntil(() =>
    {
        RunFrame();
        return isThere();
    }, Waiting.Patience), $"{what} never came: {StartFailure.Text}");

    /// <summary>Runs a frame, and waits for the files that are read in the background, since frames take no time here.</summary>
    protected static void RunFrame()
    {
        FrameLoop.Run();
        SpinWait.SpinUntil(() => AssetCatalog.Current is not LocalCatalog { IsReading: true }, Waiting.Patience);
    }

    protected static void Run(int frames)
    {
        for (; frames > 0; frames--)
            RunFrame();
    }

    /// <summary>Taps the middle of an element.</summary>
    protected static void Tap(RectTransform area, int times = 1)
    {
        var place = ScreenSpace.ToScreen(area, area.Rect.Center);
        for (; times > 0; times--)
        {
            InputQueue.PutFinger(1, place);
            InputQueue.LiftFinger(1);
            RunFrame();
            RunFrame();
        }
    }

    /// <summary>Sets the guide to its steps before this player logs in.</summary>
    protected static void SetGuide(string user)
    {
        foreach (var key in GuideMarks.Told.Keys.Union(_guide.Keys).Where(key => !Preferences.Current.HasKey($"{user}_{key}")))
            Preferences.Current.SetInt($"{user}_{key}", _guide.GetValueOrDefault(key));
    }

    /// <summary>
    /// Copies the hashes of the assemblies that may run into this folder. Other processes may read them at the same time, so the file is
    /// never written in place.
    /// </summary>
    private static void TakeRecord()
    {
        var (packed, own) = (Path.Combine(Client, HotUpdate.RecordFile), Path.Combine(AppContext.BaseDirectory, HotUpdate.RecordFile));
        if (File.Exists(own) && File.ReadAllBytes(packed).AsSpan().SequenceEqual(File.ReadAllBytes(own)))
            return;
        var copy = $"{own}.{Environment.ProcessId}";
        File.Copy(packed, copy, overwrite: true);
        File.Move(copy, own, overwrite: true);
    }

    private void Write(LogLevel level, string text)
    {
        if (level >= LogLevel.Error)
            Errors.Add(text);
    }

    private sealed class Silence : IAudioInfoRegister
    {
        public bool GetAudioInfo(string eventName, out AudioInfo info)
        {
            info = default;
            return false;
        }
    }

    /// <summary>Notes the events whose sounds are asked for.</summary>
    private sealed class Ears(IAudioInfoRegister sounds, List<string> heard) : IAudioInfoRegister
    {
        public bool GetAudioInfo(string eventName, out AudioInfo info)
        {
            heard.Add(eventName);
            return sounds.GetAudioInfo(eventName, out info);
        }
    }
}
