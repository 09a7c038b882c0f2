/*
 * Checks lists that make items just for the records in sight: scrolling, filling anew, templates,
 * selection and merging. Open builds a view, declares it as the screen "Shelf" and shows it; Put
 * hands over records and runs two frames. The framework creates the rows, so they report through
 * the static Told, which the constructor empties before each test. There "init", "show=0",
 * "tick=0" and "hide=0" are steps in a row's life with its index, a bare text is a refresh, and
 * "+1" or "-1" is a choice made or given up. Many tests change the list from within its own
 * callbacks, through _atStart, _atEnd or OnUnSelected, since that is where it could lose its
 * order.
 */
using System.Collections;
using Engine.Canvas;
using Engine.Objects;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Orvek.UIControls;
using Tests.Shared;

namespace Framework.Tests.Ui;

/// <summary>A list in a window 400 high. Its rows are 80 high; they show texts and write down what happens to them.</summary>
public sealed class ListTests : IDisposable
{
    private static readonly List<string> Told = [];

    /// <summary>Done once, by the first item that starts, or ends.</summary>
    private static Action? _atStart, _atEnd;

    private readonly UiStage _stage = new();

    public ListTests() => Told.Clear();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Ten_thousand_records_need_as_many_items_as_fit_and_scroll_without_garbage()
    {
        _stage.App.AddComponent(new LocalizationManager()); // With one, items listen for a change of the language.
        var shelf = Open<UiList>();
        string[] words = ["铁", "钢", "石", "城"];
        shelf.Goods.Datacontext = Enumerable.Range(0, 10_000).Select(i => words[i % 4]).ToList();
        _stage.Run(2);
        // Five rows of 80 fill the window of 400, and one more is there at its edge.
        Assert.Equal("0铁 1钢 2石 3城 4铁 5钢", Shown(shelf));
        var scroll = shelf.Scroll;
        // Whatever scrolls in is there in the same frame.
        _stage.Run();
        scroll.NormalizedPosition = new(0, 0);
        _stage.Run();
        Assert.Equal("9994石 9995城 9996铁 9997钢 9998石 9999城", Shown(shelf));

        // The first 100 frames move the list before anything is measured, so that what is created
        // once doesn't count as garbage. Each frame goes 37 units back towards the start, so rows
        // keep coming and going at changing offsets.
        Scroll(100);
        Garbage.AssertNone(() => Scroll(300));
        Assert.InRange(Items(shelf).Count(), 5, 7);

        void Scroll(int frames)
        {
            for (var frame = 0; frame < frames; frame++)
            {
                scroll.Content!.AnchoredPosition -= new float2(0, 37);
                _stage.Run();
            }
        }
    }

    [Fact]
    public void A_list_that_shrinks_while_its_end_is_seen_shows_what_is_left()
    {
        var shelf = Open<UiList>();
        shelf.Goods.Datacontext = Enumerable.Repeat("钢", 1000).ToList();
        _stage.Run(2);
        shelf.Scroll.NormalizedPosition = default;
        _stage.Run(2);
        // The view stands at the end of 1000 rows, some 80,000 units down, where two rows of 80
        // have nothing to show. The list has to come back to them by itself.
        shelf.Goods.Datacontext = new[] { "石", "城" };
        _stage.Run(3);
        Assert.Equal("0石 1城", Shown(shelf));
    }

    /// <summary>They stand on the very edge of what is seen, and a page that slides in is now here, now there.</summary>
    [Fact]
    public void Items_without_a_height_are_seen_wherever_their_page_stands()
    {
        // The flat template is added after "row" and has no condition, so it serves each record in
        // its place.
        var shelf = Open<UiList>(view => AddTemplate(view.GetComponent<UiViewComponent>()!.elements.Find<UiList>("Goods")!, "flat", 0));
        for (var step = 0; step < 60; step++)
        {
            // Steps of 7.3 bring the list to many fractional positions, where rounding could put
            // an item of no height on either side of the edge.
            shelf.Scroll.RectTransform.AnchoredPosition = new(0, -7.3f * step);
            Put(shelf, "a", "b");
            Assert.Equal("0a 1b", Shown(shelf));
        }
    }

    [Fact]
    public void A_list_that_is_filled_anew_stays_where_it_is_though_each_item_has_its_own_height()
    {
        var shelf = Open<UiList>(view =>
        {
            // MakeView has put in one template so far, so the first item found is that of "row".
            // Its layout and the title's MostLines make its height follow the text, which has from
            // 1 to 20 lines.
            var items = new List<UiListitem>();
            view.GetComponentsInChildren(items, includeInactive: true);
            items[0].GameObject.AddComponent<LinearLayout>().IsVertical = true;
            items[0].elements.Find<Label>("Title")!.MostLines = 0;
        });
        var records = Enumerable.Range(1, 20).Select(lines => string.Join('\n', Enumerable.Repeat("钢", lines))).ToList();
        shelf.Goods.Datacontext = records;
        // The end is set again in each frame, because it moves while items of different heights
        // come into sight. What is then shown, and the height of the content, must survive filling
        // the list with the same records.
        for (var frame = 0; frame < 100; frame++)
        {
            _stage.Run();
            shelf.Scroll.NormalizedPosition = default;
        }
        var (shown, height) = (Shown(shelf), shelf.Scroll.Content!.Rect.Height);
        shelf.Goods.Datacontext = records;
        _stage.Run(60);
        Assert.Equal(shown, Shown(shelf));
        Assert.Equal(height, shelf.Scroll.Content.Rect.Height);
    }

    [Fact]
    public void An_item_that_ends_may_fill_the_list_anew()
    {
        var shelf = Open<UiList>();
        Put(shelf, "a", "b", "c");
        // The items of "a b c" end while "d e f g" is being set, and the first of them sets "x y"
        // in the middle of that. The inner set is the later wish, so the outer one must not go on
        // and overwrite it.
        _atEnd = () => shelf.Goods.Datacontext = new[] { "x", "y" };
        Put(shelf, "d", "e", "f", "g");
        Assert.Equal("0x 1y", Shown(shelf));
        Put(shelf, "h", "i", "j");
        Assert.Equal("0h 1i 2j", Shown(shelf));
        Assert.All(Items(shelf), item => Assert.True(item.GameObject.IsActiveInHierarchy));

        // Also where it ends because it is out of sight, or because the screen closes.
        Put(shelf, [.. Enumerable.Repeat("k", 50)]);
        Told.Clear();
        _atEnd = () => shelf.Goods.Datacontext = new[] { "l", "m" };
        shelf.Scroll.NormalizedPosition = default;
        _stage.Run(3);
        Assert.Equal("0l 1m", Shown(shelf));
        // The item that scrolled out and called for new records must have ended once, and not a
        // second time when the list was filled.
        Assert.Single(Told, "hide=0");
        // Here the records arrive while the screen is closing. No items may be made for them then,
        // but they are kept and shown when the screen opens again.
        _atEnd = () => shelf.Goods.Datacontext = new[] { "n" };
        shelf.Handle!.Close();
        _stage.Run();
        Assert.Empty(Items(shelf));
        Show();
        _stage.Run(3);
        Assert.Equal("0n", Shown(shelf));
    }

    [Fact]
    public void An_item_that_starts_may_fill_the_list_anew()
    {
        var shelf = Open<UiList>();
        Put(shelf, "a", "b", "c");
        // The first row to start empties the list, so the set that is just being shown must be
        // given up halfway.
        _atStart = () => shelf.Goods.Datacontext = Array.Empty<string>();
        Put(shelf, "d", "e");
        Assert.Empty(Items(shelf));
        Read();
        // Ticks the rows that are registered for updates. An item that started but was then
        // dropped would betray itself here with a "tick".
        DriverHelper.Update();
        Assert.Equal("", Read());
        _atStart = () => shelf.Goods.Datacontext = new[] { "f", "g", "h" };
        Put(shelf, "i");
        Assert.Equal("0f 1g 2h", Shown(shelf));
    }

    [Fact]
    public void Who_hears_of_a_move_may_fill_the_list_anew()
    {
        var shelf = Open<UiList>();
        shelf.Goods.MaxSelection = 1;
        Put(shelf, "a", "b", "c");
        shelf.Goods.Select(1);
        // The chosen item is given up in the course of the move, and the handler then puts one
        // record in place of three. MoveItems must not go on with its old indices, and returns
        // false.
        shelf.List.OnUnSelected += (_, _) => shelf.Goods.Datacontext = new[] { "d" };
        Assert.False(shelf.List.MoveItems([2, 1, 0]));
        Assert.Equal("0d", Shown(shelf));
    }

    [Fact]
    public void An_item_whose_end_throws_is_ticked_no_more()
    {
        var shelf = Open<UiList>();
        Put(shelf, "a", "b");
        // The exception must end up in the journal and not in Put, and the row must leave the
        // updates even though its OnEnd didn't finish.
        _atEnd = () => throw new InvalidOperationException("The end");
        Put(shelf);
        Assert.Contains("The end", _stage.Journal.ReadError());
        Read();
        DriverHelper.Update();
        Assert.Equal("", Read());
    }

    [Fact]
    public void An_item_that_starts_may_add_to_a_merging_list()
    {
        var shelf = Open<UnChangedUiList>();
        var goods = shelf.GetProperty<IUiUnChanegdList>("Goods")!;
        goods.Datacontext = new List<string> { "a", "b", "c" };
        _stage.Run(2);
        // A merging list changes the list it holds, here the one with "a b c". The first new row
        // that starts brings "g" while "d e f" are still being merged, and in the end each record
        // must be there once.
        _atStart = () => goods.Datacontext = new[] { "d", "e", "f", "g" };
        goods.Datacontext = new[] { "d", "e", "f" };
        _stage.Run(2);
        Assert.Equal("0d 1e 2f 3g", Shown(shelf));
    }

    [Fact]
    public void An_item_is_the_first_thing_in_its_cell()
    {
        var shelf = Open<UiList>();
        Put(shelf, "a", "b", "c");
        Put(shelf, "a", "b");
        Put(shelf, "a", "b");
        Assert.All(Items(shelf), item => Assert.Equal(0, item.Transform.SiblingIndex));
    }

    [Fact]
    public void A_finger_stays_on_its_item_while_the_list_is_filled_anew()
    {
        var shelf = Open<UiList>();
        Put(shelf, "a", "b", "c", "d");
        // Going from four records to three leaves an item over for later use. Filling the list
        // with the same number again must then give each place the item it had, or a finger on it
        // would lose it.
        Put(shelf, "e", "f", "g");
        var items = Items(shelf).ToList();
        Put(shelf, "e", "f", "g");
        Assert.Equal(items, Items(shelf));
    }

    [Fact]
    public void A_screen_chooses_an_item_as_soon_as_there_is_one()
    {
        var goods = Open<UiList>().Goods;
        goods.MaxSelection = 1;
        // The callback is set before there are records, so it can choose index 1 only if it runs
        // once the items exist.
        goods.SetInitCallBack(() => goods.Select(1));
        goods.Datacontext = new[] { "钢", "石" };
        _stage.Run(3);
        Assert.Equal([1], goods.SelectedIndices);
    }

    [Fact]
    public void Who_hears_that_an_item_is_given_up_may_choose_it_again()
    {
        var shelf = Open<UiList>();
        shelf.Goods.MaxSelection = 2;
        shelf.List.outOfMax = OutOfMaxSelection.ResetFirst;
        Put(shelf, "a", "b", "c");
        shelf.Goods.Select(0);
        shelf.Goods.Select(1);
        // Each index that is given up is chosen again at once, which would go on forever if the
        // list worked until nothing was chosen.
        shelf.List.OnUnSelected += (list, index) => list.SelectAtIndex(index);
        shelf.Goods.Select(-1);
        Assert.Equal([1, 0], shelf.Goods.SelectedIndices);
        // The list is full with 1 and 0. To make room 1 is given up, but the handler chooses it
        // again and takes the free place, which leaves 0 and 1 and no room for 2.
        shelf.Goods.Select(2);
        Assert.Equal([0, 1], shelf.Goods.SelectedIndices);
    }

    [Fact]
    public void Items_live_as_long_as_their_cells_are_seen()
    {
        var shelf = Open<UiList>();
        Put(shelf, "a", "b");
        Assert.Equal("init show=0 a init show=1 b", Read());
        var items = Items(shelf).ToList();
        DriverHelper.Update();
        Assert.Equal("tick=0 tick=1", Read());

        // Every new set renews all items, which are used again.
        Put(shelf, "c");
        // Both old rows end before the new one starts, and no "init" is told since a row is used
        // again with its item. The two ticks come from the two frames of Put.
        Assert.Equal("hide=0 hide=1 show=0 c tick=0 tick=0", Read());
        Assert.Same(items[0], Items(shelf).Single());

        var callBacks = 0;
        // Set after the list has been filled, the callback runs once for the next opening, and not
        // again when "e" follows "d".
        shelf.Goods.SetInitCallBack(() => callBacks++);
        shelf.Handle!.Close();
        Assert.Equal("hide=0", Read());
        Show();
        Put(shelf, "d");
        Put(shelf, "e");
        Assert.Equal(1, callBacks);
        Assert.Equal("e", Items(shelf).Single().elements.Find<Label>("Title")!.Text);
    }

    [Fact]
    public void The_last_template_that_serves_a_record_makes_its_item()
    {
        var shelf = Open<UiList>(view =>
        {
            // The condition takes indices that leave 1 when divided by 2, so of three records just
            // the middle one gets this template; "row" serves the others. The cells take over the
            // heights 80, 40 and 80.
            var second = AddTemplate(view.GetComponent<UiViewComponent>()!.elements.Find<UiList>("Goods")!, "odd", 40);
            var condition = second.GameObject.AddComponent<UiListitemTemplateConditionByIndex>();
            condition.Strategy = UIListitemSelectorStrategy.INDEX_M_EUAL;
            condition.modulus = 2;
            condition.Parameter = 1;
        });
        Put(shelf, "a", "b", "c");
        Assert.Equal("row odd row", string.Join(" ", Items(shelf).Select(item => item.Name)));
        Assert.Equal([80, 40, 80], Items(shelf).Select(item => item.Cell!.RectTransform.Rect.Height));
    }

    /// <summary>
    /// In the first case one item may be chosen: clicking 1 gives up 0 first, clicking 1 again
    /// gives it up, and 2 finds the place free. With Disable a click on 2 does nothing while 0 and
    /// 1 fill both places, until 0 is given up. ReSelect tells "+1" twice without a "-1" between
    /// them.
    /// </summary>
    [Theory]
    [InlineData(1, OutOfMaxSelection.ResetFirst, ClickAnAlreadySelected.UnSelect, "0 1 1 2", "+0 -0 +1 -1 +2", "2")]
    [InlineData(2, OutOfMaxSelection.ResetFirst, ClickAnAlreadySelected.Keep, "0 1 1 2", "+0 +1 -0 +2", "1 2")]
    [InlineData(2, OutOfMaxSelection.ResetLast, ClickAnAlreadySelected.Keep, "0 1 2", "+0 +1 -1 +2", "0 2")]
    [InlineData(2, OutOfMaxSelection.Disable, ClickAnAlreadySelected.UnSelect, "0 1 2 0 2", "+0 +1 -0 +2", "1 2")]
    [InlineData(1, OutOfMaxSelection.ResetFirst, ClickAnAlreadySelected.ReSelect, "1 1", "+1 +1", "1")]
    [InlineData(0, OutOfMaxSelection.ResetFirst, ClickAnAlreadySelected.Keep, "1", "", "")]
    public void Clicks_choose_items(int most, OutOfMaxSelection full,
        ClickAnAlreadySelected again, string clicks, string told, string chosen)
    {
        var shelf = Open<UiList>();
        shelf.List.outOfMax = full;
        shelf.List.clickAnAlreadySelected = again;
        shelf.Goods.MaxSelection = most;
        Put(shelf, "a", "b", "c");
        Read();
        // A row is 80 high, so index * 80 + 40 is its middle; index 2, for instance, is clicked at
        // 200.
        foreach (var click in clicks.Split(' '))
            _stage.Click(100, int.Parse(click) * 80 + 40);
        Assert.Equal(told, string.Join(" ", Told.Where(line => line[0] is '+' or '-')));
        Assert.Equal(chosen, string.Join(" ", shelf.Goods.SelectedIndices));
        // The last item is closed by hand so that the states are compared for open and closed
        // cells alike.
        var closed = Items(shelf).Last();
        closed.Interactable = false;
        Assert.All(Items(shelf), item => Assert.Equal(item.Cell!.Selected, item.SelectedState!.IsActive));
        Assert.All(Items(shelf), item => Assert.NotEqual(item.Cell!.Interactable, item.DisabledState!.IsActive));
        closed.Interactable = true;

        // Lowering the limit to zero gives up what is chosen, and no cell may stay closed for want
        // of a free place.
        shelf.Goods.MaxSelection = 0;
        Assert.Empty(shelf.Goods.SelectedIndices);
        Assert.All(Items(shelf), item => Assert.True(item.Cell!.Interactable));
    }

    /// <summary>Two equal records among the new ones are two; what stays is only refreshed.</summary>
    [Theory]
    [InlineData("a b c", "c d a", "a c d", "hide=2 a c show=2 d")]
    [InlineData("a b", "a a b a", "a b a a", "a b show=2 a show=3 a")]
    [InlineData("a a b", "a", "a", "hide=1 hide=2 a")]
    [InlineData("a b", "", "", "hide=0 hide=1")]
    public void A_merging_list_keeps_what_stays(string held, string records, string merged, string told)
    {
        var shelf = Open<UnChangedUiList>();
        var list = new List<string>(held.Split(' '));
        var goods = shelf.GetProperty<IUiUnChanegdList>("Goods")!;
        goods.Datacontext = list;
        _stage.Run(3);
        Read();
        goods.Datacontext = records.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        _stage.Run(3);
        // The held list itself is changed: what is missing from the new records goes, what stays
        // keeps its old order, and the rest is added at the end. From "a b c" and "c d a" comes "a
        // c d". The row that ends is the one at index 2, since the row at index 1 takes over "c".
        Assert.Equal(merged, string.Join(" ", list));
        Assert.Equal(merged.Replace(" ", ""), string.Concat(Items(shelf).Select(item => item.elements.Find<Label>("Title")!.Text)));
        Assert.Equal(told, string.Join(" ", Told.Where(line => !line.StartsWith("tick") && line != "init")));
    }

    [Fact]
    public void An_item_that_fails_stops_no_other()
    {
        var shelf = Open<UiList>();
        // The rows expect strings, so 7 fails with an InvalidCastException. It is written to the
        // journal, and "c" behind it still gets its item.
        shelf.Goods.Datacontext = new ArrayList { "a", 7, "c" };
        _stage.Run(3);
        Assert.Equal(3, Items(shelf).Count());
        Assert.Contains(nameof(InvalidCastException), _stage.Journal.ReadError());
    }

    /// <summary>
    /// T decides between a list that renews its items and one that merges. A change is made to the
    /// view before the catalog gets it, and so before the screen is built from it.
    /// </summary>
    private ShelfScreen Open<T>(Action<GameObject>? change = null) where T : UiList, new()
    {
        _stage.Declare<ShelfScreen>("Shelf", EnumUiType.Normal);
        var view = MakeView<T>();
        change?.Invoke(view);
        _stage.Catalog.Provide("Shelf", view);
        return Show();
    }

    private ShelfScreen Show() => (ShelfScreen)((UiNode)UIHelper.Show(_stage.Focus, UIKey.GetKey("Shelf")!)!).VM!;

    /// <summary>
    /// Two frames, after which the new items are laid out and can be read.
    /// </summary>
    private void Put(ShelfScreen shelf, params string[] records)
    {
        shelf.Goods.Datacontext = records;
        _stage.Run(2);
    }

    private static string Read()
    {
        var text = string.Join(" ", Told);
        Told.Clear();
        return text;
    }

    /// <summary>
    /// Goes through the children in their order and passes over those without a cell or with an
    /// empty one. It is evaluated anew at each use, so a test that wants to compare items with
    /// later ones must copy them first.
    /// </summary>
    private static IEnumerable<UiListitem> Items(ShelfScreen shelf)
    {
        for (var i = 0; i < shelf.List.Transform.ChildCount; i++)
        {
            if (shelf.List.Transform.GetChild(i).GetComponent<UiListcell>()?.Listitem is { } item)
                yield return item;
        }
    }

    private static string Shown(ShelfScreen shelf) =>
        string.Join(" ", Items(shelf).Select(item => item.Index + item.elements.Find<Label>("Title")!.Text));

    /// <summary>
    /// Builds a scroll view with a masked window, and in it the content that carries the list. The
    /// content starts with no height, and its layout and fitter let it grow with its cells.
    /// </summary>
    private static GameObject MakeView<T>() where T : UiList, new()
    {
        var view = UiStage.MakeView();
        var scroll = UiStage.Place<ScrollView>(view, 0, 0, 400, 400);
        scroll.Viewport = UiStage.Fill(new GameObject("Window", scroll.GameObject)).AddComponent<RectMask>().RectTransform;
        UiStage.Fill(new GameObject("Ground", scroll.Viewport.GameObject)).AddComponent<TouchArea>();
        scroll.Content = UiStage.Place<LinearLayout>(scroll.Viewport.GameObject, 0, 0, 400, 0).RectTransform;
        scroll.Content.GetComponent<LinearLayout>()!.IsVertical = true;
        scroll.Content.GameObject.AddComponent<ContentFitter>().FitsHeight = true;
        var list = scroll.Content.GameObject.AddComponent<T>();
        AddTemplate(list, "row", 80);
        var component = view.GetComponent<UiViewComponent>()!;
        // The key makes the list known to the screen as "Goods"; UiComponents holds it as well.
        component.elements.elements.Add(new(list, null, "") { Key = "Goods" });
        component.UiComponents.Add(list);
        return view;
    }

    /// <summary>
    /// Places a template under the list with one item in it. The item's name is that of the
    /// template, so a test can tell which template made an item.
    /// </summary>
    private static UiListitemTemplate AddTemplate(UiList list, string name, float height)
    {
        var template = UiStage.Place<UiListitemTemplate>(list.GameObject, 0, 0, 400, height);
        template.GameObject.AddComponent<RowProvider>();
        var item = UiStage.Place<UiListitem>(template.GameObject, 0, 0, 400, height);
        item.Name = name;
        item.SelectedState = UiStage.Fill(new GameObject("Chosen", item.GameObject));
        item.DisabledState = UiStage.Fill(new GameObject("Closed", item.GameObject));
        UiStage.Fill(new GameObject("Ground", item.GameObject)).AddComponent<TouchArea>();
        item.elements.elements.Add(new(UiStage.Place<Label>(item.GameObject, 10, 10, 380, 60), null, "") { Key = "Title" });
        item.UiDepthElements.Add(UiStage.Place<UiMount>(item.GameObject, 0, 0, 400, height));
        item.UiComponents.Add(UiStage.Place<UiSound>(item.GameObject, 0, 0, 400, height));
        return template;
    }

    private sealed class ShelfScreen : AbstractUiBusiness, IUiSelectedIndexEventHandler, IUiUnSelectedIndexEventHandler
    {
        public IUiList Goods { get; private set; } = null!;
        public UiList List => ((UiView_Canvas)View!).GetUiComponent<UiList>("Goods")!;
        public ScrollView Scroll => List.GameObject.GetComponentInParent<ScrollView>()!;

        public void OnSelectedIndex(string key, int index) => Told.Add($"+{index}");

        public void OnUnSelectedIndex(string key, int index) => Told.Add($"-{index}");

        /// <summary>
        /// The property is fetched once, when the screen is initialized, and Goods is null until
        /// then.
        /// </summary>
        protected override void OnInitialized() => Goods = GetProperty<IUiList>("Goods")!;
    }

    /// <summary>
    /// Writes each step of its life into Told, with the index it has at that moment. Public and
    /// without parameters, it can be created by RowProvider, so it takes its orders from static
    /// fields.
    /// </summary>
    public sealed class Row : AbstractItemBusiness<string>, IUpdate
    {
        private IUiText _title = null!;

        public void Update() => Note("tick");

        protected override void OnInitialized()
        {
            Told.Add("init");
            _title = GetProperty<IUiText>("Title")!;
        }

        protected override void OnStart()
        {
            Note("show");
            DoOnce(ref _atStart);
        }

        protected override void OnEnd()
        {
            Note("hide");
            DoOnce(ref _atEnd);
        }

        /// <summary>
        /// Runs after OnStart, so the text stands behind "show" in what is told.
        /// </summary>
        protected override void OnRefresh()
        {
            base.OnRefresh();
            _title.Text = data!;
            // Rows of long lists stay silent, since the texts built for Told would count as
            // garbage in the test that scrolls through 10,000 records.
            if (List.Count < 100)
                Told.Add(data!);
        }

        private static void DoOnce(ref Action? action)
        {
            var now = action;
            // The field is emptied before the call, because the action fills the list and thereby
            // starts or ends other rows, which come through here again and would repeat it without
            // end.
            action = null;
            now?.Invoke();
        }

        private void Note(string what)
        {
            if (List.Count < 100)
                Told.Add($"{what}={Index}");
        }
    }

    /// <summary>
    /// Sits on the template and ties its items to Row.
    /// </summary>
    public sealed class RowProvider : UiListitemBusinessProvider<Row>;
}
