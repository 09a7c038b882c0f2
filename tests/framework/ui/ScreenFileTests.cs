/*
 * Tests screens whose views are read from markup: what they show, and which clicks, drags and
 * drops reach their code. Each test provides a view to the catalog under a name, declares a key of
 * that name, shows it and runs a few frames before it looks at the rows. WareScreen and Desk fill
 * the lists, and WareProvider ties the rows to WareItem. Results are read from static members,
 * WareScreen.Latest and WareItem.Told, and Desk writes to the latter too.
 */
using Engine.Canvas;
using Engine.Content;
using Engine.Tests;
using Framework.Ui;
using Orvek.UIControls;

namespace Framework.Tests.Ui;

public sealed class ScreenFileTests : IDisposable
{
    private readonly UiStage _stage = new();
    private readonly GameLooks _looks = new();

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// A constant, because attribute arguments must be. The same row serves as a named template and
    /// is written straight into the list.
    /// </summary>
    private const string Ware = """
        <item width="400" height="96">
          <image sprite="row"/>
          <text key="Name" left="24" right="24"/>
        </item>
        """;

    [Theory]
    [InlineData("<items template='WareItem'><WareProvider/></items>")]
    [InlineData("<items><WareProvider/>" + Ware + "</items>")]
    public void A_screen_from_its_file_shows_records_and_hears_of_clicks(string items)
    {
        // The markup names types such as WareProvider, so their assemblies are registered before a
        // look is read.
        ContentAssembly.Register(typeof(UiPanel).Assembly);
        ContentAssembly.Register(typeof(WareProvider).Assembly);
        _looks.Add("WareItem", _looks.Read(Ware));
        _stage.Catalog.Provide("WareScreen", () => _looks.Read($"""
            <view>
              <image sprite="popup" left="0" top="0" width="480" height="480">
                <text key="Title" left="32" mid="44" font="button"/>
                <list key="Wares" left="32" width="400" top="96" height="260" maxSelection="1">
                  {items}
                </list>
                <button key="OK" style="primary" text="确定" right="32" bottom="32"/>
              </image>
              <mount key="Detail" left="500" right="0"/>
            </view>
            """));
        var key = _stage.Declare<WareScreen>("WareScreen", EnumUiType.Normal, hasView: false);

        UIHelper.Show(_stage.Focus, key);
        _stage.Run(3);

        var screen = WareScreen.Latest!;
        Assert.Empty(_stage.Journal.Errors);
        Assert.Equal("仓库", screen.View!.FindUiele("Title") is UiElement { Element: Label title } ? title.Text : "");
        // Of ten rows of 96, 8 apart, three are seen.
        var names = new List<Label>();
        // The labels of the title and the button come along, so only texts that begin with 钢 are
        // taken. Rows start at 0, 104 and 208; the next, at 312, is beyond the height of 260.
        screen.View.Root!.GetComponentsInChildren(names);
        Assert.Equal(["钢0", "钢1", "钢2"], names.Select(label => label.Text).Where(text => text.StartsWith('钢')));
        Assert.NotNull(screen.View.GetMount("Detail"));

        // The first click meets the button. The second is in row 1, which runs from 96 + 104 = 200
        // to 296.
        _stage.Click(340, 420);
        _stage.Click(100, 250);
        Assert.Equal("OK Wares1", screen.Heard);

        // A hidden list leaves nothing behind that takes touches.
        screen.GetProperty<IUiList>("Wares")!.Active = false;
        _stage.Run();
        // This is the place of the second click, counted from the bottom here: 1080 - 250 = 830.
        Assert.Equal("image", UiEventSystem.FindHit(new(100, 830))!.Name);
    }

    [Fact]
    public void Cards_scroll_their_list_or_are_taken_out_of_it()
    {
        ContentAssembly.Register(typeof(UiPanel).Assembly);
        ContentAssembly.Register(typeof(WareProvider).Assembly);
        _stage.Catalog.Provide("Desk", () => _looks.Read("""
            <view>
              <list key="Cards" left="0" top="0" width="400" height="260">
                <items><WareProvider/>
                  <item width="400" height="96">
                    <text key="Name"/>
                    <gestures key="Look" width="200" left="0"/>
                    <drag key="Card" width="200" right="0"/>
                  </item>
                </items>
              </list>
              <drop key="Slot" left="600" top="0" width="200" height="260"/>
            </view>
            """));
        var key = _stage.Declare<Desk>("Desk", EnumUiType.Normal, hasView: false);
        var screen = (Desk)((UiNode)UIHelper.Show(_stage.Focus, key)!).VM!;
        _stage.Run(3);
        var list = screen.GetProperty<IUiList>("Cards")!;
        WareItem.Told.Clear();

        // Far enough that the first card leaves the list, which follows the finger all the same.
        Drag(100, 50, 100, -50, -150);
        Assert.Equal((200, "LookDown0 LookBeginDrag0 LookEndDrag0 LookUp0"), Read());
        // Upward on the drag part, the list scrolls by 150 - 50 = 100 and the card is told
        // nothing.
        Drag(300, 150, 300, 100, 50);
        Assert.Equal((300, ""), Read());
        // Sideways, the card is dragged and the list stays. The press is at 300 + 50 = 350 in the
        // content, within row 3, which runs from 312 to 408. Letting go at 500 is between list and
        // slot, so nothing is dropped.
        Drag(300, 50, 500, 50, 50);
        Assert.Equal((300, "CardBeginDrag3 CardDragging3 CardEndDrag3"), Read());
        // 700 lies in the slot, from 600 to 800, which hears of the record before the drag ends.
        Drag(300, 50, 700, 50, 50);
        Assert.Equal((300, "CardBeginDrag3 CardDragging3 Slot钢3 CardEndDrag3"), Read());

        list.ScrollTo(7);
        // The middle of row 7 comes to the middle of the list: 728 + 48 - 130 = 646.
        Assert.Equal(7 * 104 + 48 - 130, list.ScrollView!.Content!.AnchoredPosition.Y, 0.1f);
        // Row 0 cannot be centred, as 48 - 130 is below 0, so the list stops at its start. The
        // move is spread over frames, hence the 20 before the check.
        list.ScrollTo(0, 0.25f);
        _stage.Run(20);
        Assert.Equal(0, list.ScrollView.Content.AnchoredPosition.Y, 0.1f);

        // The speed is cleared before the release, so the list does not glide on and its place is
        // exact.
        void Drag(float x, float y, float toX, float overY, float toY)
        {
            _stage.Press(x, y);
            _stage.Move(toX, overY);
            _stage.Move(toX, toY);
            list.ScrollView!.Velocity = default;
            _stage.Release();
        }
        (int Place, string Told) Read()
        {
            // Each reading empties the list, so it has only what came since the one before.
            var told = string.Join(" ", WareItem.Told);
            WareItem.Told.Clear();
            list.ScrollView!.Velocity = default;
            return ((int)MathF.Round(list.ScrollView.Content!.AnchoredPosition.Y), told);
        }
    }

    public sealed class Desk : AbstractUiBusiness, IUiDroppedEventHandler
    {
        public override void OnStart()
        {
            base.OnStart();
            GetProperty<IUiList>("Cards")!.Datacontext = Enumerable.Range(0, 10).Select(i => $"钢{i}").ToList();
        }

        /// <summary>
        /// Goes into the same list as the events of the rows, which makes the order of drop and end
        /// of drag visible.
        /// </summary>
        public void OnDropped(string key, object? record, PointerEventData data) => WareItem.Told.Add(key + record);
    }

    public sealed class WareScreen : AbstractUiBusiness, IUiClickedEventHandler, IUiSelectedIndexEventHandler
    {
        public static WareScreen? Latest { get; private set; }

        public string Heard { get; private set; } = "";

        public override void OnStart()
        {
            base.OnStart();
            Latest = this;
            GetProperty<IUiText>("Title")!.Text = "仓库";
            GetProperty<IUiList>("Wares")!.Datacontext = Enumerable.Range(0, 10).Select(i => $"钢{i}").ToList();
        }

        public void OnClicked(string key) => Heard += key;

        public void OnSelectedIndex(string key, int index) => Heard += $" {key}{index}";
    }

    public sealed class WareItem : AbstractItemBusiness<string>, IUiPointerEventHandler
    {
        public static List<string> Told { get; } = [];

        /// <summary>
        /// Key, kind and row are joined: Look, Down and row 0 give LookDown0.
        /// </summary>
        public void OnPointer(string key, UiPointerEventType type, PointerEventData? data) => Told.Add($"{key}{type}{Index}");

        protected override void OnRefresh()
        {
            base.OnRefresh();
            GetProperty<IUiText>("Name")!.Text = data!;
        }
    }

    /// <summary>
    /// Gives the generic provider a plain name that the markup can use as an element.
    /// </summary>
    public sealed class WareProvider : UiListitemBusinessProvider<WareItem>;
}
