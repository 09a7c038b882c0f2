/*
 * Plays the whole game from its start through title, login, city and fights, and checks what a
 * player would notice or what would pile up over time. Start brings the game up, WaitFor lets it
 * go on until a condition holds, and RunFrame and Run move it by frames. The leak tests compare
 * Count, taken at rest after some rounds, with Count at the end, while RunAnHour watches managed
 * memory. Broken content and a dead server are played by proxies that stand before the packed
 * catalog and change single calls.
 */
using System.Reflection;
using Engine.Canvas;
using Engine.Content;
using Engine.Input;
using Engine.Machine;
using Engine.Memory;
using Engine.Objects;
using Engine.Sound;
using Framework.App;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Game.Data;
using Game.Screens;
using Game.Start;
using Orvek.UIControls;
using Tests.Shared;

namespace Game.Tests;

public sealed class JourneyTests : Journey
{
    [Fact]
    public void A_logout_at_any_moment_leads_back_to_the_title_and_leaves_nothing_behind()
    {
        Start();
        var before = (0, 0, 0);
        // Twenty rounds, with the logout 0, 2, 4 and so on up to 38 frames after the login, so
        // that it falls into different stages of loading the city.
        for (var frames = 0; frames < 40; frames += 2)
        {
            WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel) && !IsOpen(UIDefines.CombatLoading));
            // Measured in the third round, when two logins and logouts have already made what is
            // made only once.
            if (frames == 4)
                before = CountAtRest();
            Login();
            WaitFor("the login", () => PlayerDataManger.Instance.IsLogin);
            for (var frame = 0; frame < frames; frame++)
                RunFrame();
            UIEventSystemExtend.Broadcast(ChannelLoginManager.Logout);
        }
        // What was being loaded goes when it has come.
        WaitFor($"as little as {before}", () => Count() == before);
    }

    [Fact]
    public void Whoever_goes_to_fights_and_back_leaves_nothing_behind()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Login();
        var before = (0, 0, 0);
        // Two rounds warm up, the third takes the measure, and the fights from there on must not
        // add to it.
        for (var round = 0; round < 6; round++)
        {
            WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
            if (round == 2)
                before = CountAtRest();
            // Looked up anew in each round, since going to a fight and back changes the scene.
            var levels = SceneManager.Instance!.FocusScene!.FindComponent<LevelDataManger>(true)!;
            levels.OpenLevel(LevelDataManger.FirstLevel);
            WaitFor("the fight", () => IsOpen(UIDefines.MainCombatUI) && !IsOpen(UIDefines.CombatLoading));
            levels.OpenCity();
        }
        // Count runs a frame itself, so the game goes on while this waits for the last fight to be
        // gone.
        WaitFor($"as little as {before}", () => Count() == before);
    }

    /// <summary>What is won in the very frame of the logout counts, too.</summary>
    [Fact]
    public void Each_user_keeps_their_own_items()
    {
        const int coin = 4001;
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        // Each visit adds 5 coins. Anna leaves with 5, Boris must still begin with 0, and on their
        // second visits both find their own 5. Items shared between users would show in the second
        // row, lost ones in the third.
        foreach (var (user, before) in new[] { ("anna", 0), ("boris", 0), ("anna", 5), ("boris", 5) })
        {
            Login(user);
            WaitFor("the city", IsInCity);
            var items = SceneManager.Instance!.FocusScene!.FindComponent<ItemDataManager>(true)!;
            Assert.Equal(before, items.GetItemNum(coin));
            // No frame may run between the gain and the logout, as this is the moment being
            // tested.
            items.AddItem(coin, 5, true);
            UIEventSystemExtend.Broadcast(ChannelLoginManager.Logout);
            WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel) && !IsOpen(UIDefines.CombatLoading));
        }
    }

    [Fact]
    public void A_new_player_begins_with_a_fight()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        var music = FindMusic();
        // Not the Login helper of the other tests, which leads to the city: this player is new and
        // gets a fight first.
        ChannelLogin.Instance.Login();
        WaitFor("the fight's place", () => SceneManager.Instance?.FocusScene?.Name == "Combat");
        // It goes on until the next place has its own.
        Assert.NotNull(AudioManager.Instance!.Find(music));
        WaitFor("the fight", () => SceneManager.Instance?.FocusScene?.GetComponent<MapNode>() is { runner.Started: true });
        // Asked for again, as the fight has music of its own by now.
        music = FindMusic();
        var levels = SceneManager.Instance!.FocusScene!.Require<LevelDataManger>();
        levels.OpenCity();
        Assert.NotNull(AudioManager.Instance!.Find(music));
        WaitFor("the city", IsInCity);
        Assert.Empty(Errors);

        // Asked for again, the same piece plays on.
        static int FindMusic()
        {
            // With restart off, PlayBGM gives back the number of the piece already playing instead
            // of beginning it anew, and Find looks it up by that number.
            var pieces = SceneManager.Instance!.FocusScene!.FindComponent<BackgroundMusicManager>(true)!.data.Musics;
            return AudioManager.Instance!.PlayBGM(pieces[0].Asset.Guid, 1, 0, loop: true, restart: false, 0);
        }
    }

    [Fact]
    public void What_waits_in_pools_goes_when_the_memory_runs_low()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        var pool = new Pool();
        ReleaseRegestry.Instance.Register(pool);
        // The notice is raised for one frame and taken back, so that it doesn't last into later
        // frames.
        Device.NoticeMemory(true);
        RunFrame();
        Device.NoticeMemory(false);
        // Taken out before the checks, so that a failing one doesn't leave the pool registered.
        ReleaseRegestry.Instance.UnRegister(pool);
        Assert.True(pool.IsEmpty);
        // The game reports low memory as an error itself, so this one line is expected and no
        // other.
        Assert.Equal(["Low Memory!!!"], Errors);
    }

    [Fact]
    public void An_hour_leaves_memory_where_it_was()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        // Once at the title and once in the city, as different things run in each.
        RunAnHour();
        Login();
        WaitFor("the city", IsInCity);
        RunAnHour();
        Assert.Empty(Errors);
    }

    [Fact]
    public void Looking_at_the_city_allocates_nothing()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Login();
        WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
        // Now and then something begins, such as the next piece of music.
        Assert.Equal(0, Enumerable.Range(0, 10).Min(_ => Garbage.Of(() => Run(60))));
    }

    [Fact]
    public void Two_fingers_bring_the_city_closer_as_far_as_it_goes()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Login();
        WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
        WaitForView();
        var far = CameraManager.Instance!.Position;
        // More gestures than the way needs, so that the camera is stopped by its limit and not by
        // the end of the movement.
        for (var gesture = 0; gesture < 10; gesture++)
        {
            InputQueue.PutFinger(1, new(900, 540));
            InputQueue.PutFinger(2, new(1020, 540));
            // The fingers begin 120 pixels apart and each goes 40 outwards per frame. At the last
            // step they are at 140 and 1780, so 1640 apart.
            for (var pixels = 0; pixels < 800; pixels += 40)
            {
                InputQueue.MoveFinger(1, new(900 - pixels, 540));
                InputQueue.MoveFinger(2, new(1020 + pixels, 540));
                RunFrame();
            }
            InputQueue.LiftFinger(1);
            InputQueue.LiftFinger(2);
            // The lifting needs its own frame, or the next gesture would join on to this one.
            RunFrame();
        }
        // The whole way from the first view to the nearest one.
        Assert.Equal(42, float3.Distance(far, CameraManager.Instance.Position), 0.1f);
    }

    [Fact]
    public void The_loading_screen_covers_every_change_of_scenes()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        // Twice, since the second time the screen has been shown and closed before.
        for (var round = 0; round < 2; round++)
        {
            Login();
            WaitFor("the loading screen", () => IsOpen(UIDefines.CombatLoading));
            var bars = new List<Label>();
            UiRoot.Instance!.GameObject.GetComponentsInChildren(bars);
            // The label with the percentage stands for the screen: it must exist exactly once.
            var percent = bars.Single(label => label.Text.EndsWith('%'));
            // An open screen may still be transparent. The nearest CanvasGroup above the label has
            // to be fully opaque; without one nothing fades it, which counts as 1.
            Assert.Equal(1, percent.GameObject.GetComponentInParent<CanvasGroup>()?.Alpha ?? 1);
            WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
            UIEventSystemExtend.Broadcast(ChannelLoginManager.Logout);
            WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel) && !IsOpen(UIDefines.CombatLoading));
        }
    }

    [Fact]
    public void The_loading_screen_stays_until_the_last_change_is_over()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        // Each new change begins one frame after the last one finished, when the screen may still
        // be on its way out. The end of the earlier change must not close it under the later one.
        for (var change = 0; change < 3; change++)
        {
            UIHelper.Show(AppNode.Instance, UIDefines.CombatLoading);
            // Long enough for a closing left over from the change before to show itself.
            for (var frame = 0; frame < 60; frame++)
            {
                Assert.True(IsOpen(UIDefines.CombatLoading));
                RunFrame();
            }
            CombatLoading.Finish();
            RunFrame();
        }
        WaitFor("its end", () => !IsOpen(UIDefines.CombatLoading));
    }

    [Fact]
    public void The_loading_screen_doesnt_stay_if_it_comes_later_than_the_new_scene()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        UIHelper.Show(AppNode.Instance, UIDefines.CombatLoading);
        WaitFor("the loading screen", () => IsOpen(UIDefines.CombatLoading));
        // Plays the late arrival by hand: the screen is ended and its parameter cleared, the
        // change finishes while it is away, and only then does it start. Nobody calls Finish
        // again, so it has to find out on starting that there is nothing left to cover.
        var screen = City.Screen<CombatLoadingView>(UIDefines.CombatLoading);
        screen.OnEnd();
        screen.Parameter = null;
        CombatLoading.Finish();
        screen.OnStart();
        WaitFor("its end", () => !IsOpen(UIDefines.CombatLoading));
    }

    [Fact]
    public void Fingers_zoom_as_far_on_a_slow_machine_as_on_a_fast_one()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Login();
        WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
        WaitForView();
        var before = CameraManager.Instance!.Position;
        InputQueue.PutFinger(1, new(900, 540));
        InputQueue.PutFinger(2, new(1020, 540));
        RunFrame();
        // From 120 to 200 pixels apart, and later back to 120. The same way out and in must end
        // where it began.
        InputQueue.MoveFinger(2, new(1100, 540));
        RunFrame();
        // Makes sure that the fingers moved the camera at all, without which the last check would
        // prove nothing.
        Assert.True(float3.Distance(before, CameraManager.Instance.Position) > 10);
        InputQueue.MoveFinger(2, new(1020, 540));
        // The clock goes on at each look at it, so five looks make the next frame a long one. If
        // the zoom depended on the length of a frame, the way back would differ from the way out.
        for (var look = 0; look < 5; look++)
            _ = Clock.Seconds;
        RunFrame();
        InputQueue.LiftFinger(1);
        InputQueue.LiftFinger(2);
        RunFrame();
        Assert.Equal(0, float3.Distance(before, CameraManager.Instance.Position), 0.01f);
    }

    [Fact]
    public void A_function_is_named_on_its_button_and_a_long_question_lies_above_the_answers()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        // Thirteen characters twenty times, 260 in all, enough to fill many lines.
        var question = string.Concat(Enumerable.Repeat("升级期间不能开始新的研究。", 20));
        CommonConfirmWithFunctionPanelView.OpenConfirmPanelView(SceneManager.Instance!.FocusScene!, question, null, null, "加速", null);
        WaitFor("the question", () => IsOpen(UIDefines.CommonConfirmWithFunctionPanel));
        RunFrame();
        var labels = new List<Label>();
        UiRoot.Instance!.GameObject.GetComponentsInChildren(labels);
        var (text, function) = (labels.Single(label => label.Text == question), labels.Single(label => label.Text == "加速"));
        // World Y grows upwards, so the lower edge of the question must lie above the upper edge
        // of the button's label.
        Assert.True(Low(text) > High(function));

        // The rectangle is in the label's own space. Only in world space can labels with different
        // parents be compared.
        static float Low(Label label) => label.RectTransform.ToWorld(new(0, label.RectTransform.Rect.Min.Y, 0)).Y;
        static float High(Label label) => label.RectTransform.ToWorld(new(0, label.RectTransform.Rect.Max.Y, 0)).Y;
    }

    [Fact]
    public void A_question_calls_what_was_answered_and_nothing_else()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        var scene = SceneManager.Instance!.FocusScene!;
        // The closing cross counts as a cancel, whereas a touch on the dark background closes the
        // question without calling anything.
        foreach (var (button, expected) in new[] { ("OK", "ok"), ("Cancel", "cancel"), ("CloseBtn", "cancel"), ("BlackBg", "") })
        {
            // The callbacks append, so one called twice gives "okok" and both give "okcancel".
            var answer = "";
            CommonConfirmPanelView.OpenConfirmPanelView(scene, "移动？", () => answer += "ok", () => answer += "cancel");
            WaitFor("the question", () => IsOpen(UIDefines.CommonConfirmPanel));
            Run(30);
            SceneManager.Instance.FocusScene!.UI!.HasName(UIDefines.CommonConfirmPanel.Name, out var question);
            var area = ((UiElement)question!.View!.FindUiele(button)!).Element!.RectTransform;
            // The background is touched one unit inside its corner, because the window lies over
            // its middle.
            InputQueue.PutFinger(1, ScreenSpace.ToScreen(area, button == "BlackBg" ? area.Rect.Min + new float2(1) : area.Rect.Center));
            InputQueue.LiftFinger(1);
            // Touch and lift are queued together; two frames go by before the result is looked at.
            RunFrame();
            RunFrame();
            Assert.Equal(expected, answer);
            Assert.False(IsOpen(UIDefines.CommonConfirmPanel));
        }
        // One that comes while another is open, or is still being loaded, waits for its answer. The open one isn't asked again.
        var answers = new List<string>();
        // The second question has the text of the first and is dropped, the third waits. So three
        // are asked and two are answered, in the order they came.
        foreach (var text in new[] { "升级？", "升级？", "修复？" })
            CommonConfirmPanelView.OpenConfirmPanelView(scene, text, () => answers.Add(text), null);
        for (var left = 2; left > 0; left--)
        {
            WaitFor("the question", () => IsOpen(UIDefines.CommonConfirmPanel));
            // The handler is called directly here, as the way of a touch has been tested above.
            SceneManager.Instance.FocusScene!.UI!.HasName(UIDefines.CommonConfirmPanel.Name, out var open);
            ((CommonConfirmPanelView)open!.VM!).OnClicked("OK");
        }
        Assert.Equal(["升级？", "修复？"], answers);
        Assert.False(IsOpen(UIDefines.CommonConfirmPanel));
        // One that is asked wrongly is none, and not the last one again.
        UIHelper.Show(scene, UIDefines.CommonConfirmPanel);
        Assert.False(IsOpen(UIDefines.CommonConfirmPanel));
    }

    [Fact]
    public void A_dead_update_server_keeps_nobody_out()
    {
        // The server's failure may cost one line among the errors, but not the title.
        Start(DispatchProxy.Create<IAssetCatalog, DeadServer>());
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Assert.Contains("The server is dead.", Assert.Single(Errors));
    }

    [Fact]
    public void The_player_is_told_when_the_first_screen_can_not_be_loaded()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        // Creating a key registers it under its name, so the object itself isn't needed. RemoveKey
        // below takes it out again for later tests.
        _ = new UIKey("Nowhere", new UiBusinessWrapper<AgeTipsPanelView>(), EnumUiType.Newpage);
        _ = new UIKey("Broken", new UiBusinessWrapper<BrokenScreen>(), EnumUiType.Newpage);
        // Three ways to fail: a key without content to load, a screen whose constructor throws,
        // and a name without a key. They must end in the same message.
        foreach (var screen in new[] { "Nowhere", "Broken", "Unknown" })
        {
            // Otherwise the message of the round before would satisfy the wait.
            Errors.Clear();
            SceneManager.Instance!.FocusScene!.AddComponent(new StartStartUIWrapper { UI = screen }.Create());
            WaitFor("the message", () => Errors.Contains("游戏内容已损坏，请重新安装。"));
            UIKey.RemoveKey(screen);
        }
    }

    [Theory]
    [InlineData("CityMainUI")]
    [InlineData("MainCombatUI")]
    public void The_player_is_told_when_the_city_or_a_fight_has_lost_its_screen(string screen)
    {
        // Create makes a type derived from DamagedContent that also implements the catalog, which
        // is why the result can be cast back to name the lost asset. This must happen before Start
        // begins to load.
        var catalog = DispatchProxy.Create<IAssetCatalog, DamagedContent>();
        ((DamagedContent)catalog).Lost = screen;
        Start(catalog);
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel) && !IsOpen(UIDefines.CombatLoading));
        Login();
        // Without the city's screen the login already ends in the message, so the city can't be
        // waited for. The fight's screen is missed only once a level is opened.
        if (screen != UIDefines.CityMainUI.Name)
        {
            WaitFor("the city", IsInCity);
            var levels = SceneManager.Instance!.FocusScene!.FindComponent<LevelDataManger>(true)!;
            levels.OpenLevel(LevelDataManger.FirstLevel);
        }
        WaitFor("the message", () => Errors.Contains("游戏内容已损坏，请重新安装。"));
    }

    /// <summary>The view of the city first comes near by itself.</summary>
    private static void WaitForView() => Run(300);

    /// <summary>What is made once, or lies in a pool for some time, comes and goes. Only a leak grows in each quarter of an hour.</summary>
    private void RunAnHour()
    {
        // The clock goes on at each look at it, so that there are some fifteen frames in a second.
        const int quarter = 15 * 60 * 15;
        // Music would begin new pieces now and then and blur the sizes.
        SceneManager.Instance!.FocusScene!.FindComponent<BackgroundMusicManager>(true)!.SetSilent(true);
        Mute();
        // Four quarters of 15 * 60 * 15 = 13500 frames.
        var sizes = new long[4];
        for (var i = 0; i < sizes.Length; i++)
        {
            Run(quarter);
            // True collects the garbage first, so only what is still held is counted.
            sizes[i] = GC.GetTotalMemory(true);
        }
        // Four sizes give three differences, and the middle one is judged. Sizes of 100, 180, 185
        // and 190 thousand grow by 80, 5 and 5, sorted 5, 5, 80: the single jump is forgiven. A
        // leak of 50 thousand in each quarter isn't.
        var growth = sizes.Skip(1).Zip(sizes, (after, before) => after - before).Order().ToArray();
        Assert.True(growth[1] < 40_000, $"The memory grows in each quarter: {string.Join(", ", sizes)}.");
    }

    /// <summary>The title may be there before the last window of the city has gone.</summary>
    private static (int Scenes, int Objects, int Blocks) CountAtRest()
    {
        Run(60);
        return Count();
    }

    /// <summary>
    /// Counts with empty pools. Sources of sound are left out: as many wait for their next one as have played at once.
    /// </summary>
    private static (int Scenes, int Objects, int Blocks) Count()
    {
        // The pools are emptied first and a frame runs after that, so that what they let go is
        // gone before the counting.
        ReleaseRegestry.Instance.Release();
        RunFrame();
        return (Scenes.Loaded.Count,
            Scenes.Loaded.Sum(scene => scene.Roots.Where(root => root.GetComponent<AudioSource>() == null).Sum(Count)),
            NativeMemory.CountLive(AllocatorKind.Persistent));
    }

    /// <summary>
    /// The thing itself and whatever hangs below it: one with two childless children counts as 3.
    /// </summary>
    private static int Count(GameObject thing) =>
        1 + Enumerable.Range(0, thing.Transform.ChildCount).Sum(child => Count(thing.Transform.GetChild(child).GameObject));

    /// <summary>
    /// Only remembers that it was asked to release.
    /// </summary>
    private sealed class Pool : IRelease
    {
        public bool IsEmpty { get; private set; }

        public void Release() => IsEmpty = true;
    }

    /// <summary>
    /// Fails while being created, before any of its content is shown.
    /// </summary>
    private sealed class BrokenScreen : AbstractUiBusiness
    {
        public BrokenScreen() => throw new InvalidOperationException("a crack");
    }

    /// <summary>The packed content without one of its assets.</summary>
    public class DamagedContent : DispatchProxy
    {
        private readonly LocalCatalog _catalog = OpenCatalog();

        /// <summary>
        /// Never null: a call whose first argument isn't a string would then match it, and so would
        /// one without arguments.
        /// </summary>
        public string Lost { get; set; } = "";

        protected override object? Invoke(MethodInfo? method, object?[]? arguments)
        {
            // Only the name is exchanged. The real catalog then fails in its own way to find
            // "nowhere", just as it would with a missing asset.
            if (arguments?.FirstOrDefault() as string == Lost)
                arguments[0] = "nowhere";
            return method!.Invoke(_catalog, arguments);
        }
    }

    /// <summary>The packed content, and an update that can't be had.</summary>
    public class DeadServer : DispatchProxy
    {
        private readonly LocalCatalog _catalog = OpenCatalog();

        /// <summary>
        /// A size above zero makes the game believe that there is something to fetch, and the
        /// download then fails. Other calls go to the packed content, so the game can still start
        /// from what it has.
        /// </summary>
        protected override object? Invoke(MethodInfo? method, object?[]? arguments) => method!.Name switch
        {
            nameof(IAssetCatalog.GetDownloadSize) => Answer<long>(size => size.Succeed(1000)),
            nameof(IAssetCatalog.Download) => Answer<object>(download => download.Fail(new IOException("The server is dead."))),
            _ => method.Invoke(_catalog, arguments),
        };

        /// <summary>
        /// The handle is returned unanswered, and the frame loop completes it later, as a real
        /// server would. The caller has time to attach itself before the answer comes.
        /// </summary>
        private static AssetHandle<T> Answer<T>(Action<AssetHandle<T>> answer)
        {
            var handle = new AssetHandle<T>();
            FrameLoop.Post(() => answer(handle));
            return handle;
        }
    }
}
