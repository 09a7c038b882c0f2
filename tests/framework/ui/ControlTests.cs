/*
 * Checks the controls built on the canvas: tab strips, fixed maps, floating messages, combos,
 * health bars, layouts, the registry of unique objects and the collecting of texts. Each test
 * places its controls on a UiStage, clicks or runs frames, and compares the outcome. Where
 * callbacks matter they add short words to the told list, which Read joins and empties, so each
 * Read shows only what happened since the one before. Strips come from MakeStrip, either on the
 * stage's root or inside a view that has yet to be shown.
 */
using System.Collections;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Orvek.UIControls;

namespace Framework.Tests.Ui;

public sealed class ControlTests : IDisposable
{
    private readonly UiStage _stage = new();
    private readonly List<string> _told = [];

    public void Dispose() => _stage.Dispose();

    [Theory]
    [InlineData(false, "0 0 1 2", "(0, a) (1, b)", 1)]
    [InlineData(true, "0 0 1 1", "(0, a) (-1, ) (1, b) (-1, )", -1)]
    public void A_strip_tells_which_tab_is_chosen(bool canNonSelect, string clicks, string told, int chosen)
    {
        var tab = MakeStrip();
        tab.CanNonSelect = canNonSelect;
        tab.OnValueChanged.Add(change => _told.Add(change.ToString()));
        // Tabs are 100 wide, so a click on tab 1 lands at its middle, x = 150. A second click on
        // the chosen tab tells nothing, unless none may be chosen: then it clears the choice, told
        // as (-1, ). Tab 2 isn't interactable and ignores its click.
        foreach (var click in clicks.Split(' '))
            _stage.Click(int.Parse(click) * 100 + 50, 50);
        Assert.Equal(told, Read());
        Assert.Equal(chosen, tab.SelectedIndex);
        Assert.Equal(chosen < 0 ? "" : "b", tab.SelectedKey);

        // A hidden one leaves its place to its neighbour.
        var hidden = UiStage.Place<UiTabItem>(tab.GameObject, 100, 0, 100, 100);
        hidden.GameObject.SetActive(false);
        // The strip's ground is child 0, so this puts the hidden item ahead of the first tab,
        // where counting it would shift every index by one.
        hidden.Transform.SiblingIndex = 1;
        tab.SelectedIndex = 0;
        _stage.Click(150, 50);
        Assert.Equal("b", tab.SelectedKey);
        Lifetime.DestroyNow(hidden.GameObject);

        // No frame runs between this and the next lines, so an item marked for destruction must
        // already be left out: "b" is then 0 and "c" is 1. A tab that can't be clicked can still
        // be chosen by code.
        Lifetime.Destroy(tab.Transform.Find("UiTabItem")!.GameObject);
        tab.SelectedKey = "c";
        Assert.Equal(1, tab.SelectedIndex);
    }

    [Fact]
    public void Tabs_change_the_sub_screen_of_their_host()
    {
        _stage.Declare<TestScreen>("a", EnumUiType.Subui);
        _stage.Declare<TestScreen>("b", EnumUiType.Subui);
        var key = _stage.Declare<TestScreen>("Host", EnumUiType.Normal);
        var view = UiStage.MakeView("Inner");
        var component = view.GetComponent<UiViewComponent>()!;
        var strip = MakeStrip(view);
        strip.CanNonSelect = true;
        var manager = strip.GameObject.AddComponent<UiTabSubuiManager>();
        manager.tab = strip;
        manager.content = component.Mounts[0];
        // The manager joins the view's components before the view is provided, so the host has it
        // from its opening on.
        component.UiComponents.Add(manager);
        _stage.Catalog.Provide("Host", view);

        var host = (UiNode)UIHelper.Show(_stage.Focus, key)!;
        _stage.Run();
        // The second click on tab 1 clears the choice, as CanNonSelect is set, and has to close
        // "b" without opening another.
        foreach (var (click, shown) in new[] { (0, "a"), (1, "b"), (1, ""), (0, "a") })
        {
            _stage.Click(click * 100 + 50, 50);
            Assert.Equal(shown, Read());
        }

        // The next window to open it gets it without what the last one had opened in it.
        host.Close();
        Assert.Same(host, UIHelper.GetWindow(_stage.App, true)!.OpenUi("Host", EnumUiType.Normal, UiLayers.Normal, false, null));
        Assert.Equal("a", Read());

        // Names the sub-screens that are open and visible; two at once would give "a b" and fail,
        // so a change has to hide the one before.
        string Read() => string.Join(" ", new[] { "a", "b" }.Where(name => host.HasName(name, out var open) && open.Visible));
    }

    [Fact]
    public void A_fixed_map_refreshes_the_items_of_its_records()
    {
        var map = UiStage.Place<UiFixedMap>(_stage.Root.GameObject, 0, 0, 300, 100);
        UiStage.Fill(new GameObject("Ground", map.GameObject)).AddComponent<TouchArea>();
        map.GameObject.AddComponent<SpotProvider>();
        // The map's provider makes the Spots, so the list can only reach them through a static
        // property.
        Spot.Told = _told.Add;
        for (var i = 0; i < 3; i++)
            UiStage.Place<UiFixedMapitem>(map.GameObject, i * 100, 0, 100, 100).Key = "abc"[i].ToString();
        // Items are found by key before Initialize is called.
        map.ItemsDic["b"].Selectable = false;
        map.Initialize();
        map.OnSelected = (_, key) => _told.Add($"+{key}");
        map.OnClicked = (_, key) => _told.Add($"!{key}");

        // "z" has no item on the map and is passed over, here as well as in RefreshImmediate
        // below.
        map.Datacontext = new Hashtable { ["a"] = 1, ["z"] = 2 };
        _stage.Run(2);
        Assert.Equal("a1", Read());
        map.RefreshImmediate("b", 3);
        map.RefreshImmediate("z", 4);
        Assert.Equal("b3", Read());
        _stage.Click(50, 50);
        _stage.Click(150, 50);
        // A click is told before the selection it causes. "b" isn't selectable, so its click is
        // told but selects nothing.
        Assert.Equal("!a +a !b", Read());
        map.SelectAtKey("b");
        map.SelectAtKey(null);
        // Selecting "b" from code is refused in silence; null clears the selection and is told
        // with an empty key.
        Assert.Equal("+", Read());
        // An unknown key is an error here, unlike in a refresh.
        Assert.Throws<KeyNotFoundException>(() => map.SelectAtKey("z"));
    }

    [Fact]
    public void Floating_messages_use_their_items_again()
    {
        var queue = UiStage.Place<UiSuspendedPromptTextQueue>(_stage.Root.GameObject, 0, 0, 300, 100);
        queue.Template = UiStage.Place<UiSuspendedPromptTextItem>(queue.GameObject, 0, 0, 300, 50);
        // The item's text is looked up under this key, both when a message is set and in the
        // assertions below.
        queue.Template.elements.elements.Add(
            new(UiStage.Place<Label>(queue.Template.GameObject, 0, 0, 300, 50), null, "") { Key = "message" });
        queue.Template.GameObject.AddComponent<CanvasGroup>();
        var rise = queue.Template.GameObject.AddComponent<CanvasGroupAlphaChangeTween>();
        rise.AlphaSpeed = 3;
        rise.MoveSpeed = 60;
        // Only the copies made from the template are to be seen.
        queue.Template.GameObject.SetActive(false);

        for (var round = 0; round < 3; round++)
        {
            foreach (var message in "abc")
                queue.SetMessage(message.ToString());
            _stage.Run(31);
            // Child 0 is the template, so the items start at 1.
            var items = Enumerable.Range(1, queue.Transform.ChildCount - 1).Select(i => queue.Transform.GetChild(i)).ToList();
            // Still three after the second and third round, which proves that vanished items are
            // taken again instead of new ones being made.
            Assert.Equal(3, items.Count);
            // Sorted, since reused items need not hold the messages in the order of the children.
            Assert.Equal(["a", "b", "c"],
                items.Select(item => item.GetComponent<UiSuspendedPromptTextItem>()!.elements.Find<Label>("message")!.Text).Order());
            Assert.All(items, item => Assert.Equal(65, ((RectTransform)item).AnchoredPosition.Y, 2f));
            _stage.Run(120);
            Assert.All(items, item => Assert.False(item.GameObject.IsActive));
        }

        // The screen closes before a message has vanished, and opens again.
        queue.SetMessage("d");
        _stage.Run();
        // Closing cuts the rise short, so the item can't finish by itself; it has to be hidden by
        // the time the queue is active again.
        queue.GameObject.SetActive(false);
        queue.GameObject.SetActive(true);
        Assert.All(Enumerable.Range(1, 3), i => Assert.False(queue.Transform.GetChild(i).GameObject.IsActive));
    }

    [Theory]
    [InlineData(3, false, "")]
    [InlineData(5, true, "<sprite=05>")]
    [InlineData(12, true, "<sprite=11><sprite=12>")]
    [InlineData(2047, true, "<sprite=22><sprite=20><sprite=24><sprite=27>")]
    public void A_combo_is_written_in_the_digits_of_its_level(int number, bool shown, string text)
    {
        var combo = UiStage.Place<UiCombo>(_stage.Root.GameObject, 0, 0, 300, 100);
        // The highest threshold reached picks the set of digits: 12 reaches 10, which has index 1,
        // so its digits 1 and 2 become 11 and 12. 5 just reaches index 0 and gives 05. Below the
        // first threshold the combo is hidden and its text empty.
        combo.Levels = [5, 10, 20];
        combo.Text = UiStage.Place<Label>(combo.GameObject, 0, 0, 300, 100);
        combo.Number = number;
        Assert.Equal(shown, combo.GameObject.IsActive);
        Assert.Equal(text, combo.Text.Text);
    }

    [Fact]
    public void A_health_bar_loses_its_last_part_slowly()
    {
        var bar = UiStage.Place<UiHudBar>(_stage.Root.GameObject, 0, 0, 100, 10);
        (bar.bloodProgress, bar.bloodProgress2) =
            (UiStage.Place<Image>(bar.GameObject, 0, 0, 100, 10), UiStage.Place<Image>(bar.GameObject, 0, 0, 100, 10));
        bar.txtBlood = UiStage.Place<Label>(bar.GameObject, 0, 0, 100, 10);
        // A maximum of zero must not spoil the values that follow.
        bar.SetBlood(0, 0);
        bar.SetBlood(100, 100);
        bar.SetBlood(40, 100);
        _stage.Run(3, 0.1);
        Assert.Equal(0.4f, bar.bloodProgress.FillAmount);
        // The second bar falls by 1 a second: after three frames of 0.1 it is at 1 - 0.3 = 0.7.
        Assert.Equal(0.7f, MathF.Round(bar.bloodProgress2.FillAmount, 2));
        Assert.Equal("40.0/100.0", bar.txtBlood.Text);
        _stage.Run(4, 0.1);
        // Four more frames would take it to 0.3, but it stops at the first bar's 0.4.
        Assert.Equal(0.4f, bar.bloodProgress2.FillAmount);
        bar.SetBlood(90, 100);
        // A gain shows at once, without a frame in between; only losses lag.
        Assert.Equal(0.9f, bar.bloodProgress2.FillAmount);

        var camera = new GameObject("World").AddComponent<Camera>();
        camera.Transform.Position = new(0, 0, -10);
        bar.offset = new(0, 1, 0);
        bar.SetWorldPosition(default, camera);
        var seen = camera.WorldToScreen(new(0, 1, 0));
        // The bar hangs in the canvas, seen by another camera, so the two are compared by their
        // height on the screen.
        Assert.Equal(seen.Y, _stage.Root.UiCamera.WorldToScreen(bar.Transform.Position).Y, 0.5f);
    }

    /// <summary>Three cells of 100 fit side by side.</summary>
    [Fact]
    public void Layouts_place_children_in_zigzags_and_arcs()
    {
        var zigzag = UiStage.Place<UiTrapezoidLayout>(_stage.Root.GameObject, 0, 0, 300, 700);
        for (var i = 0; i < 5; i++)
            UiStage.Place<UiNone>(zigzag.GameObject, 0, 0, 10, 10);
        var arc = UiStage.Place<UiCircularLayout>(_stage.Root.GameObject, 0, 0, 300, 300);
        for (var i = 0; i < 4; i++)
            UiStage.Place<UiNone>(arc.GameObject, 0, 0, 10, 10);
        _stage.Run();
        // Each child is a row lower, and the columns run 0, 1, 2, 1, 0: the zigzag turns at the
        // edge without repeating the outer column.
        Assert.Equal([(50, -50), (150, -150), (250, -250), (150, -350), (50, -450)], Places(zigzag));
        // The clock's hand goes from -15 to 15 degrees.
        Assert.Equal([(-78, 290), (-26, 299), (26, 299), (78, 290)], Places(arc));

        static IEnumerable<(int, int)> Places(Component layout) => Enumerable.Range(0, layout.Transform.ChildCount)
            .Select(i => layout.Transform.GetChild(i).LocalPosition)
            .Select(place => ((int)MathF.Round(place.X), (int)MathF.Round(place.Y)));
    }

    [Fact]
    public void Unique_objects_are_found_while_they_are_there()
    {
        var (first, second) = (Make("hand"), Make("hand"));
        Assert.Contains("Key Is Already Exist", _stage.Journal.ReadError());
        Assert.True(UniqueObjectQuery.Instance.GetComponent<Camera>("hand", out var camera));
        // The first holder of a key keeps it; the second is refused with an error.
        Assert.Same(first, camera.GameObject);
        Assert.False(UniqueObjectQuery.Instance.GetComponent<Label>("hand", out _));
        Lifetime.DestroyNow(first);
        // The refused object still exists, but it doesn't move up when the holder goes.
        Assert.False(UniqueObjectQuery.Instance.Get("hand", out _));
        _ = second;

        static GameObject Make(string key)
        {
            var thing = GameObject.CreateTemplate();
            thing.AddComponent<Camera>();
            thing.AddComponent<UniqueObject>().Key = key;
            // Added to the scene only now, so that the key is set before the object registers
            // itself.
            Scenes.Base.Add(thing);
            return thing;
        }
    }

    [Fact]
    public void Texts_that_need_translation_are_collected()
    {
        var view = UiStage.MakeView().GetComponent<UiViewComponent>()!;
        UiStage.Place<Label>(view.GameObject, 0, 0, 10, 10).Text = "城市";
        UiStage.Place<Label>(view.GameObject, 0, 0, 10, 10).Text = "42";
        UiStage.Place<Dropdown>(view.GameObject, 0, 0, 10, 10).Options.AddRange([new("A"), new("塔")]);
        view.CollectText();
        // "42" and "A" are left out, while the Chinese label and option are kept, each keyed by
        // the MD5 of its text.
        Assert.Equal([(0, EncryptUtil.Md5("城市")!), (1, EncryptUtil.Md5("塔")!)],
            view.LocalizationComponentItems.Select(item => (item.Index, item.localizationKey)));
    }

    /// <summary>
    /// Builds a strip of three tabs, "a" to "c", of which the last can't be clicked. It is put
    /// together as a template and gets its parent last, so it enters the scene complete.
    /// </summary>
    private UiTab MakeStrip(GameObject? parent = null)
    {
        var strip = GameObject.CreateTemplate("Strip");
        var tab = UiStage.Fill(strip).AddComponent<UiTab>();
        UiStage.Fill(new GameObject("Ground", strip)).AddComponent<TouchArea>();
        for (var i = 0; i < 3; i++)
        {
            var item = UiStage.Place<UiTabItem>(strip, i * 100, 0, 100, 100);
            item.Key = "abc"[i].ToString();
            item.Interactable = i < 2;
        }
        strip.Transform.SetParent((parent ?? _stage.Root.GameObject).Transform, keepWorldPlace: false);
        // With a parent the strip belongs to a view that isn't shown yet, so there is nothing to
        // run.
        if (parent == null)
            _stage.Run();
        return tab;
    }

    /// <summary>
    /// Returns what was told since the last call and empties the list.
    /// </summary>
    private string Read()
    {
        var text = string.Join(" ", _told);
        _told.Clear();
        return text;
    }

    /// <summary>
    /// Tells its key and record at each refresh, such as "a1" for the record 1 under "a".
    /// </summary>
    public sealed class Spot : AbstractFixedMapItemBusiness<int>
    {
        public static Action<string>? Told { get; set; }

        protected override void OnRefresh()
        {
            base.OnRefresh();
            Told?.Invoke(Key + data);
        }
    }

    public sealed class SpotProvider : UiFixedMapitemBusinessProvider<Spot>;
}
