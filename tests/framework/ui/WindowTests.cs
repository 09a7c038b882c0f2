/*
 * Drives screens through UIHelper on a UiStage and checks which of them are open, visible, reused
 * and on top after other screens come and go. TestScreen reports its moments to the static hook
 * Told, which the constructor fills so that they land in _told as words like "Tip-start2": name,
 * moment, argument. Read joins those words and empties the list, so an expected string covers just
 * what happened since the Read before it. A few tests put their own function into Told, and then
 * _told holds what that one writes, or nothing.
 */
using Engine.Canvas;
using Framework.App;
using Framework.Ui;

namespace Framework.Tests.Ui;

public sealed class WindowTests : IDisposable
{
    private readonly UiStage _stage = new();
    private readonly List<string> _told = [];

    /// <summary>
    /// The hook is static while xunit makes a new instance of this class for each test case, so
    /// each case hooks up its own list. A screen opened without an argument has a null Parameter,
    /// which adds nothing to the text: "Shop-init".
    /// </summary>
    public WindowTests() => TestScreen.Told = (screen, moment) => _told.Add($"{screen.Name}-{moment}{screen.Parameter}");

    public void Dispose()
    {
        // Unhooked before the stage goes, so screens that end during its disposal no longer write
        // into this test's list.
        TestScreen.Told = null;
        _stage.Dispose();
    }

    [Fact]
    public void Pages_cover_each_other_and_come_back()
    {
        var (home, shop, tip) = (Declare("Home", EnumUiType.Newpage),
            Declare("Shop", EnumUiType.Newpage), Declare("Tip", EnumUiType.Normal));
        var first = Show(home, 1)!;
        var onFirst = Show(tip, 2)!;
        Assert.Equal("Home-init1 Home-start1 Tip-init2 Tip-start2", Read());
        // Asking for a screen that is already open on the top page gives the same handle and a
        // refresh with the new argument, neither a second init nor a start.
        Assert.Same(onFirst, Show(tip, 3));
        Assert.Equal("Tip-refresh3", Read());

        // A new page first ends the covered page and then the screen on it, each with its latest
        // argument: Tip was refreshed with 3, so it is Tip-end3 and not Tip-end2.
        var second = Show(shop)!;
        Assert.Equal("Home-end1 Tip-end3 Shop-init Shop-start", Read());
        Assert.False(IsShow(home));
        Assert.True(IsShow(shop));
        Assert.False(IsShow(tip));
        // The Tip of before belongs to the covered Home, so the one asked for over Shop is another
        // instance and goes through its own init. Asking for Shop while it is the top page only
        // returns its handle and leaves nothing in the record.
        Assert.NotSame(onFirst, Show(tip, 4));
        Assert.Same(second, Show(shop));
        // Asking for a page further down goes back to it instead of opening it anew: what lies
        // above ends, Tip before Shop, and then Home and its own Tip start again without init.
        // They keep the arguments they had, 1 and 3, although this call passes none.
        Assert.Same(first, Show(home));
        Assert.Equal("Tip-init4 Tip-start4 Tip-end4 Shop-end Home-start1 Tip-start3", Read());

        // The second Close must change nothing: the record shows one end for each screen and the
        // journal stays empty. Here the screen on the page ends before the page, the reverse of
        // the order when a page is covered.
        first.Close();
        first.Close();
        Assert.Equal("Tip-end3 Home-end1", Read());
        Assert.Empty(_stage.Journal.Errors);
    }

    [Fact]
    public void A_closed_screen_is_reused_and_never_twice()
    {
        // With multi the same key may be open more than once at a time, which the two handles
        // further down rely on.
        var (home, tip) = (Declare("Home", EnumUiType.Newpage), Declare("Tip", EnumUiType.Normal, multi: true));
        Show(home);
        var closed = Show(tip, 1)!;
        Show(Declare("Shop", EnumUiType.Newpage));
        // Its page is covered: that is reported, and it goes all the same.
        closed.Close();
        Assert.Contains("is not exist in top page Shop", _stage.Journal.ReadError());
        closed.Close();
        // Takes Shop away so that Home is the top page again; the Read behind it drops the moments
        // recorded so far.
        _stage.Window.Pop();
        Read();

        // The first request takes the closed instance, so it has a start but no init. That
        // instance is then in use, so the second request has to make a new one, with init and
        // start.
        var (one, two) = (Show(tip, 2)!, Show(tip, 3)!);
        Assert.Same(closed, one);
        Assert.NotSame(one, two);
        Assert.Equal("Tip-start2 Tip-init3 Tip-start3", Read());
        // Hide goes by key and not by handle, so it ends both open instances, the later one first.
        UIHelper.Hide(_stage.Focus, tip);
        Assert.Equal("Tip-end3 Tip-end2", Read());
    }

    [Fact]
    public void A_screen_that_fades_out_is_gone_as_soon_as_it_is_covered()
    {
        var home = Show(Declare("Home", EnumUiType.Newpage))!;
        var (shop, tip) = (Show(DeclareFading("Shop", EnumUiType.Newpage))!, DeclareFading("Tip", EnumUiType.Normal));
        // Close(true) lets the view fade out, so one frame later the screen is closing but still
        // visible.
        shop.Close(true);
        _stage.Run();
        Assert.True(shop.Visible);
        // Covering cuts the fade short: Shop is invisible at once, without waiting for the frames
        // its fade would still need.
        var next = Show(Declare("Next", EnumUiType.Newpage))!;
        Assert.False(home.Visible);
        Assert.False(shop.Visible);
        Assert.True(next.Visible);

        var onNext = Show(tip)!;
        var last = Show(Declare("Last", EnumUiType.Newpage))!;
        // This one is told to fade while its page is already covered. When Last closes, Next comes
        // back without it.
        onNext.Close(true);
        last.Close();
        Assert.True(next.Visible);
        Assert.False(onNext.Visible);
        // Home and not Shop appears under Next, so a page that was closed with a fade has left the
        // stack even if the fade never ran to its end.
        next.Close();
        Assert.True(home.Visible);
    }

    [Theory]
    [InlineData(EnumUiType.Normal)]
    [InlineData(EnumUiType.Newpage)]
    [InlineData(EnumUiType.Independent)]
    [InlineData(EnumUiType.Popup)]
    public void A_screen_that_is_asked_for_while_it_fades_out_stays(EnumUiType type)
    {
        var tip = DeclareFading("Tip", type);
        Show(tip, 1)!.Close(true);
        _stage.Run();
        var again = Show(tip, 2)!;
        // Long enough for the first fade to be over: the touch test below finds its screen gone
        // after 2 and 70. A fade that went on after the second Show would hide the reopened screen
        // within this time. The record has no second init, so it is the fading instance that
        // starts again.
        _stage.Run(90);
        Assert.True(again.Visible);
        Assert.Equal("Tip-init1 Tip-start1 Tip-end1 Tip-start2", Read());
    }

    [Fact]
    public void A_screen_that_fades_out_takes_touches_and_does_nothing_more()
    {
        var clicks = 0;
        // Lies under everything and adds 100, so a click that falls through the fading screen
        // can't be mistaken for one on its button.
        UiStage.Place<TouchArea>(_stage.Root.RootMount.GameObject, 0, 0, 1920,
            1080).GameObject.AddComponent<Button>().Clicked.Add(_ => clicks += 100);
        var confirm = DeclareFading("Confirm", EnumUiType.Normal);
        var screen = (UiNode)Show(confirm)!;
        // Covers 200 by 100 from the corner, so the clicks at (100, 50) hit its middle. The first
        // of them counts 1 and starts the fade.
        UiStage.Place<TouchArea>(screen.View!.Root!, 0, 0, 200, 100).GameObject.AddComponent<Button>().Clicked.Add(_ =>
        {
            clicks++;
            screen.Close(true);
        });
        // Each round clicks twice but may count once: 1 after the first opening, 2 after the
        // second. A second click that still reached the button would give 2 in the first round,
        // one that reached the area below 101. The second round shows that the reopened instance
        // takes clicks again.
        for (var opening = 1; opening < 3; opening++)
        {
            Assert.Same(screen, Show(confirm));
            _stage.Run(2);
            _stage.Click(100, 50);
            _stage.Click(100, 50);
            Assert.Equal(opening, clicks);
            Assert.True(screen.Visible);
            _stage.Run(70);
            Assert.False(screen.Visible);
        }
    }

    [Fact]
    public void Popups_wait_for_each_other()
    {
        var (award, level) = (Declare("Award", EnumUiType.Popup), Declare("Level", EnumUiType.Popup));
        var first = Show(award, 1)!;
        // Null means that the popup waits in line, not that it is lost. The same holds for Award
        // with 3, which queues behind Level although Award itself is the popup that is open.
        Assert.Null(Show(level, 2));
        Assert.Null(Show(award, 3));
        Read();
        // Closing lets the next one in line start within the same call. When Level is hidden,
        // Award comes back with the queued 3 and without init, as its instance is reused.
        first.Close();
        Assert.Equal("Award-end1 Level-init2 Level-start2", Read());
        UIHelper.Hide(_stage.Focus, level);
        Assert.Equal("Level-end2 Award-start3", Read());
        // The old handle closes the second opening too, because it is the same instance. With
        // nobody left in line, Level then opens at once and gives a handle instead of null.
        first.Close();
        Assert.False(IsShow(award));
        Assert.NotNull(Show(level, 4));
    }

    [Fact]
    public void A_popup_that_cant_open_makes_room_for_the_next()
    {
        var broken = _stage.Declare<BrokenScreen>("Broken", EnumUiType.Popup);
        var award = Declare("Award", EnumUiType.Popup);
        // With no popup open, the failure reaches the caller of Show. GetBaseException looks
        // through whatever wraps the exception of the constructor.
        Assert.Equal("broken", Assert.ThrowsAny<Exception>(() => Show(broken)).GetBaseException().Message);
        // Gets a handle and not null, so the popup that failed has not kept the place of the open
        // one.
        var shown = Show(award, 1)!;
        Assert.Null(Show(broken));
        Assert.Null(Show(award, 2));
        // Broken is next in line and fails again, but now inside somebody else's Close. So the
        // failure goes to the journal instead of being thrown, and the line moves on to Award with
        // 2.
        shown.Close();
        Assert.Contains("broken", _stage.Journal.ReadError());
        Assert.True(IsShow(award));
    }

    /// <summary>What it shows and does would still be that of its last opening.</summary>
    [Theory]
    [InlineData(EnumUiType.Normal)]
    [InlineData(EnumUiType.Newpage)]
    [InlineData(EnumUiType.Popup)]
    public void A_screen_that_fails_at_its_start_closes_again(EnumUiType type)
    {
        var (home, next) = (Show(Declare("Home", EnumUiType.Newpage))!, Declare("Next", type));
        var picky = Declare("Picky", type);
        // Takes the place of the recording function, so nothing is recorded in this test. Picky
        // fails only if it starts without an argument, which lets the first opening succeed and
        // the second, on the reused instance, fail.
        TestScreen.Told = (screen, moment) =>
        {
            if (moment == "start" && screen is { Name: "Picky", Parameter: null })
                throw new Exception("nothing to show");
        };
        var screen = Show(picky, 1)!;
        Assert.True(screen.Visible);
        screen.Close();
        // Doesn't throw: the failure at the start is written to the journal and the screen is
        // closed again. For a page this also means that Home, which it had covered, is back.
        Show(picky);
        Assert.False(screen.Visible);
        Assert.True(home.Visible);
        Assert.Contains("nothing to show", _stage.Journal.ReadError());
        Assert.True(Show(next)!.Visible);
        // The screen is closed already, so this must not touch the one that took its place, be it
        // the open popup or the top page.
        screen.Close();
        Assert.True(IsShow(next));
    }

    /// <summary>Nothing hides the scene between two pages; other screens may take their time.</summary>
    [Theory]
    [InlineData(EnumUiType.Newpage, true)]
    [InlineData(EnumUiType.Normal, false)]
    public void A_page_is_there_as_soon_as_it_hides_the_last_one(EnumUiType type, bool isThere)
    {
        Show(Declare("Home", EnumUiType.Newpage));
        var next = _stage.Declare<TestScreen>("Next" + type, type, hasView: false);
        // The view comes from a slow source, and no frame runs between Show and the check. A page
        // must therefore have its view by the time Show returns, while a Normal screen may still
        // be waiting for it.
        _stage.Catalog.Slow[next.Name] = () => UiStage.MakeView();
        Assert.Equal(isThere, Show(next)!.Visible);
    }

    [Theory]
    [InlineData(EnumUiType.Popup)]
    [InlineData(EnumUiType.Newpage)]
    public void A_screen_whose_view_is_damaged_stands_in_nobodys_way(EnumUiType type)
    {
        var (home, next) = (Show(Declare("Home", EnumUiType.Newpage))!, Declare("Next", type));
        var lost = _stage.Declare<TestScreen>("Lost" + type, type, hasView: false);
        Show(lost);
        // Null as the answer means that there is no view to be had. The page has to give way to
        // Home again, and the popup has to free its place, or Next below would wait in line and
        // Show would return null.
        _stage.Catalog.Answer(lost.Name, null);
        Assert.True(home.Visible);
        // The second request comes when the loss is already known, and it must not leave Home
        // covered either.
        Show(lost);
        Assert.True(home.Visible);
        Assert.True(Show(next)!.Visible);
        Assert.Contains(_stage.Journal.Errors, error => error.StartsWith($"The screen {lost} closes again", StringComparison.Ordinal));
    }

    [Fact]
    public void A_sub_screen_opens_in_the_screen_that_asks_for_it()
    {
        var (host, sub) = (Declare("Host", EnumUiType.Normal), Declare("Sub", EnumUiType.Subui, new UiLayer("Inner")));
        // Gives the host's view a mount called "Inner", the layer that Sub is declared for. A sub
        // screen is hung into the mount of that name in the view of the screen that opens it.
        _stage.Catalog.Provide("Host", () => UiStage.MakeView("Inner"));
        var screen = (UiNode)Show(host)!;
        var inner = (UiNode)UIHelper.Show(screen, sub)!;
        Assert.Same(screen, inner.Parent);
        Assert.Equal("Inner", inner.View!.Root!.Transform.Parent!.Name);
        Assert.True(UIHelper.IsShow(screen, sub));
        // Without a screen to open in, a sub screen gives null. If the screen is there but its
        // view has no mount of the wanted name, as with "Other", there is a handle, but it never
        // becomes visible.
        Assert.Null(UIHelper.Show(_stage.App, sub));
        Assert.False(UIHelper.Show(screen, Declare("Lost", EnumUiType.Subui, new UiLayer("Other")))!.Visible);
        inner.Close();
        Assert.False(UIHelper.IsShow(screen, sub));
    }

    /// <summary>Under a page nobody could close it, and no other popup would ever come.</summary>
    [Fact]
    public void A_popup_lies_over_every_page_that_opens_or_comes_back()
    {
        var home = Declare("Home", EnumUiType.Newpage);
        Show(home);
        Show(Declare("Tip", EnumUiType.Normal));
        var popup = Show(Declare("Award", EnumUiType.Popup))!;
        // Opened after the popup and yet put under it. Closing it brings back Home together with
        // Tip, and they too have to slip in below.
        var shop = Show(Declare("Shop", EnumUiType.Newpage))!;
        ShouldBeOnTop(popup);
        shop.Close();
        ShouldBeOnTop(popup);
        // Only pages go under a popup: a Normal screen opened later lies above it.
        ShouldBeOnTop(Show(Declare("Detail", EnumUiType.Normal))!);
    }

    /// <summary>Who can't touch the talk under a fight's page never gets on.</summary>
    [Fact]
    public void What_was_opened_last_lies_on_top_however_late_the_others_are_loaded()
    {
        Show(_stage.Declare<TestScreen>("Fight", EnumUiType.Newpage, hasView: false));
        Show(_stage.Declare<TestScreen>("Hint", EnumUiType.Normal, hasView: false));
        var talk = Show(Declare("Talk", EnumUiType.Normal))!;
        // The views arrive in the reverse order of the openings, Hint before Fight, and both after
        // Talk. Each must be sorted in by when its screen was opened, not put on top because it
        // came last.
        _stage.Catalog.Answer("Hint", UiStage.MakeView());
        ShouldBeOnTop(talk);
        _stage.Catalog.Answer("Fight", UiStage.MakeView());
        ShouldBeOnTop(talk);
    }

    [Fact]
    public void Global_screens_outlive_scenes()
    {
        var loading = Declare("Loading", EnumUiType.Independent, UiLayers.Loading, global: true);
        var tip = Declare("Tip", EnumUiType.Independent);
        Show(loading);
        Show(tip);
        Assert.Equal("Loading-init Loading-start Tip-init Tip-start", Read());
        // The result isn't awaited, so the checks rely on the old scene's screens being gone when
        // the call returns. Tip is ended and destroyed, while Loading, declared global, gets no
        // moment at all.
        SceneManager.Instance!.RunAsync("Combat");
        Assert.Equal("Tip-end Tip-destroy", Read());
        Assert.Same(_stage.Window, UIHelper.GetWindow(_stage.App, false));
        Assert.True(IsShow(loading));
    }

    /// <summary>A later one on the same mount covers the earlier, and higher layers cover both.</summary>
    [Fact]
    public void Screens_are_drawn_in_the_order_of_their_layers_and_openings()
    {
        var (back, front) = (Show(Declare("Back", EnumUiType.Independent)), Show(Declare("Front", EnumUiType.Independent)));
        var popup = Show(Declare("Over", EnumUiType.Independent, UiLayers.Popup));
        _stage.Run();
        int DepthOf(IUiHandle? handle) => ((UiNode)handle!).View!.Depth;
        // Two screens opened one after the other on the same mount are 20 apart. A higher layer
        // starts far above that, with the popup between 2000 and 3000, and the canvas must sort by
        // the same number as the view.
        Assert.Equal(20, DepthOf(front) - DepthOf(back));
        Assert.InRange(DepthOf(popup), 2000, 3000);
        Assert.Equal(DepthOf(popup), ((UiNode)popup!).View!.Root!.GetComponent<Engine.Canvas.UiCanvas>()!.SortingOrder);
    }

    [Fact]
    public void A_screen_that_is_closed_while_it_loads_looks_around_when_it_opens()
    {
        var late = _stage.Declare<TestScreen>("Slow", EnumUiType.Normal, hasView: false);
        // Records the scene that a screen finds above itself instead of its argument. A screen
        // that isn't hung into the tree at that moment would give "init:" with nothing behind the
        // colon.
        TestScreen.Told = (screen, moment) => _told.Add($"{moment}:{screen.Context.FindParent<SceneNode>(true)?.Name}");
        var handle = Show(late)!;
        handle.Close();
        // The view arrives for a screen that has been closed meanwhile: it is neither initialized
        // nor started, and both wait for the next Show.
        _stage.Catalog.Answer("Slow", UiStage.MakeView());
        Assert.Equal("", Read());
        Assert.Same(handle, Show(late));
        Assert.Equal("init:City start:City", Read());
    }

    [Fact]
    public void A_screen_that_is_asked_for_again_while_it_loads_starts_with_the_last_argument()
    {
        var late = _stage.Declare<TestScreen>("Late", EnumUiType.Normal, hasView: false);
        // The second request joins the loading that is under way and only replaces the argument.
        // As the screen hasn't started yet, there is no refresh: init and start both see 2.
        Assert.Same(Show(late, 1), Show(late, 2));
        _stage.Catalog.Answer("Late", UiStage.MakeView());
        Assert.Equal("Late-init2 Late-start2", Read());
    }

    private UIKey Declare(string name, EnumUiType type, UiLayer? layer = null, bool global = false, bool multi = false) =>
        _stage.Declare<TestScreen>(name, type, layer, global, multi);

    /// <summary>
    /// Declares the screen as usual and then gives its name a view that fades, so that Close(true)
    /// has something to play.
    /// </summary>
    private UIKey DeclareFading(string name, EnumUiType type)
    {
        var key = Declare(name, type);
        _stage.Catalog.Provide(name, () => UiStage.MakeFadingView());
        return key;
    }

    private IUiHandle? Show(UIKey key, object? argument = null) => UIHelper.Show(_stage.Focus, key, argument);

    private bool IsShow(UIKey key) => UIHelper.IsShow(_stage.Focus, key);

    /// <summary>
    /// Being on top takes two things that have to agree: the view is the last child of its mount,
    /// and no element there has a greater depth. One frame runs first, so that the check sees the
    /// order as it is after an update.
    /// </summary>
    private void ShouldBeOnTop(IUiHandle screen)
    {
        _stage.Run();
        var view = ((UiNode)screen).View!;
        var mount = (UiMount)view.Mounted!;
        Assert.Same(mount.Transform.GetChild(mount.Transform.ChildCount - 1), view.Root!.Transform);
        Assert.Equal(mount.DepthElements.Max(element => element.Depth), view.Depth);
    }

    /// <summary>
    /// Empties the list as it reads, so a call whose result is dropped serves to skip what came
    /// before. Gives "" if nothing was told.
    /// </summary>
    private string Read()
    {
        var text = string.Join(" ", _told);
        _told.Clear();
        return text;
    }

    /// <summary>
    /// Fails in its constructor, before there is any instance to init or start; a failure at the
    /// start is a case of its own above.
    /// </summary>
    private sealed class BrokenScreen : AbstractUiBusiness
    {
        public BrokenScreen() => throw new Exception("broken");
    }
}
