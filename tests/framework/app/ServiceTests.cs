/*
 * Checks services of the app that have little to do with each other: timers, input switches, file
 * helpers, localization, web requests and the play log. Each test case has a temporary folder of
 * its own for files and preferences. Time and replies move only while a test turns the frame loop
 * itself. Two helpers stand at the edges: Texts keeps the callbacks of the languages until a test
 * calls them, and Server answers real HTTP requests on the local machine and records their
 * queries.
 */
using System.Collections.Concurrent;
using System.Collections.Specialized;
using System.Net;
using System.Text;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Engine.Tests;
using Framework.Ai;
using Framework.App;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Tests.Shared;

namespace Framework.Tests.App;

public sealed class ServiceTests : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("services");

    public void Dispose()
    {
        // The manager is reached through a static Instance and would otherwise live on into the
        // next test.
        LocalizationManager.Instance?.Destroy();
        _folder.Delete(recursive: true);
    }

    /// <summary>
    /// Parts of a second round up, so 59.2 becomes 60 and reads as one minute and no seconds. 90061
    /// seconds are one day, one hour, one minute and one second, of which only the first two units
    /// are told. Zero and negative times are told in seconds.
    /// </summary>
    [Theory]
    [InlineData(59.2f, "1<size=26>分</size> 0<size=26>秒</size>")]
    [InlineData(90061f, "1<size=26>天</size> 1<size=26>时</size>")]
    [InlineData(3661f, "1<size=26>时</size> 1<size=26>分</size>")]
    [InlineData(0f, "0<size=26>秒</size>")]
    [InlineData(-5f, "-5<size=26>秒</size>")]
    public void A_remaining_time_is_told_in_its_two_largest_units(float seconds, string text) =>
        Assert.Equal(text, TimerTool.GetTimeDesc(seconds, 26));

    [Fact]
    public void A_timed_action_ticks_as_often_as_asked()
    {
        using var clock = new FastClock();
        var manager = new TimeManager();
        var calls = new List<string>();
        // This action throws when it ends; the one after it must still run to its own end.
        manager.CreateTimeAction(0, 0, 1, null, null, () => throw new InvalidOperationException("crack")).Run();
        // The tick callback gets the number of ticks left, with the present one counted: 3, 2, 1.
        manager.CreateTimeAction(0.1f, 0.1f, 3, () => calls.Add("start"),
            left => calls.Add(left.ToString()), () => calls.Add("end")).Run();
        for (var frame = 0; frame < 60; frame++)
        {
            FrameLoop.Run();
            DriverHelper.Update();
            manager.Update();
        }
        Assert.Equal(["start", "3", "2", "1", "end"], calls);
    }

    /// <summary>
    /// Both cases expect the same calls: a tick that throws each time does not use up the end, and
    /// a stop within the last tick neither drops the end nor brings a second one.
    /// </summary>
    [Theory]
    [InlineData(false, "2 1 end")]
    [InlineData(true, "2 1 end")]
    public void A_timed_action_ends_once_also_when_its_ticks_throw_or_stop_it(bool throws, string expected)
    {
        using var clock = new FastClock();
        var manager = new TimeManager();
        var calls = new List<string>();
        // Declared before it is assigned, because the tick callback refers to the action that it
        // is passed to.
        TimeAction action = null!;
        action = manager.CreateTimeAction(0, 0, 2, null, left =>
        {
            calls.Add(left.ToString());
            if (throws)
                throw new InvalidOperationException("crack");
            if (left == 1)
                action.Stop();
        }, () => calls.Add("end"));
        action.Run();
        for (var frame = 0; frame < 10; frame++)
        {
            FrameLoop.Run();
            DriverHelper.Update();
            manager.Update();
        }
        Assert.Equal(expected, string.Join(" ", calls));
    }

    [Fact]
    public void Steps_switch_the_input_off_and_on()
    {
        // Each step does its work in a single update. The switches are static, and the order
        // leaves both of them on for the tests that follow.
        Assert.Equal(TaskReturn.Success, new DisabledInput().OnUpdate());
        Assert.False(UiEventSystem.Enabled);
        Assert.Equal(TaskReturn.Success, new EnabledInput().OnUpdate());
        Assert.True(UiEventSystem.Enabled);
        Assert.Equal(TaskReturn.Success, new DisabledMultiTouch().OnUpdate());
        Assert.False(Touches.MultiTouchEnabled);
        Assert.Equal(TaskReturn.Success, new EnabledMultiTouch().OnUpdate());
        Assert.True(Touches.MultiTouchEnabled);
    }

    [Fact]
    public void Copying_or_renaming_a_file_onto_itself_keeps_it()
    {
        var file = Path.Combine(_folder.FullName, "a.txt");
        Assert.True(FileUtils.SafeWriteAllText(file, "kept"));
        // The same file under another spelling, by way of the parent folder, so comparing the
        // plain path texts would not find them equal.
        Assert.True(FileUtils.SafeCopyFile(file, Path.Combine(_folder.FullName, "..", _folder.Name, "a.txt")));
        Assert.True(FileUtils.SafeRenameFile(file, file));
        var link = Path.Combine(_folder.FullName, "link");
        Directory.CreateSymbolicLink(link, _folder.FullName);
        // Here the paths differ even when made absolute, as one leads through a linked folder.
        // Taken for two files, the source could be emptied or deleted before it is read.
        Assert.True(FileUtils.SafeCopyFile(file, Path.Combine(link, "a.txt")));
        Assert.True(FileUtils.SafeRenameFile(file, Path.Combine(link, "a.txt")));
        Assert.Equal("kept", FileUtils.SafeReadAllText(file));
    }

    [Fact]
    public void A_copy_that_fails_leaves_nothing()
    {
        var file = Path.Combine(_folder.FullName, "a.txt");
        Assert.True(FileUtils.SafeWriteAllText(file, "kept"));
        var folder = _folder.CreateSubdirectory("in the way").FullName;
        // A folder stands where the copy should go, so the copy has to fail.
        Assert.False(FileUtils.SafeCopyFile(file, folder));
        // Lists the files at the top of the folder only, so a half-written or temporary file left
        // there would show up beside the source.
        Assert.Equal([file], Directory.GetFiles(_folder.FullName));
    }

    [Fact]
    public void Whoever_reads_a_file_while_it_is_written_gets_all_of_the_old_one()
    {
        var file = Path.Combine(_folder.FullName, "a.txt");
        Assert.True(FileUtils.SafeWriteAllText(file, "old"));
        var link = Path.Combine(_folder.FullName, "link.txt");
        File.CreateSymbolicLink(link, file);
        // Sharing for writing and deleting lets the file be replaced while it is open. Nothing is
        // read until after the write, so "old" can come only from the file as it was opened.
        using var reader = new StreamReader(new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete));
        Assert.True(FileUtils.SafeWriteAllLines(link, ["new", "城"]));
        Assert.Equal("old", reader.ReadToEnd());
        // The write went through the link, yet the new lines are found under the real name: the
        // link was followed and not replaced by a file.
        Assert.Equal(["new", "城"], FileUtils.SafeReadAllLines(file)!);
    }

    [Fact]
    public void Deleting_a_folder_leaves_alone_what_its_links_lead_to()
    {
        var outside = _folder.CreateSubdirectory("outside");
        File.WriteAllText(Path.Combine(outside.FullName, "precious"), "");
        var inside = _folder.CreateSubdirectory("inside");
        Directory.CreateSymbolicLink(Path.Combine(inside.FullName, "link"), outside.FullName);
        // The link has to be removed as a link; going into it would delete "precious" in the other
        // folder.
        Assert.True(FileUtils.SafeDeleteDir(inside.FullName));
        // A DirectoryInfo can keep an earlier state, so the disk is asked as well.
        Assert.False(inside.Exists && Directory.Exists(inside.FullName));
        Assert.True(File.Exists(Path.Combine(outside.FullName, "precious")));
    }

    [Fact]
    public void The_language_that_was_chosen_last_is_shown()
    {
        Preferences.Current = new(Path.Combine(_folder.FullName, "preferences.json"));
        // The preference has to be stored before Init, and 99 stands for a saved choice that the
        // manager must cope with.
        Preferences.Current.SetInt(LocalizationManager.LocalizeLanKey, 99);
        var texts = new Texts();
        var manager = new LocalizationManager();
        manager.Init(texts);
        manager.ChangeLanguage(LocalizationManager.ChineseSimplified);
        var heard = 0;
        LocalizationChangeHandler broken = () => throw new InvalidOperationException("One that fails stops no other."), sound = () => heard++;
        // The failing handler is added first, so the second hears the change only if the failure
        // does not end the round of calls.
        LocalizationManager.LocalizationChangeEvent += broken;
        LocalizationManager.LocalizationChangeEvent += sound;
        texts["ChineseSimplified"](new() { ["hero"] = "英雄", ["motto"] = null });
        // The English texts come last although Chinese was chosen last. They must neither raise
        // the event again, so only one is heard, nor replace the Chinese texts.
        texts["English"](new() { ["hero"] = "Hero" });
        // The event is static, so handlers left on it would be called in later tests.
        LocalizationManager.LocalizationChangeEvent -= broken;
        LocalizationManager.LocalizationChangeEvent -= sound;
        Assert.Equal(1, heard);

        var choice = new GameObject().AddComponent<Dropdown>();
        choice.Options = [new("?"), new("?")];
        // Index picks the option to fill. "hero" goes to option 1, and "motto", whose text is
        // null, falls back to its default in option 0.
        manager.LocalizationChanged([
            new() { component = choice, localizationKey = "hero", Index = 1 },
            new() { component = choice, localizationKey = "motto", defaultValue = "-" }]);
        Assert.Equal(["-", "英雄"], choice.Options.Select(option => option.Text));
    }

    [Fact]
    public void A_picture_goes_back_when_that_of_another_language_takes_its_place_and_with_its_view()
    {
        using var catalog = new TestCatalog();
        Preferences.Current = new(Path.Combine(_folder.FullName, "preferences.json"));
        var texts = new Texts();
        var manager = new LocalizationManager();
        manager.Init(texts);
        texts["English"](new() { ["sign"] = "sign-en" });
        var view = new GameObject().AddComponent<Image>();
        // Asks for "sign-en"; after the switch the same view asks for "sign-zh" while the first
        // request is still open.
        Localise(view);
        manager._SwitchLanguage();
        texts["ChineseSimplified"](new() { ["sign"] = "sign-zh" });
        Localise(view);
        var chinese = new Sprite(new Texture2D(1, 1));
        catalog.Answer("sign-zh", chinese);
        // The picture of the former language arrives last. It must not take the place of the
        // Chinese one and has to be given back, so one is held.
        catalog.Answer("sign-en", new Sprite(new Texture2D(1, 1)));
        Assert.Same(chinese, view.Sprite);
        Assert.Single(catalog.Held);

        // Localising the view again with the same picture must not leave an extra hold that
        // outlives the view.
        Localise(view);
        Lifetime.DestroyNow(view.GameObject);
        // "English" was asked for before, and its old entry has to go before the switch back adds
        // a new one.
        texts.Clear();
        manager._SwitchLanguage();
        texts["English"](new() { ["sign"] = "sign-en" });
        var board = new GameObject().AddComponent<SpriteRenderer>();
        Localise(board);
        var english = new Sprite(new Texture2D(1, 1));
        catalog.Answer("sign-en", english);
        Assert.Same(english, board.Sprite);
        // Only the English picture is held, so the Chinese one went back when its view was
        // destroyed.
        Assert.Single(catalog.Held);

        void Localise(Behaviour sign) => manager.LocalizationChanged([new() { component = sign, localizationKey = "sign" }]);
    }

    /// <summary>
    /// A body that cannot be unpacked keeps the code 200 but counts as no response. A missing page,
    /// a redirect to itself, a port where nobody answers and addresses that are no web address all
    /// end as 404 with an empty text.
    /// </summary>
    [Theory]
    [InlineData("good", true, 0, "hello")]
    [InlineData("unreadable", false, 200, "")]
    [InlineData("missing", false, 404, "")]
    [InlineData("round", false, 404, "")]
    [InlineData("good", false, 404, "", "http://127.0.0.1:1")]
    [InlineData("good", false, 404, "", "localhost:80")]
    [InlineData("good", false, 404, "", "nonsense")]
    public void Every_outcome_of_a_request_reaches_the_caller(string path, bool hasResponse, int code, string text, string? address = null)
    {
        using var server = new Server();
        var session = new HTTPSession(address ?? server.Address, 5);
        Greeting? reply = null;
        session.SendPost<Greeting>(new Question(path), greeting => reply = greeting);
        // The reply is handed over while frames run, so the wait turns the loop itself and gives
        // up after Waiting.Patience.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            FrameLoop.Run();
            return reply != null;
        }, Waiting.Patience));
        Assert.Equal(hasResponse, reply!.HasResponse);
        Assert.Equal(code, reply.Code);
        Assert.Equal(text, reply.Text);
    }

    [Fact]
    public void What_a_play_event_holds_stays_in_its_place_in_the_logs_address()
    {
        // Both values hold characters with a meaning in an address. Unescaped, "&uid=tom" would
        // become a second uid, and "#" would cut off the rest.
        const string User = "mia&eventid=1#?/ä", Task = "12&uid=tom";
        using var server = new Server();
        // The log is pointed at the test's server before the login, and the variable is cleared
        // afterwards so that later tests do not log there.
        Environment.SetEnvironmentVariable("CITY_LogEndpoint", server.Address);
        Preferences.Current = new(Path.Combine(_folder.FullName, "preferences.json"));
        var host = new GameObject();
        RoutineManager.Create(host.AddComponent<RoutineHolder>());
        var store = new PlayerDataManger();
        store.Login(User);
        store.Event(GAType.MISSION_COMPLETE, [Task]);
        Assert.True(SpinWait.SpinUntil(() =>
        {
            FrameLoop.Run();
            // The login and the event together bring two requests; leaving earlier could miss the
            // one that is checked.
            return server.Queries.Count == 2;
        }, Waiting.Patience));
        Environment.SetEnvironmentVariable("CITY_LogEndpoint", null);
        Lifetime.DestroyNow(host);
        RoutineManager.Dispose();

        // The bag keeps no order, so the request of the event is found by its TaskID.
        var query = server.Queries.Single(query => query["TaskID"] != null);
        // The user is sent with the stored "UIDTime" behind the name, so the expected value is put
        // together in the same way.
        Assert.Equal(User + store.GetString("UIDTime"), query["uid"]);
        Assert.Equal("3000", query["eventid"]);
        Assert.Equal(Task, query["TaskID"]);
    }

    /// <summary>Keeps who waits for the texts of each language.</summary>
    private sealed class Texts : Dictionary<string, Action<Dictionary<string, string?>>>, ILocalizationTextLoader
    {
        /// <summary>
        /// Add throws for an address that is already there, so a test has to clear the entries
        /// before a language is asked for again.
        /// </summary>
        public void LoadDataAsync(string address, Action<Dictionary<string, string?>> callback) => Add(address, callback);
    }

    /// <summary>
    /// The action becomes the path of the request, so "good" reaches the server as "/good".
    /// </summary>
    private sealed class Question(string action) : RequestMsg
    {
        public override string Action => action;
        public override byte[] ToBufferData() => "{}"u8.ToArray();
    }

    private sealed class Greeting : ResponseMsg
    {
        public string Text { get; private set; } = "";
        /// <summary>
        /// Accepts only text that begins with a quotation mark: "hello" in quotes loses them, while
        /// the server's "?" throws and makes the unreadable case.
        /// </summary>
        public override void UnPack(string json) =>
            Text = json.StartsWith('"') ? json.Trim('"') : throw new FormatException("That is no greeting.");
    }

    private sealed class Server : IDisposable
    {
        private readonly HttpListener _listener = new();

        public Server()
        {
            // The first port depends on the process, so that test runs side by side seldom meet:
            // process 12345 begins at 22345. A port that cannot be opened leads on to the next.
            for (var port = 20_000 + Environment.ProcessId % 10_000; ; port++)
            {
                Address = $"http://127.0.0.1:{port}";
                // Removes the address of the failed attempt, which would otherwise be opened along
                // with the new one.
                _listener.Prefixes.Clear();
                _listener.Prefixes.Add(Address + "/");
                try { _listener.Start(); }
                catch (HttpListenerException) { continue; }
                break;
            }
            // Runs on beside the test without being awaited. Closing the listener makes the
            // pending wait throw, and Serve takes that as its end.
            _ = Serve();
        }

        public string Address { get; }

        /// <summary>What came behind the question marks.</summary>
        public ConcurrentBag<NameValueCollection> Queries { get; } = [];

        public void Dispose() => _listener.Close();

        private async Task Serve()
        {
            while (_listener.IsListening)
            {
                HttpListenerContext context;
                try { context = await _listener.GetContextAsync(); }
                catch (Exception exception) when (exception is HttpListenerException or ObjectDisposedException) { return; }
                // Recorded before the response goes out, so whoever has the reply will find its
                // query here.
                Queries.Add(context.Request.QueryString);
                var path = context.Request.Url!.AbsolutePath;
                context.Response.StatusCode = path switch { "/missing" => 404, "/round" => 302, _ => 200 };
                if (path == "/round")
                    context.Response.RedirectLocation = path;
                context.Response.Close(Encoding.UTF8.GetBytes(path == "/good" ? "\"hello\"" : "?"), willBlock: true);
            }
        }
    }
}
