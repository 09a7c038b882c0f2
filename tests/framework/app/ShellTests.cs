/*
 * Drives the application shell from start to stop and checks the order of component calls, the
 * logged errors and what stays allocated. Start builds an AppNode from small domain and scene
 * assets, and each scene carries a Marker that writes its start, end and destroy entries to the
 * journal. Reading the journal empties it, so each assertion covers only what happened since the
 * last read. Marker's journal and hooks are static and thus shared by all tests, which is why
 * Dispose clears the hooks before it takes the app down.
 */
using System.Reflection;
using System.Security.Cryptography;
using Engine.Machine;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.Tests.Base;
using Framework.Ui;
using NativeMemory = Engine.Memory.NativeMemory;

namespace Framework.Tests.App;

public sealed class ShellTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly TestCatalog _catalog = new();
    /// <summary>
    /// Stays null in tests that build their own host or none, so Dispose has to allow for that.
    /// </summary>
    private AppNode? _app;

    public void Dispose()
    {
        // The hooks go first because stopping the app can still end scenes, and a hook left by a
        // test that failed halfway would then run.
        Marker.Initialising = null;
        Marker.Ending = null;
        _app?.AppStop();
        _app?.Destroy();
        _catalog.Dispose();
        _journal.Dispose();
    }

    [Fact]
    public void Domains_and_scenes_follow_each_other()
    {
        Start(Domain("Login", Scene("LoginScene")), Domain("Game", Scene("City"), Scene("Combat")));
        Assert.Equal("start-LoginScene", _journal.Read());

        // An unknown domain name leaves the running scene alone: the next read shows only the
        // entries of the change to Game.
        _app!.SwitchDomain("Nowhere");
        _app.SwitchDomain("Game");
        Assert.Equal("end-LoginScene destroy-LoginScene start-City", _journal.Read());
        Assert.Equal("City", SceneManager.Instance!.FocusScene!.Name);

        // Asking for the scene that already has the focus neither ends nor restarts it.
        SceneManager.Instance.RunAsync("City");
        Assert.Equal("", _journal.Read());
        SceneManager.Instance.RunAsync("Combat");
        Assert.Equal("end-City destroy-City start-Combat", _journal.Read());

        // An unknown scene throws before the running one is touched, so Combat is still started
        // and only AppStop ends it.
        Assert.Equal("SceneMoon is null", Assert.Throws<NullReferenceException>(() => SceneManager.Instance.RunAsync("Moon")).Message);
        Assert.True(SceneManager.Instance.FocusScene.runner.Started);
        // Stopping ends the scene without destroying it, hence no destroy entry here.
        _app.AppStop();
        Assert.Equal("end-Combat", _journal.Read());
    }

    [Fact]
    public void A_hundred_changes_leave_nothing_behind()
    {
        Start(Domain("Login", Scene("LoginScene")), Domain("Game", Scene("City"), Scene("Combat")));
        var (assets, blocks, memory) = (0, 0, 0L);
        for (var change = 0; change < 100; change++)
        {
            _app!.SwitchDomain("Game");
            SceneManager.Instance!.RunAsync("Combat");
            _app.SwitchDomain("Login");
            FrameLoop.Run();
            // Emptying the journal each round keeps its own entries from growing into the measured
            // memory.
            _journal.Read();
            // The baseline is taken after the second round, so what is set up once in the first
            // rounds does not count as left behind. The 98 rounds that follow must add no held
            // asset and no native block.
            if (change == 1)
            {
                assets = _catalog.Held.Count;
                blocks = NativeMemory.CountLive(Engine.Memory.AllocatorKind.Persistent);
                memory = GC.GetTotalMemory(true);
            }
        }
        Assert.Equal(assets, _catalog.Held.Count);
        Assert.Equal(blocks, NativeMemory.CountLive(Engine.Memory.AllocatorKind.Persistent));
        // The managed heap can't be compared exactly, so it may grow by 50,000 bytes, about 510
        // for each of the 98 rounds.
        Assert.InRange(GC.GetTotalMemory(true), 0, memory + 50_000);
    }

    [Fact]
    public void Progress_belongs_to_its_user_and_is_saved_before_the_logout()
    {
        var folder = Directory.CreateTempSubdirectory("player");
        // Progress and preferences go to a temporary folder, so the test neither reads nor changes
        // those of a real installation.
        DataFolder.Use(folder.FullName);
        Preferences.Current = new(Path.Combine(folder.FullName, "preferences.json"));
        var recorder = new Recorder();
        Analytics.Service = recorder;
        try
        {
            var store = new PlayerDataManger();
            Start(Domain("Login"), Domain("Game", Scene("City")));
            _app!.AddComponent(store);

            // Set while nobody is logged in, this 1 must not be seen by the user who logs in next,
            // and must be there again after the logout.
            store.SetInt("level", 1);
            store.Login("../mia/1");
            Assert.Equal(0, store.GetInt("level"));
            // Dots and slashes of the user id are percent-encoded, so the id stays a single file
            // name instead of becoming a path with folders.
            Assert.Equal("%2E%2E%2Fmia%2F1_playerAll.dat", Path.GetFileName(store.GetCityDataSavePath()));
            _app.SwitchDomain("Game");
            store.Event(GAType.MISSION_COMPLETE, ["12"]);
            Assert.Equal("values error,MISSION_COMPLETE need 1 value",
                Assert.Throws<Exception>(() => store.Event(GAType.MISSION_COMPLETE, ["1", "2"])).Message);

            // The scene writes its last progress while it ends. Reading 7 after the second login
            // proves that the logout ends the scene first, saves next and only then lets go of the
            // user.
            Marker.Ending = () => store.SetInt("level", 7);
            Orvek.UIControls.UIEventSystemExtend.Broadcast(ChannelLoginManager.Logout);
            Assert.Equal("", store.Uid);
            Assert.Equal(1, store.GetInt("level"));
            store.Login("../mia/1");
            Assert.Equal(7, store.GetInt("level"));
            // The stamp is kept in the preferences under the user id and becomes part of the
            // profile name. Both sign-ins must carry the same one, so a second login does not make
            // a new profile.
            var stamp = Preferences.Current.GetString("../mia/1_UIDTime");
            Assert.Equal([$"in ../mia/1{stamp}", "5000", "3000 TaskID=12", "off", $"in ../mia/1{stamp}", "5000"], recorder.Calls);
        }
        finally
        {
            // Hook and analytics service are static and would otherwise reach into the tests that
            // run later.
            Marker.Ending = null;
            Analytics.Service = new NoAnalytics();
            folder.Delete(recursive: true);
        }
    }

    [Fact]
    public void Only_code_that_was_shipped_with_the_program_is_taken_in()
    {
        var (shipped, foreign) = (typeof(AppNode).Assembly, typeof(GameObject).Assembly);
        // The record holds the lower-case SHA-256 of the Framework assembly alone. Both assemblies
        // are provided by the catalog, so only the missing hash sets Engine apart.
        var record = Path.Combine(AppContext.BaseDirectory, HotUpdate.RecordFile);
        File.WriteAllText(record, Convert.ToHexStringLower(SHA256.HashData(File.ReadAllBytes(shipped.Location))));
        foreach (var assembly in new[] { shipped, foreign })
            _catalog.Provide(assembly.GetName().Name!,
                new TextAsset(File.ReadAllBytes(assembly.Location)) { Name = assembly.GetName().Name! });

        var loaded = new List<Assembly>();
        var steps = new HotfixAssembliesData { assemblies = [new("Engine"), new("Framework")] }.LoadInto(loaded);
        // The loader works in steps, and the list is complete only once the enumerator has run to
        // its end.
        while (steps.MoveNext()) { }
        // Deleted before the assertions, so that a failing one leaves no record in the program
        // folder.
        File.Delete(record);
        // Engine is asked for first and refused, yet Framework behind it is still taken in: one
        // refusal does not stop the rest.
        Assert.Equal([shipped], loaded);
        Assert.Equal("程序文件 Engine 与安装时不一致，已拒绝运行。请重新安装游戏。", _journal.ReadError());
    }

    [Fact]
    public void The_player_is_told_when_a_part_of_the_application_can_not_be_initialised()
    {
        Marker.Initialising = _ => throw new InvalidOperationException("no such table");
        var engine = new GameObject();
        // The object is inactive while the component gets its asset, so GameApp first becomes
        // active with AppAsset already set.
        engine.SetActive(false);
        engine.AddComponent<GameApp>().AppAsset = new() { data = new() { components = { new MarkerWrapper() } } };
        engine.SetActive(true);
        for (var frame = 0; frame < 3; frame++)
            FrameLoop.Run();
        // The log gets one entry with the component's type and the cause, and a separate one with
        // the text meant for the player.
        Assert.Single(_journal.Errors, error => error.Contains($"{typeof(Marker)} can't be initialised")
            && error.Contains("no such table"));
        Assert.Contains("游戏内容已损坏，请重新安装。", _journal.Errors);
        Assert.False(AppNode.Instance.runner.Started);
        // _app was never set here, so Dispose would not take this object down.
        Lifetime.DestroyNow(engine);
    }

    [Fact]
    public void The_player_is_told_when_the_running_scene_can_not_be_loaded()
    {
        // Neither template is in the catalog yet, so both scenes are still loading when their
        // answers arrive. A null answer makes the load fail. LoginScene has been left by then and
        // its failure must not alarm the player, while that of City must.
        Start(Domain("Login", Scene("LoginScene", "broken")), Domain("Game", Scene("City", "broken too")));
        _app!.SwitchDomain("Game");
        _catalog.Answer("broken", null);
        Assert.DoesNotContain("游戏内容已损坏，请重新安装。", _journal.Errors);
        _catalog.Answer("broken too", null);
        Assert.Contains("游戏内容已损坏，请重新安装。", _journal.Errors);
        // Neither scene got as far as starting, so there are destroy entries without start or end.
        Assert.Equal("destroy-LoginScene destroy-City", _journal.Read());
    }

    [Fact]
    public void A_scene_that_failed_can_be_run_again()
    {
        Start(Domain("Game", Scene("City"), Scene("Combat", "late")));
        // The assertion serves as the fault: it throws for Combat only, out of the marker's
        // Initialize.
        Marker.Initialising = name => Assert.NotEqual("Combat", name);
        SceneManager.Instance!.RunAsync("Combat");
        DriverHelper.Update();
        _catalog.Answer("late", GameObject.CreateTemplate());
        Assert.Contains(_journal.Errors, error => error.Contains($"{typeof(Marker)} can't be initialised"));
        Assert.Contains("游戏内容已损坏，请重新安装。", _journal.Errors);

        Marker.Initialising = null;
        _journal.Errors.Clear();
        SceneManager.Instance.RunAsync("Combat");
        // The second run asks for the template anew and waits until it is answered again.
        _catalog.Answer("late", GameObject.CreateTemplate());
        Assert.EndsWith("start-Combat", _journal.Read());
        // Running a scene writes this entry to the error log even when all goes well, so it is the
        // only one expected.
        Assert.Equal(["RunWithScene Combat"], _journal.Errors);
    }

    [Fact]
    public void A_request_that_is_given_up_while_its_scene_loads_is_no_damage()
    {
        Start(Domain("Game", Scene("City"), Scene("Combat", "late")));
        SceneManager.Instance!.RunAsync("Combat");
        var request = new ResAsync<GameObject>(new ClonedAssetAgent("effect"));
        // The request joins the group that the scene's loading waits for, and is cancelled while
        // the template is still outstanding. The scene must start all the same.
        request.Join(SceneManager.Instance.FocusScene!.loader.LoadingAsync);
        request.CancelAsync();
        _catalog.Answer("late", GameObject.CreateTemplate());
        Assert.EndsWith("start-Combat", _journal.Read());
        Assert.DoesNotContain("游戏内容已损坏，请重新安装。", _journal.Errors);
    }

    [Fact]
    public void A_change_that_begins_while_something_ends_counts_as_the_last_wish()
    {
        Start(Domain("Login", Scene("LoginScene")),
            Domain("Game", Scene("City"), Scene("Combat"), Scene("Lobby")), Domain("Shop", Scene("Shelf")));
        _app!.SwitchDomain("Game");
        _journal.Read();
        // The request for Lobby ends City, and City's end asks for Combat. The inner request wins
        // and completes within that end, so Combat starts before City is destroyed and Lobby never
        // starts.
        Marker.Ending = Once(() => SceneManager.Instance!.RunAsync("Combat"));
        SceneManager.Instance!.RunAsync("Lobby");
        Assert.Equal("end-City start-Combat destroy-City", _journal.Read());
        Assert.Equal("Combat", SceneManager.Instance.FocusScene!.Name);

        Marker.Ending = Once(() => _app.SwitchDomain("Shop"));
        _app.SwitchDomain("Login");
        Assert.Equal("end-Combat start-Shelf destroy-Combat", _journal.Read());

        Marker.Ending = Once(() => _app.SwitchDomain("Game"));
        // Shelf already has the focus, so nothing ends and the hook stays armed for the next line.
        // There the inner and the outer change both ask for Game, and just one domain node may
        // remain.
        SceneManager.Instance.RunAsync("Shelf");
        _app.SwitchDomain("Game");
        var domains = new List<AppDomainNode>();
        _app.GetComponents(domains);
        Assert.Equal([_app.Active!], domains);
        Assert.DoesNotContain(_journal.Errors, error => !error.StartsWith("RunWithScene", StringComparison.Ordinal));

        // The hook is cleared before the change runs, because the change may end a scene itself
        // and would then call the hook again without end.
        static Action Once(Action change) => () =>
        {
            Marker.Ending = null;
            change();
        };
    }

    /// <summary>
    /// The journal and the "tree" template must be in place before the app is created, and loading
    /// comes before AppStart, so that the first scene can start and be recorded within this call.
    /// </summary>
    private void Start(params AppDomainAsset[] domains)
    {
        Marker.Journal = _journal;
        _catalog.Provide("tree", GameObject.CreateTemplate());
        _app = AppNode.Create(new() { DomainAssets = domains });
        LoadableHelper.LoadAsync(_app);
        _app.AppStart();
    }

    /// <summary>
    /// A domain without scenes gets the start index -1, since index 0 would point at nothing.
    /// </summary>
    private static AppDomainAsset Domain(string name, params SceneDataAsset[] scenes) =>
        new()
        {
            data = new()
            {
                Name = name,
                components = { new SceneManagerWrapper { Scenes = scenes, StartIndex = scenes.Length > 0 ? 0 : -1 } },
            }
        };

    /// <summary>
    /// With the default template the scene loads at once. Any other name keeps it loading until the
    /// test calls Answer for that name.
    /// </summary>
    private static SceneDataAsset Scene(string name, string template = "tree") => new()
    {
        data = new()
        {
            Name = name,
            components = { new ResourcesCenterWrapper { cacheTemplateObjects = [new(template)] }, new MarkerWrapper { Name = name } },
        },
    };

    /// <summary>
    /// Keeps sign-ins, sign-offs and events in one list, so that their order can be compared as a
    /// whole. An event with attributes reads like "3000 TaskID=12".
    /// </summary>
    private sealed class Recorder : IAnalytics
    {
        public List<string> Calls { get; } = [];

        public void Start(string applicationKey, string channel) { }
        public void Event(string id) => Calls.Add(id);
        public void Event(string id, IReadOnlyDictionary<string, string> attributes) =>
            Calls.Add($"{id} {string.Join(",", attributes.Select(a => $"{a.Key}={a.Value}"))}");
        public void SignIn(string profile) => Calls.Add("in " + profile);
        public void SignOff() => Calls.Add("off");
    }
}

public class MarkerWrapper : ConfigurableComponentWrapper<Marker>
{
    public string Name = "";
}

/// <summary>Writes down when its scene starts, ends and goes.</summary>
public class Marker : ConfigurableComponent<MarkerWrapper>, IInitializable, IDestroyable
{
    /// <summary>
    /// Static because the framework creates the markers from their wrappers and a test has no
    /// instance to hand these to. A hook therefore applies to every marker, and has to look at the
    /// name if it means one scene.
    /// </summary>
    public static Journal? Journal { get; set; }
    public static Action<string>? Initialising { get; set; }
    public static Action? Ending { get; set; }

    public void Initialize() => Initialising?.Invoke(data.Name);

    public override void OnStart() => Journal?.Write($"start-{data.Name}");

    /// <summary>
    /// The entry is written before the hook runs, so whatever a nested change writes comes after
    /// the end that caused it.
    /// </summary>
    public override void OnEnd()
    {
        Journal?.Write($"end-{data.Name}");
        Ending?.Invoke();
    }

    public void Destroy() => Journal?.Write($"destroy-{data.Name}");
}
